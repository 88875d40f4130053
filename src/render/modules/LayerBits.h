#pragma once

#include "engine/graphics/scene/ViewChoices.h"
#include "render/modules/SRPQualityUtility.h"

namespace SrpEngine::Modules {

// Groups of bits in a `renderingLayerMask`, which say in which passes a thing is drawn.
struct LayerBits {
    using enum RenderingLayerMask;
    static constexpr RenderingLayerMask ofLevels = Default | DefaultMidLod; // of detail
    static constexpr RenderingLayerMask ofCameras =                         // which draw things with one of these bits
        ofLevels | DefaultLimitInPQ | DefaultLimitInGQ | DefaultLimitInNQ;

    // Returns those with which a thing is drawn at this level of quality.
    static uint32_t ShownAt(SRPQualityLevel level) {
        return static_cast<uint32_t>(ofLevels | SRPQualityUtility::GetLimitLayers(static_cast<int>(level)));
    }

    // Leaves a thing out of these passes, whatever was decided before. `choice` holds for one view only.
    static void LeaveOut(ViewChoice& choice, RenderingLayerMask bits) {
        choice.withoutLayers |= static_cast<uint32_t>(bits);
        choice.withLayers &= ~static_cast<uint32_t>(bits);
    }
};

} // namespace SrpEngine::Modules
