#include "assets/AssetsTest.h"
#include "engine/content/ContentScenes.h"
#include "render/scene/SceneDetails.h"

using namespace Kestrom;
using Client::SceneDetails;

namespace {

struct SceneDetailsTest : AssetsTest {
    SceneDetailsTest() {
        Write("assets/scenes/Flowers.scene", R"({ "objects": [{ "name": "Rose" }] })");
        Write("assets/scenes/Garden.scene", R"({ "objects": [{ "name": "Garden",
            "components": [{ "SceneDetails": { "detailScene": "scenes/map/flowers:Flowers.scene" } }] }] })");
        StartClient();
        SceneManager::SetSource(&source);
    }
    ~SceneDetailsTest() override { SceneManager::SetSource(nullptr); }

    ContentScenes source;

    void OpenGarden() {
        Wait(AssetManager::LoadLevel({"scenes/map/garden", "Garden"}, LoadSceneMode::Additive));
        ASSERT_TRUE(SceneObject::Find("Garden"));
    }
    static void CloseGarden() {
        SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName("Garden"));
        Frames(1);
    }
};

TEST_F(SceneDetailsTest, DetailsComeAndGoWithTheirScene) {
    OpenGarden();
    Until([] { return SceneObject::Find("Rose"); });
    Frames(3);
    CloseGarden();
    Frames(2);
    EXPECT_FALSE(SceneObject::Find("Rose"));
}

TEST_F(SceneDetailsTest, DetailsThatComeTooLateGoAtOnce) {
    OpenGarden();
    static bool hasCome = false;
    const auto note = +[](Scene scene, LoadSceneMode) { hasCome |= scene.GetName() == "Flowers"; };
    SceneManager::sceneLoaded += note;
    CloseGarden();
    Until([] { return hasCome; });
    SceneManager::sceneLoaded -= note;
    Frames(2);
    EXPECT_FALSE(SceneObject::Find("Rose"));
}

} // namespace
