/*
 * Records where a moving object has been and gives these points to the strip, oldest first.
 * Enabled trails stand in a list that `FollowAll` goes through, and each first drops its expired
 * points, then adds or moves its last one.
 */
#include "engine/graphics/renderers/TrailRenderer.h"

#include "engine/object/Items.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(TrailRenderer) { type.Field("time", &TrailRenderer::time).Field("minVertexDistance", &TrailRenderer::minVertexDistance); }

static std::vector<TrailRenderer*> enabledTrails;

void TrailRenderer::OnEnable() {
    StripRenderer::OnEnable();
    enabledTrails.push_back(this);
}

void TrailRenderer::OnDisable() {
    StripRenderer::OnDisable();
    std::erase(enabledTrails, this);
    Clear(); // it may go on somewhere else
}

void TrailRenderer::FollowAll() {
    for (TrailRenderer* trail : enabledTrails) trail->Follow();
}

void TrailRenderer::Follow() {
    const double now = Time::Game();
    // Points are stored in order of time, so all before the first young one have expired. With a
    // time of 5, at 12 those from before 7 go.
    const auto firstKept = std::ranges::find_if(trail, [&](const Point& point) { return point.time + time >= now; });
    trail.erase(trail.begin(), firstKept);
    const Vector3 position = transform->GetPosition();
    // The last point is overwritten until it lies far enough from its predecessor; then it stays
    // and a new one follows.
    const bool isFixed = trail.size() < 2 || Maths::Distance(trail[trail.size() - 2].position, trail.back().position) >= minVertexDistance;
    if (isFixed)
        trail.push_back({position, now});
    else
        trail.back() = {position, now};
}

Vector3 TrailRenderer::GetPosition(int index) const { return ItemAt(trail, index, "positionCount").position; }
void TrailRenderer::SetPosition(int index, const Vector3& position) { ItemAt(trail, index, "positionCount").position = position; }

void TrailRenderer::GetPoints(std::vector<Vector3>& points) const {
    for (const Point& point : trail) points.push_back(point.position);
}

} // namespace Engine
