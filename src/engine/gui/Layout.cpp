/*
 * Lays out a tree of groups and controls in two sweeps. While a group is open, `Next` hands out
 * its children and reuses those of the last pass. `EndPass` runs from the inside out and works out
 * what a group asks for from its children. `Place` runs from the outside in and turns this into
 * starts and sizes, so it needs the results of `EndPass`.
 */
#include "engine/gui/Layout.h"

#include <algorithm>

namespace Engine::Gui {

static constexpr float leastView = 40; // pixels of a scroll view

// The order decides who wins: `most` beats `least`, and `size` beats both. With 30 wanted, a least
// of 50 raises it to 50, and a most of 40 then brings both down to 40.
void Side::Apply(const Look::Wish& wish) {
    if (wish.least >= 0) least = wish.least, wanted = std::max(wanted, least);
    if (wish.most >= 0) most = wish.most, wanted = std::min(wanted, most), least = std::min(least, most);
    if (wish.size >= 0) least = wanted = most = wish.size, grows = false;
    if (wish.grows >= 0) grows = wish.grows > 0;
}

static float Before(const RectOffset& offset, int axis) { return static_cast<float>(axis ? offset.top : offset.left); }
static float After(const RectOffset& offset, int axis) { return static_cast<float>(axis ? offset.bottom : offset.right); }

static RectOffset Largest(const RectOffset& a, const RectOffset& b) {
    return {std::max(a.left, b.left), std::max(a.right, b.right), std::max(a.top, b.top), std::max(a.bottom, b.bottom)};
}

void Node::SetRect(const Rect& rect) {
    sides[0].start = rect.x, sides[0].size = rect.width;
    sides[1].start = rect.y, sides[1].size = rect.height;
    isPlaced = true;
}

void Node::BeginPass() {
    std::swap(children, former);
    children.clear();
    found = {};
}

Node& Node::Next(Kind wanted) {
    // Each kind has its own position in `former`, so one more label shifts only the labels behind
    // it, not the buttons. A slot that was moved from is null, and the next search steps over it.
    size_t& at = found[static_cast<size_t>(wanted)];
    while (at < former.size() && (!former[at] || former[at]->kind != wanted)) ++at;
    return *children.emplace_back(at < former.size() ? std::move(former[at]) : std::make_unique<Node>(wanted));
}

// Between neighbours lies the larger of the two margins that face each other.
float Node::SumGaps(int axis) const {
    float sum = 0;
    const Node* last = nullptr;
    for (const auto& child : children) {
        if (child->isFree) continue;
        if (last) sum += std::max(After(last->margin, axis), Before(child->margin, axis));
        last = child.get();
    }
    return sum;
}

void Node::EndPass() {
    former.clear();
    RectOffset largest;
    for (const auto& child : children)
        if (!child->isFree) largest = Largest(largest, child->margin);
    // Edges and margins overlap instead of adding up: an edge of 6 and a margin of 4 leave 6.
    // Without edges, the margin moves out to the group itself.
    if (hasEdges)
        edges = Largest(edges, largest);
    else
        margin = largest;
    for (int axis = 0; axis < 2; ++axis) {
        Side& side = sides[static_cast<size_t>(axis)];
        const bool isAlong = axis == (isRow ? 0 : 1);
        float least = 0, wanted = 0;
        side.grows = false;
        for (const auto& child : children) {
            if (child->isFree) continue;
            const Side& part = child->sides[static_cast<size_t>(axis)];
            // Children that want 50 and 30, with a gap of 4 and edges of 4 on both sides, make 92
            // along the group, but only 50 + 8 = 58 across it.
            least = isAlong ? least + part.least : std::max(least, part.least);
            wanted = isAlong ? wanted + part.wanted : std::max(wanted, part.wanted);
            side.grows |= part.grows;
        }
        const float around = Before(edges, axis) + After(edges, axis) + (isAlong ? SumGaps(axis) : 0);
        side.least = least + around, side.wanted = wanted + around, side.most = INFINITY;
        // Comes before the wishes, so that a height from the caller still replaces this one.
        if (kind == Kind::Scroll) side.least = side.wanted = leastView, side.grows = true;
        side.Apply(wishes[static_cast<size_t>(axis)]);
    }
}

// Free space goes to children that stretch or, without these, to those that grow. If space is short, all shrink down to their least size.
void Node::ShareOut(int axis, float free) const {
    const auto sideOf = [&](const auto& child) -> Side& { return child->sides[static_cast<size_t>(axis)]; };
    if (free < 0) {
        float slack = 0;
        for (const auto& child : children)
            if (!child->isFree) slack += sideOf(child).wanted - sideOf(child).least;
        // If 30 are missing and two children can give 40 and 20, the part is 0.5 and they give 20
        // and 10. At 1 all have their least size, and the rest runs over the end.
        const float part = slack > 0 ? std::min(1.0f, -free / slack) : 0;
        for (const auto& child : children) sideOf(child).size -= part * (sideOf(child).wanted - sideOf(child).least);
        return;
    }
    const bool hasStretch = std::ranges::any_of(children, [](const auto& child) { return child->kind == Kind::Stretch; });
    const auto takes = [&](const auto& child) {
        return !child->isFree && (hasStretch ? child->kind == Kind::Stretch : sideOf(child).grows) &&
               sideOf(child).size < sideOf(child).most;
    };
    // What a child at its most can't take goes to the others in the next round. With 90 for three,
    // one of which takes only 10, the rounds give 10, 30 and 30, then 10 more to each of the other
    // two. The limit above zero ends the loop despite rounding.
    while (free > 0.01f) {
        const auto count = std::ranges::count_if(children, takes);
        if (!count) return;
        const float part = free / static_cast<float>(count);
        for (const auto& child : children) {
            if (!takes(child)) continue;
            const float taken = std::min(part, sideOf(child).most - sideOf(child).size);
            sideOf(child).size += taken, free -= taken;
        }
    }
}

void Node::Place() {
    for (int axis = 0; axis < 2; ++axis) {
        const Side& own = sides[static_cast<size_t>(axis)];
        const float start = own.start + Before(edges, axis), room = own.size - Before(edges, axis) - After(edges, axis);
        const bool isAlong = axis == (isRow ? 0 : 1);
        float used = SumGaps(axis);
        for (const auto& child : children) {
            if (child->isFree) continue;
            Side& side = child->sides[static_cast<size_t>(axis)];
            side.start = start;
            // Along the group, `ShareOut` corrects these sizes below. Across it, a child that
            // grows fills the room up to its most, and one whose least size exceeds the room
            // sticks out.
            side.size = isAlong ? side.wanted : std::max(side.least, std::min(room, side.grows ? side.most : side.wanted));
            used += side.size;
        }
        if (!isAlong) continue;
        ShareOut(axis, room - used);
        float pen = start;
        const Node* last = nullptr;
        for (const auto& child : children) {
            if (child->isFree) continue;
            Side& side = child->sides[static_cast<size_t>(axis)];
            if (last) pen += std::max(After(last->margin, axis), Before(child->margin, axis));
            side.start = pen;
            pen += side.size;
            last = child.get();
        }
    }
    for (const auto& child : children) {
        if (child->isFree) continue;
        child->isPlaced = true;
        if (child->kind == Kind::Group) child->Place();
    }
}

} // namespace Engine::Gui
