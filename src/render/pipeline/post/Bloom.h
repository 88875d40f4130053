#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

// Bright things glow beyond their edges.
class Bloom : public VolumeComponent {
    ENGINE_TYPE(Bloom, VolumeComponent)

public:
    VolumeParameter<float> threshold{0.9f, 0.0f}; // what is darker does not glow
    VolumeParameter<float> intensity{0.0f, 0.0f};
    VolumeParameter<float> scatter{0.7f, 0.0f, 1.0f}; // how far it reaches
    VolumeParameter<float> clamp{65472.0f, 0.0f};     // no light counts for more than this
    VolumeParameter<Color> tint{Color::white};
    VolumeParameter<Ref<Texture>> dirtTexture; // dirt on the lens, which the glow shows
    VolumeParameter<float> dirtIntensity{0.0f, 0.0f};

    bool IsActive() const { return intensity.GetValue() > 0; }
};

} // namespace SrpEngine
