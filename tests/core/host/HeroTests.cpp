/*
 * Plays a tap-to-move game from touch to arrival: a tap on the ground is turned into a path, the
 * hero walks it corner by corner, and the camera follows. The scene and the start-up script are
 * written before Start() builds them. The script notes when the lamp is clicked and when the hero
 * arrives, and the test compares those notes and also watches his position in each frame. It all
 * runs twice, with a restart between, to show that the second game works like the first.
 */
#include "core/host/GameTest.h"
#include "core/scene/GameLayers.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"

using namespace Engine;
using Client::GameRoot;

namespace {

// A hero on a meadow with a house in its middle. Scripts send him where players tap, and the camera after him.
struct HeroTest : GameTest {
    HeroTest() {
        Client::GameLayers::Name();
        // The meadow's box is 1 high around y -0.5, so its top lies at y 0. The house covers x -4
        // to 4 and z -2 to 2, right between the hero at z -6 and the later goal at z 6, so a
        // straight walk would cross it.
        Write("assets/Start.scene", R"({ "settings": { "navMesh": { "bake": "NavMesh" } }, "objects": [
            { "name": "Loading" },
            { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }, { "GestureInput": {} }] },
            { "name": "Meadow", "layer": "Walkable", "components": [
                { "Transform": { "localPosition": [0, -0.5, 0] } }, { "BoxCollider": { "size": [40, 1, 40] } }] },
            { "name": "House", "layer": "BigBuilding", "components": [
                { "Transform": { "localPosition": [0, 0.5, 0] } }, { "BoxCollider": { "size": [8, 1, 4] } }] },
            { "name": "Lamp", "components": [{ "ClickableObject": {} }], "children": [{ "name": "Post", "layer": "Clickable", "components": [
                { "Transform": { "localPosition": [8, 0.5, 6] } }, { "BoxCollider": {} }, { "Clickable": { "owner": "@Lamp" } }] }] },
            { "name": "Hero", "components": [{ "Transform": { "localPosition": [0, 0, -6] } }, { "MoveableObject": {} }] },
            { "name": "Rig", "components": [{ "ClickManager": {} }, { "Camera": {} },
                { "CameraFollow": { "target": "@Hero", "OriginAngle": [60, 0] } }] }] })");
        // Point 0 of a path is where the hero stands, so go() resets corner to 0 and step() heads
        // for point 1. Each finished move calls arrive(), which steps on while points are left.
        // With four points he walks to 1, 2 and 3; then 3 + 1 < 4 fails and he notes his place.
        // GameUpdate connects the listeners just once, as soon as hero is unset.
        WriteStartUp(R"(
            local hero, corner
            local function step()
                corner = corner + 1
                local x, z = NavMeshFindWay.GetPathPoint(corner, nil, nil)
                hero:MoveTo(x, 0, z, 10)
            end
            local function arrive()
                if corner + 1 < NavMeshFindWay.GetPathLenth() then return step() end
                note(string.format("there %.0f %.0f", hero.transform.position.x, hero.transform.position.z))
            end
            local function go(hit)
                local from = hero.transform.position
                corner = 0
                if NavMeshFindWay.FindWay(from.x, from.z, hit.point.x, hit.point.z, 0) then step() end
            end
            function GameUpdate()
                if hero then return end
                hero = Engine.SceneObject.Find("Hero"):GetComponent(typeof(MoveableObject))
                hero:SetMoveCallback(arrive)
                ClickManager.Instance:ListenClickGround(go)
                local lamp = Engine.SceneObject.Find("Lamp"):GetComponent(typeof(ClickableObject))
                lamp:SetClickListener(function() note("lamp") end)
            end)");
    }

    void TapAt(const Vector3& place) {
        // The place is projected through the camera as it stands now, and both phases use this one
        // point even if the camera moves between them. The frame after each phase keeps press and
        // release apart.
        const Vector3 point = Camera::AllCameras().front()->WorldToScreenPoint(place);
        for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::Touch(0, phase, {point.x, point.y});
            Frames(1);
        }
    }
};

TEST_F(HeroTest, RunsRoundAHouseToWhereThePlayerTaps) {
    Start();
    for (int game = 0; game < 2; ++game) {
        Frames(3);
        TapAt({8, 0.5f, 6});
        // The tap on the lamp's post must reach only its listener and not send the hero off.
        EXPECT_EQ(Notes(), "lamp");
        TapAt({0, 0, 6});
        for (int frame = 0; frame < 30; ++frame) {
            Frames(1);
            const Vector3 hero = SceneObject::Find("Hero")->transform->GetPosition();
            // Outside the house means beyond 4 in x or beyond 2 in z, half of its box size of 8 by
            // 4. One of the two is enough.
            EXPECT_TRUE(std::abs(hero.x) > 4 || std::abs(hero.z) > 2) << "in the house";
        }
        EXPECT_EQ(Notes(), "there 0 6");
        const Vector3 seenFrom = Camera::AllCameras().front()->transform->GetPosition();
        EXPECT_NEAR(seenFrom.x, 0, 0.1f);
        // The camera looks down at 60 degrees, and 0.5 is the cosine of that. Of 15 units, 7.5 lie
        // along z, so with the hero at z 6 it stands at 6 - 7.5 = -1.5.
        EXPECT_NEAR(seenFrom.z, 6 - 15 * 0.5f, 0.1f) << "the camera has come along";
        GameRoot::Instance()->Restart();
    }
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

} // namespace
