/*
 * Plays state machines frame by frame and compares what they tell, and where they put a bone, with
 * exact expectations. Controllers and clips are written as JSON text into a bundle in a temporary
 * folder and loaded from there, so loading is exercised too. State behaviours, clip events and
 * debug messages all append to one shared log, which makes the order between them part of what is
 * checked. A shared hook lets a test act from within such a call. Both are globals, so the fixture
 * has to reset them around each test.
 */
#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Clips.h"
#include "engine/content/AssetBundle.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"
#include "engine/ui/controls/Selectable.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

std::string log;
std::function<void(Animator&, const std::string& call)> react;

// Notes what it hears, and of an update which of some moments of a cycle it has passed.
struct Diary : StateMachineBehaviour {
    ENGINE_TYPE(Diary, StateMachineBehaviour)

public:
    // Off unless a test asks for it, since the number of updates depends on the frame rate and
    // would drown the other entries.
    static inline bool withUpdates;
    std::string state;
    // Fractions of a cycle, from 0 to below 1, filled from the controller's JSON like the state's
    // name.
    std::vector<float> moments;

    void OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int) override {
        Note(animator, "enter " + state);
        // A little before the time of entry, so that a moment at 0 counts as passed in the first
        // update: floor(0 - 0) = 0 is greater than floor(-0.0001) = -1.
        time = info.normalizedTime - 0.0001f;
    }
    void OnStateUpdate(Animator& animator, const AnimatorStateInfo& info, int) override {
        // A moment is passed when the whole part of the time since it grows. For 0.5, going from
        // 1.4 to 1.6 gives floor(0.9) = 0 and floor(1.1) = 1, so it works in later cycles too. A
        // step over several cycles still notes a moment once.
        for (const float moment : moments)
            if (std::floor(info.normalizedTime - moment) > std::floor(time - moment))
                Note(animator, state + std::to_string(moment).substr(0, 4));
        // Has to follow the loop, which compares with the time of the update before.
        time = info.normalizedTime;
        if (withUpdates) Note(animator, "update " + state);
    }
    void OnStateExit(Animator& animator, const AnimatorStateInfo&, int) override { Note(animator, "exit " + state); }

private:
    float time = 0;

    void Note(Animator& animator, const std::string& call) {
        // Written before the reaction runs, so whatever the reaction causes stands behind the call
        // that caused it.
        log += call + "; ";
        if (react) react(animator, call);
    }
};
// The controllers below fill the fields by these names.
ENGINE_DESCRIBE(Diary) { type.Field("state", &Diary::state).Field("moments", &Diary::moments); }

// Hears events of clips.
struct Feet : Behaviour {
    ENGINE_TYPE(Feet, Behaviour)

public:
    // Shared by all Feet, so a test has to clear them before the variables they capture are gone.
    static inline std::function<void(Feet&)> onEnable, onDisable;

    // The number is the event's floatParameter, cut to an integer to keep the log short: 2.0
    // becomes "step 2".
    void OnStep(float foot) {
        log += "step " + std::to_string(static_cast<int>(foot)) + "; ";
        // Needs an Animator on the same object whenever a reaction is set.
        if (react) react(*GetComponent<Animator>(), "step");
    }
    void OnEnable() override {
        if (onEnable) onEnable(*this);
    }
    void OnDisable() override {
        if (onDisable) onDisable(*this);
    }
};
// Clip events find the method by this name. OnLost is not described here, which one test relies
// on.
ENGINE_DESCRIBE(Feet) { type.Method("OnStep", &Feet::OnStep); }

// Owns what a test makes: the folder, the texts of the bundle and the figures. Its constructor and
// destructor bring the global state back to a known start, as that outlives a single test.
struct AnimatorTest : testing::Test {
    const TemporaryFolder folder;
    Builder::TextBundles texts;
    std::vector<Ref<SceneObject>> figures;

    AnimatorTest() {
        log.clear();
        Diary::withUpdates = false;
        // Messages go into the same log in braces, so an unexpected one breaks the next
        // comparison.
        Debug::messageReceived = [](const std::string& text, const std::string&, LogType) { log += "{" + text + "}; "; };
    }
    // The hooks go first, because they may refer to variables of the finished test and destroying
    // a figure could still call them. The figures go before the bundles whose clips they play.
    ~AnimatorTest() override {
        Debug::messageReceived = nullptr;
        react = nullptr;
        Feet::onEnable = Feet::onDisable = nullptr;
        Time::captureFramerate = 0;
        // A test may have destroyed a figure itself, which leaves its reference empty.
        for (const auto& figure : figures)
            if (figure) DestroyNow(figure.Get());
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
    }

    // A clip that takes the bone from 0 to x.
    void AddClip(const std::string& name, float length, const std::string& more = "", const std::string& bone = "Hips", int x = 12) {
        // Two rows of x, y and z for one bone: the origin, then (x, 0, 0). Halfway through a clip
        // with the default 12 the bone is at 6. The additional text goes inside the clip's object,
        // so it must begin with a comma.
        texts.Add("clips", name + ".asset",
                  R"({ "AnimationClip": { "length": )" + std::to_string(length) + R"(, "rowCount": 2, "paths": [")" + bone +
                      R"("], "positions": { "bones": [0], "values": [0, 0, 0, )" + std::to_string(x) + ", 0, 0] }" + more + "} }");
    }
    // Writes out all texts added so far, so clips and other controllers have to be added before
    // this call. A controller with mistakes makes it throw, which mistakeIn below depends on.
    Ref<RuntimeAnimatorController> Load(const std::string& content) {
        texts.Add("clips", "figure.controller", content);
        texts.Write("clips", folder / "clips");
        return AssetBundle::LoadFromFile(folder / "clips")->LoadAsset<RuntimeAnimatorController>("figure");
    }
    // The controller may be null. Whether Feet comes before or after the Animator decides which of
    // the two hears first that the object is switched on or off.
    Animator& Make(const Ref<RuntimeAnimatorController>& controller, bool withFeetFirst = false) {
        // Kept in the list so that the destructor destroys it; the returned Animator lives only as
        // long as this object.
        const Ref<SceneObject> figure = figures.emplace_back(SceneObject::Make("figure"));
        SceneObject::Make("Hips", figure->transform);
        if (withFeetFirst) figure->AddComponent<Feet>();
        auto* animator = figure->AddComponent<Animator>();
        animator->SetController(controller.Get());
        return *animator;
    }

    // Empties the log as well, so each comparison sees only what came since the last one.
    static std::string Take() { return std::exchange(log, {}); }
    // The bone may be a path such as "Hips/Arm" and has to exist, as the result of Find is used
    // unchecked.
    static float X(const Animator& animator, const char* bone = "Hips") { return animator.transform->Find(bone)->GetLocalPosition().x; }
};

// A trigger leads from idle to attack with a fade, attack gives way to finish at its end without
// one, and finish fades back to idle by itself. The moment at 0.98 lies so close to the end of
// attack that a slow frame passes both at once.
const std::string chain = R"({ "AnimatorController": {
    "parameters": [ { "name": "hit", "type": "Trigger" } ],
    "layers": [ { "name": "Base Layer", "states": [
        { "name": "idle", "clip": "idle.asset", "behaviours": [ { "Diary": { "state": "idle" } } ],
          "transitions": [ { "target": "attack", "duration": 0.1, "conditions": [ { "parameter": "hit" } ] } ] },
        { "name": "attack", "clip": "attack.asset", "behaviours": [ { "Diary": { "state": "attack", "moments": [0, 0.5, 0.98] } } ],
          "transitions": [ { "target": "finish", "exitTime": 1 } ] },
        { "name": "finish", "clip": "finish.asset", "behaviours": [ { "Diary": { "state": "finish", "moments": [0.5] } } ],
          "transitions": [ { "target": "idle", "exitTime": 0.9, "duration": 0.1 } ] } ] } ] } })";

TEST_F(AnimatorTest, AChainOfStatesIsTheSameAtAnyFrameRate) {
    AddClip("idle", 1, R"(, "wrapMode": "Loop")");
    AddClip("attack", 0.4f, R"(, "wrapMode": "Loop")");
    AddClip("finish", 0.3f);
    const auto controller = Load(chain);
    // At 10 frames a second a step is 0.1 / 0.4 = 0.25 of attack's cycle, so the step from 0.75 to
    // 1 has to tell of 0.98 before the exit.
    for (const int rate : {60, 30, 15, 10}) {
        // Figures of earlier rounds go on standing in idle. It has no moments and updates are not
        // noted, so they add nothing to the log.
        Animator& animator = Make(controller);
        Frames(rate, 0.5);
        animator.SetTrigger("hit");
        Frames(rate, 2);
        // With a fade the new state enters before the old one exits; without one, as from attack
        // to finish, the exit comes first.
        EXPECT_EQ(Take(), "enter idle; enter attack; attack0.00; exit idle; attack0.50; attack0.98; exit attack; enter finish; finish0.50; "
                          "enter idle; exit finish; ")
            << rate;
    }
}

TEST_F(AnimatorTest, ClipEventsFireOnceACycle) {
    // The events are not listed in the order of their times, yet have to be called in it.
    AddClip("walk", 1, R"(, "wrapMode": "Loop", "events": [ { "time": 0.98, "functionName": "OnStep", "floatParameter": 2 },
        { "time": 0.5, "functionName": "OnStep", "floatParameter": 1 }, { "time": 1, "functionName": "OnLost" } ])");
    const auto controller =
        Load(R"({ "AnimatorController": { "layers": [ { "states": [ { "name": "walk", "clip": "walk.asset" } ] } ] } })");
    // 3.2 seconds hold three passes of 0.5 and 0.98; the fourth would begin at 3.5. Both rounds
    // share one clip, and its missing method is told of only once, in the first round.
    for (const int rate : {60, 5}) {
        Animator& animator = Make(controller, true);
        Frames(rate, 3.2);
        // Otherwise this figure would go on stepping in the next round and mix into its log.
        animator.SetEnabled(false);
        EXPECT_EQ(Take(),
                  rate == 60
                      ? "step 1; step 2; {[AnimationClip]walk, nothing on figure has a method OnLost}; step 1; step 2; step 1; step 2; "
                      : "step 1; step 2; step 1; step 2; step 1; step 2; ");
    }
}

// Three states of a second each, without transitions.
const std::string plain = R"({ "AnimatorController": {
    "parameters": [ { "name": "level", "type": "Int", "value": 3 }, { "name": "speed", "value": 1 }, { "name": "isOpen", "type": "Bool" } ],
    "layers": [ { "name": "Base Layer", "defaultState": "a", "states": [
        { "name": "c", "path": "Attack.c", "clip": "c.asset", "tag": "far", "behaviours": [ { "Diary": { "state": "c" } } ] },
        { "name": "a", "clip": "a.asset", "speedParameter": "speed", "behaviours": [ { "Diary": { "state": "a" } } ] },
        { "name": "b", "clip": "b.asset", "speed": 2, "behaviours": [ { "Diary": { "state": "b" } } ] } ] } ] } })";

// The clips of the controller above end at different places, 0 for a, 12 for b and 24 for c, so
// the bone's position tells which states are at work. The default state a is not the first in the
// list, and b runs at double speed, so it takes half a second.
struct PlainTest : AnimatorTest {
    Ref<RuntimeAnimatorController> controller;

    PlainTest() {
        AddClip("a", 1, "", "Hips", 0);
        AddClip("b", 1);
        AddClip("c", 1, R"(, "wrapMode": "Loop")", "Hips", 24);
        controller = Load(plain);
    }
};

TEST_F(PlainTest, TheOrderOfTheCalls) {
    Diary::withUpdates = true;
    Animator& animator = Make(controller);
    // A single frame of 0.1 seconds and what was heard in it.
    const auto frame = [] {
        Frames(10, 0.1);
        return Take();
    };
    EXPECT_EQ(frame(), "enter a; update a; ");
    animator.Play("a");
    EXPECT_EQ(frame(), "update a; ") << "it is on already";
    // Both calls come before the next frame, so b is neither entered nor left.
    animator.Play("b");
    animator.Play("c", -1, 0.5f); // the last one counts
    EXPECT_EQ(frame(), "exit a; enter c; update c; ");
    // Exactly 0.5, because the frame that starts a state adds none of its own time.
    EXPECT_EQ(animator.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.5f);
    // The fade starts in the next frame at 0 and stands at 0.1 and 0.2 seconds in the two after
    // it. So c exits in the third frame, the first beyond 0.15.
    animator.CrossFadeInFixedTime("a", 0.15f);
    EXPECT_EQ(frame(), "update c; enter a; update a; ");
    EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName("c")) << "that is left";
    // Fading to the state that is already fading in changes nothing: there is no second enter, and
    // c still exits after the 0.15 seconds of the first fade.
    animator.CrossFade("a", 0.5f);
    EXPECT_EQ(frame(), "update c; update a; ") << "it is on its way";
    EXPECT_EQ(frame(), "update c; update a; exit c; ");
    animator.CrossFade("b", 0.5f); // of half a second
    frame();
    // Cuts short the fade from a to b: a exits, b still has its update of this frame, and only
    // then b gives way to c.
    animator.CrossFade("c", 0);
    EXPECT_EQ(frame(), "exit a; update b; exit b; enter c; update c; ");
    animator.CrossFade("b", 1);
    frame();
    // Unlike the fade of no length above, Play drops both states of a running fade without a last
    // update of either.
    animator.Play("a");
    EXPECT_EQ(frame(), "exit c; exit b; enter a; update a; ");
}

// What fades out is what was to be seen.
TEST_F(PlainTest, AnInterruptedFadeGoesOnFromItsPose) {
    Animator& animator = Make(controller);
    Frames(10, 0.1);
    EXPECT_EQ(X(animator), 0);
    animator.Play("c", -1, 0.5f);
    animator.Update(0);
    EXPECT_EQ(X(animator), 12);
    // The fade begins while the animator stands still, so the update of 0.1 below is the first to
    // move it: a quarter of 0.4 seconds.
    animator.speed = 0;
    animator.CrossFadeInFixedTime("a", 0.4f);
    animator.Update(0);
    animator.speed = 1;
    animator.Update(0.1f); // 14.4 by 3/4, 0 by 1/4
    EXPECT_NEAR(X(animator), 10.8f, 1e-4f);
    // The update that starts this fade leaves the bone at 10.8. That mixed pose, not c or a alone,
    // is what now fades out.
    animator.CrossFadeInFixedTime("b", 0.4f);
    animator.Update(0.1f);
    EXPECT_NEAR(X(animator), 10.8f, 1e-4f);
    animator.Update(0.1f); // b has come to 2.4
    EXPECT_NEAR(X(animator), 10.8f * 0.75f + 2.4f * 0.25f, 1e-4f);
    // By now the fade is over and b has run past its end: 0.2 + 0.5 * 2 = 1.2 cycles.
    animator.Update(0.5f);
    EXPECT_NEAR(X(animator), 12, 1e-4f) << "the last pose holds";
}

TEST_F(PlainTest, StatesAndParametersAreFoundByTextAndHash) {
    // Fixed numbers, so that a change of the hash function shows. The hash is signed and may be
    // negative.
    EXPECT_EQ(Animator::StringToHash("idle"), -601574123);
    EXPECT_EQ(Animator::StringToHash("run"), 1349952704);
    EXPECT_EQ(Animator::StringToHash(""), 0);
    Animator& animator = Make(controller);
    // A state answers to its name, to its path and to its path behind the layer's name, in
    // HasState, Play and IsName alike.
    for (const char* name : {"c", "Attack.c", "Base Layer.Attack.c"}) {
        EXPECT_TRUE(animator.HasState(0, Animator::StringToHash(name)));
        EXPECT_FALSE(animator.HasState(1, Animator::StringToHash(name)));
        // Back to a first, so that each way of naming c has to bring about a change of its own.
        animator.Play("a");
        animator.Update(0);
        animator.Play(Animator::StringToHash(name), 0);
        animator.Update(0);
        EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName(name));
    }
    animator.SetInteger(Animator::StringToHash("level"), 7);
    EXPECT_EQ(animator.GetInteger("level"), 7);
    // Drops the entries of the states entered above, as only messages count below.
    Take();
    // Each mistake is made twice but told once. Setting and getting level as a Float share a
    // single message.
    for (int i = 0; i < 2; ++i) {
        animator.SetFloat("level", 2);
        EXPECT_EQ(animator.GetFloat("level"), 0) << "of another type";
        animator.Play("jump");
        animator.Play("a", 5);
    }
    EXPECT_EQ(Take(), "{[Animator]figure has no parameter \"level\" of type Float}; {[Animator]figure has no state \"jump\"}; "
                      "{[Animator]figure has no state \"a\" in layer 5}; ");
    // A layer that does not exist gives an empty info rather than an error.
    EXPECT_EQ(animator.GetCurrentAnimatorStateInfo(5).length, 0);
    EXPECT_FALSE(Make(nullptr).GetBool("isOpen"));
}

TEST_F(PlainTest, LengthsAreRealSeconds) {
    Animator& animator = Make(controller);
    animator.SetFloat("speed", 4);
    EXPECT_EQ(animator.GetCurrentAnimatorStateInfo(0).length, 0.25f) << "of the default state, before the first evaluation";
    // 0.25 seconds at half the animator's speed and four times the state's speed make 0.25 * 0.5 *
    // 4 = 0.5 of a cycle.
    animator.speed = 0.5f;
    animator.Update(0);
    animator.Update(0.25f);
    const AnimatorStateInfo info = animator.GetCurrentAnimatorStateInfo(0);
    EXPECT_EQ(info.normalizedTime, 0.5f);
    EXPECT_EQ(info.speedMultiplier, 4);
    EXPECT_FALSE(info.loop);
    // Each value serves both as the speed and as the elapsed seconds. None may leave a length of 0
    // or a position that is not finite.
    for (const float odd : {0.0f, -1.0f, std::nanf(""), std::numeric_limits<float>::infinity()}) {
        animator.SetFloat("speed", odd);
        animator.Update(odd);
        EXPECT_GT(animator.GetCurrentAnimatorStateInfo(0).length, 0) << odd;
        EXPECT_TRUE(std::isfinite(X(animator))) << odd;
    }
    // The speed parameter is still infinite from the loop above. An odd starting time counts as 0
    // all the same.
    for (const float odd : {NAN, INFINITY}) {
        animator.Play("a", 0, odd);
        animator.Update(0);
        EXPECT_EQ(animator.GetCurrentAnimatorStateInfo(0).normalizedTime, 0) << odd;
    }
}

// The component's switch only halts it; the object's begins anew. What stands beside it saves and restores, before or after it.
TEST_F(PlainTest, SwitchingOffAndOn) {
    for (const bool withFeetFirst : {false, true}) {
        Animator& animator = Make(controller, withFeetFirst);
        if (!withFeetFirst) animator.sceneObject->AddComponent<Feet>();
        animator.SetInteger("level", 8);
        animator.Play("b");
        // The first of the three frames starts b, the other two bring it to 2 * 0.1 * 2 = 0.4. The
        // frames while it is off add nothing, and the one after adds 0.2, which makes 0.6.
        Frames(10, 0.3);
        animator.SetEnabled(false);
        Frames(10, 0.3);
        animator.SetEnabled(true);
        Frames(10, 0.1);
        EXPECT_NEAR(animator.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.6f, 1e-5f);
        EXPECT_EQ(animator.GetInteger("level"), 8);
        // Between BeginDrive and EndDrive frames do not advance the state machine.
        animator.BeginDrive();
        Frames(10, 0.3);
        animator.EndDrive();
        EXPECT_NEAR(animator.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.6f, 1e-5f) << "it stood still, too";

        SceneObject& figure = *animator.sceneObject;
        figure.SetActive(false);
        // While the object is off, setting and playing have no effect, but the last values can
        // still be read.
        animator.SetInteger("level", 9);
        animator.Play("c");
        EXPECT_EQ(animator.GetInteger("level"), 8) << "still to be read";
        figure.SetActive(true);
        EXPECT_EQ(animator.GetInteger("level"), 3);
        EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName("a"));
        Take();

        // Feet keeps these while the object is off. Depending on the order of the components it
        // reads after the Animator was switched off or writes before it is switched on, and both
        // have to work.
        int level = 0, state = 0;
        Feet::onDisable = [&](Feet&) {
            level = animator.GetInteger("level"), state = animator.GetCurrentAnimatorStateInfo(0).fullPathHash;
        };
        Feet::onEnable = [&](Feet&) {
            animator.SetInteger("level", level);
            animator.Play(state);
            // One Diary for each of the three states, to be had even if Feet is switched on before
            // the Animator.
            EXPECT_EQ(animator.GetBehaviours<Diary>().size(), 3u);
        };
        animator.SetInteger("level", 5);
        animator.Play("b");
        Frames(10, 0.1);
        figure.SetActive(false);
        figure.SetActive(true);
        Frames(10, 0.1);
        EXPECT_EQ(animator.GetInteger("level"), 5);
        EXPECT_EQ(Take(), "enter b; enter b; ") << "no exit, and nothing of the default state";
        // The hooks refer to variables of this round, and the next round's figure must not call
        // them when Feet is added.
        Feet::onEnable = Feet::onDisable = nullptr;
    }
}

TEST_F(PlainTest, CallsEndWithTheirOwner) {
    Diary::withUpdates = true;
    Animator &first = Make(controller), &second = Make(controller), &third = Make(controller);
    // Runs one frame in which the first animator, on the given call, does something to itself or
    // to the others, and returns all that was heard.
    const auto run = [&](const std::string& when, const std::function<void()>& what) {
        react = [&, what](Animator& animator, const std::string& call) {
            if (&animator == &first && call == when) what();
        };
        Frames(10, 0.1);
        react = nullptr;
        return Take();
    };
    // Having switched itself off, the first loses its update; the other two are told everything.
    EXPECT_EQ(run("enter a", [&] { first.sceneObject->SetActive(false); }), "enter a; enter a; update a; enter a; update a; ");
    first.sceneObject->SetActive(true);
    // A new controller drops the calls still due for the old one. The first enters anew only in
    // the next frame, as the line after shows.
    EXPECT_EQ(run("enter a", [&] { first.SetController(controller.Get()); }), "enter a; update a; update a; ");
    // An animator cannot be updated from within its own call. The attempt is refused with a
    // message and the waiting update still follows.
    EXPECT_EQ(run("enter a", [&] { first.Update(1); }),
              "enter a; {[Animator]Update, figure is telling what happened just now}; update a; update a; update a; ");
    // The first's update, the second's waiting one, the second's from the nested Update and the
    // third's make four.
    EXPECT_EQ(run("update a", [&] { second.Update(0); }), "update a; update a; update a; update a; ") << "what waited comes first";
    // Both others have moved in this frame already but are still to be told. Losing the controller
    // or being switched off and on discards that.
    const auto changeOthers = [&] {
        second.SetController(nullptr);
        third.sceneObject->SetActive(false);
        third.sceneObject->SetActive(true);
    };
    EXPECT_EQ(run("update a", changeOthers), "update a; ") << "what the others did just now no longer counts";
    second.SetController(controller.Get());
    Frames(10, 0.1);
    EXPECT_EQ(Take(), "update a; enter a; update a; enter a; update a; ");
    first.Play("b");
    // The first is destroyed before its enter b and the third before its update, so only the
    // second is still heard.
    EXPECT_EQ(run("exit a", [&] { DestroyNow(first.sceneObject), DestroyNow(third.sceneObject); }), "exit a; update a; ");
    Frames(10, 0.1);
    EXPECT_EQ(Take(), "update a; ");
}

TEST_F(AnimatorTest, LayersMoveWhatTheirMaskNames) {
    AddClip("walk", 1, "", "Hips", 4);
    AddClip("wave", 1, "", "Hips/Arm", 8);
    // The upper layer starts in a state without a clip, which lets the layer below show through.
    // Its mask confines it to the arm.
    const auto controller = Load(R"({ "AnimatorController": { "layers": [
        { "name": "Body", "states": [ { "name": "walk", "clip": "walk.asset" } ] },
        { "name": "Arms", "mask": [ "Hips/Arm" ], "weight": 0.5, "states": [ { "name": "none" }, { "name": "wave", "clip": "wave.asset" } ] } ] } })");
    Animator& animator = Make(controller);
    Transform& arm = *SceneObject::Make("Arm", animator.transform->Find("Hips"))->transform;
    // Where the arm rests, as nothing in the lower layer moves it.
    arm.SetLocalPosition({2, 0, 0});
    const auto pose = [&] {
        animator.Update(0);
        return std::pair(X(animator), X(animator, "Hips/Arm"));
    };
    animator.Play("walk", 0, 1);
    EXPECT_EQ(pose(), std::pair(4.0f, 2.0f));
    // Layer -1 looks for the state in all layers. At weight 0.5 the arm stands at 2 * 0.5 + 8 *
    // 0.5 = 5.
    animator.Play("wave", -1, 1);
    EXPECT_EQ(pose(), std::pair(4.0f, 5.0f));
    // A weight above 1 counts as 1.
    animator.SetLayerWeight(1, 7);
    EXPECT_EQ(pose(), std::pair(4.0f, 8.0f));
    animator.CrossFadeInFixedTime("none", 1);
    animator.Update(0);
    animator.Update(0.5f);
    EXPECT_EQ(X(animator, "Hips/Arm"), 5) << "halfway back to what lies below";
    // The lowest layer keeps its full weight whatever is set, so the hips stay at 4, while the arm
    // falls back to its rest at 2.
    animator.SetLayerWeight(0, 0);
    animator.SetLayerWeight(1, 0);
    EXPECT_EQ(pose(), std::pair(4.0f, 2.0f));
}

// Any state may be left at any time; an exit time waits for its condition, in a loop until the next cycle.
TEST_F(AnimatorTest, ACopyMadeInAMovementStandsAsOthersDo) {
    AddClip("stand", 1);
    AddClip("flap", 1, "", "Wing");
    Animator& first = Make(Load(R"({ "AnimatorController": { "layers": [ { "name": "Base Layer", "states": [
        { "name": "stand", "clip": "stand.asset" }, { "name": "flap", "clip": "flap.asset" } ] } ] } })"));
    SceneObject::Make("Wing", first.transform)->transform->SetLocalPosition({1, 0, 0});
    first.Play("flap");
    // The first frame starts flap and four more take the wing to 12 * 0.4 = 4.8, far from its rest
    // at 1.
    Frames(10, 0.5);
    // The copy starts in stand, which does not move the wing. It has to go back to the rest of the
    // original, not to stay where it was when copied.
    const Ref<SceneObject> copy = figures.emplace_back(Instantiate(figures[0]));
    EXPECT_GT(X(*copy->GetComponent<Animator>(), "Wing"), 4);
    Frames(10, 0.2);
    EXPECT_EQ(X(*copy->GetComponent<Animator>(), "Wing"), 1);
}

TEST_F(AnimatorTest, TransitionsStartWhenAllHolds) {
    AddClip("loop", 1, R"(, "wrapMode": "Loop")");
    AddClip("once", 1);
    const auto controller = Load(R"({ "AnimatorController": {
        "parameters": [ { "name": "go", "type": "Trigger" }, { "name": "level", "type": "Int" }, { "name": "fall", "type": "Trigger" } ],
        "layers": [ { "name": "Base", "anyTransitions": [ { "target": "fall", "conditions": [ { "parameter": "fall" } ] } ], "states": [
            { "name": "stand", "clip": "loop.asset", "transitions": [
                { "target": "walk", "exitTime": 0.5, "conditions": [ { "parameter": "go" }, { "parameter": "level", "test": "greater", "value": 1 } ] } ] },
            { "name": "walk", "clip": "once.asset", "transitions": [
                { "target": "stand", "exitTime": 0.5, "conditions": [ { "parameter": "go" } ] } ] },
            { "name": "fall", "clip": "once.asset" } ] } ] } })");
    Animator& animator = Make(controller);
    // Gives the state with its time cut to four characters, such as "walk0.25".
    const auto stateAfter = [&](float seconds) {
        animator.Update(seconds);
        for (const char* name : {"stand", "walk", "fall"})
            if (animator.GetCurrentAnimatorStateInfo(0).IsName(name))
                return std::string(name) + std::to_string(animator.GetCurrentAnimatorStateInfo(0).normalizedTime).substr(0, 4);
        return std::string();
    };
    animator.SetTrigger("go");
    EXPECT_EQ(stateAfter(0), "stand0.00");
    EXPECT_EQ(stateAfter(0.75f), "stand0.75") << "the level is too low";
    // The condition holds from here on, but going from 0.75 to 1.25 does not pass half a cycle.
    // The next such moment is at 1.5.
    animator.SetInteger("level", 2);
    EXPECT_EQ(stateAfter(0.5f), "stand1.25") << "the moment is over";
    // From 1.25 to 1.75 passes 1.5, and the 0.25 seconds beyond it already count for walk.
    EXPECT_EQ(stateAfter(0.5f), "walk0.25") << "with the time since that moment";
    EXPECT_EQ(stateAfter(1), "walk1.25") << "the trigger is used up";
    // The exit time of a clip that does not loop stays passed, so the trigger alone is enough. No
    // time is carried over to stand.
    animator.SetTrigger("go");
    EXPECT_EQ(stateAfter(0.25f), "stand0.00") << "at once, as it does not loop";
    animator.SetTrigger("fall");
    EXPECT_EQ(stateAfter(0), "fall0.00");
    animator.SetTrigger("fall");
    EXPECT_EQ(stateAfter(0.25f), "fall0.25") << "not to itself";
}

TEST_F(AnimatorTest, OtherClipsForTheSameStates) {
    AddClip("walk", 1);
    AddClip("limp", 2, "", "Hips", 6);
    // Stands in the bundle beside the override controller, which refers to it by its file name.
    texts.Add("clips", "base.controller",
              R"({ "AnimatorController": { "layers": [ { "states": [ { "name": "walk", "clip": "walk.asset" } ] } ] } })");
    const auto controller = Load(R"({ "AnimatorOverrideController": { "controller": "base.controller",
        "clips": [ { "original": "walk.asset", "clip": "limp.asset" } ] } })");
    Animator& animator = Make(controller);
    // Half of limp gives 6 * 0.5 = 3 where walk would give 6, and the state's length follows the
    // new clip as well.
    animator.Play("walk", 0, 0.5f);
    animator.Update(0);
    EXPECT_EQ(X(animator), 3);
    EXPECT_EQ(animator.GetCurrentAnimatorStateInfo(0).length, 2);
    ASSERT_EQ(controller->GetAnimationClips().size(), 1u);
    EXPECT_EQ(controller->GetAnimationClips()[0]->name, "limp");
    const auto& changed = static_cast<AnimatorOverrideController&>(*controller);
    // Find takes the name of the original clip and gives the one that takes its place; the
    // replacement's own name finds nothing.
    EXPECT_EQ(changed.Find("walk"), controller->GetAnimationClips()[0].Get());

    const auto same = Load(R"({ "AnimatorOverrideController": { "controller": "base.controller" } })");
    EXPECT_EQ(static_cast<AnimatorOverrideController&>(*same).Find("walk"), same->GetAnimationClips()[0].Get()) << "left alone";
    EXPECT_EQ(changed.Find("limp"), nullptr);
}

// Authors are told, and what is downloaded cannot lead anywhere else.
TEST_F(AnimatorTest, ControllersLeadOnlyToWhatTheyHave) {
    // Returns the text of the error that loading throws, or "none". The parameter is there in each
    // case because one of them needs it for a clash of hashes.
    const auto mistakeIn = [&](const std::string& layer) -> std::string {
        try {
            Load(R"({ "AnimatorController": { "parameters": [ { "name": "plumless" } ], "layers": [ { "name": "Base", )" + layer +
                 " } ] } }");
        } catch (const std::exception& error) {
            return error.what();
        }
        return "none";
    };
    EXPECT_EQ(mistakeIn(R"("states": [ { "name": "a", "transitions": [ { "target": "b" } ] } ])"), "the layer \"Base\" has no state \"b\"");
    EXPECT_EQ(mistakeIn(R"("states": [ { "name": "a", "speedParameter": "b" } ])"), "there is no parameter \"b\"");
    EXPECT_EQ(mistakeIn(R"("states": [ { "name": "a" }, { "name": "a" } ])"), "the layer \"Base\" has two states \"a\"");
    // A known pair of words with equal CRC-32. Names are looked up by hash, so even a state and a
    // parameter may not share one.
    EXPECT_EQ(mistakeIn(R"("states": [ { "name": "buckeroo" } ])"), "\"buckeroo\" and \"plumless\" have the same hash");
    EXPECT_EQ(mistakeIn(R"("defaultState": "a")"), "the layer \"Base\" has no state \"a\"");
    EXPECT_EQ(mistakeIn(R"("states": [])"), "none");
}

TEST_F(AnimatorTest, PhysicsStepsMoveWhatBelongsToThem) {
    AddClip("walk", 1);
    Animator& animator =
        Make(Load(R"({ "AnimatorController": { "layers": [ { "states": [ { "name": "walk", "clip": "walk.asset" } ] } ] } })"));
    animator.updateMode = AnimatorUpdateMode::AnimatePhysics;
    Frames(10, 1);
    EXPECT_EQ(animator.GetCurrentAnimatorStateInfo(0).normalizedTime, 0);
    // The first step only starts the state; the other 25 of 0.02 seconds make the half second, and
    // 12 * 0.5 = 6.
    for (int i = 0; i < 26; ++i) AnimationSystem::StepFixed();
    EXPECT_NEAR(X(animator), 6, 1e-3f) << "half a second";
}

TEST_F(AnimatorTest, ControlsShowTheirStateByTriggers) {
    std::string states, transitions;
    // Each name becomes a state and a transition from any state, set off by a trigger of the same
    // name.
    for (const char* name : {"Normal", "Highlighted", "Pressed", "Selected", "Off"}) {
        states += std::string(states.empty() ? "" : ",") + R"({ "name": ")" + name + "\" }";
        transitions += std::string(transitions.empty() ? "" : ",") + R"({ "target": ")" + name + R"(", "conditions": [ { "parameter": ")" +
                       name + "\" } ] }";
    }
    std::string parameters = states;
    // Turns the list of states into one of triggers. The inserted text has 19 characters, so
    // adding 20 lands behind the space of the " }" just found and does not find it again.
    for (size_t at = 0; (at = parameters.find(" }", at)) != std::string::npos; at += 20) parameters.insert(at, R"(, "type": "Trigger")");
    Animator& animator = Make(Load(R"({ "AnimatorController": { "parameters": [)" + parameters + R"(], "layers": [ { "states": [)" +
                                   states + R"(], "anyTransitions": [)" + transitions + "] } ] } }"));
    auto& control = *animator.sceneObject->AddComponent<UI::Selectable>();
    UI::AnimationTriggers triggers;
    triggers.disabledTrigger = "Off";
    control.SetAnimationTriggers(triggers);
    control.SetTransition(UI::Selectable::Transition::Animation);
    const auto isShown = [&](const char* state) {
        animator.Update(0);
        return animator.GetCurrentAnimatorStateInfo(0).IsName(state);
    };
    EXPECT_TRUE(isShown("Normal"));
    control.Select();
    // Two triggers are set before the next update. The one for Selected must not be left standing,
    // or it could take the state away from Off.
    control.SetInteractable(false); // in the same frame
    EXPECT_TRUE(isShown("Off"));
    control.SetInteractable(true);
    EXPECT_TRUE(isShown("Normal"));
    // A trigger that the controller lacks would have left a message here.
    EXPECT_EQ(Take(), "");
}

} // namespace
