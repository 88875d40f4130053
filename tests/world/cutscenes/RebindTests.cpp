/*
 * Tests how PlayableDirectorRebind lends the hero to a track of a timeline. BindActor puts him
 * under Set where the track's own actor stands, and Play starts the show and takes a callback for
 * its end. Cleaning the binds, switching the stage off or destroying it gives him back the parent
 * he had, while his place is left to the caller. Note writes the callback's answer to the
 * fixture's log, where it lies in order with the engine's messages.
 */
#include "world/cutscenes/CutsceneTest.h"
#include "world/cutscenes/PlayableDirectorRebind.h"

namespace Game::Scripts::CG {

// Set stands at z 100 and Actor at x 8 in it, so the hero's position tells who placed him: (8, 0,
// 100) is the actor's place, (5, 0, 100) comes from the track's own position of x 5.
struct RebindTest : CutsceneTest {
    Ref<SceneObject> stage;
    WeakRef<PlayableDirectorRebind> scene;

    RebindTest()
        : CutsceneTest(R"({
            "components": [ { "PlayableDirectorRebind": {} } ],
            "children": [ { "name": "Set", "components": [
                { "Transform": { "localPosition": [0, 0, 100] } },
                { "PlayableDirector": { "playableAsset": "show.timeline", "playOnAwake": false, "bindings": [
                    { "track": "MainRoleActTrack", "animator": "@stage/Set/Actor" }, { "track": "Goose", "animator": "@stage/Set/Goose" } ] } } ],
            "children": [
                { "name": "Actor", "components": [ { "Transform": { "localPosition": [8, 0, 0] } }, { "Animator": {} } ] },
                { "name": "Goose", "components": [ { "Animator": {} } ], "children": [ { "name": "Hips" } ] } ] } ] })") {
        Open();
    }
    void Open() {
        stage = Make("stage");
        scene = stage->GetComponent<PlayableDirectorRebind>();
    }
    void OpenSwitchedOff() {
        stage = MakeSwitchedOff("stage");
        scene = stage->GetComponent<PlayableDirectorRebind>();
    }
    bool BindHero(const std::string& track = "MainRoleActTrack") {
        return scene->BindActor(hero->transform, hero->GetComponent<Animator>(), track);
    }
    static void Note(bool isAtEnd) { log += isAtEnd ? "end " : "stopped "; }
};

TEST_F(RebindTest, HoweverItEndsTheHeroIsGivenBack) {
    // The last column is what Note must have written: end for a show that ran out, stopped for one
    // cut short, and nothing after Shutdown, which drops the callback.
    const struct {
        const char* name;
        void (*end)(RebindTest& test);
        const char* told;
    } cases[] = {
        {"end", [](RebindTest&) { Frames(8); }, "end "},
        {"stop", [](RebindTest& test) { test.scene->Stop(); }, "stopped "},
        {"stop while paused",
         [](RebindTest& test) {
             test.stage->GetComponentInChildren<PlayableDirector>()->Pause();
             // Six frames before the pause and five in it make 1.1 s, more than the show's second,
             // so being told stopped shows that the pause held.
             Frames(5);
             test.scene->Stop();
         },
         "stopped "},
        {"shutdown", [](RebindTest& test) { test.scene->Shutdown(); }, ""},
        {"switched off", [](RebindTest& test) { test.scene->SetEnabled(false); }, "stopped "},
        {"template off", [](RebindTest& test) { test.stage->SetActive(false); }, "stopped "},
        {"template gone", [](RebindTest& test) { DestroyNow(test.stage.Get()); }, "stopped "},
        {"player gone",
         [](RebindTest& test) {
             DestroyNow(test.stage->GetComponentInChildren<PlayableDirector>());
             DestroyNow(test.stage.Get());
         },
         "stopped "},
    };
    for (const auto& [name, end, told] : cases) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(BindHero());
        EXPECT_EQ(hero->transform->GetPosition(), Vector3(8, 0, 100)) << "where the actor stands";
        scene->Play(&Note);
        Frames(6);
        EXPECT_EQ(hero->transform->GetPosition(), Vector3(5, 0, 100));
        EXPECT_EQ(Hips(), Vector3(0, 10, 0));
        EXPECT_EQ(Told(), "");
        end(*this);
        EXPECT_EQ(Told(), told);
        // Two of the cases destroy the stage, and the component with it, so there is nothing left
        // to clean.
        if (stage) scene->CleanBinds(true);
        hero->transform->SetLocalPosition({1, 2, 3}); // up to scripts
        hero->transform->SetLocalRotation(Quaternion::Euler(0, 90, 0));
        Frames(3);
        ExpectHeroAsBefore();
        EXPECT_EQ(Hips(), Vector3(0, 1, 0));
        EXPECT_EQ(Told(), "") << "nothing more is told";
        if (stage) DestroyNow(stage.Get());
        Open();
    }
}

// Switching off and on ends the first play with one notice. The second then runs 6 frames, 0.6 s,
// in silence, and 8 more take it past its second, so a late word from the first would show up in
// between.
TEST_F(RebindTest, EachPlayIsToldOfItsOwnEnd) {
    scene->Play(&Note);
    Frames(3);
    stage->SetActive(false);
    stage->SetActive(true);
    EXPECT_EQ(Told(), "stopped ");
    scene->Play(&Note);
    Frames(6);
    EXPECT_EQ(Told(), "");
    Frames(8);
    EXPECT_EQ(Told(), "end ");
}

// While the stage is off a bind is just noted: an unknown track is refused at once, yet the hero
// keeps his parent and place. Switching the stage on carries out what was noted, the bind and the
// mute alike.
TEST_F(RebindTest, ItIsCastBeforeItIsOn) {
    DestroyNow(stage.Get());
    OpenSwitchedOff();
    scene->MuteTrack("Goose", true);
    EXPECT_FALSE(BindHero("nobody"));
    EXPECT_TRUE(BindHero());
    EXPECT_TRUE(scene->RemoveBind("MainRoleActTrack", true));
    EXPECT_TRUE(BindHero());
    ExpectHeroAsBefore();
    stage->SetActive(true);
    scene->Play(&Note);
    Frames(6);
    EXPECT_EQ(hero->transform->GetPosition(), Vector3(5, 0, 100));
    EXPECT_EQ(Hips(), Vector3(0, 10, 0));
    EXPECT_EQ(Part(stage, "Set/Goose/Hips").GetLocalPosition(), Vector3());
}

TEST_F(RebindTest, ALaterSceneKeepsTheHeroAndGivesHimBack) {
    const Ref<SceneObject> home = SceneObject::Make("home");
    // Two stages hold the same hero and end in either order. If the earlier ends first he stays
    // with the later one and then goes home, not to the stage that is over; if the later ends
    // first he goes back to the earlier one.
    for (const bool isFirstOverFirst : {true, false}) {
        hero->transform->SetParent(home->transform);
        const Ref<SceneObject> first = stage;
        EXPECT_TRUE(BindHero());
        Open();
        EXPECT_TRUE(BindHero());
        const Ref<SceneObject> ends = isFirstOverFirst ? first : stage, stays = isFirstOverFirst ? stage : first;
        ends->SetActive(false);
        EXPECT_EQ(hero->transform->GetParent(), &Part(stays, "Set"));
        stays->SetActive(false);
        EXPECT_EQ(hero->transform->GetParent(), home->transform);
        Open();
    }
    scene->SetEnabled(false);
    EXPECT_TRUE(BindHero());
    DestroyNow(scene.Get());
    EXPECT_EQ(hero->transform->GetParent(), home->transform);
    hero->transform->SetParent(nullptr);
}

TEST_F(RebindTest, EachTrackHasOneActor) {
    const Ref<SceneObject> other = Make("hero");
    Object* animator = other->GetComponent<Animator>();
    EXPECT_FALSE(scene->BindActor(nullptr, nullptr, "Goose"));
    EXPECT_EQ(Told(), "{[PlayableDirectorRebind] Try to bind empty character!} ");
    EXPECT_FALSE(scene->BindActor(nullptr, other.Get(), "Goose")) << "no animator";
    EXPECT_FALSE(BindHero("nobody"));
    EXPECT_TRUE(BindHero());
    EXPECT_TRUE(BindHero()) << "he is there";
    EXPECT_FALSE(BindHero("Goose"));
    EXPECT_FALSE(scene->BindActor(other->transform, animator, "MainRoleActTrack"));
    // The flag decides whether he is given back: with false the track is free but he stays under
    // Set.
    EXPECT_TRUE(scene->RemoveBind("MainRoleActTrack", false));
    EXPECT_EQ(hero->transform->GetParent(), &Part(stage, "Set"));
    // Without a transform the animator is bound and nothing is moved.
    EXPECT_TRUE(scene->BindActor(nullptr, animator, "MainRoleActTrack"));
    EXPECT_EQ(other->transform->GetParent(), nullptr);
    EXPECT_TRUE(scene->RemoveBind(animator, true));
    EXPECT_FALSE(scene->RemoveBind(animator, true));
    EXPECT_EQ(Told(), "");

    scene->Stop();
    EXPECT_EQ(Told(), "") << "nobody to tell";
    scene->Play(&Note);
    // Shutdown silences the first play, so the 20 frames, two seconds, bring the word of the
    // second alone.
    scene->Shutdown();
    scene->Play(&Note);
    Frames(20);
    EXPECT_EQ(Told(), "end ");
    stage->GetComponentInChildren<PlayableDirector>()->playableAsset = nullptr;
    EXPECT_FALSE(BindHero());
    EXPECT_EQ(Told(), "{[PlayableDirectorRebind] Failed to get playableAsset in stage} ");
    scene->Play(&Note);
    scene->Stop();
    EXPECT_EQ(Told(), "{[PlayableDirectorRebind] Try to skip before even Played for stage!} stopped ");
    const Ref<SceneObject> empty = SceneObject::Make("empty");
    // No director is found when it is added, so Play and Stop do nothing, not even tell the
    // callback.
    auto& inert = *empty->AddComponent<PlayableDirectorRebind>();
    EXPECT_EQ(Told(), "{[PlayableDirectorRebind] Failed to get PlayableDirector under root empty!} ");
    inert.Play(&Note);
    inert.Stop();
    EXPECT_EQ(Told(), "");
}

TEST_F(RebindTest, MutesEndWithIt) {
    const Transform& hips = Part(stage, "Set/Goose/Hips");
    // Puts Hips back to zero, plays for 1.5 s, past the end, and asks whether the show lifted
    // them. The bone stays where the show left it, so without the reset an earlier play would
    // count for a muted one.
    const auto play = [&] {
        Part(stage, "Set/Goose/Hips").SetLocalPosition({});
        scene->Play({});
        Frames(15);
        return hips.GetLocalPosition().y > 0;
    };
    scene->MuteTrack("Goose", true);
    // Mutes are not counted: after two, one unmute is enough.
    scene->MuteTrack("Goose", true);
    EXPECT_FALSE(play());
    scene->MuteTrack("Goose", false);
    EXPECT_TRUE(play());
    // Switching the component off lifts the mute; the second round shows that a new one still
    // takes hold after that.
    for (int i = 0; i < 2; ++i) {
        scene->MuteTrack("Goose", true);
        EXPECT_FALSE(play());
        scene->SetEnabled(false);
        scene->SetEnabled(true);
        EXPECT_TRUE(play());
    }
}

} // namespace Game::Scripts::CG
