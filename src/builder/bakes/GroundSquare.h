#pragma once

#include "builder/bakes/ColliderShapes.h"
#include "engine/navigation/Cells.h"

namespace Builder {

// Who shall be able to walk there, in cells.
struct Walker {
    static constexpr float cellSize = AI::TileCells::cellSize, cellHeight = 0.2f;

    int radius, height, climb;
    float leastUp; // of the normal of ground that is not too steep
};

// What a collider is for walkers. Above 0 it is ground; where two kinds meet at one height, the higher one stays.
enum class Role { Nothing = -2, Bar = -1, InTheWay = 0, Plain = 1, Wet = 2, Paved = 3 };

struct GroundPart {
    const ColliderShape* shape;
    Role role;
};

struct GroundCell {
    Role role = Role::Nothing; // or a kind of ground
    float height = 0;
};

// The highest ground in each cell of a square, row by row. Its place counts in cells. Any thread.
std::vector<GroundCell> FindGround(const Walker& walker, std::span<const GroundPart> parts, int x, int z, int side);

} // namespace Builder
