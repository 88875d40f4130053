#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"
#include "engine/object/Delegate.h"

namespace Engine {

// Keeps the pipeline that draws, and the events that pipelines raise.
struct RenderPipelineManager {
    // Pipelines call these around each camera, the first before culling. The second also frees the camera's temporary textures.
    static Delegate<void(RenderContext&, Camera&)> beginCameraRendering, endCameraRendering;
    static void BeginCameraRendering(RenderContext& context, Camera& camera) {
        Raise(beginCameraRendering, std::ref(context), std::ref(camera));
    }
    static void EndCameraRendering(RenderContext& context, Camera& camera);

    static RenderPipelineAsset* WantedAsset(); // that the settings name
    static void SettingsChanged();             // ends the pipeline: at once, or after the frame that it is drawing

    // Returns false if there is no pipeline.
    static bool Render(RenderContext& context, std::span<Camera* const> cameras);
    static void EndFrame();
};

} // namespace Engine
