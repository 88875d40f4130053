/*
 * Runs the list of engine modules through start, frames and stop, and looks after what they share:
 * the component for their routines, the assets to unload and the pipeline to return to.
 * `CheckRuntimeInstance` makes the component, whose `OnCreate` notes the pipeline asset that
 * `DisposeEngine` later puts back.
 */
#include "core/SRPEngine.h"

#include "engine/content/Resources.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Debug.h"

#include <ranges>

namespace SrpEngine {

ENGINE_DESCRIBE(SRPEngine) { type.OnePerObject(); }

Ref<RenderPipelineAsset>& SRPEngine::defaultPipelineAsset = ForGood<Ref<RenderPipelineAsset>>();

// A module that fails must not keep the others from starting, working or stopping.
static void Call(EngineModule& module, void (EngineModule::*step)()) {
    Debug::Guard("SRPEngine", "module", [&] { (module.*step)(); });
}

void SRPEngine::StepModules() {
    for (const auto module : modules)
        if (isEngineRunning) Call(module(), &EngineModule::Step); // a module may end the game
}

void SRPEngine::StartUpEngine() {
    // The flag is set before the modules initialize, so a call from within one of them returns at
    // once.
    if (std::exchange(isEngineRunning, true)) return;
    for (const auto module : modules) Call(module(), &EngineModule::Initialize);
}

void SRPEngine::DisposeEngine() {
    // Cleared first, so that a `StepModules` that is under way skips its remaining modules when
    // one of them ends the game.
    isEngineRunning = false;
    RenderPipelineManager::SettingsChanged(); // ends the pipeline; the next frame makes a new one
    ClearColor();
    for (const auto module : std::views::reverse(modules)) Call(module(), &EngineModule::Dispose);
    // Null if no component has found a pipeline asset yet; the settings then stay as they are.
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
    // The reference is weak, so a destroyed component is replaced at the next call.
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
    // The caller doesn't say with which flag the asset was added, so both maps are searched. An
    // unknown id does no harm.
    for (Assets* assets : {&unloadedOnRestart, &unloadedOnSceneChange}) assets->erase(asset.GetInstanceID());
}

static void Unload(auto& assets) {
    // The map is emptied before the loop, so it can be changed during the unloading without
    // disturbing the iteration.
    for (const auto& [id, asset] : std::exchange(assets, {})) Resources::UnloadAsset(asset.Get());
}

void SRPEngine::UnloadAllAssets() {
    Unload(unloadedOnRestart);
    OnPrepareChangeScene();
}

void SRPEngine::OnPrepareChangeScene() { Unload(unloadedOnSceneChange); }

void SRPEngine::OnCreate() {
    // The first asset found is kept, so a component made later doesn't replace it with a pipeline
    // chosen meanwhile.
    if (!defaultPipelineAsset) defaultPipelineAsset = GraphicsSettings::GetRenderPipelineAsset();
}

} // namespace SrpEngine
