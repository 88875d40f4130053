/*
 * Times the engine's path search and its handling of obstacles on a grid strewn with round trees.
 * Wood draws the trees into an array of cells, packs them tile by tile into NavMeshData for the
 * engine, and keeps the array for its own A* in Search. So both sides look for a way through the
 * same wood. The second benchmark sets a carved wall that comes and goes against adding the whole
 * data anew.
 */
#include "Benchmark.h"
#include "engine/navigation/AreaMap.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/object/maths/Random.h"
#include "engine/scene/Transform.h"

#include <queue>

using namespace Engine;
using namespace Engine::AI;

namespace {

// A wood of 8,000 trees on 1024 x 1024 units.
struct Wood {
    static constexpr int tiles = 64, side = tiles * TileCells::side;
    static constexpr Vector3 start = {0.1f, -10, 0.1f}, end = {1023.9f, -10, 1023.9f}; // from corner to corner
    std::vector<uint8_t> cells;
    Ref<NavMeshData> data = New<NavMeshData>();

    Wood() : cells(size_t{side} * side, 4) {
        // A fixed seed, so that each Wood gets the same trees.
        RandomGenerator random(1);
        for (int i = 0; i < 8000; ++i) {
            const Vector2 middle = {random.Range(0.0f, float{side}), random.Range(0.0f, float{side})};
            const float radius = random.Range(2.0f, 8.0f);
            // The limits leave the outermost ring of cells free of trees. Both corners therefore
            // stay open, and there is a way along the edge however dense the wood is.
            for (int z = std::max(static_cast<int>(middle.y - radius), 1); z < std::min(static_cast<int>(middle.y + radius) + 1, side - 1);
                 ++z)
                for (int x = std::max(static_cast<int>(middle.x - radius), 1);
                     x < std::min(static_cast<int>(middle.x + radius) + 1, side - 1); ++x)
                    if (Maths::Distance(middle, {static_cast<float>(x) + 0.5f, static_cast<float>(z) + 0.5f}) < radius)
                        cells[Index(x, z)] = 0;
        }
        data->width = data->height = tiles;
        // Goes over all tiles twice: the first round packs the wood, the second nothing but zeros.
        for (int plane = 0; plane < 2; ++plane)
            for (int tile = 0; tile < tiles * tiles; ++tile) {
                // Tiles are counted row by row: tile 65 of 64 a row is column 1, row 1, so with 16
                // cells a side its part begins at cell (16, 16).
                TileCells part;
                for (int z = 0; z < TileCells::side; ++z)
                    for (int x = 0; x < TileCells::side; ++x)
                        part.At(x, z) =
                            plane ? uint8_t{0} : cells[Index(tile % tiles * TileCells::side + x, tile / tiles * TileCells::side + z)];
                AreaMap::Pack(part, data->cells);
            }
    }
    static size_t Index(int x, int z) { return static_cast<size_t>(z) * side + static_cast<size_t>(x); }

    // How many cells the way from corner to corner is long.
    float Search() const {
        struct Entry {
            float total, cost;
            uint32_t cell;
            // Turned round on purpose: priority_queue puts the greatest on top, and here that must
            // be the entry with the smallest total.
            bool operator<(const Entry& other) const { return total > other.total; }
        };
        std::vector<float> costs(cells.size(), INFINITY);
        std::priority_queue<Entry> open;
        // The shortest way left if no tree stood there, with diagonal steps as far as they go. For
        // 5 and 3 cells it is 5 + 0.41421 * 3 = 6.24263. It does not exceed the true rest, so the
        // goal's cost is final when it is taken out.
        const auto left = [](int x, int z) {
            const int dx = side - 1 - x, dz = side - 1 - z;
            return static_cast<float>(std::max(dx, dz)) + 0.41421f * static_cast<float>(std::min(dx, dz));
        };
        costs[0] = 0;
        open.push({left(0, 0), 0, 0});
        while (!open.empty()) {
            const Entry entry = open.top();
            open.pop();
            // A cell is pushed again whenever a cheaper way to it is found, and the older entry
            // stays in the queue. This drops such leftovers.
            if (entry.cost > costs[entry.cell]) continue;
            const int x = static_cast<int>(entry.cell % side), z = static_cast<int>(entry.cell / side);
            if (x == side - 1 && z == side - 1) return entry.cost;
            for (int stepZ = -1; stepZ <= 1; ++stepZ)
                for (int stepX = -1; stepX <= 1; ++stepX) {
                    const int toX = x + stepX, toZ = z + stepZ;
                    // Only the target cell is asked, so a diagonal step may pass between two trees
                    // that touch at a corner.
                    if (toX < 0 || toZ < 0 || toX >= side || toZ >= side || !cells[Index(toX, toZ)]) continue;
                    const float cost = entry.cost + (stepX && stepZ ? 1.41421f : 1);
                    // Also turns away the step of (0, 0), which leads back to the same cell at a
                    // higher cost.
                    if (cost >= costs[Index(toX, toZ)]) continue;
                    costs[Index(toX, toZ)] = cost;
                    open.push({cost + left(toX, toZ), cost, static_cast<uint32_t>(Index(toX, toZ))});
                }
        }
        return -1;
    }
};

} // namespace

BENCHMARK("navigation/paths", "ms") {
    const Wood wood;
    const NavMeshDataInstance instance = NavMesh::AddNavMeshData(*wood.data);
    const Ref<NavMeshPath> path = New<NavMeshPath>();
    volatile float length; // else nobody would need the search
    benchmark.Compare([&] { NavMesh::CalculatePath(Wood::start, Wood::end, -1, *path); }, [&] { length = wood.Search(); });
    NavMesh::RemoveNavMeshData(instance);
}

BENCHMARK("navigation/walls", "ms") {
    const Wood wood;
    NavMeshDataInstance instance = NavMesh::AddNavMeshData(*wood.data);
    const Ref<NavMeshPath> path = New<NavMeshPath>();
    const auto walk = [&] { NavMesh::CalculatePath({500, -10, 500}, {500, -10, 520}, -1, *path); };
    const Ref<SceneObject> object = SceneObject::Make("wall");
    object->transform->SetPosition({500, -10, 510});
    auto& wall = *object->AddComponent<NavMeshObstacle>();
    wall.size = {100, 1, 0.2f};
    // Searches once before the clock runs, to keep first-time work out of the measurement.
    walk();
    const auto setAndRemove = [&] {
        // Ends with the wall gone, so each pass begins from the same state. The search after each
        // change brings in any work put off until a path is asked for.
        for (const bool isThere : {true, false}) {
            wall.carving = isThere;
            walk();
        }
    };
    // Replaces the instance in each pass; it is captured by reference so that the removal at the
    // end gets the latest one.
    const auto buildAll = [&] {
        NavMesh::RemoveNavMeshData(instance);
        instance = NavMesh::AddNavMeshData(*wood.data);
        walk();
    };
    benchmark.Compare(setAndRemove, buildAll);
    DestroyNow(object.Get());
    NavMesh::RemoveNavMeshData(instance);
}
