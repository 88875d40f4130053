/*
 * Lets an actor leap and fly above a plate and compares the phases he reports and the places he
 * reaches at 60 and at 15 frames a second. The phases arrive through a plain function and are
 * collected in a static log, which each round takes out before the next begins. Both tests end
 * with a journey broken off, after which he must stand where he started.
 */
#include "core/scene/GameLayers.h"
#include "engine/object/text/Format.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "world/actors/ActorQingGong.h"
#include "world/actors/ActorWingFly.h"

namespace Client {

// An actor on a wide plate, who notes his phases.
struct FlightTest : PhysicsTest {
    // Static, since the callbacks are plain function pointers and cannot carry the fixture with
    // them. It outlives each test, so the constructor empties it.
    static inline std::string log;
    // With the height of 1 set below, the plate's upper side lies at y = 0.
    BoxCollider& ground = Make<BoxCollider>({0, -0.5f, 0}, "ground");
    SceneObject& actor = *Make<CapsuleCollider>({3, 0, 5}, "actor").sceneObject;

    FlightTest() {
        log.clear();
        ground.SetSize({200, 1, 200});
        ground.sceneObject->layer = GameLayers::Clickable;
        actor.GetComponent<CapsuleCollider>()->SetCenter({0, 1, 0});
    }
    // Each phase but once in a row.
    static void Note(const std::string& state) {
        // A phase told again and again is written once: Up, Up, Down becomes "Up Down ".
        if (!log.ends_with(state + " ")) log += state + " ";
    }
    // Both curves of a leap last half a second, which is what GetTime must find.
    static AnimationCurve Speeds(float first, float last) { return AnimationCurve::Linear(0, first, 0.5f, last); }
};

TEST_F(FlightTest, ALeapHasTheSamePhasesAtAllFrameRates) {
    auto& leaper = *actor.AddComponent<ActorQingGong>();
    // The plus sign turns the lambda into a function pointer, which works only while it captures
    // nothing.
    leaper.SetStateChangeCallBack(+[](QingGongState state) { Note(Format("{0}", state)); });
    const auto leap = ScriptableObject::CreateInstance<ActorQingGongObject>();
    leap->enableVerticalCurve = leap->enableHorizonCurve = true;
    leap->verticalCurve = Speeds(8, 2);
    leap->horizonCurve = Speeds(4, 4);
    EXPECT_EQ(leap->GetTime(), 0.5f);
    for (const int rate : {60, 15}) {
        Time::captureFramerate = rate;
        const Vector3 start = actor.transform->GetPosition();
        leaper.AddJumpForce(*leap);
        Run(0.4f);
        // The speed falls from 8 to 2 in half a second. After 0.4 it is 3.2, and he has risen by
        // about (8 + 3.2) / 2 * 0.4 = 2.24.
        EXPECT_GT(actor.transform->GetPosition().y, 1.5f);
        Run(2);
        EXPECT_EQ(std::exchange(log, {}), "Up Down ReadyToGround OnGround ") << rate;
        EXPECT_NEAR(actor.transform->GetPosition().y, start.y, 0.1f);
        // Four units a second for the half second of the curve make 2; the rest is covered after
        // that, before he lands.
        EXPECT_NEAR(actor.transform->GetPosition().z, start.z + 2.8f, 0.3f);
    }
    const Vector3 start = actor.transform->GetPosition();
    leaper.AddJumpForce(*leap);
    Run(0.3f);
    leaper.StopQinggong();
    EXPECT_EQ(actor.transform->GetPosition(), start) << "back where he leapt, not in the middle of the world";
    EXPECT_TRUE(log.ends_with("Stop "));
    leaper.AddJumpForce(*leap, 0.5f);
    Run(0.1f);
    // Called at 0.1 seconds, while the curve would still carry him upwards.
    leaper.ForceLanding();
    Run(1);
    EXPECT_TRUE(log.ends_with("Down ReadyToGround OnGround ")) << log;
}

TEST_F(FlightTest, AFlightHasTheSamePhasesAtAllFrameRates) {
    auto& flier = *actor.AddComponent<ActorWingFly>();
    flier.SetStateChangeCallBack(+[](int state) { Note(Format("{0}", static_cast<ActorWingFly::WingFlyState>(state))); });
    // Sets fields by name through the type's description. The pointer is cast without a check, so
    // the value must have exactly the field's type: 5.0f for a float, not 5.
    const auto set = [&](const char* field, auto value) {
        *static_cast<decltype(value)*>(ActorWingFly::StaticType().FindField(field)->In(&flier)) = value;
    };
    set("horSpeed", 5.0f), set("verSpeed", 4.0f), set("accelSpeed", 10.0f), set("rotateSpeed", 5.0f), set("accelRotateSpeed", 5.0f);
    set("minAbBoxPos", Vector3{-50, -20, -50}), set("maxAbBoxPos", Vector3{50, 10, 50});
    for (const int rate : {60, 15}) {
        Time::captureFramerate = rate;
        const Vector3 start = actor.transform->GetPosition();
        flier.EnterWingFly();
        flier.OnVerticalWingFlyBegin(1);
        flier.AdjustWingFly(1, 0);
        // Four seconds at 4 a second would lift him by 16, but the box ends at 10. Sideways, 5 a
        // second make about 20, well over the 10 asked for.
        Run(4);
        EXPECT_NEAR(actor.transform->GetPosition().y, 10, 0.4f) << "as high as the box";
        EXPECT_GT(actor.transform->GetPosition().x, start.x + 10);
        // The burst lasts half of the second that follows, so "None" comes both before and after
        // "Accel".
        flier.AccelWingFly(0.5f);
        flier.AdjustWingFly(-1, 0);
        Run(1);
        flier.ForceLanding();
        Run(3);
        EXPECT_EQ(std::exchange(log, {}), "None Accel None Down ReadyToGround OnGround ") << rate;
        EXPECT_NEAR(actor.transform->GetPosition().y, 0, 1.5f);
    }
    const Vector3 start = actor.transform->GetPosition();
    flier.EnterWingFly();
    // The plate goes before he lands. He must come back to his starting place instead of falling
    // without end, and still report "OnGround" so that whoever waits for it goes on.
    ground.SetEnabled(false);
    flier.ForceLanding();
    Run(4);
    EXPECT_EQ(actor.transform->GetPosition(), start) << "there was nothing to land on";
    EXPECT_TRUE(log.ends_with("OnGround "));
}

} // namespace Client
