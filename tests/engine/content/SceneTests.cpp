/*
 * Loads scenes from bundles, most of them additively, and looks at what stands in the world
 * afterwards: the names of doors, what a ray hits and the settings for rendering. Other tests look
 * up assets through Resources by path, type and name. ScenesOfBundlesTest starts the loader and
 * clears away the scene objects at the end, because these outlive the bundles they came from.
 */
#include "ContentTest.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"

using namespace Engine;

namespace {

struct ScenesOfBundlesTest : ContentTest {
    ScenesOfBundlesTest() { ContentLoader::Start(); }
    ~ScenesOfBundlesTest() override {
        // Runs before the destructor of ContentTest, so the doors are gone when that one ends the
        // knights and sweeps.
        for (Object* object : Resources::FindObjectsOfTypeAll(SceneObject::StaticType())) Objects::End(*object);
    }

    // A space follows each name, so one comparison checks both the number of doors and their
    // order.
    static std::string Doors() {
        std::string names;
        for (const Door* door : FindObjectsOfType<Door>()) names += door->GetName() + " ";
        return names;
    }
};

TEST_F(ScenesOfBundlesTest, ScenesOutliveTheirBundleAndAreMadeAnewEachTime) {
    texts.Add("court", "Bors.asset", R"({ "Knight": {} })");
    texts.Add("field", "Field_Main.scene", R"({ "objects": [{ "name": "Gate", "components": [{ "Door": { "owner": "bors.asset" } }] }] })");
    const Ref<AssetBundle> court = Open("court"), field = Open("field");
    EXPECT_FALSE(field->LoadAsset("field_main")) << "no asset";
    EXPECT_TRUE(field->GetAllAssetNames().empty());
    // The second round must add a second Gate and not give back the first one.
    for (const char* doors : {"Gate ", "Gate Gate "}) {
        // The scene is found although its file is written Field_Main. Both the loader and the
        // scene manager are driven until the operation is done.
        const Ref<AsyncOperation> loading = SceneManager::LoadSceneAsync("field_main", LoadSceneMode::Additive);
        while (!loading->isDone) ContentLoader::Step(), SceneManager::LoadWaiting();
        EXPECT_EQ(Doors(), doors);
    }
    EXPECT_TRUE(SceneManager::GetSceneByName("Field_Main").IsValid());
    field->Unload(true);
    Objects::Sweep();
    // The doors came from the closed bundle, but their owner is in court, which is still open.
    for (const Door* door : FindObjectsOfType<Door>()) EXPECT_EQ(door->owner->name, "Bors");

    SceneManager::LoadScene("field_main", LoadSceneMode::Additive);
    // The two doors from before remain and no third one is added; the failed load throws nothing.
    EXPECT_EQ(Doors(), "Gate Gate ") << "its bundle is closed";
}

// Ground with a count that lies is an error, and the rest of the scene is solid.
TEST_F(ScenesOfBundlesTest, CollidersAreThereAsSoonAsTheirScene) {
    // Two by two heights of 1 with a size of 4 upwards make a flat top at 4.
    texts.Add("resources", "Hill.asset", R"({ "HeightField": { "size": [2, 4, 2], "resolution": 2, "heights": [1, 1, 1, 1] } })");
    // A resolution of 9999 would need almost 100 million heights, but there are four.
    texts.Add("resources", "Lie.asset", R"({ "HeightField": { "size": [2, 9, 2], "resolution": 9999, "heights": [1, 1, 1, 1] } })");
    texts.Add("resources", "Start.scene", R"({ "objects": [
        { "name": "Hill", "components": [{ "HeightFieldCollider": { "heightField": "Hill.asset" } }] },
        { "name": "Lie", "components": [{ "HeightFieldCollider": { "heightField": "Lie.asset" } }] },
        { "name": "House", "components": [{ "BoxCollider": { "center": [-1, 0, 0], "size": [2, 6, 2] } }] } ] })");
    Resources::Open(Write("resources"));
    // Looks straight down from a height of 100 and gives the name and the height of what is hit
    // first, without its fraction.
    const auto what = [](float x) {
        RaycastHit hit;
        return Physics::Raycast({{x, 100, 0.5f}, Vector3::down}, hit)
                   ? hit.collider->GetName() + " " + std::to_string(static_cast<int>(hit.point.y))
                   : "";
    };
    SceneManager::LoadScene(0, LoadSceneMode::Additive);
    // Hill and Lie stand at the same place. Had Lie become solid, its top at 9 would be hit before
    // the 4 of Hill. No physics step runs between loading and looking.
    EXPECT_EQ(what(1), "Hill 4");
    // The box is centred at height 0 and 6 high, so its top is at 3.
    EXPECT_EQ(what(-1), "House 3");
}

TEST_F(ScenesOfBundlesTest, TheBuildsOwnScenesComeFirstThenTheBundleOpenedLast) {
    const auto add = [&](const std::string& bundle, const std::string& path) {
        // The object is named after its path, so Doors() tells which of the scenes with equal
        // names was loaded.
        texts.Add(bundle, path, R"({ "objects": [{ "name": ")" + path + R"(", "components": [{ "Door": {} }] }] })");
    };
    texts.Add("b", "b/Pond.scene", R"({ "settings": { "fog": true, "fogColor": "#FF0000", "ambientMode": "Flat" }, "objects": [] })");
    add("resources", "Start.scene"), add("a", "a/Start.scene"), add("b", "b/Field.scene"), add("c", "c/Field.scene");
    Resources::Open(Write("resources"));
    for (const char* bundle : {"a", "b", "c"}) Open(bundle);
    SceneManager::LoadScene(0, LoadSceneMode::Additive);
    for (const char* name : {"start", "field", "Assets/B/Field.scene"}) SceneManager::LoadScene(name, LoadSceneMode::Additive);
    // Index 0 and "start" both give the scene of the resources, though a has a Start as well.
    // "field" gives that of c, which was opened after b. Only the whole path reaches the one of b,
    // and its case does not matter.
    EXPECT_EQ(Doors(), "Start.scene Start.scene c/Field.scene b/Field.scene ");
    SceneManager::LoadScene("pond");
    SceneManager::LoadWaiting();
    const RenderSettings& settings = RenderSettings::Active();
    EXPECT_TRUE(settings.fog && settings.fogColor == Color::red && settings.ambientMode == Rendering::AmbientMode::Flat);
}

TEST_F(ContentTest, ResourcesAreFoundBelowTheirFolderWithoutEnding) {
    EXPECT_FALSE(Resources::Load("ui/Loading"));
    texts.Add("resources", "Resources/ui/Loading 2.1.asset", R"({ "Knight": { "strength": 5 } })");
    // Has the same ending path but lies outside Resources. Its strength would be 1, not 5, if it
    // were taken.
    texts.Add("resources", "other/ui/Loading 2.1.asset", R"({ "Knight": {} })");
    ASSERT_TRUE(Resources::Open(Write("resources")));
    // Does not close the resources, as the loads below show.
    AssetBundle::UnloadAllAssetBundles(true);
    const Ref<Knight> loading = Resources::Load<Knight>("UI/loading 2.1");
    ASSERT_TRUE(loading);
    EXPECT_EQ(loading->strength, 5);
    // The folder is part of the name, a dot in it starts no ending, and an asset of another type
    // counts as not found.
    EXPECT_FALSE(Resources::Load("Loading 2.1") || Resources::Load("ui/loading 2") || Resources::Load<Door>("ui/loading 2.1"));
    EXPECT_EQ(Resources::Bundle().LoadAsset("loading 2.1.asset")->name, "Loading 2.1") << "by any name";
}

TEST_F(ContentTest, ResourcesThatShareANameAreTold) {
    static std::string log;
    log.clear();
    const Delegate<void(const std::string&, const std::string&, LogType)> note = [](const std::string& text, const std::string&, LogType) {
        log += text + "\n";
    };
    texts.Add("resources", "Resources/ui/Panel.asset", R"({ "Knight": {} })");
    texts.Add("resources", "Resources/ui/Panel.prefab", "{}");
    ASSERT_TRUE(Resources::Open(Write("resources")));
    Debug::messageReceived += note;
    EXPECT_TRUE(Resources::Load<SceneObject>("ui/Panel"));
    EXPECT_EQ(log, "") << "the type tells which one";
    // Without a type the asset is taken before the prefab. The second call gives the same one but
    // adds no second line to the log.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Cast<Knight>(Resources::Load("ui/Panel")));
    Debug::messageReceived -= note;
    EXPECT_EQ(log, "[Resources]\"ui/Panel\" is assets/resources/ui/panel.asset, but assets/resources/ui/panel.prefab has that name, too: "
                   "load it with the type that you mean, or rename one\n");
}

} // namespace
