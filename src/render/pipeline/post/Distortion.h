#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

enum class DistortionMode { Off = 0, Wave = 1 };
ENGINE_ENUM(DistortionMode, Off, Wave)

// Rings run over the picture from its middle.
class Distortion : public VolumeComponent {
    ENGINE_TYPE(Distortion, VolumeComponent)

public:
    VolumeParameter<DistortionMode> mode{DistortionMode::Off};
    VolumeParameter<float> waveStrength{1.0f};
    VolumeParameter<float> totalFactor{20.0f}; // how close they are
    VolumeParameter<float> waveWith{20.0f};    // how far they reach

    bool IsActive() const { return mode.GetValue() != DistortionMode::Off && waveStrength.GetValue() > 0; }
};

} // namespace SrpEngine
