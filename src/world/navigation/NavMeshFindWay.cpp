/*
 * Finds ways, line ends and places to stand on the `NavMesh` from flat x and z coordinates. `At`
 * puts a point at the height of its level, `Sample` snaps it to the mesh and `Stops` follows a
 * line; the wider searches try rings of points around a center. `FindWay` fills one shared path,
 * which `GetPathLenth` and `GetPathPoint` read afterwards. `GetAroundByCellType` asks the
 * colliders through `Ground` instead. Added meshes, links and walls are remembered in static
 * lists, so that they can be removed together.
 */
#include "world/navigation/NavMeshFindWay.h"

#include "core/extensions/CollectionExtensions.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/object/ForGood.h"
#include "engine/object/Items.h"
#include "engine/object/maths/Random.h"
#include "engine/object/text/Format.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"
#include "world/navigation/Ground.h"
#include "world/navigation/Rings.h"

namespace Client {

using AI::NavMesh;

static constexpr float preciseSampleRadius = 0.25f, cellSampleRadius = 0.5f, raycastPrecision = 0.1f;

static Vector3 At(float x, float z, int level) { return {x, Ground::GetNavHeightByLevel(level), z}; }

// Leaves `position` alone on failure, so callers set their fallback in it first. It may be the
// same object as `point`, which is read before the result is written. Jump areas count as ground
// here.
static bool Sample(const Vector3& point, float range, int level, Vector3& position) {
    AI::NavMeshHit hit;
    if (!NavMesh::SamplePosition(point, hit, range, Ground::GetNavByWalkableLevel(level, false))) return false;
    position = hit.position;
    return true;
}

// Returns whether something bars the way. `position` is then a little before the obstacle, as no way leads on from its very edge.
static bool Stops(const Vector3& from, const Vector3& to, const Vector3& way, int level, Vector3& position) {
    AI::NavMeshHit hit;
    if (!NavMesh::Raycast(from, to, hit, Ground::GetNavByWalkableLevel(level, false))) return false;
    // `way` need not be the direction of the cast: `GetLineEndXY2` casts from the end but passes
    // the way from start to end, so its point shifts towards the start.
    position = hit.position - Vector3{way.x, 0, way.z}.Normalized() * raycastPrecision;
    // If there is no ground this close, the shifted point stays as it is.
    Sample(position, raycastPrecision, level, position);
    return true;
}

bool NavMeshFindWay::PrecisePointCheck(float x, float z, int level) {
    Vector3 position;
    return Sample(At(x, z, level), preciseSampleRadius, level, position);
}

bool NavMeshFindWay::CellPointCheck(float x, float z, int level, Vector3& position) {
    // On failure the caller keeps the point that it asked for, at the height of the level.
    position = At(x, z, level);
    return Sample(position, cellSampleRadius, level, position);
}

bool NavMeshFindWay::GetWalkablePosByXZ(float x, float z, float range, int level, float& posX, float& posZ) {
    Vector3 position = At(x, z, level);
    const bool isFound = Sample(position, range, level, position);
    posX = position.x, posZ = position.z;
    return isFound;
}

static AI::NavMeshPath& Path() {
    static const auto& path = ForGood<Ref<AI::NavMeshPath>>(New<AI::NavMeshPath>());
    return *path;
}

bool NavMeshFindWay::FindWay(float startX, float startZ, float endX, float endZ, int level, bool allowJump) {
    Vector3 end;
    // The end may move by up to 0.5 to reach the mesh, while the start is only checked, within
    // 0.25. If one of them has no ground, the path of the last search is left untouched.
    if (!PrecisePointCheck(startX, startZ, level) || !CellPointCheck(endX, endZ, level, end)) return false;
    // `At` drops the sampled height of the end and puts both points back at that of the level.
    // Only this mask bars jumps; the checks above accept jump areas in any case.
    return NavMesh::CalculatePath(At(startX, startZ, level), At(end.x, end.z, level), Ground::GetNavByWalkableLevel(level, !allowJump),
                                  Path());
}

int NavMeshFindWay::GetPathLenth() { return static_cast<int>(Path().corners.size()); }

void NavMeshFindWay::GetPathPoint(int index, float& x, float& z) {
    const Vector3& corner = ItemAt(Path().corners, index, "GetPathLenth()");
    x = corner.x, z = corner.z;
}

bool NavMeshFindWay::IsWayLine(float startX, float startZ, float endX, float endZ, int level) {
    AI::NavMeshHit hit;
    return PrecisePointCheck(startX, startZ, level) && PrecisePointCheck(endX, endZ, level) &&
           !NavMesh::Raycast(At(startX, startZ, level), At(endX, endZ, level), hit, Ground::GetNavByWalkableLevel(level, false));
}

void NavMeshFindWay::GetLineEndXY(float startX, float startZ, float endX, float endZ, int level, float& x, float& z) {
    const Vector3 start = At(startX, startZ, level), end = At(endX, endZ, level);
    Vector3 position = start;
    // There are three results: the start if it has no ground, the end if the line is free, or else
    // the point that `Stops` wrote. `Stops` must come second, because it overwrites `position`.
    if (PrecisePointCheck(startX, startZ, level) && !Stops(start, end, end - start, level, position)) position = end;
    x = position.x, z = position.z;
}

void NavMeshFindWay::GetLineEndXY2(float startX, float startZ, float endX, float endZ, int level, float& posX, float& posZ) {
    const Vector3 start = At(startX, startZ, level), end = At(endX, endZ, level);
    Vector3 position = end;
    // An end with ground is returned unchanged. Otherwise the line is followed back from it, and
    // the start is the answer if nothing stops the cast.
    if (!PrecisePointCheck(endX, endZ, level) && !Stops(end, start, end - start, level, position)) position = start;
    posX = position.x, posZ = position.z;
}

void NavMeshFindWay::GetTargetXY(float startX, float startZ, float endX, float endZ, float range, int level, float& posX, float& posZ,
                                 float& targetRange) {
    // Start and end are swapped, so the line is followed from the goal back towards the start.
    GetLineEndXY(endX, endZ, startX, startZ, level, posX, posZ);
    const Vector2 end = {endX, endZ}, way = Vector2{posX, posZ} - end;
    // With the goal at (0, 0), a free line to a start at (10, 0) and a range of 3, the range stays
    // 3 and the point is (3, 0). If the line ends at (2, 0), the range shrinks to 2 and the point
    // is (2, 0).
    targetRange = std::min(way.Magnitude(), range);
    const Vector2 position = end + Maths::ClampMagnitude(way, range);
    posX = position.x, posZ = position.y;
}

void NavMeshFindWay::GetRandomValidByRay(float startX, float startZ, float endX, float endZ, int level, float& posX, float& posZ) {
    // The early returns below leave the start as the result.
    posX = startX, posZ = startZ;
    Vector3 start = At(startX, startZ, level), end = At(endX, endZ, level);
    // `start` is both the origin of the cast and its result. This works because `Stops` casts
    // before it writes, and the way is computed before the call.
    if (!PrecisePointCheck(startX, startZ, level) && !Stops(start, end, end - start, level, start)) return;
    if (start != end && !PrecisePointCheck(endX, endZ, level) && !Stops(end, start, end - start, level, end)) return;
    // Cuts the segment at the first obstacle, so the random point is not drawn from beyond it. The
    // result is ignored, because `end` keeps its value when nothing is in the way.
    Stops(start, end, end - start, level, end);
    const Vector3 position = Maths::Lerp(start, end, Random::Value());
    posX = position.x, posZ = position.z;
}

// Returns the rings up to a distance, as far as there is ground.
static Rings RingsAround(float x, float z, int distance, int level) {
    constexpr int few = 64; // so few are searched faster than measured
    if (distance <= few) return {{0, distance}, {0, distance}};
    Vector2 low, high;
    if (!NavMesh::FindExtent(Ground::GetNavHeightByLevel(level), Ground::GetNavByWalkableLevel(level, false), low, high))
        return {{1, 0}, {1, 0}};
    const auto reach = [distance](float at, float first, float last) -> Rings::Reach {
        // Takes the steps along one axis that can come within sampling distance of the mesh. From
        // 0, with a mesh from 100 to 200 and a distance of 150, `before` is 99.5 and `behind` is
        // -200.5. This gives steps 100 to 150. From 150, inside the mesh, both are -50.5, which
        // gives 0 to 51.
        const float before = first - cellSampleRadius - at, behind = at - last - cellSampleRadius;
        const auto steps = [](float way) { return int64_t{Maths::Saturate<int>(std::ceil(way))}; };
        return {std::max({int64_t{0}, steps(before), steps(behind)}), std::min<int64_t>(distance, steps(-std::min(before, behind)))};
    };
    return {reach(x, low.x, high.x), reach(z, low.y, high.y)};
}

// Checks the four points at these distances along both axes.
static bool FindBeside(float x, float z, int64_t byX, int64_t byZ, int level, float& posX, float& posZ) {
    const auto find = [&](int64_t stepX, int64_t stepZ) {
        return NavMeshFindWay::GetWalkablePosByXZ(x + static_cast<float>(stepX), z + static_cast<float>(stepZ), cellSampleRadius, level,
                                                  posX, posZ);
    };
    // The first hit wins, so the signs that the caller passes choose the corner that is tried
    // first. The other three still follow.
    return find(byX, byZ) || find(-byX, byZ) || find(-byX, -byZ) || find(byX, -byZ);
}

bool NavMeshFindWay::GetWalkablePosAround(float x, float z, int min, int max, int level, float& posX, float& posZ) {
    if (min < 0 || max < 0) {
        Debug::LogError("[NavMeshFindWay] GetWalkablePosAround has a range less than 0!");
    } else {
        if (max < min)
            Debug::LogError(
                Format("[NavMeshFindWay] GetWalkablePosAround has a larger minDelta than maxDelta! Min = {0}, Max = {1}!", min, max));
        // After the message the search goes on with the single ring `min`.
        max = std::max(min, max);
        const Rings rings = RingsAround(x, z, max, level);
        // A ring holds the points whose steps along both axes add up to its number: ring 3 with
        // `i` 1 tries (±1, ±2). Rings grow outwards, so the first hit is on the nearest one in
        // this measure. The 64-bit counter can pass the largest `int`, which lets the loop end
        // even if `max` is that value.
        for (int64_t ring = std::max<int64_t>(min, rings.First()); ring <= std::min<int64_t>(max, rings.Last()); ++ring)
            for (int64_t i = rings.FewestAlongX(ring); i <= rings.MostAlongX(ring); ++i)
                if (FindBeside(x, z, i, ring - i, level, posX, posZ)) return true;
    }
    // Failed tries have written their own points here, so the center must be restored.
    posX = x, posZ = z;
    return false;
}

// Gives an empty list if `last` is below `first`, and the loops over it then do nothing.
static std::vector<int64_t> Shuffled(int64_t first, int64_t last) {
    std::vector<int64_t> numbers;
    for (int64_t i = first; i <= last; ++i) numbers.push_back(i);
    Kestrom::ListExtensions::Shuffle(numbers);
    return numbers;
}

bool NavMeshFindWay::GetRandomPosAround(float x, float z, int min, int max, int level, float& posX, float& posZ) {
    const auto sign = [] { return Random::Range(0, 100) < 50 ? -1 : 1; };
    if (min < 0 || max < 0) {
        // As in the branches below, a failure ends with the center as the result.
        Debug::LogError("[NavMeshFindWay] GetRandomPosAround has a range less than 0!");
    } else if (max <= min) {
        // Equal limits are refused, too, while `GetWalkablePosAround` searches that one ring.
        Debug::LogError("[NavMeshFindWay] GetRandomPosAround has a larger minDelta than maxDelta!");
    } else {
        const Rings rings = RingsAround(x, z, max, level);
        // Rings are shuffled first and the points within them second. A small ring is as likely to
        // come first as a large one with more points, so places near the center are favored. Every
        // ring in reach is still tried before the search gives up.
        for (const int64_t ring : Shuffled(std::max<int64_t>(min, rings.First()), std::min<int64_t>(max, rings.Last())))
            for (const int64_t i : Shuffled(rings.FewestAlongX(ring), rings.MostAlongX(ring)))
                if (FindBeside(x, z, sign() * i, sign() * (ring - i), level, posX, posZ)) return true;
    }
    posX = x, posZ = z;
    return false;
}

// Returns how far away the ground of a type begins and ends.
static std::pair<float, float> FindDistances(const Vector2& center, GroundType type) {
    // These values remain if no collider has the type; the range of rings that is made from them
    // is then empty.
    float near = INFINITY, far = 0;
    for (const Collider* collider : FindObjectsOfType<Collider>()) {
        if (!collider->GetEnabled() || Ground::GetCellTypeByCollider(*collider) != type) continue;
        const Bounds box = collider->GetBounds();
        const Vector2 way = {std::abs(box.center.x - center.x), std::abs(box.center.z - center.y)}, half = {box.extents.x, box.extents.z};
        // Uses the bounding box seen from above. For a box 10 away along x with half sizes 2 and
        // 1, the nearest distance is 8 and the farthest corner is about 12.04 away. Boxes may be
        // larger than their colliders, so the range can be too wide but does not cut off ground.
        near = std::min(near, Maths::Max(way - half, Vector2()).Magnitude()), far = std::max(far, (way + half).Magnitude());
    }
    return {near, far};
}

bool NavMeshFindWay::GetAroundByCellType(float x, float z, float radius, int cellType, int findType, int round, int walkableLevel,
                                         float& posX, float& posZ) {
    const auto type = static_cast<GroundType>(cellType);
    const Vector3 center = {x, 0, z};
    Vector3 target = center;
    bool isFound = Ground::GetCellTypeBySphere(x, z, radius, walkableLevel) == type;
    int first = 1, last = radius == 0 ? 0 : round;  // without a radius they all lie on the center
    constexpr int few = 16;                         // so few are searched faster than measured
    if (round > few && type != GroundType::Block) { // `Block` is all that has no ground
        const float width = 2 * std::abs(radius);
        const auto [near, far] = FindDistances({x, z}, type);
        // Ring `i` lies `i` sphere widths from the center, and one width is added on both sides as
        // a margin. With radius 1, `near` 22 and `far` 40, rings 10 to 21 remain.
        first = std::max(first, Maths::Saturate<int>((near - width) / width));
        last = std::min(last, Maths::Saturate<int>((far + width) / width));
    }
    for (int i = first; i <= last && !isFound; ++i) {
        // A `findType` of 1 searches from the inside out, any other from the outside in. The angle
        // shrinks with the ring: ring 2 gets steps of 30 degrees and thus 12 spheres, so neighbors
        // stay about one sphere width apart.
        const int ring = findType == 1 ? i : last - (i - first);
        isFound = GetAroundByCellType(center, radius, 60.0f / ring, type, ring, walkableLevel, target);
    }
    posX = target.x, posZ = target.z;
    return isFound;
}

bool NavMeshFindWay::GetAroundByCellType(const Vector3& center, float radius, float angle, GroundType type, int depth, int level,
                                         Vector3& target) {
    const Vector3 way = {2 * radius * depth, 0, 0};
    // Rounding matters, as 60 / 7 is not exact and cutting off the fraction could lose the last of
    // 42 spheres.
    const int count = Maths::RoundToInt(360 / angle);
    for (int i = 0; i < count; ++i) {
        target = center + Quaternion::Euler(0, i * angle, 0) * way;
        if (Ground::GetCellTypeBySphere(target.x, target.z, radius, level) == type) return true;
    }
    // The loop has left its last try in `target`.
    target = center;
    return false;
}

// These lists hold only what was added through this class; whatever was given to `NavMesh`
// directly is not removed by the functions below.
static std::vector<NavMeshFindWay::NavMeshDataHandle> addedData;
static std::vector<NavMeshFindWay::NavLinkHandle> addedLinks;
static std::vector<NavMeshFindWay::NavObstacleHandle> addedWalls;

NavMeshFindWay::NavMeshDataHandle NavMeshFindWay::AddNavMeshData(AI::NavMeshData& meshData) {
    return addedData.emplace_back(NavMesh::AddNavMeshData(meshData));
}

void NavMeshFindWay::RemoveNavMeshData(NavMeshDataHandle handle) {
    // Only a handle that is still listed is passed on, so removing it twice does nothing.
    if (std::erase(addedData, handle)) NavMesh::RemoveNavMeshData(handle);
}

NavMeshFindWay::NavLinkHandle NavMeshFindWay::AddNavMeshLink(const AI::NavMeshLinkData& linkData) {
    AI::NavMeshLinkData link = linkData;
    // Both ends are put at the height of level 0, whatever the caller set; the copy keeps the
    // caller's data unchanged.
    link.startPosition.y = link.endPosition.y = Ground::GetNavHeightByLevel(0);
    return addedLinks.emplace_back(NavMesh::AddLink(link));
}

void NavMeshFindWay::RemoveMeshLink(NavLinkHandle handle) {
    if (std::erase(addedLinks, handle)) NavMesh::RemoveLink(handle);
}

NavMeshFindWay::NavObstacleHandle NavMeshFindWay::SetBlockWall(float minX, float minZ, float maxX, float maxZ) {
    const Ref<SceneObject> wall = SceneObject::Make("Dynamic_NavObstacle");
    // The wall is centered between the corners, which may come in either order because the sizes
    // are absolute. At height -10 and 100 high, it spans -60 to 40 and so covers the path heights
    // of all levels.
    wall->transform->SetPosition(At((minX + maxX) / 2, (minZ + maxZ) / 2, 0));
    auto& obstacle = *wall->AddComponent<AI::NavMeshObstacle>();
    obstacle.size = {std::abs(maxX - minX), 100, std::abs(maxZ - minZ)};
    obstacle.carving = true;
    return addedWalls.emplace_back(NavObstacleHandle{wall.Get()});
}

void NavMeshFindWay::RemoveBlockWall(const NavObstacleHandle& handle) {
    if (handle.wall) DestroyNow(handle.wall.Get());
    // Drops every entry whose wall no longer exists, which includes walls that were destroyed
    // elsewhere. This must follow the destruction, or the wall just removed would stay listed.
    std::erase_if(addedWalls, [](const NavObstacleHandle& one) { return !one.wall; });
}

template <class Handle> static void RemoveAll(std::vector<Handle>& added, auto remove) {
    // The list is emptied before the loop, so `remove` may change it without disturbing the
    // iteration.
    for (const Handle& handle : std::exchange(added, {})) remove(handle);
}

// Meshes and links are removed through `NavMesh` directly: this class's own functions would no
// longer find the handles in the emptied list. `RemoveBlockWall` relies on the handle alone and
// can be used as it is.
void NavMeshFindWay::RemoveAllNavMeshData() { RemoveAll(addedData, &NavMesh::RemoveNavMeshData); }
void NavMeshFindWay::RemoveAllMeshLink() { RemoveAll(addedLinks, &NavMesh::RemoveLink); }
void NavMeshFindWay::RemoveAllBlockWall() { RemoveAll(addedWalls, &RemoveBlockWall); }

void NavMeshFindWay::ClearAll() {
    RemoveAllBlockWall();
    RemoveAllMeshLink();
    RemoveAllNavMeshData();
}

} // namespace Client
