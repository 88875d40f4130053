/*
 * Checks how C++ functions, fields and structs behave once they are bound to Lua: which overload a
 * call picks, how values are converted in both directions and what the error says when a call does
 * not fit. Overloads write what they received into a static string, which the tests read from C++
 * after running the script line. The Bind functions tie the C++ members to script names, and the
 * CallTest constructor enters classes under their names before it makes the global mover that the
 * scripts use. Static members outlive a test, so a test that changes a value others rely on has to
 * put it back.
 */
#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "engine/object/maths/Vectors.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

// The values are spread out so that number and position differ: Stone is 16, Flag is 1048576, and
// 5 has no name, so it prints as its number.
enum class Ground { Grass, Stone = 16, Flag = 1 << 20 };
ENGINE_ENUM(Ground, Grass, Stone, Flag)

struct Place {
    std::string town;
    int number = 0;
    // Gives the text that tostring shows in scripts, such as "Oslo 3".
    std::string ToString() const { return town + " " + std::to_string(number); }
};

// Has no class table of its own; scripts receive it as a plain table through the Conversion below.
struct Hit {
    Vector3 point;
    float distance = 0;
};

struct Mover : Object {
    ENGINE_TYPE(Mover, Object)
public:
    // Holds the trace of the last MoveTo. It is shared by all movers, so it has to be read right
    // after the call.
    static inline std::string called;
    static inline float gravity = 9.81f;
    float speed = 1;
    Place home{"Oslo", 3};
    // A Ref, so a mover that follows itself keeps itself alive until the field is cleared.
    Ref<Mover> leader;
    Ground ground = Ground::Stone;
    std::string note;
    int Steps() const { return 7; }

    // Adds up its arguments so that the text proves each one arrived: 1, 2, 3, 4 gives "numbers
    // 10".
    void MoveTo(float x, float y, float z, float seconds) { called = "numbers " + std::to_string(static_cast<int>(x + y + z + seconds)); }
    void MoveTo(const Vector3& to, float seconds) { called = "vector " + std::to_string(static_cast<int>(to.x + to.y + to.z + seconds)); }
    // The only MoveTo that can stand for nil, since a pointer may be null; it then records "none".
    void MoveTo(const Mover* to, float) { called = to ? "mover" : "none"; }
    // The two references are results for a script: it gets true, the height and the name, three
    // values in all. Their places in the call still have to be filled, but what is passed there
    // does not matter, so nil or a text will do.
    bool Floor(float x, float& height, std::string& name) { return height = x * 2, name = "floor", true; }
    // Fills the Hit with the way it was given and a fixed distance of 3.
    bool Cast(const Vector3& way, Hit& hit) const { return hit = {way, 3}, true; }
    Ground Below(Ground ground) const { return ground; }
    // Takes a reference, which cannot be empty, so nil from a script is refused as a bad argument.
    Mover& Follow(Mover& other) { return leader = &other, other; }
    // The exception must reach the script as an ordinary Lua error with the same text.
    void Fall() { throw std::runtime_error("fell down"); }
    // Has two entries even without a leader; the second is then null and reads as nil. Scripts
    // count from 0 here, so [1] is the leader.
    std::vector<Mover*> Line() { return {this, leader.Get()}; }
    // Static and unsigned: -1 from a script wraps around to 4294967295.
    static uint32_t Count(uint32_t more) { return more; }
};
// These four are bound by name with Fields in Bind; home is not among them and is therefore bound
// by its member pointer.
ENGINE_DESCRIBE(Mover) {
    type.Field("speed", &Mover::speed).Field("leader", &Mover::leader).Field("ground", &Mover::ground).Field("note", &Mover::note);
}

struct FastMover final : Mover {
    ENGINE_TYPE(FastMover, Mover)
};
ENGINE_DESCRIBE(FastMover) {}

} // namespace

// Defines only the way from C++ to the script: a new table with point and distance, with Count
// giving the number of pushed values.
template <> struct Script::Conversion<Hit> {
    static constexpr Parameter parameter{Kind::Table};
    static int Push(lua_State* state, const Hit& hit, const Parameter&) {
        return PlainTable(state).Set("point", hit.point).Set("distance", hit.distance).Count();
    }
};

namespace {

// The signature is written out for MoveTo because the address of an overloaded method is ambiguous
// without it. Steps is bound as a read only variable under a lower case name, so calling
// mover:Steps() finds nil.
void Bind(Script::ClassTable<Mover>& type) {
    type.Function<void(float, float, float, float)>("MoveTo", &Mover::MoveTo)
        .Function<void(const Vector3&, float)>("MoveTo", &Mover::MoveTo)
        .Function<void(const Mover*, float)>("MoveTo", &Mover::MoveTo)
        .Function("Floor", &Mover::Floor)
        .Function("Cast", &Mover::Cast)
        .Function("Below", &Mover::Below)
        .Function("Follow", &Mover::Follow)
        .Function("Fall", &Mover::Fall)
        .Function("Line", &Mover::Line)
        .Function("Count", &Mover::Count)
        .Function("Sum",
                  [](const std::vector<int>& numbers) {
                      // The lambda takes no Mover, so scripts call it with a dot. A text that
                      // reads as a number counts too: {1, 2, '3'} gives 6.
                      int sum = 0;
                      for (const int number : numbers) sum += number;
                      return sum;
                  })
        .Constructor<>()
        .Fields("speed leader ground note")
        .Variable("home", &Mover::home)
        .ReadOnly("steps", &Mover::Steps)
        .Static("gravity", &Mover::gravity);
}
EXPOSE(ClassTable, Mover)

void Bind(Script::ClassTable<FastMover>& type) {
    // Without a constructor, FastMover.New() ends in an error that points to AddComponent. The
    // lambda takes the mover as its first parameter, so scripts call Rest with a colon.
    type.NoConstructor().Sealed().Function("Rest", [](FastMover& mover) { mover.speed = 0; });
}
EXPOSE(ClassTable, FastMover)

void Bind(Script::ClassTable<Place>& type) {
    // Two constructors of different length, so New() and New('Oslo', 3) both work while New(1)
    // fits neither.
    type.Constructor<>().Constructor<std::string, int>().Variable("town", &Place::town).Variable("number", &Place::number);
}
EXPOSE(ClassTable, Place, "Test.Place")

EXPOSE_ENUM("Test.Ground", Ground)

struct Camera final : Object {
    ENGINE_TYPE(Camera, Object)
public:
    // Plays the same part as Mover::called, for the calls made on the camera.
    static inline std::string called;
    using Done = Delegate<void()>;
};
ENGINE_DESCRIBE(Camera) {}

void Bind(Script::ClassTable<Camera>& type) {
    // The three forms differ in the kind of the first argument and in the count: a function first,
    // or a path with or without a size.
    type.Function("Screenshot", [](Camera&, const Camera::Done&, int size, bool) { Camera::called = "callback " + std::to_string(size); })
        .Function("Screenshot", [](Camera&, const std::string& path, const Camera::Done&,
                                   int size) { Camera::called = path + " " + std::to_string(size); })
        .Function("Screenshot", [](Camera&, const std::string& path, const Camera::Done&) { Camera::called = path; })
        .Function("SetValue", [](Camera&, bool value) { Camera::called = value ? "true" : "false"; })
        .Function("SetValue",
                  [](Camera&, double value) { // whole numbers keep all their digits
                      // Turning the number into an integer and back shows whether it is whole.
                      // 16777217 survives and prints all its digits, which a float could not hold;
                      // 0.5 becomes 0, differs, and prints as "0.500000".
                      const auto whole = static_cast<int64_t>(value);
                      Camera::called = static_cast<double>(whole) == value ? std::to_string(whole) : std::to_string(value);
                  })
        .Function("SetValue", [](Camera&, int64_t value) { Camera::called = std::to_string(value); })
        .Function("SetValue", [](Camera&, const std::string& value) { Camera::called = "text " + value; });
}
EXPOSE(ClassTable, Camera)

struct CallTest : ScriptTest {
    // The classes have to be entered before the last line, which needs the global Mover. An empty
    // first argument puts the name among the globals; "Test" puts it into that table.
    CallTest() {
        for (const char* name : {"Mover", "FastMover"}) EXPECT_TRUE(Script::Modules::EnterClass("", name, name));
        for (const char* name : {"Place", "Ground"}) EXPECT_TRUE(Script::Modules::EnterClass("Test", name, std::string("Test.") + name));
        Run("mover = Mover.New()");
    }
};

TEST_F(CallTest, OverloadsAreChosenByCountThenByKind) {
    // Four arguments leave one candidate. With two, the kind of the first decides: a table becomes
    // a Vector3 whose missing y is 0, so 1 + 5 + 1 gives 7.
    const std::pair<const char*, const char*> calls[] = {
        {"1, 2, 3, 4", "numbers 10"}, {"{x = 1, z = 5}, 1", "vector 7"}, {"mover, 0", "mover"}, {"nil, 0", "none"}};
    for (const auto& [arguments, called] : calls) {
        Run(std::string("mover:MoveTo(") + arguments + ")");
        EXPECT_EQ(Mover::called, called);
    }
}

TEST_F(CallTest, ValuesTravelBothWays) {
    // The cases share one mover and run in this order. Line()[1] relies on the Follow call before
    // it, and the comparison with Stone has to come before ground is set to Flag. IntToEnum drops
    // fractions, so 16.9 is Stone, and turns a text or a NaN into 0, which is Grass. Two places
    // with equal contents are still unequal, because they are separate objects.
    const std::pair<const char*, const char*> cases[] = {
        {"select('#', mover:Floor(4, 'anything', nil))", "3"},
        {"select(2, mover:Floor(4, nil, nil)) .. select(3, mover:Floor(4, nil, nil))", "8floor"},
        {"mover:Below(Test.Ground.Stone) == Test.Ground.IntToEnum(16.9)", "true"},
        {"select(2, mover:Cast({y = 2}, nil)).point.y + select(2, mover:Cast({}, nil)).distance", "5"},
        {"Test.Ground.Flag:ToInt()", "1048576"},
        {"Test.Ground.Stone", "Stone"},
        {"Test.Ground.IntToEnum(5)", "5"},
        {"Test.Ground.IntToEnum('x') == Test.Ground.Grass and Test.Ground.IntToEnum(0 / 0) == Test.Ground.Grass", "true"},
        {"mover:Follow(mover) == mover", "true"},
        {"Mover.Count(-1)", "4294967295"},
        {"Mover.Sum{1, 2, '3'}", "6"},
        {"#mover:Line()", "2"},
        {"mover:Line()[1] == mover and #mover:Line():ToTable()", "2"},
        {"mover.home", "Oslo 3"},
        {"mover.home == Test.Place.New('Oslo', 3)", "false"},
        {"mover.steps", "7"},
        {"mover.ground == Test.Ground.Stone", "true"},
        {"(function() mover.ground, mover.note, mover.leader = Test.Ground.Flag, 3, mover return mover.leader.note end)()", "3"},
        {"mover.ground", "Flag"},
        {"Mover.gravity", "9.8100004196167"},
        {"mover.nothing", "nil"},
        {"mover:GetType().FullName .. typeof(Mover).Name", "MoverMover"},
        {"typeof(Mover) == mover:GetType()", "true"},
        {"int64('9007199254740993') + 1", "9007199254740994LL"},
    };
    for (const auto& [expression, text] : cases) EXPECT_EQ(Get(std::string("tostring(") + expression + ")"), text) << expression;
    Run("mover.leader = nil"); // one that holds itself would stay
}

TEST_F(CallTest, OverloadsTellFunctionsTextsAndNumbersApart) {
    state->SetGlobal("camera", New<Camera>());
    // 9007199254740993 is one more than 2 to the power of 53, which a double cannot hold, so the
    // right digits show that the int64_t overload was chosen. '7' stays a text although it reads
    // as a number.
    const std::pair<const char*, const char*> calls[] = {
        {"Screenshot(function() end, 2, true)", "callback 2"},
        {"Screenshot('a.png', function() end, 3)", "a.png 3"},
        {"Screenshot('b.png', nil)", "b.png"},
        {"SetValue(true)", "true"},
        {"SetValue(16777217)", "16777217"},
        {"SetValue(int64('9007199254740993'))", "9007199254740993"},
        {"SetValue(0.5)", "0.500000"},
        {"SetValue('7')", "text 7"},
    };
    for (const auto& [call, called] : calls) {
        Run(std::string("camera:") + call);
        EXPECT_EQ(Camera::called, called) << call;
    }
    // The two forms that start with a path are told as one, with the size marked as optional by
    // "number?".
    EXPECT_EQ(
        ErrorOf("camera:Screenshot(1, 2, 3)"),
        "test:1: invalid arguments to method: Camera.Screenshot: expected (string, function(), number?) or (function(), number, boolean)");
}

TEST_F(CallTest, SomeClassesGetTheirNameWhenAsked) {
    EXPECT_TRUE(Script::Modules::EnterOnRequire("Test", "Late", "Camera"));
    state->SetGlobal("camera", New<Camera>());
    // Has to come before the first require. Using a method of the camera works without the name
    // and must not bring it into being.
    EXPECT_TRUE(Get<bool>("Test.Late == nil and camera.SetValue ~= nil and Test.Late == nil"));
    // Repeated requires give the same table, and its methods are the very ones the object already
    // used.
    EXPECT_TRUE(
        Get<bool>("require 'Test.Late' == Test.Late and require 'Test.Late' == Test.Late and Test.Late.SetValue == camera.SetValue"));
    // An unknown type is refused at once, not only when a script requires it.
    EXPECT_FALSE(Script::Modules::EnterOnRequire("Test", "Never", "NoSuchType"));
}

TEST_F(CallTest, StructsAreCopiesAndChangeInPlace) {
    // Changing home leaves the mover alone, so old still reads "Oslo 3"; only the assignment
    // copies the 9 back.
    EXPECT_EQ(Get("(function() local home = mover.home home.number = 9 local old = mover.home mover.home = home return tostring(old) .. "
                  "tostring(mover.home) end)()"),
              "Oslo 3Oslo 9");
}

TEST_F(CallTest, WrongCallsSayWhatIsWrong) {
    // The forms are listed by their number of arguments, not in the order in which Bind adds them.
    const char* wrongMove = "invalid arguments to method: Mover.MoveTo: expected (Vector3, number) or (Mover, number) or "
                            "(number, number, number, number)";
    // A call with a colon counts the object too, so Fall(nil) has 2 arguments. When just one
    // overload has the right count, the message names the bad argument, as for MoveTo(1, 2, {},
    // 4); otherwise it lists the forms. The hints on dot and colon appear where the other sign
    // would explain the mismatch: Mover:Count(1) passes the class as an extra argument.
    const std::pair<const char*, const char*> cases[] = {
        {"mover:Steps()", "attempt to call method 'Steps' (a nil value)"},
        {"mover:Fall(nil)", "no overload for method takes '2' arguments: expected ()"},
        {"mover:MoveTo(1)", wrongMove},
        {"mover:MoveTo('7', 1)", wrongMove},
        {"mover:MoveTo(1, 2, {}, 4)", "bad argument #3 to 'MoveTo' (number expected, got table)"},
        {"mover:Follow(nil)", "bad argument #1 to 'Follow' (Mover expected, got nil)"},
        {"mover:Follow(Test.Ground.Grass)", "bad argument #1 to 'Follow' (Mover expected, got Test.Ground)"},
        {"mover.speed = 'fast'", "bad argument #1 to 'speed' (number expected, got string)"},
        {"mover.ground = 3", "bad argument #1 to 'ground' (-1227930583 expected, got number: Test.Ground)"},
        {"mover.leader = {}", "bad argument #1 to 'leader' (Mover expected, got table)"},
        {"mover.steps = 3", "Mover.steps is read only"},
        {"Test.Ground.Stone = 3", "Test.Ground.Stone is read only"},
        {"mover.stepps = 3", "Mover has no variable stepps"},
        {"mover:Fall()", "fell down"},
        {"Mover.Fall(nil)", "Mover.Fall needs an object: write ':' before Fall, not '.'"},
        {"Mover.New(1)", "invalid arguments to ctor method: Mover.New: expected ()"},
        {"FastMover.New()", "FastMover is made with AddComponent"},
        {"FastMover.Rest(mover)",
         "calling 'Rest' on bad self (-1945790661 expected, got Mover: FastMover): write ':' before Rest, not '.'"},
        {"mover:Below(3)", "bad argument #1 to 'Below' (-1227930583 expected, got number: Test.Ground)"},
        {"Test.Place.New(1)", "invalid arguments to ctor method: Test.Place.New: expected () or (string, number)"},
        {"typeof(Test.Late)", "type expected, got nil: some classes exist only after their `require`, such as \"Engine.Rigidbody\""},
        {"mover.Below(Test.Ground.Grass)", "no overload for method takes '1' arguments: write ':' before Below, not '.'"},
        {"mover.MoveTo(mover, 1)", "invalid arguments to method: Mover.MoveTo: write ':' before MoveTo, not '.'"},
        {"Mover:Count(1)", "no overload for method takes '2' arguments: write '.' before Count, not ':'"},
        {"mover:Sum()", "bad argument #1 to 'Sum' (array expected, got Mover): write '.' before Sum, not ':'"},
        {"Mover:New()", "invalid arguments to ctor method: Mover.New: write '.' before New, not ':'"},
    };
    for (const auto& [statement, text] : cases) EXPECT_EQ(ErrorOf(statement), std::string("test:1: ") + text) << statement;
}

TEST_F(CallTest, DestroyedObjectsAreNil) {
    // The Ref keeps the C++ object at hand while End destroys it, so the script is left holding a
    // destroyed mover.
    Ref<Mover> mover = state->FindTable("_G").Get<Mover*>("mover");
    Objects::End(*mover);
    // Lua never asks __eq when it compares an object with nil, so "mover ~= nil" stays true and
    // scripts need IsNil. Called directly, __eq does tell that the object is gone.
    EXPECT_TRUE(Get<bool>("IsNil(mover) and mover ~= nil and Mover.__eq(mover, nil) and tostring(mover) == nil"));
    EXPECT_EQ(ErrorOf("return mover.speed"), "test:1: attempt to index speed on a nil value");
    EXPECT_EQ(ErrorOf("mover:Fall()"), "test:1: Mover.Fall needs an object");
    EXPECT_EQ(Get("tostring(Mover.New():Line()[1])"), "nil");
}

TEST_F(CallTest, DerivedClassesSeeWhatScriptsAddToTheirBase) {
    state->SetGlobal("fast", New<FastMover>());
    // Added to the base after fast was made, yet found through it. The speed of 1 and the 7 steps
    // give 8; after Rest the speed is 0 and the sum 7.
    Run("function Mover.Jump(self) return self.speed + self.steps end");
    EXPECT_EQ(Get<int>("fast:Jump()"), 8);
    Run("fast:Rest()");
    EXPECT_EQ(Get<int>("fast:Jump()"), 7);
    Run("FastMover.gravity = 3");
    EXPECT_EQ(Mover::gravity, 3);
    // gravity is static and another test expects 9.81, so it is put back.
    Mover::gravity = 9.81f;
}

} // namespace
