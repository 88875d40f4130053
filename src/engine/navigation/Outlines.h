#pragma once

#include "engine/navigation/Cells.h"

#include <vector>

namespace Engine::AI {

struct CellCorner {
    int x, z;
};

// A line between two areas, from its lower end to the upper one.
struct Outline {
    CellCorner from, to;
    uint8_t left, right; // values of the cells there

    float XAt(float z) const {
        return static_cast<float>(from.x) +
               static_cast<float>(to.x - from.x) * (z - static_cast<float>(from.z)) / static_cast<float>(to.z - from.z);
    }
};

// Finds the lines that bound the areas of a tile on the left and right, ordered by their lower ends. They run as straight as they can while
// the middle of every cell stays on its side: slanting walls have no steps, and yet the smallest post is there.
std::vector<Outline> TraceOutlines(const TileCells& cells);

} // namespace Engine::AI
