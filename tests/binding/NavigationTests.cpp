#include "binding/LuaBinder.h"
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
    }
    ~NavigationScriptTest() override {
        SceneManager::UnloadAll();
        AI::NavMesh::Forget();
        Objects::Sweep();
    }
};

TEST_F(NavigationScriptTest, SetAWallAndTakeItAway) {
    const Ref<AI::NavMeshData> meadow = New<AI::NavMeshData>();
    meadow->width = meadow->height = 1;
    AI::TileCells cells;
    for (const uint8_t value : {4, 0}) {
        cells.fill(value);
        AI::AreaMap::Pack(cells, meadow->cells);
    }
    Run("function add(data) data.position = Vector3.New(100, 0, 0) instance = Engine.AI.NavMesh.AddNavMeshData(data) end");
    state->Find("add").Call(meadow.Get());
    Run(R"(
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

} // namespace
