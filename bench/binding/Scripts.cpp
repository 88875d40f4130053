#include "Benchmark.h"
#include "binding/LuaBinder.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"

#include <fstream>
#include <lua.hpp>
#include <sstream>

using namespace Engine;

namespace {

// The base scripts from where they are written.
struct BaseScripts : Script::Reader {
    std::string text;
    std::optional<std::string_view> Read(std::string_view name) override {
        std::ifstream file("content/lua/" + std::string(name.substr(name.rfind('/') + 1)) + ".lua");
        std::ostringstream content;
        content << file.rdbuf();
        text = content.str();
        return text;
    }
};

constexpr int objects = 10000;

struct Crowd : BaseScripts {
    Script::State state{*this};
    std::vector<Ref<SceneObject>> all;
    std::vector<Transform*> transforms;
    float x = 0;

    Crowd() {
        Debug::logEnabled = false;
        Client::LuaBinder::Bind(state);
        state.Start();
        for (int i = 0; i < objects; ++i) all.push_back(SceneObject::Make()), transforms.push_back(all.back()->transform);
        state.SetGlobal("all", transforms);
        state.Run("all, x = all:ToTable(), 0", "bench");
    }
    ~Crowd() {
        for (const auto& object : all) DestroyNow(object.Get());
        Debug::logEnabled = true;
    }
    std::function<void()> Script(const std::string& move) {
        state.Run("function move() x = x + 1 local x = x for i = 1, #all do " + move + " end end", "bench");
        return [move = state.Find("move")] { move.Call(); };
    }
    void Move() {
        ++x;
        for (Transform* transform : transforms) transform->SetPosition({x, 0, 0});
    }
};

} // namespace

// A state with all types and base scripts, against one with Lua's own libraries.
BENCHMARK("script/opening", "ms") {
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
