#pragma once

#include "render/modules/SceneObjBoundsCullings.h"

namespace SrpEngine::Modules {

// The box of something that moves about. While it is enabled, it reports when it comes into view and leaves it.
class SrpSceneObj final : public ICulling {
public:
    std::function<void(bool isVisible)> visibleChangedCallBack;

    SrpSceneObj(const Vector3& center, const Vector3& extents) : center(center), extents(extents) {}
    ~SrpSceneObj() { Disable(); }
    SrpSceneObj(const SrpSceneObj&) = delete;

    void Enable();
    void Disable();
    void SetCullingBounds(const Vector3& newCenter, const Vector3& newExtents);
    void UpdateCenter(const Vector3& newCenter) { SetCullingBounds(newCenter, extents); }

    void InVisible() override { OnVisibleChanged(true); }
    void OutVisible() override { OnVisibleChanged(false); }
    void OnVisibleChanged(bool isVisible) {
        if (visibleChangedCallBack) visibleChangedCallBack(isVisible);
    }

private:
    int cullingId = -1;
    Vector3 center, extents;
};

} // namespace SrpEngine::Modules
