#include "builder/bakes/GroundSquare.h"

#include <Recast.h>

#include <algorithm>
#include <cmath>

namespace Builder {

namespace {

constexpr float cellSize = Walker::cellSize, cellHeight = Walker::cellHeight;

// With what lies around it, as far as that matters.
class Square {
public:
    Square(const Walker& walker, std::span<const GroundPart> parts, int x, int z, int side)
        : walker(walker), side(side), border(walker.radius + 4) {
        low = Vector3{static_cast<float>(x - border), 0, static_cast<float>(z - border)} * cellSize;
        high = low + Vector3{1, 0, 1} * (static_cast<float>(side + 2 * border) * cellSize);
        low.y = INFINITY, high.y = -INFINITY;
        for (const GroundPart& part : parts) {
            const ColliderShape& shape = *part.shape;
            if (shape.high.x < low.x || shape.high.z < low.z || shape.low.x > high.x || shape.low.z > high.z) continue;
            near.push_back(part);
            low.y = std::min(low.y, shape.low.y), high.y = std::max(high.y, shape.high.y);
        }
    }

    std::vector<GroundCell> FindGround() {
        std::vector<GroundCell> found(static_cast<size_t>(side * side));
        if (near.empty()) return found;
        for (rcHeightfield* field : {&solid, &bars})
            rcCreateHeightfield(&context, *field, side + 2 * border, side + 2 * border, &low.x, &high.x, cellSize, cellHeight);
        for (const GroundPart& part : near) Add(*part.shape, std::max(part.role, Role::InTheWay), part.role == Role::Bar ? bars : solid);
        rcFilterLowHangingWalkableObstacles(&context, walker.climb, solid);
        rcFilterWalkableLowHeightSpans(&context, walker.height, solid);
        rcBuildCompactHeightfield(&context, walker.height, walker.climb, solid, open);
        TakeAwayBars();
        rcErodeWalkableArea(&context, walker.radius, open);
        for (int i = 0; i < side * side; ++i) {
            const rcCompactCell& cell = open.cells[i % side + border + (i / side + border) * open.width];
            const unsigned end = cell.index + cell.count;
            for (unsigned span = cell.index; span < end; ++span) // the highest one counts
                if (open.areas[span] != RC_NULL_AREA)
                    found[static_cast<size_t>(i)] = {static_cast<Role>(open.areas[span]),
                                                     low.y + static_cast<float>(open.spans[span].y) * cellHeight};
        }
        return found;
    }

private:
    const Walker& walker;
    const int side, border;
    Vector3 low, high;
    std::vector<GroundPart> near;
    rcContext context{false};
    rcHeightfield solid, bars;
    rcCompactHeightfield open; // what lies above the solid parts

    void Add(const ColliderShape& shape, Role role, rcHeightfield& to) {
        const auto count = static_cast<int>(shape.corners.size() / 3);
        std::vector<uint8_t> areas;
        for (size_t i = 0; i < shape.corners.size(); i += 3) {
            const Vector3 normal =
                Maths::Cross(shape.corners[i + 1] - shape.corners[i], shape.corners[i + 2] - shape.corners[i]).Normalized();
            const float up = shape.isFilled ? std::abs(normal.y) : normal.y;
            areas.push_back(static_cast<uint8_t>(up >= walker.leastUp ? role : Role::InTheWay));
        }
        if (!shape.isFilled) {
            rcRasterizeTriangles(&context, &shape.corners[0].x, areas.data(), count, to, walker.climb);
            return;
        }
        // First its shell alone: what lies between the lowest and the highest part of that is full.
        const auto cellOf = [](float position, float start, int last) {
            return std::clamp(static_cast<int>(std::floor((position - start) / cellSize)), 0, last);
        };
        const int firstX = cellOf(shape.low.x, low.x, to.width - 1), lastX = cellOf(shape.high.x, low.x, to.width - 1);
        const int firstZ = cellOf(shape.low.z, low.z, to.height - 1), lastZ = cellOf(shape.high.z, low.z, to.height - 1);
        const Vector3 corner = low + Vector3{static_cast<float>(firstX), 0, static_cast<float>(firstZ)} * cellSize;
        const Vector3 end = {corner.x + static_cast<float>(lastX - firstX + 1) * cellSize, high.y,
                             corner.z + static_cast<float>(lastZ - firstZ + 1) * cellSize};
        rcHeightfield shell;
        rcCreateHeightfield(&context, shell, lastX - firstX + 1, lastZ - firstZ + 1, &corner.x, &end.x, cellSize, cellHeight);
        rcRasterizeTriangles(&context, &shape.corners[0].x, areas.data(), count, shell, walker.climb);
        for (int z = 0; z < shell.height; ++z)
            for (int x = 0; x < shell.width; ++x) {
                const rcSpan* span = shell.spans[x + z * shell.width];
                if (!span) continue;
                const auto bottom = static_cast<uint16_t>(span->smin);
                while (span->next) span = span->next;
                rcAddSpan(&context, to, firstX + x, firstZ + z, bottom, static_cast<uint16_t>(span->smax), static_cast<uint8_t>(span->area),
                          walker.climb);
            }
    }

    // Nobody stands in a bar, below it or on it, however low it is.
    void TakeAwayBars() {
        for (int i = 0; i < open.width * open.height; ++i) {
            const unsigned end = open.cells[i].index + open.cells[i].count;
            for (const rcSpan* bar = bars.spans[i]; bar; bar = bar->next)
                for (unsigned span = open.cells[i].index; span < end; ++span)
                    if (open.spans[span].y + walker.height >= static_cast<int>(bar->smin) && open.spans[span].y <= bar->smax + 1)
                        open.areas[span] = RC_NULL_AREA;
        }
    }
};

} // namespace

std::vector<GroundCell> FindGround(const Walker& walker, std::span<const GroundPart> parts, int x, int z, int side) {
    return Square(walker, parts, x, z, side).FindGround();
}

} // namespace Builder
