/*
 * Checks the asset pools against bundles built from files that the fixture writes: sharing by
 * name, counted uses, the delay before something unused leaves, and instances kept for the next
 * spawn. A use starts with Load or SpawnAsset, may pass to the caller through Take or to a widget
 * that shows the asset, and ends with Free or with the widget. Tests then let Seconds pass and
 * read OpenBundles, which comes down to 0 when nothing holds a bundle any longer. The pools are
 * singletons, so the fixture empties them at its end, and a test that loads from bundles has to
 * fetch them first. The last test mixes all this at random.
 */
#include "AssetsTest.h"
#include "assets/pools/FontPool.h"
#include "assets/pools/InstantiateQueue.h"
#include "assets/pools/PoolStrategy.h"
#include "assets/pools/PrefabPool.h"
#include "assets/pools/SceneObjectPool.h"
#include "assets/pools/ScriptablePool.h"
#include "assets/pools/SpritePool.h"
#include "assets/pools/TexturePool.h"
#include "engine/content/Resources.h"
#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/scene/Instantiate.h"

#include <random>

using namespace Kestrom;

namespace {

struct PoolTest : AssetsTest {
    // Each folder under assets becomes the bundle of that name. The tests ask for these files in
    // other spellings than the ones written here.
    PoolTest() {
        WritePicture("assets/icons/Bread.png", 1, {{255, 0, 0, 255}});
        WritePicture("assets/icons/Wine.jpg", 1, {{0, 0, 255, 255}});
        Write("assets/props/Lamp.prefab", R"({ "components": [{ "Transform": { "localPosition": [1, 2, 3] } }] })");
        Write("assets/effects/Spark.prefab", R"({ "components": [{ "PoolStrategy": { "instancePoolCount": 2 } }] })");
        Write("assets/data/plan.asset", R"({ "Plan": { "size": 3 } })");
    }
    // The pools outlive the fixture; what they still held would reach into the next test.
    ~PoolTest() override { Pools::Forget(); }

    // What the client root does between its old and its new life.
    void Restart() const {
        // The order matters: the pools let go before the manager that their bundles come from is
        // cleared, and only then does the new life begin.
        Pools::Forget();
        AssetManager::Clear();
        Enter();
    }
    void Download() {
        StartClient();
        for (const char* bundle : {"icons", "props", "effects", "data"}) Wait(AssetManager::UpdateBundle(bundle));
    }
    // A test frame lasts a twentieth of a second.
    static void Seconds(int count) { Frames(count * 20); }
};

// A data asset.
struct Plan : ScriptableObject {
    ENGINE_TYPE(Plan, ScriptableObject)
public:
    int size = 0;
};
// Ties the key "size" in plan.asset to the field, so a loaded plan has 3 where a new one has 0.
ENGINE_DESCRIBE(Plan) { type.Field("size", &Plan::size); }

TEST_F(PoolTest, AssetsAreSharedAndLeaveSomeTimeAfterTheirLastUse) {
    Download();
    SpritePool& pool = SpritePool::Instance();
    std::vector<Sprite*> sprites;
    // Case does not matter and the extension may be missing, so three spellings give one sprite.
    // They still count as three uses, and two Frees are not enough.
    for (const char* name : {"Bread", "bread.PNG", "BREAD.png"})
        pool.Load({"icons", name}, [&](Sprite* sprite) { sprites.push_back(sprite); });
    Until([&] { return sprites.size() == 3; });
    ASSERT_TRUE(sprites[0]);
    EXPECT_TRUE(sprites[0] == sprites[1] && sprites[1] == sprites[2]);
    for (int i = 0; i < 2; ++i) pool.Free(sprites[0]);
    Seconds(40);
    EXPECT_EQ(OpenBundles(), 1u);

    pool.Free(sprites[0]);
    // The delay runs on scaled time, so these 40 seconds count for nothing. Once time runs again
    // the bundle is open after 29 seconds and closed after 33, a delay of about 30.
    Time::timeScale = 0;
    Seconds(40);
    EXPECT_EQ(OpenBundles(), 1u) << "a pause lasts as long as it likes";
    Time::timeScale = 1;
    Seconds(29);
    EXPECT_EQ(OpenBundles(), 1u);
    Seconds(4);
    EXPECT_EQ(OpenBundles(), 0u);
    EXPECT_EQ(log, "");
}

TEST_F(PoolTest, WhatShowsASpriteKeepsIt) {
    Download();
    SpritePool& pool = SpritePool::Instance();
    const Ref<Sprite> bread = Wait(pool.Load({"icons", "bread"}))->Take<Sprite>();
    const Ref<UI::Image> image = SceneObject::Make("Image")->AddComponent<UI::Image>();
    // Setting the same sprite twice must count as one use. A second one would never be given back,
    // and the sprite would outlive the image.
    for (int i = 0; i < 2; ++i) pool.SetImageSprite(*image, bread.Get());
    pool.Free(bread.Get());
    Seconds(35);
    EXPECT_TRUE(bread);
    EXPECT_EQ(image->GetSprite(), bread.Get());
    // A sprite from elsewhere ends the image's use of bread, and setting bread again starts a new
    // one. The foreign sprite causes no message, as the empty log shows.
    pool.SetImageSprite(*image, New<Sprite>().Get());
    pool.SetImageSprite(*image, bread.Get());
    DestroyNow(image->sceneObject);
    Seconds(35);
    EXPECT_FALSE(bread);
    EXPECT_EQ(log, "");
}

// The first one, a copy of it, and one that gets the same from a script: whichever goes last.
template <class Widget, class Pool, class Asset> void ExpectKept(Pool& pool, void (Widget::*show)(Asset*)) {
    // Take passes the use on to the caller, who then owes a Free. The WeakRef watches the asset
    // without keeping it.
    const WeakRef<Asset> bread = AssetsTest::Wait(pool.Load({"icons", "bread"}))->template Take<Asset>().Get();
    std::vector<Ref<SceneObject>> widgets;
    for (int i = 0; i < 2; ++i) {
        // Uses the widget's own setter rather than a method of the pool, so the pool must learn of
        // the use by itself.
        widgets.push_back(SceneObject::Make("Widget"));
        (widgets.back()->AddComponent<Widget>()->*show)(bread.Get());
    }
    pool.Free(bread.Get());
    // The copy receives the asset by cloning, with no call of the setter here, and has to count as
    // a user too.
    widgets.push_back(Instantiate(widgets[0]));
    for (const Ref<SceneObject>& widget : widgets) {
        // 40 seconds outlast the delay of 30, so whatever is still there is kept by the remaining
        // widgets alone. The last of them to go is the copy.
        AssetsTest::Frames(40 * 20);
        EXPECT_TRUE(bread);
        DestroyNow(widget.Get());
    }
    AssetsTest::Frames(40 * 20);
    EXPECT_FALSE(bread);
}

TEST_F(PoolTest, AllWhoShowAPictureKeepIt) {
    Download();
    ExpectKept(SpritePool::Instance(), &UI::Image::SetSprite);
    ExpectKept(SpritePool::Instance(), &SpriteRenderer::SetSprite);
    ExpectKept(TexturePool::Instance(), &UI::RawImage::SetTexture);
}

TEST_F(PoolTest, FreeingAtOnceAndByMistake) {
    Download();
    SpritePool& pool = SpritePool::Instance();
    const Ref<Sprite> sprite = Wait(pool.Load({"icons", "bread"}))->Take<Sprite>();
    const Ref<Sprite> other = New<Sprite>();
    other->name = "other";
    pool.Free(nullptr);
    pool.Free(other.Get());
    pool.Free(sprite.Get());
    // One Load allows one Free, so this one takes the count to the -1 in the log. The sprite is
    // still within its delay, and the next Load must return the same object.
    pool.Free(sprite.Get());
    EXPECT_EQ(log, "Try to free a null Sprite.\nTry to free an instance other not allocated by this pool.\n"
                   "[SpriteCache] referenceCount is error icons: bread.png -1\n");
    EXPECT_EQ(Wait(pool.Load({"icons", "bread"}))->Take<Sprite>(), sprite);
    // With true the sprite does not wait its 30 seconds, and two are enough for the bundle to
    // close.
    pool.Free(sprite.Get(), true);
    Seconds(2);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(PoolTest, WhoeverFreesTwiceTakesNothingFromLaterUsers) {
    Download();
    SpritePool& pool = SpritePool::Instance();
    const Ref<Sprite> sprite = Wait(pool.Load({"icons", "bread"}))->Take<Sprite>();
    const Ref<UI::Image> image = SceneObject::Make("Image")->AddComponent<UI::Image>();
    pool.SetImageSprite(*image, sprite.Get());
    // The load and the image make two uses, and these two Frees already take both. The end of the
    // image would take a third, which must not come out of the use that later holds.
    for (int i = 0; i < 2; ++i) pool.Free(sprite.Get());
    DestroyNow(image->sceneObject);
    const Ref<PooledAsset> later = Wait(pool.Load({"icons", "bread"}));
    Seconds(35);
    EXPECT_TRUE(later->GetAsset<Sprite>());
}

TEST_F(PoolTest, WhatIsOfAnotherKindGivesItsBundleBack) {
    Download();
    bool isTold = false;
    // The asset is a Plan, so the answer has to be null; any other leaves isTold false and the
    // wait below unfinished.
    PrefabPool::Instance().Load({"data", "plan.prefab"}, [&](SceneObject* prefab) { isTold = !prefab; });
    Until([&] { return isTold; });
    EXPECT_EQ(Wait(FontPool::Instance().Load({"data", "plan"}))->GetError(), "The asset data: plan is not a Font.");
    EXPECT_EQ(log, "This asset: data: plan.prefab is not a SceneObject\nThe asset data: plan is not a Font.\n");
    // What was refused gets no delay: the bundle closes at once instead of after 30 seconds.
    Seconds(2);
    EXPECT_EQ(OpenBundles(), 0u);
    EXPECT_EQ(Wait(ScriptablePool::Instance().Load({"data", "plan"}))->GetAsset<Plan>()->size, 3);
}

TEST_F(PoolTest, AnAssetWithTwoNamesCountsOnce) {
    Download();
    ScriptablePool& pool = ScriptablePool::Instance();
    const Ref<Plan> plan = Wait(pool.Load({"data", "plan"}))->Take<Plan>();
    // For this pool "plan" and "plan.asset" are two names, and only the loaded object shows that
    // they mean the same. The second Load is logged but still counts as a use, so the plan
    // survives the first Free and leaves after the second.
    EXPECT_EQ(Wait(pool.Load({"data", "plan.asset"}))->Take<Plan>(), plan);
    EXPECT_EQ(log, "The scriptable object data: plan.asset has been loaded.\n");
    pool.Free(plan.Get());
    Seconds(32);
    EXPECT_TRUE(plan);
    pool.Free(plan.Get());
    Seconds(32);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(PoolTest, AWaitThatIsDroppedTakesNothing) {
    Download();
    ScriptablePool& pool = ScriptablePool::Instance();
    // This result is dropped before the load can finish, the next one after it has finished but
    // without a Take. In both cases the use ends with the PooledAsset, and no Free is owed.
    pool.Load({"data", "plan"});
    Wait(pool.Load({"data", "plan"}));
    Seconds(32);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(PoolTest, FewAreLoadedAtOnceFromThisDevice) {
    // One folder for each picture makes twelve bundles, so every first load has to open one of its
    // own.
    for (int i = 0; i < 12; ++i) WritePicture("assets/many" + std::to_string(i) + "/icon.png", 1, {{255, 0, 0, 255}});
    StartClient();
    for (int i = 0; i < 12; ++i) Wait(AssetManager::UpdateBundle("many" + std::to_string(i)));
    AssetManager::SetAssetBundleLoadMaxCount(100, 5);
    int loaded = 0;
    for (int i = 0; i < 12; ++i) SpritePool::Instance().Load({"many" + std::to_string(i), "icon"}, [&](Sprite*) { ++loaded; });
    Frames(3);
    // The division is one of integers: 4 + 2 makes six of the twelve bundles open, while the other
    // loads wait for a place.
    EXPECT_EQ(OpenBundles(), 4u + 12 / 5);
    Until([&] { return loaded == 12; });
    // Nothing was freed, so all twelve sprites are still in the pool. Their answers need no bundle
    // to be opened and arrive within one frame, beyond the limit that held before.
    for (int i = 0; i < 12; ++i) SpritePool::Instance().Load({"many" + std::to_string(i), "icon"}, [&](Sprite*) { ++loaded; });
    Frames(1);
    EXPECT_EQ(loaded, 24) << "those that are here need no place";
}

TEST_F(PoolTest, TexturesGoOneByOneUnlessSomethingShowsThem) {
    Download();
    TexturePool& pool = TexturePool::Instance();
    // Held to the end of the test, so the texture of bread has a user outside the texture pool.
    const Ref<PooledAsset> sprite = Wait(SpritePool::Instance().Load({"icons", "bread"}));
    for (const char* name : {"bread", "Wine.JPG"}) {
        const Ref<PooledAsset> load = Wait(pool.Load({"icons", name}));
        // GetAsset only looks; the use passes to the test with Take, which is what Free then gives
        // back.
        const WeakRef<Texture> texture = load->GetAsset<Texture>();
        ASSERT_TRUE(texture) << name;
        pool.Free(load->Take<Texture>().Get());
    }
    const auto textures = [] { return Resources::FindObjectsOfTypeAll(Texture::StaticType()).size(); };
    EXPECT_EQ(textures(), 2u);
    // Textures leave sooner than sprites, within 18 seconds. Wine goes by itself, although the
    // sprite comes from the same bundle, and bread stays because the sprite shows it.
    Seconds(18);
    Objects::Sweep();
    EXPECT_EQ(textures(), 1u);
    Sprite& bread = *sprite->GetAsset<Sprite>();
    const Ref<PooledAsset> again = Wait(pool.Load({"icons", "bread"}));
    // Even a forced Free must not take the texture from under the sprite. It leaves one frame
    // after the sprite drops it.
    pool.Free(again->Take<Texture>().Get(), true);
    Frames(2);
    EXPECT_TRUE(bread.texture);
    bread.texture = nullptr;
    Frames(1);
    EXPECT_EQ(textures(), 0u);
}

TEST_F(PoolTest, InstancesAreUsedAgain) {
    Download();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    const Ref<SceneObject> room = SceneObject::Make("Room");
    const Ref<SceneObject> lamp = Wait(pool.SpawnAsset({"props", "lamp"}))->GetInstance();
    ASSERT_TRUE(lamp);
    // Parent and scale are changed so that the next spawn has something to undo: the lamp must
    // come back with the prefab's position (1, 2, 3) and scale 1.
    lamp->transform->SetParent(room->transform);
    lamp->transform->SetLocalScale({5, 5, 5});
    pool.Free(lamp.Get());
    EXPECT_FALSE(lamp->IsActiveInHierarchy());

    const Ref<WaitSpawnSceneObject> again = Wait(pool.SpawnAsset({"props", "lamp"}));
    EXPECT_EQ(again->GetInstance(), lamp);
    // Asking a second time gives the same instance and must not spawn another.
    EXPECT_EQ(again->GetInstance(), lamp);
    EXPECT_TRUE(lamp->IsActiveInHierarchy());
    EXPECT_EQ(lamp->GetScene(), SceneManager::GetActiveScene());
    EXPECT_EQ(lamp->transform->GetLocalPosition(), (Vector3{1, 2, 3}));
    EXPECT_EQ(lamp->transform->GetLocalScale(), Vector3::one);

    // The template may be an object of the scene, even a pooled instance that is in use: it is
    // cloned, not handed out.
    const Ref<SceneObject> second = pool.Spawn(lamp.Get(), room->transform);
    EXPECT_NE(second, lamp);
    EXPECT_EQ(second->transform->GetParent(), room->transform);
    // Given a component, Spawn clones the whole object that it belongs to, hence the name of the
    // room.
    EXPECT_EQ(pool.Spawn(room->transform, nullptr)->sceneObject->name, "Room(Clone)");
    DestroyNow(room.Get());
}

TEST_F(PoolTest, TheTemplateLeavesAfterItsLastInstanceHoweverThatGoes) {
    Download();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    Ref<SceneObject> lamps[3];
    for (auto& lamp : lamps) lamp = Wait(pool.SpawnAsset({"props", "lamp"}))->GetInstance();
    // Three ways for an instance to end: destroyed without the pool being told, freed with true
    // and so not kept, and freed to lie idle. Each must give back its use of the template.
    DestroyNow(lamps[0].Get()); // with its scene, say
    pool.Free(lamps[1].Get(), true);
    pool.Free(lamps[2].Get());
    Seconds(29);
    EXPECT_TRUE(lamps[2]);
    Seconds(2);
    EXPECT_FALSE(lamps[2]);
    // The delays follow one another. The idle lamp leaves after about 30 seconds, and only then do
    // those of the template begin: its bundle is open at 31 seconds and closed at 64.
    EXPECT_EQ(OpenBundles(), 1u);
    Seconds(33);
    EXPECT_EQ(OpenBundles(), 0u);
    EXPECT_EQ(log, "");
}

TEST_F(PoolTest, IdleInstancesGoWithTheirTemplate) {
    Download();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    const Ref<SceneObject> lamp = Wait(pool.SpawnAsset({"props", "lamp"}))->GetInstance();
    pool.Free(lamp.Get());
    // This destroys the template behind the pool's back. The idle lamp has to follow it, and the
    // next spawn has to load the bundle anew.
    AssetBundle::UnloadAllAssetBundles(true);
    Seconds(2);
    EXPECT_FALSE(lamp);
    EXPECT_TRUE(Wait(pool.SpawnAsset({"props", "lamp"}))->GetInstance());
}

TEST_F(PoolTest, StrategiesOfTemplates) {
    Download();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    Ref<SceneObject> sparks[3];
    for (auto& spark : sparks) spark = Wait(pool.SpawnAsset({"effects", "spark"}))->GetInstance();
    for (auto& spark : sparks) pool.Free(spark.Get());
    Frames(1);
    EXPECT_TRUE(sparks[0] && sparks[1] && !sparks[2]) << "two may stay";
    // With a PoolStrategy the times are about 60 seconds instead of 30. The idle sparks are there
    // at 58 and gone at 61; the template then waits as long again, so its bundle is open at 119
    // and closed at 125.
    Seconds(58);
    EXPECT_TRUE(sparks[0]);
    Seconds(3);
    EXPECT_FALSE(sparks[0]);
    Seconds(58);
    EXPECT_EQ(OpenBundles(), 1u) << "the template stays as long";
    Seconds(6);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(PoolTest, MistakesWithInstances) {
    Download();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    const auto failed = Wait(pool.SpawnAsset({"nowhere", "lamp"}));
    EXPECT_EQ(failed->error, "Load asset bundle nowhere:lamp.prefab failed.");
    EXPECT_FALSE(failed->GetInstance());
    const Ref<SceneObject> lamp = Wait(pool.SpawnAsset({"props", "lamp"}))->GetInstance(), stranger = SceneObject::Make("Stranger");
    // Removes the message of the failed load, so the comparison below covers only the mistakes
    // that follow.
    log.clear();
    pool.Free(nullptr);
    pool.Free(stranger.Get());
    pool.Free(lamp.Get());
    // The lamp dies while it lies idle in the pool. The next spawn must notice this, log it and
    // make a new one instead of handing out a destroyed object.
    DestroyNow(lamp.Get());
    EXPECT_TRUE(Wait(pool.SpawnAsset({"props", "lamp"}))->GetInstance());
    EXPECT_EQ(log, "Try to free a null SceneObject.\nTry to free an instance Stranger not allocated by this pool.\n"
                   "The instance of prefab 'Lamp'in the pool has been destroy.\n");
    // Free complains about an object that is not its own, but destroys it all the same.
    Frames(1);
    EXPECT_FALSE(stranger);
}

TEST_F(PoolTest, AnInstanceWithoutTheWantedComponentIsTold) {
    const Ref<SceneObject> model = New<SceneObject>("Model");
    Shelf* shelf = model->AddComponent<Shelf>();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    const Ref<Shelf> first = pool.Spawn(shelf, nullptr);
    ASSERT_TRUE(first);
    EXPECT_NE(first.Get(), shelf);
    const Ref<SceneObject> instance = first->sceneObject;
    // Only the component goes; its object returns to the pool. The next Spawn reuses that object,
    // finds no Shelf on it and has to answer null with a message.
    DestroyNow(first.Get());
    pool.Free(instance.Get());
    EXPECT_FALSE(pool.Spawn(shelf, nullptr));
    EXPECT_EQ(log, "Can not load prefab with componet: Shelf\n");
}

TEST_F(PoolTest, QueuesMakeTheMostUrgentFirst) {
    const Ref<SceneObject> model = New<SceneObject>("Model");
    const Ref<InstantiateQueue> queue = New<InstantiateQueue>();
    std::string made;
    const auto ask = [&](char name, int priority) {
        queue->Instantiate(model.Get(), priority, [&made, name](SceneObject* instance) {
            made += name;
            DestroyNow(instance);
        });
    };
    ask('0', 0);
    EXPECT_EQ(made, "0") << "there is room in this frame";
    ask('1', 1), ask('5', 5), ask('3', 3);
    Frames(1);
    EXPECT_EQ(made, "0") << "which used up that of the next step";
    // One instance is made in a frame. The three that wait come out by priority, 5 before 3 before
    // 1, and not in the order of asking.
    Frames(3);
    EXPECT_EQ(made, "0531");
    ask('-', 9);
    for (char name : {'a', 'b', 'c', 'd'}) ask(name, 1);
    Frames(1);
    queue->instantiateCountPerFrame = 3;
    Frames(2);
    // The order a, d, c, b is that of a binary heap: once a is taken, the last entry, d, moves to
    // the root and stays, as its equals do not pass it; then c does the same. Callers must not
    // count on equal priorities being served in the order of asking.
    EXPECT_EQ(made, "0531-adcb") << "equal ones in their own order";
}

TEST(PriorityQueueTest, TheTopIsSeenWithoutTakingIt) {
    PriorityQueue<int> queue;
    for (int number : {2, 3, 1}) queue.Push(number);
    EXPECT_EQ(queue.Top(), 3);
    EXPECT_EQ(queue.Pop(), 3);
    EXPECT_EQ(queue.Top(), 2);
    queue.Clear();
    // An empty queue throws from Top as from Pop, so a caller has to know that something is in it.
    EXPECT_THROW(queue.Top(), std::logic_error);
    EXPECT_THROW(queue.Pop(), std::logic_error);
}

TEST_F(PoolTest, ADroppedSpawnLeavesNoStrayObject) {
    Download();
    const Ref<InstantiateQueue> queue = New<InstantiateQueue>();
    SceneObjectPool& pool = SceneObjectPool::Instance();
    const Ref<SceneObject> lamp = Wait(pool.SpawnAsset({"props", "lamp"}, queue.Get(), 1))->GetInstance();
    ASSERT_TRUE(lamp);
    Ref<WaitSpawnSceneObject> dropped = pool.SpawnAsset({"props", "lamp"}, queue.Get(), 1);
    queue->Instantiate(lamp.Get(), 0, [](SceneObject* other) { DestroyNow(other); }); // takes this frame's place
    // The prefab is there but the queue has no place left in this frame, so the spawn is dropped
    // while its instance is still to be made.
    EXPECT_TRUE(dropped->KeepWaiting());
    dropped = nullptr;
    Frames(2);
    // Only the first lamp is active. The instance made for the dropped spawn went to the pool, and
    // shows up only when inactive objects are counted too.
    EXPECT_EQ(FindObjectsOfType<PrefabReferenceHolder>().size(), 1u);
    EXPECT_EQ(FindObjectsOfType<PrefabReferenceHolder>(true).size(), 2u) << "it waits for its next use";
}

TEST_F(PoolTest, EverythingLoadsAgainAfterAClientRestart) {
    Download();
    for (int life = 0; life < 3; ++life) {
        int answers = 0;
        // Only answers with an object count, so a load that fails after a restart cannot bring the
        // sum to 3.
        SpritePool::Instance().Load({"icons", "bread"}, [&](Sprite* sprite) { answers += sprite != nullptr; });
        TexturePool::Instance().Load(
            {"icons", "bread"}, [&](Texture* texture) { answers += texture != nullptr; }, true);
        SceneObjectPool::Instance().SpawnAsset({"props", "lamp"}, [&](SceneObject* lamp) { answers += lamp != nullptr; });
        Until([&] { return answers == 3; });
        // Two requests are still open when the client restarts, one that is polled and one with a
        // callback. Both must end, with an error and with null, or their callers would wait
        // forever.
        const Ref<PooledAsset> hung = PrefabPool::Instance().Load({"effects", "spark"});
        bool isAnswered = false;
        PrefabPool::Instance().Load({"effects", "spark"}, [&](SceneObject* prefab) { isAnswered = !prefab; });
        Restart();
        EXPECT_FALSE(hung->KeepWaiting());
        EXPECT_NE(hung->GetError(), "");
        EXPECT_TRUE(isAnswered);
        EXPECT_EQ(OpenBundles(), 0u);
    }
}

// Whatever happens in whatever order: who frees what he got leaves nothing behind.
TEST_F(PoolTest, AHundredThousandRandomCallsLeaveNothingOpen) {
    Download();
    // The fixed seed gives the same numbers in each run.
    std::mt19937 random(1);
    std::vector<Ref<Texture>> textures;
    std::vector<Ref<SceneObject>> prefabs, instances;
    std::vector<Ref<PooledAsset>> uses;
    int asked = 0, answered = 0;
    // Counts each answer, failed ones too, but keeps only real objects. The callbacks write to
    // locals of this test, so it must not end before all have been answered.
    const auto keep = [&](auto& list) {
        return [&](auto* asset) {
            ++answered;
            if (asset) list.push_back(asset);
        };
    };
    // Swaps a random entry with the last one, which makes removal cheap as the order does not
    // matter. For an empty list it gives a null pointer of the same type.
    const auto take = [&](auto& list) {
        if (list.empty()) return decltype(list.back().Get())();
        std::swap(list[random() % list.size()], list.back());
        auto* taken = list.back().Get();
        list.pop_back();
        return taken;
    };
    // Missing files and bundles are asked for all the time here, and each would log a message. The
    // flag is static and has to be set again at the end for tests that compare the log.
    Debug::logEnabled = false;
    const char* icons[] = {"bread", "BREAD.PNG", "wine.jpg", "missing"};
    for (int call = 0; call < 100000; ++call) {
        switch (random() % 10) {
        case 0: ++asked, TexturePool::Instance().Load({"icons", icons[random() % 4]}, keep(textures), random() % 2); break;
        case 1: ++asked, PrefabPool::Instance().Load({random() % 2 ? "props" : "nowhere", "lamp"}, keep(prefabs), random() % 2); break;
        // These uses are never taken. They end when case 6 erases the PooledAsset, perhaps before
        // its load is done.
        case 2: uses.push_back(ScriptablePool::Instance().Load({"data", random() % 2 ? "plan" : "plan.asset"})); break;
        case 3: ++asked, SceneObjectPool::Instance().SpawnAsset({"effects", "spark"}, keep(instances)); break;
        case 4:
            if (auto* texture = take(textures)) TexturePool::Instance().Free(texture, random() % 20 == 0);
            break;
        case 5:
            if (auto* prefab = take(prefabs)) PrefabPool::Instance().Free(prefab, random() % 20 == 0);
            break;
        case 6:
            if (!uses.empty()) uses.erase(uses.begin() + random() % uses.size());
            break;
        case 7:
            // Three of four instances return to the pool; the others are destroyed without it
            // being told.
            if (auto* instance = take(instances)) random() % 4 ? SceneObjectPool::Instance().Free(instance) : Destroy(instance);
            break;
        case 8:
            // One call in ten gets here and one in 2000 of those restarts, about five times in the
            // run. The lists are emptied because the new pools know nothing of the old uses;
            // instances and waits are kept and have to survive the restart.
            if (random() % 2000 == 0) Restart(), textures.clear(), prefabs.clear();
            break;
        case 9:
            // About 5000 frames in all, or 250 seconds, so the delays of 30 and 60 seconds run out
            // during the calls as well.
            if (random() % 2) Frames(1);
            break;
        }
    }
    // Requests that a restart cut off are answered too, with null, so the two counts do meet.
    Until([&] { return answered == asked; });
    while (auto* texture = take(textures)) TexturePool::Instance().Free(texture);
    while (auto* prefab = take(prefabs)) PrefabPool::Instance().Free(prefab);
    // Asks the list itself, as take may return null for an instance already destroyed while others
    // are still waiting to be freed.
    while (!instances.empty())
        if (auto* instance = take(instances)) SceneObjectPool::Instance().Free(instance);
    uses.clear();
    // Longer than the slowest case: 60 seconds for an idle spark and 60 more for its template.
    Seconds(130);
    Debug::logEnabled = true;
    EXPECT_EQ(OpenBundles(), 0u);
}

} // namespace
