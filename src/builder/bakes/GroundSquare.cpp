/*
 * Finds the highest ground in each cell of a square on which a walker has room, by letting Recast
 * turn triangles into columns of spans. Parts that touch the square are drawn into a height field
 * for their kind, the kinds are joined into one solid field, and the space above it is then
 * narrowed by headroom, bars and the walker's radius. The steps in `Square::FindGround` build on
 * each other's fields and must keep their order.
 */
#include "builder/bakes/GroundSquare.h"

#include <Recast.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace Builder {

namespace {

constexpr float cellSize = Walker::cellSize, cellHeight = Walker::cellHeight;

// A square with as much of its surroundings as matters for it.
class Square {
public:
    // The border is wider than the walker's radius, so that erosion from the outer edge can't
    // reach the square itself. With a radius of 2 it is 6 cells, and a side of 64 gives fields of
    // 76 cells. If no part is near, the heights stay infinite, and no field may be created from
    // them.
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
        for (rcHeightfield& field : kinds) Create(field);
        Create(bars), Create(solid);
        for (const GroundPart& part : near) Add(part);
        JoinKinds();
        // Runs before the tops are found, so that a low kerb on walkable ground counts as ground
        // itself and not as an obstacle.
        rcFilterLowHangingWalkableObstacles(&context, walker.climb, solid);
        // The tops must be taken before the next filter, which clears the area of ground without
        // headroom. Otherwise a floor further down would pass for the highest one.
        const std::vector<int> tops = FindTops();
        rcFilterWalkableLowHeightSpans(&context, walker.height, solid);
        rcBuildCompactHeightfield(&context, walker.height, walker.climb, solid, open);
        // Bars go before the erosion, so that it keeps walkers a radius away from them as well.
        TakeAwayBars();
        rcErodeWalkableArea(&context, walker.radius, open);
        for (int i = 0; i < side * side; ++i) {
            // Skips the border: with a side of 64, a border of 6 and a width of 76, cell 65 is in
            // column 1 + 6 + (1 + 6) * 76 = 539.
            const int column = i % side + border + (i / side + border) * open.width;
            const rcCompactCell& cell = open.cells[column];
            const unsigned end = cell.index + cell.count;
            // Only the span at the column's top may fill the cell. If it was taken away, the cell
            // stays `Nothing` instead of showing a lower floor.
            for (unsigned span = cell.index; span < end; ++span)
                if (open.areas[span] != RC_NULL_AREA && open.spans[span].y == tops[static_cast<size_t>(column)])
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
    // A role is also the area that Recast keeps in a span. `InTheWay` is 0 like `RC_NULL_AREA`, so
    // nobody walks on it.
    std::array<rcHeightfield, 4> kinds; // surfaces by their role, from `InTheWay` on
    rcHeightfield bars, solid;
    rcCompactHeightfield open; // what lies above the solid parts

    void Create(rcHeightfield& field) {
        rcCreateHeightfield(&context, field, side + 2 * border, side + 2 * border, &low.x, &high.x, cellSize, cellHeight);
    }

    void Add(const GroundPart& part) {
        const ColliderShape& shape = *part.shape;
        const auto draw = [&](Role wanted, rcHeightfield& to) {
            for (size_t i = 0; i < shape.corners.size(); i += 3) {
                const Vector3* corners = &shape.corners[i];
                const Vector3 normal = Maths::Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
                const bool isFlat = (shape.isFilled ? std::abs(normal.y) : normal.y) >= walker.leastUp;
                // Each triangle fits one wanted role: the level ones of a `Wet` part are drawn as
                // `Wet`, its steep ones as `InTheWay`. Those of a bar are all `InTheWay`, but go
                // to the field for bars.
                if ((isFlat ? std::max(part.role, Role::InTheWay) : Role::InTheWay) == wanted)
                    rcRasterizeTriangle(&context, &corners[0].x, &corners[1].x, &corners[2].x, static_cast<uint8_t>(wanted), to,
                                        walker.climb);
            }
        };
        const auto fieldOf = [&](auto role) -> rcHeightfield& { return part.role == Role::Bar ? bars : kinds[static_cast<size_t>(role)]; };
        if (!shape.isFilled) {
            if (part.role > Role::InTheWay) draw(part.role, fieldOf(part.role));
            return draw(Role::InTheWay, fieldOf(Role::InTheWay));
        }
        // Draws only the shell first. Everything between its lowest and its highest part is then filled.
        const auto cellOf = [](float position, float start, int last) {
            return std::clamp(static_cast<int>(std::floor((position - start) / cellSize)), 0, last);
        };
        // The shell lies on the square's own grid, so its columns can be copied by adding `firstX`
        // and `firstZ`. It also starts at the same lowest height, so spans need no conversion.
        // Clamping leaves out what lies beyond the border.
        const int firstX = cellOf(shape.low.x, low.x, solid.width - 1), lastX = cellOf(shape.high.x, low.x, solid.width - 1);
        const int firstZ = cellOf(shape.low.z, low.z, solid.height - 1), lastZ = cellOf(shape.high.z, low.z, solid.height - 1);
        const Vector3 corner = low + Vector3{static_cast<float>(firstX), 0, static_cast<float>(firstZ)} * cellSize;
        const Vector3 end = {corner.x + static_cast<float>(lastX - firstX + 1) * cellSize, high.y,
                             corner.z + static_cast<float>(lastZ - firstZ + 1) * cellSize};
        rcHeightfield shell;
        rcCreateHeightfield(&context, shell, lastX - firstX + 1, lastZ - firstZ + 1, &corner.x, &end.x, cellSize, cellHeight);
        if (part.role > Role::InTheWay) draw(part.role, shell);
        draw(Role::InTheWay, shell);
        for (int z = 0; z < shell.height; ++z)
            for (int x = 0; x < shell.width; ++x) {
                // Spans are linked from the lowest up. A shell with spans from 0 to 1 and from 9
                // to 10 becomes one span from 0 to 10 with the area of its top.
                const rcSpan* span = shell.spans[x + z * shell.width];
                if (!span) continue;
                const auto bottom = static_cast<uint16_t>(span->smin);
                while (span->next) span = span->next;
                rcAddSpan(&context, fieldOf(span->area), firstX + x, firstZ + z, bottom, static_cast<uint16_t>(span->smax),
                          static_cast<uint8_t>(span->area), walker.climb);
            }
    }

    // Overlapping spans are merged, with the higher role if the later one lies lower. So higher roles are added first.
    void JoinKinds() {
        for (auto kind = kinds.rbegin(); kind != kinds.rend(); ++kind)
            for (int i = 0; i < kind->width * kind->height; ++i)
                for (const rcSpan* span = kind->spans[i]; span; span = span->next)
                    rcAddSpan(&context, solid, i % kind->width, i / kind->width, static_cast<uint16_t>(span->smin),
                              static_cast<uint16_t>(span->smax), static_cast<uint8_t>(span->area), walker.climb);
    }

    // Returns the height of the highest ground in each column. Nothing below it counts, even where nobody can stand on it.
    std::vector<int> FindTops() const {
        std::vector<int> tops(static_cast<size_t>(solid.width * solid.height), -1);
        for (size_t i = 0; i < tops.size(); ++i)
            for (const rcSpan* span = solid.spans[i]; span; span = span->next)
                if (span->area != RC_NULL_AREA) tops[i] = static_cast<int>(span->smax);
        return tops;
    }

    // Removes the ground in, below and on bars, however low they are.
    void TakeAwayBars() {
        // With a walker's height of 9, a bar from 20 to 30 takes away the ground from 11 to 31.
        // Ground at 10 stays, as 10 + 9 is below 20.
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
