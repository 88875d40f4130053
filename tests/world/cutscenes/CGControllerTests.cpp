/*
 * Plays short cutscenes with a hero cast in place of a stage's own actor, and checks that he, the
 * fog and the stage's parts are given back however the scene ends. The fixture describes a stage
 * as a template, and Open makes a fresh one from it. Begin casts the hero, sets the callback and
 * plays; ExpectPlay looks at the middle of the play, and ExpectEnd at the state after it.
 * Callbacks write into a shared log, which Told reads. The order matters: ExpectPlay itself runs
 * six frames, so later frame counts start from there.
 */
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "world/attachments/ActorAttachment.h"
#include "world/cutscenes/CGController.h"
#include "world/cutscenes/CGNext.h"
#include "world/cutscenes/CutsceneTest.h"

namespace Client {

struct CGControllerTest : CutsceneTest {
    // Both read as null once their object is destroyed, and the tests rely on that to see what is
    // left.
    Ref<SceneObject> stage;
    WeakRef<CGController> scene;

    // The Actor is held at Mark, 7 units up, and Glow hangs on the Actor's Hips. Both ties must
    // pass to whoever is cast on MainRoleActTrack. The null among the effects has to be passed
    // over, and "bell" is the only signal, so its index is 0.
    CGControllerTest()
        : CutsceneTest(R"({
            "components": [
                { "PlayableDirector": { "playableAsset": "show.timeline", "playOnAwake": false, "bindings": [
                    { "track": "MainRoleActTrack", "animator": "@stage/Actor" }, { "track": "Goose", "animator": "@stage/Goose" } ] } },
                { "SignalReceiver": { "reactions": [ { "signal": "bell", "reaction": [] } ] } },
                { "CGController": { "Camera": "@stage/Eye", "skinBtn": "@stage/Skip", "roleEffcts": [ "@stage/Glow", null ],
                    "timelineAssets": [ "encore.timeline" ] } } ],
            "children": [
                { "name": "Actor", "components": [ { "Animator": {} }, { "AttachTransform": { "target": "@stage/Mark" } } ],
                    "children": [ { "name": "Hips" } ] },
                { "name": "Goose", "components": [ { "Animator": {} } ], "children": [ { "name": "Hips" } ] },
                { "name": "Mark", "components": [ { "Transform": { "localPosition": [0, 7, 0] } } ] },
                { "name": "Glow", "components": [ { "AttachTransform": { "target": "@stage/Actor/Hips" } } ] },
                { "name": "Eye", "components": [ { "Camera": {} }, { "CGCameraFog": { "color": [1, 0, 0, 1], "start": 1, "end": 2 } } ] },
                { "name": "Skip", "components": [ { "Button": {} } ] } ] })") {
        Open();
    }
    void Open() {
        stage = Make("stage");
        scene = stage->GetComponent<CGController>();
    }
    // The number is 0 when the play has run out or was skipped, and 1 while it is held at its end.
    static void Note(int how) { log += "ended " + std::to_string(how) + " "; }
    void Begin() {
        // Casting comes before Play, so that the first frame already moves the hero and not the
        // actor.
        EXPECT_TRUE(scene->AddActor(hero.Get(), "MainRoleActTrack"));
        scene->SetPlayEndCallback(&Note);
        scene->Play();
    }
    // What the play shows in its middle.
    void ExpectPlay() {
        Frames(6);
        EXPECT_TRUE(hero->IsActiveInHierarchy());
        EXPECT_EQ(Hips(), Vector3(0, 10, 0)) << "he nods";
        EXPECT_EQ(hero->transform->GetPosition(), Vector3(0, 7, 0)) << "held where the actor was held";
        // Glow follows the hero's hips now: 7 for his place plus 10 for the nod.
        EXPECT_EQ(Part(stage, "Glow").GetPosition(), Vector3(0, 17, 0));
        EXPECT_FALSE(Part(stage, "Actor").sceneObject->IsActiveSelf());
        // During a play the LOD1 coat is hidden and the full one shown, whatever the LODGroup
        // would choose.
        EXPECT_TRUE(Part(hero, "Coat").GetComponent<SkinnedMeshRenderer>()->GetEnabled());
        EXPECT_FALSE(Part(hero, "Coat_LOD1").GetComponent<SkinnedMeshRenderer>()->GetEnabled());
        EXPECT_EQ(Told(), "");
    }
    void ExpectEnd(const std::string& told, bool isActive = true) {
        // The log is read before any further frame, so the callback must already have come. The
        // check at the bottom shows that it does not come twice.
        EXPECT_EQ(Told(), told);
        Frames(3);
        ExpectHeroAsBefore(isActive);
        EXPECT_FALSE(hero->GetComponent<AttachTransform>());
        EXPECT_TRUE(hero->GetComponent<LODGroup>()->GetEnabled());
        EXPECT_TRUE(Part(hero, "Coat_LOD1").GetComponent<SkinnedMeshRenderer>()->GetEnabled());
        // A hidden hero's animator does not run, so his bones are not compared.
        if (isActive) {
            EXPECT_EQ(Hips(), Vector3(0, 1, 0));
        }
        EXPECT_EQ(Told(), "") << "nothing more is told";
    }
};

TEST_F(CGControllerTest, HoweverItEndsTheHeroIsAsBefore) {
    const RenderSettings& air = RenderSettings::Active();
    const struct {
        const char* name;
        // A plain function pointer, so the lambdas capture nothing and get the fixture as an
        // argument.
        void (*end)(CGControllerTest& test);
        const char* told;
    } cases[] = {
        {"end", [](CGControllerTest&) { Frames(8); }, "ended 0 "},
        {"skip", [](CGControllerTest& test) { test.scene->Skip(); }, "ended 0 "},
        {"button", [](CGControllerTest& test) { Part(test.stage, "Skip").GetComponent<UI::Button>()->onClick.Invoke(); }, "ended 0 "},
        {"skip while paused",
         [](CGControllerTest& test) {
             test.scene->Pause();
             // Far longer than the rest of the play, so a clock that ran on during the pause would
             // reach the end.
             Frames(20);
             EXPECT_EQ(Told(), "") << "a pause is no end";
             test.scene->Skip();
         },
         "ended 0 "},
        {"stop", [](CGControllerTest& test) { test.scene->Stop(); }, ""},
        {"component off", [](CGControllerTest& test) { test.scene->SetEnabled(false); }, ""},
        {"template gone", [](CGControllerTest& test) { DestroyNow(test.stage.Get()); }, ""},
        {"component gone", [](CGControllerTest& test) { DestroyNow(test.scene.Get()); }, ""},
        {"player gone",
         [](CGControllerTest& test) {
             // Without its player the controller must still know what to give back to the hero.
             DestroyNow(test.scene->GetPlayableDirector());
             test.scene->Stop();
         },
         ""},
    };
    for (const auto& [name, end, told] : cases)
        for (const bool isHidden : {false, true}) {
            SCOPED_TRACE(std::string(name) + (isHidden ? ", a hidden hero" : ""));
            EXPECT_EQ(air.fogColor, Color(1, 0, 0, 1));
            // The play shows even a hidden hero, and he must be hidden again afterwards.
            hero->SetActive(!isHidden);
            Begin();
            ExpectPlay();
            end(*this);
            ExpectEnd(told, !isHidden);
            // Where the stage has survived the ending, it must be able to play again with nothing
            // left over from the first time.
            if (stage && scene && scene->GetPlayableDirector()) { // the same once more
                Begin();
                ExpectPlay();
                scene->Skip();
                ExpectEnd("ended 0 ", !isHidden);
            }
            if (stage) DestroyNow(stage.Get());
            // The stage's fog lasts as long as the stage, not the play, so the old values return
            // only here.
            EXPECT_EQ(air.fogColor, Color(0.5f, 0.5f, 0.5f, 1));
            EXPECT_EQ(air.fogEndDistance, 300);
            Open();
        }
}

TEST_F(CGControllerTest, EffectsHangOnTheNextHeroOnceTheFirstIsGone) {
    Begin();
    ExpectPlay();
    // The hero goes in the middle of the play. Stop then has nobody to give back, and Glow must be
    // free to follow the next one.
    DestroyNow(hero.Get());
    scene->Stop();
    hero = Make("hero");
    Begin();
    ExpectPlay();
}

TEST_F(CGControllerTest, ItIsCastBeforeItIsOn) {
    for (const bool playsWheneverItIsOn : {false, true}) {
        DestroyNow(stage.Get());
        // The stage has not woken up yet, so casting must work before the controller has had any
        // chance to prepare itself.
        stage = MakeSwitchedOff("stage");
        scene = stage->GetComponent<CGController>();
        scene->GetPlayableDirector()->playOnAwake = playsWheneverItIsOn;
        EXPECT_FALSE(scene->AddActor(hero.Get(), "nobody"));
        EXPECT_TRUE(scene->AddActor(hero.Get(), "MainRoleActTrack"));
        // Being cast alone must not change the hero while the stage is off.
        Frames(1);
        ExpectHeroAsBefore();
        stage->SetActive(true);
        // With playOnAwake, switching the stage on has already started the play.
        if (!playsWheneverItIsOn) scene->Play();
        ExpectPlay();
        scene->Skip();
        ExpectEnd("");
    }
}

TEST_F(CGControllerTest, ACopyOfTheHeroIsAsHeWasBefore) {
    Begin();
    ExpectPlay();
    // The copy is taken in the middle of the play and carries its changes. It becomes the hero of
    // the checks below, so it must shed them by itself, while the original is still playing.
    const Ref<SceneObject> original = std::exchange(hero, Instantiate(hero));
    ExpectEnd("");
    DestroyNow(original.Get());
}

TEST_F(CGControllerTest, WhoClimbsDownMeanwhileStandsAtHisParentsPlace) {
    const Ref<SceneObject> mover = SceneObject::Make("mover"), horse = SceneObject::Make("horse", mover->transform);
    horse->transform->SetLocalPosition({0, 2, 0});
    hero->transform->SetParent(mover->transform);
    auto& rider = *hero->AddComponent<ActorAttachment>();
    // If he stays mounted he returns to the horse's height of 2. If he climbs down during the
    // play, that place is out of date and he belongs at 0, where his parent is.
    for (const bool climbsDown : {false, true}) {
        rider.AddMount(horse.Get());
        Frames(1);
        Begin();
        Frames(2);
        if (climbsDown) rider.RemoveMount();
        Frames(2);
        scene->Skip();
        Frames(1);
        EXPECT_EQ(hero->transform->GetLocalPosition(), Vector3(0, climbsDown ? 0 : 2, 0));
        // Drops the "ended 0" of this round, which is not the subject here.
        Told();
    }
    hero->transform->SetParent(nullptr);
}

TEST_F(CGControllerTest, WhileItIsSwitchedOffTheHeroIsAsBefore) {
    const auto switchOffAndOn = [&] {
        stage->SetActive(false);
        // Switching off gives the hero back at once and tells nothing.
        ExpectEnd("");
        stage->SetActive(true);
    };
    for (const bool playsWheneverItIsOn : {false, true}) {
        SCOPED_TRACE(playsWheneverItIsOn);
        scene->GetPlayableDirector()->playOnAwake = playsWheneverItIsOn;
        EXPECT_TRUE(scene->AddActor(hero.Get(), "MainRoleActTrack"));
        // He is cast but Play has not been called. The cast must outlast the switching, since he
        // is not added again below.
        switchOffAndOn();
        scene->SetPlayEndCallback(&Note);
        scene->Play();
        ExpectPlay();
        switchOffAndOn();
        if (playsWheneverItIsOn) ExpectPlay();
        // With playOnAwake the play starts over and needs its full length to end. Otherwise it
        // does not go on, and its end is told within one frame of the stage coming back.
        Frames(playsWheneverItIsOn ? 8 : 1);
        ExpectEnd("ended 0 ");
    }
}

TEST_F(CGControllerTest, TheCallbackMayBeginTheNextPlay) {
    // Static because the callbacks are lambdas without captures.
    static CGControllerTest* test;
    test = this;
    Begin();
    scene->SetPlayEndCallback([](int) {
        log += "again ";
        // Begin replaces the callback while that very callback is running, and the controller must
        // bear it. The second play then ends with Note.
        test->Begin();
    });
    Frames(30);
    EXPECT_EQ(Told(), "again ended 0 ");
    ExpectHeroAsBefore();

    scene->GetPlayableDirector()->wrapMode = Playables::DirectorWrapMode::Hold;
    Begin();
    Frames(14);
    // A held play does not stop, so its end is told again and again, three times within these 14
    // frames.
    EXPECT_EQ(Told(), "ended 1 ended 1 ended 1 ") << "while it holds";
    // The callback destroys the controller that is calling it, which must touch nothing of its own
    // afterwards.
    scene->SetPlayEndCallback([](int) { DestroyNow(test->stage.Get()); });
    Frames(2);
    EXPECT_FALSE(stage);
    ExpectHeroAsBefore();
}

// The next scene takes him before the last one ends, so that nobody sees the field between them.
TEST_F(CGControllerTest, OverlappingScenesGiveTheHeroBackInAnyOrder) {
    // The index is the number of the stage: the first is always destroyed, the second stopped and
    // the third skipped. Only their order changes.
    void (*const ends[])(SceneObject & stage) = {
        [](SceneObject& stage) { DestroyNow(&stage); },
        [](SceneObject& stage) { stage.GetComponent<CGController>()->Stop(); },
        [](SceneObject& stage) { stage.GetComponent<CGController>()->Skip(); },
    };
    // It starts sorted, so next_permutation passes through all six orders before it reports that
    // none is left.
    std::vector<size_t> order = {0, 1, 2};
    do {
        SCOPED_TRACE(testing::PrintToString(order));
        // He is hidden in the two orders that begin with 1, so that both states before the play
        // are covered.
        hero->SetActive(order[0] != 1);
        std::vector<Ref<SceneObject>> stages(3);
        // The stages still playing, the latest begun at the back. That one decides where the hero
        // stands.
        std::vector<size_t> left;
        const auto expectLatest = [&] {
            Frames(2);
            EXPECT_TRUE(hero->IsActiveSelf());
            EXPECT_EQ(hero->transform->GetPosition(), Vector3(0, static_cast<float>(left.back()), 0));
            EXPECT_FALSE(Part(hero, "Coat_LOD1").GetComponent<SkinnedMeshRenderer>()->GetEnabled());
        };
        const auto begin = [&](size_t number) {
            auto& controller = *stages[number]->GetComponent<CGController>();
            // Holding keeps a stage in possession of the hero after its timeline has run out.
            controller.GetPlayableDirector()->wrapMode = Playables::DirectorWrapMode::Hold;
            // Each Mark stands at the height of its stage's number, so the hero's height tells
            // which stage has him.
            Part(stages[number], "Mark").SetLocalPosition({0, static_cast<float>(number), 0});
            controller.AddActor(hero.Get(), "MainRoleActTrack");
            controller.Play();
            left.push_back(number);
            expectLatest();
        };
        for (size_t i = 0; i < 3; ++i) stages[i] = Make("stage"), begin(i);
        // Takes a stage out of the middle and puts it on top, so that left becomes 0, 2, 1. With
        // the order 1, 0, 2 the hero then goes to height 2, stays there when 0 ends, and is
        // released by 2.
        stages[1]->GetComponent<CGController>()->Stop();
        std::erase(left, 1);
        begin(1); // once more
        for (const size_t number : order) {
            ends[number](*stages[number]);
            std::erase(left, number);
            if (!left.empty()) expectLatest();
        }
        ExpectEnd("", order[0] != 1);
        // Stages that were ended by destroying them are null by now.
        for (const auto& made : stages)
            if (made) DestroyNow(made.Get());
    } while (std::ranges::next_permutation(order).found);

    const Ref<SceneObject> next = Make("stage");
    next->GetComponent<CGController>()->AddActor(hero.Get(), "MainRoleActTrack");
    next->GetComponent<CGController>()->Play();
    Frames(2);
    next->GetComponent<CGController>()->Pause();
    // With "nod" muted the other track shows, which lifts the hips to 5 instead of 10. That tells
    // this stage's play from the paused one.
    scene->SetTrackMute("nod", true);
    Begin();
    Frames(6);
    EXPECT_NEAR(Hips().y, 5, 0.01f) << "he moves as the latest has it, though its stage is older";
    // Two scenes still hold the hero when he goes, and both must be able to end without him.
    DestroyNow(hero.Get());
    scene->Stop();
    DestroyNow(next.Get());
    EXPECT_EQ(Told(), "");
}

TEST_F(CGControllerTest, TracksAreFoundByTheirNames) {
    const Ref<SceneObject> guest = SceneObject::Make("guest");
    EXPECT_FALSE(scene->AddActor(nullptr, "Goose"));
    // Names are compared with their case, so this fails and the Goose stays on stage. The guest
    // has been given an Animator all the same.
    EXPECT_FALSE(scene->AddActor(guest.Get(), "goose"));
    EXPECT_TRUE(guest->GetComponent<Animator>());
    EXPECT_TRUE(Part(stage, "Goose").sceneObject->IsActiveSelf());

    // Made from the same template before the muting. Its play shows the full nod below, so a mute
    // belongs to one stage and not to the shared timeline.
    const Ref<SceneObject> other = Make("stage");
    scene->SetTrackMute("nod", true);
    Begin();
    Frames(6);
    EXPECT_NEAR(Hips().y, 5, 0.01f) << "the track above it shows";
    scene->Stop();
    DestroyNow(stage.Get());
    stage = other;
    scene = stage->GetComponent<CGController>();
    Begin();
    ExpectPlay();
    // Without a binding the track has nobody to move, and the hero's hips go back to 1.
    scene->ClearGenericBinding("MainRoleActTrack");
    scene->Play();
    Frames(2);
    EXPECT_EQ(Hips(), Vector3(0, 1, 0)) << "nobody moves him";
}

TEST_F(CGControllerTest, FaceAndHairMoveAsTheTrackDoes) {
    const auto make = [&](const char* name) {
        const Ref<SceneObject> model = SceneObject::Make(name);
        SceneObject::Make("Hips", model->transform);
        return model;
    };
    const Ref<SceneObject> face = make("face"), hair = make("hair"), wig = make("wig");
    scene->SetTrackMute("nod", true); // else it is the one
    scene->AddFaceAndHair(face.Get(), hair.Get(), "MainRoleActTrack");
    // A second call for the same track replaces the pair, so the wig moves and the hair stays at
    // rest. The call with an unknown track changes nothing.
    scene->AddFaceAndHair(face.Get(), wig.Get(), "MainRoleActTrack");
    scene->AddFaceAndHair(face.Get(), hair.Get(), "nobody");
    Begin();
    Frames(6);
    for (const auto& model : {face, wig}) {
        EXPECT_EQ(model->transform->GetPosition(), Vector3(5, 0, 0));
        EXPECT_NEAR(Part(model, "Hips").GetLocalPosition().y, 5, 0.01f);
    }
    EXPECT_EQ(Part(hair, "Hips").GetLocalPosition(), Vector3::zero);
    scene->Skip();
    // Moved by hand after the end: if something still animated the face, the next frames would
    // lift the hips again.
    Part(face, "Hips").SetLocalPosition({});
    Frames(2);
    EXPECT_EQ(Part(face, "Hips").GetLocalPosition(), Vector3::zero);

    EXPECT_EQ(scene->GetDuration(), 1);
    // Index 0 is the encore of 3 seconds, and the 1 sets the director to Loop.
    scene->SwitchToTimeLine(0, 1);
    EXPECT_EQ(scene->GetDuration(), 3);
    EXPECT_EQ(scene->GetPlayableDirector()->wrapMode, Playables::DirectorWrapMode::Loop);
    // There is no such index, so the timeline stays as it is.
    scene->SwitchToTimeLine(7, 2);
    EXPECT_EQ(scene->GetDuration(), 3);
    // -1 goes back to the timeline the stage began with, 1 second long.
    scene->SwitchToTimeLine(-1, 2);
    EXPECT_EQ(scene->GetDuration(), 1);
    // After one more frame no helper object for face and hair may be left under the stage.
    Frames(1);
    EXPECT_FALSE(stage->transform->Find("stage_face_hair"));
}

TEST_F(CGControllerTest, SignalsAndTheCamera) {
    scene->AddSignalCallBack(0, [] { log += "never "; });
    // A signal has one callback, so this one takes the place of the first.
    scene->AddSignalCallBack(0, [] { log += "bell "; });
    scene->SetCameraActive(false);
    EXPECT_FALSE(Part(stage, "Eye").sceneObject->IsActiveSelf());
    scene->Play();
    Frames(15);
    EXPECT_EQ(Part(stage, "Eye").GetComponent<Camera>()->depthTextureMode, DepthTextureMode::Depth);
    // The second play passes the same signal, but the log must hold a single "bell".
    scene->RemoveSignalCallBack(0);
    scene->Play();
    Frames(15);
    EXPECT_EQ(Told(), "bell ");
}

// The next stage may come before the last one goes, and another scene may have become the active one.
TEST_F(CGControllerTest, FogComesBackWhoeverGoesFirst) {
    const Color grey(0.5f, 0.5f, 0.5f, 1), red(1, 0, 0, 1);
    RenderSettings& air = RenderSettings::Active();
    for (const bool isFirstOverFirst : {true, false}) {
        // Two stages lay the same red fog over the scene. The swap lets either the older or the
        // newer one go first, and the fog must stay until both are gone.
        Ref<SceneObject> first = std::exchange(stage, nullptr), next = Make("stage");
        if (!isFirstOverFirst) std::swap(first, next);
        DestroyNow(first.Get());
        EXPECT_EQ(air.fogColor, red);
        // Changes the colour beneath the fog. It must not show yet, but it is the one that has to
        // come back, not the grey from when the stage was made.
        air.GetOwnFogColor() = Color::blue; // meanwhile it has become night
        EXPECT_EQ(air.fogColor, red);
        Ref<Object> other = New<RenderSettings>();
        // Other settings are active when the last stage goes. The blue must return to the settings
        // the fog was laid over, and the active ones must keep their grey.
        std::swap(other, SceneManager::ActiveSettings());
        DestroyNow(next.Get());
        EXPECT_EQ(air.fogColor, Color::blue);
        EXPECT_EQ(RenderSettings::Active().fogColor, grey);
        std::swap(other, SceneManager::ActiveSettings());
        Open();
    }
}

TEST_F(CGControllerTest, ASecondTimelineFollowsWhereTheFirstHolds) {
    const Ref<SceneObject> second = Make("stage");
    // Both stages come from one template, and the name tells them apart in the log.
    second->name = "second";
    auto *first = scene->GetPlayableDirector(), *next = second->GetComponent<PlayableDirector>();
    // A holding director does not stop by itself at its end, so CGNext has to notice the end, stop
    // it and start the next one.
    first->wrapMode = Playables::DirectorWrapMode::Hold;
    auto& link = *stage->AddComponent<CGNext>();
    link.current = first;
    link.next = next;
    first->Play();
    // After nine frames the first timeline has not run out yet. The change must fall within the
    // four frames that follow.
    Frames(9);
    EXPECT_TRUE(next->IsStopped());
    Frames(4);
    EXPECT_TRUE(first->IsStopped());
    EXPECT_FALSE(next->IsStopped());
    EXPECT_EQ(Told(), "{Play: second} ");
}

} // namespace Client
