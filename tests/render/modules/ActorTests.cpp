/*
 * Checks that far figures are drawn with a reduced mesh, and that this mesh is asked for, shared
 * and given back properly, alongside the culling of effects. Shelf takes the loader's place and
 * holds each request until the test calls Bring, so a test has to let frames pass with After
 * before there is anything to answer. What is drawn is read from the choices an actor makes for
 * the main camera, not from its mesh filter. Shelf counts what it brought and what came back, and
 * the fixture's destructor demands that the two agree.
 */
#include "assets/loaders/Loaders.h"
#include "builder/TextBundles.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "render/modules/Actors.h"
#include "render/modules/Effects.h"
#include "render/modules/ModuleTest.h"
#include "support/TemporaryFolder.h"

namespace SrpEngine::Modules {

// Brings what the test hands it, when the test says so.
class Shelf final : public IAssetLoader {
    ENGINE_TYPE(Shelf, IAssetLoader)

public:
    std::vector<int> asked;
    int brought = 0, released = 0;
    std::function<void()> whenCalled = [] {}; // once

    // The list is emptied before the first answer, so a request made during an answer waits for
    // the next Bring. An object that nobody takes any more is released on the spot, which keeps
    // both counts comparable.
    void Bring(Engine::Object* object) {
        for (const int session : std::exchange(asked, {})) {
            ++brought;
            if (!Answer(session, object)) ReleaseObject(object);
        }
    }
    void ReleaseObject(Engine::Object*) override {
        ++released;
        // The hook is taken out before it runs, so it cannot run twice even if it leads back here.
        std::exchange(whenCalled, [] {})();
    }

private:
    int Load(const Wanted&, Complete complete) override {
        // Listed before the hook runs: a hook that ends the actor thus meets a request that is
        // already on its way, though its caller has not yet received the number.
        const int session = asked.emplace_back(Await(std::move(complete)));
        std::exchange(whenCalled, [] {})();
        return session;
    }
};
ENGINE_DESCRIBE(Shelf) {}

// Figures that are reduced from 20 units on.
struct ActorTest : ModuleTest {
    const Ref<Shelf> shelf = New<Shelf>();
    const Ref<Mesh> reduced = New<Mesh>();

    ActorTest() {
        // At 90 degrees half the height of the view equals the distance, which makes the screen
        // sizes below plain divisions.
        camera.fieldOfView = 90;
        Loaders::Instance().SetABLoader(shelf.Get());
    }
    ~ActorTest() override {
        // The scenes go first, so that the actors give their meshes back while the loader is still
        // there; only then can the counts be compared.
        SceneManager::UnloadAll();
        Loaders::Instance().Dispose();
        EXPECT_EQ(shelf->brought, shelf->released);
    }

    static SRPActor& Make(float z, uint32_t key, const std::string& bundle = "role") {
        SceneObject& figure = MakeThing(PrimitiveType::Cube, {0, 0, z});
        // Both objects are off while they are put together, so the actor first wakes at the last
        // SetActive, with its list complete.
        figure.SetActive(false);
        const Ref<SceneObject> root = SceneObject::Make("Figure");
        root->SetActive(false);
        root->transform->SetPosition({0, 0, z});
        figure.transform->SetParent(root->transform);
        figure.SetActive(true);
        SRPActor& actor = *root->AddComponent<SRPActor>();
        SRPActor::LODItem& item = actor.lodItems.emplace_back();
        item.renderer = figure.GetComponent<Renderer>();
        item.meshFilter = figure.GetComponent<MeshFilter>();
        // Half a cube over its distance: at 15 units it is 0.033 and stays whole, at 25 it is 0.02
        // and falls below this limit of 0.025.
        item.screenSize = 0.5f / 20;
        item.lodBundleName = bundle, item.lodAssetName = "Hero.glb", item.lodSubAssetName = "Body_LOD1", item.key = key;
        root->SetActive(true);
        return actor;
    }
    static const Mesh* GetDrawnMesh(const SRPActor& actor) { // by the main camera
        const SRPActor::LODItem& item = actor.lodItems[0];
        ViewChoices choices;
        actor.Choose(choices);
        // There is a choice only where the camera should draw something other than usual; without
        // one the filter's own mesh is drawn.
        const ViewChoice* choice = choices.Find(*item.renderer);
        return choice ? choice->mesh.Get() : item.meshFilter->GetSharedMesh();
    }
    bool IsReduced(const SRPActor& actor) const { return GetDrawnMesh(actor) == reduced.Get(); }
};

TEST_F(ActorTest, FarOnesShareAReducedMesh) {
    // All three have the same key, so the two far ones must get by with one request.
    SRPActor &near = Make(15, 1), &far = Make(25, 1), &other = Make(25, 1);
    Mesh* own = far.lodItems[0].meshFilter->GetSharedMesh();
    After(5);
    EXPECT_EQ(shelf->asked.size(), 1u);
    EXPECT_FALSE(IsReduced(far));
    shelf->Bring(reduced.Get());
    After(2);
    EXPECT_EQ((std::array{IsReduced(near), IsReduced(far), IsReduced(other)}), (std::array{false, true, true}));
    near.SetForceUseLowMesh(true);
    After(1);
    EXPECT_TRUE(IsReduced(near));
    // Taking the force back works at once, without a frame in between; the same holds for the high
    // mesh below.
    near.SetForceUseLowMesh(false);
    EXPECT_FALSE(IsReduced(near));
    far.SetForceUseHighMesh(true);
    EXPECT_EQ(GetDrawnMesh(far), own);
    far.SetForceUseHighMesh(false);
    EXPECT_TRUE(IsReduced(far));
    // Leaves the far figure only 9 units away, well inside the limit of 20.
    camera.transform->SetPosition({0, 0, 16});
    After(1);
    EXPECT_FALSE(IsReduced(far)) << "at once after a jump";
    After(5);
    EXPECT_FALSE(IsReduced(far));

    // The users leave one by one. The mesh may go back only when the last of them, other, is gone
    // and a frame has passed.
    near.SetEnable(false);
    DestroyNow(far.sceneObject);
    EXPECT_EQ(shelf->released, 0);
    DestroyNow(other.sceneObject);
    After(1);
    EXPECT_EQ(shelf->released, 1);
}

TEST_F(ActorTest, AMeshThatGoesWithItsBundleIsNotMissed) {
    const SRPActor& actor = Make(25, 1);
    Mesh* own = actor.lodItems[0].meshFilter->GetSharedMesh();
    After(5);
    const Ref<Mesh> gone = New<Mesh>();
    shelf->Bring(gone.Get());
    After(1);
    EXPECT_EQ(GetDrawnMesh(actor), gone.Get());
    // The mesh ends while the actor draws it. The actor must fall back to its own mesh and ask
    // anew, or the next Bring would have nobody to answer.
    DestroyNow(gone.Get());
    After(1);
    EXPECT_EQ(GetDrawnMesh(actor), own);
    After(1);
    shelf->Bring(reduced.Get());
    After(1);
    EXPECT_TRUE(IsReduced(actor));
    shelf->released = 1; // the first one needs no way back
}

// The reduced mesh is empty here.
TEST_F(ActorTest, OnlyTheMainCameraDrawsReducedMeshes) {
    MakeSun({0, 0, 1});
    SRPActor& actor = Make(25, 1);
    // Taken before the reduced mesh arrives; as that one is empty, any picture in which it is used
    // differs from this.
    const auto whole = Draw(5);
    shelf->Bring(reduced.Get());
    EXPECT_NE(Draw(), whole);
    // The copy stands in the same place and fills the gap with its whole mesh, so the pictures
    // agree again.
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(actor.sceneObject));
    EXPECT_EQ(Draw(), whole) << "a copy is whole until it was looked at";
    DestroyNow(copy.Get());
    // GetMesh gives the filter a mesh of its own, and the reduced one no longer belongs to what
    // the figure wears.
    actor.lodItems[0].meshFilter->GetMesh();
    EXPECT_EQ(Draw(), whole) << "it wears something else now";

    const SRPActor& other = Make(25, 1);
    // No Bring follows: the mesh already held under key 1 serves this figure too, and must stay
    // when the first one goes.
    After(5);
    DestroyNow(actor.sceneObject);
    EXPECT_TRUE(IsReduced(other));
    // Looks from the same place with the same angle, so its picture equals the whole one only if
    // the main camera's choice is not applied to it.
    Camera& second = MakeCameraFor("", 0, {}, {0, 0, 1});
    second.fieldOfView = camera.fieldOfView;
    second.clearFlags = CameraClearFlags::Skybox;
    EXPECT_EQ(Draw(), whole);
}

TEST_F(ActorTest, AuthorsListWhatCanBeSaved) {
    const TemporaryFolder folder;
    Builder::TextBundles texts;
    texts.Add("role", "Hero.prefab", R"({
        "components": [
            { "SRPActor": { "lodItems": [{
                "renderer": "@Hero/Body", "meshFilter": "@Hero/Body", "screenSize": 0.03, "key": 7,
                "lodBundleName": "role", "lodAssetName": "Hero.glb", "lodSubAssetName": "Body_LOD1" }] } },
            { "SRPEffect": {
                "assetMask": ["Default", "SoftParticle"], "cullingFlag": ["Distance"], "cullingDistance": 15, "prefabName": "Hero",
                "cullingRendererList": [{ "renderer": "@Hero/Body", "size": 2 }] } }],
        "children": [{ "name": "Body", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": {} }] }] })");
    texts.Write("role", folder / "role");
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "role");
    const Ref<SceneObject> hero = Instantiate(bundle->LoadAsset<SceneObject>("Hero.prefab"));
    asset->modulesSetting->effect.useDistanceCulling = true;
    // At 14 the body measures 0.5 / 14 = 0.036, above its screenSize of 0.03, and is nearer than
    // the culling distance of 15.
    hero->transform->SetPosition({0, 0, 14});
    After(5);
    const auto* body = hero->GetComponentInChildren<MeshFilter>();
    EXPECT_TRUE(shelf->asked.empty()) << "it is as large as its rigid parts";
    EXPECT_TRUE(body->GetComponent<Renderer>()->IsVisible());
    // At 18 both limits are passed: 0.5 / 18 = 0.028 is below 0.03, so a mesh is asked for, and 18
    // is beyond 15, so the body is hidden.
    hero->transform->SetPosition({0, 0, 18});
    After(5);
    EXPECT_FALSE(body->GetComponent<Renderer>()->IsVisible());
    shelf->Bring(reduced.Get());
    EXPECT_TRUE(IsReduced(*hero->GetComponent<SRPActor>()));
    // The figure goes before its bundle, as Unload(true) takes the loaded assets along.
    DestroyNow(hero.Get());
    bundle->Unload(true);
}

TEST_F(ActorTest, SettingsDecideForAll) {
    ActorSetting& setting = asset->modulesSetting->actorSetting;
    setting.flag = ActorSetting::ActorLodFlag::Low;
    // At 5 units both would be whole by their size; only the Low setting reduces them, and the
    // force on a single actor outweighs it.
    SRPActor &actor = Make(5, 1), &forced = Make(5, 1);
    forced.SetForceUseHighMesh(true);
    After(2);
    shelf->Bring(reduced.Get());
    After(1);
    EXPECT_TRUE(IsReduced(actor));
    EXPECT_FALSE(IsReduced(forced));
    // Switching the feature off has to return the mesh although its actors live on.
    setting.useActorLod = false;
    asset->modulesSetting->MarkDirty();
    After(2);
    EXPECT_FALSE(IsReduced(actor));
    EXPECT_EQ(shelf->released, 1);
}

TEST_F(ActorTest, TheBudgetLimitsHowManyMeshesMayComeAtOnce) {
    asset->modulesSetting->actorSetting.budgetPerFrame = 14; // 7 for each figure
    // Different keys, so nothing is shared and each figure needs a request of its own.
    for (uint32_t key = 1; key <= 6; ++key) Make(25, key);
    size_t former = 0;
    for (int frame = 0; frame < 20; ++frame) {
        After(1);
        // 14 / 7 allows two new requests in a frame. Nothing is answered here, so the list only
        // grows and its growth is the number of new ones.
        EXPECT_LE(shelf->asked.size(), former + 2);
        former = shelf->asked.size();
    }
    EXPECT_EQ(former, 6u);
}

TEST_F(ActorTest, AFailureIsFollowedByANewTry) {
    SRPActor& actor = Make(25, 1);
    After(5);
    shelf->Bring(nullptr);
    shelf->released = 1; // nothing came that could go back
    // Each frame now counts as a whole second: after 25 of them there is no new try yet, within
    // the next 10 there is one.
    Time::captureFramerate = 1;
    After(25);
    EXPECT_TRUE(shelf->asked.empty());
    After(10);
    shelf->Bring(reduced.Get());
    After(1);
    EXPECT_TRUE(IsReduced(actor));
    // Two figures that cannot be served, one without a bundle name and one without a mesh filter;
    // neither may lead to a request.
    Make(25, 2, "");
    Make(25, 3).lodItems[0].meshFilter = nullptr;
    After(5);
    EXPECT_TRUE(shelf->asked.empty());
    // Sorted, as the order of the complaints does not matter. Their number does: frame after frame
    // passes, yet there are only two.
    std::ranges::sort(complaints);
    EXPECT_EQ(std::exchange(complaints, {}),
              (std::vector<std::string>{"SRPActor UpdateMesh异常 Cube", "[SrpActor] lod asset missing! Cube parent:Figure"}));
}

// While a reduced mesh is on its way, or already as scripts are asked for it: the figure goes, the scene, the loader, the engine.
TEST_F(ActorTest, WhatComesTooLateGoesBack) {
    const std::function<void(SRPActor&)> ends[] = {
        [](SRPActor& actor) { DestroyNow(actor.sceneObject); },
        [](SRPActor& actor) { actor.SetEnable(false); },
        [](SRPActor&) { SceneManager::UnloadAll(); },
        [](SRPActor&) { Loaders::Instance().SetABLoader(nullptr); },
        [](SRPActor&) {
            // The engine stops first, so the actors end while it is down; it starts again for the
            // next round.
            SRPEngine::DisposeEngine();
            SceneManager::UnloadAll();
            SRPEngine::StartUpEngine();
        },
    };
    for (const auto& end : ends) {
        for (const bool isAtOnce : {false, true}) {
            // Set in each round, because one of the ends takes the loader away.
            Loaders::Instance().SetABLoader(shelf.Get());
            SRPActor& actor = Make(25, 1);
            // The end comes either from within Load, before the actor has its session number, or
            // after some frames of waiting.
            if (isAtOnce) shelf->whenCalled = [&] { end(actor); };
            After(5);
            EXPECT_EQ(shelf->asked.size(), 1u);
            if (!isAtOnce) end(actor);
            // Nobody waits for the mesh any longer, so it has to come straight back, whichever way
            // the actor ended.
            shelf->Bring(reduced.Get());
            EXPECT_EQ(shelf->brought, shelf->released);
            SceneManager::UnloadAll();
            // The camera went with the scenes, so the next round needs a new one with the same
            // angle.
            MakeCameraFor("MainCamera", 0, {}, {0, 0, 1}).fieldOfView = 90;
        }
    }
}

// 200 effects and 100 figures, which the camera leaves behind.
TEST_F(ActorTest, ACrowdSavesMoreAndMoreAndIsTheSameAgainLater) {
    UseScreen(320, 240);
    EffectSetting& setting = asset->modulesSetting->effect;
    setting.useCulling = setting.useDistanceCulling = true;
    setting.cullings = {{AssetMaskFlag::Default, 20, 0.01f}};
    setting.cullingDistances = {{AssetMaskFlag::Default, 120}};
    std::vector<SRPActor*> actors;
    std::vector<SRPEffect*> effects;
    const auto place = [](int i) {
        // Rows of 20, each one unit deeper: number 199 stands at 9, 0, 14. Seen from 0 nothing is
        // deeper than 15, so no figure is reduced at first.
        return Vector3{static_cast<float>(i % 20 - 10), static_cast<float>(i % 7) - 3, 5 + static_cast<float>(i / 20)};
    };
    while (actors.size() < 100) {
        actors.push_back(&Make(0, 1));
        actors.back()->transform->SetPosition(place(static_cast<int>(actors.size()) * 2));
    }
    while (effects.size() < 200) {
        const Ref<SceneObject> root = SceneObject::Make("Dust");
        // Off until its three parts are listed, so the effect wakes with all of them.
        root->SetActive(false);
        root->transform->SetPosition(place(static_cast<int>(effects.size())));
        SRPEffect& effect = *root->AddComponent<SRPEffect>();
        for (int i = 0; i < 3; ++i) {
            SceneObject& part =
                MakePlate(0, root->transform->GetPosition(), Vector3::one * (0.1f + 0.2f * static_cast<float>(i)), {1, 0.5f, 0, 0.5f});
            part.transform->SetParent(root->transform);
            effect.cullingRendererList.emplace_back().renderer = part.GetComponent<Renderer>();
        }
        root->SetActive(true);
        effects.push_back(&effect);
    }
    const auto count = [&] {
        std::ptrdiff_t off = 0;
        ViewChoices choices;
        for (const SRPEffect* effect : effects) {
            effect->Choose(choices);
            // A part counts as off when the effect has made a choice for it.
            off += std::ranges::count_if(effect->cullingRendererList, [&](const auto& item) { return choices.Find(*item.renderer); });
        }
        return std::array{off, std::ranges::count_if(actors, [this](const SRPActor* actor) { return IsReduced(*actor); })};
    };
    const auto draw = [&](float z) {
        camera.transform->SetPosition({0, 0, z});
        // The first wait lets requests come in, the second lets the answer and the culling settle
        // before the picture is taken.
        After(8);
        shelf->Bring(reduced.Get());
        After(8);
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return std::vector(pixels.begin(), pixels.end());
    };
    const auto first = draw(0);
    EXPECT_EQ(count(), (std::array<std::ptrdiff_t, 2>{0, 0}));
    std::array<std::ptrdiff_t, 2> former{};
    // Each step back must save more in total and lose none of the earlier savings. At -120 even
    // the nearest effect is 125 away, beyond the 120 allowed, so all 200 * 3 parts are off.
    for (const float z : {-12.0f, -20.0f, -40.0f, -120.0f}) {
        draw(z);
        const auto now = count();
        EXPECT_GT(now[0] + now[1], former[0] + former[1]) << z;
        EXPECT_TRUE(now[0] >= former[0] && now[1] >= former[1]) << z;
        former = now;
    }
    EXPECT_EQ(former, (std::array<std::ptrdiff_t, 2>{600, 100}));
    // Back at the start the picture must match byte for byte, so nothing of the savings may
    // linger.
    EXPECT_TRUE(draw(0) == first);
    EXPECT_EQ(count(), (std::array<std::ptrdiff_t, 2>{0, 0}));
    EXPECT_EQ(CountAllocationsOf(Effects::Instance(), ProcessStep::CameraRenderBegin), 0u);
    // By now everything has grown to its full size, so further steps must get by without a single
    // allocation.
    const size_t before = CountAllocations();
    for (int i = 0; i < 10; ++i) Actors::Instance().Step();
    EXPECT_EQ(CountAllocations(), before);
}

} // namespace SrpEngine::Modules
