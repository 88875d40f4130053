#include "assets/AssetsTest.h"
#include "engine/scene/Instantiate.h"
#include "world/attachments/SceneAdditive.h"

namespace Kestrom {

struct AdditiveSceneTest : AssetsTest {
    Ref<SceneObject> gate;

    AdditiveSceneTest() {
        Write("assets/scenes/Town.scene", R"({ "objects": [{ "name": "Well" }] })");
        Write("assets/gates/Gate.prefab", R"({ "components": [{ "SceneAdditive": { "sceneAsset": "scenes/Town.scene" } }] })");
        StartClient();
        const auto load = Wait(AssetManager::LoadObject({"gates", "Gate"}, SceneObject::StaticType()));
        gate = Instantiate(Ref<SceneObject>(load->GetObject<SceneObject>()));
    }
    static bool HasWell() { return SceneObject::Find("Well"); }
};

TEST_F(AdditiveSceneTest, ComesAndGoesWithItsObject) {
    Until(&HasWell);
    Frames(3);
    gate->SetActive(false);
    EXPECT_FALSE(HasWell());
    gate->SetActive(true);
    EXPECT_TRUE(HasWell()) << "at once";
    Destroy(gate.Get());
    Frames(3);
    EXPECT_FALSE(SceneManager::GetSceneByName("Town").IsValid());
    EXPECT_EQ(log, "");
}

TEST_F(AdditiveSceneTest, IsGoneIfItsObjectWentMeanwhile) {
    static bool isUnloaded;
    isUnloaded = false;
    constexpr void (*note)(Scene) = [](Scene) { isUnloaded = true; };
    SceneManager::sceneUnloaded += note;
    Destroy(gate.Get());
    Until([] { return isUnloaded; });
    EXPECT_FALSE(HasWell());
    SceneManager::sceneUnloaded -= note;
}

} // namespace Kestrom
