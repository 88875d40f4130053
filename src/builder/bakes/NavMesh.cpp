/*
 * Turns the scene's colliders into a grid of area values on two planes, which tells where a walker
 * can stand. BakeNavMesh converts the parameters from units to grid cells and refuses ground of no
 * size or too much of it. A NavMeshBake then fills one NavMeshData: first the cells, packed tile
 * by tile in parallel jobs, then the links. Both use the same walker and ground parts, so links
 * are judged by the same ground as the cells.
 */
#include "engine/navigation/NavMesh.h"
#include "builder/bakes/GroundParts.h"
#include "engine/jobs/Jobs.h"
#include "engine/navigation/AreaMap.h"
#include "engine/navigation/NavMeshData.h"
#include "engine/navigation/NavMeshLink.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>

namespace Builder {

namespace {

using AI::TileCells;

using enum Role;

// 0 means that nobody can walk there, so area numbers are stored plus 1. The names are looked up
// by the role's number and must keep the order of Role.
uint8_t ValueOf(int plane, Role role) { // of a cell
    constexpr std::string_view names[] = {"", "Ground", "Walkable", "Road"};
    if (role <= InTheWay) return 0;
    return static_cast<uint8_t>(AI::NavMesh::GetAreaFromName(plane ? "Building" : names[static_cast<size_t>(role)]) + 1);
}

class NavMeshBake {
public:
    const Ref<AI::NavMeshData> data = New<AI::NavMeshData>();

    NavMeshBake(const Walker& walker, const std::vector<ColliderShape>& shapes) : walker(walker), parts(shapes) {}
    float GetSize() const { return std::max(parts.high.x - parts.low.x, parts.high.z - parts.low.z); }

    void FindGround() {
        const AI::TileRange range = AI::TileRange::Of({parts.low.x, parts.low.z}, {parts.high.x, parts.high.z});
        // In cells, while width and height are in tiles. Both ends of the range count: tiles -1 to
        // 2 give a width of 4.
        data->x = range.lowX * TileCells::side, data->z = range.lowZ * TileCells::side;
        data->width = range.highX - range.lowX + 1, data->height = range.highZ - range.lowZ + 1;
        // Twice the tiles, for two planes. Each job writes only to its own list, so they need no
        // lock.
        std::vector<std::vector<uint8_t>> tiles(2 * static_cast<size_t>(data->width) * static_cast<size_t>(data->height));
        const auto findTile = [&](int i) {
            // With width 3 and height 2, tile 10 is plane 1, row 1, column 1.
            const int plane = i / data->width / data->height, column = i % data->width, row = i / data->width % data->height;
            const auto cells = Builder::FindGround(walker, parts.planes[static_cast<size_t>(plane)], data->x + column * TileCells::side,
                                                   data->z + row * TileCells::side, TileCells::side);
            TileCells values;
            std::ranges::transform(cells, values.begin(), [&](const GroundCell& cell) { return ValueOf(plane, cell.role); });
            AI::AreaMap::Pack(values, tiles[static_cast<size_t>(i)]);
        };
        Jobs::ParallelFor(static_cast<int>(tiles.size()), 1, findTile).Complete();
        // Joined by tile number after all jobs are done, so it does not matter which job ended
        // first.
        for (const std::vector<uint8_t>& tile : tiles) data->cells.insert(data->cells.end(), tile.begin(), tile.end());
    }

    // Returns false if an end has no ground near it.
    bool Add(const AI::NavMeshLink& link) {
        AI::NavMeshLinkData entry = {link.transform->TransformPoint(link.startPoint), link.transform->TransformPoint(link.endPoint)};
        entry.width = link.width, entry.area = link.area, entry.bidirectional = link.bidirectional;
        // Stored first, as PutOnPlane then moves the ends in place.
        data->links.push_back(entry);
        return PutOnPlane(data->links.back().startPosition) && PutOnPlane(data->links.back().endPosition);
    }

private:
    const Walker walker;
    const GroundParts parts;

    // Moves the point to the plane whose ground is nearest to it in height. Returns false if there is none.
    bool PutOnPlane(Vector3& point) const {
        constexpr int side = 8; // 1 unit to each side, as far as links reach
        const auto cellOf = [](float position) { return Maths::ToInt(std::floor(position / Walker::cellSize)); };
        const int x = cellOf(point.x) - side / 2, z = cellOf(point.z) - side / 2;
        float nearest = INFINITY, height = 0;
        // On a tie the first plane wins. The point gets the height of the plane, not of the cell
        // found.
        for (size_t plane = 0; plane < 2; ++plane)
            for (const GroundCell& cell : Builder::FindGround(walker, parts.planes[plane], x, z, side))
                if (cell.role > InTheWay && std::abs(cell.height - point.y) < nearest)
                    nearest = std::abs(cell.height - point.y), height = AI::planeHeights[plane];
        point.y = height;
        return nearest < INFINITY;
    }
};

} // namespace

// Computes where walkers find ground on the scene's colliders.
void BakeNavMesh(const Authored& parameters, const FinishedScene& scene, void* field) {
    const auto number = [&](const char* name, float otherwise) {
        const Authored value = parameters[name];
        if (!value->is_null() && !value->is_number()) value.Error("expected a number");
        return value->is_number() ? std::max(value->get<float>(), 0.0f) : otherwise;
    };
    // Towards 90 degrees the tangent used below would grow without bound; at 80 it is about 5.7.
    const float slope = std::min(number("slope", 45), 80.0f) * Maths::degreesToRadians;
    // Rounds in cells, and ignores a small excess over whole cells.
    const auto up = [](float cells) { return static_cast<int>(std::ceil(cells - 0.001f)); };
    // Here 1.9995 cells count as 2, but 1.9 as 1. With `up`, 2.0004 stay 2, but 2.1 become 3.
    const auto down = [](float cells) { return static_cast<int>(cells + 0.001f); };
    // The climb is at least what the steepest slope rises over one cell, or else that slope would
    // count as steps too high to take.
    const Walker walker = {
        std::max(up(number("agentRadius", 0.5f) / Walker::cellSize), 1), // otherwise steps would form no border
        up(number("agentHeight", 2) / Walker::cellHeight),
        std::max(down(number("climb", 0.4f) / Walker::cellHeight), up(std::tan(slope) * Walker::cellSize / Walker::cellHeight)),
        std::cos(slope)};

    const std::vector<ColliderShape> shapes = ColliderShape::FindAll(scene);
    NavMeshBake bake(walker, shapes);
    constexpr float largest = 16384;
    // Written this way round, it refuses NaN along with zero and negative sizes.
    if (!(bake.GetSize() > 0)) return parameters.Error("no collider gives ground to walk on: is the ground on the layer \"Walkable\"?");
    if (bake.GetSize() > largest) return parameters.Error("the ground to walk on is more than 16384 units long");
    bake.FindGround();
    for (const SceneObject* object : scene.FindActive())
        for (const AI::NavMeshLink* link : object->GetComponents<AI::NavMeshLink>())
            if (link->GetEnabled() && !bake.Add(*link))
                parameters.Error("the link of \"" + link->GetName() + "\" ends where nobody can walk");
    *static_cast<Ref<Object>*>(field) = bake.data;
}

} // namespace Builder
