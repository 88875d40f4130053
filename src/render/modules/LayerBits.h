#pragma once

#include "engine/graphics/scene/ViewChoices.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine::Modules {

// Several modules decide in which passes a renderer is drawn, each by bits of its `renderingLayerMask` that are its own. Nobody writes the
// whole mask, and whoever ends puts his bits back.
struct LayerBits {
    using enum RenderingLayerMask;
    static constexpr RenderingLayerMask ofLevels = Default | DefaultMidLod;    // of detail
    static constexpr RenderingLayerMask ofProxies = Reflection | ShadowCaster; // those by the card change the second where no proxy has it
    static constexpr RenderingLayerMask ofCameras =                            // who draw what has one of them
        ofLevels | DefaultLimitInPQ | DefaultLimitInGQ | DefaultLimitInNQ;

    // Makes these bits what they are in `value`.
    static void Set(Renderer& renderer, RenderingLayerMask bits, uint32_t value) {
        renderer.renderingLayerMask ^= (renderer.renderingLayerMask ^ value) & static_cast<uint32_t>(bits);
    }
    // For one view alone, whatever was decided before.
    static void LeaveOut(ViewChoice& choice, RenderingLayerMask bits) {
        choice.withoutLayers |= static_cast<uint32_t>(bits);
        choice.withLayers &= ~static_cast<uint32_t>(bits);
    }
};

} // namespace SrpEngine::Modules
