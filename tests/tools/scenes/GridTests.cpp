/*
 * Tests the scene grid through a small subclass that stores the cells and numbers them as they are
 * created. Cells are 0.5 units wide, rows run along x and columns along z, and the grid is drawn
 * by meshes of up to 64 x 64 cells, with a second mesh for the outlines of each block. The tests
 * fit the grid to colliders, resize it at its edges, and read colours and heights back from the
 * meshes.
 */
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "support/pictures/PictureTest.h"
#include "tools/scenes/AbstractSceneGrid.h"

using namespace Engine;

namespace {

struct Cell : Kestrom::AbstractSceneCell {
    int number;
    explicit Cell(int number) : number(number) {}
};

class Grid : public Kestrom::AbstractSceneGrid {
    ENGINE_TYPE(Grid, Kestrom::AbstractSceneGrid)

public:
    CellList cells;
    // The next number to give out. As a cell keeps its number, a test can tell after a resize
    // which cell has come to lie where.
    int created = 0;

    const CellList& GetCells() const override { return cells; }
    void SetCells(CellList list) override { cells = std::move(list); }
    std::shared_ptr<Kestrom::AbstractSceneCell> CreateCell() override { return std::make_shared<Cell>(created++); }
    // The place must lie inside the grid, since GetCell returns null elsewhere.
    int NumberAt(int row, int column) const { return static_cast<const Cell*>(GetCell(row, column))->number; }
};
ENGINE_DESCRIBE(Grid) {}

struct GridTest : PictureTest {
    // Has to stay above grid, whose initialiser uses it: members are initialised in the order of
    // their declaration.
    Ref<SceneObject> object = SceneObject::Make("Grid");
    Grid& grid = *object->AddComponent<Grid>();
    std::vector<Ref<SceneObject>> ground;

    ~GridTest() override {
        for (const Ref<SceneObject>& part : ground) DestroyNow(part.Get());
        DestroyNow(object.Get());
    }
    SceneObject& AddGround(const Vector3& middle, const Vector3& size) {
        const Ref<SceneObject> part = SceneObject::Make("Ground");
        part->layer = 8;
        part->transform->SetPosition(middle);
        part->AddComponent<BoxCollider>()->SetSize(size);
        ground.push_back(part);
        return *part;
    }
    Mesh& MeshOf(const char* name) const {
        const Transform* part = grid.GetGridRoot()->transform->Find(name);
        return *part->GetComponent<MeshFilter>()->GetSharedMesh();
    }
};

TEST_F(GridTest, ItLiesOnTheGroundAndNotOnItself) {
    object->transform->SetPosition({0, 1, 0});
    AddGround({0, -0.5f, 0}, {100, 1, 100});
    AddGround({8, 1, 8}, {8, 2, 8}); // from 4 to 12
    grid.Initialize();
    EXPECT_EQ(grid.GetRow() * 100 + grid.GetColumn(), 3232);
    // Four vertices for each of the 32 x 32 cells.
    EXPECT_EQ(MeshOf("GridCell: 0-0").GetVertexCount(), 4096);
    grid.groundMask = -1; // its own meshes, too
    // The second round would climb onto the grid's own meshes if they counted as ground. The same
    // heights twice show that they do not.
    for (int i = 0; i < 2; ++i) {
        grid.FitToGround();
        // Heights are relative to the object at y = 1: the floor at 0 gives -1, and the top of the
        // box at 2 gives 1. Cell 15 ends at 16 * 0.5 = 8, within the box.
        EXPECT_EQ(grid.GetCellPositionLT(0, 0), (Vector3{0, -1, 0}));
        EXPECT_EQ(grid.GetCellPositionRB(15, 15), (Vector3{8, 1, 8}));
    }
    // The floor ends at z = 50, so nothing lies below the grid here. It falls back to baseHeight,
    // which is a world height: 3 - 30 = -27.
    object->transform->SetPosition({0, 30, 200});
    grid.baseHeight = 3;
    grid.FitToGround();
    EXPECT_EQ(grid.GetCellPositionLB(3, 3).y, -27);
}

TEST_F(GridTest, ItGrowsAndShrinksAtAllEdges) {
    grid.Resize(65, 64);
    grid.Initialize();
    // 65 rows need two blocks, and each has a cell mesh and an outline mesh. The second block
    // holds one row of 64 cells, hence 256 vertices.
    EXPECT_EQ(grid.GetGridRoot()->transform->GetChildCount(), 4);
    EXPECT_EQ(MeshOf("GridOutline: 1-0").GetVertexCount(), 256);
    grid.Resize(4, 3);
    const Ref<SceneObject> child = SceneObject::Make("Child");
    child->transform->SetParent(object->transform);
    // Cells were numbered row by row while a row had 64 columns, and shrinking keeps them.
    EXPECT_EQ(grid.NumberAt(3, 2), 3 * 64 + 2);
    // Adds two rows before the first and drops one at the end, drops the first column and adds
    // five after the last: 4 + 2 - 1 = 5 rows and 3 - 1 + 5 = 7 columns. The old cell at row 0,
    // column 1 is now at row 2, column 0.
    grid.Resize(2, -1, -1, 5);
    EXPECT_EQ(grid.GetRow() * 10 + grid.GetColumn(), 57);
    EXPECT_EQ(grid.NumberAt(2, 0), 1);
    // The origin moves by -2 * 0.5 in x and 1 * 0.5 in z, so the kept cells stay where they were
    // in the world. The child is held in place too.
    EXPECT_EQ(object->transform->GetPosition(), (Vector3{-1, 0, 0.5f}));
    EXPECT_EQ(child->transform->GetPosition(), Vector3::zero);
    for (const auto& [row, column] : {std::pair{0, 5}, std::pair{5, -1}}) EXPECT_THROW(grid.Resize(row, column), std::invalid_argument);
    // Taking 5 of 5 rows would leave none. The call throws, and the size stays as it was.
    EXPECT_THROW(grid.Resize(-5, 0, 0, 0), std::invalid_argument);
    EXPECT_EQ(grid.GetRow(), 5);
    EXPECT_EQ(grid.GetCell(-1, 0), nullptr);
    EXPECT_EQ(grid.GetCell(5, 0), nullptr);
}

TEST_F(GridTest, CellsHaveColoursAndHeights) {
    grid.Resize(70, 70);
    grid.Initialize();
    grid.FillGridColor([](const auto&) { return Color{1.2f, -0.3f, 0.5f, 1}; });
    grid.SetCellColor(65, 66, {10, 20, 30, 255});
    // Lies outside the grid and is ignored.
    grid.SetCellColor(70, 0, {});
    const auto colors = MeshOf("GridCell: 1-1").Get<Color>(VertexInput::Color);
    // Block 1-1 starts at cell (64, 64) and is 6 cells wide, so cell (65, 66) is its row 1, column
    // 2, with vertices from 32 on. The vertices just before and after belong to its neighbours and
    // must keep the fill colour.
    const size_t first = 4 * (1 * 6 + 2);
    EXPECT_EQ(Color32(colors[first - 1]), (Color32{255, 0, 128, 255}));
    EXPECT_EQ(Color32(colors[first]), (Color32{10, 20, 30, 255}));
    EXPECT_EQ(Color32(colors[first + 4]), (Color32{255, 0, 128, 255}));
    grid.GetCell(65, 66)->HeightRB = 2;
    grid.UpdateCellHeight(65, 66);
    for (const char* name : {"GridCell: 1-1", "GridOutline: 1-1"})
        EXPECT_EQ(MeshOf(name).GetVertices()[first + 2], (Vector3{33, 2, 33.5f})) << name;
}

TEST_F(GridTest, ItIsSeenOnAHill) {
    const Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    // The hill spans x from -8 to 72 and z from -10 to 50, more than the 65 x 35 units of the
    // grid. Vertices in the last row and column start no triangles, as they have no neighbour
    // beyond.
    for (int i = 0; i < 41 * 41; ++i) {
        const float x = static_cast<float>(i % 41) * 2 - 8, z = static_cast<float>(i / 41) * 1.5f - 10;
        vertices.push_back({x, 5 * std::sin(x / 10) * std::cos(z / 12), z});
        if (i % 41 < 40 && i / 41 < 40) triangles.insert(triangles.end(), {i, i + 41, i + 1, i + 1, i + 41, i + 42});
    }
    mesh->SetVertices(vertices);
    mesh->SetTriangles(triangles);
    SceneObject& hill = MakeThing(PrimitiveType::Cube, {}, {0.5f, 0.6f, 0.3f, 1});
    hill.GetComponent<MeshFilter>()->SetSharedMesh(mesh.Get());
    hill.layer = 8;
    hill.AddComponent<MeshCollider>()->SetSharedMesh(mesh.Get());
    MakeSun({-0.4f, -1, 0.5f});
    UseScreen(640, 360);
    MakeCamera({32, 34, -30}, {32, 0, 16}).backgroundColor = {0.5f, 0.6f, 0.8f, 1};
    grid.Resize(130, 70);
    grid.Initialize();
    grid.FitToGround();
    // Comes after FitToGround because the colour depends on the fitted heights.
    grid.FillGridColor([](const Kestrom::AbstractSceneCell& cell) { return cell.HeightLT > 2 ? Color::red : Color::green; });
    Frame::Run();
    ExpectPicture("Grid");
}

} // namespace
