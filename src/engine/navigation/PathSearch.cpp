#include "engine/navigation/PathSearch.h"

#include <algorithm>

namespace Engine::AI {

namespace {

constexpr uint32_t none = ~0u;
constexpr size_t mostNodes = 16384;
// The rest of a way counts a little more than its least cost. Otherwise the search would visit all ways of nearly the same length.
constexpr float estimate = 1.05f;
constexpr float gain = 1.005f; // an entry into a known strip must be better by this, as there are endless ways over open ground

// The point of a passage on the straight way to the target or, if the passage leads away from that, the nearest.
Vector2 FindCrossing(const Vector2& from, const Vector2& target, const Vector2& left, const Vector2& right) {
    const Vector2 passage = right - left, way = target - from;
    const float ahead = Cross(passage, way);
    const float share = ahead > 0 ? Cross(from - left, way) / ahead : Maths::Dot(from - left, passage) / passage.SqrMagnitude();
    return left + passage * Maths::Clamp01(share);
}

bool AreSame(const Spot& a, const Spot& b) { return a.tile == b.tile && a.strip == b.strip; }

} // namespace

bool PathSearch::Run(const Spot& from, const Spot& to, int mask, const Jumps& jumps, std::vector<Vector3>& corners) {
    uint32_t last = Search(from, to, mask, jumps);
    Spot end = to;
    const bool isReached = last != none;
    if (!isReached) last = FindNearest(end);
    way.clear();
    for (; last != 0; last = nodes[last].previous) way.push_back(last);

    Spot start = from;
    passages.clear();
    for (auto index = way.rbegin(); index != way.rend(); ++index) {
        const Node& node = nodes[*index];
        if (node.jump) {
            PullTight(start, node.jump->from, mask, corners);
            start = node.jump->to;
        } else
            passages.push_back({node.left, node.right, node.spot});
    }
    PullTight(start, end, mask, corners);
    return isReached;
}

// Returns the node of the target's strip, or `none`.
uint32_t PathSearch::Search(const Spot& from, const Spot& to, int mask, const Jumps& jumps) {
    nodes.clear();
    open.clear();
    Visit({from, none, 0, {}, {}, nullptr}, to);
    while (!open.empty() && nodes.size() < mostNodes) {
        std::ranges::pop_heap(open, std::greater());
        const auto [total, index] = open.back();
        open.pop_back();
        const Node node = nodes[index];
        if (AreSame(node.spot, to)) return index;
        const float price = areas[node.spot.GetStrip().area].cost;
        const auto costTo = [&](const Vector2& point) { return node.cost + Maths::Distance(node.spot.position, point) * price; };
        const auto isAllowed = [&](const Tile& tile, uint32_t strip) { return mask >> tile.strips[strip].area & 1; };
        node.spot.tile->ForEachWay(node.spot.strip, [&](Tile& tile, uint32_t strip, const Vector2& left, const Vector2& right) {
            if (!isAllowed(tile, strip)) return;
            const Vector2 crossing = FindCrossing(node.spot.position, to.position, left, right);
            Visit({{&tile, strip, crossing}, index, costTo(crossing), left, right, nullptr}, to);
        });
        for (const Jump& jump : jumps.From(node.spot))
            if (mask >> jump.area & 1 && isAllowed(*jump.to.tile, jump.to.strip))
                Visit({jump.to, index, costTo(jump.from.position) + jump.cost, {}, {}, &jump}, to);
    }
    return none;
}

void PathSearch::Visit(Node node, const Spot& to) {
    const float price = areas[node.spot.GetStrip().area].cost;
    node.total = node.cost + Maths::Distance(node.spot.position, to.position) * (AreSame(node.spot, to) ? price : estimate);
    uint32_t& latest = node.spot.GetStrip().node;
    const bool isKnown = latest < nodes.size() && AreSame(nodes[latest].spot, node.spot);
    node.earlier = isKnown ? latest : none;
    for (uint32_t i = node.earlier; i != none; i = nodes[i].earlier) // through which one may come here as well
        if (nodes[i].cost + Maths::Distance(nodes[i].spot.position, node.spot.position) * price <= node.cost * gain) return;
    latest = static_cast<uint32_t>(nodes.size());
    nodes.push_back(node);
    open.emplace_back(node.total, latest);
    std::ranges::push_heap(open, std::greater());
}

// Returns the node whose strip comes nearest to the target, and moves the target there.
uint32_t PathSearch::FindNearest(Spot& to) const {
    uint32_t nearest = 0;
    std::pair least(std::numeric_limits<float>::infinity(), 0.0f); // distance and cost
    const Vector3 target = to.InWorld();
    for (uint32_t i = 0; i < nodes.size(); ++i) {
        Spot spot = nodes[i].spot;
        spot.position = spot.GetStrip().ClosestPoint({target.x, target.z});
        const std::pair distance((spot.InWorld() - target).SqrMagnitude(), nodes[i].cost);
        if (distance < least) least = distance, nearest = i, to = spot;
    }
    return nearest;
}

// Leads the way through the passages. It is straight except where the end of a passage stands in the way.
void PathSearch::PullTight(const Spot& from, const Spot& to, int mask, std::vector<Vector3>& corners) {
    bends.clear();
    AddBend(from, mask);
    passages.push_back({to.position, to.position, to});
    Vector2 apex = from.position, left = apex, right = apex;
    size_t leftAt = 0, rightAt = 0;
    const auto bend = [&](const Vector2& at, size_t passage) {
        AddBend({passages[passage].beyond.tile, passages[passage].beyond.strip, at}, mask);
        apex = left = right = at;
        leftAt = rightAt = passage;
        return passage;
    };
    for (size_t i = 0; i < passages.size(); ++i) {
        const Vector2 toLeft = passages[i].left - apex, toRight = passages[i].right - apex;
        if (Cross(right - apex, toRight) >= 0) {
            if (apex != right && Cross(left - apex, toRight) >= 0) {
                i = bend(left, leftAt);
                continue;
            }
            right = passages[i].right, rightAt = i;
        }
        if (Cross(left - apex, toLeft) <= 0) {
            if (apex != left && Cross(right - apex, toLeft) <= 0) {
                i = bend(right, rightAt);
                continue;
            }
            left = passages[i].left, leftAt = i;
        }
    }
    AddBend(to, mask);
    passages.clear();
    for (const Bend& corner : bends)
        if (corners.empty() || corners.back() != corner.spot.InWorld()) corners.push_back(corner.spot.InWorld());
}

// Adds a bend, and drops those before it that a straight way at no higher cost can leave out.
void PathSearch::AddBend(const Spot& spot, int mask) {
    float cost = 0;
    if (!bends.empty()) { // one can get here, even if the straight way grazes a corner
        const Stretch last = TileMap::GoStraight(bends.back().spot, spot.position, mask);
        cost = last.cost + Maths::Distance(last.end.position, spot.position) * areas[spot.GetStrip().area].cost;
    }
    while (bends.size() > 1) {
        const Stretch direct = TileMap::GoStraight(bends[bends.size() - 2].spot, spot.position, mask);
        if (direct.isBlocked || direct.cost > (bends.back().cost + cost) * 1.0001f) break; // of which the rounding is a part
        cost = direct.cost;
        bends.pop_back();
    }
    bends.push_back({spot, cost});
}

} // namespace Engine::AI
