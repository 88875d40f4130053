/*
 * Lets tweens run frame by frame and checks the values on their way as well as at their end. Each
 * test first hooks the tween system's step into the animation phase, which is what moves the
 * tweens while frames run.
 */
#include "support/pictures/UiTest.h"

#include "engine/tween/TweenSystem.h"
#include "ui/motion/ControlTweens.h"
#include "ui/motion/FloatTween.h"

using namespace Kestrom;

namespace {

struct MotionTest : UiTest {};

TEST_F(MotionTest, ShadowsMove) {
    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    auto& shadow = *MakeImage(MakeCanvas(), {}).sceneObject->AddComponent<UI::Shadow>();
    Client::ShadowExtensions::DoEffectDistance(shadow, {0, 0}, {10, 20}, 0.1f, {});
    Client::ShadowExtensions::DoEffectColor(shadow, Color::black, Color::white, 0.1f, {});
    for (int i = 0; i < 3; ++i) Frame::Run();
    const Vector2 distance = shadow.GetEffectDistance();
    // Strictly between both ends, so neither a tween that never starts nor one that jumps to its
    // end gets through.
    EXPECT_TRUE(distance.x > 0 && distance.x < 10) << distance.x;
    for (int i = 0; i < 6; ++i) Frame::Run();
    EXPECT_EQ(shadow.GetEffectDistance(), Vector2(10, 20));
    EXPECT_EQ(shadow.GetEffectColor(), Color::white);
}

TEST_F(MotionTest, FloatingThingsBobInStep) {
    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    std::vector<Transform*> things;
    const auto make = [&](float height) {
        SceneObject& object = *SceneObject::Make("thing");
        object.transform->SetLocalPosition({1, height, 0});
        object.AddComponent<Client::FloatTween>();
        things.push_back(object.transform);
    };
    make(100);
    for (int i = 0; i < 26; ++i) Frame::Run();
    // Starts 26 frames after the first, yet must stay exactly 100 above it in every frame: the
    // beat can't depend on when a thing was made.
    make(200);
    float lowest = 1000, highest = 0;
    for (int i = 0; i < 100; ++i) {
        Frame::Run();
        const float height = things[0]->GetLocalPosition().y;
        EXPECT_FLOAT_EQ(things[1]->GetLocalPosition().y, height + 100);
        lowest = std::min(lowest, height), highest = std::max(highest, height);
    }
    // Ten either way from 100. The tolerance is there because a frame may miss the exact turning
    // point.
    EXPECT_NEAR(lowest, 90, 0.5f);
    EXPECT_NEAR(highest, 110, 0.5f);
    EXPECT_EQ(things[0]->GetLocalPosition().x, 1);
    // The tween system outlives the test, so nothing may be left in it.
    Tweening::TweenSystem::Clear();
}

} // namespace
