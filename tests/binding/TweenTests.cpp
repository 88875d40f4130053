/*
 * Checks tweens made by scripts: their values, ids, sequences, text counters, shortcuts and
 * errors. The fixture makes one object for the scripts and fixes the clock at four frames a
 * second, so that a test can work out what a tween must have reached. The first frame after a
 * tween is made shows its start; n frames therefore stand for n - 1 quarters of a second. Results
 * gather in the global log.
 */
#include "binding/LuaBinder.h"
#include "engine/graphics/Material.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/TweenSystem.h"
#include "script/ScriptTest.h"

using namespace Engine;
using Tweening::TweenSystem;

namespace {

struct TweenBindingTest : ScriptTest {
    TweenBindingTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        // A quarter of a second is exact in binary, so the results can be compared as text without
        // a tolerance.
        Time::captureFramerate = 4;
        // The two pieces join without a space; the closing quote of the empty text is enough to
        // part them in Lua.
        Run("thing = Engine.SceneObject.New('thing') transform = thing.transform log = ''"
            "System, Ease = Tweening.TweenSystem, Tweening.Ease");
    }
    ~TweenBindingTest() override {
        // The tweens go before the object they move is destroyed.
        TweenSystem::Clear();
        TweenSystem::Sweep();
        Run("Engine.Object.DestroyNow(thing)");
        Time::captureFramerate = 0;
    }
    // Runs the tween part of a frame by hand. The sweep comes last, after both steps.
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            Time::NextFrame();
            TweenSystem::Step();
            TweenSystem::StepLate();
            TweenSystem::Sweep();
        }
    }
};

TEST_F(TweenBindingTest, ScriptsTweenObjectsAndValues) {
    // The move along y snaps to whole numbers: halfway to 3 is 1.5, which becomes 2.
    Run(R"(
        x = 0
        number = System.To(function() return x end, function(v) x = v end, 8, 1):SetEase(Ease.Linear):OnComplete(function() log = log .. "done " end)
        color = Color.New(1, 0, 0, 1)
        System.ToAlpha(function() return color end, function(c) color = c end, 0, 1)
        transform:DOMove(Vector3.New(4, 0, 0), 1):SetEase(Ease.Linear)
        transform:DOLocalMoveY(3, 1, true):SetEase(Ease.Linear):SetId("up"):SetLoops(2, Tweening.LoopType.Yoyo))");
    Frames(3);
    EXPECT_EQ(Get("x .. tostring(transform.position)"), "4(2.00, 2.00, 0.00)");
    // Halfway through its second x is 4; with the new end of 16 it must be 12 at three quarters,
    // still counted from 0. DOMove writes the whole position with y at 0, so y falls back once the
    // tween along y is killed.
    Run("number.endValue = 16 System.Kill('up')");
    Frames(1);
    EXPECT_EQ(Get("x .. tostring(transform.position) .. number.startValue"), "12(3.00, 0.00, 0.00)0");
    // The object a tween moves also serves to find it, without an id being set.
    Run("System.Complete(transform)");
    Frames(1);
    EXPECT_EQ(Get("x .. log .. tostring(transform.position) .. tostring(color) .. tostring(number:IsActive())"),
              "16done (4.00, 0.00, 0.00)(1.00, 0.00, 0.00, 0.00)false");
}

TEST_F(TweenBindingTest, ScriptsFindTweensByAnyId) {
    // Kill returns how many tweens it ended, so 1 and then 0 show that the id found just this
    // tween. The garbage collection in between would free a table or other value that the tween
    // did not hold.
    Run(R"(
        function try(id)
            local tween = transform:DOMoveX(3, 100):SetId(id)
            collectgarbage()
            return tween.id == id and System.Kill(id) == 1 and System.Kill(id) == 0
        end)");
    // The int64 is 2 to the power of 60, plus 1, which a Lua number cannot hold exactly; it must
    // not be rounded on its way.
    for (const std::string id : {"'up'", "7", "true", "int64 '1152921504606846977'", "transform", "{}", "print"})
        EXPECT_TRUE(Get<bool>("try(" + id + ")")) << id;
    // Two tables are equal only if they are the same one, so an id must come back as the very
    // object, not as a copy.
    EXPECT_FALSE(Get<bool>("transform:DOMoveX(3, 100):SetId({}).id == {}"));
}

TEST_F(TweenBindingTest, ScriptsBuildSequences) {
    // The rotation joins the interval and runs beside it, so the length is 1 + 0.5 + 1 = 2.5
    // seconds. The callback takes no time.
    Run(R"(
        local function note(word) return function() log = log .. word .. " " end end
        sequence = System.Sequence():Append(transform:DOScale(2, 1)):AppendCallback(note("grown")):AppendInterval(0.5)
            :Join(transform:DORotate(Vector3.New(0, 90, 0), 0.5)):Append(transform:DOJump(Vector3.New(0, 0, 2), 1, 2, 1))
            :OnStart(note("start")):OnKill(note("kill"))
        text = ""
        System.To(Tweening.Core.DOGetter_string(function() return text end), function(t) text = t end, "你好", 2):SetEase(Ease.Linear))");
    EXPECT_EQ(Get<float>("sequence:Duration()"), 2.5f);
    // Five frames reach 1 second: the scale is done and the text, 2 characters in 2 seconds, shows
    // its first. It must be cut by characters, not bytes.
    Frames(5);
    EXPECT_EQ(Get("log .. text .. transform.localScale.x"), "start grown 你2");
    // Six more frames reach 2.5 seconds, the end. In "290" the 2 is the position and the 90 the
    // angle, rounded since it comes from a rotation.
    Frames(6);
    EXPECT_EQ(Get("log .. text .. transform.position.z .. math.floor(transform.eulerAngles.y + 0.5)"), "start grown kill 你好290");
}

TEST_F(TweenBindingTest, TextsCountToANumber) {
    // Three tweens write to the same label. In the last frame the whole number ends first, so its
    // callback still reads 20 before the others write their 1.
    Run(R"(
        label = Engine.SceneObject.New('label'):AddComponent(typeof(Engine.UI.Text))
        label:DoNumberTo(10, 20, 1, function() log = log .. label.text .. " " end):SetEase(Ease.Linear)
        label:DoFloatNumberTo(0, 1, 1, nil, function(part) log = log .. part .. " " end):SetEase(Ease.Linear)
        label:DoFloatNumberTo(0, 1, 1, nil, nil))");
    Frames(5);
    EXPECT_EQ(Get("log"), "0 0.25 0.5 0.75 20 1 ");
    // The callback at the end must still come when the label is destroyed on the way.
    Run("label:DoNumberTo(0, 1, 1, function() log = 'over' end) Engine.Object.DestroyNow(label.sceneObject)");
    Frames(5);
    EXPECT_EQ(Get("log"), "over");
}

TEST_F(TweenBindingTest, EveryShortcutRuns) {
    state->SetGlobal("material", New<Material>());
    Run(R"(
        local v, points = Vector3.New(1, 2, 3), { Vector3.New(1, 0, 0), Vector3.New(1, 1, 0) }
        local camera, light = thing:AddComponent(typeof(Engine.Camera)), thing:AddComponent(typeof(Engine.Light))
        tweens = {
            transform:DOLocalPath(points, 1), transform:DOPath(points, 1, Tweening.PathType.CatmullRom, Tweening.PathMode.Ignore, 5),
            transform:DOLocalJump(v, 1, 1, 1), transform:DOShakeRotation(1), transform:DOShakePosition(1, 2, 5),
            transform:DOShakePosition(1, v), transform:DOPunchRotation(v, 1), transform:DOPunchScale(v, 1, 5, 0.5), transform:DOLookAt(v, 1),
            transform:DOScaleX(1, 1), transform:DOScaleY(1, 1), transform:DOLocalRotate(v, 1, Tweening.RotateMode.FastBeyond360),
            transform:DOLocalMoveX(1, 1), transform:DOLocalMoveZ(1, 1), transform:DOLocalMove(v, 1), transform:DOMoveX(1, 1, true),
            camera:DOShakePosition(1), camera:DOShakeRotation(1, 5), camera:DOFieldOfView(30, 1), camera:DOColor(Color.red, 1),
            light:DOColor(Color.red, 1), material:DOColor(Color.red, 1), material:DOFade(0.5, "_Tint", 1),
        })");
    // Of the 23 tweens 16 belong to the transform; those of the camera, the light and the material
    // have targets of their own.
    EXPECT_EQ(Get<int>("transform:DOPlayForward()"), 16);
    // Three frames are half a second, so the tweens are still under way; three more take them past
    // their full second.
    Frames(3);
    Run("active = 0 for _, tween in ipairs(tweens) do if tween:IsInitialized() then active = active + 1 end end");
    EXPECT_EQ(Get<int>("active"), 23);
    Frames(3);
    EXPECT_EQ(Get("tostring(material:GetColor('_Color')) .. material:GetColor('_Tint').a"), "(1.00, 0.00, 0.00, 1.00)0.5");
    EXPECT_EQ(Get<int>("transform:DOKill()"), 0);
}

TEST_F(TweenBindingTest, AnErrorInAScriptEndsOnlyItsTween) {
    // The error must end its own tween while the other goes on. In its first frame that one sets x
    // to its start, 1, and then kills itself from its own update.
    Run(R"(
        bad = System.To(function() return 0 end, function() error("oh") end, 1, 1)
        good = UtilClient.TweenTo(function(v) x = v end, 1, 5, 1):SetEase(function(time, duration) return time / duration end)
        good:OnUpdate(function() good:Kill() end))");
    Frames(1);
    EXPECT_EQ(Get("tostring(bad:IsActive()) .. x .. tostring(good:IsActive())"), "false1false");
}

} // namespace
