/*
 * Tests the script state as a whole: loading, errors that cross between native code and Lua,
 * object lifetime, routines, restarts and the packages scripts use. Most tests run a script text,
 * then compare a value or an error text on the C++ side. Guard counts its living instances, and
 * the StateTest fixture checks after each of its tests that closing the state leaves none. Host
 * stands in for the engine's routine scheduler, so a test decides when waiting routines go on.
 */
#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "engine/platform/Debug.h"
#include "script/Any.h"
#include "script/Routines.h"
#include "script/ScriptTest.h"

using namespace Engine;
using Script::ScriptError;

namespace {

// A native object whose only state is the shared count of living instances. Tests read the count
// to see whether scripts, callbacks or unfinished calls still hold one.
struct Guard : Sys::Object {
    ENGINE_TYPE(Guard, Sys::Object)
public:
    static inline int alive = 0;
    Guard() { ++alive; }
    ~Guard() override { --alive; }
    // The local guard shows whether the exception unwinds this frame properly: if its destructor
    // were skipped on the way through Lua, alive would stay above 0. Call does the same for errors
    // that come out of a script callback.
    void Fail() {
        const Ref<Guard> local = New<Guard>();
        throw std::runtime_error("native failure");
    }
    void Call(const Delegate<void()>& callback) {
        const Ref<Guard> local = New<Guard>();
        callback();
    }
    std::string Say(const Script::Any& value) { return value.ToString(); }
};
ENGINE_DESCRIBE(Guard) {}

void Bind(Script::ClassTable<Guard>& type) {
    type.Function("Fail", &Guard::Fail).Function("Call", &Guard::Call).Function("Say", &Guard::Say).Constructor<>();
}
EXPOSE(ClassTable, Guard)

struct StateTest : ScriptTest {
    StateTest() { Script::Modules::EnterClass("", "Guard", "Guard"); }
    // Closes the state before the count is checked, because objects held by scripts may live until
    // then. The base destructor resets the pointer again, which does nothing on an empty one.
    ~StateTest() override {
        state.reset();
        EXPECT_EQ(Guard::alive, 0);
    }
};

// Gives "no error" when nothing is thrown, so a call that wrongly succeeds shows up as a plain
// difference of texts.
std::string TextOf(auto&& call) {
    try {
        call();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "no error";
}

TEST_F(StateTest, ModulesLoadOnceByBothSpellings) {
    // The script raises loads each time its text runs, so loads == 1 shows that the spellings with
    // a dot and with a slash share one module. game/plain returns nothing; require must still give
    // a true value and must not run it again for the other spelling.
    files["game/login"] = "loads = (loads or 0) + 1 return {name = 'login'}";
    files["lib/startup.lua"] = "local login = require 'game.login' same = login == require 'game/login' and require 'game.login' == login";
    files["game/plain"] = "plain = (plain or 0) + 1";
    state->RunFile("lib/startup.lua");
    EXPECT_TRUE(Get<bool>("same and loads == 1"));
    EXPECT_TRUE(Get<bool>("require 'game.plain' and require 'game/plain' and plain == 1")) << "it returns nothing";
    EXPECT_NE(ErrorOf("require 'no.such'").find("module 'no.such' not found"), std::string::npos);
    EXPECT_EQ(TextOf([&] { state->RunFile("lib/none.lua"); }), "there is no script 'lib/none.lua'");
    files["bad.lua"] = "local x = \n\n)";
    EXPECT_NE(TextOf([&] { state->RunFile("bad.lua"); }).find("bad.lua:3: unexpected symbol"), std::string::npos);
}

TEST_F(StateTest, ManifestsRunAloneAndAsTextOnly) {
    EXPECT_EQ(state->RunAlone("return {a = {2, 3}}", "manifest").Get<Script::Table>("a").Get<int>(2), 3);
    EXPECT_NE(TextOf([&] { state->RunAlone("return {os.time()}", "manifest"); }).find("global 'os' (a nil value)"), std::string::npos);
    // string.dump gives precompiled code. RunAlone must refuse it, while the last line runs the
    // same code through loadstring, which shows that the code itself was sound and only its form
    // was refused.
    Run("code = string.dump(function() return {} end)");
    EXPECT_NE(TextOf([&] { state->RunAlone(Get("code"), "manifest"); }).find("attempt to load chunk with wrong mode"), std::string::npos);
    Run("loadstring(code)()");
}

// To Lua's collector they are a few bytes each.
TEST_F(StateTest, HeavyThingsThatScriptsHaveDroppedGoSoon) {
    // Each guard is said to weigh 4 << 20 bytes, or 4 MiB, and everything else nothing. 300 of
    // them would come to 1200 MiB, so the collector has to run during the loop to keep fewer than
    // 50 alive.
    state->SetWeightOf([](Sys::Object& object) { return Cast<Guard>(&object) ? size_t{4 << 20} : 0; });
    int most = 0;
    for (int i = 0; i < 300; ++i) {
        Run("Guard.New()");
        state->Collect();
        most = std::max(most, Guard::alive);
    }
    EXPECT_LT(most, 50);
    // Once a script has stopped the collector, Collect must not start it again behind its back, so
    // all 100 new guards stay.
    Run("collectgarbage 'stop'");
    for (int i = 0; i < 100; ++i) {
        Run("Guard.New()");
        state->Collect();
    }
    EXPECT_GE(Guard::alive, 100) << "not while scripts hold the collector";
}

TEST_F(StateTest, HandlesTellWhatIsMissingOrWrong) {
    // Find gives a handle even for a name that does not exist. It tests false and keeps the name,
    // so the failure appears at the call, with the name in its text.
    const Script::Function missing = state->Find("GameUpdate");
    EXPECT_FALSE(missing);
    EXPECT_EQ(TextOf([&] { missing.Call(); }), "script function GameUpdate is missing");
    Run("game = {level = function() return {} end}");
    EXPECT_EQ(TextOf([&] { state->Find("game.level").Call<int>(); }), "game.level: number expected, got table");
    // Start has not been called here, so UpdateBeat is missing. Only the first 32 characters are
    // compared, which is the message with its line break; what follows is left open.
    EXPECT_EQ(TextOf([&] { state->Update(1, 1); }).substr(0, 32), "Lua table UpdateBeat not exists\n");
    // The error value is a table whose __tostring raises an error of its own, so no text can be
    // made from it and the handler itself fails.
    Run("function fail() error(setmetatable({}, {__tostring = function() error 'no text' end})) end");
    EXPECT_EQ(TextOf([&] { state->Find("fail").Call(); }), "fail: error in error handling") << "there is no traceback";
}

TEST_F(StateTest, ANativeFailureInACoroutineInACallbackLeavesAllInOrder) {
    files["inner.lua"] = "return function(guard) local co = coroutine.wrap(function() guard:Fail() end) co() end";
    // The exception passes through several layers: outer calls guard:Call, which calls a script
    // callback, which runs a coroutine, which calls guard:Fail. The text must keep both ends of
    // that path, inner.lua:1 and outer.lua:4.
    files["outer.lua"] =
        "local inner = require 'inner'\nfunction outer()\nlocal guard = Guard.New()\nguard:Call(function() inner(guard) end)\nend";
    state->RunFile("outer.lua");
    const auto outer = state->Find("outer");
    for (int i = 0; i < 3; ++i) {
        const std::string text = TextOf([&] { outer.Call(); });
        EXPECT_NE(text.find("inner.lua:1: native failure"), std::string::npos) << text;
        EXPECT_NE(text.find("outer.lua:4: in function"), std::string::npos) << text;
        for (int frame = 0; frame < 2; ++frame) { // first the callback goes, then what it held
            state->CollectGarbage();
            state->Collect();
        }
        EXPECT_EQ(Guard::alive, 0);
        // Outside a coroutine running gives nil, so "nil" shows that the state is back on its main
        // thread, and "userdata" that it can still make objects. Three rounds show that nothing
        // piles up.
        EXPECT_EQ(Get("tostring(coroutine.running()) .. type(Guard.New())"), "niluserdata");
    }
}

// Plays the native side of routines: resumes them in order, once a step.
struct Host : Script::RoutineHost {
    struct Running : Sys::Object {
        ENGINE_TYPE(Running, Sys::Object)
    public:
        std::optional<Script::ScriptRoutine> routine;
        Script::Waiting waiting;
    };
    std::vector<Ref<Running>> all;

    // The routine is stored in all before its first Resume, because that may start further
    // routines at once. Running up to the first wait inside Start is what lets a script see
    // effects right after StartRoutine.
    Ref<Sys::Object> Start(Script::ScriptRoutine routine) override {
        auto started = New<Running>();
        started->routine = std::move(routine);
        all.push_back(started);
        started->waiting = started->routine->Resume();
        return started;
    }
    // Only the routine is destroyed. The Running stays in all, and Step passes over it because the
    // optional is empty.
    void Stop(Sys::Object& routine) override { static_cast<Running&>(routine).routine.reset(); }
    // Skips routines that were stopped or have ended, and those whose test is not true yet.
    // Seconds are not counted here, so Wait(0.5) lasts a single step.
    void Step() {
        for (const auto& one : all)
            if (one->routine && one->waiting.what != Script::Waiting::For::End && (!one->waiting.test || one->waiting.test.Call<bool>()))
                one->waiting = one->routine->Resume();
    }
};
ENGINE_DESCRIBE(Host::Running) {}

// The search goes on one character after each match, so overlapping matches count too: "aa" is
// found twice in "aaa".
int Count(std::string_view text, std::string_view part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}

TEST_F(StateTest, EndlessCallsThroughNativeCodeEndInTimeWithOneTraceback) {
    Host host;
    state->SetRoutineHost(host);
    state->Start();
    // Each function comes back to itself by another way through native code: a delegate, a
    // routine, gsub, two kinds of coroutine call, __tostring and a pair of events that fire each
    // other. Errors of listeners go to print_error instead of the caller, so fire raises the
    // stored text again, at level 0 to add no position.
    Run(R"(
        guard = Guard.New()
        function call() guard:Call(call) end
        function start() StartRoutine(start) end
        function replace() return (("text"):gsub("text", replace)) end
        function wrap() return coroutine.wrap(wrap)() end
        function resume() return assert(coroutine.resume(coroutine.create(resume))) end
        function print() return tostring(setmetatable({}, {__tostring = function(self) guard:Say(self) end})) end
        first, second = Event.New("first"), Event.New("second")
        first:Add(function() second:Fire() end)
        second:Add(function() first:Fire() end)
        function print_error(text) told = text end
        function fire() first:Fire() error(told, 0) end)");
    for (const char* name : {"call", "start", "replace", "wrap", "resume", "print", "fire"}) {
        const std::string text = TextOf([&] { state->Find(name).Call(); });
        EXPECT_NE(text.find("stack overflow"), std::string::npos) << name << ": " << text;
        // Every nested native call could add a traceback as the error passes through it. One
        // traceback and fewer than 100 lines show that the text does not grow with the depth.
        EXPECT_EQ(Count(text, "stack traceback:"), 1) << name;
        EXPECT_LT(Count(text, "\n"), 100) << name;
        // Lets go of the routines that the start case left behind before the next function runs.
        host.all.clear();
    }
}

// Events go on after an error, so these would double with each call.
TEST_F(StateTest, ListenersThatCallThemselvesAreToldOnceWithTheirPlace) {
    // Both are static because the lambdas below are used as plain functions without captures.
    static Delegate<void()> event;
    static std::string told;
    // Keeps only what stands before " stack overflow", which is the place, such as "test:2:", and
    // adds a space between reports.
    const Delegate<void(const std::string&, const std::string&, LogType)> note = [](const std::string& text, const std::string&, LogType) {
        told += text.substr(0, text.find(" stack overflow")) + " ";
    };
    state->Start();
    state->SetGlobal(
        "fire", +[] { Raise(event); });
    state->SetGlobal(
        "listen", +[](const Delegate<void()>& listener) { event += listener; });
    Run("print_error, own = function(text) told = (told or 0) + 1 end, Event.New('own')\n"
        "listen(function() fire() end) own:Add(function() own:Fire() end)\n"
        "listen(function() fire() end) own:Add(function() own:Fire() end)\n"
        "listen(function() last = fires end)");
    Debug::messageReceived += note;
    for (int round = 1; round <= 2; ++round) {
        told.clear();
        Run("fires = " + std::to_string(round) + " fire() own:Fire()");
        // The native event reports each faulty listener once, by its line. The script counter told
        // is not cleared between rounds and must equal the round number, so own reports once per
        // round.
        EXPECT_EQ(told, "test:2: test:3: ");
        EXPECT_TRUE(Get<bool>("last == fires and told == fires"));
    }
    Debug::messageReceived -= note;
    // The event is static and would otherwise keep listeners that belong to this test's state.
    event = {};
}

TEST_F(StateTest, ARestartLeavesNothingOfTheOldState) {
    Delegate<void()> old;
    static int messages = 0;
    const Delegate<void(const std::string&, const std::string&, LogType)> count = [](const std::string&, const std::string&, LogType) {
        ++messages;
    };
    for (int round = 0; round < 3; ++round) {
        // From the second round on, old belongs to a state that has been closed. Calling it
        // directly throws, while Raise must pass over it without writing to the log.
        if (old) {
            EXPECT_EQ(TextOf([&] { old(); }), "script state is closed");
            Debug::messageReceived += count;
            Raise(old); // events may outlive their listeners
            Debug::messageReceived -= count;
            EXPECT_EQ(messages, 0);
        }
        Run("keeps, count = Guard.New(), 0 function listener() count = count + 1 end");
        const auto listener = state->Find("listener");
        old = Delegate<void()>(Script::MakeDelegate(Script::delegateType<Delegate<void()>>, listener, {}));
        old();
        EXPECT_EQ(Get<int>("count"), 1);
        // Close is called from inside a running script, so the state cannot go at once. It stays
        // the main one, and a second state is refused, until the pointer is reset.
        state->SetGlobal(
            "close", +[] { Script::State::Main()->Close(); });
        Run("close()");
        EXPECT_EQ(Script::State::Main(), state.get()) << "a running script keeps it open";
        EXPECT_THROW(Script::State another(*this), std::logic_error);
        state.reset();
        EXPECT_EQ(Script::State::Main(), nullptr);
        EXPECT_EQ(Guard::alive, 0);
        EXPECT_EQ(TextOf([&] { listener.Call(); }), "script state is closed");
        // The old state must already be gone here: make_unique builds the new one before the
        // assignment would free the old, and two cannot exist together.
        state = std::make_unique<Script::State>(*this);
        Script::Modules::EnterClass("", "Guard", "Guard");
    }
}

TEST_F(StateTest, FinalizersOfScriptsReachNothingWhileItCloses) {
    // newproxy(true) makes a userdata whose metatable can hold __gc. The finalizer keeps Guard.New
    // in a local, so it can still call it when the globals are going away, and it runs only as the
    // state closes because keep holds the proxy.
    Run("local New, proxy = Guard.New, newproxy(true) getmetatable(proxy).__gc = function() New() end keep = proxy");
    state.reset();
    EXPECT_EQ(Guard::alive, 0);
}

TEST_F(StateTest, HandlesSurviveManyObjectsBetweenCollections) {
    // seen has weak keys and is looked up by identity. If one of the 20000 short-lived guards came
    // back as the same userdata as kept, its lookup would hit and raise the error.
    Run("kept = Guard.New() seen = setmetatable({[kept] = true}, {__mode = 'k'})");
    for (int i = 0; i < 4; ++i) {
        Run("for i = 1, 5000 do local one = Guard.New() if seen[one] then error 'the same' end end");
        state->CollectGarbage();
        state->CollectSome();
    }
    const auto kept = Get<Ref<Guard>>("kept");
    // The object makes a round trip through C++ and must return as the very userdata that is the
    // key in seen, not as a new wrapper.
    state->SetGlobal("again", kept);
    EXPECT_TRUE(Get<bool>("again == kept and seen[again]"));
    for (int i = 0; i < 100; ++i) state->CollectSome();
    EXPECT_EQ(Guard::alive, 1);
}

TEST_F(StateTest, HooksSeeEachCall) {
    int calls = 0;
    // Returns are reported to the hook as well, so they are left out of the count: 1000 calls
    // count 1000, not 2000. An empty hook later switches the reports off, and the count stays.
    state->SetCallHook([&](const Script::CallEvent& event) { calls += !event.isReturn && event.name == "busy"; });
    Run("function busy() end for i = 1, 1000 do busy() end");
    EXPECT_EQ(calls, 1000);
    state->SetCallHook({});
    Run("busy()");
    EXPECT_EQ(calls, 1000);
}

TEST_F(StateTest, PrintedValuesShowTheirTables) {
    static std::string line;
    state->SetGlobal(
        "c_print", +[](const std::vector<Script::Printed>& values) {
            line.clear();
            for (const auto& value : values) line += value.text + "|";
        });
    // Four levels of tables are written out. The table under d is the fifth, so it appears as
    // {...} even though it is empty.
    Run("c_print('a', 1, nil, true, {x = 1}, {a = {b = {c = {d = {}}}}})");
    EXPECT_EQ(line, "a|1|nil|true|{x = 1}|{a = {b = {c = {d = {...}}}}}|");
    // Beyond 2^53 a double cannot hold every whole number, and 9007199254740993 is 2^53 + 1. Both
    // values are given as text and must print with all their digits.
    Run("c_print(int64('-9007199254740993'), {id = uint64('18446744073709551615')})");
    EXPECT_EQ(line, "-9007199254740993LL|{id = 18446744073709551615ULL}|");
}

TEST_F(StateTest, StructPacksAndUnpacks) {
    // unpack also returns the next position. '>I2 i3' takes 2 + 3 bytes, so it ends with 6. '!4'
    // aligns the int after one byte to offset 4, which makes 8 in all. In 'Bc0 s' the byte 3 gives
    // the length of c0, and the closing zero of s brings the size to 1 + 3 + 4, so the next
    // position is 9.
    const std::pair<const char*, const char*> cases[] = {
        {"#struct.pack('<!4 b i', 1, 2)", "8"},
        {"struct.unpack('>I2 i3', struct.pack('>I2 i3', 65535, -2))", "65535 -2 6"},
        {"struct.unpack('Bc0 s', struct.pack('Bc0 s', 3, 'abc', 'end'))", "abc end 9"},
        {"struct.unpack('<d f', struct.pack('<d f', 0.1, 0.5))", "0.1 0.5 13"},
        {"struct.unpack('<l', struct.pack('<l', int64('-5')))", "-5 9"},
        {"struct.size('<!8 b d')", "16"},
    };
    Run("function words(...) local t = {...} for i, v in ipairs(t) do t[i] = tostring(v) end return table.concat(t, ' ') end");
    for (const auto& [expression, text] : cases) EXPECT_EQ(Get(std::string("words(") + expression + ")"), text) << expression;
    EXPECT_EQ(ErrorOf("struct.unpack('i', 'ab')"), "test:1: the text is too short");
    EXPECT_EQ(ErrorOf("struct.unpack('b', 'ab', -1)"), "test:1: the position lies outside of the text");
}

// Descriptors are messages, too: a number is its key and itself, a text its key, length and itself.
constexpr const char* describeMessages = R"(
    pb = require "pb"
    function varint(n) return n < 128 and string.char(n) or string.char(n % 128 + 128) .. varint(math.floor(n / 128)) end
    function number(field, value) return varint(field * 8) .. varint(value) end
    function text(field, value) return varint(field * 8 + 2) .. varint(#value) .. value end
    function field(name, id, type, label, typeName, more)
        return text(2, text(1, name) .. number(3, id) .. number(4, label or 1) .. number(5, type) .. (typeName and text(6, typeName) or "") .. (more or ""))
    end
    function map(name, key, value) return text(3, text(1, name) .. field("key", 1, key) .. field("value", 2, value) .. text(7, number(7, 1))) end)";

TEST_F(StateTest, MessagesKeepTheirValuesAndNameTheFieldOfAnError) {
    Run(describeMessages);
    Run(R"(
        local rank = text(4, text(1, "Rank") .. text(2, text(1, "None") .. number(2, 0)) .. text(2, text(1, "High") .. number(2, 3)))
        local role = text(4, text(1, "Role") .. field("id", 1, 4) .. field("level", 2, 17) .. field("names", 3, 9, 3) .. field("scores", 4, 5, 3)
            .. field("mount", 5, 11, 1, ".game.Role") .. field("bag", 6, 11, 3, ".game.Role.BagEntry") .. field("rank", 7, 14, 1, ".game.Role.Rank")
            .. field("speed", 8, 2) .. field("choice", 9, 5, 1, nil, number(9, 0)) .. map("BagEntry", 3, 9) .. rank)
        pb.load(text(1, text(2, "game") .. role .. text(12, "proto3")))
        sent = {id = uint64("18446744073709551615"), level = -5, names = {"a", "b"}, scores = {1, -300, 70000}, mount = {level = 2}, bag = {[7] = "sword"},
                rank = "High", speed = 0.5}
        got = pb.decode("game.Role", pb.encode("game.Role", sent))
        empty = pb.decode("game.Role", ""))");
    EXPECT_EQ(Get("tostring(got.id) .. got.level .. table.concat(got.names) .. table.concat(got.scores, ',') .. got.mount.level .. "
                  "got.bag[7] .. got.rank .. got.speed"),
              "18446744073709551615ULL-5ab1,-300,700002sword30.5");
    // Decoding no bytes at all shows the defaults: numbers are 0 and lists and maps are empty, but
    // a message field is nil, and so is choice, which belongs to a oneof and has to show that it
    // was not set.
    EXPECT_TRUE(Get<bool>("empty.id == 0 and empty.level == 0 and #empty.names == 0 and empty.mount == nil and next(empty.bag) == nil and "
                          "empty.choice == nil"));
    EXPECT_EQ(Get("pb.enum('game.Role.Rank', 3) .. pb.enum('game.Role.Rank', 'High')"), "High3");
    EXPECT_EQ(ErrorOf("pb.encode('game.Role', {mount = {level = {}}})"), "test:1: game.Role.level: number expected, got table");
    // Byte 26 is 3 * 8 + 2, field 3 with a length. The bytes 200 and 97 then read as the length 72
    // + 97 * 128 = 12488, and no text follows.
    EXPECT_EQ(ErrorOf("pb.decode('game.Role', '\\26\\200a')"), "test:1: game.Role.names: the text is too short");
    // The table contains itself, so encoding would never end without a limit on depth.
    EXPECT_EQ(ErrorOf("local t = {} t.mount = t pb.encode('game.Role', t)"),
              "test:1: game.Role.mount: messages lie too deep in each other");
}

TEST_F(StateTest, MessagesOfOtherVersionsAndPeersAreRead) {
    Run(describeMessages);
    Run(R"(
        pb.load(text(1, text(4, text(1, "Team") .. map("SeenEntry", 4, 5) .. map("DebtsEntry", 18, 5)
            .. text(4, text(1, "Side") .. text(2, text(1, "Red") .. number(2, 5)) .. text(2, text(1, "Blue") .. number(2, 1)))
            .. field("seen", 1, 11, 3, ".Team.SeenEntry") .. field("debts", 2, 11, 3, ".Team.DebtsEntry") .. field("side", 3, 14, 1, ".Team.Side")
            .. field("mark", 4, 12, 1, nil, text(7, [[a\001\377\n\"z]])) .. field("rival", 5, 11, 1, ".Team") .. field("names", 6, 9, 3))))
        function read(bytes) return pb.decode("Team", bytes) end
        first, second = uint64("1152921504606846977"), uint64("1152921504606846978") -- no number tells them apart
        local seen, debts = {[7] = 70, [tostring(first)] = 1, [tostring(second)] = 2}, {["-9223372036854775808LL"] = 3, [-4] = 4}
        team = read(pb.encode("Team", {seen = seen, debts = debts})))");
    // The two large keys differ by 1 above 2^60, where a double would merge them, so they are read
    // back under their text. Key 7 is small and stays a number: 70, 1 and 2 join to "7012".
    EXPECT_EQ(Get("team.seen[7] .. team.seen[tostring(first)] .. team.seen[tostring(second)]"), "7012");
    EXPECT_EQ(Get("team.debts['-9223372036854775808LL'] .. team.debts[-4]"), "34");
    EXPECT_EQ(Get("read('').side"), "5") << "the first value";
    EXPECT_TRUE(Get<bool>("read('').mark == 'a\\1\\255\\n\"z'"));
    // An unknown group, which holds another one and a number.
    EXPECT_EQ(Get("table.concat(read(varint(99) .. varint(99) .. varint(100) .. number(1, 5) .. varint(100) .. text(6, 'a')).names)"), "a");
    // Whatever is not there again stays as it was.
    Run(R"(rival = read(text(5, number(3, 1) .. text(6, "a") .. text(5, text(4, "x"))) .. text(5, text(6, "b") .. text(5, number(3, 1)))).rival)");
    // The field rival comes twice and the two are merged: side 1 stays, names grow from a to a, b,
    // and the inner rival keeps its mark x and gains side 1.
    EXPECT_EQ(Get("rival.side .. table.concat(rival.names) .. rival.rival.mark .. rival.rival.side"), "1abx1");
}

TEST_F(StateTest, SmallMessagesTakeNeitherAllMemoryNorTheStack) {
    Run(describeMessages);
    // keys is filled from the innermost message outwards, because each one starts with the length
    // of all that lies inside it. The result is 100000 messages nested in each other, from only a
    // few bytes each.
    Run(R"(
        local fields = field("others", 1, 11, 3, ".Crowd")
        for i = 2, 40 do fields = fields .. field("list" .. i, i, 5, 3) end
        pb.load(text(1, text(4, text(1, "Crowd") .. fields)))
        local keys, size = {}, 0
        for i = 100000, 1, -1 do keys[i] = varint(26) .. varint(size) size = size + #keys[i] end
        deep = table.concat(keys))");
    // Each empty entry takes 2 bytes but would become a table with 39 lists of its own, so 1 MB of
    // input could fill the memory. The limit must stop 500000 of them and let 20000 pass.
    // collectgarbage counts in kilobytes, so the bound is about 400 MB.
    EXPECT_EQ(ErrorOf("pb.decode('Crowd', string.rep(text(1, ''), 500000))"), "test:1: Crowd.others: too many messages");
    EXPECT_LT(Get<int>("collectgarbage('count')"), 400000);
    EXPECT_EQ(Get<int>("#pb.decode('Crowd', string.rep(text(1, ''), 20000)).others"), 20000);
    EXPECT_EQ(ErrorOf("pb.load(text(1, text(4, deep)))"), "test:1: messages lie too deep in each other");
}

TEST_F(StateTest, PackagesAreThere) {
    EXPECT_EQ(Get("require 'cjson'.encode{a = {1, 2}}"), R"({"a":[1,2]})");
    EXPECT_EQ(Get<int>("require 'lpeg'.match(require 'lpeg'.P'ab', 'abc')"), 3);
    EXPECT_EQ(Get("require 'mime.core'.b64('abc')"), "YWJj");
    EXPECT_TRUE(Get<bool>("require 'socket.core'.gettime() > 0"));
    Run("local t = {} assert(getmetatable(create_cfg_ud(t)) == t)");
}

TEST_F(StateTest, RoutinesWaitAndLetGoWhenStopped) {
    Host host;
    state->SetRoutineHost(host);
    state->Start();
    // The first routine runs to its Wait inside StartRoutine, so the log starts with "1". The
    // second waits until the log is "12".
    Run(R"(
        log = ""
        first = StartRoutine(function(name)
            log = log .. name
            Wait()
            log = log .. "2"
            local held = Guard.New()
            assert(Wait(held) == held)
            log = log .. "never"
        end, "1")
        StartRoutine(function() Wait(function() return log == "12" end) log = log .. "3" Wait(0.5) end))");
    EXPECT_EQ(Get("log"), "1");
    // Routines go on in the order they were started. The first adds "2", so the test of the second
    // is already true in the same step and it adds "3".
    host.Step();
    EXPECT_EQ(Get("log"), "123");
    EXPECT_EQ(host.all[1]->waiting.seconds, 0.5f);
    Run("StopRoutine(first) first = nil");
    host.all.clear();
    // The guard is a local of the suspended coroutine, so it can go only after the routine itself
    // has gone. That takes more than one round of collecting on both sides.
    for (int i = 0; i < 2; ++i) {
        state->Collect();
        state->CollectGarbage();
    }
    state->Collect();
    EXPECT_EQ(Guard::alive, 0);
    EXPECT_EQ(ErrorOf("Wait()"), "test:1: Wait outside a routine");
    const std::string text = TextOf([&] { Run("StartRoutine(function()\nWait('text') end)"); });
    EXPECT_NE(text.find("cannot wait for a string"), std::string::npos) << text;
    EXPECT_NE(text.find("test:2: in function"), std::string::npos) << text;
    // The error is a table, and its __tostring has to supply the text. Finding it at position 0
    // shows that nothing is put before it.
    const std::string told =
        TextOf([&] { Run("StartRoutine(function() error(setmetatable({}, {__tostring = function() return 'no bread' end})) end)"); });
    EXPECT_EQ(told.find("no bread\nstack traceback:"), 0u) << told;
}

} // namespace
