#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

enum class DepthOfFieldMode { Off = 0, Gaussian = 1, Kernels = 2 };
ENGINE_ENUM(DepthOfFieldMode, Off, Gaussian, Kernels)
enum class KernelSize { Small = 0, Medium = 1, Large = 2, VeryLarge = 3 };
ENGINE_ENUM(KernelSize, Small, Medium, Large, VeryLarge)

// Blurs what is far away or, in the mode `Kernels`, everything that is out of focus, as a lens does.
class DepthOfField : public VolumeComponent {
    ENGINE_TYPE(DepthOfField, VolumeComponent)

public:
    VolumeParameter<DepthOfFieldMode> mode{DepthOfFieldMode::Off};

    // Gaussian: the distances where the blur begins and where it is full.
    VolumeParameter<float> gaussianStart{10.0f, 0.0f}, gaussianEnd{30.0f, 0.0f};
    VolumeParameter<float> gaussianMaxRadius{1.0f, 0.5f, 1.5f};

    // Kernels.
    VolumeParameter<float> focusDistance{0.1f, 0.1f};
    VolumeParameter<float> aperture{1.0f, 0.05f, 32}; // the smaller, the more blur
    VolumeParameter<float> focalLength{1.0f, 1, 300}; // millimetres
    VolumeParameter<float> blurFactor{0.0f, 0, 3};    // softens the discs
    VolumeParameter<KernelSize> kernelSize{KernelSize::Medium};

    bool IsActive() const { return mode.GetValue() != DepthOfFieldMode::Off; }
};

// A lens for a picture of this height. `blur` is the radius, in heights, of the disc to which infinitely far points are blurred.
struct ThinLens {
    float focus, blur;

    ThinLens(float focusDistance, float focalLength, float aperture, float height); // the length in millimetres
    static float MostBlur(KernelSize kernel, float height);
};

} // namespace SrpEngine
