#pragma once

#include "engine/graphics/scene/ViewChoices.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine::Modules {

// Which passes a thing has, by bits of its `renderingLayerMask`.
struct LayerBits {
    using enum RenderingLayerMask;
    static constexpr RenderingLayerMask ofLevels = Default | DefaultMidLod; // of detail
    static constexpr RenderingLayerMask ofCameras =                         // who draw what has one of them
        ofLevels | DefaultLimitInPQ | DefaultLimitInGQ | DefaultLimitInNQ;

    // For one view alone, whatever was decided before.
    static void LeaveOut(ViewChoice& choice, RenderingLayerMask bits) {
        choice.withoutLayers |= static_cast<uint32_t>(bits);
        choice.withLayers &= ~static_cast<uint32_t>(bits);
    }
};

} // namespace SrpEngine::Modules
