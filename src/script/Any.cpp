/*
 * Moves values whose type is known only at run time between Lua and C++, and turns them into text.
 * `ReadAny` copies a stack value into the variant of `Any`, functions and tables as references,
 * and `PushAny` visits the variant to push it back through the `Push` overloads. Text takes two
 * ways: `Print` walks the Lua stack directly and writes out tables, while `Any::ToString` formats
 * the C++ value and asks the script function `tostring` for functions, tables and vectors. `Print`
 * needs absolute stack indices, as it pushes values before it uses its index again.
 */
#include "script/Any.h"

#include "engine/object/maths/Maths.h"
#include "engine/object/text/Format.h"
#include "script/Enumerations.h"
#include "script/Lua.h"
#include "script/State.h"

namespace Script {

namespace {

void Print(lua_State* state, int at, int depth, std::string& text) {
    constexpr int deepest = 4;
    const int type = lua_type(state, at);
    if (type == LUA_TSTRING || type == LUA_TNUMBER) {
        lua_pushvalue(state, at); // a copy, as converting a key to text would change the table
        text += ReadText(state, lua_gettop(state));
        lua_pop(state, 1);
    } else if (type == LUA_TNIL || type == LUA_TNONE) {
        text += "nil";
    } else if (type == LUA_TBOOLEAN) {
        text += lua_toboolean(state, at) ? "true" : "false";
    } else if (Fits(state, at, {Kind::Int64})) {
        // `luaL_callmeta` pushes a result only if the value has this metamethod; the pop below
        // counts on it.
        luaL_callmeta(state, at, "__tostring");
        text += ReadText(state, lua_gettop(state));
        lua_pop(state, 1);
    } else if (type != LUA_TTABLE) {
        char address[20];
        const auto* pointer = lua_topointer(state, at);
        std::snprintf(address, sizeof(address), "%lX", reinterpret_cast<unsigned long>(pointer));
        text += pointer ? std::string(luaL_typename(state, at)) + ":0x" + address : "nil";
    } else if (depth >= deepest) {
        // Tables at depths 0 to 3 are opened and the next level is cut, which also ends the walk
        // through a table that contains itself.
        text += "{...}";
    } else {
        // Each open table keeps a key and a value on the stack, and printing either needs room for
        // a copy.
        if (!lua_checkstack(state, 4)) throw std::length_error("too many values");
        text += "{";
        const char* separator = "";
        // `lua_next` sees the raw entries, so {10, true} becomes {1 = 10, 2 = true}.
        for (lua_pushnil(state); lua_next(state, at); lua_pop(state, 1)) {
            text += std::exchange(separator, ", ");
            Print(state, lua_gettop(state) - 1, depth + 1, text);
            text += " = ";
            Print(state, lua_gettop(state), depth + 1, text);
        }
        text += "}";
    }
}

std::optional<Numbers> NumbersAt(lua_State* state, int at) {
    if (!lua_getmetatable(state, at)) return {};
    lua_pop(state, 1);
    for (const Kind kind :
         {Kind::Vector2, Kind::Vector3, Kind::Vector4, Kind::Quaternion, Kind::Color, Kind::Ray, Kind::Bounds, Kind::LayerMask}) {
        if (!Fits(state, at, {kind})) continue;
        Numbers numbers{kind};
        ReadNumbers(state, at, kind, numbers.values);
        return numbers;
    }
    return {};
}

int Push(lua_State* state, const Numbers& numbers) { return PushNumbers(state, numbers.kind, numbers.values); }
int Push(lua_State* state, const Engine::Ref<Sys::Object>& object) {
    const auto* value = Engine::Cast<EnumerationValue>(object.Get()); // each state has its own objects for these
    return value ? PushEnumeration(state, value->number, value->type) : PushObject(state, object.Get());
}
template <class T> int Push(lua_State* state, const T& value) { return Conversion<T>::Push(state, value, Conversion<T>::parameter); }

std::string PrintedText(const Any& value) { return State::Main()->Find("tostring").Call<std::string>(value); }

} // namespace

Printed Conversion<Printed>::Read(lua_State* state, int at, const Parameter&) {
    Printed printed;
    Print(state, at, 0, printed.text);
    return printed;
}

bool Any::IsNothing() const {
    // An empty reference counts as nothing just as the empty variant does, but false, 0 and an
    // empty text are values.
    if (const auto* object = As<Engine::Ref<Sys::Object>>()) return !*object;
    if (const auto* function = As<Function>()) return !*function;
    if (const auto* table = As<Table>()) return !*table;
    return std::holds_alternative<std::monostate>(content);
}

std::string Any::ToString(std::string_view format) const {
    if (IsNothing()) return {};
    return std::visit(
        [&](const auto& value) -> std::string {
            using T = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<T, Function> || std::is_same_v<T, Table> || std::is_same_v<T, Numbers>)
                return PrintedText(*this);
            else if constexpr (std::is_same_v<T, std::monostate>)
                return {};
            else if constexpr (std::is_same_v<T, double>) {
                // Scripts know one kind of number; these formats are only for whole ones.
                const bool isForWholeOnes = !format.empty() && std::string_view("dDxX").find(format[0]) != format.npos;
                // With "X4", 255.0 goes on as the integer 255; with "F2" it stays a double. A
                // plain cast would be undefined beyond the range of int64_t.
                return isForWholeOnes ? Engine::ToText(Engine::Maths::Saturate<int64_t>(value), format) : Engine::ToText(value, format);
            } else
                return Engine::ToText(value, format);
        },
        content);
}

Any ReadAny(lua_State* state, int at) {
    switch (lua_type(state, at)) {
    case LUA_TNIL:
    case LUA_TNONE: return {};
    // Without the cast, the int from `lua_toboolean` would pick the constructor for plain numbers
    // and be kept as a double.
    case LUA_TBOOLEAN: return static_cast<bool>(lua_toboolean(state, at));
    case LUA_TNUMBER: return lua_tonumber(state, at);
    case LUA_TSTRING: return std::string(ReadText(state, at));
    case LUA_TFUNCTION: return Function(Reference(state, at));
    case LUA_TTABLE:
        // Must come before `Table`: a vector is also a Lua table, but as `Numbers` it is copied
        // and no longer depends on the state.
        if (const auto numbers = NumbersAt(state, at)) return *numbers;
        return Table(Reference(state, at));
    case LUA_TUSERDATA:
        if (Handle::At(state, at)) return Engine::Ref<Sys::Object>(ReadObject(state, at, Sys::Object::StaticType()));
        break;
    default:
        if (Fits(state, at, {Kind::Int64})) return ReadInt64(state, at);
    }
    // Userdata that is no handle also ends here. `RaiseWrong` must not return, as there is no
    // value to give back.
    RaiseWrong(state, at, "value");
}

int PushAny(lua_State* state, const Any& value) {
    return std::visit(
        [&](const auto& content) {
            using T = std::decay_t<decltype(content)>;
            if constexpr (std::is_same_v<T, std::monostate>)
                return PushNothing(state);
            else
                return Push(state, content);
        },
        value.Get());
}

} // namespace Script
