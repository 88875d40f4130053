/*
 * Answers what lies below a point of the world by casting rays or spheres straight down. A level
 * is turned into a layer mask, `Find` casts with it, and the callers take the height, the layer or
 * the ground type from the first hit. Searches on the `NavMesh` use the area mask and the height
 * for a level instead. Nothing is remembered between calls.
 */
#include "world/navigation/Ground.h"

#include "core/scene/GameLayers.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"

namespace Client {

template <class... T> static constexpr int Bits(T... numbers) { return (LayerMask::Bit(numbers) | ...); }

using Layers = GameLayers;
static constexpr int groundLayers = Bits(Layers::Walkable, Layers::WaterSurface, Layers::Road),
                     buildingLayers = Bits(Layers::SmallBuilding, Layers::BigBuilding);

int Ground::GetMaskByWalkableLevel(int level) {
    switch (level) {
    case 1: return buildingLayers;
    case 2: return groundLayers | buildingLayers | Bits(Layers::FlyCollision);
    case 3: return Bits(Layers::Safety);
    case -1: return groundLayers | buildingLayers;
    default: return groundLayers;
    }
}

int Ground::GetNavByWalkableLevel(int level, bool noJump) {
    using Nav = NavMeshLayer;
    const int ground = Bits(Nav::walkable, Nav::water, Nav::road), building = Bits(Nav::building);
    const int groundJump = noJump ? 0 : Bits(Nav::walkableJump), buildingJump = noJump ? 0 : Bits(Nav::buildingJump);
    if (level == 1) return building | buildingJump;
    // Levels 2 and 3 have no areas of their own, so they get those of the ground, as 0 does.
    return ground | groundJump | (level == -1 ? building | buildingJump : 0);
}

float Ground::GetNavHeightByLevel(int level) { return level == 1 || level == -1 ? 0 : -10; }

static bool Find(float x, float z, int layerMask, RaycastHit& hit, float radius = 0) {
    // The cast covers heights from 10000 down to -10000; a surface outside them is not found.
    const Ray ray = {{x, 10000, z}, Vector3::down};
    const Query query = {20000, layerMask};
    return radius > 0 ? Physics::SphereCast(ray, radius, hit, query) : Physics::Raycast(ray, hit, query);
}

float Ground::GetHeightByLayerMask(float x, float z, int layerMask) {
    RaycastHit hit;
    return Find(x, z, layerMask, hit) ? hit.point.y : -std::numeric_limits<float>::infinity();
}

void Ground::GetHeightByLevel(float x, float z, float& walkable, float& building) {
    walkable = GetHeightByLayerMask(x, z, groundLayers);
    building = GetHeightByLayerMask(x, z, buildingLayers);
}

Vector3 Ground::GetGroundPoint(const Vector3& position, int groundLevel) {
    RaycastHit hit;
    const bool isFound = Find(position.x, position.z, GetMaskByWalkableLevel(groundLevel), hit) ||
                         (groundLevel < -1 && Find(position.x, position.z, GetMaskByWalkableLevel(-1), hit));
    return isFound ? Vector3{position.x, hit.point.y, position.z} : position;
}

Vector3 Ground::GetNextPoint(const Vector3& from, const Vector3& to, int groundLevel) {
    const Vector3 highest = GetGroundPoint(to, groundLevel);
    // Allows a climb of 45 degrees plus half a unit. From height 2 to a point one unit away,
    // `reach` is 3.5: a surface at 3 is taken at once, but a bridge at 8 starts the search below.
    const float reach = from.y + 0.5f + Maths::Distance(Vector2{from.x, from.z}, Vector2{to.x, to.z});
    if (highest.y <= reach) return highest;
    // Hills, too, may have ground below them. Only what one can be below has an underside.
    constexpr float headroom = 1.5f;
    const Query query = {20000, GetMaskByWalkableLevel(groundLevel)};
    RaycastHit lower, underside;
    // The first ray finds ground at 2, say; the second rises from 3.5 and must meet the bridge
    // from below. If either misses, the high surface stays the answer. An underside less than
    // `headroom` above the ground is not noticed.
    const bool isBelow = Physics::Raycast({{to.x, reach, to.z}, Vector3::down}, lower, query) &&
                         Physics::Raycast({lower.point + Vector3::up * headroom, Vector3::up}, underside, query);
    return isBelow ? Vector3{to.x, lower.point.y, to.z} : highest;
}

int Ground::GetWalkableLevel(float x, float z) {
    RaycastHit hit;
    // The truth value becomes the level, so a point with no surface at all gives 0, like the
    // ground.
    return Find(x, z, groundLayers | buildingLayers, hit) && !LayerMask{groundLayers}.Contains(hit.collider->sceneObject->layer);
}

GroundType Ground::GetCellType(float x, float z, int walkableLevel) { return GetCellTypeBySphere(x, z, 0, walkableLevel); }

GroundType Ground::GetCellTypeBySphere(float x, float z, float radius, int walkableLevel) {
    RaycastHit hit;
    // Colliders on the area layer join the surfaces of the level, so one that lies above the
    // surface decides the type.
    const int mask = GetMaskByWalkableLevel(walkableLevel) | Bits(Layers::NavAreaType);
    return Find(x, z, mask, hit, radius) ? GetCellTypeByCollider(*hit.collider) : GroundType::Block;
}

GroundType Ground::GetCellTypeByCollider(const Collider& collider) {
    const NavColliderType* type = collider.GetComponent<NavColliderType>();
    return type ? type->cellType : GroundType::Walkable;
}

} // namespace Client
