/*
 * Checks how a rig carries clips over to transforms, and how clips wrap time and refuse damaged
 * data. A rig is bound to a root and to the columns of a set of clips, one for each bone path.
 * Sample then fills a pose from one clip, with defaults where that clip has nothing to say, and
 * Write puts the pose on the bones. Bind has to come first, and a pose fits only the columns it
 * was made for.
 */
#include "engine/animation/Clips.h"
#include "engine/animation/Rig.h"
#include "engine/ui/canvas/RectTransform.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct RigTest : testing::Test {
    const Ref<SceneObject> figure = SceneObject::Make("figure");
    // A reference to a child of the figure, which is why the figure is declared first. It must not
    // be used once the object is destroyed and swept.
    Transform& hips = *SceneObject::Make("Hips", figure->transform)->transform;
    Rig rig;
    Rig::Pose pose;

    ~RigTest() override {
        // Destroying leaves the places of the objects taken until the sweep, which frees them for
        // the next test.
        DestroyNow(figure.Get());
        Objects::Sweep();
    }

    void Show(const AnimationClip& clip, double time) {
        rig.Sample(clip, time, pose);
        rig.Write(pose);
    }
    static std::shared_ptr<const RigColumns> ColumnsOf(const std::vector<Ref<AnimationClip>>& clips) {
        return std::make_shared<const RigColumns>(clips);
    }
};

TEST_F(RigTest, BonesFollowTheClipAndOthersTheirDefaults) {
    hips.SetLocalPosition({1, 2, 3});
    hips.SetLocalRotation(Quaternion::Euler(0, 90, 0));
    const auto walk = MakeClip("walk", 2, "Hips", {4, 0, 0}), wave = MakeClip("wave", 1, "Hips/Arm", {0, 8, 0});
    // A null among the clips is passed over, and "Hips/Arm" has no object yet, so its column stays
    // without a bone.
    rig.Bind(*figure->transform, ColumnsOf({walk, nullptr, wave}));
    // The clip takes 2 seconds to reach x = 4, so 0.5 gives 1. Times beyond either end stay at
    // that end, and one that is not a number counts as the start.
    for (const auto& [time, x] : {std::pair(0.5, 1.0f), {2.0, 4.0f}, {9.0, 4.0f}, {-1.0, 0.0f}, {std::nan(""), 0.0f}}) {
        Show(*walk, time);
        EXPECT_EQ(hips.GetLocalPosition(), Vector3(x, 0, 0)) << time;
        EXPECT_EQ(hips.GetLocalRotation(), Quaternion::Euler(0, 90, 0));
    }
    // This clip does not move the hips, so they return to where they stood at Bind instead of
    // staying where the other clip left them.
    Show(*wave, 0.5);
    EXPECT_EQ(hips.GetLocalPosition(), Vector3(1, 2, 3)) << "its default";

    // A bone added later counts from the next activation on. The others keep their defaults, wherever they stand by then.
    Transform& arm = *SceneObject::Make("Arm", &hips)->transform;
    hips.SetLocalPosition({7, 7, 7});
    const auto columns = ColumnsOf({walk, wave});
    for (const bool isActivated : {false, true}) {
        // The first pass still has the old binding, without the arm, which stays at 0. The second
        // binds again after the figure was switched off and on, and half of 8 gives 4.
        if (isActivated) figure->SetActive(false), figure->SetActive(true);
        if (isActivated) rig.Bind(*figure->transform, columns);
        Show(*wave, 0.5);
        EXPECT_EQ(hips.GetLocalPosition(), Vector3(1, 2, 3));
        EXPECT_EQ(arm.GetLocalPosition(), Vector3(0, isActivated ? 4 : 0, 0));
    }
}

// Whoever moves the figure, with whichever clips.
TEST_F(RigTest, DefaultsAreHowTheBonesStoodAtFirst) {
    hips.SetLocalPosition({1, 2, 3});
    const auto walk = MakeClip("walk", 1, "Hips", {4, 0, 0}), blink = MakeClip("blink", 1, "Eye", {});
    // Copied before any Bind, so this rig has never seen the hips at their first place. It still
    // has to come up with (1, 2, 3) after the other rig has moved them.
    Rig other = rig;
    rig.Bind(*figure->transform, ColumnsOf({walk}));
    Show(*walk, 1);
    rig.Bind(*figure->transform, ColumnsOf({blink}));
    for (Rig* one : {&rig, &other}) {
        one->Bind(*figure->transform, ColumnsOf({walk, blink}));
        one->Sample(*blink, 0, pose);
        one->Write(pose);
        EXPECT_EQ(hips.GetLocalPosition(), Vector3(1, 2, 3));
        // Moves the hips away, so that the second rig cannot pass on what the first one wrote.
        hips.SetLocalPosition({});
    }
}

// The next object gets the place of the one that went.
TEST_F(RigTest, BonesThatAreGoneAreLeftAlone) {
    const auto walk = MakeClip("walk", 1, "Hips", {4, 0, 0});
    rig.Bind(*figure->transform, ColumnsOf({walk}));
    // Read while the hips still exist.
    const uint32_t slot = hips.Slot();
    DestroyNow(hips.sceneObject);
    Show(*walk, 1);
    Objects::Sweep();
    const auto other = SceneObject::Make("other", figure->transform);
    // Without the same slot the test would prove nothing: a rig that knew its bones by slot alone
    // would now move the new object to (4, 0, 0).
    ASSERT_EQ(other->transform->Slot(), slot);
    Show(*walk, 1);
    EXPECT_EQ(other->transform->GetLocalPosition(), Vector3::zero);
}

TEST_F(RigTest, LayoutRectanglesMoveWithTheirAnchors) {
    auto* label = SceneObject::Make("Label", figure->transform)->AddComponent<RectTransform>();
    const auto slide = MakeClip("slide", 1, "Label", {40, 20, 0});
    rig.Bind(*figure->transform, ColumnsOf({slide}));
    Show(*slide, 0.5);
    EXPECT_EQ(label->GetAnchoredPosition(), Vector2(20, 10));
}

TEST_F(RigTest, PosesMixTheShortWay) {
    const auto columns = ColumnsOf({MakeClip("a", 1, "Hips", {}), MakeClip("b", 1, "", {})});
    rig.Bind(*figure->transform, columns);
    Rig::Pose a = rig.Defaults(), b = a;
    const Quaternion turned = Quaternion::Euler(0, 90, 0);
    for (size_t column : {0, 1}) {
        // Rows 0 to 3 of a pose are x, y, z and w of the rotation. Mixed as they stand, identity
        // and this one would give a turn of -135 degrees. Mix has to flip the sign of one of them
        // to arrive at 45.
        b.At(1)[column] = -turned.y, b.At(3)[column] = -turned.w; // the same rotation, from the other side
        b.At(Rig::Pose::Position)[column] = 8;
    }
    // A 1 in the mask leaves that column as it is in the first pose. Columns follow the order of
    // the clips: 0 is the hips, 1 the figure itself.
    Rig::Mix(a, b, 0.5f, std::array<uint8_t, 2>{0, 1});
    rig.Write(a);
    EXPECT_EQ(hips.GetLocalRotation(), Quaternion::Euler(0, 45, 0));
    EXPECT_EQ(hips.GetLocalPosition(), Vector3(4, 0, 0));
    EXPECT_EQ(figure->transform->GetLocalPosition(), Vector3::zero) << "masked out";
}

TEST(AnimationClipTest, TimesRunOnInLoops) {
    const auto clip = MakeClip("clip", 2, "", {});
    const auto wrap = [&](WrapMode mode, double time) {
        clip->wrapMode = mode;
        return clip->Wrap(time);
    };
    // The clip is 2 long. Loop takes whole rounds off, 5 - 4 = 1. PingPong runs back on every
    // second round, so 2.5 becomes 4 - 2.5 = 1.5, and 4.5 is 0.5 into the next way forth.
    EXPECT_EQ(wrap(WrapMode::Default, 5), 2);
    EXPECT_EQ(wrap(WrapMode::ClampForever, -1), 0);
    EXPECT_EQ(wrap(WrapMode::Loop, 5), 1);
    EXPECT_EQ(wrap(WrapMode::PingPong, 2.5), 1.5);
    EXPECT_EQ(wrap(WrapMode::PingPong, 4.5), 0.5);
}

// Counts and indices of a download may lie.
TEST(AnimationClipTest, DamagedClipsAreNoClips) {
    const auto check = [](auto damage) {
        const auto clip = MakeClip("clip", 1, "Hips", {1, 2, 3});
        damage(*clip);
        // The hook of the type is called by hand, on a clip that was sound until the damage.
        clip->GetType().afterRestore(*clip);
    };
    // An unharmed clip has to pass, or the throws below could have any cause.
    EXPECT_NO_THROW(check([](AnimationClip&) {}));
    EXPECT_THROW(check([](AnimationClip& clip) { clip.rowCount = 3; }), std::runtime_error);
    EXPECT_THROW(check([](AnimationClip& clip) { clip.rowCount = -2; }), std::runtime_error);
    // There is one path, so 0 is the only index a bone may have.
    EXPECT_THROW(check([](AnimationClip& clip) { clip.positions.bones[0] = 1; }), std::runtime_error);
    EXPECT_THROW(check([](AnimationClip& clip) { clip.rotations.bones = {0}; }), std::runtime_error);
    EXPECT_THROW(check([](AnimationClip& clip) { clip.length = std::nanf(""); }), std::runtime_error);
}

} // namespace
