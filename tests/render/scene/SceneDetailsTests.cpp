/*
 * Checks that a detail scene is loaded along with the scenes that name it and leaves with the last
 * of them. Garden and Park both name Flowers, which holds a single Rose, so the number of roses
 * tells whether the details are absent, there once or there twice. Loading takes frames, so the
 * tests wait for a state and then let more frames pass.
 */
#include "assets/AssetsTest.h"
#include "engine/content/ContentScenes.h"
#include "engine/object/text/Text.h"
#include "render/scene/SceneDetails.h"

using namespace Kestrom;
using Client::SceneDetails;

namespace {

struct SceneDetailsTest : AssetsTest {
    SceneDetailsTest() {
        Write("assets/scenes/Flowers.scene", R"({ "objects": [{ "name": "Rose" }] })");
        for (const std::string name : {"Garden", "Park"})
            Write("assets/scenes/" + name + ".scene", R"({ "objects": [{ "name": ")" + name + R"(",
                "components": [{ "SceneDetails": { "detailScene": "scenes/map/flowers:Flowers.scene" } }] }] })");
        StartClient();
        SceneManager::SetSource(&source);
    }
    // The source is a member of this fixture, so the manager has to let go of it before it is
    // destroyed.
    ~SceneDetailsTest() override { SceneManager::SetSource(nullptr); }

    ContentScenes source;

    void Open(const std::string& name, LoadSceneMode mode = LoadSceneMode::Additive) {
        Wait(AssetManager::LoadLevel({"scenes/map/" + ToLower(name), name}, mode));
        ASSERT_TRUE(SceneObject::Find(name));
    }
    static void Close(const std::string& name) {
        SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName(name));
        Frames(1);
    }
    static size_t CountRoses() {
        return static_cast<size_t>(std::ranges::count(FindObjectsOfType<SceneObject>(), "Rose", &SceneObject::name));
    }
    static void ExpectOneRose() {
        Until([] { return CountRoses() > 0; });
        // A second copy still on its way would have arrived by then.
        Frames(30);
        EXPECT_EQ(CountRoses(), 1u);
    }
};

TEST_F(SceneDetailsTest, DetailsComeAndGoWithTheirScene) {
    Open("Garden");
    Until([] { return SceneObject::Find("Rose"); });
    Frames(3);
    Close("Garden");
    Frames(2);
    EXPECT_FALSE(SceneObject::Find("Rose"));
}

TEST_F(SceneDetailsTest, DetailsThatComeTooLateGoAtOnce) {
    Open("Garden");
    static bool hasCome = false;
    const auto note = +[](Scene scene, LoadSceneMode) { hasCome |= scene.GetName() == "Flowers"; };
    SceneManager::sceneLoaded += note;
    Close("Garden");
    // Without this wait the test would pass before the flowers had arrived at all.
    Until([] { return hasCome; });
    SceneManager::sceneLoaded -= note;
    Frames(2);
    EXPECT_FALSE(SceneObject::Find("Rose"));
}

TEST_F(SceneDetailsTest, DetailsStayAsLongAsASceneNamesThem) {
    // Both loads start before either is awaited, so two scenes may ask for the flowers while they
    // are not there yet.
    const Ref<WaitLoadLevel> garden = AssetManager::LoadLevel({"scenes/map/garden", "Garden"}, LoadSceneMode::Additive),
                             park = AssetManager::LoadLevel({"scenes/map/park", "Park"}, LoadSceneMode::Additive);
    Wait(garden), Wait(park);
    ExpectOneRose();
    Close("Garden");
    ExpectOneRose();
    // Waiting 0 to 3 frames lets the new request meet the unloading at different stages.
    for (int frames = 0; frames < 4; ++frames) { // it comes back soon after the last has gone
        SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName("Park"));
        Frames(frames);
        Open("Park");
        ExpectOneRose();
    }
    // Single mode replaces the open scenes, here by one that names the same details, and at last
    // by the same scene again.
    for (const char* next : {"Garden", "Park", "Park"}) {
        Open(next, LoadSceneMode::Single);
        ExpectOneRose();
    }
    Open("Garden");
    Close("Garden");
    Close("Park");
    Frames(2);
    EXPECT_EQ(CountRoses(), 0u);
}

} // namespace
