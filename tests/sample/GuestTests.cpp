#include "sample/Play.h"

#include "engine/animation/Animator.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct GuestTest : testing::Test {
    Play play;

    // ASSERT macros can't be used in a constructor, so a field that doesn't come is recorded as a
    // failure and the test body runs all the same.
    GuestTest() {
        EXPECT_TRUE(play.Until([] { return !Play::Log("[field]entered").empty(); }));
    }
};

} // namespace

// The server's guests live for an hour in a moment, with a player who stands in their way, now on foot and now on a horse.
TEST_F(GuestTest, StrollGreetAndChatOnFreeGround) {
    // Takes 18000 steps of 0.2 seconds, which is the hour. Every 700 steps, or 140 seconds, Li
    // changes his place: at step 700 he is on foot at the second spot, at step 1400 on a horse at
    // the third. He is put 0.1 behind the spot and moved onto it one step later, so that his last
    // step tells which way he looks. From then on guests have about 100 steps to clear his view, a
    // strip 5 long and 1.2 wide behind him. More than 0.4 in one step counts as running.
    Play::Run(R"(
        local now, places, looks, players, before, heard = 1e6, {}, {Li = {}}, {Li = {}}, {}, {}
        local function Tell(...) print_log("[test]" .. string.format(...)) end
        local function Distance(a, b) return math.sqrt((a.x - b.x) ^ 2 + (a.z - b.z) ^ 2) end
        local function Move(name, x, z, toX, toZ) places[name] = {name = name, x = x, z = z, toX = toX, toZ = toZ} end
        local spot, wayX, wayZ = {x = 0.6, z = -3}, 0, 1 -- where Li stands, and the way he looks
        local function SeeFromLi(place)
            local x, z = place.x - spot.x, place.z - spot.z
            return x * wayX + z * wayZ, x * wayZ - z * wayX
        end
        local questions = { -- by their answers
            ["guest.sleeves"] = "guest.coin", ["guest.third"] = "guest.strawman", ["guest.market"] = "guest.wood", ["guest.lunch"] = "guest.geese",
            ["guest.pears"] = "guest.apples", ["guest.late"] = "guest.clock", ["guest.lanterns"] = "guest.village"}
        local guests = dofile "sample/server/guests.lua"
        guests.Enter {places = places, looks = looks, players = players, Move = Move, Look = function() end, Say = function(name, text, hearers)
            if questions[text] ~= (hearers and hearers.question) then Tell("others than have heard the question hear %s say %s", name, text) end
            if I18N.GetString(text) == text then Tell("%s says %s", name, text) end
            if not players.Mo and text == "guest.goodday" and SeeFromLi(places[name]) < 0 then Tell("%s greets behind his back", name) end
            if text == "guest.goodday" and math.abs(now % 480 - 240) < 120 then Tell("%s says so after dark", name) end
            if name == "Ada" then heard[#heard + 1] = {text = text, time = now, toX = places[name].toX} end
            return {question = text}
        end}
        Move("Li", spot.x, spot.z)
        local spots = {{x = 1.3, z = 30}, {x = 1.2, z = 23.6}, {x = 0.6, z = 16}, {x = 117.2, z = 259.6}, {x = 109.4, z = 260}, {x = 109.4, z = 264.6}} -- on their ways, and where they stay
        local onMarket, steps = 0, 5 * 3600
        for i = 1, steps do
            now = now + 0.2
            if i % 700 == 0 then
                spot, wayX, wayZ, looks.Li.rides = spots[i / 700 % #spots + 1], math.sin(i), math.cos(i), i % 1400 == 0
                for name, place in pairs(places) do
                    if name ~= "Li" and Distance(place, spot) < 2 then spot = {x = 0.6, z = -3} end -- he never lands on somebody
                end
                Move("Li", spot.x - 0.1 * wayX, spot.z - 0.1 * wayZ)
            elseif i % 700 == 1 then
                Move("Li", spot.x, spot.z) -- which way he looks now
            end
            guests.Update(now)
            for name, place in pairs(places) do
                local last = before[name]
                if name ~= "Li" and last then
                    if Distance(last, place) > 0.2 * 2 then Tell("%s runs", name) end
                    if not NavMeshFindWay.GetWalkablePosByXZ(place.x, place.z, 0.1, 0, nil, nil) then Tell("%s is in a wall at %f %f", name, place.x, place.z) end
                    local ahead, right = SeeFromLi(place)
                    local bars = ahead < 0 and ahead > -5 and math.abs(right) < 0.6
                    if bars and i % 700 > 100 and place.x == last.x and place.z == last.z then Tell("%s bars the view", name) end
                    if looks.Li.rides and Distance({x = 1, z = 0}, {x = ahead, z = right}) < 0.45 then Tell("%s stands in the head of a horse", name) end
                    for other, others in pairs(places) do
                        if other ~= name and Distance(place, others) < 0.45 then Tell("%s stands in %s at %f %f", name, other, place.x, place.z) end
                    end
                end
                before[name] = place
                if place.x > 100 and Distance(place, {x = 114, z = 262}) < 12 then onMarket = onMarket + 1 end
            end
        end
        if onMarket < 3 * steps then Tell "the market is empty" end

        local texts, count = {}, 0
        for i, words in ipairs(heard) do
            if not texts[words.text] then texts[words.text], count = true, count + 1 end
            if i > 1 and words.time - heard[i - 1].time < 3 then Tell "Ada chatters" end
        end
        if count < 6 or #heard > 240 then Tell("Ada says %d things %d times", count, #heard) end

        players.Mo, heard = {}, {}
        for _ = 1, 5 * 90 do
            now = now + 0.2
            Move("Mo", places.Ada.x - 2, places.Ada.z)
            guests.Update(now)
        end
        local isGreeted = false
        for _, words in ipairs(heard) do
            isGreeted = isGreeted or ("goodday evening welcome hello"):find(words.text:sub(7), 1, true) and words.toX == places.Mo.x
        end
        if not isGreeted then Tell "Ada does not greet Mo" end)");
    // At its end the script keeps Mo 2 beside Ada for 450 steps, or 90 seconds. One of the
    // greetings must be said towards the x at which he stands at last; "guest.goodday" loses its
    // first six letters and is then looked up among the four greetings. Before that it has asked
    // for at least 6 different texts from Ada, at most 240 in all and 3 seconds apart, and for
    // three guests on the market on average.
    EXPECT_EQ(Play::Log("[test]"), std::vector<std::string>());
}

// The client hears of them, and of players, by the same few messages.
TEST_F(GuestTest, AreSeenWalkingRunningAndTurning) {
    play.Enter("Li");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Li"); }));
    // net, frame and Tell are globals on purpose of the later calls: a local would be gone when
    // this chunk ends, and go below calls Tell from chunks of its own. Fire reaches the client's
    // handlers without the server, which knows nothing of this Mo.
    Play::Run(R"(
        net, frame = require "game.net", 0
        function Tell(x, z, toX, toZ) net.on.move:Fire {name = "Mo", x = x, z = z, toX = toX, toZ = toZ} end
        Tell(2, -2)
        net.on.look:Fire {name = "Mo", wears = {"redcoat", "hat"}, rides = false})");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Mo"); }));
    const Transform& mo = *SceneObject::Find("Mo")->transform;
    Animator& animator = *mo.sceneObject->GetComponentInChildren<Animator>();
    Camera& camera = *Camera::Main();
    camera.SetEnabled(false); // pictures take most of the time
    float z = -2;
    // Sends ten messages, each a fifth of a second further on at the given speed, with six frames
    // between them. At 1.4 that is 0.28 for a message and about 0.047 for a frame. It goes on from
    // the z of the call before, so the calls make one unbroken way.
    const auto go = [&](float speed, const char* state) {
        Vector3 before = mo.GetPosition();
        float longest = 0;
        for (int message = 0; message < 10; ++message) {
            z += speed / 5;
            Play::Run("Tell(2, " + std::to_string(z) + ")");
            for (int frame = 0; frame < 6; ++frame) {
                play.Frames(1);
                longest = std::max(longest, Maths::Distance(std::exchange(before, mo.GetPosition()), mo.GetPosition()));
                // The first four messages, 24 frames, are left to him for getting into the new
                // gait.
                EXPECT_TRUE(message < 4 || animator.GetCurrentAnimatorStateInfo(0).IsName(state)) << state;
            }
        }
        // Allows one and a half times the even step: 0.07 when he walks at 1.4 and 0.21 when he
        // runs at 4.2. A figure that jumped to each message's place would make steps of 0.28 and
        // 0.84.
        EXPECT_LT(longest, 1.5f * speed / 30) << "he jerks";
    };
    go(1.4f, "walk");
    go(4.2f, "run");
    // Names the place where he already is, so he has nowhere to walk, and a point at x = -10 to
    // look at. That lies straight along the negative x axis from him.
    Play::Run("Tell(2, " + std::to_string(z) + ", -10, " + std::to_string(z) + ")");
    play.Frames(40);
    EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName("idle"));
    EXPECT_LT(Maths::Angle(mo.GetForward(), {-1, 0, 0}), 3) << "he looks at whom he talks to";
    // The look follows the move at once, so he mounts, and in the second round dismounts, with a
    // way of 1 still before him. The change must not make him forget that goal.
    for (const char* rides : {"true", "false"}) {
        const float x = mo.GetPosition().x + 1;
        Play::Run("Tell(" + std::to_string(x) + ", " + std::to_string(z) + ")");
        Play::Run(std::string("net.on.look:Fire {name = 'Mo', wears = {'redcoat', 'hat'}, rides = ") + rides + "}");
        play.Frames(40);
        EXPECT_NEAR(mo.GetPosition().x, x, 0.1f) << "he stops on his way to mount or dismount";
    }

    const Vector3 chest = mo.GetPosition() + Vector3::up * 1.3f;
    // Compares the middle of each piece's bounds with a point 1.3 above his feet. Bounds that
    // stayed near the ground would let the piece be left out of a close view although it is in
    // sight.
    for (const char* piece : {"redcoat(Clone)", "hat(Clone)"})
        EXPECT_LT(Maths::Distance(mo.Find(piece)->sceneObject->GetComponentInChildren<SkinnedMeshRenderer>()->GetBounds().center, chest),
                  0.7f)
            << piece << " vanishes when its owner's feet are out of the picture";

    camera.SetEnabled(true);
    const Transform& label = *SceneObject::Find("GameRoot/UILayer/Names")->transform->GetChild(0);
    Play::Run("Tell(1, 22)"); // at the well, where players first see others
    play.Frames(30);
    EXPECT_GT(label.GetLocalScale().x * 24, 15) << "nobody can read his name";
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
