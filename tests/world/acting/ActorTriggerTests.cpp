/*
 * Sends events by hand to actors that carry ActorTriggers and watches two effects on the whole
 * game: halts, which change the global time scale for a while, and scene fades, which darken the
 * scenery. Both have a fixture whose After runs frames for a given time and returns what is to be
 * compared, the time scale or one pixel. The checks follow each other on one running clock, so the
 * waits add up and their order matters. Much of the code is about how an effect ends: by itself,
 * with its actor, or while something else has hold of the time scale.
 */
#include "ActingTest.h"
#include "render/looks/SceneRenderers.h"
#include "support/pictures/PipelineTest.h"
#include "world/acting/ActorTriggers.h"

namespace Client {

static void Tell(const Component& actor, const char* event) {
    actor.GetComponent<Kestrom::AnimatorEventDispatcher>()->DispatchEvent(event, "", {});
}

struct SlowMotionTest : Kestrom::ActingTest {
    // The figure has one plain state, since the events come from Tell and not from the animator.
    // The four halts differ in delay, length and strength; "nothing" has no length and must leave
    // the scale at 1.
    ActorTriggers& MakeActor() {
        return *MakeFigure(R"({ "name": "stand" })", R"(, { "ActorTriggers": { "halts": [
            { "eventName": "hit", "haltTime": 0.2, "slowDown": 0.5 }, { "eventName": "blow", "delay": 0.3, "haltTime": 0.4, "slowDown": 0.25 },
            { "eventName": "stop", "haltTime": 0.1, "slowDown": 0 }, { "eventName": "nothing", "haltTime": 0, "slowDown": 0 } ] } })")
                    .GetComponent<ActorTriggers>();
    }
    static double After(float seconds) {
        // Real time goes on while the scale is 0. Measured in game time, this loop would never end
        // during a pause.
        const double end = Time::Real() + seconds;
        while (Time::Real() < end) Frame::Run();
        return Time::timeScale;
    }
    // The scale is global and would otherwise slow down whatever runs after a failed check.
    ~SlowMotionTest() override { Time::timeScale = 1; }
};

TEST_F(SlowMotionTest, LastsForRealTime) {
    ActorTriggers& actor = MakeActor();
    Tell(actor, "nothing");
    EXPECT_EQ(After(0.02f), 1);
    // The halt lasts 0.2 seconds: after 0.15 it still holds at 0.5, after 0.3 it is over.
    Tell(actor, "hit");
    EXPECT_EQ(After(0.15f), 0.5);
    EXPECT_EQ(After(0.15f), 1);
    Tell(actor, "hit");
    // The pause is set during the halt. When the halt's 0.2 seconds have passed, its end must not
    // put the scale back to 1.
    Time::timeScale = 0;
    EXPECT_EQ(After(0.25f), 0) << "a pause outlasts it";
    Time::timeScale = 1;
    // Counted from here, "blow" holds from 0.3 to 0.7 and "hit", sent at 0.24, until 0.44. At 0.3
    // the scale is still 0.5, at 0.4 "blow" has taken over with 0.25, at 0.5 the end of "hit" has
    // not disturbed it, and at 0.9 both are over.
    Tell(actor, "blow");
    EXPECT_EQ(After(0.24f), 1);
    Tell(actor, "hit");
    EXPECT_EQ(After(0.06f), 0.5);
    EXPECT_EQ(After(0.1f), 0.25);
    EXPECT_EQ(After(0.1f), 0.25) << "the later one counts";
    EXPECT_EQ(After(0.4f), 1);
}

TEST_F(SlowMotionTest, GoesWithTheActorThatCausedItAlone) {
    ActorTriggers& actor = MakeActor();
    Time::timeScale = 0;
    // No halt of this actor is running, so going away must not touch the scale.
    actor.SetEnabled(false);
    EXPECT_EQ(Time::timeScale, 0) << "somebody else's pause";
    actor.SetEnabled(true);
    Tell(actor, "hit");
    // Switching halts off keeps new ones from starting, but one already begun still has to be
    // undone when the actor goes.
    actor.EnableHalt(false);
    actor.sceneObject->SetActive(false);
    EXPECT_EQ(Time::timeScale, 1);
    actor.sceneObject->SetActive(true);
    Tell(actor, "hit");
    EXPECT_EQ(Time::timeScale, 1) << "switched off";
    actor.EnableHalt(true);
    // The delay is 0.3 seconds and the actor goes after 0.1. The check at 0.5 would fall within
    // the halt, had it begun in spite of that.
    Tell(actor, "blow");
    After(0.1f);
    actor.sceneObject->SetActive(false);
    EXPECT_EQ(After(0.4f), 1) << "gone before its time came";
}

// A menu notes the time scale, pauses the game and puts back what it found.
TEST_F(SlowMotionTest, AMenuMayOpenMeanwhile) {
    ActorTriggers& actor = MakeActor();
    for (const char* event : {"hit", "stop"})
        for (const float stays : {0.05f, 0.3f})
            for (const bool goes : {false, true}) {
                // The halts last 0.2 and 0.1 seconds. A menu open for 0.05 closes while they would
                // still be running, one open for 0.3 after they would have ended. Either way the
                // scale it puts back must find its way to 1, even if the actor was disabled
                // meanwhile.
                Tell(actor, event);
                const double found = std::exchange(Time::timeScale, 0);
                actor.SetEnabled(!goes);
                EXPECT_EQ(After(stays), 0) << event;
                Time::timeScale = found;
                EXPECT_EQ(After(0.3f), 1) << event << stays << goes;
                actor.SetEnabled(true);
            }
}

// Three houses that belong to the scenery, and somebody who does not.
struct SceneFadeTest : SrpEngine::PipelineTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;

    SceneFadeTest() {
        UseScreen(96, 64);
        MakeCamera({0, 2, -5}, {}).sceneObject->tag = "MainCamera";
        MakeSun({1, -2, 1});
        const Ref<SceneObject> scenery = SceneObject::Make("scenery");
        const Color colors[] = {{1, 0.3f, 0.2f, 1}, {0.3f, 1, 0.3f, 1}, {0.9f, 0.9f, 0.9f, 1}};
        for (int i = 0; i < 3; ++i) {
            SceneObject& house = MakeThing(PrimitiveType::Cube, {static_cast<float>(i * 2 - 2), 0, 1}, colors[i]);
            house.transform->SetLocalScale({1.7f, 1.7f, 1.7f});
            house.transform->SetParent(scenery->transform);
            // The second renderer is given the same shared materials that the cube's own renderer
            // uses.
            house.AddComponent<Kestrom::KestromRenderer>()->materials = house.GetComponent<Renderer>()->GetSharedMaterials();
        }
        scenery->AddComponent<SceneRenderers>();
        MakeThing(PrimitiveType::Capsule, {0, 0, -1}, {0.3f, 0.5f, 1, 1}).transform->SetLocalScale({0.5f, 0.5f, 0.5f});
        Builder::TextBundles texts;
        texts.Add("actors", "mage.prefab", R"({ "components": [ { "ActorTriggers": { "sceneFades": [
            { "eventName": "dusk", "color": [0.2, 0.2, 0.5, 1], "fadeIn": 0.2, "hold": 0.4, "fadeOut": 0.2 } ] } } ] })");
        texts.Write("actors", folder / "actors");
        bundle = AssetBundle::LoadFromFile(folder / "actors");
    }
    ~SceneFadeTest() override {
        SceneManager::UnloadAll();
        bundle->Unload(true);
    }
    ActorTriggers& MakeMage() const { return *Instantiate(bundle->LoadAsset<SceneObject>("mage.prefab"))->GetComponent<ActorTriggers>(); }
    static Color32 After(float seconds) {
        // Game time is counted here, unlike in the fixture for slow motion; it needs a time scale
        // above 0 to come to an end.
        for (const float end = Time::GetTime() + seconds; Time::GetTime() < end;) Frame::Run();
        return ScreenPixel(20, 30);
    }
};

TEST_F(SceneFadeTest, DarkensTheSceneryForAWhile) {
    const ActorTriggers &mage = MakeMage(), &other = MakeMage();
    const Color32 before = After(0.1f);
    // The fade takes 0.2 + 0.4 + 0.2 = 0.8 seconds. At 0.3 it is at its darkest, and at 0.5 still
    // the same, although the other mage has asked for one too. At 1.0 the scenery is as before; a
    // second fade begun at 0.3 would last until 1.1 and still show.
    Tell(mage, "dusk");
    const Color32 dark = After(0.3f);
    EXPECT_LT(dark.r, before.r / 2);
    ExpectPicture("Dusk");
    Tell(other, "dusk");
    EXPECT_EQ(After(0.2f), dark) << "one at a time";
    EXPECT_EQ(After(0.5f), before);
    // The refused request has left nothing behind: the same mage may darken the scenery now.
    Tell(other, "dusk");
    EXPECT_EQ(After(0.3f), dark);
}

TEST_F(SceneFadeTest, EndsWithItsActor) {
    const Color32 before = After(0.1f);
    // A reference, so that the checks below read the live colour, while fogColor keeps the one
    // from before the fade.
    const auto& fog = *Camera::Main()->sceneObject->AddComponent<Kestrom::VerticalFog>();
    const Color fogColor = fog.color;
    // The second round shows that a fade cut short does not stand in the way of the next.
    for (int i = 0; i < 2; ++i) {
        const ActorTriggers& mage = MakeMage();
        Tell(mage, "dusk");
        EXPECT_NE(After(0.3f), before);
        EXPECT_NE(fog.color, fogColor);
        // The mage goes in the middle of the hold. The fog must have its colour back at once,
        // before another frame runs.
        DestroyNow(mage.sceneObject);
        EXPECT_EQ(fog.color, fogColor);
        EXPECT_EQ(After(0.02f), before);
    }
}

} // namespace Client
