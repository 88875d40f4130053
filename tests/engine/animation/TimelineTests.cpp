/*
 * Plays timelines on a small stage and checks poses, calls and state. A test gives Open the text
 * of its tracks. Open writes a bundle, loads the stage from it and sets the pointers that the
 * tests use. Footsteps, signals, the director's end and debug messages are all appended to one
 * log, whose order is what many tests compare. Through `react` a test can also act from inside a
 * call. Assets have to be added before Open, because it writes the bundle.
 */
#include "builder/TextBundles.h"
#include "engine/animation/Clips.h"
#include "engine/animation/timeline/PlayableDirector.h"
#include "engine/content/AssetBundle.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/Allocations.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Engine::Playables;

namespace {

std::string log;
// Runs inside the call that was just logged, so it can pause, stop or destroy what is making that
// call.
std::function<void(const std::string& call)> react;

void Note(const std::string& call) {
    // Logged first, because the reaction may cause further calls, which belong after this one.
    log += call + "; ";
    if (react) react(call);
}

// Hears events of clips and signals.
struct Listener : Behaviour {
    ENGINE_TYPE(Listener, Behaviour)

public:
    void OnStep(float foot) { Note(GetName() + " " + std::to_string(static_cast<int>(foot))); }
    void OnSignal(const std::string& text) { Note(text); }
};
ENGINE_DESCRIBE(Listener) { type.Method("OnStep", &Listener::OnStep).Method("OnSignal", &Listener::OnSignal); }

// A stage with two figures that walk and bow, a bell and a drum.
struct TimelineTest : testing::Test {
    const TemporaryFolder folder;
    Builder::TextBundles texts;
    Ref<SceneObject> stage, hero, goose;
    PlayableDirector* director = nullptr;
    TimelineAsset* timeline = nullptr;

    TimelineTest() {
        log.clear();
        Debug::messageReceived = [](const std::string& text, const std::string&, LogType) { log += "{" + text + "}; "; };
        // Walk loops from 0 to x = 10 in a second with a step at 0 and at 0.5. Bow goes once to y
        // = 20 and has no events. The different axes show in a mixed pose how much of each is in
        // it.
        texts.Add("show", "walk.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "wrapMode": "Loop", "paths": ["Hips"],
            "positions": { "bones": [0], "values": [0, 0, 0, 10, 0, 0] }, "events": [
            { "time": 0, "functionName": "OnStep", "floatParameter": 1 }, { "time": 0.5, "functionName": "OnStep", "floatParameter": 2 } ] } })");
        texts.Add("show", "bow.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips"],
            "positions": { "bones": [0], "values": [0, 0, 0, 0, 20, 0] } } })");
        texts.Add("show", "figure.prefab",
                  R"({ "components": [ { "Animator": {} }, { "Listener": {} } ], "children": [ { "name": "Hips" } ] })");
    }
    ~TimelineTest() override {
        // Reactions refer to the fixture and to variables of the test body, which has ended by
        // now. Destroying the stage must not call them any more.
        react = nullptr;
        Debug::messageReceived = nullptr;
        Time::captureFramerate = 0;
        if (stage) DestroyNow(stage.Get());
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
    }

    // For each name that the tracks have, the text with it in the place of "%".
    static std::string ForEach(std::initializer_list<const char*> names, const std::string& tracks, const std::string& text) {
        std::string all;
        // Looks for the name in quotes, so tracks that name only "bell" get a reaction for the
        // bell and none for the drum.
        for (const std::string name : names)
            if (tracks.find('"' + name + '"') != tracks.npos) all += (all.empty() ? "" : ", ") + Replace(text, "%", name);
        return all;
    }
    // May be called again in one test once the former stage is gone.
    void Open(const std::string& rootTracks) {
        // Each signal reports its own name through the stage's listener. "fog" is not among the
        // names, so it gets no reaction and never shows in the log.
        const std::string reactions = ForEach({"bell", "drum"}, rootTracks, R"(
            { "signal": "%", "reaction": [ { "target": "@stage", "method": "OnSignal", "mode": 2, "argument": "%" } ] })");
        const std::string bindings = ForEach({"Hero", "Goose"}, rootTracks, R"({ "track": "%", "animator": "@stage/%" })");
        texts.Add("show", "stage.prefab",
                  R"({
            "components": [ { "Listener": {} }, { "SignalReceiver": { "reactions": [)" +
                      reactions + R"(] } },
                { "PlayableDirector": { "playableAsset": "show.timeline", "playOnAwake": false, "bindings": [)" +
                      bindings + R"(] } } ],
            "children": [ { "prefab": "figure.prefab", "name": "Hero" }, { "prefab": "figure.prefab", "name": "Goose" } ] })");
        texts.Add("show", "show.timeline", R"({ "TimelineAsset": { "rootTracks": [)" + rootTracks + "] } }");
        texts.Write("show", folder / "show");
        stage = Instantiate(AssetBundle::LoadFromFile(folder / "show")->LoadAsset<SceneObject>("stage"));
        stage->name = "stage";
        hero = stage->transform->Find("Hero")->sceneObject, goose = stage->transform->Find("Goose")->sceneObject;
        director = stage->GetComponent<PlayableDirector>();
        // The plus turns the lambda, which captures nothing, into a plain function pointer.
        director->stopped = +[](PlayableDirector*) { Note("stopped"); };
        // This is the asset itself, not a copy, so changes to it reach every player of the same
        // timeline.
        timeline = director->playableAsset.Get();
    }
    // Empties the log as well, so each check sees only the calls since the one before.
    static std::string Take() { return std::exchange(log, {}); }
    static Vector3 Hips(const Ref<SceneObject>& figure) { return figure->transform->Find("Hips")->GetLocalPosition(); }
    // "playing 0.5: bell; "
    std::string State() const {
        // Cuts the time to four characters, so 0.5 reads "0.50". The log is emptied here too.
        return (director->GetState() == PlayState::Playing ? "playing " : "paused ") + std::to_string(director->GetTime()).substr(0, 4) +
               ": " + Take();
    }
};

// Lasts 2 seconds, up to the end of the bow and the last bell. The goose walks at double speed
// from 0.31 on, so its steps fall at 0.31, 0.56, 0.81 and 1.06. Two signals share 0.55, on
// different tracks.
const std::string show = R"(
    { "AnimationTrack": { "name": "Hero", "clips": [
        { "clip": "walk.asset", "duration": 1.25 }, { "clip": "bow.asset", "start": 1, "fadeIn": 0.25 } ] } },
    { "SignalTrack": { "markers": [ { "time": 0, "signal": "bell" }, { "time": 0.55, "signal": "drum" }, { "time": 2, "signal": "bell" } ] } },
    { "AnimationTrack": { "name": "Goose", "clips": [ { "clip": "walk.asset", "start": 0.31, "duration": 1, "timeScale": 2 } ] } },
    { "SignalTrack": { "markers": [ { "time": 0.52, "signal": "bell" }, { "time": 0.55, "signal": "bell" }, { "time": 0.57, "signal": "fog" } ] } })";

TEST_F(TimelineTest, ATimelineIsTheSameAtAnyFrameRate) {
    Open(show);
    // In order of time: 0, 0, 0.31, 0.5, 0.52, 0.55, 0.55, 0.56, 0.81, 1, 1.06 and 2. At equal
    // times the earlier track comes first, so the drum precedes the bell.
    const std::string round = "Hero 1; bell; Goose 1; Hero 2; bell; drum; bell; Goose 2; Goose 1; Hero 1; Goose 2; bell; ";
    // At 3 frames a second, a single frame from 0.33 to 0.67 covers five of these calls on four
    // tracks. They have to be sorted by time across the tracks, not played track by track.
    for (const int rate : {60, 15, 3}) {
        director->wrapMode = DirectorWrapMode::None;
        director->Play();
        Frames(rate, 2.7);
        EXPECT_EQ(State(), "paused 0.00: " + round + "stopped; ") << rate;
        EXPECT_EQ(Hips(hero), Vector3(0, 20, 0)) << "its last pose";
        // Its second loop ends just where the clip on the track does. It has to show the end of
        // the walk there, not the start of a third loop.
        EXPECT_EQ(Hips(goose), Vector3(10, 0, 0)) << "it holds";
        director->wrapMode = DirectorWrapMode::Loop;
        director->Play();
        Frames(rate, 5.5);
        // Skips the 14 characters of "playing 1.40: ". After 5.5 seconds the third round has not
        // reached its last bell, so the 6 characters of "bell; " are cut off.
        EXPECT_EQ(State().substr(14), round + round + round.substr(0, round.size() - 6)) << rate;
        director->Stop();
        Take();
    }
}

// The rows of how a timeline ends.
TEST_F(TimelineTest, EndsAndSwitchingOff) {
    Open(R"({ "AnimationTrack": { "name": "Hero", "clips": [ { "clip": "bow.asset" } ] } })");
    director->Play();
    Frames(10, 0.5);
    director->Pause();
    Frames(10, 1);
    // The first frame shows the start without moving on, so five frames of 0.1 end at 0.4.
    EXPECT_EQ(State(), "paused 0.40: ");
    hero->transform->Find("Hips")->SetLocalPosition({});
    Frames(10, 0.1);
    EXPECT_EQ(Hips(hero), Vector3(0, 8, 0)) << "it keeps writing";
    // After a pause, Play goes on from 0.4 instead of starting over.
    director->Play();
    Frames(10, 0.1);
    EXPECT_EQ(State(), "playing 0.50: ");
    director->Stop();
    // The second Stop finds nothing playing, so "stopped" is logged once.
    director->Stop();
    EXPECT_EQ(State(), "paused 0.00: stopped; ");
    director->Resume();
    EXPECT_EQ(director->GetState(), PlayState::Paused) << "there is nothing to resume";

    director->wrapMode = DirectorWrapMode::Hold;
    director->initialTime = 0.5;
    director->Play();
    Frames(10, 0.1);
    // The first frame shows the initial time itself: half of 20 is 10.
    EXPECT_EQ(Hips(hero), Vector3(0, 10, 0)) << "the start comes first";
    Frames(10, 1);
    EXPECT_EQ(director->GetTime(), director->GetDuration());
    // Hold stays at the end and keeps playing, so there is no "stopped".
    EXPECT_EQ(State(), "playing 1.00: ");

    // Switching off the component and switching off its object have to behave alike.
    for (const bool isObject : {false, true}) {
        const auto switchTo = [&](bool on) { isObject ? stage->SetActive(on) : director->SetEnabled(on); };
        // Whoever hears "stopped" has to find the director switched off already.
        react = [&](const std::string&) { EXPECT_FALSE(director->IsActiveAndEnabled()); };
        switchTo(false);
        // State and time are reset at once, but the call waits for the next frame.
        EXPECT_EQ(State(), "paused 0.00: ");
        Frames(10, 0.2);
        EXPECT_EQ(State(), "paused 0.00: stopped; ");
        react = nullptr;
        director->Play();
        EXPECT_EQ(State(), "paused 0.00: {[PlayableDirector]Play, stage is switched off}; ");
        director->playOnAwake = true;
        switchTo(true);
        // Play on awake begins at the initial time, which is still 0.5.
        EXPECT_EQ(State(), "playing 0.50: ");
    }
}

// Wakes before the director below it.
struct Starter : Behaviour {
    ENGINE_TYPE(Starter, Behaviour)
    void OnEnable() override { GetComponentInChildren<PlayableDirector>()->Play(); }
};
ENGINE_DESCRIBE(Starter) {}

TEST_F(TimelineTest, APlayMayBeginBeforeItsDirectorWakes) {
    Open(R"({ "AnimationTrack": { "name": "Hero", "clips": [ { "clip": "bow.asset" } ] } })");
    // Keeps the opened stage only as a model for the copy. The new root takes its place, so the
    // destructor cleans that up.
    const Ref<SceneObject> first = std::exchange(stage, SceneObject::Make("scene"));
    // Switched off while it is put together, so that nothing wakes before both the starter and the
    // director are there.
    stage->SetActive(false);
    stage->AddComponent<Starter>();
    director = Instantiate(first, stage->transform)->GetComponent<PlayableDirector>();
    DestroyNow(first.Get());
    stage->SetActive(true);
    Frames(10, 0.5);
    // The prefab does not play on awake, so this play can only come from the starter, and waking
    // the director must not have ended it.
    EXPECT_EQ(State(), "playing 0.40: ");
}

TEST_F(TimelineTest, BindingsAndMutesCountFromTheNextPlay) {
    Open(show);
    const TrackAsset& track = *timeline->rootTracks[0];
    EXPECT_EQ(director->GetGenericBinding(track), hero->GetComponent<Animator>());
    // An object is given where an animator was bound. The track finds the animator on it, while
    // the getter hands back the object.
    director->SetGenericBinding(track, goose.Get());
    EXPECT_EQ(director->GetGenericBinding(track), goose.Get()) << "as it was given";
    for (const size_t muted : {1, 2, 3}) timeline->rootTracks[muted]->muted = true;
    director->Play();
    Frames(10, 0.6);
    EXPECT_EQ(Take(), "Goose 1; Goose 2; ");
    EXPECT_EQ(Hips(hero), Vector3::zero);

    director->ClearGenericBinding(track);
    // These changes come in the middle of a play. The next frames pass the drum at 0.55 in silence
    // and the goose still walks, so the old binding and mutes hold.
    timeline->rootTracks[1]->muted = false;
    Frames(10, 0.5);
    EXPECT_EQ(Take(), "Goose 1; ");
    director->SetTime(0.52); // a jump
    // Takes up bindings and mutes at once and keeps the time. From 0.52 to 0.62 only the drum at
    // 0.55 is due, and the bell at 0 that the jump left out is not made up for.
    director->RebuildGraph();
    const double time = director->GetTime();
    EXPECT_EQ(time, 0.52);
    Frames(10, 0.1);
    EXPECT_EQ(State(), "playing 0.62: drum; ");
}

TEST_F(TimelineTest, PlayersMuteForThemselves) {
    Open(show);
    // A second player of the same timeline asset.
    const Ref<SceneObject> other = Instantiate(stage);
    for (const size_t track : {1, 2, 3}) director->SetMuted(*timeline->rootTracks[track], true);
    timeline->rootTracks[0]->muted = true;
    // The player's own word goes before the asset's, in both directions: this track is muted in
    // the asset and still plays here.
    director->SetMuted(*timeline->rootTracks[0], false);
    director->Play();
    Frames(10, 0.6);
    EXPECT_EQ(Take(), "Hero 1; Hero 2; ");
    director->Stop();
    other->GetComponent<PlayableDirector>()->Play();
    Frames(10, 0.5);
    // The other player knows only the mutes of the asset, so it leaves out the hero and plays the
    // rest.
    EXPECT_EQ(Take(), "stopped; bell; Goose 1; ");
    DestroyNow(other.Get());

    // From here on this player follows the asset again, so it now gives the same calls as the
    // other one did.
    director->ForgetMutes();
    director->Play();
    Frames(10, 0.5);
    EXPECT_EQ(Take(), "bell; Goose 1; ");
}

TEST_F(TimelineTest, ControllersStandStillMeanwhile) {
    // Replaces the bow of the fixture. A row holds x of all bones, then y, then z. The last row,
    // 0, 9, 20, 0, 0, 0, therefore puts the hips at y = 20 and the hand at x = 9.
    texts.Add("show", "bow.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips", "Hand"],
        "positions": { "bones": [0, 1], "values": [0, 0, 0, 0, 0, 0, 0, 9, 20, 0, 0, 0] } } })");
    texts.Add("show", "figure.controller",
              R"({ "AnimatorController": { "layers": [ { "states": [ { "name": "go", "clip": "walk.asset" } ] } ] } })");
    Open(R"({ "AnimationTrack": { "name": "Hero", "clips": [ { "clip": "bow.asset", "start": 0.2 } ] } })");
    Transform& hand = *SceneObject::Make("Hand", hero->transform)->transform;
    auto& animator = *hero->GetComponent<Animator>();
    const auto controller = AssetBundle::FindOpen("show")->LoadAsset<RuntimeAnimatorController>("figure");
    animator.SetController(controller.Get());
    Frames(10, 0.5);
    EXPECT_EQ(std::exchange(log, ""), "Hero 1; ");
    director->Play();
    Frames(10, 0.2);
    // The controller has walked for 0.4 seconds, and the timeline stands at 0.1, before its clip
    // starts at 0.2.
    EXPECT_EQ(Hips(hero), Vector3(4, 0, 0)) << "nothing is written before the first clip";
    Frames(10, 0.5);
    // Asks the controller for a whole second while the timeline has the figure. That must change
    // nothing: the bow is 0.4 in, at y = 8.
    animator.Update(1);
    EXPECT_EQ(Hips(hero), Vector3(0, 8, 0));
    EXPECT_NE(hand.GetLocalPosition(), Vector3());
    animator.SetEnabled(false);
    Frames(10, 0.1);
    EXPECT_EQ(Hips(hero), Vector3(0, 8, 0)) << "neither moves it";
    animator.SetEnabled(true);
    Frames(10, 0.5);
    EXPECT_EQ(Hips(hero), Vector3(0, 20, 0));
    // The walk has no track for the hand, so nobody would ever bring it back. The end of the
    // timeline puts it where it stood before.
    EXPECT_EQ(hand.GetLocalPosition(), Vector3()) << "the controller never moves that one";
    EXPECT_EQ(State(), "paused 0.00: stopped; ");
    hand.SetLocalPosition({0, 0, 3});
    Frames(10, 0.1);
    // The controller stood at 0.4 the whole time, so one frame takes it to 0.5, with x = 5 and the
    // second step.
    EXPECT_EQ(Hips(hero), Vector3(5, 0, 0)) << "it goes on where it was";
    EXPECT_EQ(Take(), "Hero 2; ");
    director->Play();
    Frames(10, 0.7);
    director->Stop();
    EXPECT_EQ(hand.GetLocalPosition(), Vector3(0, 0, 3)) << "as scripts had put it";
    director->Play();
    Frames(10, 0.7);
    const Vector3 last = hand.GetLocalPosition();
    director->Stop();
    director->Play();
    // Stop had put the hand back, but a Play with no frame in between has to take up the pose as
    // it was, or the hand would jump.
    EXPECT_EQ(hand.GetLocalPosition(), last) << "the next one goes on from the whole pose";
    Frames(10, 0.7);
    // Once the hand is no longer below the figure, Stop must leave it alone.
    hand.SetParent(nullptr);
    const Vector3 place = hand.GetLocalPosition();
    director->Stop();
    EXPECT_EQ(hand.GetLocalPosition(), place) << "scripts have taken it off";
}

TEST_F(TimelineTest, AFigureThatCameWithItsSceneKeepsItsPoseUntilItsControllerMovesIt) {
    texts.Add("show", "figure.controller",
              R"({ "AnimatorController": { "layers": [ { "states": [ { "name": "go", "clip": "walk.asset" } ] } ] } })");
    Open(R"({ "AnimationTrack": { "name": "Hero", "clips": [ { "clip": "bow.asset" } ] } })");
    const auto controller = AssetBundle::FindOpen("show")->LoadAsset<RuntimeAnimatorController>("figure");
    hero->GetComponent<Animator>()->SetController(controller.Get());
    director->Play();
    Frames(10, 0.5);
    director->Stop();
    // No frame ran between setting the controller and Play, and none since Stop, so the controller
    // has written nothing yet and the bow stays at 0.4 of 20.
    EXPECT_EQ(Hips(hero), Vector3(0, 8, 0));
}

// A pause in one call holds up those that would have come after it, though time has passed them.
TEST_F(TimelineTest, CallsMaySteerTheTimeline) {
    Open(show);
    // At 5 frames a second the drum, the second bell and the goose's step fall into one frame, at
    // 60 they hardly do. The calls have to be the same.
    for (const int rate : {60, 5}) {
        react = [&](const std::string& call) {
            if (call == "drum") director->Pause();
        };
        director->Play();
        Frames(rate, 1);
        // The bell shares its time with the drum but is on a later track, so it waits for Resume.
        EXPECT_EQ(Take(), "Hero 1; bell; Goose 1; Hero 2; bell; drum; ") << rate;
        react = [&](const std::string& call) {
            if (call == "Goose 2") director->SetTime(1.5);
        };
        director->Resume();
        Frames(rate, 0.2);
        // The jump to 1.5 leaves out the steps at 0.81, 1 and 1.06.
        EXPECT_EQ(Take(), "bell; Goose 2; ") << rate;
        EXPECT_GE(director->GetTime(), 1.5);
        react = [&](const std::string& call) {
            if (call == "bell") director->Stop();
            if (call == "stopped") react = nullptr, director->Play();
        };
        Frames(rate, 1.2);
        // Stop from the bell at 2 and Play from "stopped" nest inside one another, and the new
        // play begins with the first calls. These are 29 characters; what follows depends on the
        // frame rate.
        EXPECT_EQ(Take().substr(0, 29), "bell; stopped; Hero 1; bell; ") << rate;
        director->Stop();
        Take();
    }
}

TEST_F(TimelineTest, CallsMayEndAnything) {
    Open(show);
    // Runs `what` at every call named `when`, for three frames of a third of a second.
    const auto playUntil = [&](const std::string& when, const std::function<void()>& what) {
        react = [=](const std::string& call) {
            if (call == when) what();
        };
        director->Play();
        Frames(3, 1);
        return Take();
    };
    // The goose is gone from its first step on, so its later steps are missing while the other
    // tracks go on.
    EXPECT_EQ(playUntil("Goose 1", [&] { DestroyNow(goose.Get()); }), "Hero 1; bell; Goose 1; Hero 2; bell; drum; bell; ");
    director->Stop();
    Take();
    EXPECT_EQ(playUntil("bell", [&] { DestroyNow(stage->GetComponent<SignalReceiver>()); }), "Hero 1; bell; Hero 2; ");
    // There was no Stop, so Play goes on from 0.67. The next second contains the hero's step at 1
    // and, without a receiver, no bell.
    EXPECT_EQ(playUntil("", [&] {}), "Hero 1; ");
    react = nullptr;
    AssetBundle::UnloadAllAssetBundles(true); // with timeline and clips
    Frames(3, 1);
    EXPECT_EQ(State(), "paused 0.00: stopped; ");

    for (const char* when : {"Hero 1", "bell", "stopped"}) {
        DestroyNow(stage.Get());
        Objects::Sweep();
        Open(show);
        // Once the stage is destroyed, no further call may follow the one that did it. "stopped"
        // is not reached within this second, so it is left to the frames below.
        EXPECT_TRUE(playUntil(when, [&] { DestroyNow(stage.Get()); }).ends_with(std::string(when) + "; ") ||
                    when == std::string("stopped"));
        Frames(3, 2);
        EXPECT_FALSE(stage) << when;
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
    }
}

TEST_F(TimelineTest, TracksLieOverEachOtherAndPutTheirFigure) {
    // Also moves the hips to x = 8, which the mask of the child track has to keep out. The mask
    // names the bones that the child does write.
    texts.Add("show", "wave.asset", R"({ "AnimationClip": { "length": 1, "rowCount": 2, "paths": ["Hips/Arm", "Hips"],
        "positions": { "bones": [0, 1], "values": [0, 0, 0, 0, 0, 0, 8, 8, 0, 0, 0, 0] } } })");
    Open(R"({ "AnimationTrack": { "name": "Hero", "position": [5, 0, 0], "rotation": [0, 90, 0],
        "clips": [ { "clip": "bow.asset" }, { "clip": "bow.asset", "start": 1, "duration": 1, "clipIn": 1, "position": [0, 0, 3] } ],
        "children": [ { "AnimationTrack": { "mask": ["Hips/Arm"], "clips": [ { "clip": "wave.asset", "start": 0.5, "fadeIn": 0.5 } ] } },
            { "AnimationTrack": { "clips": [ { "clip": "walk.asset", "start": 3 } ] } } ] } })");
    Transform& arm = *SceneObject::Make("Arm", hero->transform->Find("Hips"))->transform;
    hero->transform->SetLocalPosition({100, 0, 0});
    // With manual updates the time changes only through SetTime, and the frame after it shows the
    // pose.
    director->timeUpdateMode = DirectorUpdateMode::Manual;
    director->wrapMode = DirectorWrapMode::Hold;
    director->Play();
    const auto show = [&](double time) {
        director->SetTime(time);
        Frames(10, 0.1);
    };
    show(0.25);
    EXPECT_EQ(hero->transform->GetLocalPosition(), Vector3(5, 0, 0));
    EXPECT_EQ(hero->transform->GetLocalRotation(), Quaternion::Euler(0, 90, 0));
    EXPECT_EQ(Hips(hero), Vector3(0, 5, 0));
    show(0.75);
    EXPECT_EQ(Hips(hero), Vector3(0, 15, 0)) << "the child's mask";
    // The wave is 0.25 in, so at 2 of its 8, and half faded in.
    EXPECT_EQ(arm.GetLocalPosition(), Vector3(1, 0, 0)) << "half its weight, a quarter of its way";
    show(1.5);
    // The clip's (0, 0, 3) turned by 90 degrees about y is (3, 0, 0), and the track's own 5 is
    // added to that.
    EXPECT_EQ(hero->transform->GetLocalPosition(), Vector3(8, 0, 0)) << "the clip's place, as the track turns it";
    EXPECT_EQ(arm.GetLocalPosition(), Vector3(8, 0, 0)) << "held";
    show(3.5);
    EXPECT_EQ(Hips(hero), Vector3(5, 0, 0));
    EXPECT_EQ(hero->transform->GetLocalPosition(), Vector3(8, 0, 0)) << "this child has no say in that";

    director->Stop();
    auto& track = static_cast<AnimationTrack&>(*timeline->rootTracks[0]);
    // Now the track's place counts from where the figure stands at Play. Turned by 180 degrees, 5
    // becomes -5, and 100 - 5 is 95.
    track.fromStart = true;
    hero->transform->SetLocalPosition({100, 0, 0});
    hero->transform->SetLocalRotation(Quaternion::Euler(0, 180, 0));
    director->Play();
    show(0);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(hero->transform->GetLocalPosition(), Vector3(95, 0, 0));
        // Rebuilding must keep the first start. Taken anew from 95, the figure would move on with
        // each rebuild.
        director->RebuildGraph();
        show(0.1);
    }
}

// Where no clip has its whole weight, the figure still shows what it did before.
TEST_F(TimelineTest, FadesBeginAtThePoseBefore) {
    // A time scale of 0 freezes each clip at its clipIn, the bow at y = 10 and the walk at x = 5,
    // so only the weights change the pose.
    Open(R"({ "AnimationTrack": { "name": "Hero", "clips": [
        { "clip": "bow.asset", "clipIn": 0.5, "timeScale": 0, "duration": 1, "fadeIn": 0.5, "fadeOut": 0.5, "fadeOutCurve": { "linear": [[0, 0], [1, 1]] } },
        { "clip": "walk.asset", "start": 2, "clipIn": 0.5, "timeScale": 0, "duration": 1, "fadeIn": 1 } ] } })");
    hero->transform->Find("Hips")->SetLocalPosition({0, 0, 4});
    director->timeUpdateMode = DirectorUpdateMode::Manual;
    director->Play();
    // What is missing to the whole weight is filled with the pose from before Play, z = 4. At 0.9
    // a fifth of the fade-out is left, and the rising curve is read back from the end: 0.2 * 10 =
    // 2 and 0.8 * 4 = 3.2.
    for (const auto& [time, place] : {std::pair(0.0, Vector3(0, 0, 4)),
                                      {0.25, {0, 5, 2}},
                                      {0.5, {0, 10, 0}},
                                      {0.9, {0, 2, 3.2f}},
                                      {1.5, {0, 0, 4}},
                                      {2.5, {2.5f, 0, 2}}}) {
        director->SetTime(time);
        Frames(10, 0.1);
        EXPECT_EQ(Hips(hero), place) << time;
    }
}

// Otherwise the figure would leap where the earlier one ends.
TEST_F(TimelineTest, AClipGivesWayToLaterOnesUnlessItFadesOutItself) {
    const std::string bow = R"({ "clip": "bow.asset", "clipIn": 0.5, "timeScale": 0, "duration": 2 })",
                      walk = R"({ "clip": "walk.asset", "start": 1, "clipIn": 0.5, "timeScale": 0, "duration": 3,
                          "fadeIn": 1, "fadeInCurve": { "linear": [[0, 0], [1, 1]] } })";
    const auto track = [](const std::string& name, const std::string& first, const std::string& second) {
        return R"({ "AnimationTrack": { "name": ")" + name + R"(", "clips": [ )" + first + ", " + second + " ] } }";
    };
    // The goose has the same clips listed the other way round, as start times and not the order in
    // the list decide which one gives way.
    Open(track("Hero", bow, walk) + ", " + track("Goose", walk, bow));
    director->timeUpdateMode = DirectorUpdateMode::Manual;
    director->Play();
    const auto showAt = [&](double time) {
        director->SetTime(time);
        Frames(10, 0.1);
    };
    // The bow gets what the walk leaves: at 1.75 the walk has 0.75 of 5, which is 3.75, and the
    // bow 0.25 of 10, which is 2.5.
    for (const auto& [time, place] : {std::pair(0.9, Vector3(0, 10, 0)), {1.5, {2.5f, 5, 0}}, {1.75, {3.75f, 2.5f, 0}}, {2.0, {5, 0, 0}}}) {
        showAt(time);
        EXPECT_EQ(Hips(hero), place) << time;
        EXPECT_EQ(Hips(goose), place) << time << ", in the other order";
    }
    static_cast<AnimationTrack&>(*timeline->rootTracks[0]).clips[0].fadeOut = 0.25;
    showAt(1.5);
    // Its own fade begins only at 1.75, so at 1.5 the weights are 1 and 0.5. Their sum is divided
    // out: (2.5, 10) / 1.5.
    EXPECT_EQ(Hips(hero), Vector3(5, 20, 0) / 3) << "it has its whole weight until then";
}

// Counts, references and times of a download may lie.
TEST_F(TimelineTest, DamagedTimelinesAreNoTimelines) {
    Open(show);
    const auto check = [](Sys::Object& object) { object.GetType().afterRestore(object); };
    auto& track = static_cast<AnimationTrack&>(*timeline->rootTracks[0]);
    EXPECT_NO_THROW(check(*timeline));
    // The first child is a root track already, the second is null.
    track.children = {timeline->rootTracks[2], nullptr};
    EXPECT_THROW(check(*timeline), std::runtime_error);
    // A track that is its own child would never come to an end when the tracks are walked.
    track.children = {&track};
    EXPECT_THROW(check(*timeline), std::runtime_error);
    track.children.clear();
    for (const double odd : {-1.0, std::nan(""), std::numeric_limits<double>::infinity()}) {
        static_cast<SignalTrack&>(*timeline->rootTracks[1]).markers[0].time = odd;
        EXPECT_THROW(check(*timeline->rootTracks[1]), std::runtime_error);
        // Put back after each check, so that the next throw can come only from the next odd value.
        const double sound = std::exchange(track.clips[0].start, odd);
        EXPECT_THROW(check(track), std::runtime_error);
        track.clips[0].start = sound;
        EXPECT_NO_THROW(check(track));
    }
    // All zeros have no length and so are no rotation.
    track.clips[0].rotation = {0, 0, 0, 0};
    EXPECT_THROW(check(track), std::runtime_error);
}

TEST_F(TimelineTest, SteadyFramesAllocateNothing) {
    Open(show);
    for (const size_t signals : {1, 3}) timeline->rootTracks[signals]->muted = true; // a reaction takes memory
    director->wrapMode = DirectorWrapMode::Loop;
    director->Play();
    // Two and a half rounds first, so that buffers have reached their size before the count
    // begins.
    Frames(60, 5);
    // Steps still go to the log, about 60 characters a round. Four rounds need 240, so the string
    // does not grow while allocations are counted.
    log.reserve(1000);
    const size_t before = CountAllocations();
    Frames(60, 3);
    EXPECT_EQ(CountAllocations() - before, 0u);
}

} // namespace
