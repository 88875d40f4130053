/*
 * Runs short scripts against the bound engine classes and checks results, error texts and limits
 * from the script's side. The fixture binds the classes, starts the state and gives each test a
 * scene object in the globals thing and transform. Run executes statements, Get evaluates an
 * expression, and ErrorOf returns the message of a script that must fail, which begins with
 * "test:1: " where the place is known. Several tests change static settings or hooks of the engine
 * and put them back before they end.
 */
#include "binding/LuaBinder.h"
#include "binding/ScriptReRegister.h"
#include "binding/ScriptRoutines.h"
#include "core/Profilings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/scene/CameraShake.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/profiling/Profiler.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"
#include "script/ScriptTest.h"
#include "support/TemporaryFolder.h"

using namespace Engine;

namespace {

// Calls a function of the script when it wakes.
struct Waker : ScriptBehaviour {
    ENGINE_TYPE(Waker, ScriptBehaviour)
    void OnCreate() override { Script::State::Main()->Find("wake").Call(transform); }
};
ENGINE_DESCRIBE(Waker) {}

// Adds no members of its own for scripts; the class only has to be known as a type.
void Bind(Script::ClassTable<Waker>&) {}
EXPOSE(ClassTable, Waker)

struct EngineTest : ScriptTest {
    EngineTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        // Gives scripts the global name Waker, which typeof(Waker) and AddComponent(Waker) need.
        Script::Modules::EnterClass("", "Waker", "Waker");
        Run("thing = Engine.SceneObject.New('thing') transform = thing.transform");
    }
    // Destroys whatever thing names by then. A test that destroys the first object can put another
    // in its place to have that cleared up.
    ~EngineTest() override { Run("Engine.Object.DestroyNow(thing)"); }
};

TEST_F(EngineTest, ScriptsMoveWhatIsInTheScene) {
    // Turning by 90 degrees about y takes the child's local (0, 0, 1) to (1, 0, 0); added to the
    // parent's (1, 2, 3) that is (2, 2, 3). Each finds the one child, whose name follows the
    // position.
    Run(R"(
        transform.position = Vector3.New(1, 2, 3)
        transform:Rotate(0, 90, 0)
        child = Engine.SceneObject.New("child").transform
        child:SetParent(transform, false)
        child:SetLocalPosition(0, 0, 1)
        names = ""
        for one in Each(transform) do names = names .. one.name end)");
    EXPECT_EQ(Get("tostring(child.position) .. names"), "(2.00, 2.00, 3.00)child");
    EXPECT_TRUE(Get<bool>("transform:Find('child') == child and child.parent == transform and child.sceneObject.transform == child and "
                          "Engine.Space.Self == Engine.Space.IntToEnum(1.9)"));
    EXPECT_EQ(ErrorOf("transform:SetParent(nil, true, 1)"),
              "test:1: invalid arguments to method: Engine.Transform.SetParent: expected (Engine.Transform, boolean?)");
    // The copy has to be made before the original goes. It has the child as well, hence the 1
    // after the name. The variable transform still exists afterwards but reads like nil.
    Run("copy = Engine.Object.Instantiate(thing) Engine.Object.DestroyNow(thing)");
    EXPECT_EQ(ErrorOf("return transform.position"), "test:1: attempt to index position on a nil value");
    EXPECT_EQ(Get("copy.name .. copy.transform.childCount"), "thing(Clone)1");
    // Leaves the copy to the destructor of the fixture.
    Run("thing = copy");
}

TEST_F(EngineTest, ChildrenMayGoWhileTheyAreWalked) {
    // By "child 3" the first two are gone, so GetChild(1) is "child 4", counted from 0. Destroying
    // it and then "child 3" must take the walk on to "child 5", neither repeating a child nor
    // visiting a destroyed one.
    Run(R"(
        for i = 1, 5 do Engine.SceneObject.New("child " .. i).transform:SetParent(transform, false) end
        names = ""
        for child in Each(transform) do
            names = names .. child.name .. ", "
            if child.name == "child 3" then Engine.Object.DestroyNow(transform:GetChild(1).sceneObject) end
            Engine.Object.DestroyNow(child.sceneObject)
        end)");
    EXPECT_EQ(Get("names .. transform.childCount"), "child 1, child 2, child 3, child 5, 0");
}

TEST_F(EngineTest, OnlyAssetsAreUnloaded) {
    // For a component or a scene object the call does nothing. The text is unloaded although the
    // script still has a variable for it, and IsNil tells so.
    Run(R"(
        Engine.Resources.UnloadAsset(transform)
        Engine.Resources.UnloadAsset(thing)
        text = Engine.TextAsset.New("text")
        Engine.Resources.UnloadAsset(text))");
    EXPECT_TRUE(Get<bool>("thing.transform == transform and not IsNil(transform) and IsNil(text)"));
}

TEST_F(EngineTest, TimeKeepsItsLimits) {
    // 1 / 0 is infinity and 0 / 0 is NaN. NaN makes every < and > false, so a check that only
    // looks for values below 0 or above 100 would let it through.
    for (const char* scale : {"-1", "101", "1 / 0", "0 / 0"})
        EXPECT_TRUE(ErrorOf("Engine.Time.timeScale = " + std::string(scale)).starts_with("test:1: timeScale is 0 to 100, not ")) << scale;
    // A refused value leaves the old one in place.
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_EQ(ErrorOf("Engine.Time.fixedDeltaTime = 1e-9"), "test:1: fixedDeltaTime is 0.0001 to 10, not 1E-09");
    Run("Engine.Time.timeScale = 0.5");
    // Reads the value and puts back 1 in one go, as timeScale is static and outlasts the test.
    EXPECT_EQ(std::exchange(Time::timeScale, 1), 0.5);
}

TEST_F(EngineTest, AnErrorInANewComponentIsOneOfTheCall) {
    // wake runs inside AddComponent, so woken is set before the call returns. The component can be
    // asked for by typeof(Waker) or by the class table itself.
    Run("function wake(t) woken = t end added = thing:AddComponent(typeof(Waker))");
    EXPECT_TRUE(Get<bool>("woken == transform and added:GetType() == typeof(Waker) and thing:GetComponent(Waker) == added"));
    Run("function wake() error('too early') end");
    // An error in OnCreate has to come out of the AddComponent call that caused it. Only part of
    // the text is looked for, as a place stands before it.
    EXPECT_NE(ErrorOf("thing:AddComponent(Waker)").find("too early"), std::string::npos);
}

TEST_F(EngineTest, RectanglesAndMatricesAreValues) {
    // other is a copy and keeps x = 1 when rect changes. Setting the center to (0, 0) keeps the
    // size of 3 by 4, so the corner moves to (-1.5, -2) and the 9 is lost. The matrix is stored
    // column by column: element 12 is row 0, column 3, the x of the translation.
    Run("rect = Engine.Rect.New(1, 2, 3, 4) other = Engine.Rect.New(rect) rect.x = 9 rect.center = Vector2.New(0, 0) m = "
        "Engine.Matrix4x4.identity m[12] = 5");
    EXPECT_EQ(Get("tostring(rect) .. other.x .. tostring(other == Engine.Rect.New(1, 2, 3, 4))"),
              "(x:-1.50, y:-2.00, width:3.00, height:4.00)1true");
    // Multiplying the matrix by itself adds the two translations, 5 + 5 = 10, while m keeps its 5.
    EXPECT_EQ(Get("tostring((m * m):GetPosition()) .. m:get_Item(0, 3)"), "(10.00, 0.00, 0.00)5");
    EXPECT_EQ(ErrorOf("m:get_Item(1, 2, 3)"), "test:1: invalid arguments to operator method: Engine.Matrix4x4.this");
    // The elements are 0 to 15 and the rows 0 to 3, so 16 and row 4 are the first ones outside.
    EXPECT_EQ(ErrorOf("return m[16]"), "test:1: a matrix has no element 16");
    EXPECT_EQ(ErrorOf("local row = m:GetRow(4)"), "test:1: a matrix has no row 4, column 0");
    EXPECT_EQ(Get("tostring(m:GetRow(0))"), "(1.00, 0.00, 0.00, 5.00)");
}

TEST_F(EngineTest, EffectsPlayAndTellOfThemselves) {
    // An effect plays as soon as it is added. Play continues from the time set during the pause,
    // so time is still 2 afterwards.
    Run(R"(
        effect = thing:AddComponent(typeof(Engine.ParticleSystem))
        other = Engine.SceneObject.New("other"):AddComponent(typeof(Engine.ParticleSystem))
        started = effect.isPlaying
        effect:Pause()
        effect.time = 2
        paused = effect.isPlaying
        effect:Play(false) other:Stop(true))");
    EXPECT_TRUE(Get<bool>("started and not paused and effect.isPlaying and not other.isPlaying and effect.time == 2"));
    // The parts compare equal even between two effects, so == does not tell a script which effect
    // a part belongs to.
    EXPECT_TRUE(Get<bool>("effect.main == other.main and effect.shape == other.shape and effect.trigger == other.trigger"));
    // The fixture destroys only thing, so the second object has to go here.
    Run("Engine.Object.DestroyNow(other.sceneObject)");
}

TEST_F(EngineTest, AllClassesHaveTheMembersOfObjects) {
    // Classes with only static members are among them, so the four members must be on the class
    // table itself and not only on instances.
    for (const char* name :
         {"Engine.RectTransformUtility", "Engine.RectOffset", "Engine.StaticBatchingUtility", "Engine.GUIUtility",
          "Engine.SceneManagement.SceneManager", "Engine.SystemInfo", "Engine.PlayerPrefs", "Engine.Debug", "Engine.Profiling.Profiler",
          "Engine.UI.Dropdown.OptionData", "Engine.Events.EngineEventBase", "Tweening.TweenSystem"})
        for (const char* member : {"ToString", "Equals", "GetHashCode", "GetType"})
            EXPECT_EQ(Get("type(" + std::string(name) + "." + member + ")"), "function") << name;
    // Equals compares the four numbers, not the identity of the two objects.
    Run("padding = Engine.RectOffset.New(1, 2, 3, 4)");
    EXPECT_TRUE(Get<bool>("padding:Equals(Engine.RectOffset.New(1, 2, 3, 4)) and padding:GetType() == typeof(Engine.RectOffset) and "
                          "padding:GetType() ~= typeof(Engine.Rect)"));
    EXPECT_EQ(Get("padding:GetType().FullName .. ' ' .. padding:GetType().Name"), "Engine.RectOffset RectOffset");
}

TEST_F(EngineTest, MaterialsKnowPropertiesByNameAndId) {
    state->SetGlobal("material", New<Material>());
    // One property is set by name and read by id, the other the opposite way, so both must lead to
    // the same entry. color is the property _Color. The 2 and the 3 are joined to "23".
    Run("material:SetFloat('_Glow', 2) material:SetFloat(Engine.Shader.PropertyToID('_Wet'), 3) material.color = Color.red");
    EXPECT_EQ(
        Get("material:GetFloat(Engine.Shader.PropertyToID('_Glow')) .. material:GetInt('_Wet') .. tostring(material:GetColor('_Color'))"),
        "23(1.00, 0.00, 0.00, 1.00)");
}

TEST_F(EngineTest, ScriptsWriteTexts) {
    // The expected text joins five values: the label's text, the anchor taken over from its
    // alignment, a minWidth of 0, a font of nil, and the alignment of the sign, which stays Left
    // when its anchor changes.
    Run(R"(
        label = thing:AddComponent(typeof(Engine.UI.Text))
        label.text = '欢迎'
        label.alignment = Engine.TextAnchor.MiddleCenter
        sign = thing:AddComponent(typeof(Engine.TextMesh))
        sign.anchor = label.alignment
        sign.color = Color.red)");
    EXPECT_EQ(Get("label.text .. tostring(sign.anchor) .. label.minWidth .. tostring(label.font) .. tostring(sign.alignment)"),
              "欢迎MiddleCenter0nilLeft");
}

TEST_F(EngineTest, PartsOfObjectsChangeInPlaceAndTexturesKeepTheirSize) {
    // padding is the group's own part and not a copy: 5 + 2 set through the variable shows as 7 in
    // the group.
    Run("group = thing:AddComponent(typeof(Engine.UI.HorizontalLayoutGroup)) padding = group.padding padding.left = 5 padding.right = 2");
    EXPECT_EQ(Get("group.padding.horizontal .. CommonUtils.GetPath(thing)"), "7thing");
    Run("Engine.Object.DestroyNow(group)");
    // The part belongs to the group, so with the group destroyed a write to it raises an error and
    // does not go unnoticed.
    EXPECT_EQ(ErrorOf("padding.left = 1"), "test:1: missing object");
    EXPECT_EQ(ErrorOf("Engine.Texture2D.New(2, 2).width = 500"), "test:1: this texture keeps its size");
}

TEST_F(EngineTest, LayersAndPartsOfTexturesHaveLimits) {
    // There are 32 layers, so 32 is the first number outside. The three ways to set one must share
    // the limit.
    for (const char* set : {"thing.layer = 32", "thing:SetLayerRecursively(32)", "UtilClient.SetLayer(thing, 32)"})
        EXPECT_EQ(ErrorOf(set), "test:1: layer: 32 is none of 0 to 31");
    Run("thing.layer = 31 thing.layer = 0");
    // The texture is 8 by 4. The rectangle (2, 1, 6, 3) ends exactly at 8 and 4 and is allowed;
    // the others start below 0, are 9 wide, reach up to 2 + 4 = 6, or contain NaN.
    Run("function cut(...) return Engine.Sprite.Create(Engine.Texture2D.New(8, 4), Engine.Rect.New(...), Vector2.zero) end");
    EXPECT_EQ(Get<int>("cut(2, 1, 6, 3).rect.width"), 6);
    for (const char* outside : {"-1, 0, 2, 2", "0, 0, 9, 4", "0, 2, 4, 4", "0, 0, 0/0, 1"})
        EXPECT_NE(ErrorOf(std::string("cut(") + outside + ")").find("rect: "), std::string::npos) << outside;
}

TEST_F(EngineTest, ScriptsWriteSounds) {
    // The clip has 3 samples of one channel. SetData writes 0 and -1 from sample 1 on, and GetData
    // from sample 1 gives these two back, though the table passed in is empty. The joined text is
    // the state 2, the 3 samples and "0 -1".
    Run("clip = Engine.AudioClip.Create('tone', 3, 1, 100, false) clip:SetData({ 0, -1 }, 1) good, data = clip:GetData({}, 1)");
    EXPECT_EQ(Get("clip.loadState:ToInt() .. clip.samples .. table.concat(data:ToTable(), ' ')"), "230 -1");
    // An offset outside of the clip gives false and not an error.
    EXPECT_TRUE(Get<bool>("not clip:GetData({}, -2000000000) and not clip:GetData({}, 4)"));
    EXPECT_NE(ErrorOf("Engine.AudioClip.Create('none', 1, 0, 100, false)"), "");
}

TEST_F(EngineTest, ScriptsShakeCameras) {
    // Two of the four calls pass count, so ended must be 2. With speed at 0 a single Step is
    // enough to reach both callbacks.
    Run(R"(
        shake = thing:AddComponent(typeof(CameraShake))
        ended = 0
        local function count() ended = ended + 1 end
        shake.speed = 0
        CameraShake.Shake()
        CameraShake.Shake(count)
        CameraShake.Shake(3, Vector3.New(1, 1, 1), Vector3.New(1, 1, 1), 0.1, 0, 0.2, 1, true)
        CameraShake.Shake(3, Vector3.New(1, 1, 1), Vector3.New(1, 1, 1), 0.1, 0, 0.2, 1, true, count))");
    Client::CameraShake::Step();
    EXPECT_EQ(Get<int>("ended"), 2);
    // A cancelled shake must not call back, or ended would turn to -1 in the next Step.
    Run("shake.speed = 50 CameraShake.Shake(function() ended = -1 end) CameraShake.CancelShake(1) CameraShake.CancelShake()");
    Client::CameraShake::Step();
    EXPECT_TRUE(Get<bool>("ended == 2 and CameraShake.instance == shake"));
    Run("CameraShake.instance = nil");
    EXPECT_TRUE(Get<bool>("CameraShake.instance == nil"));
}

TEST_F(EngineTest, ScriptsCalculateWith64Bits) {
    // The first number is the largest of 64 bits, which a double could not hold exactly. "abc"
    // reads as 0, so 5 Or 0 is 5. UIntUIntToDouble takes the high half first, which is why 7
    // remains after a shift by 32. Two halves full of ones read as the signed -1. A shift by 65
    // counts as 65 - 64 = 1 and keeps the sign: -8 becomes -4.
    const std::pair<const char*, const char*> cases[] = {
        {"LuaUInt64.ToString(LuaUInt64.FromString('18446744073709551615'))", "18446744073709551615"},
        {"LuaUInt64.ToString(LuaUInt64.Or(LuaUInt64.FromString('5'), LuaUInt64.FromString('abc')))", "5"},
        {"LuaUInt64.New():ToString()", "LuaUInt64"},
        {"LuaUInt64.RShiftD(LuaUInt64.UIntUIntToDouble(7, 9), 32)", "7"},
        {"LuaUInt64.LongLongToLuaNumber(4294967295, 4294967295)", "-1"},
        {"LuaUInt64.RShift(-8, 65)", "-4"},
    };
    for (const auto& [expression, text] : cases) EXPECT_EQ(Get(std::string("tostring(") + expression + ")"), text) << expression;
    EXPECT_EQ(ErrorOf("LuaUInt64.ToString({1})"), "test:1: invalid arguments to method: LuaUInt64.ToString: expected (bytes?)");
    // Scripts carry these values as strings of exactly 8 bytes; 'short' has 5.
    EXPECT_EQ(ErrorOf("LuaUInt64.And('short', 'short')"), "test:1: a 64-bit value has 8 bytes, not 5");
}

TEST_F(EngineTest, ScriptsFillSoundsPieceByPiece) {
    // 5000 samples at 1000 a second last 5 seconds. next lives outside of the callback, so the
    // ramp goes on from one piece to the following. Sample n is n / 5000: reading from 3000 gives
    // 2000 samples, the first of them 0.6. The error comes after the last sample is written, so no
    // data is lost.
    Run(R"(
        local next = 0
        clip = Engine.AudioClip.Create("ramp", 5000, 1, 1000, false, function(samples)
            for i = 0, samples.Length - 1 do samples[i], next = next / 5000, next + 1 end
            if next == 5000 then error("an error here is only logged") end
        end)
        good, data = clip:GetData({}, 3000))");
    EXPECT_EQ(Get("clip.length .. ' ' .. #data:ToTable() .. (' %.3f'):format(data[0])"), "5 2000 0.600");
}

TEST_F(EngineTest, TheLogTakesAFormatAndItsValues) {
    // Static, so the lambda below can use it without a capture.
    static std::string line;
    Debug::messageReceived = [](const std::string& text, const std::string&, LogType) { line += text + "|"; };
    // D3 pads 7 to three digits, and F1 rounds the half in 2.25 up to 2.3, where printf would give
    // 2.2. true is written as True. A text without values is not taken as a format, so its {0}
    // stays.
    Run("Debugger.Log('{0:D3} of {1:F1}: {2} {3}', 7, 2.25, true, thing) Debugger.Log(3) Engine.Debug.Log('{0}')");
    // The hook is static and would otherwise go on collecting the lines of later tests.
    Debug::messageReceived = nullptr;
    EXPECT_EQ(line, "007 of 2.3: True thing (Engine.SceneObject)|3|{0}|");
    EXPECT_EQ(Get("I18N.GetString('{0} geese', 3) .. I18N.GetString('{0}')"), "3 geese{0}");
}

TEST_F(EngineTest, ListsSurviveWildComparisons) {
    Run(R"(
        list = Sys.Collections.Generic.List_string.New()
        for word in ("d b e a c b"):gmatch("%a") do list:Add(word) end
        function text() local t = {} for word in Each(list) do t[#t + 1] = word end return table.concat(t) end
        list:Sort(function(a, b) return a < b and -1 or a > b and 1 or 0 end))");
    // Joined from the sorted letters, the Count of 6, "b" at index 1, 2 as the last place of "b",
    // and "d" as the first letter after "c".
    EXPECT_EQ(Get("text() .. list.Count .. list.this[1] .. list:LastIndexOf('b') .. list:Find(function(s) return s > 'c' end)"),
              "abbcde6b2d");
    // Comparisons that contradict themselves may leave any order, but no letter may be lost and
    // the sort must end.
    Run("list:Sort(function() return 1 end) list:Sort(function() return -1 end)");
    EXPECT_EQ(Get<int>("#text()"), 6);
    // Sorts 4 letters from index 1 backwards. sub counts from 1, so its 2 to 5 are the list's
    // indices 1 to 4.
    Run("list:Sort(1, 4, function(a, b) return a < b and 1 or -1 end)");
    EXPECT_EQ(Get("text():sub(2, 5)"), "dcbb");
    EXPECT_EQ(ErrorOf("list:Sort(3, 4, nil)"), "test:1: index 4 is outside of the list");
    // Without a comparison the natural order comes back. The failing sort after it must pass on
    // the error and leave the list as it was.
    Run("list:Sort(nil)");
    EXPECT_NE(ErrorOf("list:Sort(function(a, b) if b == 'd' then error('no') end return 1 end)").find("no"), std::string::npos);
    EXPECT_EQ(Get("text()"), "abbcde");
    EXPECT_EQ(ErrorOf("return list[6]"), "test:1: index 6, but Count is 6 and the first index 0");
    // The search runs backwards from the given index over the given count: from 4, three places
    // reach the "b" at index 2, two places stop at 3 and give -1.
    EXPECT_EQ(Get("list:LastIndexOf('b', 1) .. list:LastIndexOf('b', 4, 3) .. list:LastIndexOf('b', 4, 2)"), "12-1");
    EXPECT_TRUE(Get<bool>("list:Find(function(s) return s > 'e' end) == nil"));
    // The function empties the list on its first call, yet Find still gets to "d", so it has to go
    // over the elements as they were at the start.
    EXPECT_EQ(Get("list:Find(function(s) list:Clear() return s > 'c' end) .. list.Count"), "d0");
}

TEST_F(EngineTest, WrongIndicesAndCountsTellWhatThereIs) {
    Run("line, trail = thing:AddComponent(typeof(Engine.LineRenderer)), thing:AddComponent(typeof(Engine.TrailRenderer)) "
        "grid = GridFindWay.New(3, 3)");
    // The order matters: the first row needs a line still without positions, and the second sets
    // the count to 2 before it goes one past the end.
    const std::pair<const char*, const char*> cases[] = {
        {"line:SetPosition(0, Vector3.up)", "index 0, but positionCount is 0"},
        {"line.positionCount = 2 line:SetPosition(2, Vector3.up)", "index 2, but positionCount is 2 and the first index 0"},
        {"line.positionCount = 1e9", "positionCount is 0 to 100000, not 1000000000"},
        {"trail:SetPosition(-1, Vector3.up)", "index -1, but positionCount is 0"},
        {"local x = NavMeshFindWay.GetPathPoint(1, nil, nil)", "index 1, but GetPathLenth() is 0"},
        {"local x = grid:GetPathPoint(1, nil, nil)", "index 1, but GetPathLenth() is 0"},
        {"Engine.AudioClip.Create('long', 1e9, 2, 44100, false)", "samples * channels is 0 to 100000000, not 2000000000"},
    };
    for (const auto& [statement, text] : cases) EXPECT_EQ(ErrorOf(statement), std::string("test:1: ") + text) << statement;
}

TEST_F(EngineTest, RoutinesOfScriptsRunAmongNativeOnes) {
    static std::string log;
    // The log is static, for the function given to the script and the routine below, so it is
    // emptied in case the test runs again.
    log.clear();
    state->SetGlobal(
        "note", +[](std::string_view text) { log += text; });
    Ref<SceneObject> object = SceneObject::Make("root");
    auto* root = object->AddComponent<ScriptBehaviour>();
    Client::ScriptRoutines routines(*root);
    state->SetRoutineHost(routines);
    // Without captures the routine needs nothing of the lambda object after it is started.
    const auto native = []() -> Routine {
        log += "n1 ";
        co_await NextFrame();
        log += "n2 ";
    };
    // The frame has to move on first, as a routine waits for a frame later than the one it stopped
    // in.
    const auto step = [] {
        Time::NextFrame();
        Routines::Step();
    };
    Run("held = StartRoutine(function(word) note(word) Wait() note('a2 ') Wait(function() return ready end) note('a3 ') Wait() "
        "note('never') end, 'a1 ')");
    root->StartRoutine(native());
    // A routine runs up to its first wait within StartRoutine, so a1, n1 and b1 come before the
    // first bar. Wait() and Wait(nil) last one step; the new AsyncOperation never completes, which
    // holds this routine for good.
    Run("StartRoutine(function() note('b1 ') Wait(nil) note('b2 ') Wait(Engine.AsyncOperation.New()) note('never') end) note('| ')");
    step();
    step();
    // The second step wrote nothing, as ready was still nil.
    Run("ready = {} note('| ')"); // anything but nil and false
    step();
    Run("StopRoutine(held)");
    step();
    EXPECT_EQ(log, "a1 n1 b1 | a2 n2 b2 | a3 ");
    // Stopped before its first step, through a handle around the routine, it must not write
    // either.
    Run("WriteHandle.New(StartRoutine(function() Wait() note('never') end)):Stop()");
    step();
    EXPECT_EQ(log, "a1 n1 b1 | a2 n2 b2 | a3 ");
    DestroyNow(object.Get());
}

TEST_F(EngineTest, ScriptsWriteOnlyInTheDataFolder) {
    const TemporaryFolder folder;
    // The data folder lies inside the package folder, so the paths below can leave the one and
    // still end in a folder that exists.
    Application::Start({.package = folder.path, .data = folder.path / "data"});
    Run("data, out = Engine.Application.persistentDataPath, Sys.IO.File.Create");
    Run("Sys.IO.Directory.CreateDirectory(data .. '/a/b') out(data .. '/a/b/file.txt')");
    EXPECT_TRUE(Get<bool>("Sys.IO.File.Exists(data .. '/a/b/file.txt') and Sys.IO.Directory.GetFiles(data .. '/a/b').Length == 1"));
    for (const char* read : {"File.ReadAllText", "File.ReadAllBytes", "Directory.GetFiles"})
        EXPECT_NE(ErrorOf("Sys.IO." + std::string(read) + "(data .. '/none')").find("No such file or directory"), std::string::npos)
            << read;
    // A link inside the data folder that leads out of it: a path must be judged by where it ends,
    // not by how it is written.
    std::filesystem::create_directory_symlink(folder.path, folder.path / "data/link");
    // The data folder itself is refused too, since only what lies below it may be written;
    // "/a/../.." ends above it.
    for (const char* path : {"data .. '/../out.txt'", "data .. '/link/out.txt'", "'/tmp/out.txt'", "data", "data .. '/a/../..'"}) {
        EXPECT_NE(ErrorOf(std::string("out(") + path + ")").find("scripts may only write below"), std::string::npos) << path;
        EXPECT_NE(ErrorOf(std::string("Sys.IO.Directory.Delete(") + path + ", true)").find("scripts may only write below"),
                  std::string::npos)
            << path;
    }
    Run("out(data .. '/a/new')");
    // The client's own files are protected however they are spelled: through "..", in other case,
    // or as a folder above the path. For Move it is the target that counts here.
    for (const char* path : {"/settings.json", "/a/../preferences.json", "/Settings.json/x"})
        for (const char* write : {"Sys.IO.File.Create(", "Sys.IO.File.Delete(", "Sys.IO.File.Move(data .. '/a/new', "})
            EXPECT_NE(ErrorOf(std::string(write) + "data .. '" + path + "')").find("only the client itself may write"), std::string::npos)
                << write << path;
    // Move does not overwrite; the target has to be free.
    EXPECT_NE(ErrorOf("Sys.IO.File.Move(data .. '/a/new', data .. '/a/b/file.txt')").find("there is already"), std::string::npos);
    // Names too long for the file system give false and not an error.
    EXPECT_TRUE(Get<bool>("not Sys.IO.File.Exists(string.rep('long', 100)) and not Sys.IO.Directory.Exists(string.rep('long/', 5000))"));
    Run("Sys.IO.File.Move(data .. '/a/new', data .. '/a/moved') assert(Sys.IO.File.Exists(data .. '/a/moved'))");
    Run("Sys.IO.Directory.Delete(data .. '/a', true)");
    EXPECT_FALSE(std::filesystem::exists(folder.path / "data/a"));
}

TEST_F(EngineTest, DelegateTypesWithOneSignatureStayApart) {
    // Wrapping one function twice in the same type gives equal delegates. A delegate of another
    // type is refused by Exists, although it wraps the same function.
    EXPECT_TRUE(Get<bool>("Sys.Predicate_string(print) == Sys.Predicate_string(print) and Engine.Events.EngineAction_Scene ~= nil"));
    Run("list = Sys.Collections.Generic.List_string.New()");
    EXPECT_EQ(ErrorOf("list:Exists(Sys.Comparison_string(print))"),
              "test:1: bad argument #1 to 'Exists' (Sys.Predicate_string expected, got Script.DelegateObject)");
}

TEST_F(EngineTest, ScriptsMarkSectionsForTheProfiler) {
    // The two functions are missing until ScriptReRegister adds them, while the class itself is
    // there from the start.
    EXPECT_EQ(Get<bool>("ScriptProfile.AddProfileBeginSample == nil and ScriptProfile.New() ~= nil"), true);
    Client::ScriptReRegister::Register(*state);
    SrpEngine::Analyze::Profilings::maxProfillingLevel = SrpEngine::Analyze::ProfilingLevel::Level1;
    Profiler::SetEnabled(true);
    // "list" opens inside "shop" and gets depth 1, one dash. The third end has nothing left to
    // close and must not disturb the count, so "bank" is at depth 0 again.
    Run("local p = ScriptProfile  p.AddProfileBeginSample 'shop'  p.AddProfileBeginSample 'list'  p.AddProfileEndSample()"
        "p.AddProfileEndSample()  p.AddProfileEndSample()  p.AddProfileBeginSample 'bank'  p.AddProfileEndSample()");
    // Closes the frame, without which LastFrame would not have these sections yet.
    Profiler::EndFrame();
    std::string sections;
    for (const Sample& sample : Profiler::LastFrame()) sections += std::string(sample.depth, '-') + std::string(sample.name) + " ";
    EXPECT_EQ(sections, Profiler::GetSupported() ? "shop -list bank " : "");
    // The switch and the level are static, so both are put back for the tests that follow.
    Profiler::SetEnabled(false);
    SrpEngine::Analyze::Profilings::maxProfillingLevel = {};
    EXPECT_EQ(ErrorOf("ScriptProfile.AddProfileBeginSample('a', 1)"),
              "test:1: no overload for method takes '2' arguments: expected (string)");
}

} // namespace
