/*
 * Plays clips by name on an Animation component, without a state machine, and checks where they
 * put a sail, which states stay enabled and which events ring. Each clip moves the sail evenly
 * from 0 to its own place, so its position gives away both time and weight. Frames are stepped by
 * hand at a fixed rate, and the frame that starts a clip shows its beginning. Events write to a
 * shared log and may run a hook that interferes with the playing.
 */
#include "engine/animation/Animation.h"
#include "engine/animation/Clips.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"
#include "support/pictures/Allocations.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

std::string log;
std::function<void()> react;

// Hears events of clips.
struct Bell : Behaviour {
    ENGINE_TYPE(Bell, Behaviour)

public:
    // The number tells the event at the start, 0, from the one halfway, which carries the clip's
    // end position.
    void OnRing(float number) {
        log += "ring " + std::to_string(static_cast<int>(number)) + "; ";
        if (react) react();
    }
};
ENGINE_DESCRIBE(Bell) { type.Method("OnRing", &Bell::OnRing); }

// A mill with a sail, which each clip moves from 0 to another place.
struct ClipAnimationTest : testing::Test {
    // Has to be declared before the two references, which are made from it. They are no longer
    // valid once a test destroys the mill.
    const Ref<SceneObject> mill = SceneObject::Make("mill");
    Transform& sail = *SceneObject::Make("Sail", mill->transform)->transform;
    Animation& animation = *mill->AddComponent<Animation>();

    ClipAnimationTest() {
        log.clear();
        // Clips start only when a test says so.
        animation.playAutomatically = false;
        mill->AddComponent<Bell>();
        Add("turn", 1, 10, WrapMode::Loop);
        Add("open", 1, 20, WrapMode::Default);
        Add("lift", 1, 40, WrapMode::ClampForever);
    }
    ~ClipAnimationTest() override {
        // Cleared first, as it may refer to variables of the finished test.
        react = nullptr;
        Time::captureFramerate = 0;
        if (mill) DestroyNow(mill.Get());
        Objects::Sweep();
    }
    // The clip set last becomes the default, which makes it "lift" after the constructor.
    void Add(const std::string& name, float length, float x, WrapMode mode) {
        const Ref<AnimationClip> clip = MakeClip(name, length, "Sail", {x, 0, 0});
        clip->wrapMode = mode;
        clip->AddEvent({0, "OnRing", 0});
        clip->AddEvent({0.5f * length, "OnRing", x});
        animation.SetClip(clip.Get());
    }
    float X() const { return sail.GetLocalPosition().x; }
    std::string Playing() const {
        std::string names;
        for (const Ref<AnimationState>& state : animation.GetStates())
            if (state->enabled) names += state->name + " ";
        return names;
    }
};

TEST_F(ClipAnimationTest, ClipsEndLoopOrHold) {
    EXPECT_FALSE(animation.Play("jump"));
    EXPECT_TRUE(animation.Play("turn"));
    Frames(10, 0.1);
    EXPECT_EQ(X(), 0) << "the start comes first";
    // Twelve more frames reach 1.2 seconds, which is 0.2 into the second cycle, so 10 * 0.2 = 2.
    // The normalized time is not wrapped.
    Frames(10, 1.2);
    EXPECT_NEAR(X(), 2, 1e-4f);
    EXPECT_NEAR(animation.Find("turn")->GetNormalizedTime(), 1.2, 1e-6);
    EXPECT_TRUE(animation.Play("open"));
    EXPECT_EQ(Playing(), "open ");
    // Ten frames reach only 0.9, as the first shows 0. The eleventh shows the end, then switches
    // the state off and rewinds it.
    Frames(10, 1);
    EXPECT_EQ(Playing(), "open ");
    Frames(10, 0.1);
    EXPECT_EQ(X(), 20) << "its last pose";
    EXPECT_EQ(Playing(), "");
    EXPECT_EQ(animation.Find("open")->time, 0);
    sail.SetLocalPosition({5, 0, 0});
    Frames(10, 0.2);
    EXPECT_EQ(X(), 5) << "nobody moves it now";
    EXPECT_TRUE(animation.Play()) << "the last one is the default";
    // ClampForever holds the last pose and stays enabled until it is stopped.
    Frames(10, 3);
    EXPECT_EQ(X(), 40);
    EXPECT_TRUE(animation.IsPlaying("lift"));
    animation.Stop();
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_EQ(log, "ring 0; ring 10; ring 0; ring 0; ring 20; ring 0; ring 40; ");

    AnimationState& open = *animation.Find("open");
    // Backwards from the end: six frames go from 1 to 0.5, five more to the start, where the clip
    // ends.
    open.speed = -1;
    open.SetNormalizedTime(1);
    animation.Play("open");
    Frames(10, 0.6);
    EXPECT_NEAR(X(), 10, 1e-4f);
    Frames(10, 0.5);
    EXPECT_EQ(X(), 0);
    EXPECT_FALSE(animation.IsPlaying());
}

TEST_F(ClipAnimationTest, GoesOnAfterADivisionBy0) {
    AnimationState& turn = *animation.Find("turn");
    animation.Play("turn");
    // In the second round the time stands at 0.2 when the speed turns infinite. Reaching 2 after
    // two normal frames shows that it was put back to 0.
    for (const float odd : {NAN, INFINITY}) {
        turn.speed = odd;
        Frames(10, 0.3);
        turn.speed = 1;
        Frames(10, 0.2);
        EXPECT_NEAR(X(), 2, 1e-4f);
        animation.Blend("turn", odd);
        Frames(10, 0.3);
        // Brings the weight back to 1 within the two frames below, whatever the odd weight has
        // left.
        animation.CrossFade("turn", 0.1f);
        turn.time = 0;
        Frames(10, 0.2);
        EXPECT_NEAR(X(), 2, 1e-4f);
    }
}

TEST_F(ClipAnimationTest, WeightsFadeAndLayersLieOverEachOther) {
    AnimationState &turn = *animation.Find("turn"), &lift = *animation.Find("lift");
    sail.SetLocalPosition({4, 0, 0}); // where it rests
    animation.Play("turn");
    lift.speed = turn.speed = 0;
    // Just short of the end, because a looping clip at exactly 1 would be back at 0. With speeds
    // of 0 only the weights move the sail.
    lift.time = turn.time = 1 - 1e-9;
    // The weight of lift grows by 0.2 a frame, so the second frame gives 40 * 0.2 + 10 * 0.8 = 16.
    animation.CrossFade("lift", 0.5f);
    for (const float x : {10, 16, 22, 28, 34, 40, 40}) {
        Frames(10, 0.1);
        EXPECT_NEAR(X(), x, 1e-3f);
    }
    EXPECT_EQ(Playing(), "lift ");
    animation.Blend("lift", 0.25f, 0);
    Frames(10, 0.1);
    EXPECT_NEAR(X(), 40 * 0.25f + 4 * 0.75f, 1e-3f) << "the rest of the weight";
    // The finished fade has ended turn, so its time is set again.
    turn.time = 1 - 1e-9;
    // Weights that add up to more than 1 are divided by their sum; below 1 the resting place fills
    // the gap, as above.
    animation.Blend("turn", 3, 0);
    Frames(10, 0.1);
    EXPECT_NEAR(X(), (40 * 0.25f + 10 * 3) / 3.25f, 1e-3f) << "too much";
    // The higher layer takes its 0.25 first and leaves 0.75 to the one below, however large the
    // weight there.
    lift.layer = 1;
    Frames(10, 0.1);
    EXPECT_NEAR(X(), 40 * 0.25f + 10 * 0.75f, 1e-3f);
}

TEST_F(ClipAnimationTest, SwitchingItOnPlaysTheDefaultClipAnew) {
    // Setting a clip again makes it the default without adding a fourth state.
    animation.SetClip(animation.Find("open")->clip.Get());
    animation.playAutomatically = true;
    // Six frames from the start reach 0.5 and so 20 * 0.5 = 10; going on from before would give
    // another place.
    const auto restart = [&](auto&& switchTo) {
        switchTo(false), switchTo(true);
        Frames(10, 0.6);
        EXPECT_NEAR(X(), 10, 1e-4f);
    };
    restart([&](bool on) { animation.SetEnabled(on); });
    restart([&](bool on) { mill->SetActive(on); });
    const Ref<SceneObject> copy = Instantiate(mill);
    EXPECT_EQ(copy->GetComponent<Animation>()->GetStates().size(), 3u);
    EXPECT_NE(copy->GetComponent<Animation>()->Find("open"), animation.Find("open"));
    Frames(10, 0.6);
    EXPECT_NEAR(copy->transform->Find("Sail")->GetLocalPosition().x, 10, 1e-4f);
    // The fixture destroys only the mill.
    DestroyNow(copy.Get());
}

TEST_F(ClipAnimationTest, SteadyFramesAllocateNothing) {
    animation.Find("turn")->layer = 1;
    animation.Play("lift");
    animation.Blend("turn", 0.5f);
    // Lets buffers grow to their size before counting. The log gets its room as well, since events
    // go on ringing.
    Frames(60, 2);
    log.reserve(1000);
    const size_t before = CountAllocations();
    Frames(60, 3);
    EXPECT_EQ(CountAllocations() - before, 0u);
}

TEST_F(ClipAnimationTest, EventsMayEndAnything) {
    react = [&] { animation.Stop(); };
    animation.Play("turn");
    Frames(10, 0.3);
    EXPECT_FALSE(animation.IsPlaying());
    // The mill is switched off in the first ring of turn, so the one due from lift is not heard.
    react = [&] { mill->SetActive(false); };
    animation.Play("turn");
    animation.Blend("lift");
    Frames(10, 0.3);
    EXPECT_EQ(std::exchange(log, ""), "ring 0; ring 0; ");
    mill->SetActive(true);
    // Switched on again, turn goes on to its event halfway without ringing its start anew. The
    // remaining frames have to run without the mill.
    react = [&] { DestroyNow(mill.Get()); };
    Frames(10, 2);
    EXPECT_FALSE(mill);
    EXPECT_EQ(log, "ring 10; ");
}

} // namespace
