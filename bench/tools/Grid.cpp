/*
 * Fits a grid of cells to rough ground and times it against casting the same number of rays one by
 * one. The small class only stores the cells and makes them; the resizing and fitting are called
 * through its base.
 */
#include "Benchmark.h"
#include "engine/physics/RoughGround.h"
#include "tools/scenes/AbstractSceneGrid.h"

using namespace Engine;

namespace {

class Grid : public Kestrom::AbstractSceneGrid {
    ENGINE_TYPE(Grid, Kestrom::AbstractSceneGrid)

    struct Cell : Kestrom::AbstractSceneCell {};
    CellList cells;
    const CellList& GetCells() const override { return cells; }
    void SetCells(CellList list) override { cells = std::move(list); }
    std::shared_ptr<Kestrom::AbstractSceneCell> CreateCell() override { return std::make_shared<Cell>(); }
};
ENGINE_DESCRIBE(Grid) {}

} // namespace

BENCHMARK("tools/ground", "ms") { // a grid of 256 x 256 cells laid on a hill, against four rays a cell
    const RoughGround ground;
    ground.object->layer = 8;
    Grid& grid = *SceneObject::Make("Grid")->AddComponent<Grid>();
    grid.Resize(256, 256);
    grid.Initialize();
    float sum = 0;
    benchmark.Compare(
        [&] { grid.FitToGround(); },
        [&] {
            for (int i = 0; i < 256 * 256 * 4; ++i) {
                // The cell is i / 4, and the two low bits of i choose a corner half a unit off.
                // With i = 7, cell 1 gets both offsets, so x = 0.5 and z = 1.
                const Vector3 from = {static_cast<float>(i / 4 / 256 + i % 2) / 2, 10000, static_cast<float>(i / 4 % 256 + i / 2 % 2) / 2};
                for (const RaycastHit& hit : Physics::RaycastAll({from, Vector3::down}, {100000, 256})) sum += hit.point.y;
            }
        });
    DestroyNow(grid.sceneObject);
}
