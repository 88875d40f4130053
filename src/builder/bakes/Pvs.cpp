/*
 * Estimates with random rays what can be seen from each cell of a grid over the ground. The
 * constructor of PvsBake gathers the walls that block sight and a box for each thing, AddCells
 * makes the cells and finds their neighbours, and Look tests each cell against each thing. They
 * must run in this order, as Look sizes its lists by the cells and things found before. Cells that
 * see the same things share one list in the result.
 */
#include "builder/bakes/Appearance.h"
#include "builder/bakes/GroundParts.h"
#include "builder/bakes/Obstacles.h"
#include "builder/bakes/SceneKeys.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Transform.h"
#include "render/modules/pvs/PVSData.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace Builder {

using namespace SrpEngine::PVS;

namespace {

constexpr Vector3 cellSize = {10, 5, 10};
constexpr float cameraHeight = 9;        // above the ground; from higher up all is visible
constexpr int rays = 64, moreRays = 256; // the latter for each neighbour that sees the thing
constexpr float room = 1;                // margin around things, so that rays hit even small ones

// Returns solid things that stand still. Leaves and glass hide nothing, nor does what opens before the player's figure.
std::vector<Obstacles::Triangle> FindWalls(const FinishedScene& scene, const Transform& models) {
    std::vector<Obstacles::Triangle> walls;
    for (const SceneObject* object : FinishedScene::FindStill(models)) {
        const auto* renderer = object->GetComponent<MeshRenderer>();
        const auto* filter = object->GetComponent<MeshFilter>();
        if (!renderer || !renderer->GetEnabled() || !filter || !filter->GetSharedMesh()) continue;
        const auto isWall = [&](const Ref<Material>& material) { return material && IsWall(scene, *material); };
        // One material that is missing or no wall excludes the whole object, as its triangles are
        // not told apart by material.
        if (!std::ranges::all_of(renderer->GetSharedMaterials(), isWall)) continue;
        const Ref<Mesh> mesh = scene.Load(*filter->GetSharedMesh());
        if (!mesh) continue;
        const std::vector<Obstacles::Triangle> triangles = Obstacles::Of(renderer->transform->LocalToWorld(), *mesh);
        walls.insert(walls.end(), triangles.begin(), triangles.end());
    }
    return walls;
}

class PvsBake {
public:
    const Ref<PVSData> data = New<PVSData>();

    PvsBake(const FinishedScene& scene, const Transform& models) : walls(FindWalls(scene, models)) {
        const SceneKeys keys(scene);
        // The order decides the index of each thing in the lists of what is visible. Waters come
        // last, so that they are everything from firstWater on.
        for (const SceneKeys::Group group : {SceneKeys::Models, SceneKeys::Animations, SceneKeys::Effects, SceneKeys::Waters}) {
            const bool isWhole = group == SceneKeys::Animations || group == SceneKeys::Effects;
            if (group == SceneKeys::Waters) firstWater = things.size();
            for (const SceneObject* object : keys.In(group)) {
                // Things without a box are added as well, or the indices after them would shift.
                things.push_back(FindBox(scene, *object, isWhole));
                if (!things.back()) continue;
                // The half diagonal becomes the extent on each axis: 3, 4 and 0 become 5, 5 and 5.
                if (isWhole) things.back()->extents = Vector3::one * things.back()->extents.Magnitude(); // in any rotation
                things.back()->Expand(room);
                things.back()->center.y += room / 2; // none below them, where one would see it under the walls
            }
        }
    }

    void AddCells(const GroundParts& ground, const std::vector<Rect>& areas) {
        // Serves x and z alike, so both sides of a cell must be equally long. Rounds down below
        // zero, too: -12 is in column -2, which starts at -20.
        const auto column = [](float way) { return static_cast<int>(std::floor(way / cellSize.x)); };
        const int firstX = column(ground.low.x), firstZ = column(ground.low.z);
        data->cellSize = cellSize;
        data->originalPoint = Vector3{static_cast<float>(firstX), 0, static_cast<float>(firstZ)} * cellSize.x;
        for (int z = firstZ; z <= column(ground.high.z); ++z)
            for (int x = firstX; x <= column(ground.high.x); ++x) {
                const Vector2 middle = Vector2{static_cast<float>(x) + 0.5f, static_cast<float>(z) + 0.5f} * cellSize.x;
                const auto holds = [&middle](const Rect& area) { return area.Contains(middle); };
                // The middle of a column decides for all of it. Without areas, all ground gets
                // cells.
                if (areas.empty() || std::ranges::any_of(areas, holds)) AddCells(ground, x, z);
            }
        // Needs the full list of cells, so it runs after the loops above.
        for (const PVSCell& cell : data->cells) {
            neighbours.emplace_back();
            for (size_t other = 0; other < data->cells.size(); ++other) {
                const Vector3 way = data->cells[other].point - cell.point;
                // Columns start at different heights, so their cells may be shifted against each
                // other; 1.5 sizes still take in those beside and diagonal. The cell itself is in
                // the list, too, but adds nothing to the count in Look, which is only made for
                // things it has not seen.
                if (std::abs(way.x) < 1.5f * cellSize.x && std::abs(way.y) < 1.5f * cellSize.y && std::abs(way.z) < 1.5f * cellSize.z)
                    neighbours.back().push_back(other);
            }
        }
    }

    void Look() {
        std::vector<Seen> visible(data->cells.size(), Seen(things.size()));
        // This pass also settles things that have no box or touch the cell, as these need no rays.
        LookFromAll(visible, [](size_t, size_t) { return rays; });
        // Narrow gaps are easily missed. The more neighbours see a thing, the more likely there is one.
        const std::vector<Seen> before = visible;
        // Reads the copy, as other jobs are changing `visible` meanwhile. A thing that 3
        // neighbours see gets 768 more rays; one that none sees gets none and stays hidden.
        LookFromAll(visible, [&](size_t cell, size_t thing) {
            const auto sees = [&](size_t other) { return before[other][thing] != 0; };
            return moreRays * static_cast<int>(std::ranges::count_if(neighbours[cell], sees));
        });
        std::map<std::string, int> infos; // by their bytes, as g++ 12 warns when lists are compared
        for (size_t i = 0; i < visible.size(); ++i) {
            // The index offered is the size before the list is added. If the bytes are known, the
            // older index is kept and nothing is added.
            const auto [known, isNew] = infos.try_emplace({visible[i].begin(), visible[i].end()}, static_cast<int>(data->infos.size()));
            if (isNew) data->infos.push_back({visible[i]});
            data->cells[i].pvsInfoIndex = known->second;
            // Counts the visible waters, at the end of the list.
            data->cells[i].usePlanarHighQuality =
                std::ranges::count(visible[i].begin() + static_cast<ptrdiff_t>(firstWater), visible[i].end(), 1);
        }
    }

private:
    using Seen = std::vector<uint8_t>; // by scene index

    const Obstacles walls;
    std::vector<std::optional<Bounds>> things; // by scene index; empty: always visible
    size_t firstWater = 0;
    std::vector<std::vector<size_t>> neighbours; // of each cell, in all directions
    std::vector<float> lowestEyes;               // of each cell: from within the ground one would see below the walls

    void AddCells(const GroundParts& ground, int x, int z) {
        constexpr int side = static_cast<int>(cellSize.x / Walker::cellSize);
        constexpr Walker walker = {1, 10, 5, 0.7f};
        float low = INFINITY, high = -INFINITY;
        // Only the first plane is used. If it has no ground here, low stays above high and the
        // loop below makes no cells.
        for (const GroundCell& cell : FindGround(walker, ground.planes[0], x * side, z * side, side))
            if (cell.role > Role::InTheWay) low = std::min(low, cell.height), high = std::max(high, cell.height);
        // Ground from 0 to 2 gives cells at -0.5, 4.5 and 9.5, as the last must start below 11.
        for (float y = low - 0.5f; y < high + cameraHeight; y += cellSize.y) {
            data->cells.push_back({{static_cast<float>(x) * cellSize.x, y, static_cast<float>(z) * cellSize.z}, cellSize});
            // Only the lowest cell starts below the ground, and its eyes are raised to it. Must be
            // added along with the cell, as both lists share their indices.
            lowestEyes.push_back(std::max(y, low));
        }
    }

    template <class F> void LookFromAll(std::vector<Seen>& visible, F countRays) const {
        const auto look = [&](int i) {
            const auto cell = static_cast<size_t>(i);
            // Each cell has its own generator with a fixed seed, so results depend neither on the
            // order of jobs nor on the run.
            std::mt19937 random(static_cast<unsigned>(i));
            const Vector3& corner = data->cells[cell].point;
            const Bounds box = Bounds::FromMinMax({corner.x, lowestEyes[cell], corner.z}, corner + cellSize);
            // Things already seen are skipped, so a second pass can only add to the first. A job
            // writes only to the list of its own cell.
            for (size_t thing = 0; thing < things.size(); ++thing)
                if (!visible[cell][thing])
                    visible[cell][thing] = !things[thing] || CanSee(box, *things[thing], countRays(cell, thing), random);
        };
        Jobs::ParallelFor(static_cast<int>(visible.size()), 1, look).Complete();
    }

    static Vector3 PointIn(const Bounds& box, std::mt19937& random) {
        // Takes 24 bits, which a float holds exactly, and maps them to -1 up to just below 1.
        const auto side = [&random] { return static_cast<float>(random() >> 8) * 0x1p-23f - 1; };
        const Vector3 way = {side(), side(), side()};
        return box.center + Vector3{way.x * box.extents.x, way.y * box.extents.y, way.z * box.extents.z};
    }

    // Returns a random point on the sides of a cell. What is visible from inside is also visible from some point there.
    static Vector3 PointOn(const Bounds& box, std::mt19937& random) {
        Vector3 point = PointIn(box, random);
        // Half of the number picks the axis, its lowest bit the direction: 3 is the upper side.
        const uint32_t side = static_cast<uint32_t>(random()) % 6;
        (&point.x)[side / 2] = (&box.center.x)[side / 2] + (side % 2 ? 1.0f : -1.0f) * (&box.extents.x)[side / 2];
        return point;
    }

    bool CanSee(const Bounds& cell, const Bounds& thing, int count, std::mt19937& random) const {
        // An eye could be inside the thing's box here, where rays tell nothing.
        if (cell.Intersects(thing)) return true;
        std::array<const Obstacles::Triangle*, 4> last{}; // they stop most other rays, too
        for (int i = 0; i < count; ++i) {
            const Vector3 eye = PointOn(cell, random);
            // Not normalized, so a way of 1 along the ray is the point in the thing.
            const Ray ray = {eye, PointIn(thing, random) - eye};
            float entry = 0;
            // Finds where the ray enters the box, the latest entry over all axes. With 10 to go,
            // extents 2 and speed 10, that is 0.8. An axis without speed sets no limit, as the ray
            // ends inside the box.
            for (size_t axis = 0; axis < 3; ++axis) {
                const float speed = (&ray.direction.x)[axis], way = (&thing.center.x)[axis] - (&eye.x)[axis];
                if (speed != 0) entry = std::max(entry, way / speed - std::abs((&thing.extents.x)[axis] / speed));
            }
            // Only walls in front of the box count. Stopping slightly short keeps a surface right
            // at its side from hiding the thing.
            const float reach = entry * 0.999f;
            // Trying the latest walls first often saves the search through the tree.
            if (std::ranges::any_of(last, [&](const Obstacles::Triangle* wall) { return wall && Obstacles::Hits(ray, *wall, reach); }))
                continue;
            const Obstacles::Triangle* wall = walls.Find(ray, reach);
            // One free ray is enough. The reverse is not proven: if all rays are stopped, the
            // thing merely counts as hidden.
            if (!wall) return true;
            last[static_cast<size_t>(i) % last.size()] = wall;
        }
        return false;
    }
};

} // namespace

// Each area is given by x and z of two corners.
static std::vector<Rect> ReadAreas(const Authored& list) {
    std::vector<Rect> areas;
    // Anything but a list gives no areas, which AddCells takes as no limit. An entry 0, 10, 50, 60
    // spans x from 0 to 50 and z from 10 to 60, so the lower corner comes first.
    for (size_t i = 0; list->is_array() && i < list->size(); ++i)
        if (const std::vector<float> sides = ReadNumbers(list[i], 4, 4); sides.size() == 4)
            areas.push_back(Rect::FromMinMax({sides[0], sides[1]}, {sides[2], sides[3]}));
    return areas;
}

// Computes what is visible from the places where players go. With `areas`, only these have cells.
void BakePvs(const Authored& parameters, const FinishedScene& scene, void* field) {
    const Transform* models = scene.Find(SceneKeys::roots[SceneKeys::Models]);
    if (!models) return parameters.Error("there is no \"Main/Models\", whose walls would hide something");
    const std::vector<ColliderShape> shapes = ColliderShape::FindAll(scene);
    const GroundParts ground(shapes);
    // Low above high means that nothing was found. The columns in AddCells are counted from these
    // bounds.
    if (ground.low.x > ground.high.x) return parameters.Error("no collider gives ground to walk on");
    PvsBake bake(scene, *models);
    bake.AddCells(ground, ReadAreas(parameters["areas"]));
    bake.Look();
    *static_cast<Ref<PVSData>*>(field) = bake.data;
}

} // namespace Builder
