/*
 * Starts the sample and follows it through its life: callbacks of the first scene, restarts,
 * login, the field with its ways and picture, and starts from stored or enciphered content. Play's
 * constructor starts the game, Frames and Until drive it on, and the log, scene objects and a list
 * of errors show what came of it. A restart asked for by command is given some frames to take
 * effect. The log is kept across restarts, so tests count lines rather than look for one.
 */
#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "engine/graphics/Texture.h"
#include "engine/navigation/NavMesh.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/scene/Transform.h"
#include "engine/ui/graphics/Image.h"
#include "script/State.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(Sample, ObjectsOfTheFirstSceneLiveInOrder) {
    // Each callback comes to all three, object before its children, roots in order.
    std::vector<std::string> expected;
    // Goes object by object, so two callbacks in one call alternate (House OnCreate, House
    // OnEnable, Lamp OnCreate), while separate calls put one callback for all three objects before
    // the next.
    const auto expect = [&](std::initializer_list<const char*> callbacks) {
        for (const char* object : {"House", "Lamp", "Garden"})
            for (const char* callback : callbacks) expected.push_back("[LifeLog]" + std::string(callback) + ", " + object);
    };

    Play play;
    expect({"OnCreate", "OnEnable"});
    EXPECT_EQ(play.Log("[LifeLog]"), expected);

    play.Frames(1);
    expect({"OnStart"});
    expect({"OnPhysicsStep"});
    expect({"OnFrame"});
    expect({"OnLateFrame"});
    EXPECT_EQ(play.Log("[LifeLog]"), expected);
    EXPECT_TRUE(Engine::SceneObject::Find("House/Lamp"));

    // These frames may add nothing to the log, since it is compared as a whole at the end.
    play.Frames(119);
    play.End();
    std::vector<std::string> log = play.Log("[LifeLog]");
    ASSERT_GE(log.size(), expected.size() + 3);
    std::sort(log.begin() + expected.size(), log.begin() + expected.size() + 3); // among themselves in any order
    for (const char* object : {"Garden", "House", "Lamp"}) expected.push_back(std::string("[LifeLog]OnApplicationQuit, ") + object);
    // A root goes with all below it.
    for (const auto& root : {std::vector{"House", "Lamp"}, std::vector{"Garden"}})
        for (const char* callback : {"OnDisable", "OnDestroy"})
            for (const char* object : root) expected.push_back("[LifeLog]" + std::string(callback) + ", " + object);
    // House and Lamp are both disabled before either is destroyed, and only then comes Garden.
    EXPECT_EQ(log, expected);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, ItsScriptsRunAgainAfterEachRestart) {
    Play play;
    const std::string line = "[world]ten frames, and the lamp swings";
    play.Frames(9);
    EXPECT_EQ(play.Log("[world]").size(), 0u);
    play.Frames(1);
    EXPECT_EQ(play.Log("[world]"), std::vector{line});
    for (size_t restarts = 1; restarts <= 3; ++restarts) {
        Client::GameRoot::Instance()->ExecuteGm("/cmd restart");
        // The line comes in the tenth frame after a start; two more frames leave room for the
        // restart itself.
        play.Frames(12);
        EXPECT_EQ(play.Log("GameStop").size(), restarts);
        EXPECT_EQ(play.Log("[world]"), std::vector(restarts + 1, line));
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, AnErrorWhileItLoadsKeepsNobodyOut) {
    Play play;
    play.Frames(1);
    // require hands out one shared module table, so the game meets the failing WarmUp when it
    // enters. The error must be reported once, and the loading screen must go all the same.
    Play::Run("require('game.loading').WarmUp = function() error 'a careless step' end");
    play.Enter("Li");
    EXPECT_FALSE(Engine::SceneObject::Find("Loading"));
    ASSERT_EQ(play.Errors().size(), 1u);
    EXPECT_NE(play.Errors()[0].find("a careless step"), std::string::npos);
}

TEST(Sample, ATapMakesTheLampJump) {
    Play play;
    // Looks the lamp up at each call, so no pointer outlives the restart between the two rounds.
    const auto lamp = [] { return Engine::SceneObject::Find("House/Lamp")->transform->GetPosition(); };
    const auto height = [&] { return lamp().y; };
    for (int taps = 0; taps < 2; ++taps) {
        play.Enter("Li");
        ASSERT_TRUE(play.Until([] { return Engine::SceneObject::Find("Li"); }));
        play.Frames(1);
        play.Tap(Play::OnScreen(lamp()));
        EXPECT_TRUE(play.Until([&] { return height() > 2.9f; }));
        play.Frames(30);
        EXPECT_EQ(height(), 2);
        Client::GameRoot::Instance()->ExecuteGm("/cmd restart");
        play.Frames(12);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// What comes from the content server.
static bool IsAllThere() {
    // The width tells the notice from a texture of another size that may stand in its place; the
    // field is asked for separately.
    const Engine::Texture* picture = Play::At("Login/Window/Safe/Notice").GetComponent<Engine::UI::RawImage>()->GetTexture();
    return picture && picture->width == 256 && Play::IsFieldThere();
}

TEST(Sample, ThePlayerSeesTheField) {
    Play play;
    ASSERT_TRUE(play.Until(&IsAllThere));
    Engine::SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    play.Picture("field");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, WaysLeadRoundTheHousesOfTheField) {
    using namespace Engine::AI;
    Play play;
    ASSERT_TRUE(play.Until(&IsAllThere));
    const auto areaAt = [](float x, float z) {
        NavMeshHit hit;
        // The mask of the hit has one bit, so counting the zeros below it gives the area's number:
        // 8 becomes 3. With nothing within 0.1 the answer is -1.
        return NavMesh::SamplePosition({x, -10, z}, hit, 0.1f, -1) ? std::countr_zero(static_cast<unsigned>(hit.mask)) : -1;
    };
    EXPECT_EQ(areaAt(0, 0), NavMesh::GetAreaFromName("Road"));
    EXPECT_EQ(areaAt(30, 0), NavMesh::GetAreaFromName("Ground"));
    EXPECT_EQ(areaAt(-10, 10.5f), -1) << "a house";
    EXPECT_EQ(areaAt(4.9f, 1), -1) << "a fence";

    const Engine::Vector3 before = {-4, -10, 10.5f}, behind = {-17, -10, 10.5f};
    NavMeshHit hit;
    // The house at x = -10 lies between the two points, so the straight way is blocked and the
    // path needs at least two corners besides its ends.
    EXPECT_TRUE(NavMesh::Raycast(before, behind, hit, -1));
    const auto path = Engine::New<NavMeshPath>();
    EXPECT_TRUE(NavMesh::CalculatePath(before, behind, -1, *path));
    EXPECT_EQ(path->status, NavMeshPath::Complete);
    EXPECT_GT(path->corners.size(), 3u);

    // Feet find the ground, and who falls from the sky lands on the roof.
    Engine::RaycastHit below;
    EXPECT_TRUE(Engine::Physics::Raycast({{30, 100, 0}, Engine::Vector3::down}, below));
    EXPECT_EQ(below.collider->GetName(), "Ground");
    EXPECT_TRUE(Engine::Physics::Raycast({{-10, 100, 10.5f}, Engine::Vector3::down}, below));
    EXPECT_NEAR(below.point.y, 5.9f, 0.1f);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, WhatScriptsChangeOfThePictureEndsWithTheGame) {
    Play play;
    ASSERT_TRUE(play.Until(&IsAllThere));
    Engine::SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    play.HoldStill();
    play.Frames(2); // the rain has ended
    Client::GameRoot::Instance()->LuaConsoleGm(R"(
        local camera = Engine.Camera.main.sceneObject
        for _, effect in ipairs {"Bloom", "ColorAdjust", "ToneMapping", "WhiteBalance"} do
            PostEffectHelper["Set" .. effect .. "Active"](camera, true)
        end
        PostEffectHelper.OverrideColorAdjust(camera, {"0.7", "#FFE8D8", "", "", "10"})
        camera:GetComponent(typeof(PostEffectHelper)):OpenDepthOfField(true, 12, 60, 1)
        return "ready")");
    play.Picture("field-evening");
    Client::GameRoot::Instance()->ExecuteGm("/cmd restart");
    play.Frames(12);
    ASSERT_TRUE(play.Until(&IsAllThere));
    Engine::SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    // The same picture as for an untouched game, so an effect left over from the script would
    // show.
    play.Picture("field");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, WhatWasDownloadedOnceNeedsNoServer) {
    Play play;
    EXPECT_TRUE(play.Until(&IsAllThere));
    const auto downloads = [&] {
        return std::ranges::count_if(play.contentServer->Requests(), [](const std::string& request) {
            return request.starts_with("/notices") || request.starts_with("/scenes/map/field_main?");
        });
    };
    // The notices and the field together take two requests, and the count must still be 2 after
    // the restart, which then lives on stored files.
    EXPECT_EQ(downloads(), 2);
    Client::GameRoot::Instance()->ExecuteGm("/cmd restart");
    play.Frames(3);
    EXPECT_TRUE(play.Until(&IsAllThere));
    EXPECT_EQ(downloads(), 2);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());

    // The round that drops the server comes last, because the other one still calls it. Each round
    // ends the game first and starts it again with the files it has stored.
    for (const bool isCut : {false, true}) {
        SCOPED_TRACE(isCut ? "without a line" : "behind a login page");
        play.End();
        if (isCut)
            play.contentServer = nullptr;
        else
            play.contentServer->Intercept("", 1000);
        play.Start();
        EXPECT_TRUE(play.Until(&IsAllThere));
    }
}

TEST(Sample, ItStartsFromEncipheredScripts) {
    Play play("17,4,203,91");
    // Ten frames bring the same line from the world script as in a start from plain scripts.
    play.Frames(10);
    EXPECT_EQ(play.Log("[world]").size(), 1u);
    Play::Run("require('game.files').Keep {}"); // finds the scrambled names
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
