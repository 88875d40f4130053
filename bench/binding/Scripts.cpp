/*
 * Measures the cost of scripts: opening a Lua state with bindings and base scripts, moving many
 * objects from Lua, and placing names over heads natively or by script. The crowd hands its
 * transforms to Lua as a global table and turns a snippet into a function that moves them all. A
 * native loop over the same transforms is the yardstick. Logging is off while states run and comes
 * back at the end.
 */
#include "Benchmark.h"
#include "binding/LuaBinder.h"
#include "engine/graphics/Squares.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/SceneManager.h"
#include "ui/motion/UIFollowTarget.h"

#include <fstream>
#include <lua.hpp>
#include <sstream>

using namespace Engine;

namespace {

// The base scripts from where they are written.
struct BaseScripts : Script::Reader {
    // Owns the characters that the returned view points to, so a view holds only until the next
    // Read.
    std::string text;
    std::optional<std::string_view> Read(std::string_view name) override {
        // Keeps what follows the last slash. Without a slash, rfind gives npos, and npos + 1 is 0,
        // so the whole name stays.
        std::ifstream file("content/lua/" + std::string(name.substr(name.rfind('/') + 1)) + ".lua");
        std::ostringstream content;
        content << file.rdbuf();
        text = content.str();
        return text;
    }
};

constexpr int objects = 10000;

struct Crowd : BaseScripts {
    // The state reads its scripts through this very object. That works because the base class is
    // constructed before the members and destroyed after them.
    Script::State state{*this};
    std::vector<Ref<SceneObject>> all;
    // Plain pointers into the objects that the list above keeps alive.
    std::vector<Transform*> transforms;
    float x = 0;

    Crowd() {
        Debug::logEnabled = false;
        Client::LuaBinder::Bind(state);
        state.Start();
        for (int i = 0; i < objects; ++i) all.push_back(SceneObject::Make()), transforms.push_back(all.back()->transform);
        state.SetGlobal("all", transforms);
        // Turns the native list into a Lua table once, so that the measured loop indexes a table
        // and not a bound object.
        state.Run("all, x = all:ToTable(), 0", "bench");
    }
    ~Crowd() {
        for (const auto& object : all) DestroyNow(object.Get());
        Debug::logEnabled = true;
    }
    // Defines a global function that applies the given statement to each object, and returns a
    // call to it. The local x spares the loop 10,000 global lookups. The result must not outlive
    // the crowd, whose state runs it.
    std::function<void()> Script(const std::string& move) {
        state.Run("function move() x = x + 1 local x = x for i = 1, #all do " + move + " end end", "bench");
        return [move = state.Find("move")] { move.Call(); };
    }
    void Move() {
        // The position changes with each call, as in the script, so that neither side sets a value
        // that is already there.
        ++x;
        for (Transform* transform : transforms) transform->SetPosition({x, 0, 0});
    }
};

} // namespace

// A state with all types and base scripts, against one with Lua's own libraries.
BENCHMARK("script/opening", "ms") {
    // Declared outside the measured call, since each state made there reads through it.
    BaseScripts files;
    Debug::logEnabled = false;
    benchmark.Compare(
        [&] {
            Script::State state(files);
            Client::LuaBinder::Bind(state);
            state.Start();
        },
        [] {
            lua_State* state = luaL_newstate();
            luaL_openlibs(state);
            lua_close(state);
        });
    Debug::logEnabled = true;
}

// 10,000 objects moved by a script, against a native loop.
BENCHMARK("script/moving", "ms") {
    Crowd crowd;
    benchmark.Compare(crowd.Script("all[i]:SetPosition(x, 0, 0)"), [&] { crowd.Move(); });
}
BENCHMARK("script/moving by vectors", "ms") {
    Crowd crowd;
    benchmark.Compare(crowd.Script("all[i].position = Vector3.New(x, 0, 0)"), [&] { crowd.Move(); });
}

// Names over moving heads while the camera turns: 500 components, against a script that places each.
BENCHMARK("ui/names", "us") {
    Squares::OpenDevice();
    constexpr int count = 500;
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.sceneObject->tag = "MainCamera";
    Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
    // Followers and script move separate sets of 500 names over the same heads, so neither finds
    // its work already done by the other.
    std::vector<Transform*> heads, names, followers;
    for (int i = 0; i < count; ++i) {
        heads.push_back(SceneObject::Make("Head")->transform);
        names.push_back(SceneObject::Make("Name", canvas.transform)->AddComponent<RectTransform>());
        auto& follower = *SceneObject::Make("Name", canvas.transform)->AddComponent<Client::UIFollowTarget>();
        follower.target = heads.back();
        follower.canvas = &canvas;
    }
    BaseScripts files;
    Script::State state(files);
    Debug::logEnabled = false;
    Client::LuaBinder::Bind(state);
    state.Start();
    state.SetGlobal("heads", heads);
    state.SetGlobal("names", names);
    state.SetGlobal("camera", &camera);
    state.Run(R"(heads, names = heads:ToTable(), names:ToTable()
                 function place()
                     for i = 1, #heads do names[i].position = camera:WorldToScreenPoint(heads[i].position) end
                 end)",
              "bench");
    const Script::Function place = state.Find("place");

    Callbacks::Start();
    constexpr int rounds = 200;
    double ours = 0, scripts = 0;
    // Timed by hand instead of by Compare, because both sides must see the same frame. Turning the
    // camera and moving the heads stays outside both measurements.
    for (int round = 0; round < rounds; ++round) {
        Time::NextFrame();
        camera.transform->Rotate(0, 1, 0);
        // Spreads the heads over a grid of 25 columns and 20 rows before the camera: number 30
        // gets x = 30 % 25 - 12 = -7 and z = 30 / 25 + 5 = 6. The height grows by 0.01 a round.
        for (int i = 0; i < count; ++i)
            heads[static_cast<size_t>(i)]->SetPosition(
                {static_cast<float>(i % 25 - 12), static_cast<float>(round) * 0.01f, static_cast<float>(i / 25 + 5)});
        const double start = Benchmark::MicrosecondsSpent();
        Callbacks::LateFrame();
        const double middle = Benchmark::MicrosecondsSpent();
        place.Call();
        // Adding a share of each round yields the mean time of one frame for all 500 names.
        ours += (middle - start) / rounds;
        scripts += (Benchmark::MicrosecondsSpent() - middle) / rounds;
    }
    benchmark.Report(ours, scripts);
    SceneManager::UnloadAll();
    Debug::logEnabled = true;
}
