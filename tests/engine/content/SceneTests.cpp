#include "ContentTest.h"
#include "builder/BundleWriter.h"
#include "builder/RecordWriter.h"
#include "engine/content/SceneAsset.h"

#include <fstream>

using namespace Engine;

namespace {

struct ScenesOfBundlesTest : ContentTest {
    std::string log;

    ScenesOfBundlesTest() {
        ContentLoader::Start();
        texts.Add("court", "Bors.asset", R"({ "Knight": {} })");
    }
    ~ScenesOfBundlesTest() override {
        for (Object* object : Resources::FindObjectsOfTypeAll(SceneObject::StaticType())) Objects::End(*object);
    }

    // A scene with one object, a door that belongs to Sir Bors, whose bundle is "court".
    void Write(const std::string& bundle, const std::string& scene, uint32_t number) {
        const Ref<Knight> standIn = New<Knight>();
        const Ref<SceneObject> gate = New<SceneObject>(bundle + "Gate");
        gate->AddComponent<Door>()->owner = standIn;
        const Ref<SceneAsset> asset = New<SceneAsset>();
        asset->name = scene;
        asset->objects = {gate};
        const Builder::ObjectNotes notes{{{standIn.Get(), {"assets/bors.asset", "Bors", &Knight::StaticType()}}}, {}};
        std::string path = "assets/scenes/" + scene + ".scene";
        std::ranges::transform(path, path.begin(), BundleFormat::ToLower);
        Builder::BundleWriter writer(bundle);
        writer.Add({path, number, {Builder::RecordWriter::Write(*asset, notes)}});
        std::ofstream(folder + bundle, std::ios::binary) << writer.Finish([&](auto&) { return "court"; });
    }
};

TEST_F(ScenesOfBundlesTest, ScenesOutliveTheirBundleAndAreMadeAnewEachTime) {
    Open("court");
    Write("field", "Field_Main", 1);
    const Ref<AssetBundle> field = AssetBundle::LoadFromFile(folder + "field");
    EXPECT_FALSE(field->LoadAsset("field_main")) << "no asset";
    EXPECT_TRUE(field->GetAllAssetNames().empty());
    for (int i : {1, 2}) {
        const Ref<AsyncOperation> loading = SceneManager::LoadSceneAsync("field_main", LoadSceneMode::Additive);
        while (!loading->isDone) ContentLoader::Step(), SceneManager::LoadWaiting();
        EXPECT_EQ(FindObjectsOfType<Door>().size(), size_t(i));
    }
    EXPECT_TRUE(SceneManager::GetSceneByName("Field_Main").IsValid());
    field->Unload(true);
    Objects::Sweep();
    for (const Door* door : FindObjectsOfType<Door>()) EXPECT_EQ(door->owner->name, "Bors");

    SceneManager::LoadScene("field_main", LoadSceneMode::Additive);
    EXPECT_EQ(FindObjectsOfType<Door>().size(), 2u) << "its bundle is closed";
}

TEST_F(ScenesOfBundlesTest, TheBuildsOwnScenesComeFirstThenTheBundleOpenedLast) {
    Open("court");
    Write("resources", "Start", 2);
    Write("a", "Start", 1), Write("b", "Field", 1), Write("c", "Field", 1);
    Resources::Open(folder + "resources");
    for (const char* bundle : {"a", "b", "c"}) AssetBundle::LoadFromFile(folder + bundle);
    SceneManager::LoadScene(1, LoadSceneMode::Additive);
    SceneManager::LoadScene(0, LoadSceneMode::Additive);
    SceneManager::LoadScene("assets/scenes/Field.scene", LoadSceneMode::Additive);
    std::string names;
    for (const Door* door : FindObjectsOfType<Door>()) names += door->GetName() + " ";
    EXPECT_EQ(names, "resourcesGate cGate ");
}

TEST_F(ContentTest, ResourcesAreFoundBelowTheirFolderWithoutEnding) {
    EXPECT_FALSE(Resources::Load("ui/Loading"));
    texts.Add("resources", "Resources/ui/Loading 2.1.asset", R"({ "Knight": { "strength": 5 } })");
    texts.Add("resources", "other/ui/Loading 2.1.asset", R"({ "Knight": {} })");
    ASSERT_TRUE(Resources::Open(Write("resources")));
    AssetBundle::UnloadAllAssetBundles(true);
    const Ref<Knight> loading = Resources::Load<Knight>("UI/loading 2.1");
    ASSERT_TRUE(loading);
    EXPECT_EQ(loading->strength, 5);
    EXPECT_FALSE(Resources::Load("Loading 2.1") || Resources::Load("ui/loading 2") || Resources::Load<Door>("ui/loading 2.1"));
    EXPECT_EQ(Resources::Bundle().LoadAsset("loading 2.1.asset")->name, "Loading 2.1") << "by any name";
}

} // namespace
