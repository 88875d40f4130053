#pragma once

#include "script/ClassTable.h"
#include "script/Reader.h"
#include "script/Running.h"

#include <deque>
#include <functional>

namespace Script {

class RoutineHost;

enum class ChunkKind { Any, Text }; // Text refuses compiled code

struct Caller {
    std::string source;
    int line = 0;
};

struct CallEvent {
    bool isReturn;
    std::string_view name, source;
    int line; // where the function is defined
};
using CallHook = std::function<void(const CallEvent&)>;

// The one Lua state in which all scripts run. Main thread only. Errors in scripts raise `ScriptError`.
class State {
public:
    explicit State(Reader& files); // raises while another one is open
    ~State() { Close(); }
    State(const State&) = delete;
    void Close(); // refused, with a log line, while a script is running. Afterwards all handles are empty
    static State* Main() { return main; }

    void Start(); // runs the base scripts
    void RunFile(std::string_view path);
    void Run(std::string_view chunk, std::string_view name, ChunkKind kind = ChunkKind::Any);
    Table RunAlone(std::string_view text, std::string_view name); // source text only, in an empty environment; returns the script's result
    Function Find(std::string_view path);                         // global or dotted; empty, and a log line, if there is none
    Table FindTable(std::string_view path);
    // Sets a value or a function, also in a module or class: "GameRoot.Version".
    template <class T> void SetGlobal(const char* name, const T& value) {
        Conversion<std::decay_t<const T>>::Push(running, value, Conversion<std::decay_t<const T>>::parameter);
        TakeGlobal(name);
    }
    template <class R, class... A> void SetGlobal(const char* name, R (*function)(A...)) {
        Member member{name, Role::Function, false, sizeof...(A), Signature<R, A...>::parameters, &CallFunction<SharedAs<R>, SharedAs<A>...>,
                      {}};
        std::memcpy(member.target, &function, sizeof(function));
        SetGlobalFunction(member);
    }

    // Release native objects and script functions that the other side has dropped. This never happens while a script runs.
    void Collect();     // at the start of a frame and after the scripts' update
    void CollectSome(); // late in a frame

    // Call the scripts' handlers for each phase of the frame.
    void Update(float scaled, float unscaled) { fire.Call("UpdateBeat", scaled, unscaled); }
    void LateUpdate() { fire.Call("LateUpdateBeat"); }
    void FixedUpdate(float step) { fire.Call("FixedUpdateBeat", step); }

    size_t CountHandles(const Sys::Object& object) const; // how often scripts hold it, or did until the last `Collect`
    std::string Traceback() const;
    Caller Where(int level) const; // 1 = the function that called us
    int GetMemoryKB() const;
    void CollectGarbage();           // Lua's own collector
    void SetCallHook(CallHook hook); // scripts are slow while one is set; an empty one removes it
    void SetRoutineHost(RoutineHost& host) { routines = &host; }
    RoutineHost* GetRoutineHost() const { return routines; }

    // Lua's collector sees only a few bytes of a picture that a script holds. This function tells how many go with an object, so that the
    // collector gets on with heavy ones, too.
    void SetWeightOf(size_t (*function)(Sys::Object&)) { weightOf = function; }
    void Weigh(Sys::Object& object); // which a script gets, or which has grown since

private:
    static inline State* main = nullptr;
    lua_State* const state;
    Running& running;
    Reader& files;
    RoutineHost* routines = nullptr;
    size_t (*weightOf)(Sys::Object&) = nullptr;
    size_t weight = 0;       // of what scripts have got since the collector last heard of it
    int32_t lastWeighed = 0; // the newest engine object of that
    CallHook hook;
    Function fire;
    std::deque<Member> globals;
    Class global{Class::Form::Library, "_G"};

    friend struct Hooks;
    Function Load(std::string_view chunk, const std::string& name, ChunkKind kind);
    bool PushPath(std::string_view path);
    void TakeGlobal(std::string_view path);
    void SetGlobalFunction(const Member& member);
};

} // namespace Script
