/*
 * Drives a frame: it builds the renderer when the engine runs, then begins the frame, draws the
 * cameras one after another in the given order and ends the frame. The renderer's steps run as
 * named sections, which are measured and catch errors, so a failed step does not keep the next one
 * from running. Disposing drops the renderer, and a later frame can build a new one.
 */
#include "render/pipeline/VukRenderPipeline.h"

#include "core/SRPEngine.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/platform/Debug.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine {

using Analyze::ProfilingLevel;
using Analyze::Profilings;

bool VukRenderPipeline::TryInitialize() {
    // Asked before the renderer is looked at, so the screen is also cleared when the engine stops
    // after a renderer was built.
    if (!SRPEngine::IsEngineRunning()) return false;
    if (forwardRender) return true;
    Debug::Log("[VukRenderPipeline] Initialize");
    forwardRender = std::make_unique<ForwardRender>(*asset);
    // Reached once for each renderer, so this method does not pick up a later change of the colour
    // space or the texture limit.
    GraphicsSettings::useBatcher = true;
    GraphicsSettings::lightsUseLinearIntensity = QualitySettings::activeColorSpace == ColorSpace::Linear;
    Texture2D::mipmapLimit = static_cast<int>(asset->quality.masterTextureLimit);
    return true;
}

// An error only ends this part, as the frame must be finished in any case.
static void Section(const char* name, auto&& part) {
    Profilings::Begin(name, ProfilingLevel::Level1);
    Debug::Guard("VukRenderPipeline", name, part);
    Profilings::End(name, ProfilingLevel::Level1);
}

void VukRenderPipeline::Render(RenderContext& renderContext, std::span<Camera* const> cameras) {
    if (!TryInitialize()) return SRPEngine::ClearColor();
    // Code that runs inside a camera's sections could call back into this method and begin a
    // second frame within the first.
    if (isDrawing) return Debug::LogError("[VukRenderPipeline]Render, a camera cannot be drawn amid the picture of others");
    isDrawing = true;
    // Without cameras nothing else would draw, but the frame's begin and end still run.
    if (cameras.empty()) SRPEngine::ClearColor();
    Section("MonitorRenderBegin", [&] { forwardRender->MonitorRenderBegin(renderContext, cameras); });
    for (Camera* camera : cameras) Render(renderContext, *camera);
    Section("MonitorRenderEnd", [&] { forwardRender->MonitorRenderEnd(); });
    isDrawing = false;
}

void VukRenderPipeline::Render(RenderContext& renderContext, Camera& camera) {
    RenderPipelineManager::BeginCameraRendering(renderContext, camera);
    const bool isMain = Cameras::GetCameraTag(&camera) == CameraTag::MainCamera;
    Section(isMain ? "MainCameraRenderBegin" : "UICameraRenderBegin", [&] { forwardRender->CameraRenderBegin(camera); });
    Section(isMain ? "MainCameraRender" : "UICameraRender", [&] { forwardRender->CameraRender(camera); });
    // Outside the sections, so what was recorded is submitted even if CameraRender failed halfway,
    // and before CameraRenderEnd runs.
    renderContext.Submit();
    Section(isMain ? "MainCameraRenderEnd" : "UICameraRenderEnd", [&] { forwardRender->CameraRenderEnd(camera); });
    RenderPipelineManager::EndCameraRendering(renderContext, camera);
}

// A second call, or one before the first initialized frame, returns at once.
void VukRenderPipeline::Dispose(bool) {
    if (!forwardRender) return;
    Debug::Log("[VukRenderPipeline] Dispose");
    forwardRender->Dispose();
    forwardRender = nullptr;
    if (asset) asset->RemoveConfigureFeatures();
    Shader::globalMaximumLOD = INT32_MAX; // without a pipeline asset nobody sets these two
    Texture2D::mipmapLimit = 0;
}

} // namespace SrpEngine
