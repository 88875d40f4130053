#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/platform/Time.h"
#include "support/TemporaryFolder.h"

namespace Engine {

// Hangs from a bone and sways: each late frame turns it on from where the animation has put it.
struct Spring : Behaviour {
    ENGINE_TYPE(Spring, Behaviour)

public:
    void OnLateFrame() override { transform->Rotate(0, 0, 10); }
};
ENGINE_DESCRIBE(Spring) {}

// Figures in whole frames. Each turns its box by 90 degrees in a second.
struct FigureTest : PictureTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;

    FigureTest() {
        Frame::At(Phase::Animation, "animations", &AnimationSystem::Step);
        Builder::TextBundles texts;
        texts.Add("figures", "turn.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": [ "Box" ],
            "rotations": { "bones": [0], "values": [0, 0, 0, 32767, 0, 0, 23170, 23170] } } })");
        texts.Add("figures", "figure.controller", R"({ "AnimatorController": { "layers": [ { "states": [
            { "name": "turn", "clip": "turn.asset", "transitions": [ { "target": "back", "exitTime": 1, "duration": 0.5 } ] },
            { "name": "back", "clip": "turn.asset", "transitions": [ { "target": "turn", "exitTime": 1, "duration": 0.5 } ] } ] } ] } })");
        texts.Write("figures", folder / "figures");
        bundle = AssetBundle::LoadFromFile(folder / "figures");
    }
    ~FigureTest() override {
        SceneManager::UnloadAll();
        bundle->Unload(true);
    }

    Animator& MakeFigure(const Vector3& place) const {
        SceneObject& box = MakeThing(PrimitiveType::Cube, {});
        box.name = "Box";
        auto& animator = *SceneObject::Make("Figure")->AddComponent<Animator>();
        box.transform->SetParent(animator.transform, false);
        animator.transform->SetPosition(place);
        animator.SetController(bundle->LoadAsset<RuntimeAnimatorController>("figure").Get());
        return animator;
    }
    static float Angle(const Animator& animator) { return animator.transform->Find("Box")->GetLocalEulerAngles().z; }
    static void Run(int frames) {
        while (frames-- > 0) Frame::Run();
    }
};

TEST_F(FigureTest, WhatNobodySeesCostsLess) {
    Camera& camera = MakeCamera({}, Vector3::forward);
    Animator &always = MakeFigure({0, 0, -5}), &states = MakeFigure({0, 0, -5}), &nothing = MakeFigure({0, 0, -5}),
             &seen = MakeFigure({0, 0, 5});
    states.cullingMode = AnimatorCullingMode::CullUpdateTransforms;
    nothing.cullingMode = seen.cullingMode = AnimatorCullingMode::CullCompletely;
    Run(26); // half a second
    EXPECT_NEAR(Angle(always), 45, 0.1f);
    EXPECT_NEAR(Angle(seen), 45, 0.1f);
    EXPECT_EQ(Angle(states), 0) << "only states go on";
    EXPECT_NEAR(states.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.5f, 1e-4f);
    EXPECT_EQ(nothing.GetCurrentAnimatorStateInfo(0).normalizedTime, 0);
    camera.transform->LookAt({0, 0, -1});
    Run(2);
    EXPECT_GT(Angle(states), 47);
    EXPECT_GT(Angle(nothing), 0);
}

TEST_F(FigureTest, SpringsStartFromTheAnimatedPose) {
    Animator& figure = MakeFigure({});
    figure.transform->Find("Box")->sceneObject->AddComponent<Spring>();
    Run(26);
    Time::timeScale = 0;
    Run(100);
    Time::timeScale = 1;
    EXPECT_NEAR(Angle(figure), 55, 0.1f);
}

TEST_F(FigureTest, SteadyFramesAllocateNothing) {
    MakeCamera({}, Vector3::forward);
    for (int i = 0; i < 20; ++i) MakeFigure({0, 0, 5}).Play("turn", 0, static_cast<float>(i) / 20);
    Run(200); // through several fades
    const size_t before = CountAllocations();
    Run(100);
    EXPECT_EQ(CountAllocations() - before, 0u);
}

} // namespace Engine
