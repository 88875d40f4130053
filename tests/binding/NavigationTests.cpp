/*
 * Lets Lua scripts use the bound navigation classes: a nav mesh with a carving obstacle, ways
 * around block walls, and a grid of painted cells. The fixture binds the classes, starts the
 * script state and hands it one small piece of ground. The scripts gather their results in the
 * global log, which C++ then compares as one text. The ground and walls live in global state, so
 * the fixture clears it after each test.
 */
#include "binding/LuaBinder.h"
#include "engine/data/Base64.h"
#include "engine/data/Lzma.h"
#include "engine/navigation/AreaMap.h"
#include "engine/navigation/NavMesh.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

struct NavigationScriptTest : ScriptTest {
    NavigationScriptTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        const Ref<AI::NavMeshData> meadow = New<AI::NavMeshData>(); // 16 units wide
        meadow->width = meadow->height = 1;
        AI::TileCells cells;
        for (const uint8_t value : {4, 0}) {
            cells.fill(value);
            AI::AreaMap::Pack(cells, meadow->cells);
        }
        // A script has no name for an object made in C++, so this function takes it as an argument
        // and keeps it as the global meadow.
        Run("function take(data) meadow = data end");
        state->Find("take").Call(meadow.Get());
    }
    ~NavigationScriptTest() override {
        SceneManager::UnloadAll();
        AI::NavMesh::Forget();
        Objects::Sweep();
    }
};

TEST_F(NavigationScriptTest, SetAWallAndTakeItAway) {
    // The meadow starts at x 100 and is 16 wide, so the ray from 102 to 112 stays on it. The wall
    // is 1 wide around x 108 and stops the ray at 107.5, but only while it carves. Setting carving
    // after its object is destroyed must raise no error. The nil in Raycast holds the place of the
    // hit, which comes back as the second result.
    Run(R"(
        meadow.position = Vector3.New(100, 0, 0)
        instance = Engine.AI.NavMesh.AddNavMeshData(meadow)
        local from, to, all = Vector3.New(102, -10, 3), Vector3.New(112, -10, 3), -1
        function ray()
            local isStopped, hit = Engine.AI.NavMesh.Raycast(from, to, nil, all)
            return tostring(isStopped) .. tostring(hit.position) .. tostring(hit.hit) .. hit.mask .. " "
        end
        local object = Engine.SceneObject.New("wall")
        object.transform.position = Vector3.New(108, -10, 3)
        local wall = object:AddComponent(typeof(Engine.AI.NavMeshObstacle))
        wall.size = Vector3.New(1, 1, 5)
        log = ray()
        wall.carving = true
        log = log .. ray()
        wall.shape = Engine.AI.NavMeshObstacleShape.Capsule
        log = log .. ray()
        Engine.SceneObject.Destroy(object)
        wall.carving = false
        log = log .. ray()
        Engine.AI.NavMesh.RemoveNavMeshData(instance)
        link = Engine.AI.NavMeshLinkData.New()
        link.width = 3)");
    EXPECT_EQ(Get("log"), "false(112.00, -10.00, 3.00)false8 true(107.50, -10.00, 3.00)true8 true(107.50, -10.00, 3.00)true8 "
                          "false(112.00, -10.00, 3.00)false8 ");
    EXPECT_TRUE(Get<bool>("link.costModifier == -1 and link.bidirectional and link.width == 3"));
}

TEST_F(NavigationScriptTest, FindWaysAroundWallsOfTheirOwn) {
    // The wall covers x 0 to 12 and z 7 to 8, so the way from z 2 to z 14 turns at the corner 12,7
    // and has four points, while the straight line ends at z 6.9. Removing the same wall twice
    // must do no harm, and two points are then enough.
    Run(R"(
        local ways = NavMeshFindWay
        local ground = ways.AddNavMeshData(meadow)
        local wall = ways.SetBlockWall(0, 7, 12, 8)
        log = tostring(ways.FindWay(5, 2, 5, 14, 0)) .. ways.GetPathLenth() .. tostring(ways.IsWayLine(5, 2, 5, 14, 0))
        local x, z = ways.GetPathPoint(1, nil, nil)
        log = log .. string.format(" %.0f,%.0f", x, z)
        log = log .. string.format(" %.1f,%.1f", ways.GetLineEndXY(5, 2, 5, 14, 0, nil, nil))
        log = log .. string.format(" %.0f,%.0f,%.0f", ways.GetTargetXY(5, 2, 5, 5, 2, 0, nil, nil, nil))
        ways.RemoveBlockWall(wall)
        ways.RemoveBlockWall(wall)
        log = log .. " " .. tostring(ways.FindWay(5, 2, 5, 14, 0, false)) .. ways.GetPathLenth()
        ways.RemoveNavMeshData(ground)
        log = log .. " " .. tostring(ways.GetWalkablePosByXZ(5, 2, 1, 0, nil, nil)) .. ways.GetCellType(5, 2))");
    EXPECT_EQ(Get("log"), "true4false 12,7 5.0,6.9 5,3,2 true2 false0");
}

TEST_F(NavigationScriptTest, FindWaysOverPaintedGround) {
    const std::string cells(9, 1);
    // Base64 has no quotes, so the text fits into a Lua string as it is. With the middle cell
    // blocked, the straight line from 1,0 ends where it began. Loading 4 x 4 would need 16 cells,
    // and pcall turns that error into a message.
    Run("text = '" + Base64::Encode(Lzma::Encode(cells)) + R"('
        grid = GridFindWay.New(3, 3)
        grid:LoadData(3, 3, text)
        grid:SetBlock(1, 1)
        log = tostring(grid:FindWay(1, 0, 1, 2)) .. tostring(grid:IsBlock(1, 1, false, true)) .. tostring(grid:IsWayLine(1, 0, 1, 2))
        grid:GenerateInflexPoints()
        log = log .. string.format(" %d %d,%d", grid:GetPathLenth(), grid:GetPathPoint(grid:GetPathLenth() - 1, nil, nil))
        log = log .. string.format(" %d,%d", grid:GetLineEndXY(1, 0, 1, 2, nil, nil))
        log = log .. string.format(" %d,%d,%d", grid:GetTargetXY(1, 0, 1, 2, nil, nil, nil))
        log = log .. " " .. tostring(grid:FindNearestUnblocked(1, 1, 1, nil, nil)) .. grid.Width
        isLoaded, mistake = pcall(grid.LoadData, grid, 4, 4, text))");
    EXPECT_EQ(Get("log"), "truefalsefalse 3 1,2 1,0 1,2,0 true3");
    EXPECT_NE(Get("mistake").find("a grid of 4 x 4 cells has only 9"), std::string::npos);
}

} // namespace
