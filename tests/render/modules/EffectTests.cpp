/*
 * Runs effects through frames and reads, as a digit per renderer, what the main camera would show
 * of them. Make builds an effect from a list of sizes; the setting, the quality level and the
 * effect's own fields then decide which renderers go. A renderer can be hidden by
 * forceRenderingOff for all cameras or by an entry in ViewChoices for one view, and Look reads
 * both. A budget can spread the work over frames, so the tests give After the number of frames in
 * which a change has to show.
 */
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "render/modules/Effects.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/SRPQualityUtility.h"
#include "render/pipeline/cameras/RendererVisibles.h"

namespace SrpEngine::Modules {

// Effects ahead of the camera, which look their size over their distance large.
struct EffectTest : ModuleTest {
    EffectSetting& setting = asset->modulesSetting->effect;

    EffectTest() {
        camera.fieldOfView = 90;
        Frame::At(Phase::AfterLate, "particles", &ParticleSystem::StepAll);
    }

    // Its renderers are particles of these sizes.
    static SRPEffect& Make(
        float z, const std::vector<float>& sizes, const std::function<void(SRPEffect&)>& prepare = [](SRPEffect&) {}) {
        const Ref<SceneObject> object = SceneObject::Make("Slash");
        // Inactive until its list and fields are filled, so that the effect first wakes with them
        // complete.
        object->SetActive(false);
        object->transform->SetPosition({0, 0, z});
        SRPEffect& effect = *object->AddComponent<SRPEffect>();
        for (const float size : sizes) {
            const Ref<SceneObject> part = SceneObject::Make("Part", object->transform);
            part->AddComponent<ParticleSystem>();
            effect.cullingRendererList.push_back({});
            effect.cullingRendererList.back().renderer = part->GetOrAddComponent<ParticleSystemRenderer>();
            effect.cullingRendererList.back().size = size;
        }
        prepare(effect);
        object->SetActive(true);
        return effect;
    }
    // A digit for each renderer: 1 shows in the main camera's picture.
    static std::string Look(const SRPEffect& effect) {
        std::string look;
        ViewChoices choices;
        effect.Choose(choices);
        // A destroyed renderer keeps its place as a space, so the digits stay lined up with the
        // list.
        for (const auto& item : effect.cullingRendererList)
            look += !item.renderer ? ' ' : item.renderer->forceRenderingOff || choices.Find(*item.renderer) ? '0' : '1';
        return look;
    }
    std::string LookAfter(const SRPEffect& effect, int frames = 3) {
        After(frames);
        return Look(effect);
    }
    std::string LooksAfter(int frames, std::initializer_list<const SRPEffect*> effects) {
        After(frames);
        std::string looks;
        for (const SRPEffect* effect : effects) looks += Look(*effect) + " ";
        return looks;
    }
    void Change(const std::function<void()>& change) {
        change();
        // Plain writes to the setting give no signal; this marks them, and the tests then expect
        // the result after a single frame.
        asset->modulesSetting->MarkDirty();
    }
};

TEST_F(EffectTest, SmallRenderersAreOffUnlessTheyAreNear) {
    setting.useCulling = true;
    setting.cullings = {{AssetMaskFlag::Scene, 0, 1}, {AssetMaskFlag::Default, 10, 0.1f}};
    SRPEffect &near = Make(9, {0.1f, 4}), &far = Make(20, {3, 5, 3}),
              &own = Make(20, {3, 5}, [](SRPEffect&effect) { effect.screenSizeCulling = 0.05f; });
    DestroyNow(far.cullingRendererList[0].renderer->sceneObject); // the others keep their sizes
    // A renderer looks size / (2 * distance) large here: at 20 the 5 gives 0.125 and stays, the 3
    // gives 0.075 and goes, except where the effect's own limit is 0.05. The near one is within
    // 10, whatever its sizes.
    EXPECT_EQ(LooksAfter(3, {&near, &far, &own}), "11  10 11 ");
    far.transform->SetPosition({0, 0, 28});
    EXPECT_EQ(LookAfter(far), " 00");
    far.transform->SetLocalScale(Vector3::one * 2);
    // Scale counts in: 5 * 2 / 56 is 0.18 and 3 * 2 / 56 is 0.107, both over 0.1.
    EXPECT_EQ(LookAfter(far), " 11");
    far.transform->SetLocalScale(Vector3::one);
    EXPECT_EQ(LookAfter(far), " 00");
    Change([&] { setting.useCulling = false; });
    EXPECT_EQ(LookAfter(far, 1), " 11");
}

TEST_F(EffectTest, FarOnesAreOffAndOthersLoseTheirSmallParts) {
    setting.useDistanceCulling = true;
    setting.cullingDistances = {{AssetMaskFlag::Default, 50}};
    SRPEffect &near = Make(49, {1}), &far = Make(51, {1}), &own = Make(51, {1}, [](SRPEffect&effect) { effect.cullingDistance = 60; }),
              &free = Make(51, {1}, [](SRPEffect&effect) { effect.assetMask = AssetMaskFlag::Scene; });
    EXPECT_EQ(LooksAfter(1, {&near, &far, &own, &free}), "1 0 1 1 ");
    Change([&] { setting.useDistanceCulling = false; });
    EXPECT_EQ(LookAfter(far, 1), "1");

    setting.useAvageSizeCulling = true;
    setting.avageSizeCullingDitance = {30, 50};
    SRPEffect& sparks = Make(29, {1, 2, 3, 6, 100}); // 3 on average, as the largest one does not count
    EXPECT_EQ(LookAfter(sparks, 1), "11111");
    sparks.transform->SetPosition({0, 0, 40});
    // The limit grows from nothing at 30 to the full average at 50: at 40 it is 3 * 10 / 20 = 1.5,
    // so the 1 goes.
    EXPECT_EQ(LookAfter(sparks, 1), "01111");
    sparks.transform->SetPosition({0, 0, 80});
    EXPECT_EQ(LookAfter(sparks, 1), "00011");
    // Equal ends leave a band of no width, where a plain (80 - 80) / (80 - 80) would be NaN; the
    // full limit has to hold.
    setting.avageSizeCullingDitance = {80, 80};
    EXPECT_EQ(LookAfter(sparks, 1), "00011");
}

TEST_F(EffectTest, NothingIsMissingAfterAJump) {
    setting.useDistanceCulling = setting.useCulling = true;
    setting.cullings = {{AssetMaskFlag::Default, 10, 0.1f}};
    setting.cullingDistances = {{AssetMaskFlag::Default, 50}};
    const SRPEffect &far = Make(100, {1}), &small = Make(40, {1});
    EXPECT_EQ(LooksAfter(5, {&far, &small}), "0 0 ");
    setting.budgetPerFrame = 1;
    camera.transform->SetPosition({0, 0, 95});
    // With a budget of 1 the turn of this effect might be frames away, but one that should show
    // may not wait after the camera jumps.
    EXPECT_EQ(LooksAfter(1, {&far}), "1 ");
    camera.transform->SetPosition({0, 0, 35});
    EXPECT_EQ(LooksAfter(1, {&far, &small}), "0 1 ");
}

TEST_F(EffectTest, QualityDecidesWhatPlays) {
    const auto limit = [](SRPEffect& effect) {
        // Parts 0 to 2 get the limits 1 to 3 and part 3 none: Low keeps the last alone, Normal
        // also limit 3, Good limits 2 and 3, and a bias of 2 lifts Low to the look of Good.
        for (size_t i = 0; i < 3; ++i) SRPQualityUtility::HideRenderer(*effect.cullingRendererList[i].renderer, static_cast<int>(i + 1));
    };
    SRPEffect &effect = Make(10, {1, 1, 1, 1}, limit), &better = Make(10, {1, 1, 1, 1}, limit);
    SRPEffect::SetAllEffectQualityBias(*better.sceneObject, 2);
    const auto* particles = effect.cullingRendererList[1].renderer->GetComponent<ParticleSystem>();
    asset->quality.qualityLevel = SRPQualityLevel::Low;
    EXPECT_EQ(LooksAfter(1, {&effect, &better}), "0001 0111 ");
    EXPECT_FALSE(particles->IsPlaying());
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    EXPECT_EQ(LookAfter(effect, 1), "0111");
    EXPECT_TRUE(particles->IsPlaying());

    setting.useQualityLod = true;
    setting.qualityLods = {{AssetMaskFlag::Default, 50, SRPQualityLevel::Low}, {AssetMaskFlag::Default, 20, SRPQualityLevel::Normal}};
    // At 60 both entries apply and Low, the worse, wins; at 10 neither does, and Good decides. The
    // return to 60 shows that a level gained is given up again.
    const std::pair<float, const char*> looks[] = {{60, "0001"}, {30, "0011"}, {10, "0111"}, {60, "0001"}};
    for (const auto& [z, look] : looks) {
        effect.transform->SetPosition({0, 0, z});
        EXPECT_EQ(LookAfter(effect, 1), look);
    }
    Change([&] { setting.useQualityLod = false; });
    EXPECT_EQ(LookAfter(effect, 1), "0111");
    Change([&] { setting.useQualityLod = true; });
    EXPECT_EQ(LookAfter(effect, 1), "0001");
    asset->quality.useHighQualityLevel = true;
    setting.useQualityLod = false;
    EXPECT_EQ(LookAfter(effect, 1).back(), '1');
}

TEST_F(EffectTest, ParticlesRestWhileNoCameraSeesThem) {
    setting.useDistanceCulling = true;
    const SRPEffect& effect = Make(100, {1}, [](SRPEffect& made) { made.cullingDistance = 50; });
    auto* particles = effect.cullingRendererList[0].renderer->GetComponent<ParticleSystem>();
    // Looping keeps the clock from stopping at its end, and as it can jump back to the start, the
    // times are compared for being different.
    particles->main.loop = true;
    const auto moves = [&] {
        After(3);
        const float before = particles->GetTime();
        After(1);
        return particles->GetTime() != before;
    };
    EXPECT_FALSE(moves());
    // Ten units from the effect, this camera wakes the particles, while the main camera, 100 away,
    // still leaves them out: this hiding is per view.
    Camera& other = MakeCameraFor("", 0, {0, 0, 90}, {0, 0, 100});
    EXPECT_TRUE(moves());
    EXPECT_EQ(Look(effect), "0");
    other.SetEnabled(false);
    EXPECT_FALSE(moves());
}

TEST_F(EffectTest, ScreensShowAllOfIt) {
    setting.useDistanceCulling = true;
    SRPEffect& effect = Make(100, {1, 1}, [](SRPEffect& made) {
        made.cullingDistance = 50;
        SRPQualityUtility::HideRenderer(*made.cullingRendererList[0].renderer, 2);
    });
    EXPECT_EQ(LookAfter(effect, 1), "00");
    effect.DisableOptimizeInUI();
    // No frame has passed: both UI calls take effect at once, and the quality change after this
    // one must not hide parts again.
    EXPECT_EQ(Look(effect), "11");
    asset->quality.qualityLevel = SRPQualityLevel::Normal;
    EXPECT_EQ(LookAfter(effect, 2), "11");
    effect.ResumeOptimizeInUI();
    EXPECT_EQ(Look(effect), "00");
    effect.transform->SetPosition({});
    EXPECT_EQ(LookAfter(effect, 2), "01");
    Effects::Instance().SetForceRendereringOff(true, AssetMaskFlag::Default);
    EXPECT_EQ(Look(effect), "00");
    Effects::Instance().SetForceRendereringOff(false, AssetMaskFlag::Default);
    EXPECT_EQ(Look(effect), "01");
}

TEST_F(EffectTest, OneThatIsUsedAgainShowsAtOnce) {
    setting.useDistanceCulling = setting.useCulling = true;
    setting.cullings = {{AssetMaskFlag::Default, 10, 0.1f}};
    SRPEffect& effect = Make(100, {1}, [](SRPEffect& made) { made.cullingDistance = 50; });
    EXPECT_EQ(LookAfter(effect), "0");
    effect.sceneObject->SetActive(false);
    effect.transform->SetPosition({0, 0, 5});
    effect.sceneObject->SetActive(true);
    EXPECT_EQ(Look(effect), "1");
    EXPECT_EQ(LookAfter(effect), "1");
    // Fetched first, as the list goes with the effect, while the renderer lives on and must be
    // given back visible.
    Renderer* renderer = effect.cullingRendererList[0].renderer.Get();
    effect.transform->SetPosition({0, 0, 100});
    EXPECT_EQ(LookAfter(effect), "0");
    DestroyNow(&effect);
    EXPECT_FALSE(renderer->forceRenderingOff);
}

TEST_F(EffectTest, EqualEffectsShareTheirOrders) {
    setting.useOrder = true;
    const auto named = [](const std::string& name) { return [name](SRPEffect& effect) { effect.prefabName = name; }; };
    const auto orderOf = [](const SRPEffect& effect) { return effect.cullingRendererList[0].renderer->sortingOrder; };
    EXPECT_EQ(orderOf(Make(1, {1, 1}, named("slash"))), 0);
    EXPECT_EQ(orderOf(Make(1, {1, 1}, named("dust"))), 2);
    EXPECT_EQ(orderOf(Make(1, {1, 1}, named("slash"))), 0);
    // The second slash shares order 0, yet the count moves on by its two renderers as well: 2 + 2
    // + 2 = 6.
    EXPECT_EQ(orderOf(Make(1, {1, 1}, named("straw"))), 6);
    // Scene effects take no part in the ordering, so a missing name is no complaint and the count
    // stays at 8.
    EXPECT_EQ(orderOf(Make(1, {1}, [](SRPEffect& effect) { effect.assetMask = AssetMaskFlag::Scene; })), 0);
    EXPECT_TRUE(complaints.empty());
    EXPECT_EQ(orderOf(Make(1, {1})), 8);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"特效的prefabName 是空 请检查一下Slash"});
}

TEST_F(EffectTest, SoftParticlesAskForTheDepth) {
    std::vector<std::string> heard;
    const Ref<Listener> listener = New<Listener>("look", heard);
    listener->act = [&](PassEvent, PipelineContext& context) {
        log += context.curCameraAtrributeFlag & AttributeFlag::DepthMap ? "depth " : "none ";
    };
    Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents,
                                    {.ignoreQualityCheck = true});
    EXPECT_EQ(After(1), "none ");
    const SRPEffect& effect = Make(1, {1}, [](SRPEffect& made) { made.assetMask = AssetMaskFlag::SoftParticle | AssetMaskFlag::UI; });
    EXPECT_EQ(After(1), "depth ");
    effect.sceneObject->SetActive(false);
    EXPECT_EQ(After(1), "none ");
}

TEST_F(EffectTest, TheBudgetSpreadsTheWork) {
    setting.useDistanceCulling = true;
    setting.cullingDistances = {{AssetMaskFlag::Default, 50}};
    std::vector<SRPEffect*> effects;
    After(1);
    while (effects.size() < 4) effects.push_back(&Make(100, {1, 1}));
    setting.budgetPerFrame = 30; // one that is switched off costs 20
    // An effect is begun while some budget is left: 20 of 30 are used after the first, so a second
    // follows, and two effects of two renderers make 4 zeros per frame.
    for (const int off : {4, 8}) EXPECT_EQ(std::ranges::count(LooksAfter(1, {effects[0], effects[1], effects[2], effects[3]}), '0'), off);
}

} // namespace SrpEngine::Modules
