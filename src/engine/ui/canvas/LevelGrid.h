#pragma once

#include "engine/object/maths/Vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

namespace Engine {

// The box around a piece of a canvas as it will be seen. An empty one overlaps nothing.
struct PieceBox {
    float left = INFINITY, bottom = INFINITY, right = -INFINITY, top = -INFINITY;

    bool IsEmpty() const { return left > right || bottom > top; }
    bool Overlaps(const PieceBox& other) const {
        return left < other.right && right > other.left && bottom < other.top && top > other.bottom;
    }
    void Add(const PieceBox& other) {
        left = std::min(left, other.left), bottom = std::min(bottom, other.bottom);
        right = std::max(right, other.right), top = std::max(top, other.top);
    }
};

// Finds how high each piece of a canvas must lie so that it is drawn after all earlier ones that it overlaps. Pieces of one key may share
// a level, as they stay in their order there.
class LevelGrid {
public:
    void Begin(const PieceBox& all);
    int Add(int key, const PieceBox& box); // returns the level

private:
    // Pieces of one level and key in one cell, linked from the last one back.
    struct Pile {
        int level, key;
        uint32_t last;
        PieceBox around;
    };
    struct PiledPiece {
        PieceBox box;
        uint32_t before;
    };
    static constexpr uint32_t none = ~0u;
    static constexpr int size = 8;

    std::vector<Pile> cells[size * size]; // the highest pile last
    std::vector<PiledPiece> piled;
    Vector2 start, cellsPerUnit;

    template <class F> void ForEachCell(const PieceBox& box, F function);
    bool IsOverlapped(const Pile& pile, const PieceBox& box) const;
    int FindLevel(int key, const PieceBox& box);
    void AddTo(std::vector<Pile>& cell, int level, int key, const PieceBox& box);
};

} // namespace Engine
