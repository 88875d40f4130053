#pragma once

#include "render/features/mirrors/MirrorSurface.h"

namespace Client {

// A mirror among the things that the screens' camera shows. It mirrors only what is transparent, as all is there.
class UiMirrorCom : public MirrorSurface {
    ENGINE_TYPE(UiMirrorCom, MirrorSurface)

public:
    LayerMask cullMask{-1}; // what shows in it
    float clipPlaneOffset = 0;

private:
    void OnStart() override;
    void OnEnable() override;
    int GetCullingMask(const Camera&) const override { return cullMask.value; }
};

} // namespace Client
