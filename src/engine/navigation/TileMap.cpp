/*
 * Stores tiles by place, finds the ground nearest to a point in space and follows straight lines
 * over it. FindNearest yields a Spot, the kind of start that GoStraight takes. GoStraight runs
 * Follow from strip to strip and, where that is blocked, has FollowThroughOther try the strips
 * around the blocked point, until the line arrives or gains no more. Spots hold bare tile
 * pointers, so they last only until Set or Forget destroys the tile.
 */
#include "engine/navigation/TileMap.h"

#include <algorithm>

namespace Engine::AI {

void TileMap::Set(const TilePlace& place, std::unique_ptr<Tile> tile) {
    constexpr std::array<std::pair<int, int>, 4> steps = {{{0, -1}, {1, 0}, {0, 1}, {-1, 0}}}; // to what lies beyond each side
    for (const Tile::Side side : {Tile::Lower, Tile::Right, Tile::Upper, Tile::Left}) {
        const auto next = tiles.find({place.plane, place.x + steps[side].first, place.z + steps[side].second});
        // Runs before the assignment below destroys the old tile, and passes on a null tile too.
        if (next != tiles.end() && next->second) next->second->Join(tile.get(), Tile::Opposite(side));
    }
    tiles[place] = std::move(tile);
}

bool TileMap::FindNearest(const Vector3& point, float radius, int mask, Spot& found) const {
    const Vector2 below = {point.x, point.z};
    float nearest = radius * radius;
    bool isFound = false;
    for (int plane = 0; plane < static_cast<int>(planeHeights.size()); ++plane) {
        const float height = point.y - planeHeights[static_cast<size_t>(plane)], least = height * height;
        if (!(least <= nearest)) continue;
        // Distances are squared, so what the height leaves over bounds the search on this plane:
        // with radius 5 and height 3, 25 - 9 = 16 gives a reach of 4. Hits on earlier planes have
        // already shrunk `nearest`.
        const Vector2 reach = Vector2::one * std::sqrt(nearest - least);
        ForEachPlace(plane, below - reach, below + reach, [&](const TilePlace&, Tile* tile) {
            for (uint32_t i = 0; tile && i < tile->strips.size(); ++i) {
                if (!(mask >> tile->strips[i].area & 1)) continue;
                const Vector2 closest = tile->strips[i].ClosestPoint(below);
                const float distance = least + (closest - below).SqrMagnitude();
                if (!(distance <= nearest)) continue;
                nearest = distance, found = {tile, i, closest}, isFound = true;
            }
        });
    }
    return isFound;
}

static constexpr float touch = 0.001f; // a way that only touches a corner goes on

static Stretch Follow(const Spot& from, const Vector2& to, int mask) {
    Stretch gone = {from};
    const Vector2 start = from.position, way = to - start;
    const float length = way.Magnitude();
    if (!(length > 0 && std::isfinite(length))) return gone;
    const Vector2 direction = way / length;
    const auto advance = [&](float distance) {
        const float step = std::max(distance - gone.length, 0.0f);
        // Charged at the cost of the strip being left, so this must run before `gone.end` moves
        // on.
        gone.length += step, gone.cost += step * areas[gone.end.GetStrip().area].cost;
    };
    for (int most = 1 << 20; most > 0; --most) { // as rounded numbers might lead round in a ring
        Spot next;
        float best = -touch, distance = 0;
        gone.end.tile->ForEachWay(gone.end.strip, [&](Tile& tile, uint32_t strip, const Vector2& left, const Vector2& right) {
            const Vector2 passage = left - right;
            const float width = Cross(direction, passage);
            if (width <= 0 || !(mask >> tile.strips[strip].area & 1)) return; // the first: it leads back
            // How far the line runs inside the nearer end of the passage: with the ends 2 to the
            // left and 0.5 to the right it is 0.5. Negative means a miss, which is accepted up to
            // `touch`. The widest margin wins.
            const float inside = std::min(Cross(direction, left - start), Cross(right - start, direction));
            if (inside > best) best = inside, distance = Cross(right - start, passage) / width, next = {&tile, strip, {}};
        });
        if (!next.tile) distance = gone.end.GetStrip().FindEnd(start, direction, gone.normal);
        // An end just short of the target still counts as arrival: for length 5, an end at 4.9995
        // does not block.
        gone.isBlocked = !next.tile && distance + touch < length;
        advance(std::min(distance, length));
        if (!next.tile || distance >= length) break;
        gone.end = next;
    }
    gone.end.position = gone.isBlocked ? start + direction * gone.length : to;
    return gone;
}

// Where several strips meet at a corner or along the line, another one may be the one to go through.
static Stretch FollowThroughOther(const Spot& from, const Vector2& to, int mask) {
    std::array<Spot, 16> around = {from};
    size_t count = 1;
    Stretch best = {from, 0, 0, true};
    // Spreads from strip to strip as `count` grows, but only over allowed ones within `touch` of
    // the point, 16 at most with the first.
    for (size_t i = 0; i < count; ++i)
        around[i].tile->ForEachWay(around[i].strip, [&](Tile& tile, uint32_t strip, const Vector2&, const Vector2&) {
            const auto isSame = [&](const Spot& spot) { return spot.tile == &tile && spot.strip == strip; };
            if (count == around.size() || !(mask >> tile.strips[strip].area & 1) || std::ranges::any_of(around, isSame)) return;
            if (Maths::Distance(tile.strips[strip].ClosestPoint(from.position), from.position) > touch) return;
            const Stretch gone = Follow(around[count++] = {&tile, strip, from.position}, to, mask);
            if (!gone.isBlocked || gone.length > best.length) best = gone;
        });
    return best;
}

Stretch TileMap::GoStraight(const Spot& from, const Vector2& to, int mask) {
    Stretch gone = Follow(from, to, mask);
    while (gone.isBlocked) {
        const Stretch further = FollowThroughOther(gone.end, to, mask);
        // Each further blocked round must gain more than `touch`, or this would repeat for ever at
        // a wall. Leaving here keeps the normal of the last real block.
        if (further.isBlocked && further.length <= touch) break;
        gone = {further.end, gone.length + further.length, gone.cost + further.cost, further.isBlocked, further.normal};
    }
    return gone;
}

} // namespace Engine::AI
