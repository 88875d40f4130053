/*
 * Checks animated figures in whole frames, from a controller in a bundle through the animator and
 * late frames to the picture. FigureTest writes and loads a bundle with one clip and a controller
 * that fades between two states of it. The tests then hang a box below an animator, run a number
 * of frames and read back the box's angle, the state's time, the pixels or the count of
 * allocations. Time::timeScale and Ear::heard are static and outlive a test, so a test that
 * changes them has to set them anew.
 */
#include "engine/scene/SceneManager.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"

#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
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

// Hears an event of a clip.
struct Ear : Behaviour {
    ENGINE_TYPE(Ear, Behaviour)

public:
    static inline int heard;
    void OnQuarterOfTheTurn() { ++heard; }
};
ENGINE_DESCRIBE(Ear) { type.Method("OnQuarterOfTheTurn", &Ear::OnQuarterOfTheTurn); }

// Figures in whole frames. Each turns its box by 90 degrees in a second.
struct FigureTest : PictureTest {
    // Declared before the bundle and so destroyed after it, as the bundle is loaded from here.
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;

    FigureTest() {
        Frame::At(Phase::Animation, "animations", &AnimationSystem::Step);
        Builder::TextBundles texts;
        // The last key has 23170 of 32767 in z and w, about 0.707 each, which is a turn of 90
        // degrees about z. The first key is no turn at all.
        texts.Add("figures", "turn.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": [ "Box" ],
            "rotations": { "bones": [0], "values": [0, 0, 0, 32767, 0, 0, 23170, 23170] } } })");
        // Both states play the same clip and leave it at its end, so the fades come round for as
        // long as a test runs.
        texts.Add("figures", "figure.controller", R"({ "AnimatorController": { "layers": [ { "states": [
            { "name": "turn", "clip": "turn.asset", "transitions": [ { "target": "back", "exitTime": 1, "duration": 0.5 } ] },
            { "name": "back", "clip": "turn.asset", "transitions": [ { "target": "turn", "exitTime": 1, "duration": 0.5 } ] } ] } ] } })");
        texts.Write("figures", folder / "figures");
        bundle = AssetBundle::LoadFromFile(folder / "figures");
    }
    ~FigureTest() override {
        // The figures use the controller and its clip, so they go before the bundle does.
        SceneManager::UnloadAll();
        bundle->Unload(true);
    }

    Animator& MakeFigure(const Vector3& position) const {
        SceneObject& box = MakeThing(PrimitiveType::Cube, {});
        // The clip finds the cube by the path "Box" below the animator. With another name or
        // parent it would not turn.
        box.name = "Box";
        auto& animator = *SceneObject::Make("Figure")->AddComponent<Animator>();
        box.transform->SetParent(animator.transform, false);
        animator.transform->SetPosition(position);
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
    // The camera looks along +z from the origin, so the first three stand behind it and only the
    // last is in view.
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
    // With the box hidden, the new cube is all there is to see of this figure. Culling has to go
    // by the renderers it has now, not by those it began with.
    nothing.transform->Find("Box")->GetComponent<Renderer>()->SetEnabled(false);
    MakeThing(PrimitiveType::Cube, {}).transform->SetParent(nothing.transform, false);
    Run(1);
    camera.transform->LookAt({0, 0, -1});
    Run(2);
    // Its state went on unseen, so it comes into view beyond the 45 degrees from before instead of
    // starting near 0.
    EXPECT_GT(Angle(states), 47);
    EXPECT_GT(Angle(nothing), 0) << "in other clothes";
}

TEST_F(FigureTest, SpringsStartFromTheAnimatedPose) {
    Animator& figure = MakeFigure({});
    figure.transform->Find("Box")->sceneObject->AddComponent<Spring>();
    Run(26);
    Time::timeScale = 0;
    // The clip stands at 45 degrees while late frames go on. Each frame has to write the pose
    // again, or the spring would add 10 degrees a hundred times over instead of once.
    Run(100);
    Time::timeScale = 1;
    EXPECT_NEAR(Angle(figure), 55, 0.1f);
}

// Scaled, turned and in the middle of a fade.
TEST_F(FigureTest, ABakedMeshIsThePictureOfTheFigure) {
    MakeCamera({0, 0, -3}, {});
    MakeSun({1, -1, 1});
    Animator& figure = MakeFigure({});
    figure.transform->SetLocalScale({1.5f, 2, 1});
    figure.transform->SetLocalEulerAngles({10, 40, 20});
    SceneObject& box = *figure.transform->Find("Box")->sceneObject;
    Material& material = MaterialOf(box);
    // A copy, since the weights and bind poses below must not get into the cube mesh that others
    // share.
    const Ref<Mesh> mesh = New<Mesh>(*box.GetComponent<MeshFilter>()->GetSharedMesh());
    std::vector<BoneWeight> weights;
    // Upper vertices follow the box alone, lower ones a quarter the box and three quarters the
    // figure. The figure's bind pose shifts by 0.5, so with the box unturned a lower vertex at x =
    // 0.5 lands at 0.25 * 0.5 + 0.75 * 1 = 0.875.
    for (const Vector3& position : mesh->GetVertices())
        weights.push_back({{0, 1}, {position.y > 0 ? 1.0f : 0.25f, position.y > 0 ? 0 : 0.75f}});
    mesh->SetBoneWeights(weights);
    mesh->bindposes = {Matrix4x4::identity, Matrix4x4::Translate({0.5f, 0, 0})};
    DestroyNow(box.GetComponent<MeshRenderer>());
    auto& skin = *figure.sceneObject->AddComponent<SkinnedMeshRenderer>();
    skin.bones = {box.transform, figure.transform};
    skin.localBounds = {{}, {9, 9, 9}};
    skin.SetSharedMaterial(&material);
    skin.SetSharedMesh(mesh.Get());
    Run(60);
    // Time stands still from here, so that the picture and the baked mesh show the same pose.
    Time::timeScale = 0;
    Run(1);
    const Ref<Texture2D> moved = ScreenCapture::CaptureAsTexture();

    const Ref<Mesh> baked = New<Mesh>();
    skin.BakeMesh(*baked);
    skin.SetEnabled(false);
    SceneObject& still = MakeThing(PrimitiveType::Cube, {});
    still.GetComponent<Renderer>()->SetSharedMaterial(&material);
    still.GetComponent<MeshFilter>()->SetSharedMesh(baked.Get());
    // Only the rotation is taken over. The figure's scale has to be in the baked vertices already,
    // and both objects stand at the origin.
    still.transform->SetRotation(figure.transform->GetRotation());
    Run(1);
    Time::timeScale = 1;
    const Ref<Texture2D> copy = ScreenCapture::CaptureAsTexture();
    const auto a = moved->GetRawTextureData(), b = copy->GetRawTextureData();
    int different = 0, lit = 0;
    // Compares the first of the four bytes of each pixel and lets a difference of 2 pass as
    // rounding. The count of lit pixels rules out that two black pictures agree.
    for (size_t i = 0; i < a.size(); i += 4) {
        different += std::abs(static_cast<int>(a[i]) - static_cast<int>(b[i])) > 2;
        lit += a[i] > std::byte{0};
    }
    EXPECT_LE(different, 4);
    EXPECT_GT(lit, 300);
}

TEST_F(FigureTest, SteadyFramesAllocateNothing) {
    MakeCamera({}, Vector3::forward);
    bundle->LoadAsset<AnimationClip>("turn")->AddEvent({0.25f, "OnQuarterOfTheTurn"});
    for (int i = 0; i < 20; ++i) {
        Animator& figure = MakeFigure({0, 0, 5});
        figure.sceneObject->AddComponent<Ear>();
        // Starts are spread from 0 to 0.95 of the clip, so events and fades fall into many
        // different frames.
        figure.Play("turn", 0, static_cast<float>(i) / 20);
    }
    Run(200); // through several fades
    Ear::heard = 0;
    const size_t before = CountAllocations();
    Run(100);
    // More than one for each of the 20 figures on average, so the counted frames did call events.
    EXPECT_GT(Ear::heard, 20);
    EXPECT_EQ(CountAllocations() - before, 0u);
}

} // namespace Engine
