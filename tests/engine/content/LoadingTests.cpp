/*
 * Writes small bundles of JSON texts, opens them and checks which objects come to life, in what
 * order, and what ends them again. Loading is tried at once, in steps and on demand. Names
 * gathered in Knight::events, references that turn null and the list of living knights show the
 * outcome. AsyncTest runs its cases with and without threads, and its last case mixes loads and
 * unloads at random to compare their results with the plain data.
 */
#include "ContentTest.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"

#include <random>

using namespace Engine;

namespace {

Ref<Knight> Load(const Ref<AssetBundle>& bundle, std::string_view name) { return bundle->LoadAsset<Knight>(name); }

TEST_F(ContentTest, DataAssetsAreEnabledOnceAllAreFilledPartsFirst) {
    texts.Add("court", "a.asset", R"({ "Knight": { "liege": "./b.asset", "friends": [{ "Knight": { "name": "p", "liege": "@q" } },
        { "Knight": { "name": "q" } }] } })");
    texts.Add("court", "b.asset", R"({ "Knight": { "liege": "./a.asset" } })");
    const Ref<AssetBundle> bundle = Open("court");
    const Ref<Knight> a = Load(bundle, "a");
    // Each entry is a name followed by that of its liege. b comes first as a part of a, and
    // already sees the name of a, so names and references are filled before the first OnEnable.
    // Then q comes before p, which refers to it, and a is last.
    EXPECT_EQ(Knight::events, "+ba+q+pq+ab");
    EXPECT_EQ(a->liege->liege, a);
    EXPECT_EQ(Load(bundle, "b"), a->liege);
    Knight::events.clear();
    bundle->Unload(true);
    // Four knights with names of one letter give two characters each: a, b and the two inside a.
    // The ring of a and b does not keep them.
    EXPECT_EQ(Knight::events.size(), 8u);
    EXPECT_FALSE(a || bundle);
}

TEST_F(ContentTest, TemplatesOfTwoBundlesReferToEachOther) {
    texts.Add("north", "Inn.prefab", R"({ "components": [{ "Door": { "leadsTo": "barn.prefab" } }] })");
    texts.Add("south", "Barn.prefab", R"({ "components": [{ "Door": { "leadsTo": "inn.prefab", "owner": "bors.asset" } }] })");
    texts.Add("west", "Bors.asset", R"({ "Knight": {} })");
    // Static, so that the lambda below can reach it without a capture.
    static std::string warnings;
    warnings.clear();
    const Delegate<void(const std::string&, const std::string&, LogType)> note = [](const std::string& text, const std::string&, LogType) {
        warnings += text;
    };
    Debug::messageReceived += note;
    // north refers to south, which is opened after it, so the reference can only be resolved
    // later, when inn is loaded.
    const Ref<AssetBundle> north = Open("north"), south = Open("south");
    const Ref<SceneObject> inn = north->LoadAsset<SceneObject>("inn");
    ASSERT_TRUE(inn);
    EXPECT_EQ(inn->name, "Inn");
    EXPECT_FALSE(inn->IsActiveInHierarchy());
    const Ref<SceneObject> barn = inn->GetComponent<Door>()->leadsTo;
    ASSERT_TRUE(barn);
    EXPECT_EQ(barn->GetComponent<Door>()->leadsTo, inn);
    EXPECT_FALSE(barn->GetComponent<Door>()->owner) << "its bundle is not open";
    EXPECT_EQ(south->LoadAsset("barn"), barn.Get());
    Debug::messageReceived -= note;
    // The whole text is compared, so the warning comes once, although barn is reached through inn
    // and then asked for by name.
    EXPECT_EQ(warnings, "[AssetBundle]south: needs the bundle west, which is not open");

    // The copy belongs to no bundle: it outlives north and still refers to barn, while barn loses
    // its reference to the template inn. That is also why the test has to destroy the copy itself.
    const Ref<SceneObject> copy = Instantiate(inn);
    north->Unload(true);
    ASSERT_TRUE(copy && !inn);
    EXPECT_EQ(copy->GetComponent<Door>()->leadsTo, barn);
    EXPECT_FALSE(barn->GetComponent<Door>()->leadsTo);
    DestroyNow(copy.Get());
}

TEST_F(ContentTest, ComponentsOfOtherTemplatesAreNamedByTheirFile) {
    texts.Add("south", "barn/Gate.prefab", R"({ "components": [{ "Door": {} }] })");
    // Barn has no Door of its own but takes over the one of Gate. A reference to barn's Door thus
    // has to find a component that another file describes.
    texts.Add("south", "barn/Barn.prefab", R"({ "prefab": "./Gate.prefab" })");
    texts.Add("north", "Inn.prefab", R"({ "components": [{ "Door": { "next": "barn/barn.prefab" } }] })");
    const Ref<AssetBundle> north = Open("north"), south = Open("south");
    const Ref<SceneObject> inn = north->LoadAsset<SceneObject>("inn");
    // The test holds inn but nothing of barn, so only the reference to a component in it can keep
    // that template from being unloaded here.
    Resources::UnloadUnusedAssets();
    Resources::Sweep();
    ASSERT_TRUE(inn && inn->GetComponent<Door>()->next);
    EXPECT_EQ(inn->GetComponent<Door>()->next, south->LoadAsset<SceneObject>("barn")->GetComponent<Door>());

    texts.Add("west", "Hut.prefab", "{}");
    texts.Add("west", "Tent.prefab", R"({ "components": [{ "Door": { "next": "hut.prefab" } }] })");
    // Hut has no Door that next could refer to. This is found when the bundle is written, before
    // anyone opens it.
    EXPECT_THROW(Write("west"), std::runtime_error);
}

TEST_F(ContentTest, AssetsMadeByCodeAreSharedAndStay) {
    for (const char* name : {"a", "b"}) texts.Add(name, name + std::string(".asset"), R"({ "Sprite": { "texture": "builtin/red" } })");
    const Ref<AssetBundle> a = Open("a"), b = Open("b");
    const Ref<Texture2D> red = a->LoadAsset<Sprite>("a")->texture;
    ASSERT_TRUE(red);
    EXPECT_EQ(b->LoadAsset<Sprite>("b")->texture, red);
    // Closes both bundles, yet the texture stays, as it belongs to neither of them.
    AssetBundle::UnloadAllAssetBundles(true);
    EXPECT_EQ(red->GetRawTextureData().size(), 4 * 4 * 4u);
    // Byte 60 is the first of the last pixel: 4 * 4 pixels of 4 bytes make 64, and 15 * 4 = 60.
    EXPECT_EQ(static_cast<uint8_t>(red->GetRawTextureData()[60]), 255);
}

TEST_F(ContentTest, UnloadingDestroysObjectsOrLetsThemLiveByTheirReferences) {
    texts.Add("court", "a.asset", R"({ "Knight": { "liege": "./b.asset" } })");
    texts.Add("court", "b.asset", R"({ "Knight": {} })");
    Ref<AssetBundle> bundle = Open("court");
    Ref<Knight> a = Load(bundle, "a");

    // Destroys b although a still refers to it; the reference then counts as null.
    Resources::UnloadAsset(a->liege.Get());
    EXPECT_FALSE(a->liege);
    EXPECT_TRUE(Load(bundle, "b")) << "loaded afresh";

    bundle->Unload(false);
    EXPECT_FALSE(bundle);
    // With the bundle closed, only references hold its objects. The b that was loaded afresh has
    // none, since a did not get its liege back, so the sweep takes it and leaves a.
    Objects::Sweep();
    ASSERT_TRUE(a);
    EXPECT_TRUE(Resources::FindObjectsOfTypeAll(Knight::StaticType()) == std::vector<Object*>{a.Get()}) << "nobody held b";

    // Opening the same file again makes new objects and does not find the a that is still alive
    // from the first opening.
    bundle = AssetBundle::LoadFromFile(folder / "court");
    const Ref<AssetBundle> second = AssetBundle::LoadFromFile(folder / "court");
    const Ref<Knight> again = Load(bundle, "a");
    EXPECT_NE(again, a);
    EXPECT_NE(again, Load(second, "a")) << "each opening has its own";
    AssetBundle::UnloadAllAssetBundles(true);
    // The first a was let go by Unload(false) and belongs to no open bundle, so closing them with
    // true ends only the later ones.
    EXPECT_TRUE(a && !again);
}

TEST_F(ContentTest, UnusedAssetsFallUntilNothingMoreFalls) {
    texts.Add("court", "a.asset", R"({ "Knight": { "liege": "./b.asset" } })");
    texts.Add("court", "b.asset", R"({ "Knight": { "liege": "./c.asset" } })");
    texts.Add("court", "c.asset", R"({ "Knight": {} })");
    // Nothing refers to this one; its hideFlags make the difference to a, which falls.
    texts.Add("court", "kept.asset", R"({ "Knight": { "hideFlags": 32 } })");
    texts.Add("court", "ring1.asset", R"({ "Knight": { "liege": "./ring2.asset" } })");
    texts.Add("court", "ring2.asset", R"({ "Knight": { "liege": "./ring1.asset" } })");
    const Ref<AssetBundle> bundle = Open("court");
    Ref<Knight> b = Load(bundle, "b");
    for (const char* name : {"a", "kept", "ring1"}) Load(bundle, name);
    // Unloads, sweeps and then lists the names of the living knights in the order in which they
    // are found. Without the sweep the list could still hold what has just lost its last
    // reference.
    const auto left = [&] {
        EXPECT_TRUE(Resources::UnloadUnusedAssets()->isDone);
        Resources::Sweep();
        std::string names;
        for (const Object* knight : Resources::FindObjectsOfTypeAll(Knight::StaticType())) names += knight->name + " ";
        return names;
    };
    // a falls as nobody refers to it, b is held by the test and c by b. The rings hold each other
    // and stay. Parts stand before what refers to them, hence c before b and ring2 before ring1.
    EXPECT_EQ(left(), "c b kept ring2 ring1 ");
    b = nullptr;
    // Without b nothing holds c either, and one call has to take both.
    EXPECT_EQ(left(), "kept ring2 ring1 ");
}

// The parameter tells whether the loader uses threads. It is started here and stopped by the
// destructor of ContentTest, so each case has a loader of its own.
struct AsyncTest : ContentTest, testing::WithParamInterface<bool> {
    AsyncTest() { ContentLoader::Start(GetParam()); }
    // Ends only when the operation is done, so an operation that got lost would hang the test
    // here.
    static void StepUntil(const Ref<AsyncOperation>& operation) {
        while (!operation->isDone) ContentLoader::Step();
    }
};
INSTANTIATE_TEST_SUITE_P(, AsyncTest, testing::Bool(),
                         [](const auto& threads) { return threads.param ? "WithThreads" : "WithoutThreads"; });

TEST_P(AsyncTest, OperationsFinishInStepsAndResultsOnDemand) {
    texts.Add("court", "a.asset", R"({ "Knight": { "liege": "./b.asset" } })");
    texts.Add("court", "b.asset", R"({ "Knight": {} })");
    const Ref<AssetBundleCreateRequest> opening = AssetBundle::LoadFromFileAsync(Write("court"));
    EXPECT_FALSE(opening->isDone);
    StepUntil(opening);
    const Ref<AssetBundle> bundle = opening->GetAssetBundle();

    const Ref<AssetBundleRequest> request = bundle->LoadAssetAsync("a"), missing = bundle->LoadAssetAsync("nobody");
    // Asking for the asset finishes its loading at once, its liege included, without any step in
    // between.
    const Ref<Knight> a = Cast<Knight>(request->GetAsset().Get());
    ASSERT_TRUE(a && a->liege);
    EXPECT_FALSE(request->isDone) << "changes only in a step";
    StepUntil(request);
    StepUntil(missing);
    // A name that the bundle does not have ends as a finished operation with no asset.
    EXPECT_FALSE(missing->GetAsset());
    EXPECT_EQ(Load(bundle, "a"), a);
    EXPECT_EQ(request->progress, 1);

    // Three requests that the bundle's end will meet in different states: late has given its
    // asset, none was made while a lived but a is destroyed below, and cut is made after that and
    // not yet stepped.
    const Ref<AssetBundleRequest> late = bundle->LoadAssetAsync("b"), none = bundle->LoadAssetAsync("a");
    Resources::UnloadAsset(a.Get());
    const Ref<AssetBundleRequest> cut = bundle->LoadAssetAsync("a");
    EXPECT_TRUE(late->GetAsset());
    bundle->Unload(true);
    // A request whose bundle is gone still has to become done, or whoever waits for it would wait
    // forever.
    StepUntil(cut);
    EXPECT_FALSE(late->GetAsset() || none->GetAsset() || cut->GetAsset());
    EXPECT_FALSE(AssetBundle::LoadFromFileAsync(folder / "missing")->GetAssetBundle());
}

// Whatever happens meanwhile, each load ends as if it had been done at once.
TEST_P(AsyncTest, ManyOverlappingLoadsEndLikeSynchronousOnes) {
    constexpr int count = 300;
    // The fixed seed repeats the same choices in each run; with threads, their timing can still
    // differ.
    std::mt19937 random(7);
    const auto any = [&] { return static_cast<int>(random() % count); };
    const auto nameOf = [](int number) { return "k" + std::to_string(number); };
    std::vector<std::array<int, 2>> friends;
    for (int i = 0; i < count; ++i) {
        // Both friends may be the same knight, or the knight itself, so rings of any length come
        // about.
        friends.push_back({any(), any()});
        std::string fields = "\"strength\": " + std::to_string(i) + ", \"friends\": [";
        // The bracket at the end marks the first friend, so only the second gets a comma: 5 and 8
        // become "./k5.asset", "./k8.asset".
        for (int other : friends.back()) fields += (fields.back() == '[' ? "\"./" : ", \"./") + nameOf(other) + ".asset\"";
        // Odd and even numbers go into different bundles, so many references lead from one into
        // the other and both have to be open for a whole result.
        texts.Add(i % 2 ? "odd" : "even", nameOf(i) + ".asset", "{ \"Knight\": { " + fields + "] } }");
    }
    Write("odd"), Write("even");
    std::array<Ref<AssetBundle>, 2> bundles;
    // The even bundle comes first, so that number % 2 is the index of the bundle that has the
    // knight.
    const auto open = [&] { bundles = {AssetBundle::LoadFromFile(folder / "even"), AssetBundle::LoadFromFile(folder / "odd")}; };
    // Looks two levels deep: the knight, its friends, and whether the friends have been filled as
    // well. The ASSERTs leave only this lambda, not the test.
    const auto expectWhole = [&](const Knight* knight, int number) {
        ASSERT_TRUE(knight);
        EXPECT_EQ(knight->strength, number);
        for (int i : {0, 1}) {
            ASSERT_TRUE(knight->friends[i]);
            EXPECT_EQ(knight->friends[i]->strength, friends[number][i]);
            EXPECT_EQ(knight->friends[i]->friends.size(), 2u);
        }
    };
    open();
    std::vector<std::pair<Ref<AssetBundleRequest>, int>> requests;
    for (int i = 0; i < 2000; ++i) {
        const int number = any();
        const Ref<AssetBundle>& bundle = bundles[number % 2];
        // Twelve of sixteen rounds ask for another asset, so requests pile up while the others
        // step, load at once or demand a result.
        switch (random() % 16) {
        case 0: ContentLoader::Step(); break;
        case 1: expectWhole(Load(bundle, nameOf(number)).Get(), number); break;
        case 2:
            if (!requests.empty()) requests[random() % requests.size()].first->GetAsset();
            break;
        case 3:
            // Only one of eight goes on, so the bundles are closed in about one of 128 rounds,
            // some 16 times in 2000.
            if (random() % 8) break;
            AssetBundle::UnloadAllAssetBundles(random() % 2);
            // Requests of closed bundles must still end. Their results are not looked at, since it
            // depends on the moment whether there is one.
            for (const auto& [request, unused] : requests) StepUntil(request);
            requests.clear();
            Objects::Sweep();
            open();
            break;
        default:
            requests.emplace_back(bundle->LoadAssetAsync(nameOf(number)), number);
            // Three priorities make the requests overtake each other.
            requests.back().first->priority = static_cast<int>(random() % 3);
        }
    }
    // What is left was asked for after the last opening, so each request has to give a whole
    // knight.
    for (const auto& [request, number] : requests) {
        StepUntil(request);
        expectWhole(Cast<Knight>(request->GetAsset().Get()), number);
    }
}

} // namespace
