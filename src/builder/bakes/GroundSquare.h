#pragma once

#include "builder/bakes/ColliderShapes.h"
#include "engine/navigation/Cells.h"

namespace Builder {

// The size and abilities of walkers, in cells.
struct Walker {
    static constexpr float cellSize = AI::TileCells::cellSize, cellHeight = 0.2f;

    int radius, height, climb;
    float leastUp; // of the normal of ground that is not too steep
};

// The role of a collider for walkers. Above 0 it is ground. Where two kinds meet at the same height, the higher value counts.
enum class Role { Nothing = -2, Bar = -1, InTheWay = 0, Plain = 1, Wet = 2, Paved = 3 };

struct GroundPart {
    const ColliderShape* shape;
    Role role;
};

struct GroundCell {
    Role role = Role::Nothing; // or a kind of ground
    float height = 0;
};

// Returns the highest ground in each cell of a square, row by row. `x` and `z` are its place in cells. Any thread may call this.
std::vector<GroundCell> FindGround(const Walker& walker, std::span<const GroundPart> parts, int x, int z, int side);

} // namespace Builder
