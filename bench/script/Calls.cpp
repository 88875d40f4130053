/*
 * Measures what calls between C++ and Lua cost through the engine's bindings, against plain Lua
 * doing similar work. Scripts reach one object in two ways, as a bound class and as a bare
 * userdata, and the same loop runs on both. Listeners are set against table keys, and a delegate
 * against a protected call. Each benchmark builds its own Lua state.
 */
#include "Benchmark.h"
#include "engine/data/Files.h"
#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "script/Lua.h"
#include "script/Modules.h"
#include "script/State.h"

using namespace Engine;

namespace {

struct Car : Object {
    ENGINE_TYPE(Car, Object)
public:
    float speed = 1;
    void Accelerate() { speed += 1; }
};
ENGINE_DESCRIBE(Car) {}

void Bind(Script::ClassTable<Car>& type) { type.Plain().Function("Accelerate", &Car::Accelerate).Variable("speed", &Car::speed); }
EXPOSE(ClassTable, Car)

// What one would write by hand for this one class.
Car& At(lua_State* state) {
    // The userdata holds a pointer to the car, hence the double step. Both checks leave by a Lua
    // error, so callers go on only with a car.
    auto* car = static_cast<Car*>(*static_cast<void**>(luaL_checkudata(state, 1, "Car")));
    if (!car) luaL_error(state, "no car");
    return *car;
}
int Accelerate(lua_State* state) { return At(state).Accelerate(), 0; }
int GetSpeed(lua_State* state) { return lua_pushnumber(state, At(state).speed), 1; }

// Given to Compare as the count behind one run, so each side has to do just as many.
constexpr int calls = 10000;

struct Scripts : Script::Reader {
    Script::State state{*this};
    // The userdata made below keeps a bare pointer, so this reference has to hold the car alive
    // for it.
    Ref<Car> car = New<Car>();

    Scripts() {
        Script::Modules::EnterClass("", "Car", "Car");
        state.SetGlobal("car", car);
        lua_State* lua = Script::running;
        *static_cast<void**>(lua_newuserdata(lua, sizeof(void*))) = car.Get();
        // The name has to match the one in At, which checks for this metatable by it. The next two
        // calls take the metatable and then the userdata off the stack, leaving it as it was.
        luaL_newmetatable(lua, "Car");
        lua_setmetatable(lua, -2);
        lua_setglobal(lua, "plain");
        lua_register(lua, "Accelerate", Accelerate);
        lua_register(lua, "GetSpeed", GetSpeed);
        // Members are found as the runtime does it, so that only the functions themselves differ.
        state.Run(R"(
            local get, class = {speed = GetSpeed}, {Accelerate = Accelerate}
            getmetatable(plain).__index = function(object, name)
                local getter = get[name]
                if getter then return getter(object) end
                return class[name]
            end)",
                  "bench");
    }
    std::optional<std::string_view> Read(std::string_view) override { return {}; }

    std::function<void()> Loop(const std::string& object, const std::string& body) {
        // The object is a local of the chunk, so the loop does not pay for a global lookup each
        // time. A second call replaces the global function, so this one is found and kept at once.
        state.Run("local o = " + object + " function loop(n) for i = 1, n do " + body + " end end", "bench");
        return [loop = state.Find("loop")] { loop.Call(calls); };
    }
};

} // namespace

// A bound method and getter, against C functions written for the one class.
BENCHMARK("script/method", "ns") {
    Scripts scripts;
    benchmark.Compare(scripts.Loop("car", "o:Accelerate()"), scripts.Loop("plain", "o:Accelerate()"), calls);
}
BENCHMARK("script/getter", "ns") {
    Scripts scripts;
    benchmark.Compare(scripts.Loop("car", "local speed = o.speed"), scripts.Loop("plain", "local speed = o.speed"), calls);
}

// A listener added to an event and, after all others, taken out, against a key in a table.
BENCHMARK("script/listener", "ns") {
    Scripts scripts;
    for (const char* name : {"class", "event"}) scripts.state.Run(Files::Read(std::string("content/lua/") + name + ".lua"), name);
    // The 10000 is the value of calls written out and has to change with it. Each function takes
    // in its own i, so no two are the same listener or key.
    scripts.state.Run(R"(
        local functions, event, keys = {}, Event.New("bench"), {}
        for i = 1, 10000 do functions[i] = function() return i end end
        function listen()
            for i, f in ipairs(functions) do event:Add(f) end
            for i, f in ipairs(functions) do event:Remove(f) end
        end
        function enter()
            for i, f in ipairs(functions) do keys[f] = i end
            for i, f in ipairs(functions) do keys[f] = nil end
        end)",
                      "bench");
    benchmark.Compare([listen = scripts.state.Find("listen")] { listen.Call(); }, [enter = scripts.state.Find("enter")] { enter.Call(); },
                      calls);
}

// A script function called through a delegate, against a bare protected call.
BENCHMARK("script/callback", "ns") {
    Scripts scripts;
    scripts.state.Run("function listen() end", "bench");
    const Script::Function listen = scripts.state.Find("listen");
    const Delegate<void()> callback(Script::MakeDelegate(Script::delegateType<Delegate<void()>>, listen, {}));
    lua_State* lua = Script::running;
    benchmark.Compare(
        [&] {
            for (int i = 0; i < calls; ++i) callback();
        },
        [&] {
            for (int i = 0; i < calls; ++i) {
                // Fetches the function by its number in the registry. The protected call takes it
                // off again and asks for no results, so the stack does not grow with the loop.
                lua_rawgeti(lua, LUA_REGISTRYINDEX, listen.Number());
                lua_pcall(lua, 0, 0, 0);
            }
        },
        calls);
}
