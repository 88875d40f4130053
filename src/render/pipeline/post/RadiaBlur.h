#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

// Blurs the picture towards a point, which may shake and send out coloured rays.
class RadiaBlur : public VolumeComponent {
    ENGINE_TYPE(RadiaBlur, VolumeComponent)

public:
    VolumeParameter<float> blurFactor{0.0f, 0, 0.1f};
    VolumeParameter<Vector2> blurCenter{Vector2(0.5f, 0.5f)};
    VolumeParameter<float> shakeStrength{0.0f, 0, 1};
    VolumeParameter<float> distortSpeed{0.0f, 0, 1}, distortStrength{0.0f, 0, 1}; // of the rays
    VolumeParameter<Color> additionalColor{Color::black};

    bool IsActive() const { return blurFactor.GetValue() > 0; }
};

} // namespace SrpEngine
