/*
 * Opens, runs and closes the single Lua state. The constructor loads the libraries, puts its own
 * functions in place of some of theirs, registers native classes and globals, and finally runs a
 * set-up chunk that installs the module loader and returns `fire`. Scripts come from the `Reader`,
 * are compiled by `Load` and called as a `Function`. The methods share the stack of `running` with
 * whatever script is active, so they pop what they push. `callDepth` counts nested calls and also
 * keeps `Close` from ending a state in use.
 */
#include "script/State.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "script/Lua.h"
#include "script/Modules.h"
#include "script/PlainMembers.h"
#include "script/ReferenceTable.h"

// The headers of these packages lack `extern "C"`.
extern "C" {
int luaopen_cjson(lua_State*);
int luaopen_cjson_safe(lua_State*);
int luaopen_lpeg(lua_State*);
int luaopen_socket_core(lua_State*);
int luaopen_mime_core(lua_State*);
}

namespace Script {

Kept kept;

void ForgetBridges();

namespace {

// With LuaJIT's default limits, a thousand busy functions make it discard all compiled code again and again.
constexpr const char* setUp = R"lua(
    require "jit.opt".start("maxtrace=20000", "maxmcode=65536", "sizemcode=256")

    local read, loaded, spellings = read_script, package.loaded, {}
    read_script = nil
    package.path, package.cpath = "", ""
    package.loaders = {package.loaders[1], function(name)
        local path = name:find("/", 1, true) and name or name:gsub("%.", "/")
        local first = spellings[path:lower()] or path
        local chunk = read(path, first)
        if not chunk then return "\n\tno script '" .. path .. "'" end
        spellings[path:lower()] = first
        return function(...)
            local mark = loaded[name]   -- of `require`, until the module is there
            local result = chunk(...)
            if result == nil and loaded[name] ~= mark then result = loaded[name] end
            if result == nil then result = true end
            loaded[path], loaded[path:gsub("/", ".")] = result, result   -- one module by both spellings
            return result
        end
    end}

    return function(name, ...)
        local beat = _G[name]
        if type(beat) ~= "table" then error("Lua table " .. name .. " not exists", 0) end
        beat:Fire(...)
    end
)lua";

// Implements `debug.traceback`. A message that isn't text is returned unchanged.
int TraceForScripts(lua_State* state) {
    lua_State* const of = lua_isthread(state, 1) ? lua_tothread(state, 1) : state;
    const int at = lua_isthread(state, 1) ? 2 : 1;
    // The default level is 1 for the caller's own stack, which leaves out this function itself,
    // and 0 for another coroutine, where it isn't on the stack.
    if (lua_isnoneornil(state, at) || lua_isstring(state, at))
        PushTraced(state, of, lua_tostring(state, at), luaL_optint(state, at + 1, of == state));
    else
        lua_pushvalue(state, at);
    return 1;
}

// Error values such as tables become text first, since `TraceForScripts` would return them without
// a traceback.
int AddTraceback(lua_State* state) {
    if (!lua_isstring(state, 1)) {
        lua_getglobal(state, "tostring");
        lua_insert(state, 1);
        lua_call(state, 1, 1);
    }
    return TraceForScripts(state);
}

// Lua limits its own stack, but not the C stack that its functions use when they call each other without end.
struct Level {
    explicit Level(lua_State* state) {
        // The test comes before the counting: if the constructor raises an error, no destructor
        // runs, and a level already counted would never be taken back.
        if (callDepth >= deepestCall) luaL_error(state, "stack overflow");
        ++callDepth;
    }
    ~Level() { --callDepth; }
};

// Implements `string.gsub`, which may call a function for each match. A level takes 8 KB.
lua_CFunction replaceAll;
int ReplaceAll(lua_State* state) {
    const Level level(state);
    return replaceAll(state);
}

// The library's own function is upvalue 1. It is put below the arguments and called with them, so
// afterwards the stack holds nothing but its results, and the top is their number.
int CallUpvalue(lua_State* state, int results) {
    lua_pushvalue(state, lua_upvalueindex(1));
    lua_insert(state, 1);
    lua_call(state, lua_gettop(state) - 1, results);
    return lua_gettop(state);
}

// Implements `coroutine.resume` and the functions made by `coroutine.wrap`.
int Resume(lua_State* state) {
    const Level level(state);
    return CallUpvalue(state, LUA_MULTRET);
}
// The library returns the function that resumes the new coroutine. It becomes the upvalue of
// `Resume`, so that calling it counts as a level too.
int Wrap(lua_State* state) {
    CallUpvalue(state, 1);
    lua_pushcclosure(state, Resume, 1);
    return 1;
}

// Lua takes a name that begins with "@" as that of a file. "base/start" becomes "@base/start.lua",
// and a path that has the ending keeps it as it is.
std::string ChunkName(std::string_view path) {
    const bool hasEnding = path.size() > 4 && path.substr(path.size() - 4) == ".lua";
    return "@" + std::string(path) + (hasEnding ? "" : ".lua");
}

} // namespace

bool IsTraced(std::string_view message) { return message.find("\nstack traceback:") != message.npos; }

// A message that has a traceback stays as it is. An error that passes through several levels thus
// keeps the first one, which shows where it arose.
void PushTraced(lua_State* state, lua_State* of, const char* message, int level) {
    if (message && IsTraced(message))
        lua_pushstring(state, message);
    else
        luaL_traceback(state, of, message, level);
}

void RaiseTraced(lua_State* of, const char* message) {
    PushTraced(running, of, message, 0);
    // The error object must be made before the pop, since Lua may free the text once it is off the
    // stack.
    const ScriptError error(lua_tostring(running, -1));
    lua_pop(running, 1);
    throw error;
}

State::State(Reader& files)
    : state(main ? throw std::logic_error("a script state is open already") : luaL_newstate()), running(Script::running), files(files) {
    running = state;
    // Must come before the first `Keep`. What was kept belonged to the state before and means
    // nothing in this one.
    kept = {};
    main = this;
    References::Open();
    luaL_openlibs(state);
    lua_pushcfunction(state, AddTraceback);
    kept.onError = Keep(state);
    lua_getglobal(state, "debug");
    lua_pushcfunction(state, TraceForScripts);
    lua_setfield(state, -2, "traceback");
    lua_getglobal(state, "string");
    lua_getfield(state, -1, "gsub");
    // The original must be read before the field is overwritten, for `ReplaceAll` calls it.
    replaceAll = lua_tocfunction(state, -1);
    lua_pushcfunction(state, ReplaceAll);
    lua_setfield(state, -3, "gsub");
    lua_getglobal(state, "coroutine");
    for (const auto& [name, function] : {std::pair{"resume", &Resume}, {"wrap", &Wrap}}) {
        lua_getfield(state, -1, name);
        lua_pushcclosure(state, function, 1);
        lua_setfield(state, -2, name);
    }
    // Removes `debug`, `string`, the old `gsub` and `coroutine`.
    lua_pop(state, 4);
    MakeReferences(state);
    MakeHandles(state);
    lua_newtable(state);
    kept.enumerations = Keep(state);
    MakeGlobals(state);
    MakePlainMembers(state);
    MakeClasses(state);
    MakeValues(state);
    MakeRoutines(state);

    Modules::EnterClass("Sys", "Object", "Sys.Object");
    Modules::EnterClass("Engine", "Object", "Engine.Object");
    OpenStruct(state);
    lua_getglobal(state, "package");
    lua_getfield(state, -1, "preload");
    // These are opened at the first `require`: the set-up chunk keeps Lua's first loader, which
    // looks into `package.preload`.
    constexpr luaL_Reg onRequire[] = {
        {"mime.core", luaopen_mime_core}, {"socket.core", luaopen_socket_core}, {"lpeg", luaopen_lpeg}, {"pb", OpenPb}};
    for (const auto& [name, open] : onRequire) {
        lua_pushcfunction(state, open);
        lua_setfield(state, -2, name);
    }
    lua_getfield(state, -2, "loaded");
    // These are opened now and entered in `package.loaded`, where `require` finds them without a
    // loader.
    constexpr luaL_Reg atOnce[] = {{"cjson", luaopen_cjson}, {"cjson.safe", luaopen_cjson_safe}};
    for (const auto& [name, open] : atOnce) {
        lua_pushcfunction(state, open);
        lua_call(state, 0, 1);
        lua_setfield(state, -2, name);
    }
    lua_settop(state, 0);

    // An empty result reaches the loader as nil, and it then reports that there is no script.
    // `first` is the spelling under which the same path, apart from upper and lower case, was
    // loaded before. Lua's module names respect case, so another spelling runs the file again,
    // hence the warning.
    SetGlobal(
        "read_script", +[](std::string_view path, std::string_view first) -> std::optional<Function> {
            const auto chunk = main->files.Read(path);
            if (!chunk) return {};
            if (first != path)
                Engine::Debug::LogWarning(
                    Engine::Format("[Script]{0} is loaded a second time, as elsewhere it is written {1}", path, first));
            return main->Load(*chunk, ChunkName(path), ChunkKind::Any);
        });
    // Has to follow `SetGlobal`, because the chunk takes `read_script` into a local and removes
    // the global. The function it returns looks up the named global table at every call, so a
    // script may replace that table later.
    fire = Load(setUp, "=(set up)", ChunkKind::Any).Call<Function>();
}

void State::Close() {
    // Makes a second call harmless, and leaves another state alone that has been opened since.
    if (main != this) return;
    if (callDepth) {
        Engine::Debug::LogError("[Script]the state cannot close while a script is running");
        return;
    }
    main = nullptr;
    running = nullptr;
    ForgetBridges();
    References::Close();
    // Closing runs the finalizers of the userdata that are left. By then `main` and `running` are
    // null and the references are closed, and the handles are released only afterwards.
    lua_close(state);
    ReleaseHandles(true);
}

// The name must begin with "@" or "=", Lua's marks for a file and for a literal name. The
// `Function` gets it without that mark. `ChunkKind::Text` refuses precompiled chunks, and a chunk
// that doesn't compile raises `ScriptError` with Lua's message.
Function State::Load(std::string_view chunk, const std::string& name, ChunkKind kind) {
    if (luaL_loadbufferx(running, chunk.data(), chunk.size(), name.c_str(), kind == ChunkKind::Text ? "t" : "bt")) {
        const std::string message = lua_tostring(running, -1);
        lua_pop(running, 1);
        throw ScriptError(message);
    }
    Function function(Reference(running, lua_gettop(running)), name.substr(1));
    lua_pop(running, 1);
    return function;
}

void State::Start() { RunFile("base/start"); }

void State::RunFile(std::string_view path) {
    const auto chunk = files.Read(path);
    if (!chunk) throw ScriptError("there is no script '" + std::string(path) + "'");
    Load(*chunk, ChunkName(path), ChunkKind::Any).Call();
}

void State::Run(std::string_view chunk, std::string_view name, ChunkKind kind) { Load(chunk, "=" + std::string(name), kind).Call(); }

// The chunk gets an empty table as its environment, so it sees neither the globals nor the
// libraries, and what it sets stays in that table. The environment belongs to the function itself,
// so it still holds when `Call` pushes the function again.
Table State::RunAlone(std::string_view text, std::string_view name) {
    const Function chunk = Load(text, "=" + std::string(name), ChunkKind::Text);
    chunk.Push(running);
    lua_newtable(running);
    lua_setfenv(running, -2);
    lua_pop(running, 1);
    return chunk.Call<Table>();
}

// Pushes the value, or nil if there is none.
bool State::PushPath(std::string_view path) {
    // For "A.b" the globals are replaced by `A` and that by its `b`, so one value is left whatever
    // happens, and callers pop exactly one. If `A` is no table, the loop ends with "b" left over
    // and the result is false. Raw access keeps metamethods of the tables from running.
    lua_pushvalue(running, LUA_GLOBALSINDEX);
    while (!path.empty() && lua_istable(running, -1)) {
        const size_t end = path.find('.');
        const std::string_view name = path.substr(0, end);
        lua_pushlstring(running, name.data(), name.size());
        lua_rawget(running, -2);
        lua_remove(running, -2);
        path = end == std::string_view::npos ? "" : path.substr(end + 1);
    }
    return path.empty();
}

Function State::Find(std::string_view path) {
    // An empty result still carries the path as its name.
    Function found({}, std::string(path));
    if (PushPath(path) && lua_isfunction(running, -1))
        found = Function(Reference(running, lua_gettop(running)), std::string(path));
    else
        Engine::Debug::LogWarning("[Script]there is no function " + std::string(path));
    lua_pop(running, 1);
    return found;
}

Table State::FindTable(std::string_view path) {
    Table found;
    if (PushPath(path) && lua_istable(running, -1)) found = Table(Reference(running, lua_gettop(running)));
    lua_pop(running, 1);
    return found;
}

void State::TakeGlobal(std::string_view path) {
    const size_t dot = path.rfind('.');
    // "A.B.f" is split into "A.B" and "f". Without a dot, `npos + 1` is 0, so the whole path is
    // the name and the module is empty.
    Modules::Enter(dot == path.npos ? "" : path.substr(0, dot), path.substr(dot + 1));
}

void State::SetGlobalFunction(const Member& line) {
    // `PushMember` gets this copy and not the caller's `line`, which may be a temporary.
    Member& member = globals.emplace_back(line);
    member.owner = &global;
    PushMember(running, member);
    TakeGlobal(member.name);
}

void State::Collect() {
    ReleaseHandles(false);
    References::Collect(state);
    if (!lua_gc(state, LUA_GCISRUNNING, 0)) return; // scripts have stopped it, and a step would set it going again
    constexpr size_t much = 1 << 20;
    if (weight < much) return;
    // Spreads the work over several calls, and `part` is never above `weight`, which is at least 1
    // MB here. With 64 MB the step is 2 MB and 62 MB remain; with 8 MB it is the minimum of 1 MB.
    // Lua takes the size in KB and returns 1 when the step ends a cycle, and then the count starts
    // anew.
    const size_t part = std::max(much, weight / 32); // else the frame in which a large picture comes would take long
    const bool isRound = lua_gc(state, LUA_GCSTEP, static_cast<int>(part / 1024)) == 1;
    weight = isRound ? 0 : weight - part;
}

void State::CollectSome() { ReleaseHandles(false); }

std::string State::Traceback() const {
    luaL_traceback(running, running, nullptr, 1);
    const std::string text = lua_tostring(running, -1);
    lua_pop(running, 1);
    return text;
}

Caller State::Where(int level) const {
    lua_Debug caller;
    if (!lua_getstack(running, level, &caller)) return {};
    lua_getinfo(running, "Sl", &caller);
    // Adding the comparison skips the leading mark: "@base/start.lua" gives "base/start.lua". For
    // a C function the result is "[C]" with line -1.
    return {caller.source + (caller.source[0] == '@' || caller.source[0] == '='), caller.currentline};
}

void State::Weigh(Sys::Object& object) {
    const size_t bytes = weightOf ? weightOf(object) : 0;
    if (!bytes) return;
    // With `lastWeighed` at 40, object 41 is counted once and ignored when it comes again. Objects
    // without a number are counted at each call.
    const int32_t number = Engine::ObjectHeader::Of(&object).id; // which rises from each engine object to the next
    if (number && number <= lastWeighed) return;                 // a script has had it before, or somebody else has made it
    lastWeighed = std::max(lastWeighed, number);
    weight += bytes;
}

// Covers only Lua's own memory, not the bytes that `Weigh` adds up.
int State::GetMemoryKB() const { return lua_gc(state, LUA_GCCOUNT, 0); }
void State::CollectGarbage() { lua_gc(running, LUA_GCCOLLECT, 0); }

struct Hooks {
    static void OnCall(lua_State* state, lua_Debug* call) {
        if (!lua_getinfo(state, "nS", call)) return;
        State::main->hook({call->event != LUA_HOOKCALL, call->name ? call->name : "", call->short_src, call->linedefined});
    }
};

// Compiled code calls no hooks, so it is switched off while there is one.
void State::SetCallHook(CallHook wanted) {
    hook = std::move(wanted);
    luaJIT_setmode(state, 0, LUAJIT_MODE_ENGINE | (hook ? LUAJIT_MODE_OFF : LUAJIT_MODE_ON));
    // Switching the compiler off doesn't remove finished machine code, which would go on without
    // calling the hook. The flush discards it.
    luaJIT_setmode(state, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_FLUSH);
    PlainMembers::SetUsed(state, !hook);
    // An empty `wanted` ends up here with a null function and mask 0, which removes the hook.
    lua_sethook(state, hook ? Hooks::OnCall : nullptr, hook ? LUA_MASKCALL | LUA_MASKRET : 0, 0);
}

} // namespace Script
