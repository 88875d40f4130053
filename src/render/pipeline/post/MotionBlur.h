#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

// Blurs the picture away from its middle, as for somebody who rushes ahead.
class MotionBlur : public VolumeComponent {
    ENGINE_TYPE(MotionBlur, VolumeComponent)

public:
    VolumeParameter<float> blurSpread{0.0f, 0, 1};    // how far
    VolumeParameter<float> waveStrength{0.0f, 0, 10}; // how much of it shows, the more towards the edges

    bool IsActive() const { return waveStrength.GetValue() > 0; }
};

} // namespace SrpEngine
