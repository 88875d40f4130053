/*
 * Leads the camera and the player's figure from the field through the wood to the town, and checks
 * the pictures on the way, the ride and the mark of a tap. Walk is a Play that is ready for this:
 * logged in as Li, at a fixed hour and with the figure in the scene. The ride is measured inside
 * the condition of Until, which sees the way and not just its end.
 */
#include "sample/Play.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/text/Format.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::GameLayers;

namespace {

struct Walk : Play {
    Walk() {
        // EXPECT, because gtest's ASSERT returns from the function and can't be used in a
        // constructor.
        EXPECT_TRUE(Until([] { return !Log("[field]entered").empty(); }));
        Enter("Li");
        Play::Run("require('game.sky').SetTime(480)"); // noon of a dry day
        EXPECT_TRUE(Until([] { return SceneObject::Find("Li"); }));
    }

    // Holds only once the figure is in the scene, for which the constructor waits.
    static Transform& Hero() { return *SceneObject::Find("Li")->transform; }
};

} // namespace

TEST(Sample, PicturesOfTheWayToTheTown) {
    Play play;
    ASSERT_TRUE(play.Until([] { return !Play::Log("[field]entered").empty(); }));
    SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    Screen::SetResolution(640, 360);
    const auto look = [&](const std::string& name, const Vector3& from, const Vector3& at) {
        Camera::Main()->transform->SetPosition(from);
        Camera::Main()->transform->LookAt(at);
        play.Frames(40); // simpler meshes have come, and others gone
        Play::HoldStill();
        play.Frames(2);
        PictureTest::ExpectPicture(name);
    };
    look("wood-edge", {50, 16.5f, 160}, {75, 16, 190});
    look("wood", {88, 15, 206}, {120, 17, 217});
    // Two pairs: the second point of each person is about where the partner stands.
    play.AddPerson("greencoat", "cap", {116.9f, 254.2f}, {117.2f, 257.4f});
    play.AddPerson("redcoat", "hat", {117, 257.2f}, {116.9f, 254.2f});
    play.AddPerson("nightcoat", "wreath", {111.5f, 257.3f}, {113, 256.3f});
    play.AddPerson("bluecoat", "hat", {113, 256.3f}, {111.5f, 257.3f});
    look("market", {104, 18, 250}, {128, 19.5f, 264});
    // The town is taken twice under one name, with level 3 in between, so going up and back must
    // change nothing in the picture.
    for (const char* level : {"0", "3", "0"}) {
        Play::Run("require('game.quality').SetLevel(" + std::string(level) + ")");
        if (*level == '0')
            look("town", {100, 60, 200}, {112, 16, 262});
        else
            play.Frames(10);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, TheHeroRidesThroughTheWoodToTheMarketPlace) {
    Walk walk;
    const Vector3 goal = {108, 0, 256};
    Play::Run(Format("me = require('game.hero').GetFigure() me:Ride(true) me:RunTo({0}, {1}, function() print_log '[test]there' end)",
                     goal.x, goal.z));
    Camera::Main()->SetEnabled(false); // nobody looks
    float highest = 0, longest = 0;
    Vector3 before = Walk::Hero().GetPosition();
    ASSERT_TRUE(walk.Until([&] {
        const Vector3 feet = Walk::Hero().GetPosition();
        RaycastHit ground;
        const int layers = 1 << GameLayers::Walkable | 1 << GameLayers::Road;
        // The ray starts one unit above the feet, so ground that lies a little higher than they do
        // is found too.
        EXPECT_TRUE(Physics::Raycast({feet + Vector3::up, Vector3::down}, ground, {.mask = layers}));
        // The largest gap between feet and ground, and the longest way between two checks, which a
        // leap would stretch.
        highest = std::max(highest, std::abs(ground.point.y - feet.y));
        longest = std::max(longest, Maths::Distance(before, feet));
        before = feet;
        return !Play::Log("[test]there").empty();
    }));
    EXPECT_LT(highest, 0.05f);
    EXPECT_LT(longest, 0.5f) << "he jumps";
    EXPECT_EQ(walk.Errors(), std::vector<std::string>());
}

TEST(Sample, ATapLeavesAMarkWhereTheHeroGoes) {
    Walk walk;
    walk.Frames(5);
    const Vector3 goal = {3, 0, 0.5f};
    walk.Tap(Play::OnScreen(goal));
    const SceneObject* mark = SceneObject::Find("mark(Clone)");
    ASSERT_TRUE(mark);
    EXPECT_LT(Maths::Distance(mark->transform->GetPosition(), goal), 0.1f);
    // The mark is hidden and not destroyed when the hero arrives, so this reference holds until
    // the end of the test.
    const MeshRenderer& ring = *mark->GetComponentInChildren<MeshRenderer>();
    EXPECT_FALSE(ring.forceRenderingOff);
    EXPECT_TRUE(walk.Until([&] { return Maths::Distance(Walk::Hero().GetPosition(), goal) < 0.1f; }));
    EXPECT_TRUE(walk.Until([&] { return ring.forceRenderingOff; }));
    EXPECT_EQ(walk.Errors(), std::vector<std::string>());
}
