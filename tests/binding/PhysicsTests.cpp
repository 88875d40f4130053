/*
 * Checks physics as scripts see it: ray casts with and without a hit result, bodies that fall and
 * are tweened, and trigger events that reach a Lua delegate. The fixture builds its own frame out
 * of scene steps, tweens and physics, and tests move time on by running whole frames. Frame, Time
 * and the tween system are global, so the fixture sets them up before a test and resets them
 * afterwards.
 */
#include "binding/LuaBinder.h"
#include "binding/ModuleTree.h"
#include "core/scene/ListenTrigger.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/physics/plane/CircleCollider2D.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/tween/TweenSystem.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

struct PhysicsScriptTest : ScriptTest {
    PhysicsScriptTest() {
        // 50 frames make one second of game time, however fast the test runs, so Frames(100)
        // stands for two seconds.
        Time::captureFramerate = 50;
        // Steps left from elsewhere would run beside the ones added here, so the list starts out
        // empty.
        Frame::Clear();
        Frame::AddSceneSteps();
        Frame::At(Phase::Physics, "tweens", &Tweening::TweenSystem::StepFixed);
        Frame::At(Phase::Physics, "physics", &Physics::Step);
        Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
        Client::LuaBinder::Bind(*state);
        state->Start();
        // The floor is 1 high and its centre lies at -0.5, which puts its top at y 0. The heights
        // expected below build on that.
        Run(R"(
            for _, name in ipairs {"BoxCollider", "SphereCollider", "Rigidbody", "CharacterController"} do require("Engine." .. name) end
            ground = Engine.SceneObject.New("ground")
            floor = ground:AddComponent(typeof(Engine.BoxCollider))
            floor.size = Vector3.New(20, 1, 20)
            floor.center = Vector3.New(0, -0.5, 0))");
    }
    ~PhysicsScriptTest() override {
        SceneManager::UnloadAll();
        Tweening::TweenSystem::Clear();
        Tweening::TweenSystem::Sweep();
        Objects::Sweep();
        Frame::Clear();
        Time::captureFramerate = 0;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
};

// A call without a hit gives one result, with something in its place a second one.
TEST_F(PhysicsScriptTest, CastRaysInAllForms) {
    // The ray starts 50 above the floor, so a length of 49 misses and 100 hits; layer mask 1 holds
    // the floor and mask 2 does not. Here count gives the number of results and the first of them,
    // which tells "1 true" from "2 true" when a nil keeps the place of the hit.
    Run(R"(
        local above, down = Vector3.New(1, 50, 1), Vector3.New(0, -1, 0)
        ray = Ray.New(above, down)
        local function count(...) return select("#", ...) .. " " .. tostring((...)) end
        results = table.concat({
            count(Engine.Physics.Raycast(ray)), count(Engine.Physics.Raycast(ray, 49)), count(Engine.Physics.Raycast(ray, 100, 2)),
            count(Engine.Physics.Raycast(ray, 100, 1, 1)), count(Engine.Physics.Raycast(above, down, 100)),
            count(Engine.Physics.Raycast(ray, nil)), count(Engine.Physics.Raycast(ray, nil, 49)),
            count(Engine.Physics.Raycast(above, down, nil, 100, LayerMask.New(1))) }, ", ")
        _, hit = Engine.Physics.Raycast(above, down, nil)
        all = Engine.Physics.RaycastAll(ray, 100)
        near = Engine.Physics.CheckBox(Vector3.New(0, 0, 0), Vector3.New(1, 1, 1)))");
    EXPECT_EQ(Get("results"), "1 true, 1 false, 1 false, 1 true, 1 true, 2 true, 2 false, 2 true");
    EXPECT_TRUE(Get<bool>("hit.collider == floor and hit.transform == ground.transform and hit.rigidbody == nil and near"));
    EXPECT_EQ(Get("tostring(hit.point) .. tostring(hit.normal) .. hit.distance"), "(1.00, 0.00, 1.00)(0.00, 1.00, 0.00)50");
    EXPECT_EQ(Get("all.Length .. all[0].collider.name"), "1ground");
    EXPECT_EQ(Get("tostring(floor:ClosestPoint(Vector3.New(0, 9, 0)))"), "(0.00, 0.00, 0.00)");
    EXPECT_TRUE(Get<bool>("select(2, floor:Raycast(ray, nil, 100)).collider == floor and floor.bounds.size.x == 20"));
}

TEST_F(PhysicsScriptTest, MoveBodiesAndFigures) {
    // Move answers at once, before a frame has run, whereas the ball needs frames to fall. With a
    // radius of 0.25 it comes to rest with its centre at y 0.25.
    Run(R"(
        ball = Engine.SceneObject.New("ball")
        ball.transform.position = Vector3.New(0, 3, 0)
        ball:AddComponent(typeof(Engine.SphereCollider)).radius = 0.25
        body = ball:AddComponent(typeof(Engine.Rigidbody))
        hero = Engine.SceneObject.New("hero"):AddComponent(typeof(Engine.CharacterController))
        hero.transform.position = Vector3.New(5, 1.5, 0)
        stands = hero:Move(Vector3.New(0, -1, 0)))");
    Frames(100);
    EXPECT_NEAR(Get<double>("ball.transform.position.y"), 0.25, 0.01);
    EXPECT_EQ(Get<double>("stands"), 4);
    // The jump is killed as soon as it is made, so it must not disturb the move along x. That move
    // takes 1 second, and 60 frames are 1.2 seconds.
    Run("body:DOMoveX(3, 1) body:DOJump(Vector3.New(0, 0.25, 4), 1, 2, 1):Kill() Engine.Physics.gravity = Vector3.New(0, 0, 0)");
    Frames(60);
    EXPECT_NEAR(Get<double>("ball.transform.position.x"), 3, 0.02);
    // Gravity is static and the script has set it to zero; later tests would have bodies that do
    // not fall.
    Physics::gravity = {0, -9.81f, 0};
}

TEST_F(PhysicsScriptTest, HearOfWhatComesToAnArea) {
    const auto area = [](const char* name, bool isTrigger) {
        const Ref<SceneObject> object = SceneObject::Make(name);
        object->AddComponent<CircleCollider2D>()->isTrigger = isTrigger;
        return object;
    };
    const Ref<SceneObject> pond = area("pond", true), duck = area("duck", false);
    auto* listener = pond->AddComponent<Client::ListenTrigger>();
    // Both circles still lie at the origin here, so the area is entered while no delegate is set,
    // which must do no harm.
    Frames(1); // without a delegate
    // The duck has to leave first, so that its return counts as coming in again.
    duck->transform->SetPosition({5, 0, 0});
    Frames(1);
    // The second argument of the delegate is passed to the function as its first, self, ahead of
    // the collider that came in.
    Run("self = {} come = ListenTrigger.TriggerEnterDelegate(function(self, other) self.name = other.name end, self)");
    listener->triggerenter = Get<Client::ListenTrigger::TriggerEnterDelegate>("come");
    duck->transform->SetPosition({0.5f, 0, 0});
    Frames(1);
    EXPECT_EQ(Get("self.name"), "duck");
}

} // namespace
