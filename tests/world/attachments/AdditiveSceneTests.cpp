/*
 * The tests check that a scene named by a SceneAdditive component lives and dies with the objects
 * that carry the component. The fixture writes a town scene with one object, Well, and a gate
 * prefab that names the scene, then loads and instantiates the prefab. The scene arrives some time
 * later, so the tests poll HasWell, which stands for the scene being present, or listen for its
 * unloading.
 */
#include "assets/AssetsTest.h"
#include "engine/scene/Instantiate.h"
#include "world/attachments/SceneAdditive.h"

namespace Kestrom {

struct AdditiveSceneTest : AssetsTest {
    Ref<SceneObject> prefab, gate;

    AdditiveSceneTest() {
        Write("assets/scenes/Town.scene", R"({ "objects": [{ "name": "Well" }] })");
        Write("assets/gates/Gate.prefab", R"({ "components": [{ "SceneAdditive": { "sceneAsset": "scenes/Town.scene" } }] })");
        StartClient();
        const auto load = Wait(AssetManager::LoadObject({"gates", "Gate"}, SceneObject::StaticType()));
        prefab = load->GetObject<SceneObject>();
        gate = Instantiate(prefab);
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
    // A lambda without captures can reach only a static flag, and a static keeps its value if the
    // test runs again, hence the reset.
    isUnloaded = false;
    constexpr void (*note)(Scene) = [](Scene) { isUnloaded = true; };
    SceneManager::sceneUnloaded += note;
    Destroy(gate.Get());
    Until([] { return isUnloaded; });
    EXPECT_FALSE(HasWell());
    SceneManager::sceneUnloaded -= note;
}

TEST_F(AdditiveSceneTest, ServesAllWhoNameIt) {
    Until(&HasWell);
    Frames(3);
    const Ref<SceneObject> second = Instantiate(prefab);
    second->SetActive(false);
    EXPECT_TRUE(HasWell());
    second->SetActive(true);
    Destroy(gate.Get());
    Frames(10);
    EXPECT_TRUE(HasWell());
    Destroy(second.Get());
    const Ref<SceneObject> third = Instantiate(prefab); // before the scene has gone
    Frames(3);
    Until(&HasWell);
    EXPECT_EQ(log, "");
}

} // namespace Kestrom
