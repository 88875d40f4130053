/*
 * Checks that script calls into native classes give the same values and error texts whether Lua
 * compiles them or not. Ball and Stone are the classes under test, and their Bind functions set
 * which members scripts can reach. PlainTest registers both and defines script helpers that run a
 * snippet hundreds of times on fresh objects; the table of cases goes through them twice, with and
 * without a call hook. The other tests watch the log and a member that calls back into scripts.
 */
#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/Quaternion.h"
#include "engine/platform/Debug.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

// Unlike Ball it has no Object base. The cases pass it where a Ball or a Vector3 is wanted, to see
// it refused.
struct Stone {
    float weight = 2;
};

struct Ball : Object {
    ENGINE_TYPE(Ball, Object)
public:
    static inline float gravity = 10;
    float speed = 1;
    int hits = 0;
    bool isRed = false;
    Vector3 place;
    Color color = {1, 0.5f, 0, 1};
    std::string name = "ball";
    Delegate<void()> onRolled;

    int GetHits() const { return hits; }
    // A fraction is cut off on the way to int, before the check, so -0.5 from a script arrives as
    // 0 and passes, while -1 throws. The text of the exception becomes the script error.
    void SetHits(int value) { value < 0 ? throw std::out_of_range("no hits below 0") : hits = value; }
    // The lift for isHigh is added first and stays in place. With speed 1 from the origin, way (1,
    // 2, 3), 2 seconds and isHigh give (0, 1, 0) + (2, 4, 6) = (2, 5, 6).
    Vector3 Throw(const Vector3& way, float seconds, bool isHigh) {
        place.y += isHigh;
        return place = place + way * (speed * seconds);
    }
    void Roll() {
        ++hits;
        if (onRolled) onRolled();
    }
    void Move(float x, float y, float z) { place = {x, y, z}; }
    void Move(const Vector3& way) { place = place + way; }
    void Burst() { Debug::LogError("the ball has burst"); }
    // A script's -1 wraps round to 4294967295 as b, so Add(1, -1) gives 4294967296.
    static double Add(double a, uint32_t b) { return a + b; }
};
ENGINE_DESCRIBE(Ball) {}

// Move has four overloads, two of them lambdas that take the ball first. The error text for a bad
// call lists the forms with one argument before those with three, which is not the order of
// binding here.
void Bind(Script::ClassTable<Ball>& type) {
    type.Constructor<>()
        .Plain()
        .Function("Throw", &Ball::Throw)
        .Function("Add", &Ball::Add)
        .Function("Burst", &Ball::Burst)
        .Function<void(const Vector3&)>("Move", &Ball::Move)
        .Function<void(float, float, float)>("Move", &Ball::Move)
        .Function("Move", [](Ball& ball, const std::string& name) { ball.name = name; })
        .Function("Move", [](Ball& ball, bool isUp, float, float) { ball.place.y = isUp; })
        .Function("Roll", &Ball::Roll) // in the wrong place
        .Variable("speed", &Ball::speed)
        .Variable("hits", &Ball::GetHits, &Ball::SetHits)
        .Variable("isRed", &Ball::isRed)
        .Variable("place", &Ball::place)
        .Variable("color", &Ball::color)
        .Static("gravity", &Ball::gravity);
}
EXPOSE(ClassTable, Ball)

void Bind(Script::ClassTable<Stone>& type) { type.Constructor<>().Variable("weight", &Stone::weight); }
EXPOSE(ClassTable, Stone, "Test.Stone")

struct PlainTest : ScriptTest {
    PlainTest() {
        state->Start();
        Script::Modules::EnterClass("", "Ball", "Ball");
        Script::Modules::EnterClass("", "Stone", "Test.Stone");
        // outcome returns the result or the error text alike, and makes a new ball and stone for
        // each run so that no run sees the changes of the last. outcomes repeats this 301 times
        // and returns one text if all agree; otherwise it appends the first text that differs.
        Run(R"(
            gone = Ball.New()
            function outcome(call)
                ball, stone = Ball.New(), Stone.New()
                local good, text = pcall(call)
                return tostring(text)
            end
            -- Long enough for compiled code.
            function outcomes(call)
                local first = outcome(call)
                for i = 1, 300 do
                    local text = outcome(call)
                    if text ~= first then return first .. ", then " .. text end
                end
                return first
            end)");
        // Ends the native object while the script global still holds its handle, which the cases
        // on gone need for their errors.
        Objects::End(*state->FindTable("_G").Get<Ball*>("gone"));
    }
};

TEST_F(PlainTest, CompiledAndOrdinaryCallsDoTheSame) {
    const char* wrongMove = "test:1: invalid arguments to method: Ball.Move: expected (Vector3) or (string) or (number, number, number) or "
                            "(boolean, number, number)";
    // Each snippet is paired with the text of its result or error. Some show conversions: speed is
    // a float, so 0.1 comes back as 0.10000000149012, and 1e20 is held at the largest int. The
    // case that sets Ball.gravity has to put 10 back, since a static outlives the fresh ball.
    const std::pair<const char*, const char*> cases[] = {
        {"ball.speed = 2.5 return ball.speed", "2.5"},
        {"ball.speed = '7' return ball.speed", "7"},
        {"ball.speed = 0.1 return ball.speed", "0.10000000149012"},
        {"ball.hits = -0.5 return ball.hits", "0"},
        {"ball.hits = 1e20 return ball.hits", "2147483647"},
        {"ball.isRed = true return ball.isRed", "true"},
        {"ball.place = Vector3.New(1, 2, 3) return ball.place", "(1.00, 2.00, 3.00)"},
        {"ball.place = {x = '4', z = {}} return ball.place", "(4.00, 0.00, 0.00)"},
        {"return getmetatable(ball.place) == Vector3", "true"},
        {"return ball.color", "(1.00, 0.50, 0.00, 1.00)"},
        {"return ball:Throw(Vector3.New(1, 2, 3), 2, true)", "(2.00, 5.00, 6.00)"},
        {"return ball:Throw({y = 1}, 1, false) == ball.place and ball.place.y", "1"},
        {"return select('#', ball:Throw({}, 1, false))", "1"},
        {"ball:Move(1, 2, 3) ball:Move(Vector3.New(1, 1, 1)) return ball.place", "(2.00, 3.00, 4.00)"},
        {"ball:Move(true, 2, 3) return ball.place.y", "1"},
        {"ball:Move('1', 2, 3)", wrongMove},
        {"ball:Move(1, 2)", wrongMove},
        {"ball:Move(stone)", wrongMove},
        {"Ball.gravity = 5 local five = Ball.gravity Ball.gravity = 10 return five", "5"},
        {"return Ball.Add(1, -1)", "4294967296"},
        {"return stone.weight", "2"},
        {"stone.weight = 3 return stone.weight", "3"},

        {"ball.speed = {}", "test:1: bad argument #1 to 'speed' (number expected, got table)"},
        {"ball.speed = nil", "test:1: bad argument #1 to 'speed' (number expected, got nil)"},
        {"ball.isRed = 1", "test:1: bad argument #1 to 'isRed' (boolean expected, got number)"},
        {"ball.place = 3", "test:1: bad argument #1 to 'place' (Vector3 expected, got number)"},
        {"ball.hits = -1", "test:1: no hits below 0"},
        {"local x = ball:Throw({}, 1)", "test:1: no overload for method takes '3' arguments: expected (Vector3, number, boolean)"},
        {"local x = ball:Throw({}, 1, true, nil)",
         "test:1: no overload for method takes '5' arguments: expected (Vector3, number, boolean)"},
        {"local x = ball:Throw({}, 'x', true)", "test:1: bad argument #2 to 'Throw' (number expected, got string)"},
        {"local x = Ball.Throw(stone, {}, 1, true)",
         "test:1: calling 'Throw' on bad self (Ball expected, got Test.Stone): write ':' before Throw, not '.'"},
        {"local x = Ball.Throw(create_cfg_ud({}), {}, 1, true)",
         "test:1: calling 'Throw' on bad self (Ball expected, got userdata): write ':' before Throw, not '.'"},
        {"local x = Ball.Throw(setmetatable({}, getmetatable(ball)), {}, 1, true)",
         "test:1: calling 'Throw' on bad self (Ball expected, got table): write ':' before Throw, not '.'"},
        {"local x = Ball.Throw(require 'cjson'.null, {}, 1, true)",
         "test:1: calling 'Throw' on bad self (Ball expected, got userdata): write ':' before Throw, not '.'"},
        {"local x = Ball.Throw()", "test:1: no overload for method takes '0' arguments: write ':' before Throw, not '.'"},
        {"return gone.speed", "test:1: attempt to index speed on a nil value"},
        {"gone.hits = 1", "test:1: attempt to index hits on a nil value"},
        {"local x = gone:Throw({}, 1, true)", "test:1: Ball.Throw needs an object"},
        {"create_cfg_ud(getmetatable(ball))", "test:1: this metatable belongs to native objects"},
    };
    for (const bool isCompiled : {true, false}) {
        state->SetCallHook(isCompiled ? Script::CallHook() : [](const Script::CallEvent&) {}); // which Lua calls only uncompiled
        // The chunk name '=test' makes errors start with test:1:, and the long brackets let a
        // snippet hold quotes unescaped.
        for (const auto& [call, text] : cases)
            EXPECT_EQ(Get(std::string("outcomes(loadstring([[") + call + "]], '=test'))"), text)
                << call << (isCompiled ? ", compiled" : "");
    }
}

TEST_F(PlainTest, MembersMayWriteErrorsToTheLog) { Run("local ball = Ball.New() for i = 1, 100 do ball:Burst() end"); }

TEST_F(PlainTest, SlipsThatWouldDoNothingAreToldOnce) {
    // Static, because the lambda below becomes a plain function pointer and cannot capture a
    // local.
    static std::string warnings;
    const auto note = +[](const std::string& text, const std::string&, LogType) { warnings += text + "\n"; };
    Debug::messageReceived += note;
    state->Run(R"(local ball = Ball.New()
        for i = 1, 100 do ball.place = {1, 2, 3} end
        ball.place = {y = 1} ball.place = Vector2.New(1, 2)
        Quaternion.EulerAngles(Vector3.New(0, 90, 0))
        mask = LayerMask.GetMask("Nowhere")
        Ball.Gravity = 5)",
               "slips");
    Debug::messageReceived -= note;
    EXPECT_EQ(warnings, "slips:2: this table has no x, y, z, which counts as 0. Write Vector3.New(x, y, z)\n"
                        "slips:4: this table has no w, which counts as 0. Write Quaternion.Euler(x, y, z)\n"
                        "slips:5: there is no layer \"Nowhere\"\n"
                        "slips:6: Ball has no variable Gravity, but gravity\n");
}

TEST_F(PlainTest, AMemberThatCallsScriptsIsNotPlain) {
    state->SetGlobal("ball", New<Ball>());
    const Ref<Ball> ball = state->FindTable("_G").Get<Ball*>("ball");
    EXPECT_EQ(Get("ball:Roll() or ball.hits"), "1");
    Run("function listen() heard = true end");
    ball->onRolled = Delegate<void()>(Script::MakeDelegate(Script::delegateType<Delegate<void()>>, state->Find("listen"), {}));
    // The first roll with a listener fails after ++hits has run but before the body of listen
    // does, so hits is 2 and heard is still nil. Only the next roll goes through, so the order of
    // these checks matters.
    EXPECT_EQ(ErrorOf("ball:Roll()"), "test:1: Ball.Roll calls scripts, so it is not plain");
    EXPECT_EQ(Get("tostring(heard) .. ball.hits"), "nil2");
    Run("ball:Roll()");
    EXPECT_EQ(Get("tostring(heard) .. ball.hits"), "true3") << "now it is known";
}

} // namespace
