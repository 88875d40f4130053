/*
 * Turns links into one-way jumps between spots on the ground, and finds them by the strip where
 * they start. After the last `Add`, `Sort` must run before `From`, whose binary search relies on
 * that order. Spots point to tiles, so the jumps hold only for the ground they were found on.
 */
#include "engine/navigation/Jumps.h"

#include <algorithm>

namespace Engine::AI {

static std::pair<const Tile*, uint32_t> StripOf(const Jump& jump) { return {jump.from.tile, jump.from.strip}; }

void Jumps::Add(const NavMeshLinkData& link, const TileMap& ground) {
    constexpr float holdsWithin = 1, laneWidth = 0.5f, mostLanes = 256;
    const Vector3 way = link.endPosition - link.startPosition;
    // The area is tested before it serves as an index below.
    if (!IsWalkable(link.area) || !std::isfinite(way.Sum() + link.width)) return;
    const float cost = way.Magnitude() * (link.costModifier < 0 ? areas[static_cast<size_t>(link.area)].cost : link.costModifier);
    const Vector3 across = way.x == 0 && way.z == 0 ? Vector3::right : Vector3{way.z, 0, -way.x}.Normalized();
    // A wide link becomes many narrow ones side by side.
    const float last = std::min(std::ceil(std::max(link.width, 0.0f) / laneWidth), mostLanes);
    // A width of 2 gives five lanes, at -1, -0.5, 0, 0.5 and 1 from the middle; a width of 0 gives
    // one. Beyond 128 units the lanes lie further apart. A lane with an end off the ground is left
    // out without harm to the others.
    for (float lane = 0; lane <= last; ++lane) {
        const Vector3 aside = last > 0 ? across * (link.width * (lane / last - 0.5f)) : Vector3::zero;
        Spot start, end;
        if (!ground.FindNearest(link.startPosition + aside, holdsWithin, -1, start)) continue;
        if (!ground.FindNearest(link.endPosition + aside, holdsWithin, -1, end)) continue;
        jumps.push_back({start, end, cost, link.area});
        if (link.bidirectional) jumps.push_back({end, start, cost, link.area});
    }
}

void Jumps::Sort() { std::ranges::sort(jumps, {}, &StripOf); }

std::span<const Jump> Jumps::From(const Spot& spot) const {
    const auto found = std::ranges::equal_range(jumps, std::pair<const Tile*, uint32_t>(spot.tile, spot.strip), {}, &StripOf);
    return {found.begin(), found.end()};
}

} // namespace Engine::AI
