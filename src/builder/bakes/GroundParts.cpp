/*
 * Sorts a scene's colliders by what they mean to walkers. The constructor asks `TypeOf` for the
 * area type of each shape, looks up its two roles and puts the shape on the ground plane, the
 * plane above it, both or neither. The parts point to the shapes, so the caller's vector must
 * outlive them unchanged.
 */
#include "builder/bakes/GroundParts.h"

#include "core/scene/GameLayers.h"
#include "world/navigation/NavMeshBakeControl.h"

#include <algorithm>

namespace Builder {

using Client::NavMeshAreaType;
using enum Role;

namespace {

struct Roles {
    Role ground, buildings;
};
constexpr Roles rolesOf[] = { // by `NavMeshAreaType`
    {Bar, Nothing}, {Bar, Bar}, {Paved, Nothing}, {Wet, Nothing}, {Plain, Nothing}, {InTheWay, Plain}, {Nothing, Nothing}};

NavMeshAreaType TypeOf(const Component& collider) {
    if (const auto* control = collider.GetComponentInParent<Client::NavMeshBakeControl>(true)) return control->areaType;
    using Client::GameLayers;
    switch (collider.sceneObject->layer) {
    case GameLayers::Walkable: return NavMeshAreaType::Ground;
    case GameLayers::Road: return NavMeshAreaType::RoadGround;
    case GameLayers::WaterSurface: return NavMeshAreaType::LowWeight;
    case GameLayers::SmallBuilding:
    case GameLayers::BigBuilding: return NavMeshAreaType::Building;
    default: return NavMeshAreaType::Ignore;
    }
}

} // namespace

GroundParts::GroundParts(const std::vector<ColliderShape>& shapes) {
    for (const ColliderShape& shape : shapes) {
        const Roles& roles = rolesOf[static_cast<size_t>(TypeOf(*shape.owner))];
        if (roles.ground != Nothing) planes[0].push_back({&shape, roles.ground});
        if (roles.buildings != Nothing) planes[1].push_back({&shape, roles.buildings});
        // The higher of the two roles decides: a type with `InTheWay` and `Plain` widens the
        // bounds, while bars leave them as they are.
        if (std::max(roles.ground, roles.buildings) > InTheWay) low = Maths::Min(low, shape.low), high = Maths::Max(high, shape.high);
    }
}

} // namespace Builder
