/*
 * Checks the way of Lua functions into C++ delegates and events and back out again. A Bell offers
 * the different places where a listener can live, and the fixture puts one into the script state
 * as a global, along with a note function that writes its arguments to a log. Tests add listeners
 * from Lua, fire them from C++ and read the log. Others count the references C++ holds to Lua
 * values, so that none stays behind after a listener or its object is gone.
 */
#include "engine/object/EngineEvent.h"
#include "engine/object/maths/Quaternion.h"
#include "script/Any.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

using Action = Delegate<void(int)>;
// A type of its own with the signature of Action, so scripts can tell the two apart by name. The
// constructor is not explicit: an Action turns into a Clicked by itself, and without an argument
// the result is empty.
struct Clicked : Action {
    using Action::Action;
    Clicked(Action d = {}) : Action(d) {}
};
struct Scale : Delegate<float(float)> {
    using Delegate::Delegate;
    Scale(Delegate d = {}) : Delegate(d) {}
};
// Left out of the EXPOSE_DELEGATE lines below, so that passing a function for it ends in the "not
// register" error.
struct Unlisted : Action {
    using Action::Action;
    Unlisted(Action d = {}) : Action(d) {}
};
EXPOSE_DELEGATE("Test.Clicked", Clicked)
EXPOSE_DELEGATE("Test.Scale", Scale)

struct Bell : Object {
    ENGINE_TYPE(Bell, Object)
public:
    // Static, so a listener left in it would outlast the test and its script state.
    static inline Clicked Any;
    Clicked done;
    Action plain;
    EngineEvent<int> rung;
    Scale scale;
    void Listen(const Action& listener) { rung.AddListener(listener); }
    void Forget(const Action& listener) { rung.RemoveListener(listener); }
    float Change(const Scale& change, float value) { return change(value); }
    void TakeUnlisted(const Unlisted&) {}
    // Copies the values, which lets them be looked at after the call and even after the state is
    // gone.
    void Rest(const std::vector<Script::Any>& all) { kept = all; }
    std::vector<Script::Any> kept;
};
ENGINE_DESCRIBE(Bell) {}

void Bind(Script::ClassTable<Bell>& type) {
    // The kinds of binding differ in what a script may do: scale can be replaced or set to nil,
    // rung can only be reached, and Done and Any accept nothing but adding and taking away.
    type.Function("Listen", &Bell::Listen)
        .Function("Forget", &Bell::Forget)
        .Function("Change", &Bell::Change)
        .Function("TakeUnlisted", &Bell::TakeUnlisted)
        .Function("Rest", &Bell::Rest)
        .Constructor<>()
        .Variable("scale", &Bell::scale)
        .ReadOnly("rung", &Bell::rung)
        .Event("Done", &Bell::done)
        .StaticEvent("Any", &Bell::Any)
        .Constructs<Clicked>("Clicked");
}
EXPOSE(ClassTable, Bell)

void Bind(Script::ClassTable<EngineEvent<int>>& type) { type.Function("AddListener", &EngineEvent<int>::AddListener); }
EXPOSE(ClassTable, EngineEvent<int>, "Test.IntEvent")

struct DelegateTest : ScriptTest {
    Ref<Bell> bell = New<Bell>();

    DelegateTest() {
        Script::Modules::EnterClass("", "Bell", "Bell");
        Script::Modules::EnterDelegate("Test", "Scale", "Test.Scale");
        state->SetGlobal("bell", bell);
        // ipairs stops at the first nil, so note logs only the values before it.
        Run("log = {} function note(...) for _, value in ipairs{...} do log[#log + 1] = tostring(value) end end");
    }
    // Empties the log while reading it, so each check sees only what came since the last one.
    std::string Log() { return Get("(function() local text = table.concat(log, ' ') log = {} return text end)()"); }
};

TEST_F(DelegateTest, TheSameFunctionIsTheSameListener) {
    // A function handed over again must equal the one handed over before, or Forget would find
    // nothing. It takes out the first match: after one Forget the order is "other 2 2", not "2
    // other 2". A Forget too many does nothing.
    Run("bell:Listen(note) bell:Listen(function(n) note('other', n) end) bell:Listen(note)");
    bell->rung.Invoke(1);
    EXPECT_EQ(Log(), "1 other 1 1");
    Run("bell:Forget(note)");
    bell->rung.Invoke(2);
    EXPECT_EQ(Log(), "other 2 2");
    Run("bell:Forget(note) bell:Forget(note)");
    bell->rung.Invoke(3);
    EXPECT_EQ(Log(), "other 3");
}

TEST_F(DelegateTest, ConstructorsBindATableAndResultsComeBack) {
    Run("owner = {factor = 3} function times(self, x) return self.factor * x end");
    // The table given to the constructor becomes self, so the factor of 3 turns 2 into 6.
    EXPECT_EQ(Get<float>("bell:Change(Test.Scale(times, owner), 2)"), 6);
    EXPECT_EQ(Get<float>("bell:Change(function(x) return '7' end, 2)"), 7);
    // Equality covers the function and its table; without the owner it is a different delegate.
    EXPECT_TRUE(Get<bool>("Test.Scale(times, owner) == Test.Scale(times, owner) and Test.Scale(times, owner) ~= Test.Scale(times)"));
    Run("bell.scale = function(x) return x + 1 end");
    EXPECT_EQ(bell->scale(1), 2);
    EXPECT_TRUE(Get<bool>("bell.scale ~= nil and bell.scale == bell.scale"));
    Run("bell.scale = nil");
    EXPECT_FALSE(bell->scale);
    // Clicked and Scale are both delegates, but one is not accepted in place of the other.
    EXPECT_EQ(ErrorOf("bell:Change(Bell.Clicked(note), 1)"),
              "test:1: bad argument #1 to 'Change' (Test.Scale expected, got Script.DelegateObject)");
    // An owner written as nil is an error, while leaving it out is allowed.
    EXPECT_EQ(ErrorOf("Test.Scale(times, nil)"), "test:1: table expected, got nil");
    EXPECT_EQ(ErrorOf("bell:TakeUnlisted(note)"), "test:1: Delegate {anonymous}::Unlisted not register");
    EXPECT_EQ(ErrorOf("Test.Scale(times).__add(1, 2)"), "test:1: bad argument #1 to '__add' (delegate expected, got number)");
    EXPECT_EQ(ErrorOf("bell:Change(function() return {} end, 1)"), "test:1: test:1: number expected, got table");
}

TEST_F(DelegateTest, EventsTakeOnlyAddingAndTakingAway) {
    Run("owner = {} function owner.Note(self, n) note('own', n) end");
    Run("bell.Done = bell.Done + note bell.Done = bell.Done + Bell.Clicked(owner.Note, owner)  Bell.Any = Bell.Any + note");
    bell->done(4), Bell::Any(5);
    EXPECT_EQ(Log(), "4 own 4 5");
    // Taking away the bare owner.Note also removes the listener that was bound to owner, although
    // the two would not compare as equal.
    Run("bell.Done = bell.Done - note bell.Done = bell.Done - owner.Note  Bell.Any = Bell.Any - note");
    EXPECT_FALSE(bell->done || Bell::Any);
    EXPECT_EQ(ErrorOf("bell.Done = note"),
              "test:1: The event 'Bell.Done' can only appear on the left hand side of += or -= when used outside of the type 'Bell'");
    EXPECT_EQ(ErrorOf("Bell.Any = nil"),
              "test:1: The event 'Bell.Any' can only appear on the left hand side of += or -= when used outside of the type 'Bell'");
}

TEST_F(DelegateTest, EventsOfObjectsAreReachedThroughThem) {
    // The saved event and a fresh bell.rung lead to the same C++ event, so one Invoke logs twice.
    // Once the bell is destroyed, the saved one must fail cleanly.
    Run("event = bell.rung event:AddListener(note) bell.rung:AddListener(note)");
    bell->rung.Invoke(6);
    EXPECT_EQ(Log(), "6 6");
    Objects::End(*bell);
    EXPECT_EQ(ErrorOf("event:AddListener(note)"), "test:1: missing object");
}

TEST_F(DelegateTest, ReferencesAreBackAFrameAfterRemoval) {
    // Collecting first keeps leftovers of the setup out of the starting count.
    state->Collect();
    const int before = Script::Reference::CountInUse();
    // Each pass uses a new function, so a reference kept per pass would show up as 10000 too many.
    Run("for i = 1, 10000 do local f = function() end bell.Done = bell.Done + f bell.Done = bell.Done - f end");
    state->CollectGarbage();
    for (int i = 0; i < 3; ++i) state->Collect();
    EXPECT_EQ(Script::Reference::CountInUse(), before);
}

TEST_F(DelegateTest, AnObjectAndItsListenerGoWhenItIsDestroyed) {
    state->Collect();
    const int before = Script::Reference::CountInUse();
    // Builds a circle: the bell holds the function as a listener, and the function holds the bell
    // through b. Clearing the global does not break it; destroying the bell has to.
    Run("local b = bell b:Listen(function() return b end) bell = nil");
    Objects::End(*bell);
    Objects::Sweep();
    state->Collect();
    EXPECT_EQ(Script::Reference::CountInUse(), before);
}

TEST_F(DelegateTest, AnythingCanBeKeptAndGivenBack) {
    Run("t = {} bell:Rest(1, 'two', nil, t, bell, note, true, int64(5))");
    // The nil in the middle keeps its place, so there are eight values. ASSERT stops here if not,
    // because the next lines index into them.
    ASSERT_EQ(bell->kept.size(), 8u);
    EXPECT_EQ(*bell->kept[0].As<double>(), 1);
    EXPECT_TRUE(bell->kept[2].IsNothing());
    EXPECT_EQ(bell->kept[4].ToString(), " (Bell)");
    Run("function same(...) local n, two, none, u, b, f, yes, five = ... return select('#', ...) == 8 and u == t and b == bell and f == "
        "note and five == 5 end");
    // The vector is spread out into eight separate arguments, nil included.
    EXPECT_TRUE(state->Find("same").Call<bool>(bell->kept));
    // The table and the function live in the Lua state, so without it they must read as nothing
    // instead of reaching into freed memory.
    state.reset();
    EXPECT_TRUE(bell->kept[3].IsNothing() && bell->kept[5].IsNothing());
    bell->kept.clear();
}

TEST_F(DelegateTest, NoFunctionGivesTheTypesNoOp) {
    // Without a function, the delegate can still be called and returns a value with every part 0,
    // so w is 0 too, unlike in the identity rotation.
    const Delegate<Quaternion()> none(Script::MakeDelegate(Script::delegateType<Delegate<Quaternion()>>, {}, {}));
    const Quaternion zero = none();
    EXPECT_TRUE(zero.x == 0 && zero.y == 0 && zero.z == 0 && zero.w == 0);
}

} // namespace
