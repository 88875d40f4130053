/*
 * Plays Li, the hero, on a game server of the test's own, and measures how he, his horse, the view
 * and the others behave from frame to frame. The fixture logs him in and sets hour and talk, so
 * that the tests begin alike. They steer him by touches and taps, by Lua through Run, or by firing
 * the events that messages from the server would raise; MakeOtherLine adds a second login for what
 * somebody else does. Globals that one Run sets serve the later ones of the same test. Each test
 * ends by expecting an empty list of errors.
 */
#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/ui/text/Text.h"
#include "script/State.h"
#include "support/GameServer.h"
#include "support/pictures/PictureTest.h"
#include "ui/touch/UIJoystick.h"
#include "world/cameras/CameraFollow.h"
#include "world/effects/EffectControl.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::GameLayers;

namespace {

struct HeroTest : testing::Test {
    // Stands before play, which needs its address. Members are destroyed in the opposite order, so
    // the client is gone before its server is.
    const GameServer server;
    Play play{"", server.Address()};

    HeroTest() {
        EXPECT_TRUE(play.Until([] { return !Play::Log("[field]entered").empty(); }));
        play.Enter("Li");
        Run("require('game.sky').SetTime(480)"); // noon of a dry day
        Run("require('game.net').on.say:Clear()"); // the villagers' talk keeps to the server's clock, so it is now in a picture and now not
        play.Frames(3); // an hour has its light once it is seen
        EXPECT_TRUE(play.Until([] { return SceneObject::Find("Li") && SceneObject::Find("Ada"); }));
    }

    // Looks him up anew at each call, as leaving and entering again makes another figure. There
    // must be one called Li, since the result is used unchecked.
    static Transform& Hero() { return *SceneObject::Find("Li")->transform; }
    static bool Is(const char* state) {
        return Hero().sceneObject->GetComponentInChildren<Animator>()->GetCurrentAnimatorStateInfo(0).IsName(state);
    }
    static void Run(const std::string& script) { Client::GameRoot::Instance()->GetLuaState()->Run(script, "test"); }
    // Gives scripts a second line to the server, `other`, by which somebody else may log in.
    static void MakeOtherLine() {
        // require keeps each module in package.loaded and runs its file once. With the entry
        // emptied, the second require runs the file again and gives a module with its own
        // connection and events. The first one is put back, so that whoever requires it later
        // still gets the hero's line.
        Run(R"(
            local own = require "game.net"
            package.loaded["game.net"] = nil
            other = require "game.net"
            package.loaded["game.net"] = own)");
    }
    // Without pictures, as nobody looks.
    bool Until(const std::function<bool()>& condition) {
        // Keeps the camera it has switched off and switches that same one on again. This suits
        // waits in which the main camera doesn't change and should be on afterwards; other tests
        // call play.Until themselves.
        Camera& camera = *Camera::Main();
        camera.SetEnabled(false);
        const bool isMet = play.Until(condition);
        camera.SetEnabled(true);
        return isMet;
    }
};

} // namespace

TEST_F(HeroTest, RunsRoundAHouseWithHisFeetOnTheGround) {
    const Transform& house = *SceneObject::Find("Main/Models/House 1")->transform;
    const Vector3 goal = house.TransformPoint({0, 0, 5.3f});
    Run(Format("require('game.hero').GoTo(Vector3.New({0}, 0, {1}))", goal.x, goal.z));
    // The loop below ends when he is idle, which he also is before he sets out, so he has to be
    // seen running first.
    ASSERT_TRUE(Until([] { return Is("run"); }));
    float longest = 0, highest = 0;
    Vector3 before = Hero().GetPosition();
    // The condition does the measuring too: it is asked again and again while he runs, and before
    // keeps his last place for the check of the goal.
    ASSERT_TRUE(Until([&] {
        // In the house's own coordinates its walls are a plain box, however it is turned: x = 3
        // and z = 2 is inside, x = 3.8 is beside it.
        const Vector3 feet = Hero().GetPosition(), inside = house.InverseTransformPoint(feet);
        EXPECT_FALSE(std::abs(inside.x) < 3.7f && std::abs(inside.z) < 2.7f) << ToText(feet) << " is in a wall";
        longest = std::max(longest, Maths::Distance(before, feet));
        before = feet;
        RaycastHit hit;
        // The ray starts 1 above his feet, so that it finds the ground even when they have sunk
        // into it. Its hit should then be at their height.
        EXPECT_TRUE(
            Physics::Raycast({feet + Vector3::up, Vector3::down}, hit, {.mask = 1 << GameLayers::Walkable | 1 << GameLayers::Road}));
        highest = std::max(highest, std::abs(hit.point.y - feet.y));
        return Is("idle");
    }));
    EXPECT_LT(Maths::Distance(Vector2{goal.x, goal.z}, Vector2{before.x, before.z}), 0.1f);
    EXPECT_LT(longest, 0.2f) << "he jumps";
    EXPECT_LT(highest, 0.02f);
    play.HoldStill();
    play.Frames(150); // until the view is as far away as the houses let it
    const char* hand = "1201001(Clone)/Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1/Bip001 R UpperArm/Bip001 R Forearm/Bip001 R Hand";
    // Takes a point 0.7 along the hand's z axis and expresses it in his own coordinates, where z
    // tells how far it sticks out before him.
    const Vector3 sword = Hero().InverseTransformPoint(Hero().Find(hand)->TransformPoint({0, 0, 0.7f}));
    EXPECT_LT(sword.z, 0.45f) << "it would be in what he stands before";
    PictureTest::ExpectPicture("hero");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, OneFingerSteersWhileAnotherTurnsTheView) {
    const Vector3 start = Hero().GetPosition();
    const float yaw = Camera::Main()->transform->GetEulerAngles().y;
    Input::Touch(0, TouchPhase::Began, {112, 112});
    Input::Touch(0, TouchPhase::Moved, {112, 200});
    play.Frames(10);
    Input::Touch(1, TouchPhase::Began, {900, 400});
    // Ten moves of 20 pixels lead the second finger from 900 to 700, while the first one stays
    // where it pushes the stick.
    for (int i = 1; i <= 10; ++i) {
        Input::Touch(1, TouchPhase::Moved, {900.0f - 20 * static_cast<float>(i), 400});
        play.Frames(2);
    }
    Input::Touch(1, TouchPhase::Ended, {700, 400});
    // remainder gives the shorter way round: from 350 to 10 degrees the plain difference is -340,
    // which becomes 20.
    EXPECT_GT(std::abs(std::remainder(Camera::Main()->transform->GetEulerAngles().y - yaw, 360.0f)), 20);
    EXPECT_GT(Maths::Distance(Hero().GetPosition(), start), 2);
    EXPECT_TRUE(Is("run"));
    EXPECT_LT(Maths::Distance(AudioListener::Current()->transform->GetPosition(), Hero().GetPosition()), 0.2f) << "he hears his own steps";
    // This is 6 and 8, so 10 pixels from where the finger came down. That near the middle he must
    // stand still, and go on standing while the finger rests there.
    Input::Touch(0, TouchPhase::Moved, {118, 104}); // the middle
    ASSERT_TRUE(play.Until([] { return Is("idle"); }));
    play.Frames(60);
    EXPECT_TRUE(Is("idle"));
    Input::Touch(0, TouchPhase::Ended, {118, 104});
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// However many pixels it has.
TEST_F(HeroTest, TheSameWayOfFingersChangesTheViewAlikeOnEachScreen) {
    // An empty mask spares the drawing but leaves the camera switched on, unlike Until.
    Camera::Main()->cullingMask = 0; // nobody looks
    auto& follow = *FindObjectOfType<Client::CameraFollow>();
    for (const Vector2& size : {Vector2{640, 360}, {2880, 1440}, {1080, 2400}}) {
        Screen::SetResolution(static_cast<int>(size.x), static_cast<int>(size.y));
        play.Frames(2);
        // Set anew for each screen, as the two fingers at the end of the round before have changed
        // it.
        follow.SetDistance(5.5f);
        const float yaw = follow.GetAngle().y;
        // Measures the way by the shorter side: a share of 0.2 is 72 pixels on the first screen,
        // 288 on the second and 216 on the third. All three have to turn the view by the same 43
        // degrees.
        const auto touch = [&](int finger, TouchPhase phase, float share) { // of the shorter side, from the middle
            Input::Touch(finger, phase, size / 2 + Vector2{share * std::min(size.x, size.y), 0});
            play.Frames(1);
        };
        touch(0, TouchPhase::Began, 0);
        for (const float share : {0.1f, 0.2f}) touch(0, TouchPhase::Moved, share);
        touch(0, TouchPhase::Ended, 0.2f);
        EXPECT_NEAR(std::remainder(follow.GetAngle().y - yaw, 360.0f), 43, 1) << ToText(size);
        // Two fingers start 0.2 of the shorter side apart and end 0.3 apart. Spreading them by
        // that 0.1 has to bring the view nearer by 2.2, from 5.5 to 3.3.
        touch(0, TouchPhase::Began, 0);
        touch(1, TouchPhase::Began, 0.2f);
        touch(1, TouchPhase::Moved, 0.3f);
        for (const int finger : {0, 1}) touch(finger, TouchPhase::Ended, 0.3f * static_cast<float>(finger));
        EXPECT_NEAR(follow.GetDistance(), 5.5f - 2.2f, 0.1f) << ToText(size);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, TheStickLeadsHimPastThinThingsAndAlongWalls) {
    Camera::Main()->cullingMask = 0; // nobody looks
    auto& follow = *FindObjectOfType<Client::CameraFollow>();
    // Puts him beside a thing, turns the view by yaw from that thing's own direction and pushes
    // the stick forward for 1.5 seconds. It returns where he ends in the thing's coordinates, so
    // callers can see from z whether he got past, however the thing is turned.
    const auto drive = [&](const std::string& thing, const Vector3& from, float yaw) {
        const Transform& object = *SceneObject::Find("Main/Models/" + thing)->transform;
        const Vector3 start = object.TransformPoint(from);
        Run(Format("require('game.hero').GetFigure():Place({0}, {1})", start.x, start.z));
        follow.ChangeAngle({12, object.GetEulerAngles().y + yaw});
        // Makes the view take its new angle now. The stick steers by the view, so he would
        // otherwise set out in the direction of the drive before.
        follow.SyncRotation();
        Input::Touch(0, TouchPhase::Began, {112, 112});
        Input::Touch(0, TouchPhase::Moved, {112, 200});
        play.Frames(2);
        Vector3 before = Hero().GetPosition(), last;
        float way = 0, turned = 0;
        const float end = Time::GetTime() + 1.5f;
        while (Time::GetTime() < end) {
            play.Frames(1);
            // exchange hands back the old place while it stores the new one, so this is the step
            // of one frame.
            const Vector3 step = Hero().GetPosition() - std::exchange(before, Hero().GetPosition());
            way += step.Magnitude();
            // Steps of zero length have no direction and are left out, as is the first step, for
            // which last is still zero. Turns to and fro add up, which is how swinging shows.
            if (last != Vector3::zero && step != Vector3::zero) turned += Maths::Angle(last, step);
            last = step;
        }
        Input::Touch(0, TouchPhase::Ended, {112, 200});
        play.Frames(1);
        const std::string name = Format("{0} at {1} degrees, {2} frames a second", thing, yaw, Time::captureFramerate);
        // At 4.2 a second he would make 6.3 in this time, and 5.88 is asked for. The way is summed
        // up along his path, so sliding along a wall counts.
        EXPECT_GT(way, 1.4f * 4.2f) << name << ": he stands still";
        EXPECT_LT(turned, 500) << name << ": he swings";
        return object.InverseTransformPoint(before);
    };
    // With captureFramerate set, a frame lasts 1/rate of game time however long it takes to
    // compute, so he makes steps of very different length in the two rounds.
    for (const int rate : {15, 60}) {
        Time::captureFramerate = rate;
        // Goes from yaw 90 down to 0, in ten drives at 15 frames a second and in four at 60.
        for (int slant = 0; slant <= 90; slant += rate == 15 ? 10 : 30) drive("House 8", {-3.5f, 0, -5.1f}, static_cast<float>(90 - slant));
        EXPECT_GT(drive("Post 2", {0, 0, -2}, 0).z, 1) << "he has not passed the lamp post";
        EXPECT_GT(drive("House 8", {-4.4f, 0, -5.1f}, 0).z, 0) << "he has not passed the corner";
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, WhoCantGoOnStandsAndLooksWhereTheStickPoints) {
    Run("me = require('game.hero').GetFigure() me:Ride(true) require('game.view').Rest() require('game.quality').SetLevel(3)");
    Camera::Main()->cullingMask = 0; // nobody looks
    auto& stick = *FindObjectOfType<Client::UIJoystick>();
    // The horse is there once Ride(true) has run, so this has to come after the script above.
    Animator& legs = *Hero().Find("horse(Clone)")->GetComponent<Animator>();
    // Places him on his horse, turns him and the view the same way and pushes the stick straight
    // ahead for 3 seconds. Obstacles are in his way, so he may slide along them or stop, but not
    // turn about.
    const auto ride = [&](float x, float z, float yaw, int rate) {
        const std::string name = Format("from {0} {1} at {2} degrees, {3} frames a second", x, z, yaw, rate);
        Time::captureFramerate = rate;
        Run(Format("me:Place({0}, {1}) me.transform.eulerAngles = Vector3.New(0, {2}, 0)", x, z, yaw));
        Camera::Main()->transform->SetRotation(Quaternion::Euler(12, yaw, 0));
        float turned = 0;
        int changes = 0;
        bool gallops = false;
        for (int frame = 0; frame < 3 * rate; ++frame) {
            // Moves the stick 12 to 15 times a second at each rate: rate / 12 is a whole number,
            // so that is every frame at 15, every second one at 30 and every fifth at 60.
            if (frame % std::max(1, rate / 12) == 0) stick.OnDragUpdate(0, stick.radius);
            play.Frames(1);
            turned = std::abs(std::remainder(Hero().GetEulerAngles().y - yaw, 360.0f));
            EXPECT_LT(turned, 100) << name << ": he turns about";
            changes += gallops != std::exchange(gallops, legs.GetCurrentAnimatorStateInfo(0).IsName("run"));
        }
        EXPECT_LE(changes, 2) << name << ": now he gallops and now he stands";
        // turned holds the value of the last frame here. Whoever doesn't gallop at the end has to
        // face within 5 degrees of where the stick points.
        EXPECT_TRUE(gallops || turned < 5) << name << ": he looks elsewhere";
        // Lets go of the stick and leaves him half a second, so that the next ride begins from
        // rest.
        stick.OnDragEnd(0, 0);
        play.Frames(rate / 2);
    };
    for (const int rate : {15, 30, 60}) {
        ride(119.5f, 264.4f, 88, rate); // into a corner of the town,
        ride(110.5f, 262.1f, 135, rate); // between stalls,
        ride(-0.8f, 12.5f, 112, rate); // against a house,
        ride(8.5f, -3.8f, 261, rate); // along a fence,
        ride(-120, 78, 34, rate); // and into a nook of the cliffs
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, TapsReachNothingBehindAHouse) {
    Screen::SetResolution(640, 360); // which is quicker
    const Transform& house = *SceneObject::Find("Main/Models/House 1")->transform;
    Transform& barrel = *SceneObject::Find("Main/Models/Barrel 1")->transform;
    // He stands on the side of negative z and looks along the house, so this puts the barrel
    // behind it, hidden from him.
    barrel.SetPosition(house.TransformPoint({1, 0, 4}));
    const Vector3 start = house.TransformPoint({0, 0, -8});
    for (const Vector3& place : {Vector3{1, 5, -0.8f}, Vector3{-2, 1, -2.6f}, Vector3{-2, 0, -2.9f}, Vector3{1, 0.5f, 4}}) { // roof, wall, its foot, barrel
        Run(Format("require('game.hero').GetFigure():Place({0}, {1})", start.x, start.z));
        FindObjectOfType<Client::CameraFollow>()->ChangeAngle({12, house.GetEulerAngles().y});
        play.Frames(30);
        play.Tap(Play::OnScreen(house.TransformPoint(place)));
        // Gives him time to set out. Without these frames he would still be idle from before, and
        // the wait below would end at once.
        play.Frames(10);
        EXPECT_TRUE(Until([] { return Is("idle"); }));
        const Vector3 feet = house.InverseTransformPoint(Hero().GetPosition());
        // Wherever the tap fell, on roof, wall, foot or the hidden barrel, he has to end before
        // the front wall, whose face is near z = -2.7, and at most some 3 away from it.
        EXPECT_TRUE(feet.z < -2.7f && feet.z > -5.5f) << ToText(feet) << " is not its foot";
    }
    // For an upright barrel this is 1; 0.9 allows a tilt of about 26 degrees.
    EXPECT_GT(barrel.GetUp().y, 0.9f) << "it was tapped through the house";

    const Vector3 pond = {10.6f, -0.1f, 2};
    Run("require('game.hero').GetFigure():Place(0.6, -3)");
    FindObjectOfType<Client::CameraFollow>()->ChangeAngle({12, 60});
    play.Frames(30);
    play.Tap(Play::OnScreen(pond));
    play.Frames(10);
    EXPECT_TRUE(Until([] { return Is("idle"); }));
    EXPECT_LT(Maths::Distance(Hero().GetPosition(), pond), 4.5f) << "he doesn't go to the shore";

    const Vector3 aside = house.TransformPoint({-7, 0, -3}), behind = house.TransformPoint({0, 0, 5});
    for (const Vector3& place : {aside, behind}) {
        // Format reads single braces as places for its arguments, so the braces of a Lua table are
        // doubled.
        Run(Format("require('game.net').on.move:Fire {{name = 'Ben', x = {0}, z = {1}}}", place.x, place.z));
        ASSERT_TRUE(play.Until([] { return SceneObject::Find("Ben"); }));
        // In the second round Ben is already there and the wait above ends at once. These frames
        // give him the time to get behind the house.
        play.Frames(60);
        const auto names = SceneObject::Find("GameRoot/UILayer/Names")->GetComponentsInChildren<UI::Text>();
        const auto name = std::ranges::find(names, "Ben", &UI::Text::GetText);
        ASSERT_NE(name, names.end());
        // His name must be shown when he stands beside the house and hidden when the house is
        // between.
        EXPECT_EQ((*name)->GetEnabled(), place == aside);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, NamesLieApartAndBeforeNoAwning) {
    // Gives the screen boxes of the shown names that begin with "One", which keeps Li's and the
    // villagers' out of it.
    const auto boxes = [] {
        std::vector<Rect> found;
        for (UI::Text* name : SceneObject::Find("GameRoot/UILayer/Names")->GetComponentsInChildren<UI::Text>()) {
            const auto& rectangle = *name->GetComponent<RectTransform>();
            const auto corners = rectangle.GetWorldCorners();
            // The rectangle may be wider than the text in it, so the box is made from the text's
            // own width. If a rectangle of 200 is shown 100 wide, the scale is 0.5, and a text of
            // 80 reaches 20 to each side of the middle.
            const float middle = (corners[0].x + corners[2].x) / 2, scale = (corners[2].x - corners[0].x) / rectangle.GetRect().width;
            const float half = name->GetPreferredWidth() / 2 * scale;
            if (name->GetEnabled() && name->GetText().starts_with("One"))
                found.push_back(Rect::FromMinMax({middle - half, corners[0].y}, {middle + half, corners[2].y}));
        }
        return found;
    };
    Run(R"(move = require('game.net').on.move
        for i = 1, 3 do move:Fire {name = 'One of ' .. i, x = 2 + i / 10, z = 1 + i / 2} end)");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("One of 3"); }));
    play.Frames(10);
    const auto apart = boxes();
    ASSERT_EQ(apart.size(), 2u) << "a third one would be too high";
    // One name's lower edge must be at or above the other's upper edge; which of them is on top
    // doesn't matter.
    EXPECT_TRUE(apart[0].GetMin().y >= apart[1].GetMax().y || apart[1].GetMin().y >= apart[0].GetMax().y);
    // Leads the second one past the first in steps of 0.1, with the third sent out of the way to x
    // = 8.
    for (float x = 2.5f; x < 4.5f; x += 0.1f) { // side by side
        Run(Format("move:Fire {{name = 'One of 2', x = {0}, z = 1.5}} move:Fire {{name = 'One of 3', x = 8, z = 1.5}}", x));
        play.Frames(10);
        const auto names = boxes();
        // Positive means free space, negative an overlap: spans 10 to 30 and 34 to 50 give 4,
        // while 10 to 30 and 25 to 50 give -5. Two names may stand close in one direction if they
        // are apart in the other.
        const Vector2 gap = Maths::Max(names[0].GetMin(), names[1].GetMin()) - Maths::Min(names[0].GetMax(), names[1].GetMax());
        EXPECT_TRUE(gap.y > -1 || gap.x > 3) << "they read as one, at " << x;
    }

    // Clears away the three, then puts Li 6 before a stall and somebody 1.4 behind it. His name
    // begins with "One" as well, so boxes would find it if it were shown. Of several stalls the
    // last one in the list is taken.
    Run(R"(for i = 1, 3 do require('game.net').on.leave:Fire {name = 'One of ' .. i} end
        for part in Each(Engine.SceneObject.Find("Main/Models/Town"):GetComponentsInChildren(typeof(Engine.Transform))) do
            if part.name:find "Stall" then stall = part end
        end
        local before, behind = stall:TransformPoint(Vector3.New(0, 0, -6)), stall:TransformPoint(Vector3.New(0.3, 0, 1.4))
        local me = require('game.hero').GetFigure()
        me:Place(before.x, before.z)
        me.transform.eulerAngles = Vector3.New(0, stall.eulerAngles.y, 0)
        require('game.view').Follow(me)
        move:Fire {name = 'One who sells', x = behind.x, z = behind.z})");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("One who sells"); }));
    play.Frames(10);
    EXPECT_EQ(boxes().size(), 0u);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// Paints him as nothing else is, and looks at each picture.
TEST_F(HeroTest, IsAlwaysSeenAndOnlyFingersTurnTheView) {
    struct {
        const char* name;
        bool isUpright, rides, swipes; // who swipes turns the view past walls
        Vector2 from, to;
        int frames;
    } const routes[] = {{"through the wood", true, true, false, {62, 190}, {125, 212}, 120},
                        {"round a house", false, true, false, {-14, 5}, {-5.5f, 15.2f}, 90},
                        {"along the town's wall", false, false, true, {116, 283}, {114.9f, 290.4f}, 150},
                        {"between houses", true, true, true, {0, 19}, {25, 26}, 90}};
    // The handlers have to go before the villagers leave. The server still sends their moves, and
    // the next one would bring them back into the picture.
    Run("me, net = require('game.hero').GetFigure(), require 'game.net' net.on.move:Clear()"); // nobody comes back
    Run("for _, name in ipairs {'Ada', 'Bo', 'Cleo', 'Dan', 'Eve'} do net.on.leave:Fire {name = name} end");
    // Without a texture the colour alone counts, so every part of him is magenta. It changes the
    // materials in place and reaches the parts he has at this moment.
    const auto paint = [] {
        for (const SkinnedMeshRenderer* part : Hero().sceneObject->GetComponentsInChildren<SkinnedMeshRenderer>())
            for (const auto& material : part->GetSharedMaterials()) {
                material->SetMainTexture(nullptr);
                material->SetColor("_Color", {1, 0, 1, 1});
            }
    };
    // Looks at a block of 5 by 5 pixels round the point and wants 5 of the 25 to be his. A block
    // that reaches over the edge of the picture counts as not seen.
    const auto isSeen = [](Texture2D& picture, const Vector3& point) {
        const Vector2 pixel = Play::OnScreen(point);
        const int x = static_cast<int>(pixel.x) - 2, y = static_cast<int>(pixel.y) - 2;
        if (x < 0 || y < 0 || x + 5 > picture.width || y + 5 > picture.height) return false;
        // Compares red and blue with green, as light and shade change how bright he is: (0.5, 0.1,
        // 0.5) passes, since 0.5 is more than 0.19, and a grey of 0.5 doesn't, since that would
        // need 0.83. The 0.03 keeps out what is nearly black.
        const auto isHis = [](const Color& color) { return std::min(color.r, color.b) > 1.6f * color.g + 0.03f; };
        return std::ranges::count_if(picture.GetPixels(x, y, 5, 5), isHis) >= 5; // from close by he has gaps
    };
    constexpr int walls =
        1 << GameLayers::Walkable | 1 << GameLayers::Road | 1 << GameLayers::BigBuilding | 1 << GameLayers::CameraCollider;
    for (const auto& route : routes) {
        Screen::SetResolution(route.isUpright ? 180 : 320, route.isUpright ? 320 : 180);
        const Vector2 way = route.to - route.from;
        // Turns him towards his goal first. The angle is counted from the z axis, so atan2 gets x
        // before y: the first route's way of (63, 22) gives about 71 degrees. The assert makes a
        // goal without a way an error.
        Run(Format("me:Ride({0}) me:Place({1}, {2}) me.transform.eulerAngles = Vector3.New(0, {3}, 0) require('game.view').Follow(me) "
                   "assert(me:RunTo({4}, {5}))",
                   route.rides ? "true" : "false", route.from.x, route.from.y, std::atan2(way.x, way.y) * 57.3f, route.to.x, route.to.y));
        // Done on every route, after Ride: a horse that has just come would not be painted yet.
        paint();
        play.Frames(10); // until it looks that way
        const Transform &eye = *Camera::Main()->transform,
                        &chest = *Hero().Find("1201001(Clone)/Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1");
        const Transform& neck = *chest.Find("Bip001 Neck");
        int hidden = 0, leaps = 0, turns = 0, behind = 0, inside = 0;
        float distance = 0, yaw = eye.GetEulerAngles().y;
        Vector2 finger;
        for (int frame = 0; frame < route.frames; ++frame) {
            // A swipe takes 30 frames: finger down at 0, 8 pixels further at each of 1 to 11, up
            // at 12, then nothing. On routes without swipes the beat stays 29, so no finger comes
            // and each frame is checked for turning.
            const int beat = route.swipes ? frame % 30 : 29;
            if (beat == 0) Input::Touch(1, TouchPhase::Began, finger = {100, 120});
            if (beat > 0 && beat < 12) Input::Touch(1, TouchPhase::Moved, finger = finger + Vector2{8, 0});
            if (beat == 12) Input::Touch(1, TouchPhase::Ended, finger);
            play.Frames(1);
            // Leads from his neck to the eye. Its length is the distance of the view, and a wall
            // anywhere along it stands between the two.
            const Vector3 sight = eye.GetPosition() - neck.GetPosition();
            RaycastHit hit;
            behind += Physics::Raycast({neck.GetPosition(), sight}, hit, {sight.Magnitude(), walls});
            inside += Physics::CheckBox(eye.GetPosition(), Vector3::one * 0.1f, eye.GetRotation(), {.mask = walls});
            // A leap is a change by more than 15 percent of the distance in the frame before, say
            // from 4 to 4.7. The first frame has none before it.
            leaps += frame && std::abs(sight.Magnitude() - distance) > 0.15f * distance;
            // Starts at beat 21, nine frames after the finger went up, so that the view may come
            // to rest. From then on even half a degree in a frame is a turn nobody asked for.
            turns += beat > 20 && std::abs(std::remainder(eye.GetEulerAngles().y - yaw, 360.0f)) > 0.5f;
            distance = sight.Magnitude(), yaw = eye.GetEulerAngles().y;
            const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
            // He counts as hidden when neither the point above his neck nor his chest shows, so
            // something thin before one of them is no failure.
            hidden += !isSeen(*picture, neck.GetPosition() + Vector3::up * 0.12f) && !isSeen(*picture, chest.GetPosition());
        }
        // Compares all five counts at once, so that a failure shows them side by side.
        EXPECT_EQ((std::array{hidden, leaps, turns, behind, inside}), (std::array{0, 0, 0, 0, 0}))
            << route.name << ": frames in which he is hidden, the view leaps, turns by itself, is behind and in a wall";
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, FellsTheStrawMan) {
    Run("fight, me = require 'game.fight', require('game.hero').GetFigure() me:Place(-1, 7.5)");
    Animator& man = *SceneObject::Find("Main/Models/Straw man")->GetComponent<Animator>();
    // Gives back a function, which Until can ask again and again; for a single look it is called
    // at once, as in is("stand")().
    const auto is = [&](const char* state) { return [&man, state] { return man.GetCurrentAnimatorStateInfo(0).IsName(state); }; };
    const Transform& body = *man.transform->Find("Lean/Post/Trunk/Body");
    // Without the line his blow may make the straw man sway here, but not fall, since nobody else
    // would see it.
    Run("require('game.net').Reconnect() fight.Attack()"); // of which the others don't hear
    ASSERT_TRUE(Until(is("sway")));
    ASSERT_TRUE(Until([&] { return !is("sway")(); }));
    EXPECT_TRUE(is("stand")()) << "he still stands for the others";
    for (const char* place : {"me:Place(-1, 7.5)", "me:Place(-4, 15.5)"}) {
        Run(place);
        // Both are taken before the blow: the direction from the straw man to him, and the way the
        // body faces, which must still hold when the fall begins.
        const Vector3 from = Hero().GetPosition() - man.transform->GetPosition(), face = body.GetForward();
        Run("fight.Attack()"); // a pebble, which hits three times
        ASSERT_TRUE(Until(is("fall")));
        EXPECT_LT(Maths::Angle(body.GetForward(), face), 10) << "he turns round at once";
        play.Frames(20);
        // The body's up points away from the striker when it lies: straight away gives -1, and
        // -0.9 allows about 26 degrees. The two places lie on different sides, so a fall in one
        // fixed direction can't pass both.
        EXPECT_LT(Maths::Dot(body.GetUp(), from.Normalized()), -0.9f) << "he falls towards who strikes him at " << place;
        ASSERT_TRUE(Until(is("stand"))) << "he gets up again";
    }
    // Three calls at once must count as one blow. A pebble's three hits fell the straw man, a
    // single one makes him sway, so swaying shows that the other two were dropped.
    Run("me:Place(-2.2, 11.3) for _ = 1, 3 do fight.Attack() end");
    ASSERT_TRUE(Until([&] { return !is("stand")(); }));
    EXPECT_TRUE(is("sway")()) << "one swing counts once";
    ASSERT_TRUE(Until(is("stand")));
    Run("require('game.net').on.move:Fire {name = 'Ben', x = -2.2, z = 11.3} fight.Attack()"); // who came in the same moment
    ASSERT_TRUE(Until(is("sway")));
    // Uses his own height for the other point, so that the distance is measured on the ground. He
    // has to step aside from the place that Ben has taken.
    EXPECT_GT(Maths::Distance(Hero().GetPosition(), {-2.2f, Hero().GetPosition().y, 11.3f}), 0.7f);
    ASSERT_TRUE(Until(is("stand")));
    Run("me:Place(0.6, -3) fight.Attack()"); // he has to go there first
    play.Frames(5);
    // Dashes while he is still running to the straw man, which has to make him give up the blow.
    // Once he no longer runs he must be idle and not strike at nothing.
    Run("require('game.hero').Dash()");
    ASSERT_TRUE(Until([] { return !Is("run"); }));
    play.Frames(5);
    EXPECT_TRUE(Is("idle")) << "he strikes from afar";
    play.Frames(60);
    // After the fight no effect may be left in the scene, and time has to run at its normal speed.
    EXPECT_EQ(FindObjectsOfType<Kestrom::EffectControl>().size(), 0u);
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, DressesAndRides) {
    // Listens before he changes his clothes, and logs once a message about him has both pieces and
    // the horse. The tap below adds the horse, so a line under [test] means that the server has
    // passed on the whole look.
    Run(R"(
        me = require("game.hero").GetFigure()
        require("game.net").on.look:Add(function(look)
            if look.name == "Li" and look.wears[1] == "bluecoat" and look.wears[2] == "hat" and look.rides then print_log("[test]all see it") end
        end)
        require("game.hero").Wear {"bluecoat", "hat"})");
    play.Tap("Hud/Window/Buttons/horse");
    ASSERT_TRUE(Until([] { return !Play::Log("[test]all see it").empty(); }));
    const Transform& seat = *Hero().Find("1201001(Clone)/Bip001/Bip001 Pelvis/Seat");
    const Transform& saddle = *Hero().Find("horse(Clone)/Horse/mount_point");
    Run("me:Place(0.6, -3) me:RunTo(0.6, 6)");
    for (int frame = 0; frame < 25; ++frame) {
        play.Frames(1);
        // Checked on each of the 25 frames, since a seat that follows the saddle one frame late
        // would show while he moves and not while he stands.
        EXPECT_LT(Maths::Distance(seat.GetPosition(), saddle.GetPosition()), 0.001f);
    }
    const Vector3 start = Hero().GetPosition();
    play.Tap("Hud/Window/Buttons/dash");
    play.Frames(16);
    EXPECT_GT(Maths::Distance(Hero().GetPosition(), start), 8);
    Run("me:Place(0.6, 6)");
    play.Frames(20);
    FindObjectOfType<Client::CameraFollow>()->ChangeAngle({8, 60});
    play.HoldStill();
    play.Frames(60);
    PictureTest::ExpectPicture("rider");
    play.Tap("Hud/Window/Buttons/horse");
    play.Frames(2);
    // On the horse his body is moved up to the saddle. Back on foot it must be exactly where the
    // figure is, and the horse gone.
    EXPECT_EQ(Hero().Find("1201001(Clone)")->GetLocalPosition(), Vector3::zero);
    EXPECT_FALSE(Hero().Find("horse(Clone)"));
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, HisHorseKeepsItsHeadOutOfWalls) {
    Camera::Main()->cullingMask = 0; // nobody looks
    const Transform& house = *SceneObject::Find("Main/Models/House 1")->transform;
    // Casts a ray from the horse, 1 above the ground, and looks for a house within 1.2 ahead,
    // which is where its head is. The default argument is worked out at each call, so it is the
    // hero of that moment.
    const auto isInWall = [](const Transform& rider = Hero()) {
        const Transform& horse = *rider.Find("horse(Clone)");
        RaycastHit hit;
        return Physics::Raycast({horse.GetPosition() + Vector3::up, horse.GetForward()}, hit, {1.2f, 1 << GameLayers::BigBuilding});
    };
    for (const float slant : {0.0f, 20.0f, 60.0f}) {
        const Vector3 start = house.TransformPoint({-2, 0, -5}), goal = house.TransformPoint({-2, 0, -3});
        // Ride(false) undoes the round before, which ended on horseback. He must come to the wall
        // on foot, as the point is that he mounts when there is no room for a horse's head.
        Run(Format("hero = require 'game.hero' me = hero.GetFigure() me:Ride(false) me:Place({0}, {1})", start.x, start.z));
        Run(Format("me:RunTo({0}, {1})", goal.x, goal.z)); // to the wall
        play.Frames(60);
        play.Tap("Hud/Window/Buttons/horse");
        play.Frames(30);
        EXPECT_FALSE(isInWall()) << "after mounting";
        FindObjectOfType<Client::CameraFollow>()->ChangeAngle({12, house.GetEulerAngles().y + slant});
        FindObjectOfType<Client::CameraFollow>()->SyncRotation();
        Input::Touch(0, TouchPhase::Began, {112, 112});
        Input::Touch(0, TouchPhase::Moved, {112, 200});
        int inWall = 0;
        for (int frame = 0; frame < 60; ++frame) play.Frames(1), inWall += isInWall();
        Input::Touch(0, TouchPhase::Ended, {112, 200});
        // Under 3 of 60 frames are allowed, as the horse may touch the wall for a moment before it
        // turns or backs away.
        EXPECT_LT(inWall, 3) << slant;
        play.Tap("Hud/Window/Buttons/dash");
        play.Frames(20);
        EXPECT_FALSE(isInWall()) << "after a dash at " << slant;
    }
    // Somebody else's, which hears only where its rider is.
    const Vector3 start = house.TransformPoint({-2, 0, -5}), goal = house.TransformPoint({-2, 0, -3});
    Run(Format("net = require 'game.net' net.on.move:Fire {{name = 'Ben', x = {0}, z = {1}}}", start.x, start.z));
    Run("net.on.look:Fire {name = 'Ben', wears = {}, rides = true}");
    ASSERT_TRUE(Until([] { return SceneObject::Find("Ben/horse(Clone)"); }));
    // Asks the navigation mesh where the straight line to the wall ends. Ben is sent to that very
    // point, the nearest to the wall that a message could name for a rider, and his horse has to
    // make room by itself.
    Run(Format("wallX, wallZ = NavMeshFindWay.GetLineEndXY({0}, {1}, {2}, {3}, 0, nil, nil)", start.x, start.z, goal.x, goal.z));
    Run("net.on.move:Fire {name = 'Ben', x = wallX, z = wallZ}");
    play.Frames(60);
    EXPECT_FALSE(isInWall(*SceneObject::Find("Ben")->transform));
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, RestsBesideOthers) {
    Run("hero = require 'game.hero' me = hero.GetFigure() require('game.net').on.move:Fire {name = 'Ben', x = 0.6, z = 5}");
    ASSERT_TRUE(Until([] { return SceneObject::Find("Ben"); }));
    // Comes after the Until above, which switches the camera on again at its end.
    Camera::Main()->SetEnabled(false); // nobody looks
    const Vector3 ben = SceneObject::Find("Ben")->transform->GetPosition();
    struct {
        const char *rides, *go;
        float ahead; // of the feet there is still something of him
    } const cases[] = {{"false", "hero.GoTo(Vector3.New(0.6, 0, 5))", 0}, // by a tap
                       {"false", "me:Go(0.6, 4.9)", 0},                   // by the stick
                       {"true", "me:Go(0.6, 4.1)", 1}};
    for (const auto& [rides, go, ahead] : cases) {
        Run(Format("me:Ride({0}) me:Place(0.6, 1) {1}", rides, go));
        play.Frames(90);
        // On foot both rounds check his feet. On the horse the second one checks a point 1 ahead
        // of them, so that the horse doesn't stand in Ben either.
        for (const float along : {0.0f, ahead})
            EXPECT_GT(Maths::Distance(Hero().GetPosition() + Hero().GetForward() * along, ben), 0.5f) << go;
        // He must have come near all the same: he starts 4 away, so standing still would fail.
        EXPECT_LT(Maths::Distance(Hero().GetPosition(), ben), 3) << go;
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, WearsWhatHeWoreTheLastTime) {
    Run("require('game.hero').Wear {'bluecoat', 'hat'}");
    // Asked three times: when he has just dressed, after he has left and entered again, and after
    // the whole client has been restarted while the server ran on.
    const auto isDressed = [&] { return play.Until([] { return SceneObject::Find("Li/bluecoat(Clone)") && SceneObject::Find("Li/hat(Clone)"); }); };
    EXPECT_TRUE(isDressed());
    play.Tap("Hud/Window/Leave");
    play.Frames(2);
    play.Enter("Li");
    EXPECT_TRUE(isDressed());
    play.End();
    play.Start();
    play.Enter("Li");
    EXPECT_TRUE(isDressed());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, MakesAWishAtTheWell) {
    const Vector3 start = Hero().GetPosition();
    MakeOtherLine();
    // Mo's line logs what others are told of Li's horse. The figure at the well is made by an
    // event alone, and stands there when the wish begins.
    Run(Format(R"(
        other.on.look:Add(function(message) if message.name == "Li" then print_log("[rides]" .. tostring(message.rides)) end end)
        other.Login("127.0.0.1", {0}, "Mo")
        require("game.net").on.move:Fire {{name = "Who stands in the way", x = 3, z = 19.2}})",
               server.Port()));
    play.Tap("Hud/Window/Buttons/horse");
    Run("require('game.wish').Make()");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Main/Models/Well/Wish(Clone)/Answer"); }));
    play.HoldStill();
    play.Frames(30);
    PictureTest::ExpectPicture("wish");
    Run("require('game.net').Reconnect()"); // which tells the others anew how he looks
    // The names are gone during the wish and must be back after it, even though the line was
    // renewed in between.
    EXPECT_FALSE(SceneObject::Find("GameRoot/UILayer/Names"));
    const Vector3 well = SceneObject::Find("Main/Models/Well")->transform->GetPosition();
    // Looks at him for as long as the wish is in the scene: until it has gone, his body has to
    // stay within 3 of the well.
    ASSERT_TRUE(play.Until([&] {
        if (!SceneObject::Find("Main/Models/Well/Wish(Clone)")) return true;
        EXPECT_LT(Maths::Distance(Hero().Find("1201001(Clone)")->GetPosition(), well), 3) << "he leaves before it is dark";
        return false;
    }));
    EXPECT_TRUE(SceneObject::Find("GameRoot/UILayer/Names"));
    EXPECT_EQ(Hero().GetPosition(), start);
    EXPECT_TRUE(Hero().Find("horse(Clone)")) << "he came on it";
    // What counts is the last message. The reconnect told the others his look in the middle of the
    // wish, while he stood at the well without his horse.
    EXPECT_TRUE(play.Until([] {
        const std::vector<std::string> told = Play::Log("[rides]");
        return !told.empty() && told.back() == "[rides]true";
    })) << "the others see him on foot";
    play.Tap("Hud/Window/Buttons/horse");
    EXPECT_EQ(Hero().Find("1201001(Clone)")->GetLocalPosition(), Vector3::zero);

    // The wish brings a camera of its own, so a main camera other than this one tells that it is
    // running, and its return that it is over.
    const Camera* field = Camera::Main();
    Run("require('game.wish').Make()");
    ASSERT_TRUE(play.Until([&] { return Camera::Main() != field; }));
    play.Frames(20);
    const float angle = Camera::Main()->fieldOfView;
    Screen::SetResolution(360, 640);
    play.Frames(2);
    // The angle of view is measured from top to bottom, so an upright screen sees less to the
    // sides and needs a larger one to keep him in view.
    EXPECT_GT(Camera::Main()->fieldOfView, angle + 20) << "upright he must still be in view";
    Screen::SetResolution(640, 360);
    play.Frames(2);
    Vector3 eye = Camera::Main()->transform->GetPosition();
    play.Tap("Main/Models/Well/Wish(Clone)/Screen/Safe/Skip");
    EXPECT_TRUE(play.Until([&] {
        // Ends the comparison at the change back to the field, as that cut from one camera to the
        // other is no jump.
        if (Camera::Main() == field) return true;
        const Vector3 before = std::exchange(eye, Camera::Main()->transform->GetPosition());
        EXPECT_LT(Maths::Distance(before, eye), 0.1f) << "the view jumps";
        return false;
    }));
    play.Frames(2);
    EXPECT_EQ(Hero().GetPosition(), start);

    Run("require('game.wish').Make()");
    ASSERT_TRUE(play.Until([&] { return Camera::Main() != field; }));
    play.Frames(20);
    Run("require('game.hud').Leave()"); // as when the server refuses him after a cut line
    // Asked without a frame between, so leaving has to give the camera back at once.
    EXPECT_EQ(Camera::Main(), field);
    play.Frames(60);
    EXPECT_TRUE(Play::At("Login/Window").IsActiveInHierarchy());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, RidesUpTheHill) {
    // The assert turns a hill that can't be reached into a script error, which the last check
    // would find.
    Run("me = require('game.hero').GetFigure() me:Ride(true) me:Place(-30, -20) assert(me:RunTo(-90, -55), 'there is no way')");
    float highest = 0;
    ASSERT_TRUE(Until([&] {
        const Vector3 feet = Hero().GetPosition();
        RaycastHit hit;
        EXPECT_TRUE(
            Physics::Raycast({feet + Vector3::up, Vector3::down}, hit, {.mask = 1 << GameLayers::Walkable | 1 << GameLayers::Road}));
        highest = std::max(highest, std::abs(hit.point.y - feet.y));
        // Waits for the place and not for him to be idle, so stopping half-way up doesn't pass for
        // an arrival.
        return Maths::Distance(Vector2{feet.x, feet.z}, Vector2{-90, -55}) < 0.1f;
    }));
    EXPECT_GT(Hero().GetPosition().y, 14);
    EXPECT_LT(highest, 0.02f);
    play.HoldStill();
    play.Frames(30);
    PictureTest::ExpectPicture("hill");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, HisScarfStaysOnHisBack) {
    Run("me = require('game.hero').GetFigure() me:Place(0.6, -3) me:Run(0.6, 20)");
    const Transform& chest = *Hero().Find("1201001(Clone)/Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1");
    float front = -1;
    int frame = 0;
    // Goes through three kinds of movement in 110 frames: he runs, stands from frame 30 and dashes
    // at frame 60, so the scarf swings forward twice.
    EXPECT_TRUE(Until([&] {
        if (frame == 30) Run("me:Stand()");
        if (frame == 60) Run("require('game.hero').Dash()");
        for (const char* end : {"Bone091/Bone091 2/Bone091 3", "Bone095/Bone095 2/Bone095 3"}) {
            // In the chest's coordinates z points forward, so an end on his back has a negative
            // one.
            const Vector3 place = chest.InverseTransformPoint(chest.Find("Bip001 Neck")->Find(end)->GetPosition());
            // Counts an end when it is level with the chest and not beside it or above. Elsewhere
            // it may swing forward without going through him.
            if (std::abs(place.x) < 0.2f && place.y < 0.25f) front = std::max(front, place.z);
        }
        return ++frame == 110;
    }));
    EXPECT_LT(front, -0.08f) << "it goes through his chest";
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, LeavesWithHisCopyAndTheOthers) {
    const auto countOwn = [] {
        return std::ranges::count_if(FindObjectsOfType<Animator>(),
                                     [](const auto* figure) { return figure->GetName() == "1201001(Clone)"; });
    };
    // Three toggles leave the copy switched on. They come in one go, so a copy that was asked for
    // and dropped again must not turn up as a second one.
    Run("local mirror = require 'game.mirror' mirror.Toggle() mirror.Toggle() mirror.Toggle()"); // before he is there
    play.Frames(10);
    EXPECT_EQ(countOwn(), 2) << "he and his copy";
    play.Tap("Hud/Window/Leave");
    play.Frames(2);
    EXPECT_FALSE(SceneObject::Find("Li") || SceneObject::Find("Ada"));
    EXPECT_EQ(countOwn(), 0);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// Mo does as Li does, beside him.
TEST_F(HeroTest, OthersStrikeThatWayAndDissolveWhenTheyLeave) {
    MakeOtherLine();
    // The second line answers what it hears of Li: it strikes as he does and goes where he goes,
    // 1.5 further along x. The own line logs who strikes. The address without its first ten
    // characters, the host and the colon, leaves the port.
    Run(Format(R"(
        other.on.strike:Add(function(message)
            if message.name == "Li" then other.Send("strike", {{with = message.with, x = message.x, z = message.z}}) end
        end)
        other.on.move:Add(function(message)
            if message.name ~= "Li" then return end
            other.Send("move", {{x = message.x + 1.5, z = message.z, toX = message.toX and message.toX + 1.5, toZ = message.toZ}})
        end)
        other.Login("127.0.0.1", {0}, "Mo")
        require("game.net").on.strike:Add(function(message) print_log("[test]" .. message.name .. " strikes") end))",
               server.Address().substr(10)));
    Run("me = require('game.hero').GetFigure() me:Place(-2.2, 9)");
    ASSERT_TRUE(Until([] { return SceneObject::Find("Mo"); }));
    Run("me:Place(-3, 11.3) require('game.fight').Attack()");
    const Transform& mo = *SceneObject::Find("Mo")->transform;
    // Mo has sent no look of his own, and still has to appear with the same body as the hero.
    EXPECT_TRUE(mo.Find("1201001(Clone)")) << "as he looks to himself";
    Animator& animator = *mo.sceneObject->GetComponentInChildren<Animator>();
    ASSERT_TRUE(Until([&] { return animator.GetCurrentAnimatorStateInfo(0).IsName("attack"); }));
    play.Frames(15);
    EXPECT_LT(Maths::Angle(mo.GetForward(), Hero().GetForward()), 5);
    EXPECT_LT(Maths::Distance(mo.GetPosition(), Hero().GetPosition() + Vector3{1.5f, 0, 0}), 0.1f);

    Run("me:Place(-2.2, 6) me:Run(2, 12)");
    play.Frames(30);
    Run("require('game.fight').Attack()");
    ASSERT_TRUE(Until([] { return Play::Log("[test]Mo strikes").size() == 2; }));
    int frames = 0;
    // Ends at the throw or after 60 looks, so the wait can't hang. The count stays below 60 if the
    // throw was seen, which the next line checks.
    EXPECT_TRUE(Until([&] { return animator.GetCurrentAnimatorStateInfo(0).IsName("throw") || ++frames == 60; }));
    EXPECT_LT(frames, 60) << "as he turns after he has run";

    Run("other.Leave()");
    play.Frames(30);
    // After 30 frames he must still be there, as he dissolves instead of vanishing at once; the
    // wait that follows sees him go.
    EXPECT_TRUE(SceneObject::Find("Mo"));
    EXPECT_TRUE(Until([] { return !SceneObject::Find("Mo"); }));
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST_F(HeroTest, SeesHowOthersFellTheStrawMan) {
    // The waits below use play.Until, since the fixture's own would switch the camera on again.
    Camera::Main()->SetEnabled(false); // nobody looks
    Run("net = require 'game.net' net.on.move:Fire {name = 'Mo', x = 1, z = 8}");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Mo"); }));
    Animator& man = *SceneObject::Find("Main/Models/Straw man")->GetComponent<Animator>();
    const auto is = [&](const char* state) { return [&man, state] { return man.GetCurrentAnimatorStateInfo(0).IsName(state); }; };
    // On a bad line all of it comes at once.
    Run(R"(
        net.on.move:Fire {name = "Mo", x = 1, z = 9}
        net.on.strike:Fire {name = "Mo", with = "throw", x = -3, z = 2, fells = true}
        net.on.move:Fire {name = "Mo", x = 3, z = 5})");
    // The last move is already known when he throws. He has to stand at (1, 9) for the throw all
    // the same, and the straw man must not fall before the pebble reaches him.
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("pebble(Clone)"); }));
    EXPECT_LT(Maths::Distance(SceneObject::Find("Mo")->transform->GetPosition(), {1, 0, 9}), 0.3f) << "he throws from elsewhere";
    EXPECT_FALSE(is("fall")());
    ASSERT_TRUE(play.Until(is("fall")));
    play.Frames(60);
    EXPECT_LT(Maths::Distance(SceneObject::Find("Mo")->transform->GetPosition(), {3, 0, 5}), 0.3f) << "he goes on afterwards";

    ASSERT_TRUE(play.Until(is("stand")));
    // Nobody of this name is in the scene, so there is no throw or swing to wait for and the fall
    // has to begin at once.
    Run("net.on.strike:Fire {name = 'Somebody on his way', with = 'attack', x = 0, z = 1, fells = true}");
    play.Frames(2);
    EXPECT_TRUE(is("fall")());
    ASSERT_TRUE(play.Until(is("stand")));

    // The server tells whoever logs in.
    MakeOtherLine();
    // No strike before this has x = 5, so finding that number in a login message shows that the
    // server has kept this very fall.
    Run(Format(R"(
        net.on.login:Add(function(message) if message.felled then print_log("[test]" .. message.felled.x) end end)
        other.changed:Add(function() other.Send("strike", {{with = "attack", x = 5, z = 1, fells = true}}) end)
        other.Login("127.0.0.1", {0}, "Bob"))",
               server.Address().substr(10)));
    ASSERT_TRUE(play.Until(is("fall")));
    Run("other.Reconnect()");
    ASSERT_TRUE(play.Until([] { return !Play::Log("[test]5").empty(); }));
    ASSERT_TRUE(play.Until(is("stand")));
    // The fall began at 100 and it is now 102.1, so it has to be shown from 2.1 seconds on. Half
    // of the animation then fits a length of about 4.2 seconds. The wait for "stand" above makes
    // sure that it is not the earlier fall.
    Run("net.on.login:Fire {name = 'Li', time = 102.1, felled = {x = 0, z = 1, time = 100}}");
    play.Frames(1);
    EXPECT_TRUE(is("fall")());
    EXPECT_NEAR(man.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.5f, 0.05f) << "he lies as for all others";
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
