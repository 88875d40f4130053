#pragma once

#include "engine/navigation/Cells.h"

#include <span>
#include <vector>

namespace Engine::AI {

// Ground of one area, between two lines along the x axis.
struct Strip {
    std::array<Vector2, 4> corners; // the lower left one first, then counter-clockwise
    uint8_t area;                   // its id
    uint8_t openSides = 0;          // those that lie on the tile's, as bits of `Tile::Side`
    uint32_t firstWay = 0;
    uint32_t node = 0; // of the last path search

    Vector2 ClosestPoint(const Vector2& point) const;
    // The distance at which a line from inside leaves the strip, and the normal of the side there.
    float FindEnd(const Vector2& start, const Vector2& direction, Vector2& normal) const;
};

// The ground of a tile, cut into few strips, and the ways between them.
class Tile {
public:
    enum Side { Lower, Right, Upper, Left }; // a strip's side leads from the corner of this number to the next

    const TilePlace place;
    std::vector<Strip> strips;

    Tile(const TilePlace& place, const TileCells& cells);
    static Side Opposite(int side) { return static_cast<Side>((side + 2) % 4); }
    void Join(Tile* other, Side side); // the tile on that side, or null

    // Visits each neighbour of a strip: visit(tile, strip, left, right). The last two are the ends of the passage, seen on the way there.
    template <class F> void ForEachWay(size_t from, F visit) {
        const size_t end = from + 1 < strips.size() ? strips[from + 1].firstWay : ways.size();
        for (size_t i = strips[from].firstWay; i < end; ++i) visit(*this, ways[i].strip, ways[i].left, ways[i].right);
        for (int side = Lower; side <= Left; ++side)
            if (strips[from].openSides >> side & 1 && beside[static_cast<size_t>(side)])
                ForEachWayOut(from, static_cast<Side>(side), visit);
    }

private:
    struct Way {
        uint32_t from, strip;
        Vector2 left, right;
    };
    struct Opening {
        float low, high; // along the side
        uint32_t strip;
    };
    std::vector<Way> ways; // by `from`
    std::array<std::vector<Opening>, 4> openings;
    std::array<Tile*, 4> beside{};

    void AddWays(size_t a, size_t b, const Vector2& left, const Vector2& right);
    void FindOpenings();

    static float Vector2::*AlongOf(Side side) { return side == Lower || side == Upper ? &Vector2::x : &Vector2::y; }

    template <class F> void ForEachWayOut(size_t from, Side side, F visit) {
        float Vector2::*along = AlongOf(side);
        const Vector2 right = strips[from].corners[side], left = strips[from].corners[(side + 1) % 4];
        const float low = std::min(left.*along, right.*along), high = std::max(left.*along, right.*along);
        Tile& next = *beside[side];
        for (const Opening& opening : next.openings[Opposite(side)]) {
            if (opening.high <= low || opening.low >= high) continue;
            Vector2 ends[] = {left, right};
            for (Vector2& end : ends) end.*along = std::clamp(end.*along, opening.low, opening.high);
            visit(next, opening.strip, ends[0], ends[1]);
        }
    }
};

} // namespace Engine::AI
