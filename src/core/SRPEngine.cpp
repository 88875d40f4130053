#include "core/SRPEngine.h"

#include "core/SRPScheduler.h"
#include "engine/content/Resources.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/platform/Debug.h"

#include <ranges>

namespace SrpEngine {

ENGINE_DESCRIBE(SRPEngine) { type.OnePerObject(); }

Ref<RenderPipelineAsset>& SRPEngine::defaultPipelineAsset = *new Ref<RenderPipelineAsset>; // outlives the objects' tables

// One that fails must not keep the others from starting or stopping.
static void CallAll(auto&& modules, void (EngineModule::*step)()) {
    for (const auto module : modules) {
        try {
            (module().*step)();
        } catch (const std::exception& error) {
            Debug::LogError(std::string("[SRPEngine]module, ") + error.what());
        }
    }
}

void SRPEngine::StartUpEngine() {
    if (std::exchange(isEngineRunning, true)) return;
    CallAll(modules, &EngineModule::Initialize);
}

void SRPEngine::DisposeEngine() {
    isEngineRunning = false;
    RenderPipelineManager::SettingsChanged(); // ends the pipeline, which the next frame makes anew
    ClearColor();
    CallAll(std::views::reverse(modules), &EngineModule::Dispose);
    if (!defaultPipelineAsset) return;
    QualitySettings::SetRenderPipeline(defaultPipelineAsset.Get());
    GraphicsSettings::SetRenderPipelineAsset(defaultPipelineAsset.Get());
}

void SRPEngine::ClearColor() {
    if (!Device::IsOpen()) return;
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("ClearColor");
    buffer->SetTarget(Target::Camera());
    buffer->ClearTarget(true, true, Color::black);
    buffer->Execute();
    CommandBuffer::Release(buffer);
}

void SRPEngine::CheckRuntimeInstance() {
    if (instance) return;
    Ref<SceneObject> object = SceneObject::Find("SRPEngine");
    if (!object) object = SceneObject::Make("SRPEngine");
    SurviveSceneLoads(*object);
    instance = object->GetOrAddComponent<SRPEngine>();
}

void SRPEngine::AddAsset(Object& asset, bool unloadWhenSceneChange) {
    (unloadWhenSceneChange ? unloadedOnSceneChange : unloadedOnRestart)[asset.GetInstanceID()] = &asset;
}

void SRPEngine::RemoveAsset(const Object& asset) {
    for (Assets* assets : {&unloadedOnRestart, &unloadedOnSceneChange}) assets->erase(asset.GetInstanceID());
}

static void Unload(auto& assets) {
    for (const auto& [id, asset] : std::exchange(assets, {})) Resources::UnloadAsset(asset.Get());
}

void SRPEngine::UnloadAllAssets() {
    Unload(unloadedOnRestart);
    OnPrepareChangeScene();
}

void SRPEngine::OnPrepareChangeScene() { Unload(unloadedOnSceneChange); }

void SRPEngine::OnCreate() {
    if (!defaultPipelineAsset) defaultPipelineAsset = GraphicsSettings::GetRenderPipelineAsset();
}

void SRPEngine::OnFrame() {
    if (isEngineRunning) Modules::SRPScheduler::Instance().Step();
}

} // namespace SrpEngine
