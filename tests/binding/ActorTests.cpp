/*
 * Drives actors, effects, cameras, taps and attachments from Lua and compares what they report
 * with values worked out by hand. The fixture fixes the length of a frame, binds the script state
 * and sets up a meadow with one actor, whose callbacks append to the global log. Each test then
 * issues its calls in a script, runs a number of frames and reads the globals back. Since frames
 * have a fixed length, a duration in seconds turns into an exact number of them.
 */
#include "binding/LuaBinder.h"
#include "core/Scheduler.h"
#include "core/host/scripts/EventDispatcher.h"
#include "engine/gestures/GestureInput.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

// A script with an actor on a meadow at the height of 1.
struct ActorScriptTest : ScriptTest {
    ActorScriptTest() {
        // Each frame now counts as 1/50 of a second, however long it really takes: 0.2 seconds are
        // 10 frames.
        Time::captureFramerate = 50;
        Frame::Clear();
        Frame::AddSceneSteps();
        Client::LuaBinder::Bind(*state);
        state->Start();
        // The box is 2 high and centred on the meadow's origin, so its top lies at 2 / 2 = 1. The
        // callbacks append their name and result, so "moved1 " in the log is a walk that ended
        // with 1.
        Run(R"(
            require "Engine.BoxCollider"
            meadow = Engine.SceneObject.New("meadow")
            meadow.layer = 8
            meadow:AddComponent(typeof(Engine.BoxCollider)).size = Vector3.New(20, 2, 20)
            actor, log = Engine.SceneObject.New("actor"):AddComponent(typeof(MoveableObject)), ""
            local function listen(what) return function(result) log = log .. what .. result .. " " end end
            actor:SetMoveCallback(listen("moved"))
            actor:SetRotateCallback(listen("turned")))");
    }
    // Objects go before the frame steps are cleared. The frame rate is static, so it is set back
    // to 0 for the tests that follow.
    ~ActorScriptTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
        Frame::Clear();
        Time::captureFramerate = 0;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
};

TEST_F(ActorScriptTest, WalksWhereScriptsSendIt) {
    // The actor is put at a height of 0 and sent to one of 0, yet ends at 1, because it stands on
    // the meadow. The 60 frames are 1.2 seconds, enough for both the turn and the walk, and the
    // turn reports first.
    Run("actor:SetPosition(0, 0, 0) actor:MoveTo(3, 0, 0, 3) actor:RotateTo(Vector3.New(3, 0, 0), 10)");
    Frames(60);
    EXPECT_EQ(Get("log .. tostring(actor.transform.position)"), "turned1 moved1 (3.00, 1.00, 0.00)");
    // No frame runs between these calls, so the walk is broken off before it gets anywhere and
    // reports 0 instead of 1. The offset adds to the ground: 1 + 2 gives the height of 3.
    Run("log = '' actor:MoveTo(Vector3.New(0, 0, 0), 3) actor:SetPosition(Vector3.New(5, 0, 5)) actor:StopMove() "
        "actor:SetRotation(0, 90, 0) actor:SetOffset(Vector3.New(0, 2, 0))");
    EXPECT_EQ(Get("log .. tostring(actor.transform.position) .. actor:GetOffsetY()"), "moved0 turned0 (5.00, 3.00, 5.00)2");
}

TEST_F(ActorScriptTest, AsksWhatTheGroundIs) {
    // The nil arguments hold the places of output parameters, whose values come back as extra
    // results: 1 for the walkable ground and -inf for a building, as there is none. Each answer is
    // turned into text before they are joined. The grid type is read once before the meadow
    // becomes water, so ClearGridType has to make the actor look again, and 1 becomes 4.
    Run(R"(
        local walkable, building = MoveableObject.GetHeightByLevel(1, 1, nil, nil)
        answers = { walkable, building, MoveableObject.GetWalkableHeight(1, 1), MoveableObject.GetWalkableHeight(1, 1, 1), actor:Height(8),
            actor:Height(8, Vector3.New(2, 0, 2)), MoveableObject.GetWalkableLevel(1, 1), MoveableObject.GetNavHeightByLevel(0), actor.gridType }
        for i, answer in ipairs(answers) do answers[i] = tostring(answer) end
        answers = table.concat(answers, " ") .. tostring(MoveableObject.GetGroundPoint(Vector3.New(1, 9, 1), 0))
        kind = meadow:AddComponent(typeof(NavColliderType))
        kind.cellType = GroundType.Water
        actor:ClearGridType())");
    EXPECT_EQ(Get("answers"), "1 -inf 1 -inf 1 1 0 -10 1(1.00, 1.00, 1.00)");
    EXPECT_TRUE(Get<bool>("actor.gridType == 4 and kind.cellType == GroundType.Water"));
}

TEST_F(ActorScriptTest, MovesThingsByCurves) {
    // The move takes 0.2 seconds, or 10 frames, and 20 are run. The surplus shows that the
    // callback comes once and isn't repeated after the end.
    Run(R"(
        coin, ends = Engine.SceneObject.New("coin"):AddComponent(typeof(CurveMove)), 0
        coin:MoveTo(Vector3.New(0, -2, 0), 0.2, function() ends = ends + 1 end))");
    Frames(20);
    EXPECT_TRUE(Get<bool>("ends == 1 and coin.transform.localPosition.y < -1.9"));
}

TEST_F(ActorScriptTest, PlaysEffects) {
    // A duration of 1 played at 10 times the speed lasts 0.1 seconds, which is 5 frames. The end
    // must not be told yet after 5 frames, and must have been told exactly once after 15.
    Run(R"(
        effect, ends = Engine.SceneObject.New("slash"):AddComponent(typeof(EffectControl)), 0
        effect.Duration, effect.PlaybackSpeed = 1, 10
        effect:Reset()
        effect:WaitFinsh(function() ends = ends + 1 end)
        effect:Play())");
    Frames(5);
    EXPECT_EQ(Get<int>("ends"), 0);
    Frames(10);
    EXPECT_EQ(Get<int>("ends"), 1);
}

TEST_F(ActorScriptTest, CamerasFollowWhomScriptsName) {
    // A pinch of 100 ends at a distance of 12. Turned by 90 degrees, the camera looks along x at
    // the target at 50 and so stands at 50 - 12 = 38. SyncImmediate puts it there without a glide,
    // and the distance callback has fired once.
    Run(R"(
        local rig = Engine.SceneObject.New("rig")
        rig:AddComponent(typeof(Engine.Camera))
        follow, changes = CameraFollow.Bind(rig), 0
        follow:SetDistanceChangeCallback(function() changes = changes + 1 end)
        actor.transform.position = Vector3.New(50, 1, 0)
        follow.Target = actor.transform
        follow.TargetOffset = Vector3.New(0, 0, 0)
        follow:ChangeAngle(Vector2.New(0, 90))
        follow:Pinch(100)
        follow:SyncImmediate()
        tween = follow:DOFieldOfView(40, 0.2))");
    Frames(20);
    // The four nils stand for output parameters, and select('#') counts the values that come back
    // for them.
    EXPECT_EQ(Get("string.format('%.0f %d ', follow.transform.position.x, changes) .. follow.Distance .. ' ' .. "
                  "select('#', follow:GetOldParameters(nil, nil, nil, nil))"),
              "38 1 12 4");
}

TEST_F(ActorScriptTest, TapsReachScripts) {
    // The view hangs 9 above the origin and is turned by 90 degrees to look straight down at the
    // meadow. unlisten wraps the same function in a new delegate, so removal has to go by the
    // function and not by the delegate object.
    Run(R"(
        local view = Engine.SceneObject.New("view")
        view:AddComponent(typeof(Engine.Camera))
        view:AddComponent(typeof(ClickManager))
        view.transform.position = Vector3.New(0, 9, 0)
        view.transform.eulerAngles = Vector3.New(90, 0, 0)
        local function listen(hit) log = log .. hit.collider.name end
        ClickManager.Instance:ListenClickGround(ClickManager.ClickGroundDelegate(listen))
        function unlisten() ClickManager.Instance:UnlistenClickGround(ClickManager.ClickGroundDelegate(listen)) end
        local lamp = Engine.SceneObject.New("lamp"):AddComponent(typeof(ClickableObject))
        lamp:SetClickListener(function() end)
        lamp:SetClickable(false))");
    const Ref<RenderTexture> screen = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64});
    // Drawing to a texture of 64 by 64 gives the camera a known size, so that a tap at 32, 32 goes
    // through its centre.
    SceneObject::Find("view")->GetComponent<Camera>()->SetTargetTexture(screen.Get());
    const Ref<Touch::Gesture> tap = New<Touch::Gesture>();
    tap->position = {32, 32};
    Raise(Touch::GestureInput::On_SimpleTap, tap.Get());
    Run("unlisten()");
    // The second tap comes after unlisten: had the listener stayed, the log would read
    // "meadowmeadow".
    Raise(Touch::GestureInput::On_SimpleTap, tap.Get());
    EXPECT_EQ(Get("log"), "meadow");
}

TEST_F(ActorScriptTest, PointsAskForTheirEffects) {
    Kestrom::Scheduler::CheckInstance();
    // The three global functions receive lists counted from 0 and log one word for each entry.
    // Switching the point off and on again within one frame must lead to a single request.
    Run(R"(
        local function note(what) return function(list) for i = 0, list.Count - 1 do log = log .. what end end end
        EnableSceneObjAttachEvent, DisableSceneObjAttachEvent, DestroySceneObjAttachEvent = note "on ", note "off ", note "gone "
        point = Engine.SceneObject.New("point"):AddComponent(typeof(Game.SceneObjectAttach))
        point.BundleName, point.AssetName = "effects", "Glow"
        point.enabled = false
        point.enabled = true)");
    // The dispatcher looks up the script's functions here, so they must be defined by now.
    SceneObject::Make("dispatcher")->AddComponent<Client::EventDispatcher>()->FindFunctions(*state);
    Frames(3);
    EXPECT_EQ(Get("log .. point.Asset.AssetName"), "on Glow") << "once";
    // The effect is handed over as a script would do once it is loaded. Switching the point off
    // must then clear the loaded flag and log "off ".
    Run(R"(
        local glow = Engine.SceneObject.New("glow")
        glow.transform:SetParent(point.transform)
        point:OnLoadComplete(glow)
        loaded = point.loaded
        point.enabled = false)");
    Frames(3);
    EXPECT_TRUE(Get<bool>("loaded and not point.loaded"));
    Run("Engine.Object.Destroy(point)");
    Frames(3);
    EXPECT_EQ(Get("log"), "on off gone ");
}

TEST_F(ActorScriptTest, DressesAndMountsAFigure) {
    // Most of these calls are here to show that scripts can make them with such arguments. What is
    // checked is that mounting moves the figure to the horse at (1, 2, 3), that GetMount gives the
    // horse back, and that a figure without meshes has 0 skinned renderers.
    Run(R"(
        figure, horse = Engine.SceneObject.New("figure"), Engine.SceneObject.New("horse")
        looks = figure:AddComponent(typeof(ActorRender))
        looks:SetIsGray(true)
        looks:SetIsCastShadow(true)
        looks:ResumeSharedMaterials()
        looks:ResumeSharedMaterials(false)
        looks:SetIsDisableAllAttachEffects(true, 1)
        figure:AddComponent(typeof(SwayChain)):InitSwayChain(RoleType.Woman, 60, 0.1, 0, 0, 0, 0)
        ghosts = CharacterGhost.Bind(figure)
        ghosts.Root = horse.transform
        rider = figure:AddComponent(typeof(ActorAttachment))
        horse.transform.position = Vector3.New(1, 2, 3)
        rider:AddMount(horse)
        figure:AddComponent(typeof(AttachSkin)):AttachMesh(horse)
        effect = figure:AddComponent(typeof(ActorAttachEffect))
        effect.Scale, effect.EffectAsset = Vector3.New(1, 2, 1), AssetID.New("a", "b"))");
    Frames(2);
    EXPECT_EQ(Get("tostring(figure.transform.position) .. rider:GetMount().name .. looks:GetSkinnedMeshRenderers().Length"),
              "(1.00, 2.00, 3.00)horse0");
}

} // namespace
