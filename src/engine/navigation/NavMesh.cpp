/*
 * Answers questions about the walkable ground, and hands additions and removals on to the
 * `NavigationWorld`. Each query fetches the ground through `Ground`, which first brings it up to
 * date, then moves the given points onto it and goes on from those spots. `Step` lets jobs build
 * ahead, which leaves less for the queries to wait for.
 */
#include "engine/navigation/NavMesh.h"

#include "engine/navigation/NavigationWorld.h"
#include "engine/navigation/PathSearch.h"
#include "engine/object/ForGood.h"

namespace Engine::AI {

ENGINE_DESCRIBE(NavMeshPath) {}

static constexpr float holdsWithin = 1; // how far the ends of a way may be off the ground

// May wait for jobs and replace tiles, so no `Spot` should be kept from one query to the next.
static const TileMap& Ground() {
    NavigationWorld::Get().Finish();
    return NavigationWorld::Get().GetGround();
}

// Area 3 gives 8, for instance.
static int MaskAt(const Spot& spot) { return 1 << spot.GetStrip().area; }

int NavMesh::GetAreaFromName(std::string_view name) {
    const auto found = std::ranges::find(areas, name, &Area::name);
    return found == areas.end() ? -1 : static_cast<int>(found - areas.begin());
}

bool NavMesh::SamplePosition(const Vector3& point, NavMeshHit& hit, float radius, int mask) {
    Spot spot;
    hit = {};
    if (!Ground().FindNearest(point, radius, mask, spot)) return false;
    hit = {spot.InWorld(), Vector3::up, Maths::Distance(spot.InWorld(), point), MaskAt(spot), true};
    return true;
}

bool NavMesh::FindExtent(float height, int mask, Vector2& low, Vector2& high) {
    constexpr Vector2 everywhere = Vector2::one * INFINITY;
    // The box starts inside out, so the first corner sets both sides. If no strip fits the mask,
    // it stays so, and the comparison at the end gives false.
    low = everywhere, high = -everywhere;
    const auto plane = std::ranges::find(planeHeights, height) - planeHeights.begin();
    Ground().ForEachPlace(static_cast<int>(plane), -everywhere, everywhere, [&](const TilePlace&, const Tile* tile) {
        if (!tile) return;
        for (const Strip& strip : tile->strips)
            if (mask >> strip.area & 1)
                for (const Vector2& corner : strip.corners) low = Maths::Min(low, corner), high = Maths::Max(high, corner);
    });
    return low.x <= high.x;
}

bool NavMesh::Raycast(const Vector3& from, const Vector3& to, NavMeshHit& hit, int mask) {
    Spot start;
    // Describes a free way up to the target. This is what the caller gets if there is no ground at
    // the start, with a mask of 0.
    hit = {to, {}, Maths::Distance(from, to)};
    if (!Ground().FindNearest(from, holdsWithin, mask, start)) return false;
    const Stretch way = TileMap::GoStraight(start, {to.x, to.z}, mask);
    // Also set when the way is free, and then tells the area at its end.
    hit.mask = MaskAt(way.end);
    if (!way.isBlocked) return false;
    hit = {way.end.InWorld(), {way.normal.x, 0, way.normal.y}, way.length, hit.mask, true};
    return true;
}

bool NavMesh::CalculatePath(const Vector3& from, const Vector3& to, int mask, NavMeshPath& path) {
    // Shared by all calls, so two of them must not run at the same time.
    static auto& search = ForGood<PathSearch>(); // keeps its memory
    path.status = NavMeshPath::Invalid;
    path.corners.clear();
    // Must come before `GetJumps` below, as it also renews the jumps, which point to tiles.
    const TileMap& ground = Ground();
    Spot start, end;
    if (!ground.FindNearest(from, holdsWithin, mask, start) || !ground.FindNearest(to, holdsWithin, mask, end)) return false;
    const bool isReached = search.Run(start, end, mask, NavigationWorld::Get().GetJumps(), path.corners);
    // A partial path also counts as an answer, so callers have to look at the status to know
    // whether the target is reached.
    path.status = isReached ? NavMeshPath::Complete : NavMeshPath::Partial;
    return true;
}

bool NavMeshDataInstance::IsValid() const { return NavigationWorld::Get().Has(number); }
bool NavMeshLinkInstance::IsValid() const { return NavigationWorld::Get().Has(number); }

// The numbers come from one counter for data and links, so neither kind of instance can stand for
// an entry of the other.
NavMeshDataInstance NavMesh::AddNavMeshData(NavMeshData& data) { return {NavigationWorld::Get().Add(data)}; }
void NavMesh::RemoveNavMeshData(NavMeshDataInstance instance) { NavigationWorld::Get().Remove(instance.number); }
NavMeshLinkInstance NavMesh::AddLink(const NavMeshLinkData& link) { return {NavigationWorld::Get().Add(link)}; }
void NavMesh::RemoveLink(NavMeshLinkInstance instance) { NavigationWorld::Get().Remove(instance.number); }

void NavMesh::Step() { NavigationWorld::Get().Build(); }
void NavMesh::Forget() { NavigationWorld::Get().Clear(); }

} // namespace Engine::AI
