#include "engine/graphics/renderers/TrailRenderer.h"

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
}

void TrailRenderer::FollowAll() {
    for (TrailRenderer* trail : enabledTrails) trail->Follow();
}

void TrailRenderer::Follow() {
    const double now = Time::Game();
    const auto firstKept = std::ranges::find_if(places, [&](const Place& place) { return place.time + time >= now; });
    places.erase(places.begin(), firstKept);
    const Vector3 position = transform->GetPosition();
    const bool isFixed =
        places.size() < 2 || Maths::Distance(places[places.size() - 2].position, places.back().position) >= minVertexDistance;
    if (isFixed)
        places.push_back({position, now});
    else
        places.back() = {position, now};
}

Vector3 TrailRenderer::GetPosition(int index) const { return places.at(static_cast<size_t>(index)).position; }
void TrailRenderer::SetPosition(int index, const Vector3& position) { places.at(static_cast<size_t>(index)).position = position; }

void TrailRenderer::GetPoints(std::vector<Vector3>& points) const {
    for (const Place& place : places) points.push_back(place.position);
}

} // namespace Engine
