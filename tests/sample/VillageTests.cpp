/*
 * Plays the sample's village and checks the things that live in it: geese, the chimney, the mill's
 * sails and a barrel. `Look` places the main camera and compares a picture, while `Seconds` lets
 * time pass with that camera off and calls a check after each frame. The tests tap at places
 * worked out from the main camera, so its position matters even when nothing is drawn. Counts
 * gathered by a check run on through a whole test, which makes the order of the expectations part
 * of the test.
 */
#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/navigation/NavMesh.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "script/State.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::GameLayers;

namespace {

struct Village : Play {
    Village() {
        EXPECT_TRUE(Until([] { return !Log("[field]entered").empty(); }));
        SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    }

    // The path starts below `Main`, and the thing must exist.
    static Transform& Find(const std::string& path) { return *SceneObject::Find("Main/" + path)->transform; }

    void Look(const std::string& name, const Vector3& from, const Vector3& at) {
        Camera& camera = *Camera::Main();
        camera.transform->SetPosition(from);
        camera.transform->LookAt(at);
        // Gives the moved camera two frames before the picture is compared.
        Frames(2);
        PictureTest::ExpectPicture(name);
    }

    // Without pictures, as nobody looks.
    void Seconds(int count, const std::function<void()>& check) {
        Camera& camera = *Camera::Main();
        camera.SetEnabled(false);
        for (int frame = 0; frame < 30 * count; ++frame) {
            Frames(1);
            check();
        }
        camera.SetEnabled(true);
    }
};

} // namespace

TEST(Sample, PicturesOfWhatLivesInTheVillage) {
    Village village;
    Screen::SetResolution(640, 360);
    Village::HoldStill();
    // Puts five geese side by side at x = -2 to 2, each in another state and a quarter of the way
    // through it, so that one picture shows the five poses. This comes after `HoldStill`, so that
    // they keep them.
    Client::GameRoot::Instance()->GetLuaState()->Run(R"(
        for i, state in ipairs {"stand", "walk", "peck", "rest", "flap"} do
            local goose = require("game.geese").flock[i]
            goose.transform:SetPositionAndRotation(Vector3.New(i - 3, 0, -3), Quaternion.Euler(0, 130, 0))
            goose.animator:Play(state, 0, 0.25)
        end)",
                                                     "geese");
    village.Look("geese", {0.25f, 1, -6.4f}, {0.25f, 0.55f, -3});
    village.Look("chimney", {-3, 2, 0}, {-8.5f, 8, 10.5f});
    const Animation& sails = *Village::Find("Models/Mill/Sails").sceneObject->GetComponent<Animation>();
    for (const char* name : {"mill", "mill-later"}) {
        village.Look(name, {60, 19, 128}, {63, 23, 152});
        // Moves the clip on by one second by hand, so the second picture must show the sails
        // turned further.
        sails.Find("turn")->time += 1;
    }
    EXPECT_EQ(village.Errors(), std::vector<std::string>());
}

TEST(Sample, GeeseKeepToFreeGroundAndFleeFromFingers) {
    Village village;
    const std::vector<Animator*> geese = Village::Find("Geese").sceneObject->GetComponentsInChildren<Animator>();
    std::map<std::string, int> seen; // frames in each state
    float highest = 0;
    const auto check = [&] {
        for (Animator* goose : geese) {
            // Adds 1 for a goose in that state and 0 otherwise, so the counts are frames summed
            // over the flock: two geese walking for 30 frames make 60.
            for (const char* state : {"stand", "walk", "peck", "rest", "flap"})
                seen[state] += goose->GetCurrentAnimatorStateInfo(0).IsName(state);
            Vector3 feet = goose->transform->GetPosition();
            RaycastHit ground;
            const int layers = 1 << GameLayers::Walkable | 1 << GameLayers::Road;
            // The ray starts one unit above the feet, so ground that lies slightly higher than the
            // feet is found, too.
            ASSERT_TRUE(Physics::Raycast({feet + Vector3::up, Vector3::down}, ground, {.mask = layers}));
            highest = std::max(highest, std::abs(feet.y - ground.point.y));
            // The height is replaced after it has been measured, so a goose in the air is judged
            // by its x and z alone. With a reach of 0.1 it must be right over free ground.
            feet.y = -10;
            AI::NavMeshHit hit;
            ASSERT_TRUE(AI::NavMesh::SamplePosition(feet, hit, 0.1f, -1)) << goose->GetName() << " is in a wall";
        }
    };
    Play::Run("require('game.sky').SetTime(400)"); // some minutes before dusk
    village.Seconds(90, check);
    // Has to be read before the tap, because `highest` and `seen` are not reset and the flight
    // raises both.
    EXPECT_LT(highest, 0.001f);
    EXPECT_EQ(seen["flap"], 0);
    for (const char* state : {"stand", "walk", "peck", "rest"}) EXPECT_GT(seen[state], 100) << state;

    // The first thing on the ray from the camera must be the goose itself; a tap on one behind a
    // house would land on the house.
    const auto isInFront = [](const Animator* goose) {
        const Vector3 eye = Camera::Main()->transform->GetPosition();
        RaycastHit hit;
        return Physics::Raycast({eye, goose->transform->TransformPoint({0, 0.5f, 0}) - eye}, hit) &&
               hit.collider->sceneObject == goose->sceneObject;
    };
    const Animator& goose = **std::ranges::find_if(geese, isInFront);
    const Vector3 before = goose.transform->GetPosition();
    village.Tap(Play::OnScreen(goose.transform->TransformPoint({0, 0.5f, 0})));
    // One second is enough to catch it in the air, with its feathers still about; the minute that
    // follows gives it time to walk home.
    village.Seconds(1, check);
    EXPECT_GT(goose.GetComponentInChildren<ParticleSystem>()->GetParticleCount(), 5u);
    EXPECT_GT(Maths::Distance(goose.transform->GetPosition(), before), 2);
    EXPECT_GT(highest, 0.5f);
    EXPECT_GT(seen["flap"], 20);
    village.Seconds(60, check);
    EXPECT_LT(Maths::Distance(goose.transform->GetPosition(), before), 8) << "it has come back";

    Play::Run("require('game.sky').SetTime(240)"); // midnight
    // They may be anywhere when night falls, so they get 25 seconds to settle down.
    village.Seconds(25, check);
    for (Animator* sleeper : geese) EXPECT_TRUE(sleeper->GetCurrentAnimatorStateInfo(0).IsName("rest")) << sleeper->GetName();
    EXPECT_EQ(village.Errors(), std::vector<std::string>());
}

TEST(Sample, ABarrelFallsOverWhenItIsTapped) {
    Village village;
    const Transform& barrel = Village::Find("Models/Barrel 2");
    // An up vector with y above 0.999 leans less than 3 degrees, so the barrel must stand still
    // until it is touched.
    village.Seconds(2, [&] { EXPECT_GT(barrel.GetUp().y, 0.999f); });
    village.Tap(Play::OnScreen(barrel.GetPosition() + Vector3::up * 0.5f));
    village.Seconds(4, [] {});
    EXPECT_NEAR(barrel.GetUp().y, 0, 0.05f);
    EXPECT_NEAR(barrel.GetPosition().y, 0.33f, 0.05f) << "it lies on the ground";
    const Vector3 before = barrel.GetPosition();
    village.Tap(Play::OnScreen(before));
    // Frames are now about 7 ms apart instead of 33. A barrel that moved just with the steps of
    // the physics would stand still in the frames between two steps.
    Time::captureFramerate = 144;
    Vector3 last = barrel.GetPosition();
    village.Frames(2);
    for (int frame = 0; frame < 10; ++frame) {
        village.Frames(1);
        // `exchange` stores the present place and hands back that of the frame before, so the
        // distance is what one frame has moved it.
        EXPECT_GT(Maths::Distance(std::exchange(last, barrel.GetPosition()), barrel.GetPosition()), 0.001f) << "it judders";
    }
    // `Seconds` counts 30 frames a second: at 144 its 120 frames would be less than one second,
    // too short for the barrel to roll out.
    Time::captureFramerate = 30;
    village.Seconds(4, [] {});
    EXPECT_GT(Maths::Distance(barrel.GetPosition(), before), 0.2f) << "it rolls";
    EXPECT_EQ(village.Errors(), std::vector<std::string>());
}
