/*
 * Measures boxes in a parallel job with two arrays: readers get `sizes` while the job fills
 * `next`, and `Step` swaps the two when the job has ended. With `waits`, `Step` drops the result
 * of an earlier job, and a job that it starts is finished and swapped in within the same call.
 */
#include "render/modules/BoxSizes.h"

#include "core/maths/BoundsUtility.h"
#include "render/pipeline/cameras/Cameras.h"

#include <algorithm>

namespace SrpEngine::Modules {

using Algorithm::SrpBoundsCal;

void BoxSizes::SetBoxes(std::span<const Bounds> from, float atFirst) {
    // The job works on raw pointers into these arrays, so it must end before they are replaced.
    job.Complete();
    isMeasuring = false;
    boxes = NativeArray<Bounds>(from.size(), Uninitialized());
    sizes = NativeArray<float>(from.size(), Uninitialized());
    next = NativeArray<float>(from.size(), Uninitialized());
    std::ranges::copy(from, boxes.begin());
    std::ranges::fill(sizes, atFirst);
}

void BoxSizes::Step(const Rule& rule) {
    if (rule.waits) { // an earlier job measures for a past frame
        job.Complete();
        isMeasuring = false;
    }
    if (!isMeasuring) Start(rule);
    if (!isMeasuring || (!rule.waits && !job.IsCompleted())) return;
    job.Complete();
    isMeasuring = false;
    std::swap(sizes, next);
}

void BoxSizes::Start(const Rule& rule) {
    // With `framesBetween` 2, `frame` goes 0, 1, 2: two calls return here and the third starts a
    // job. Steps that find a job still being measured don't get here and aren't counted.
    if (frame++ < rule.framesBetween) return;
    frame = 0;
    const auto measure = [rule, boxes = boxes.data(), next = next.data(), planes = Cameras::GetFrustumPlanes(),
                          viewProjection = Cameras::GetVpMatrix(), eye = Cameras::GetCameraPosition(),
                          fieldOfView = Cameras::GetCurrentCamera()->fieldOfView](int i) {
        const Bounds& box = boxes[i];
        if ((box.center - eye).SqrMagnitude() <= rule.nearDistance * rule.nearDistance)
            next[i] = rule.nearSize;
        else if (!GeometryUtility::TestPlanesAABB(planes, box))
            next[i] = outOfView;
        else if (rule.isEstimate)
            next[i] = SrpBoundsCal::SizeTestInEvalute(eye, fieldOfView, box.center, box.extents);
        else {
            const Vector2 size = SrpBoundsCal::CalcBoundsScreenUV(box.center, box.extents, viewProjection);
            // A share of 1.4 becomes 1, and none can fall below 0 and be mistaken for `outOfView`,
            // which is -1.
            next[i] = Maths::Clamp01(std::max(size.x, size.y));
        }
    };
    job = Jobs::ParallelFor(static_cast<int>(boxes.size()), 32, measure);
    isMeasuring = true;
}

} // namespace SrpEngine::Modules
