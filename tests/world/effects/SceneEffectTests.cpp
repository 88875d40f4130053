/*
 * Tests scene effects that have little to do with each other: a follower, a spell circle, texture
 * sharpness, a spline and clouds. Several of them use Set, which fills a component's fields by
 * name. Where the set-up matters on enabling, the component is switched off, filled and switched
 * on again. The tests then read positions, scales and biases or, for the clouds, compare a
 * picture.
 */
#include "core/maths/BezierTool.h"
#include "core/scene/BezierSpline.h"
#include "engine/animation/Animation.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "support/pictures/PictureTest.h"
#include "world/actors/FollowTarget.h"
#include "world/effects/Cloud.h"
#include "world/effects/Fazhen.h"
#include "world/effects/SceneLists.h"

namespace Client {

struct SceneEffectTest : PictureTest {
    // Writes straight into the field's memory, so V must be the field's exact type, as in 2.0f for
    // a float or a Ref to Texture rather than to Texture2D, and the name must exist, as the lookup
    // isn't checked.
    template <class T, class V> static void Set(T& object, const char* field, const V& value) {
        *static_cast<V*>(T::StaticType().FindField(field)->In(&object)) = value;
    }
};

TEST_F(SceneEffectTest, WhoFollowsLeapsThereAndTellsOnce) {
    // Static, as the callbacks are plain functions that capture nothing, and therefore reset by
    // hand.
    static int arrivals;
    arrivals = 0;
    Transform& hero = *SceneObject::Make("hero")->transform;
    hero.SetPosition({4, 0, 0});
    auto& pet = *SceneObject::Make("pet")->AddComponent<FollowTarget>();
    Set(pet, "speed", 2.0f);
    Set(pet, "speedCurve", AnimationCurve::Constant(0, 1, 1));
    Set(pet, "jumpHeight", 1.0f);
    Set(pet, "jumpCurve", AnimationCurve::Linear(0, 1, 1, 0));
    pet.Follow(
        &hero, +[] { ++arrivals; });
    // Four units at speed 2 take two seconds. After 25 frames the pet is about half way, where the
    // curve falling from 1 to 0 gives a height near 0.5.
    for (int i = 0; i < 25; ++i) Frame::Run();
    EXPECT_NEAR(pet.transform->GetPosition().y, 0.5f, 0.2f);
    EXPECT_EQ(arrivals, 0);
    for (int i = 0; i < 100; ++i) Frame::Run();
    EXPECT_EQ(pet.transform->GetPosition(), hero.GetPosition());
    hero.SetPosition({4, 0, 0.01f});
    Frame::Run();
    EXPECT_EQ(pet.transform->GetPosition(), hero.GetPosition()) << "stays with him";
    EXPECT_EQ(arrivals, 1);

    pet.transform->SetPosition({0, 0, 0});
    hero.SetPosition({0, 0, 1e-6f}); // as good as there
    pet.Follow(
        &hero, +[] { ++arrivals; });
    Frame::Run();
    EXPECT_EQ(arrivals, 2);
}

TEST_F(SceneEffectTest, CirclesFitSpells) {
    auto& circle = *SceneObject::Make("circle")->AddComponent<Fazhen>();
    circle.SetSize({2, 3});
    EXPECT_EQ(circle.transform->GetLocalScale(), Vector3::one) << "of unknown size";
    Set(circle, "originalSize", Vector2{4, 4});
    circle.SetSize({2, 3});
    EXPECT_EQ(circle.transform->GetLocalScale(), (Vector3{0.5f, 0.75f, 0.75f}));

    auto& clips = *SceneObject::Make("clips", circle.transform)->AddComponent<Animation>();
    const Ref<AnimationClip> turn = New<AnimationClip>();
    turn->length = 2;
    clips.SetClip(turn.Get());
    circle.Play(0, 4);
    // The clip of 2 s spread over 8 gives speed 0.25. The Play before it, over 4, shows that the
    // speed is worked out from the clip's length, not from the last speed.
    circle.Play(0, 8);
    EXPECT_EQ(clips.GetStates().at(0)->speed, 0.25f);
    EXPECT_TRUE(clips.IsPlaying());
}

TEST_F(SceneEffectTest, ListedTexturesAreSharperWhileAsked) {
    const Ref<Texture> sign = New<Texture2D>(8, 8), wall = New<Texture2D>(8, 8);
    auto& control = *SceneObject::Make("control")->AddComponent<MipmapControl>();
    // Off while the list is set, as the biases are applied on enabling. The null entry in the list
    // must be passed over.
    control.SetEnabled(false);
    Set(control, "textures", std::vector<Ref<Texture>>{sign, nullptr});
    control.SetEnabled(true);
    EXPECT_EQ(sign->mipMapBias, -1);
    EXPECT_EQ(wall->mipMapBias, 0);
    DestroyNow(&control);
    EXPECT_EQ(sign->mipMapBias, 0);
}

TEST_F(SceneEffectTest, JointsOfASplineObeyTheirModes) {
    using Kestrom::BezierSpline;
    static int changes;
    changes = 0;
    auto& spline = *SceneObject::Make("way")->AddComponent<BezierSpline>();
    spline.ChangedEvent += +[] { ++changes; };
    spline.AddCurve();
    EXPECT_EQ(spline.GetCurveCount(), 2);
    // The parameter runs from 0 to 1 over both curves, so 0.5 is their joint, point 3, and 2 is
    // held at the end.
    EXPECT_EQ(spline.GetPoint(0), (Vector3{1, 0, 0}));
    EXPECT_EQ(spline.GetPoint(0.5f), (Vector3{4, 0, 0}));
    EXPECT_EQ(spline.GetPoint(2), (Vector3{10, 0, 0}));
    // Points 2 and 4 are the handles of joint 3. Mirrored puts the other handle at the same
    // distance opposite; aligned turns it but keeps its length, so (4, 3, 0) on one side leaves
    // the other 2 long at (4, -2, 0).
    spline.SetControlPointMode(3, BezierSpline::PointMode::Mirrored);
    spline.SetControlPoint(2, {4, 0, 2});
    EXPECT_EQ(spline.GetControlPoint(4), (Vector3{4, 0, -2}));
    spline.SetControlPointMode(4, BezierSpline::PointMode::Aligned);
    spline.SetControlPoint(4, {4, 3, 0});
    EXPECT_EQ(spline.GetControlPoint(2), (Vector3{4, -2, 0}));
    spline.SetControlPoint(3, {5, 0, 0});
    EXPECT_EQ(spline.GetControlPoint(2), (Vector3{5, -2, 0})) << "handles go along";
    // In a loop the ends are one joint, here at (1, 0, 0), whose handles are points 1 and 5.
    spline.SetLoop(true);
    EXPECT_EQ(spline.GetPoint(1), spline.GetPoint(0));
    spline.SetControlPointMode(0, BezierSpline::PointMode::Mirrored);
    spline.SetControlPoint(1, {1, 1, 0});
    EXPECT_EQ(spline.GetControlPoint(5), (Vector3{1, -1, 0})) << "across the ends";
    EXPECT_EQ(spline.GetDirection(0), Vector3::up);
    // One for each of the nine edits above, though some move several points.
    EXPECT_EQ(changes, 9);
}

TEST_F(SceneEffectTest, CloudsStandInTheSky) {
    UseScreen(128, 72);
    UseSky();
    MakeCamera({}, {0, 0.5f, 1});
    SceneObject& dome = MakeThing(PrimitiveType::Cube, {});
    dome.GetComponent<Renderer>()->SetEnabled(false);
    auto& cloud = *SceneObject::Make("clouds")->AddComponent<Cloud>();
    Frame::Run(); // draws nothing yet
    cloud.SetEnabled(false);
    const Ref<Texture2D> picture = New<Texture2D>(32, 32, TextureFormat::RGBA32, false);
    std::vector<Color> pixels;
    for (int i = 0; i < 32 * 32; ++i) {
        // The product of the sines lies in -1 to 1, so the thickness stays within 0 to 1.
        const float thickness = 0.5f + 0.5f * std::sin(static_cast<float>(i % 32) * 0.6f) * std::sin(static_cast<float>(i / 32) * 0.4f);
        pixels.push_back({thickness, thickness, thickness, thickness});
    }
    picture->SetPixels(pixels);
    picture->Apply();
    Set(cloud, "SkyDome", Ref<SceneObject>(&dome));
    Set(cloud, "CloudShader", Ref<Shader>(Shader::Find("atmosphere/Cloud")));
    Set(cloud, "CloudTexture", Ref<Texture>(picture));
    // Without rotation the picture doesn't depend on how much time has passed.
    Set(cloud, "RotateSpeed", 0.0f);
    cloud.SetEnabled(true);
    Frame::Run();
    Frame::Run();
    ExpectPicture("Clouds");
}

} // namespace Client
