#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"
#include "engine/object/Delegate.h"

namespace Engine {

// The pipeline that draws, and what it tells others.
struct RenderPipelineManager {
    // Raised by pipelines around each camera, the first before it is culled. The second frees the camera's temporary textures.
    static Delegate<void(RenderContext&, Camera&)> beginCameraRendering, endCameraRendering;
    static void BeginCameraRendering(RenderContext& context, Camera& camera) {
        Raise(beginCameraRendering, std::ref(context), std::ref(camera));
    }
    static void EndCameraRendering(RenderContext& context, Camera& camera);

    static RenderPipelineAsset* WantedAsset(); // that the settings name
    static void SettingsChanged();             // ends the pipeline: at once, or after the frame that it is drawing

    // False without a pipeline.
    static bool Render(RenderContext& context, std::span<Camera* const> cameras);
    static void EndFrame();
};

} // namespace Engine
