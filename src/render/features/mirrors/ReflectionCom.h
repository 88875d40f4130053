#pragma once

#include "render/features/mirrors/MirrorSurface.h"

namespace Client {

// A mirror in the world, or a floor like one. Its y axis points out of the glass. Shaders find the picture as `_ReflectTexture`; all such
// surfaces share it, so only one can be right at a time.
class ReflectionCom : public MirrorSurface {
    ENGINE_TYPE(ReflectionCom, MirrorSurface)

public:
    float cullDistance = 1000; // farther away it mirrors nothing; 0: always
    float clipPlaneOffset = 0; // things nearer to the glass do not show

private:
    void OnLateFrame() override;
};

} // namespace Client
