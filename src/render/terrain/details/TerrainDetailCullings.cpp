/*
 * Finds out in jobs which terrain things are in view and at which level, and tells the observer of
 * a group when something in it has changed. Things and views are parallel lists, so a group is
 * found by adding up the lengths of those before it. Culling starts a job, hands out its results
 * over one or more frames and only then starts the next. The job holds raw pointers into both
 * lists, so it has to be completed before they are resized, read or freed.
 */
#include "render/terrain/details/TerrainDetailCullings.h"

#include "core/maths/BoundsUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/terrain/TerrainSetting.h"

#include <cmath>

namespace SrpEngine::Terrain {

static constexpr float mostWay = 2, leastLikeness = 0.9994f; // units and 2 degrees, until a camera waits
// While a job runs, observers still show the result of the one before, so the camera can be 2 + 2
// = 4 units from where that was computed.
static constexpr float margin = 2 * mostWay;                 // beside the view, for those that do not

TerrainDetailCullings::~TerrainDetailCullings() {
    job.Complete();
    Terrains::Instance().RemoveCullingPass(*this);
}

void TerrainDetailCullings::AddDetailCulling(std::span<const Matrix4x4> places, const Bounds& box, const Vector3& size,
                                             ITerrainDetailObserver& observer) {
    job.Complete();
    Terrains::Instance().AddCullingPass(*this);
    // Gives half the width of the turned box along one axis of the world: a quarter turn about y
    // makes extents of (1, 2, 3) into (3, 2, 1).
    const auto far = [](float x, float y, float z, const Vector3& by) {
        return std::abs(x) * by.x + std::abs(y) * by.y + std::abs(z) * by.z;
    };
    for (const Matrix4x4& place : places) {
        const Vector3 extents = {far(place(0, 0), place(0, 1), place(0, 2), box.extents),
                                 far(place(1, 0), place(1, 1), place(1, 2), box.extents),
                                 far(place(2, 0), place(2, 1), place(2, 2), box.extents)};
        things.push_back({{place.MultiplyPoint3x4(box.center), extents}, size});
    }
    // New views start hidden but marked as changed, so the first round notifies the new observer
    // even if nothing is in view.
    views.resize(things.size());
    cullingGroups.push_back({&observer, places.size()});
    isDirty = true;
}

void TerrainDetailCullings::RemoveDetailCulling(const ITerrainDetailObserver& observer) {
    job.Complete();
    const auto group = std::ranges::find(cullingGroups, &observer, &CullingGroup::observer);
    if (group == cullingGroups.end()) return;
    std::ptrdiff_t from = 0;
    // With groups of 5, 3 and 4 things, the third one covers the elements from 8 up to, but not
    // including, 12.
    for (auto before = cullingGroups.begin(); before != group; ++before) from += static_cast<std::ptrdiff_t>(before->length);
    const auto to = from + static_cast<std::ptrdiff_t>(group->length);
    things.erase(things.begin() + from, things.begin() + to);
    views.erase(views.begin() + from, views.begin() + to);
    cullingGroups.erase(group);
    // The offsets behind the removed group have shifted, so the round begins again. Groups that
    // were already notified have no marks left and are not called twice.
    nextGroup = nextThing = 0;
    if (cullingGroups.empty()) Terrains::Instance().RemoveCullingPass(*this);
}

void TerrainDetailCullings::Culling(PipelineContext& pipelineContext) {
    const CpuSetting& setting = pipelineContext.terrainSetting->detail.cpuSetting;
    const Transform& eye = *pipelineContext.camera->transform;
    const bool isElsewhere = lastCamera != pipelineContext.camera || Maths::Distance(eye.GetPosition(), lastPosition) > mostWay ||
                             Maths::Dot(eye.GetForward(), lastForward) < leastLikeness;
    if (setting.isSync || isElsewhere || std::exchange(isDirty, false)) {
        job.Complete();
        StartCulling(pipelineContext);
        job.Complete();
        nextGroup = nextThing = 0;
        return UpdateCullingGroups(std::numeric_limits<int>::max());
    }
    if (!job.IsCompleted()) return;
    job.Complete();
    UpdateCullingGroups(setting.maxStrideCost);
    // A new job would overwrite views that some groups have yet to be told of, so it has to wait
    // until the round is over.
    if (nextGroup == 0) StartCulling(pipelineContext);
}

void TerrainDetailCullings::StartCulling(const PipelineContext& pipelineContext) {
    const Transform& eye = *pipelineContext.camera->transform;
    lastCamera = pipelineContext.camera, lastPosition = eye.GetPosition(), lastForward = eye.GetForward();
    FrustumPlanes planes = Cameras::GetFrustumPlanes();
    for (Plane& plane : planes) plane.distance += margin;
    // Being small or being far is enough for a lower level. With the default limits of the mesh, a
    // height of 0.15 at a distance of 100 gives 1, as 0.15 is not above 0.2.
    const auto levelOf = [](float height, float distance, const MinMaxFloat& heights, const MinMaxFloat& distances) {
        return height <= heights.min || distance >= distances.max ? 2 : height <= heights.max || distance >= distances.min ? 1 : 0;
    };
    // The job can outlast this call, so it captures its input by value and does not touch the
    // context.
    job = Jobs::ParallelFor(
        static_cast<int>(things.size()), 32,
        [=, from = pipelineContext.IsMainCamera() ? Cameras::GetCameraCullingPosition() : lastPosition,
         fieldOfView = pipelineContext.camera->fieldOfView, setting = pipelineContext.terrainSetting->detail.cpuSetting,
         things = things.data(), views = views.data()](int i) {
            const Thing& thing = things[i];
            DetailView& view = views[i];
            const float distance = Maths::Distance(thing.box.center, from);
            DetailView now = {.hasChanged = false};
            if (distance < setting.densityCulling.distance.max && GeometryUtility::TestPlanesAABB(planes, thing.box)) {
                const float height = Algorithm::SrpBoundsCal::SizeTestInEvalute(from, fieldOfView, thing.box.center, thing.extents);
                const SizeCulling& size = setting.sizeCulling;
                now.isVisible = !size.useSizeCulling || distance <= size.cullingNear || height > size.screenSizeCulling;
                now.lodIndex =
                    static_cast<uint8_t>(3 * levelOf(height, distance, setting.meshLod.cameraSize, setting.meshLod.cameraDistance) +
                                         levelOf(height, distance, setting.shaderLod.cameraSize, setting.shaderLod.cameraDistance));
            }
            // A mark stays until UpdateCullingGroups clears it, even over several jobs. Another
            // level does not count while the thing is hidden.
            now.hasChanged = view.hasChanged || now.isVisible != view.isVisible || (now.isVisible && now.lodIndex != view.lodIndex);
            view = now;
        });
}

// Handles at least one group in each frame, whatever it costs.
void TerrainDetailCullings::UpdateCullingGroups(int maxStrideCost) {
    int cost = 0;
    while (nextGroup < cullingGroups.size()) {
        const CullingGroup& group = cullingGroups[nextGroup++];
        const std::span<DetailView> seen = std::span(views).subspan(nextThing, group.length);
        nextThing += group.length;
        bool hasChanged = false;
        // Every mark has to be cleared, so the loop does not stop at the first one. The observer
        // sees them all as false.
        for (DetailView& view : seen) hasChanged |= std::exchange(view.hasChanged, false);
        cost += static_cast<int>(group.length);
        if (hasChanged) cost += group.observer->OnCullingInvoke(seen);
        // With a limit of 1000 and unchanged groups of 600 things, a frame handles two: 600 is
        // below the limit, 1200 is not.
        if (cost >= maxStrideCost) break;
    }
    if (nextGroup == cullingGroups.size()) nextGroup = nextThing = 0;
}

} // namespace SrpEngine::Terrain
