#pragma once

#include "engine/graphics/pipeline/Drawing.h"

namespace Engine {

class CommandBuffer;

// What a pipeline draws with. Everything reaches the card inside the call.
class RenderContext {
public:
    void SetupCameraProperties(Camera& camera); // matrices and the camera's values; scissor and inverted culling off
    CullingResults Cull(const CullingParameters& parameters) { return CullingResults::Cull(parameters); }
    void DrawRenderers(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering,
                       const RenderStateBlock& state = {});
    void DrawShadows(
        const ShadowDrawingSettings& settings); // passes with the tag `ShadowCaster`, into the target and with the view that are set
    void DrawSkybox(Camera& camera);            // around the eye of the view that is set
    void Execute(const CommandBuffer& buffer);
    void Submit() {} // nothing waits
};

} // namespace Engine
