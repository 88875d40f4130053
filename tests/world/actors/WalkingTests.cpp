/*
 * Sends an actor across a slope and checks the way, the height of its feet and what its owner
 * hears. The height is easily foretold: wherever the slope lies, y is half of x. Orders such as
 * MoveTo and RotateTo take effect as frames run, and their end is reported through two callbacks
 * to Owner, which may give new orders or destroy the actor in the middle of the call. The owner's
 * log is emptied between checks, so that it shows just the reports of the orders since.
 */
#include "world/actors/MoveableObject.h"

#include "core/scene/GameLayers.h"
#include "engine/object/text/Format.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "support/pictures/Allocations.h"

namespace Client {

// What an actor's owner hears, and does then.
struct Owner : Sys::Object {
    ENGINE_TYPE(Owner, Sys::Object)

public:
    std::string log;
    // Begins as a function that does nothing, because calling an empty std::function throws.
    std::function<void()> react = [] {};
    // The result is 1 for an order carried out and 0 for one broken off.
    void OnMoved(int result) {
        log += "moved" + std::to_string(result) + " ";
        // The reaction is taken out before it is called. It thus runs once, even if it leads to
        // another arrival, and stays alive until it returns.
        std::exchange(react, [] {})();
    }
    void OnTurned(int result) { log += "turned" + std::to_string(result) + " "; }
};
ENGINE_DESCRIBE(Owner) {}

// A slope that rises by half a unit for each along the x axis, and ends at the sea.
struct WalkingTest : PhysicsTest {
    const Ref<Owner> owner = New<Owner>();
    MoveableObject& actor = Make<MoveableObject>({0, 0, 0}, "actor");

    WalkingTest() {
        BoxCollider& slope = Make<BoxCollider>({0, 0, 0}, "slope");
        slope.sceneObject->layer = GameLayers::Walkable;
        slope.SetSize({60, 2, 60});
        slope.transform->SetEulerAngles({0, 0, Maths::radiansToDegrees * std::atan(0.5f)});
        // The box is 2 high, so its upper side lies 1 from the centre, measured at a right angle.
        // On a slope of one half that is the root of 1 + 0.25 measured straight up, so lowering
        // the centre by this much leads the surface through the origin.
        slope.transform->SetPosition({0, -std::sqrt(1.25f), 0});
        actor.SetMoveCallback(Bind<&Owner::OnMoved>(*owner));
        actor.SetRotateCallback(Bind<&Owner::OnTurned>(*owner));
    }

    Vector3 Where() const { return actor.transform->GetPosition(); }
    void ExpectAt(const Vector3& place) const { EXPECT_LT(Maths::Distance(Where(), place), 1e-3f) << Format("{0}", Where()); }
};

TEST_F(WalkingTest, ArrivesOnceWithItsFeetOnTheGround) {
    for (const int framerate : {60, 15}) {
        Time::captureFramerate = framerate;
        actor.SetPosition({-4, 7, 1});
        // The given height of 7 is replaced by that of the ground, -4 / 2 = -2.
        ExpectAt({-4, -2, 1});
        // Ten units at 4 a second take 2.5 seconds. The speed counts along the plane and not up
        // the slope, and the 99 is ignored.
        actor.MoveTo({6, 99, 1}, 4);
        actor.RotateTo({6, 99, 1}, 10);
        for (int frame = 0; frame < 3 * framerate; ++frame) {
            Frame::Run();
            EXPECT_NEAR(Where().y, Where().x / 2, 1e-3f);
            // The frame that completes two seconds: -4 + 2 * 4 = 4.
            if (frame == 2 * framerate - 1) ExpectAt({4, 2, 1});
        }
        ExpectAt({6, 3, 1});
        EXPECT_EQ(actor.transform->GetForward(), Vector3::right);
        // Half a second has passed since the arrival, and it was reported only once.
        EXPECT_EQ(std::exchange(owner->log, {}), "turned1 moved1 ");
    }
}

TEST_F(WalkingTest, PassesBelowABridge) {
    // The bridge reaches from x = 0 to 4 and has its upper side at 4.1, above the way, which
    // climbs from 0 to 2 there.
    BoxCollider& bridge = Make<BoxCollider>({2, 4, 0}, "bridge");
    bridge.sceneObject->layer = GameLayers::Road;
    bridge.SetSize({4, 0.2f, 20});
    for (const int framerate : {60, 10}) {
        Time::captureFramerate = framerate;
        actor.SetPosition({-4, 0, 0});
        actor.MoveTo({6, 0, 0}, 5);
        for (int frame = 0; frame < 2 * framerate; ++frame) {
            Frame::Run();
            // After about a second the actor is under the bridge, near x = 1. Being placed anew
            // must not lift it onto the bridge.
            if (frame == framerate) actor.SetOffset({}); // which places it anew
            EXPECT_NEAR(Where().y, Where().x / 2, 1e-3f) << framerate;
        }
    }
    actor.SetPosition({2, 0, 0});
    // Setting a position looks for the ground from above instead, and here the bridge comes first.
    ExpectAt({2, 4.1f, 0});
}

TEST_F(WalkingTest, WhoIsCalledMaySendItElsewhere) {
    // The way of 0.01 ends in the first step, and the reaction runs within it. The second frame
    // shows that the finished walk does not pull the actor back.
    owner->react = [&] { actor.SetPosition({10, 0, 0}); };
    actor.MoveTo({0.01f, 0, 0}, 4);
    Frame::Run();
    Frame::Run();
    ExpectAt({10, 5, 0});

    owner->react = [&] { // further on; the turn that ended with the last step is no more
        actor.MoveTo({12, 0, 0}, 4);
        actor.RotateTo({10, 0, 5}, 100);
    };
    // It already stands there, so the first step arrives and calls the reaction, which replaces
    // the turn as well. The log must show a single "turned1", that of the new turn, which leaves
    // the actor facing along z.
    actor.MoveTo({10, 0, 0}, 4);
    actor.RotateTo({15, 0, 0}, 100);
    owner->log.clear();
    Run(1);
    ExpectAt({12, 6, 0});
    EXPECT_EQ(actor.transform->GetForward(), Vector3::forward);
    EXPECT_EQ(owner->log, "moved1 turned1 moved1 ");
}

TEST_F(WalkingTest, WhoIsCalledMayDestroyIt) {
    // The actor is gone when the callback returns. Nothing of it may be used after that, and the
    // turn due in the same step is not reported.
    owner->react = [&] { DestroyNow(actor.sceneObject); };
    actor.MoveTo({0.01f, 0, 0}, 4);
    actor.RotateTo({5, 0, 0}, 100);
    Run(0.1f);
    EXPECT_EQ(owner->log, "moved1 ");
}

TEST_F(WalkingTest, OrdersEndAsTold) {
    // There is nothing to stop, so nothing is reported. Neither is the first of the two walks when
    // the second replaces it: the single "moved0" belongs to the last StopMove.
    actor.StopMove();
    actor.MoveTo({10, 0, 0}, 1);
    actor.MoveTo({5, 0, 0}, 1);
    actor.StopMove();
    EXPECT_EQ(std::exchange(owner->log, {}), "moved0 ");
    // Seen from above, the target is where the actor stands, which gives no direction to turn to.
    actor.RotateTo({0, 9, 0}, 1); // straight up
    EXPECT_FALSE(actor.GetIsRotating());
    actor.RotateTo({0, 0, -5}, 1);
    actor.SetRotationX(20);
    actor.StopRotate();
    EXPECT_EQ(std::exchange(owner->log, {}), "turned0 turned0 ");
    EXPECT_EQ(actor.transform->GetRotation(), Quaternion::Euler(20, 0, 0));

    actor.MoveTo({0, 0, 0}, 0);
    Run(0.1f);
    EXPECT_EQ(std::exchange(owner->log, {}), "moved1 "); // it is there
    // A speed of 0 arrives only where the actor already is. This walk stays under way and silent
    // until Reset drops it, again without a report.
    actor.MoveTo({5, 0, 0}, 0);
    Run(0.1f);
    EXPECT_EQ(std::exchange(owner->log, {}), "");

    actor.Reset();
    actor.StopRotate();
    Run(0.1f);
    EXPECT_EQ(owner->log, "");
}

TEST_F(WalkingTest, GameTimeCountsOnlyIfAsked) {
    Time::timeScale = 0;
    for (const bool isScaled : {true, false}) {
        actor.useScaledTime = isScaled;
        actor.MoveTo({5, 0, 0}, 2);
        // Unscaled, 50 frames at 2 units a second make 2 units, so a frame counts 0.02 seconds.
        // The scaled round comes first and leaves the actor at 0, where the second one starts.
        for (int i = 0; i < 50; ++i) Frame::Run();
        EXPECT_NEAR(Where().x, isScaled ? 0 : 2, 1e-3f);
    }
    Time::timeScale = 1;
}

TEST_F(WalkingTest, OffsetsLastUntilItWalks) {
    actor.SetOffset({0, 1, 0});
    actor.SetFlyOffset({0, 2, 0});
    ExpectAt({0, 3, 0});
    // Walking puts the feet on the slope, at 2 / 2 = 1, without the offsets.
    actor.MoveTo({2, 0, 0}, 4);
    Run(1);
    ExpectAt({2, 1, 0});
    // No ground is found here, so the given height stays and both offsets are added: 5 + 1 + 2 =
    // 8. The walk that follows keeps this height.
    actor.SetPosition({100, 5, 0}); // over the sea
    ExpectAt({100, 8, 0});
    actor.MoveTo({102, 0, 0}, 4);
    Run(1);
    ExpectAt({102, 8, 0});
    actor.SetPosition({-10, 9, 0});
    // Walking freely, it does not take its height from the slope, which would be 0 at the target.
    actor.isWalkFree = true;
    actor.MoveTo({0, 0, 0}, 10);
    Run(2);
    ExpectAt({0, -2, 0});
}

TEST_F(WalkingTest, TheGroundBelowIsRememberedUntilItMoves) {
    BoxCollider& pond = Make<BoxCollider>({0, 5, 0});
    pond.sceneObject->layer = GameLayers::NavAreaType;
    EXPECT_EQ(actor.GetGridType(), GroundType::Walkable);
    // The pond becomes water only after the type was asked for, so the remembered answer stays
    // until it is cleared. Moving away clears it too.
    pond.sceneObject->AddComponent<NavColliderType>()->cellType = GroundType::Water;
    EXPECT_EQ(actor.GetGridType(), GroundType::Walkable);
    actor.ClearGridType();
    EXPECT_EQ(actor.GetGridType(), GroundType::Water);
    actor.SetPosition({3, 0, 0});
    EXPECT_EQ(actor.GetGridType(), GroundType::Walkable);
    // An empty place stands for the actor's own, x = 3. The other is a place in the world and not
    // a distance from the actor: 8 / 2 = 4.
    EXPECT_NEAR(actor.Height(GameLayers::Walkable, {}), 1.5f, 1e-3f);
    EXPECT_NEAR(actor.Height(GameLayers::Walkable, {8, 0, 0}), 4, 1e-3f);
}

TEST_F(WalkingTest, SteadyFramesAllocateNothing) {
    for (int i = 0; i < 20; ++i) {
        MoveableObject& other = Make<MoveableObject>({static_cast<float>(i), 0, 0});
        other.SetEnableCulling(true);
        // The target is far enough away that these actors walk during the whole measurement.
        other.MoveTo({0, 0, 1000}, 0.5f);
        other.RotateTo({0, 0, 1000}, 0.1f);
    }
    // Whatever is set up during the first frames is done before counting starts.
    Run(0.2f);
    const size_t before = CountAllocations();
    Run(1);
    EXPECT_EQ(CountAllocations(), before);
}

} // namespace Client
