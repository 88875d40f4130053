/*
 * Creates, runs and ends the current render pipeline. Render makes one when the wanted asset is
 * not the one last used, and a change of settings ends it. If that change comes while the pipeline
 * is drawing, it is only noted in `isOver`, and EndFrame ends the pipeline once its Render call
 * has returned.
 */
#include "engine/graphics/pipeline/RenderPipelineManager.h"

#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/Target.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Debug.h"

namespace Engine {

ENGINE_DESCRIBE(RenderPipelineAsset) {}

Delegate<void(RenderContext&, Camera&)> RenderPipelineManager::beginCameraRendering, RenderPipelineManager::endCameraRendering;

namespace {

auto& pipeline = ForGood<std::unique_ptr<RenderPipeline>>();
int madeBy = 0; // id of its asset, also if that could not make one
bool isDrawing = false, isOver = false;

void End() {
    // The state is cleared before Dispose runs, so a call from there that leads back here finds no
    // pipeline to dispose a second time.
    madeBy = 0;
    isOver = false;
    if (const auto ended = std::exchange(pipeline, nullptr))
        Debug::Guard("RenderPipelineManager", "Dispose", [&] { ended->Dispose(true); });
}

} // namespace

RenderPipelineAsset* RenderPipelineManager::WantedAsset() {
    RenderPipelineAsset* asset = QualitySettings::GetRenderPipeline();
    return asset ? asset : GraphicsSettings::GetRenderPipelineAsset();
}

void RenderPipelineManager::SettingsChanged() {
    if (isDrawing)
        isOver = true;
    else
        End();
}

void RenderPipelineManager::EndCameraRendering(RenderContext& context, Camera& camera) {
    Raise(endCameraRendering, std::ref(context), std::ref(camera));
    // Comes after the event, so its listeners can still use the camera's temporary textures.
    Targets::EndCamera();
}

bool RenderPipelineManager::Render(RenderContext& context, std::span<Camera* const> cameras) {
    RenderPipelineAsset* asset = WantedAsset();
    const int wanted = asset ? asset->GetInstanceID() : 0;
    // A pipeline that is over goes on drawing until EndFrame, even if another asset is wanted by
    // now.
    if (wanted != madeBy && !isOver) {
        End();
        // Set before the creation, so an asset that yields no pipeline is not tried again on each
        // call.
        madeBy = wanted;
        if (asset) Debug::Guard("RenderPipelineManager", "CreatePipeline", [&] { pipeline = asset->CreatePipeline(); });
    }
    if (!pipeline) return false;
    const bool isNested = std::exchange(isDrawing, true); // a camera that is drawn at once, amid another one's picture
    Debug::Guard("RenderPipelineManager", "Render", [&] { pipeline->Render(context, cameras); });
    // Puts back the former value instead of false: after a nested camera the outer picture is
    // still being drawn.
    isDrawing = isNested;
    return true;
}

void RenderPipelineManager::EndFrame() {
    if (isOver) End();
}

} // namespace Engine
