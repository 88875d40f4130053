/*
 * Decides which of a scene's mirroring planes get a picture for the current camera. AddPlanar
 * records a plane with its bounds, and OnCulling measures and sorts the records and marks the
 * chosen ones active. HasBigReflect and IsEnableReflection read those marks, so they answer for
 * the last OnCulling. IsAnyInView needs no marks and can be asked before it.
 */
#include "render/features/mirrors/PlanarReflectionCullings.h"

#include "core/maths/BoundsUtility.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"
#include "render/pipeline/cameras/CameraUtility.h"
#include "render/pipeline/cameras/Cameras.h"

#include <algorithm>

namespace SrpEngine::Feature {

using Algorithm::SrpBoundsCal;

void PlanarReflectionCullings::AddPlanar(Transform& transform, bool isCull, int sceneIndex) {
    const auto* renderer = transform.GetComponent<MeshRenderer>();
    if (!renderer) return;
    // Adding a plane again replaces its record instead of doubling it, which would use up two of
    // the places.
    RemovePlanar(transform);
    // The bounds are copied now and not refreshed later. A plane that moves has to be added again.
    planars.push_back({&transform, renderer->GetBounds(), isCull, sceneIndex});
}

void PlanarReflectionCullings::RemovePlanar(const Transform& transform) {
    std::erase_if(planars, [&](const PlanarReflectionInfo& planar) { return planar.transform == &transform; });
}

void PlanarReflectionCullings::SortPlanarList(const PipelineContext& pipelineContext) {
    // Planes may have been destroyed since the last call, and OnCulling dereferences the
    // transforms.
    std::erase_if(planars, [](const PlanarReflectionInfo& planar) { return !planar.transform; });
    const Vector3 focus = Cameras::GetCameraFocusPosition();
    for (PlanarReflectionInfo& planar : planars) {
        const auto& [center, extents] = planar.bounds;
        // Only the chosen way of measuring is computed. Its scale decides what the minimum sizes
        // mean, so thresholds have to suit `useEvalute`.
        const Vector2 size = useEvalute ? Vector2::zero : SrpBoundsCal::CalcBoundsScreenUV(center, extents, Cameras::GetVpMatrix());
        planar.screenSize = useEvalute ? SrpBoundsCal::SizeTestInEvalute(focus, pipelineContext.camera->fieldOfView, center, extents)
                                       : std::max({0.0f, size.x, size.y});
    }
    // OnCulling hands out its places in this order, so the largest planes must come first.
    std::ranges::sort(planars, std::greater(), &PlanarReflectionInfo::screenSize);
}

bool PlanarReflectionCullings::OnCulling(const PipelineContext& pipelineContext, float minShowCullScreenSize, float cullObjScale,
                                         int reflectNum) {
    SortPlanarList(pipelineContext);
    const Vector3 focus = Cameras::GetCameraFocusPosition();
    // Baked visibility can rule out any plane that gets here. After that, nearness is enough: with
    // extents of 10 and 4 and a scale of 2, a focus within 20 of the centre passes, whatever its
    // size or the view. Planes farther off must be active, large enough and in the frustum.
    const auto isWanted = [&](const PlanarReflectionInfo& planar) {
        if (!PVS::SRPSceneOcclusionCulling::IsOcclusionVisible(*planar.transform->sceneObject, planar.sceneIndex)) return false;
        const auto& [center, extents] = planar.bounds;
        if (Maths::Distance(focus, center) <= std::max(extents.x, extents.z) * cullObjScale) return true; // somebody stands at its shore
        return planar.transform->sceneObject->IsActiveInHierarchy() && planar.screenSize >= minShowCullScreenSize &&
               GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), planar.bounds);
    };
    int count = 0;
    for (PlanarReflectionInfo& planar : planars) {
        // Planes that are not culled are active regardless of the limit but do count towards it.
        // With a limit of 2 and two of them in front, no culled plane is chosen. One that comes
        // after the limit is reached makes the count exceed it. Testing the count first also saves
        // the costlier tests.
        planar.active = !planar.isCull || (count < reflectNum && isWanted(planar));
        count += planar.active;
    }
    return count > 0;
}

bool PlanarReflectionCullings::HasBigReflect(float minUpdateSkyRTCullScreenSize) const {
    return std::ranges::any_of(
        planars, [=](const PlanarReflectionInfo& planar) { return planar.active && planar.screenSize > minUpdateSkyRTCullScreenSize; });
}

bool PlanarReflectionCullings::IsEnableReflection(const Transform& transform) const {
    return std::ranges::any_of(planars,
                               [&](const PlanarReflectionInfo& planar) { return planar.active && planar.transform == &transform; });
}

// Goes by bounds alone: neither `active` nor size nor baked visibility matters here.
bool PlanarReflectionCullings::IsAnyInView(const Camera& camera) const {
    const FrustumPlanes planes = CameraUtility::GetFrustumPlanes(camera);
    return std::ranges::any_of(planars,
                               [&](const PlanarReflectionInfo& planar) { return GeometryUtility::TestPlanesAABB(planes, planar.bounds); });
}

} // namespace SrpEngine::Feature
