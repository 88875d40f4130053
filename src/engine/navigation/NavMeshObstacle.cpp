/*
 * Enters the obstacle in the `NavigationWorld` while it is enabled, and works out which part of
 * the world it covers. `GetCut` needs to supply just the outermost points, since `Cut` takes
 * everything between them.
 */
#include "engine/navigation/NavMeshObstacle.h"

#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Transform.h"

namespace Engine::AI {

ENGINE_DESCRIBE(NavMeshObstacle) {
    type.Field("shape", &NavMeshObstacle::shape)
        .Field("center", &NavMeshObstacle::center)
        .Field("size", &NavMeshObstacle::size)
        .Field("radius", &NavMeshObstacle::radius)
        .Field("height", &NavMeshObstacle::height)
        .Field("carving", &NavMeshObstacle::carving)
        .Field("velocity", &NavMeshObstacle::velocity);
}

// The world keeps a pointer to this component until `OnDisable` takes it back.
void NavMeshObstacle::OnEnable() { NavigationWorld::Get().Add(*this); }
void NavMeshObstacle::OnDisable() { NavigationWorld::Get().Remove(*this); }

Cut NavMeshObstacle::GetCut() const {
    // An empty cut reaches no plane, so the obstacle stays listed without effect.
    if (!carving) return {};
    std::vector<Vector3> points;
    if (shape == NavMeshObstacleShape::Box) {
        for (const float x : {-0.5f, 0.5f})
            for (const float y : {-0.5f, 0.5f})
                for (const float z : {-0.5f, 0.5f}) points.push_back(transform->TransformPoint(center + Maths::Scale(size, {x, y, z})));
        return Cut(points);
    }
    constexpr int corners = 24; // of the circle, as which its ends are seen from above
    const Vector3 scale = transform->GetLossyScale(), middle = transform->TransformPoint(center);
    const float wide = std::abs(radius) * std::max(std::abs(scale.x), std::abs(scale.z));
    // From the middle to the centre of each round end. Height 2 and radius 0.5 give 1 - 0.5 = 0.5;
    // a capsule lower than it is wide becomes a ball.
    const Vector3 toEnd = transform->GetUp() * std::max(std::abs(height * scale.y) / 2 - wide, 0.0f);
    for (const Vector3& end : {middle - toEnd, middle + toEnd}) {
        // The poles set the height range, which decides the planes that are cut; the circle below
        // sets the outline.
        for (const Vector3& pole : {Vector3::up, Vector3::down}) points.push_back(end + pole * wide);
        for (int i = 0; i < corners; ++i) {
            const float angle = 2 * Maths::pi * static_cast<float>(i) / corners;
            points.push_back(end + Vector3{std::cos(angle), 0, std::sin(angle)} * wide);
        }
    }
    return Cut(points);
}

} // namespace Engine::AI
