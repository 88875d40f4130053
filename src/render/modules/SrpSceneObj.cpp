/*
 * Keeps the box registered with the culling while it is enabled. `cullingId` is -1 otherwise, so a
 * second Enable or Disable does nothing, and a box changed meanwhile is handed over by the next
 * Enable.
 */
#include "render/modules/SrpSceneObj.h"

namespace SrpEngine::Modules {

void SrpSceneObj::Enable() {
    if (cullingId < 0) cullingId = SceneObjBoundsCullings::Instance().AddCullingBounds(center, extents, *this);
}

void SrpSceneObj::Disable() {
    if (cullingId >= 0) SceneObjBoundsCullings::Instance().RemoveCullingBounds(std::exchange(cullingId, -1));
}

void SrpSceneObj::SetCullingBounds(const Vector3& newCenter, const Vector3& newExtents) {
    center = newCenter, extents = newExtents;
    if (cullingId >= 0) SceneObjBoundsCullings::Instance().UpdateCullingBounds(cullingId, center, extents);
}

} // namespace SrpEngine::Modules
