/*
 * Lets code compiled by LuaJIT call simple native members through its FFI, without the Lua stack.
 * Wrap describes a member by a form, and the Lua text builds one maker of wrappers for each form.
 * A wrapper checks its arguments, writes them to `words` and calls CallPlain. It then reads the
 * result from `words`, raises the stored failure, or falls back on the ordinary function. As
 * `words` is shared, a member must not call scripts, which could overwrite it before the result is
 * read.
 */
#include "script/PlainMembers.h"

#include "script/ClassTable.h"
#include "script/Lua.h"

namespace Script {

namespace {

// Writes the functions that scripts call. Members of the same form share one text. A form has a letter for the result and for each
// argument, and "*" if the arguments must be counted.
constexpr const char* functions = R"lua(
    if not jit.status() then return end
    local ffi = require "ffi"
    local words, call, raise, metatables = ...
    words, call = ffi.cast("double*", words), ffi.cast("int (*)(const void*, void*)", call)

    -- A stands for the argument, P for its index in `words`.
    local test = {o = "type(A) == 'userdata' and metatables[getmetatable(A)]", n = "type(A) == 'number'", b = "type(A) == 'boolean'"}
    local store = {o = "", n = "words[P] = A", b = "words[P] = A and 1 or 0"}
    local result = {v = "", n = "words[0]", b = "words[0] ~= 0"}
    for kind, vector in pairs {["2"] = "Vector2 xy", ["3"] = "Vector3 xyz", ["4"] = "Vector4 xyzw", q = "Quaternion xyzw", c = "Color rgba"} do
        local name, names = vector:match "(%w+) (%w+)"
        local tests, stores, results = "type(A) == 'table'", "", ""
        for i = 1, #names do
            local part = names:sub(i, i)
            tests = tests .. " and type(rawget(A, '" .. part .. "')) == 'number'"
            stores = stores .. " words[P + " .. i - 1 .. "] = rawget(A, '" .. part .. "')"
            results = results .. part .. " = words[" .. i - 1 .. "], "
        end
        test[kind], store[kind], result[kind] = tests, stores, "setmetatable({" .. results .. "}, metatables." .. name .. ")"
    end

    local function write(form)
        local isCounted, names, tests, stores = form:sub(-1) == "*", {}, {"metatables.areUsed"}, {}
        form = form:gsub("%*", "")
        for i = 1, #form - 1 do
            local kind = form:sub(i + 1, i + 1)
            names[i] = "a" .. i
            tests[i + 1] = test[kind]:gsub("A", names[i])
            stores[i] = store[kind]:gsub("A", names[i]):gsub("P", i * 4)
        end
        local list = table.concat(names, ", ")
        if isCounted then table.insert(tests, 1, "select('#', ...) == " .. #names) end
        return (([[
            local words, call, raise, metatables, type, select, rawget, getmetatable, setmetatable = ...
            return function(member, ordinary)
                return function(ARGUMENTS)
                    NAMES
                    if TESTS then
                        STORES
                        local outcome = call(member, OBJECT)
                        if outcome == 0 then return RESULT end
                        if outcome == 1 then return raise() end
                    end
                    return ordinary(ARGUMENTS)
                end
            end]]):gsub("%u%u+", {
                ARGUMENTS = isCounted and "..." or list,
                NAMES = isCounted and list ~= "" and "local " .. list .. " = ..." or "",
                TESTS = table.concat(tests, " and "),
                STORES = table.concat(stores, " "),
                OBJECT = form:sub(2, 2) == "o" and "a1" or "nil",
                RESULT = result[form:sub(1, 1)]}))
    end

    local cast, address, makers = ffi.cast, ffi.typeof "const void*", {}
    return function(ordinary, member, form)
        local make = makers[form]
        if not make then
            make = loadstring(write(form), "=(members)")(words, call, raise, metatables, type, select, rawget, getmetatable, setmetatable)
            makers[form] = make
        end
        return make(cast(address, member), ordinary)
    end
)lua";

// Kept between two calls: CallPlain can't raise a Lua error itself, so it returns Failed and the
// wrapper then calls Raise.
std::string failure; // what the member has raised

int Raise(lua_State* state) {
    PushError(state, failure);
    return lua_error(state);
}

// The Lua text compares these with 0 and 1, so their order matters. Any other outcome leads to the
// ordinary function.
enum Outcome : int { Done, Failed, NotCalled };

// Compiled Lua calls this. No exception may leave it.
Outcome CallPlain(Member* member, const Handle* handle) noexcept {
    // A member found to call scripts has lost `isPlain`, but its wrapper still exists and must be
    // turned away here.
    if (!running.IsOpen() || !member->isPlain) return NotCalled;
    struct Turn {
        explicit Turn(Member* member) { running.plain = member; }
        // The destructor clears `plain` on every way out, exceptions included, so that it never
        // names a member that has finished.
        ~Turn() { running.plain = nullptr; }
    } turn(member);
    try {
        // Without a suitable object nothing has run yet, so the ordinary function can take over
        // and word the error. `handle` is null for members without an object and isn't read then.
        if (member->hasObject && !(PlainMembers::object = TargetIn(handle->object.Get(), *member->owner))) return NotCalled;
        // The null state makes the shared code use `words` and `object`. The number of results is
        // ignored, because the form already tells the wrapper what to read.
        member->call(nullptr, *member);
        return Done;
    } catch (const std::exception& error) {
        failure = error.what();
    } catch (...) {
        failure = "C++ exception";
    }
    return Failed;
}

char LetterOf(Kind kind) {
    // The letters must match the keys of the tables in the Lua text. 0 marks a kind that can't be
    // passed this way.
    switch (kind) {
    case Kind::Nothing: return 'v';
    case Kind::Number: return 'n';
    case Kind::Bool: return 'b';
    case Kind::Vector2: return '2';
    case Kind::Vector3: return '3';
    case Kind::Vector4: return '4';
    case Kind::Quaternion: return 'q';
    case Kind::Color: return 'c';
    default: return 0;
    }
}

// Returns "" if the member isn't plain.
std::string FormOf(const Member& member) {
    // Row 0 of `words` is for the result and each argument has a row of its own, also the object,
    // so at most seven fit.
    if (!member.isPlain || member.count + member.hasObject >= static_cast<int>(std::size(PlainMembers::words))) return {};
    const bool sets = member.role == Role::Set || member.role == Role::StaticSet;
    // A method that takes a Vector3 and a bool and returns a number has the form "no3b*". The
    // object has row 1, so the vector's z is words[10] and the bool words[12]. Setters return
    // nothing, whatever their first entry says.
    std::string form(1, sets ? 'v' : LetterOf(member.parameters[0].kind));
    if (member.hasObject) form += 'o';
    for (int i = 1; i <= member.count; ++i) form += LetterOf(member.parameters[i].kind);
    // Lua drops surplus arguments and fills lacking ones with nil. Counting them sends such calls
    // to the ordinary function, which picks another overload or reports the error.
    if (member.role == Role::Function || member.role == Role::Indexer) form += '*';
    // One kind without a letter rules out the whole member.
    return form.find('\0') == form.npos ? form : "";
}

// Returns whether arguments of this form always select this one of several overloads. It must be the first that takes so many arguments
// and, if there are vectors, the only one: they would have to be told from other tables.
bool IsMeant(const Member& member, const std::string& form, const Member& first) {
    // The search starts at 1 to skip the result, which plays no part in choosing an overload.
    const bool hasVectors = form.find_first_of("234qc", 1) != form.npos;
    bool isBehind = false;
    for (const Member* other = &first; other; other = other->next) {
        // With overloads (number) and (bool), only the first gets a wrapper: a later one must not
        // be called before an earlier one of the same length has been tried. The bool then fails
        // the wrapper's type test and takes the ordinary way.
        if (other == &member)
            isBehind = true;
        else if (Takes(*other, member.count + member.hasObject) && (!isBehind || hasVectors))
            return false;
    }
    return true;
}

} // namespace

void MakePlainMembers(lua_State* state) {
    luaL_loadbuffer(state, functions, std::strlen(functions), "=(members)");
    // The order of these four values is that of `words, call, raise, metatables` in the Lua text.
    lua_pushlightuserdata(state, PlainMembers::words);
    lua_pushlightuserdata(state, reinterpret_cast<void*>(&CallPlain));
    lua_pushcfunction(state, Raise);
    PushKept(state, kept.metatables);
    // If the JIT is off, the text returns nothing and the result is nil. Wrap then finds no
    // positive number in `plainMember` and leaves all functions as they are.
    lua_call(state, 4, 1);
    kept.plainMember = Keep(state);
    PlainMembers::SetUsed(state, true);
}

void PlainMembers::SetUsed(lua_State* state, bool areUsed) {
    // Wrappers look up this flag at each call, so a change also reaches those made earlier.
    PushKept(state, kept.metatables);
    lua_pushboolean(state, areUsed);
    lua_setfield(state, -2, "areUsed");
    lua_pop(state, 1);
}

void PlainMembers::Wrap(lua_State* state, const Member& first) {
    if (kept.plainMember <= 0) return;
    // Each round wraps the function left by the round before, so a call that one wrapper declines
    // goes on to the next and finally to the ordinary function.
    for (const Member* member = &first; member; member = member->next) {
        const std::string form = FormOf(*member);
        if (form.empty() || !IsMeant(*member, form, first)) continue;
        PushKept(state, kept.plainMember);
        // Moves the maker below the function, which thereby becomes its first argument.
        lua_insert(state, -2);
        lua_pushlightuserdata(state, const_cast<Member*>(member));
        lua_pushlstring(state, form.data(), form.size());
        lua_call(state, 3, 1);
    }
}

} // namespace Script
