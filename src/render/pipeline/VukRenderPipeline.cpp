#include "render/pipeline/VukRenderPipeline.h"

#include "core/SRPEngine.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/platform/Debug.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

namespace SrpEngine {

using Analyze::ProfilingLevel;
using Analyze::Profilings;

bool VukRenderPipeline::TryInitialize() {
    if (!SRPEngine::IsEngineRunning()) return false;
    if (forwardRender) return true;
    Debug::Log("[VukRenderPipeline] Initialize");
    forwardRender = std::make_unique<ForwardRender>(*asset);
    GraphicsSettings::useBatcher = true;
    GraphicsSettings::lightsUseLinearIntensity = QualitySettings::activeColorSpace == ColorSpace::Linear;
    Texture2D::mipmapLimit = static_cast<int>(asset->quality.masterTextureLimit);
    return true;
}

static void Section(const char* name, auto&& part) {
    Profilings::Begin(name, ProfilingLevel::Level1);
    part();
    Profilings::End(name, ProfilingLevel::Level1);
}

void VukRenderPipeline::Render(RenderContext& renderContext, std::span<Camera* const> cameras) {
    if (!TryInitialize()) return SRPEngine::ClearColor();
    if (cameras.empty()) SRPEngine::ClearColor();
    Section("MonitorRenderBegin", [&] { forwardRender->MonitorRenderBegin(renderContext, cameras); });
    for (Camera* camera : cameras) {
        try {
            Render(renderContext, *camera);
        } catch (const std::exception& error) { // such as a camera that ended meanwhile; the frame has to end all the same
            Debug::LogException(std::runtime_error("[VukRenderPipeline]Render, " + std::string(error.what())));
        }
    }
    Section("MonitorRenderEnd", [&] { forwardRender->MonitorRenderEnd(); });
}

void VukRenderPipeline::Render(RenderContext& renderContext, Camera& camera) {
    RenderPipelineManager::BeginCameraRendering(renderContext, camera);
    const bool isMain = Cameras::GetCameraTag(&camera) == CameraTag::MainCamera;
    Section(isMain ? "MainCameraRenderBegin" : "UICameraRenderBegin", [&] { forwardRender->CameraRenderBegin(camera); });
    Section(isMain ? "MainCameraRender" : "UICameraRender", [&] { forwardRender->CameraRender(camera); });
    renderContext.Submit();
    Section(isMain ? "MainCameraRenderEnd" : "UICameraRenderEnd", [&] { forwardRender->CameraRenderEnd(camera); });
    RenderPipelineManager::EndCameraRendering(renderContext, camera);
}

void VukRenderPipeline::Dispose(bool) {
    if (!forwardRender) return;
    Debug::Log("[VukRenderPipeline] Dispose");
    forwardRender->Dispose();
    forwardRender = nullptr;
    if (asset) asset->RemoveConfigureFeatures();
}

} // namespace SrpEngine
