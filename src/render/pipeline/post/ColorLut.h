#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

class ColorAdjustments : public VolumeComponent {
    ENGINE_TYPE(ColorAdjustments, VolumeComponent)

public:
    VolumeParameter<float> postExposure{0.0f};        // each step doubles the light
    VolumeParameter<Color> colorFilter{Color::white}; // counts only together with one of the others
    VolumeParameter<float> hueShift{0.0f, -180, 180}; // degrees
    VolumeParameter<float> saturation{0.0f, -100, 100};
    VolumeParameter<float> contrast{0.0f, -100, 100};

    bool IsActive() const;

    // `found` keeps the values from before scripts changed them, see `PostEffectHelper`.
    Ref<ColorAdjustments> found;
    bool isOverridden = false;
};

// An author's table of colours: a strip of 32 squares, 1024 x 32. It replaces the other three.
class ColorLookup : public VolumeComponent {
    ENGINE_TYPE(ColorLookup, VolumeComponent)

public:
    VolumeParameter<Ref<Texture>> texture;
    VolumeParameter<float> contribution{1.0f, 0, 1};

    bool IsActive() const;
};

class WhiteBalance : public VolumeComponent {
    ENGINE_TYPE(WhiteBalance, VolumeComponent)

public:
    VolumeParameter<float> temperature{0.0f, -100, 100}; // from blue to yellow
    VolumeParameter<float> tint{0.0f, -100, 100};        // from green to purple

    bool IsActive() const { return temperature.GetValue() != 0 || tint.GetValue() != 0; }
};

enum class TonemappingMode { None = 0, Neutral = 1 };
ENGINE_ENUM(TonemappingMode, None, Neutral)

// Fits bright light into what a screen can show.
class Tonemapping : public VolumeComponent {
    ENGINE_TYPE(Tonemapping, VolumeComponent)

public:
    VolumeParameter<TonemappingMode> mode{TonemappingMode::None};
    // The curve: (x (a x + b c) + d e) / (x (a x + b) + d f) - e / f
    VolumeParameter<float> factorA{0.2f, 0, 1}, factorB{0.29f, 0, 1}, factorC{0.24f, 0, 1}, factorD{0.272f, 0, 1}, factorE{0.02f, 0, 1},
        factorF{0.3f, 0, 1};
    VolumeParameter<float> whiteLevel{5.3f, 0, 20}, whiteClip{1.0f, 0, 5};

    bool IsActive() const { return mode.GetValue() != TonemappingMode::None; }
};

// Returns factors for light as the eye's three kinds of cones see it. Both arguments go from about -1.5 to 1.5.
Vector4 FindColorBalance(float warmth, float tint);

} // namespace SrpEngine
