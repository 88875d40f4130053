/*
 * Checks which materials the parts of a figure are drawn with while an ActorRender changes its
 * quality, looks and effects. The fixture builds two renderers that share two materials and puts
 * the actor over them; a test then calls the actor, runs frames and reads the result through
 * Drawn. The address of a material shows whether a renderer holds the shared one or a copy, and
 * the number of living materials shows whether copies were left behind.
 */
#include "world/looks/ActorRender.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/Instantiate.h"
#include "support/pictures/PictureTest.h"
#include "world/looks/ActorBlinker.h"

namespace Client {

// An actor with a body of two slots and a hat.
struct ActorRenderTest : PictureTest {
    const Ref<Material> skin = MakeMaterial("scene/Actor_Pbr"), plain = MakeMaterial("scene/ActorPlainPbr");
    const Ref<SceneObject> figure = SceneObject::Make("figure");
    Renderer* const body = MakePart("body");
    Renderer* const hat = MakePart("hat");
    // Taken after the two shared materials exist but before the actor does, as members are
    // initialised in the order they stand here. Moved above skin, it would be two too low.
    const size_t materialsBefore = CountMaterials();
    ActorRender& actor = MakeActor();

    // MaterialMgr is one instance for all tests. This body runs before the members are destroyed,
    // so the manager is told to stop while the figure still exists.
    ~ActorRenderTest() override { MaterialMgr::Instance().OnGameStop(); }

    static Ref<Material> MakeMaterial(const char* shader) { return New<Material>(*Shader::Find(shader)); }
    Renderer* MakePart(const char* name) const {
        auto* renderer = SceneObject::Make(name, figure->transform)->AddComponent<MeshRenderer>();
        renderer->SetSharedMaterials({skin, plain});
        return renderer;
    }
    // The figure is inactive while the component is added and given its list, so the list is
    // complete by the time the figure is activated.
    ActorRender& MakeActor() const {
        figure->SetActive(false);
        auto& made = *figure->AddComponent<ActorRender>();
        // An entry has one material for each of the qualities 0 to 2. The body stands here twice
        // because it has two slots: the first entry is for slot 0 and the second for slot 1, so
        // quality 0 gives it skin and plain.
        made.SetRenderList({{body, skin, skin, plain}, {hat, skin, skin, plain, true}, {body, plain, skin, plain}});
        figure->SetActive(true);
        return made;
    }
    static size_t CountMaterials() {
        Objects::Sweep();
        return Material::StaticType().AllObjects().size();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    static Material& Drawn(const Renderer* renderer, size_t slot = 0) { return *renderer->GetSharedMaterials()[slot]; }
    // The keyword alone does not tell grey from other post effects: a dissolve writes 8 to the
    // same property.
    bool IsGray() const { return Drawn(hat).IsKeywordEnabled("ENABLE_POST_EFFECT") && Drawn(hat).GetFloat("_PostEffectType") == 2; }
};

TEST_F(ActorRenderTest, EachQualityHasItsMaterials) {
    ASSERT_EQ(actor.GetRenderGroupList().size(), 2u);
    actor.SetMaterialQuality(0);
    EXPECT_EQ(&Drawn(body), skin.Get());
    EXPECT_EQ(&Drawn(body, 1), plain.Get());
    EXPECT_EQ(body->reflectionProbeUsage, Rendering::ReflectionProbeUsage::Simple);
    actor.SetMaterialQuality(2);
    EXPECT_EQ(&Drawn(body), plain.Get());
    EXPECT_EQ(body->reflectionProbeUsage, Rendering::ReflectionProbeUsage::Off);
    EXPECT_EQ(CountMaterials(), materialsBefore) << "without a copy";
    // There are materials for three qualities, so 7 has none. The two complaints are taken out of
    // the list as they are counted.
    actor.SetMaterialQuality(7);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 2u);

    actor.SetIsCastShadow(true);
    EXPECT_EQ(body->sceneObject->layer, GameLayers::CastShadow);
    EXPECT_FALSE(hat->CastsShadows());
    actor.SetIsCulled(true);
    EXPECT_EQ(hat->sceneObject->layer, GameLayers::Invisible);
    constexpr int ofDisplay = 30;
    for (const int layer : {GameLayers::UI3D, ofDisplay, GameLayers::Invisible}) {
        body->sceneObject->layer = layer;
        actor.SetIsCastShadow(false, true);
        EXPECT_EQ(body->sceneObject->layer, layer) << "shown by a window, or hidden";
    }
}

TEST_F(ActorRenderTest, WhatScriptsWantOutlivesTheCopiesOfMaterials) {
    const Ref<Texture2D> paint = New<Texture2D>(4, 4);
    actor.SetIsGray(true);
    actor.SetIsHdTexture(true);
    actor.SetMainTexture(paint.Get());
    // Looks up the hat's material anew at each call, as a change of quality may put another one in
    // its place.
    const auto isAsWanted = [&] {
        return IsGray() && Drawn(hat).IsKeywordEnabled("ENABLE_HD_TEX") && Drawn(hat).GetMainTexture() == paint.Get();
    };
    EXPECT_TRUE(isAsWanted());
    actor.SetMaterialQuality(1);
    EXPECT_TRUE(isAsWanted()) << "a new quality";
    actor.PlayFadeEffect(false, 1, {});
    Frames(5);
    actor.StopAllRenderEffects();
    EXPECT_TRUE(isAsWanted()) << "after a fade";
    EXPECT_EQ(Drawn(hat).GetRenderQueue(), skin->GetRenderQueue());
    actor.PlayDissolveEffect(paint.Get());
    Frames(5);
    EXPECT_EQ(Drawn(hat).GetFloat("_PostEffectType"), 8);
    actor.StopAllRenderEffects();
    EXPECT_TRUE(isAsWanted()) << "after it has dissolved";

    // The wanted texture is destroyed before it is given up, so the reset must find the skin's own
    // texture without it.
    DestroyNow(paint.Get());
    actor.ResetMainTexture();
    EXPECT_EQ(Drawn(hat).GetMainTexture(), skin->GetMainTexture());
    actor.SetIsMultiColor(false, Color::white);
    EXPECT_TRUE(IsGray()) << "which is none";
    actor.SetIsMultiColor(true, {1, 0, 0, 1});
    actor.SetIsMultiColor(true, {0, 1, 0, 1});
    EXPECT_EQ(Drawn(hat).GetVector("_PostEffectParam"), (Vector4{0, 1, 0, 1}));
    // The colour took the place of grey. Switching it off leaves no post effect, though nobody
    // called SetIsGray(false).
    actor.SetIsMultiColor(false, {});
    EXPECT_FALSE(Drawn(hat).IsKeywordEnabled("ENABLE_POST_EFFECT"));
}

TEST_F(ActorRenderTest, ScriptsSetWhatAllSurfacesKnow) {
    for (const char* name : {"_RimIntensity", "_RimFresnel", "_PostEffectType"}) {
        actor.SetMaterialFloat(PropertyName(name).id, 2);
        EXPECT_EQ(Drawn(hat).GetFloat(name), 2) << name;
    }
}

TEST_F(ActorRenderTest, APooledFigureIsLikeANewOne) {
    const Ref<Texture2D> noise = New<Texture2D>(4, 4);
    auto& blinker = *figure->AddComponent<ActorBlinker>();
    for (int round = 0; round < 3; ++round) {
        actor.SetIsGray(true);
        EXPECT_TRUE(IsGray());
        actor.PlayBlinkEffect(Color::white);
        blinker.Blink(0.1f, 0.1f, 0.1f);
        actor.PlayDissolveEffect(noise.Get());
        actor.PlayFadeEffect(false, 1, {});
        Frames(3);
        // The figure is put away with two flashes, a dissolve and a fade just begun. Three frames
        // after its return none of them may have come back, and an equal count in each round shows
        // that no copies pile up.
        figure->SetActive(false);
        actor.ResumeSharedMaterials();
        EXPECT_EQ(&Drawn(body), skin.Get());
        figure->SetActive(true);
        Frames(3);
        EXPECT_EQ(&Drawn(body), skin.Get());
        EXPECT_EQ(CountMaterials(), materialsBefore);
    }
    // An ordering comparison with NAN is false, so a flash that waited for its time to exceed such
    // a length would never end.
    blinker.Blink(0, 0, NAN);
    Frames(2);
    EXPECT_FALSE(Drawn(body).IsKeywordEnabled("ENABLE_RIM")) << "what has no length is over";
}

TEST_F(ActorRenderTest, ACopyGoesOnFromTheLooksOfItsSource) {
    static int ends;
    ends = 0;
    const Ref<Texture2D> paint = New<Texture2D>(4, 4);
    auto& blinker = *figure->AddComponent<ActorBlinker>();
    actor.SetIsGray(true);
    actor.SetMainTexture(paint.Get());
    actor.PlayBlinkEffect(Color::white);
    actor.PlayFadeEffect(false, 0.5f, [] { ++ends; });
    blinker.Blink(0.1f, 0.1f, 0.1f);
    Frames(2);
    const Ref<SceneObject> second = Instantiate(figure);
    auto& copy = *second->GetComponent<ActorRender>();
    const Material& look = Drawn(second->transform->Find("hat")->GetComponent<Renderer>());
    // The source gives up its materials and dies, so what the copy shows from here on must rest on
    // materials of its own.
    actor.ResumeSharedMaterials();
    DestroyNow(figure.Get());
    EXPECT_TRUE(look.IsKeywordEnabled("ENABLE_RIM_LIGHT"));
    EXPECT_TRUE(look.IsKeywordEnabled("ENABLE_RIM"));
    // At 0.02 s a frame this is 0.8 s, longer than the three blink times of 0.1 s together and the
    // fade of 0.5 s.
    Frames(40);
    EXPECT_FALSE(look.IsKeywordEnabled("ENABLE_RIM_LIGHT")) << "flashes end";
    EXPECT_FALSE(look.IsKeywordEnabled("ENABLE_RIM"));
    EXPECT_EQ(look.GetFloat("_AlphaMultiplier"), 0);
    EXPECT_EQ(ends, 0) << "nobody asked for the copy's fade";

    copy.StopAllRenderEffects();
    EXPECT_EQ(look.GetFloat("_PostEffectType"), 2) << "still grey";
    EXPECT_EQ(look.GetMainTexture(), paint.Get());
    copy.SetIsGray(false);
    copy.ResetMainTexture();
    EXPECT_FALSE(look.IsKeywordEnabled("ENABLE_POST_EFFECT"));
    EXPECT_EQ(look.GetMainTexture(), skin->GetMainTexture());
    copy.ResumeSharedMaterials();
    EXPECT_EQ(&Drawn(copy.GetRenderers()[0]), skin.Get());
}

TEST_F(ActorRenderTest, AFadingFigureIsDrawnAfterSolidThings) {
    static std::string log;
    static ActorRender* fading;
    fading = &actor;
    const Sys::Action<> again = [] {
        log += "out ";
        fading->PlayFadeEffect(true, 0.1f, [] { log += "in "; });
    };
    DestroyNow(body);
    // This fade of no length calls nothing back: the log at the end has a single "out ", which
    // comes from the next fade.
    actor.PlayFadeEffect(false, 0, again);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    actor.PlayFadeEffect(false, 0.1f, again);
    EXPECT_EQ(Drawn(hat).GetRenderQueue(), 2501);
    // A frame is 0.02 s, so three take 0.06 of the 0.1 s and leave 1 - 0.6 = 0.4. The ten that
    // follow cover the last 0.04 s and the 0.1 s of the fade in, which is started from within the
    // callback.
    Frames(3);
    EXPECT_NEAR(Drawn(hat).GetFloat("_AlphaMultiplier"), 0.4f, 1e-4f);
    Frames(10);
    EXPECT_EQ(log, "out in ");
    EXPECT_EQ(Drawn(hat).GetFloat("_AlphaMultiplier"), 1);
}

TEST_F(ActorRenderTest, AFlashEndsByItself) {
    actor.SetMaterialQuality(0);
    actor.PlayBlinkEffect({1, 0, 0, 1});
    EXPECT_EQ(Drawn(body).GetColor("_RimColor"), (Color{1, 0, 0, 1}));
    Frames(3);
    EXPECT_EQ(Drawn(body).GetFloat("_RimLightInstensity"), 10);
    Frames(15);
    EXPECT_FALSE(Drawn(body).IsKeywordEnabled("ENABLE_RIM_LIGHT"));
}

TEST_F(ActorRenderTest, AFlashIsSeenOnOrdinaryMaterials) {
    SceneObject& hero = MakeThing(PrimitiveType::Capsule, {}, {0, 0, 0, 1});
    auto* renderer = hero.GetComponent<Renderer>();
    const Ref<Material> own = renderer->GetSharedMaterial();
    hero.SetActive(false);
    auto& looks = *hero.AddComponent<ActorRender>();
    looks.SetRenderList({{renderer, own, own, own}});
    hero.SetActive(true);
    MakeCamera({0, 0, -3}, {});
    const auto redAtItsEdge = [] {
        // Red minus green leaves out white and grey light, and the largest value along the row
        // finds the rim wherever the outline of the capsule falls.
        int most = 0;
        for (int x = 0; x < 64; ++x) most = std::max<int>(most, ScreenPixel(x, 32).r - ScreenPixel(x, 32).g);
        return most;
    };
    Frames(1);
    EXPECT_LT(redAtItsEdge(), 10);
    looks.PlayBlinkEffect({1, 0, 0, 1});
    Frames(3);
    EXPECT_GT(redAtItsEdge(), 100);
}

TEST_F(ActorRenderTest, AFlashCopiesNoMaterialsOnceTheyAreSharedAgain) {
    figure->AddComponent<ActorBlinker>()->Blink(0.1f, 0.1f, 0.1f);
    Frames(1);
    EXPECT_TRUE(Drawn(body).IsKeywordEnabled("ENABLE_RIM"));
    // Takes the copies away while the 0.3 s of the blinker still run. The frames that follow must
    // not make new ones.
    MaterialMgr::Instance().ResumeSharedMaterials(body);
    MaterialMgr::Instance().ResumeSharedMaterials(hat);
    Frames(20);
    EXPECT_EQ(&Drawn(body), skin.Get());
    EXPECT_EQ(CountMaterials(), materialsBefore);
}

} // namespace Client
