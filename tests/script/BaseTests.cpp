/*
 * Runs Lua chunks in a started state and compares what they leave behind with expected text.
 * Scripts keep their results in globals, because a later Get evaluates a separate expression and
 * cannot see the locals of an earlier chunk. The subjects are classes, lists, events and vector
 * types as scripts use them; for lists and events the stress lies on changes made while a walk or
 * a Fire is under way. Where listeners fail, the script replaces the global print_error, so that
 * the failures can be compared or counted.
 */
#include "engine/object/Type.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/platform/Debug.h"
#include "script/ScriptTest.h"

namespace {

// Start runs before the test body, which uses names such as Class, List, Event and UpdateBeat
// without a require.
struct BaseTest : ScriptTest {
    BaseTest() { state->Start(); }
};

TEST_F(BaseTest, ClassesInheritAndInitialise) {
    // Shop:Init calls Panel.Init with a dot and hands over self itself. With a colon, the class
    // Panel would become self and the title would be stored there instead of on shop.
    Run(R"(
        Panel = Class("Panel")
        function Panel:Init(name) self.title = name end
        function Panel:Title() return self.title end
        Shop = Class("Shop", Panel)
        function Shop:Init(name) Panel.Init(self, name .. "!") end
        shop = Shop.New("Smith"))");
    EXPECT_EQ(Get("shop:Title()"), "Smith!");
    EXPECT_TRUE(Get<bool>("shop:Is(Shop) and shop:Is(Panel) and not Panel.New('x'):Is(Shop)"));
}

TEST_F(BaseTest, AColonBeforeNewDoesTheSameAndIsToldOnceForEachLine) {
    // Static because the handler below captures nothing and still has to reach it.
    static std::string told;
    // Kept in a variable so that the same delegate can be taken off again; left on, it would go on
    // receiving the messages of later tests.
    const Engine::Delegate<void(const std::string&, const std::string&, Engine::LogType)> note =
        [](const std::string& text, const std::string&, Engine::LogType) { told += text + "\n"; };
    Engine::Debug::messageReceived += note;
    state->Run(R"(Shop = Class "Shop"
        function Shop:Init(name, owner) self.sign = name .. (owner or "") end
        for i = 1, 3 do shop = Shop:New("Smith") end
        other = Shop:New("Smith", "s"))",
               "colon");
    Engine::Debug::messageReceived -= note;
    EXPECT_EQ(Get("shop.sign .. ' ' .. other.sign"), "Smith Smiths");
    EXPECT_EQ(told, "colon:3: write '.' before New, not ':'\ncolon:4: write '.' before New, not ':'\n");
}

TEST_F(BaseTest, ListsMayChangeWhileWalked) {
    // At value 2 the walk loses its own node and the next one, while 6 is added, so it goes on
    // with 4 and 5. At 5 the list is emptied and gets 7, which the walk still reaches; 6 is gone
    // unseen, and one entry remains.
    Run(R"(
        list, seen = List.New(), {}
        local nodes = {}
        for i = 1, 5 do nodes[i] = list:Add(i) end
        for value in list:Each() do
            seen[#seen + 1] = value
            if value == 2 then list:Remove(nodes[2]) list:Remove(nodes[3]) list:Add(6) end
            if value == 5 then list:Clear() list:Add(7) end
        end)");
    EXPECT_EQ(Get("table.concat(seen, ' ') .. ' ' .. list.count"), "1 2 4 5 7 1");
}

TEST_F(BaseTest, EventsKeepTheirOrderThroughChangesAndErrors) {
    // The first listener takes out note for b and adds it again at the end. The old entry is gone
    // before its turn and the new one waits for the next Fire, where the same happens again, so b
    // never shows up in the log.
    Run(R"(
        log = {}
        function print_error(text) log[#log + 1] = text:match("^[^\n]*") end
        local function note(self, text) log[#log + 1] = (self.name or "") .. text end
        local a, b = {name = "a"}, {name = "b"}
        function fill(list)
            list:Add(function()
                list:Remove(note, b)
                list:Add(note, b)
            end)
            list:Add(note, a)
            list:Add(function() error("bad") end)
            list:Add(note, b)
            list:Add(note, a)
        end
        event = Event.New("test")
        fill(event)
        fill(UpdateBeat))");
    // After Clear, Fire(3) must log nothing, and the 0 at the end of the expected text is
    // event.count.
    Run("event:Fire(1) event:Fire(2) event:Clear() event:Fire(3)");
    EXPECT_EQ(Get("table.concat(log, ' ') .. event.count"), "a1 test:12: bad a1 a2 test:12: bad a20") << "whoever fails stays";
    // The clock is replaced, so the fires happen at 0, 0.4, 0.8, 1.2 and 1.6 seconds. The error is
    // told at 0 and held back twice; at 1.2 a second has passed, and "3 times" counts the fires 2,
    // 3 and 4.
    Run(R"(log = {}
        local now = 0
        require "socket.core".gettime = function() return now end
        for i = 1, 5 do
            UpdateBeat:Fire(i)
            now = now + 0.4
        end)");
    EXPECT_EQ(Get("table.concat(log, ' ')"), "a1 test:12: bad a1 a2 a2 a3 a3 a4 3 times: test:12: bad a4 a5 a5")
        << "a beat tells it once a second";
    // The three error values are a table, false and a table whose __tostring fails itself. Each is
    // logged once, then the last listener logs 1; the second round adds only its 2. That makes
    // five entries, with 1 and 2 at places four and five.
    Run(R"(log = {}
        UpdateBeat:Clear()
        for _, odd in ipairs {{}, false, setmetatable({}, {__tostring = function() error("odd") end})} do
            UpdateBeat:Add(function() error(odd) end)
        end
        UpdateBeat:Add(function(i) log[#log + 1] = i end)
        for i = 1, 2 do UpdateBeat:Fire(i) end)");
    EXPECT_EQ(Get("#log .. log[4] .. log[5]"), "512") << "errors that are no texts stop nobody";
}

TEST_F(BaseTest, EventsTakeOutTheOldestEqualListener) {
    // Compares the event with a plain array that takes out the first equal entry. The seed is
    // fixed so that a failure can be repeated, and the assert reports the step. The object false
    // stands for no object, which is why the text is built with "object or nil": the listener then
    // sees nil.
    Run(R"(
        local functions, objects, event, plain, called = {}, {false, {}, {}}, Event.New("test"), {}, {}
        for i = 1, 3 do functions[i] = function(object) called[#called + 1] = i .. tostring(object) end end
        math.randomseed(1)
        for step = 1, 2000 do
            local i, object = math.random(3), objects[math.random(3)]
            local text = i .. tostring(object or nil)
            if math.random() < 0.5 then
                event:Add(functions[i], object)
                plain[#plain + 1] = text
            else
                event:Remove(functions[i], object)
                for at, one in ipairs(plain) do
                    if one == text then table.remove(plain, at) break end
                end
            end
            if step % 5 == 0 then
                called = {}
                event:Fire()
                assert(table.concat(called, " ") == table.concat(plain, " "), step)
            end
        end)");
}

TEST_F(BaseTest, EventsOutliveRoutinesThatStopWithinThem) {
    // In the first half, wait yields before note has its turn, so a thousand fires stay suspended
    // and add nothing to heard. Without wait, the endless listeners fire the event from within
    // itself until the nesting fails. In the second half, a single Fire is suspended while "c" is
    // removed and a thousand listeners come and go; when resumed, it must still find "b" and "d"
    // and skip "c".
    Run(R"(
        heard, told = {}, 0
        function print_error() told = told + 1 end
        local function note(text) heard[#heard + 1] = text end
        local function wait() coroutine.yield() end
        local function endless() event:Fire() end
        local function fire()
            local routine = coroutine.create(function() event:Fire() end)
            coroutine.resume(routine)
            return routine
        end
        event = Event.New("test")
        for _, f in ipairs {wait, note, endless, endless} do event:Add(f, f == note and "a") end
        for i = 1, 1000 do fire() end -- and nobody goes on with them
        event:Remove(wait)
        event:Fire()
        note("/")

        event:Clear()
        event:Add(wait)
        for _, text in ipairs {"b", "c", "d"} do event:Add(note, text) end
        local routine = fire()
        event:Remove(note, "c")
        for i = 1, 1000 do
            event:Add(note, i)
            event:Remove(note, i)
        end
        assert(event.count < 10, "the gaps are closed, though somebody waits")
        coroutine.resume(routine))");
    // The first 200 entries are the "a" of the nested fires; "/", "b" and "d" make 203. The last 1
    // says that the runaway nesting was told as one error.
    EXPECT_EQ(Get("#heard .. ' ' .. table.concat(heard, ' ', 201) .. ' ' .. told"), "203 / b d 1");
}

TEST_F(BaseTest, VectorsCalculateLikeNativeOnes) {
    // Expected texts follow tostring, with two decimals for vectors. In the first case the left
    // out z counts as 0: (1, 2, 0) + (2, 2, 2) - (0, 2, 0) gives (3, 2, 2). Lerp limits its 7 to
    // 1.
    const std::pair<const char*, const char*> cases[] = {
        {"Vector3.New(1, 2) + Vector3.one * 2 - 2 * Vector3.up", "(3.00, 2.00, 2.00)"},
        {"(Vector3.New(0, 3, 4) / 5).magnitude", "1"},
        {"Vector2.New(3, 4).normalized", "(0.60, 0.80)"},
        {"Vector3.Cross(Vector3.right, Vector3.up)", "(0.00, 0.00, 1.00)"},
        {"Vector3.Angle(Vector3.right, Vector3.up)", "90"},
        {"Vector3.Lerp(Vector3.zero, Vector3.one, 7)", "(1.00, 1.00, 1.00)"},
        {"Vector3.MoveTowards(Vector3.zero, Vector3.forward * 9, 2)", "(0.00, 0.00, 2.00)"},
        {"Vector4.New(1, 1, 1, 1) == Vector4.one and Vector4.one ~= Vector4.zero", "true"},
        {"Quaternion.Euler(0, 90, 0) * Vector3.forward", "(1.00, 0.00, 0.00)"},
        {"Quaternion.Euler(10, 20, 30) * Quaternion.Inverse(Quaternion.Euler(Vector3.New(10, 20, 30))) == Quaternion.identity", "true"},
        {"Quaternion.Euler(10, 20, 30).eulerAngles", "(10.00, 20.00, 30.00)"},
        {"Color.Lerp(Color.black, Color.white, 0.5)", "(0.50, 0.50, 0.50, 1.00)"},
        {"Color.New(1, 0, 0)", "(1.00, 0.00, 0.00, 1.00)"},
        {"Ray.New(Vector3.one, Vector3.up):GetPoint(2)", "(1.00, 3.00, 1.00)"},
        {"Bounds.New(Vector3.zero, Vector3.one * 2):Contains(Vector3.one)", "true"},
        {"LayerMask.GetMask('Ground', 'Water', 'No such layer')", "528"},
    };
    // Must be set before the cases run: layers 4 and 9 give the bits 16 and 512, together 528, and
    // the unknown name adds nothing.
    Engine::LayerMask::names[4] = "Water", Engine::LayerMask::names[9] = "Ground";
    for (const auto& [expression, text] : cases) EXPECT_EQ(Get(std::string("tostring(") + expression + ")"), text) << expression;
    // Changing v must not change Vector3.zero for later readers, nor the box that has already
    // taken v in.
    Run("local v = Vector3.zero v.x = 5 box = Bounds.New() box:Encapsulate(v) v:Set(0, 3, 4) v:Normalize() unit = v");
    EXPECT_EQ(Get("tostring(box.size) .. tostring(Vector3.zero) .. tostring(unit)"),
              "(5.00, 0.00, 0.00)(0.00, 0.00, 0.00)(0.00, 0.60, 0.80)");
}

} // namespace
