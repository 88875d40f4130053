#pragma once

#include "render/pipeline/post/PostEffect.h"

namespace SrpEngine {

// Darkens corners, and the ground around things that stand on it.
class AmbientOcclusion : public VolumeComponent {
    ENGINE_TYPE(AmbientOcclusion, VolumeComponent)

public:
    VolumeParameter<bool> openSSAO{false};
    VolumeParameter<RtDimensionSize> mode{RtDimensionSize::Full}; // at which it is worked out; the picture stays sharp
    VolumeParameter<float> radius{0.25f};
    VolumeParameter<int> quaility{4, 1, 12};
    VolumeParameter<float> intensity{0.25f, 0, 1};
    VolumeParameter<Color> color{Color::black};

    bool IsActive() const { return openSSAO.GetValue(); }
};

} // namespace SrpEngine
