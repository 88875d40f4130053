#pragma once

#include "engine/navigation/Cells.h"

#include <vector>

namespace Engine::AI {

// What an obstacle takes away: every cell that it touches, on the planes within its height.
struct Cut {
    std::vector<Vector2> outline; // seen from above, round to the left; without corners it takes nothing
    Vector2 low, high;            // the box around it
    float bottom = 0, top = 0;

    Cut() = default;
    explicit Cut(const std::vector<Vector3>& points); // all that lies between them

    bool Reaches(int plane) const {
        const float height = planeHeights[static_cast<size_t>(plane)];
        return !outline.empty() && bottom <= height && height <= top;
    }
    void TakeFrom(TileCells& cells, const TilePlace& place) const;
};

} // namespace Engine::AI
