/*
 * Checks when routines and timed method calls of a component run and when they stop. Both leave
 * letters in one shared string; Frames clears it, runs some frames and puts a space between them,
 * so a letter's place tells its frame.
 */
#include "SceneTest.h"

#include "engine/scene/ScriptBehaviour.h"

using namespace Engine;

namespace {

std::string events;

struct Door : ScriptBehaviour {
    ENGINE_TYPE(Door, ScriptBehaviour)

public:
    void Knock() { events += 'k'; }
    void Break() {
        events += 'b';
        throw std::runtime_error("broken");
    }
    void Vanish() {
        events += 'v';
        DestroyNow(sceneObject);
        throw std::runtime_error("gone");
    }
};
ENGINE_DESCRIBE(Door) { type.Method("Knock", &Door::Knock).Method("Break", &Door::Break).Method("Vanish", &Door::Vanish); }

Routine Tick() {
    for (;;) {
        co_await NextFrame();
        events += 't';
    }
}

struct ScriptBehaviourTest : SceneTest {
    Door* door = SceneObject::Make("Door")->AddComponent<Door>();

    static std::string Frames(int count) {
        events.clear();
        for (int i = 0; i < count; ++i) {
            if (i) events += ' ';
            Frame::Run();
        }
        return events;
    }
};

TEST_F(ScriptBehaviourTest, RoutinesEndWhenTheObjectIsDeactivatedOrGone) {
    const RoutineHandle first = door->StartRoutine(Tick());
    door->SetEnabled(false);
    // Disabling the component does not stop a routine; deactivating its object does, and for good.
    EXPECT_EQ(Frames(2), "t t");
    door->sceneObject->SetActive(false);
    EXPECT_FALSE(first);
    EXPECT_FALSE(door->StartRoutine(Tick())) << "inactive";
    door->sceneObject->SetActive(true);
    EXPECT_EQ(Frames(1), "");

    const RoutineHandle second = door->StartRoutine(Tick());
    door->StartRoutine(Tick());
    door->StopRoutine(second);
    EXPECT_EQ(Frames(1), "t");
    DestroyNow(door);
    EXPECT_EQ(Frames(1), "");
}

TEST_F(ScriptBehaviourTest, ARoutineMayDestroyOrDeactivateItsOwnObject) {
    // The door is a parameter, not a capture: a coroutine keeps its parameters across co_await,
    // while captures would go with the lambda.
    door->StartRoutine([](Door* door) -> Routine {
        door->sceneObject->SetActive(false);
        events += 'o';
        co_await NextFrame();
        events += "never";
    }(door));
    EXPECT_EQ(Frames(2), " ");
    door->sceneObject->SetActive(true);
    door->StartRoutine([](Ref<Door> door) -> Routine {
        co_await NextFrame();
        DestroyNow(door->sceneObject);
        events += 'd';
        co_await NextFrame();
        events += "never";
    }(door));
    EXPECT_EQ(Frames(2), "d ");
}

TEST_F(ScriptBehaviourTest, InvokedMethodsKeepTheirBeatInGameTimeUntilTheComponentGoes) {
    door->Invoke("NoSuchMethod", 0);
    door->Invoke("Knock", 0.03f);
    door->InvokeRepeating("Break", 0.02f, 0.05f);
    // Frames end at 0.02, 0.04 and so on, so the Knock due at 0.03 comes in the second. Break
    // throws, yet keeps repeating.
    EXPECT_EQ(Frames(6), "b k  b  b") << "at 0.02, 0.07 and 0.12 s";
    door->sceneObject->SetActive(false);
    EXPECT_EQ(Frames(5), "  b  b") << "goes on";
    door->CancelInvoke();
    EXPECT_EQ(Frames(5), "    ");
    door->InvokeRepeating("Vanish", 0, 0.02f);
    // Vanish destroys its object in the first call, so no second one follows.
    EXPECT_EQ(Frames(3), "v  ");
}

} // namespace
