/*
 * Gives scripts the basic things of the runtime: type objects, the text and equality of handles,
 * access to arrays and enumerators, the members of base objects and a few global functions.
 * `MakeGlobals` keeps the two handle functions in `kept` and registers the globals, while the
 * `Bind` functions fill the class tables. Array elements travel by the stack of `running`: `Push`
 * leaves one on top, and `Top` returns its position, not a copy.
 */
#include "script/RuntimeClasses.h"

#include "engine/object/Items.h"
#include "engine/object/Type.h"

#include <charconv>

namespace Script {

ENGINE_DESCRIBE(TypeObject) {}

// `PushType` makes a new object at every call, so two results for one class differ in address.
// They are equal if both the class and the struct agree, one of which is null.
bool TypeObject::Equals(const Sys::Object& other) const {
    if (&other.GetType() != &StaticType()) return false;
    const auto& known = static_cast<const TypeObject&>(other);
    return known.type == type && known.value == value;
}

int PushType(lua_State* state, const Engine::Type& type) { return PushObject(state, Engine::New<TypeObject>(&type).Get()); }

// Accepts a type object or a class table. A type object that stands for a struct has no `type` and
// ends in the error, as does a class table without one. The last line relies on `RaiseWrong` not
// returning.
const Engine::Type* ReadType(lua_State* state, int at) {
    if (const auto* object = ObjectAt<TypeObject>(state, at); object && object->type) return object->type;
    const Class* type = lua_istable(state, at) ? ClassAt(state, at) : nullptr;
    if (lua_isnil(state, at))
        throw WrongValue(at, "type expected, got nil: some classes exist only after their `require`, such as \"Engine.Rigidbody\"");
    if (!type || !type->type) RaiseWrong(state, at, "type");
    return type->type;
}

namespace {

// How handles are printed and compared.
int ToText(lua_State* state) {
    const Handle* handle = Handle::At(state, 1);
    const Sys::Object* object = handle ? handle->object.Get() : nullptr;
    return object ? PushText(state, object->ToString()) : PushNothing(state);
}
int AreEqual(lua_State* state) {
    const Handle *left = Handle::At(state, 1), *right = Handle::At(state, 2);
    const Sys::Object* a = left ? left->object.Get() : nullptr;
    const Sys::Object* b = right ? right->object.Get() : nullptr;
    // Two handles without objects are equal, since both pointers are null. If only one is null,
    // the result is false and `Equals` isn't called.
    return PushBool(state, a == b || (a && b && a->Equals(*b)));
}

// A userdata without content, whose metatable is the last argument.
int CreateConfig(lua_State* state) {
    luaL_checktype(state, -1, LUA_TTABLE);
    PushKept(state, kept.metatables);
    lua_pushvalue(state, -2);
    // The metatable itself is the key of this lookup. A true value means that native objects use
    // it, and a userdata made here has no content that could pass for such an object.
    lua_rawget(state, -2);
    if (lua_toboolean(state, -1)) return luaL_error(state, "this metatable belongs to native objects");
    // Drops the lookup's result and the kept table, so that the metatable is on top again.
    lua_pop(state, 2);
    lua_newuserdata(state, 0);
    // Brings the metatable above the userdata, where `lua_setmetatable` takes it. The userdata
    // then remains as the result.
    lua_insert(state, -2);
    lua_setmetatable(state, -2);
    return 1;
}

int IsNilGlobal(lua_State* state) { return PushBool(state, IsNil(state, 1)); }
int TypeOf(lua_State* state) {
    const Class* type = lua_istable(state, 1) ? ClassAt(state, 1) : nullptr;
    // Structs are handled first, because `ReadType` would refuse a class table that has no native
    // class.
    if (type && type->value) return PushObject(state, Engine::New<TypeObject>(nullptr, type->value).Get());
    return PushType(state, *ReadType(state, 1));
}

// Makes a value from a number, a 64-bit value or the digits of a text.
template <class T> int Make64(lua_State* state) {
    T value = 0;
    if (lua_type(state, 1) == LUA_TSTRING) {
        const std::string_view text = ReadText(state, 1);
        const auto end = std::from_chars(text.data(), text.data() + text.size(), value);
        // The text must be used up to its end: "12a" yields 12 but stops before the "a", and is
        // refused. So are an empty text, "-1" for an unsigned value and digits that overflow the
        // type. Text is accepted at all because a Lua number is exact only up to 2^53.
        if (end.ec != std::errc() || end.ptr != text.data() + text.size())
            throw std::invalid_argument("no whole number: " + std::string(text));
    } else {
        value = Conversion<T>::Read(state, 1, Conversion<T>::parameter);
    }
    return Conversion<T>::Push(state, value, Conversion<T>::parameter);
}

// Indices count from zero: a length of 3 allows 0 to 2.
void Check(const Array& array, int index) {
    if (index < 0 || index >= array.GetLength()) throw Engine::WrongIndex(index, static_cast<size_t>(array.GetLength()), "Length");
}

StackValue ToTable(Array& array) {
    lua_createtable(running, array.GetLength(), 0);
    for (int i = 0; i < array.GetLength(); ++i) {
        array.Push(running, i);
        // Shifts from native to Lua counting: element 0 gets key 1, so three elements fill the
        // keys 1 to 3. The call also pops the element, which leaves the table on top for the next
        // round and for `Top`.
        lua_rawseti(running, -2, i + 1);
    }
    return Top();
}

void Bind(ClassTable<Array>& type) {
    type.Function("ToTable", &ToTable)
        .Function("ToText", [](Array& array) { return array.Bytes(); })
        .Function("__len", [](Array& array, StackValue) { return array.GetLength(); })
        .ReadOnly("Length", &Array::GetLength)
        .ReadOnly("Count", &Array::GetLength) // native code sees it as a list
        .Index(
            [](Array& array, int index) {
                Check(array, index);
                array.Push(running, index);
                return Top();
            },
            [](Array& array, int index, StackValue value) {
                Check(array, index);
                array.Set(running, index, value.at);
            });
}
EXPOSE(ClassTable, Array)

void Bind(ClassTable<Enumerator>& type) {
    type.Function("MoveNext", &Enumerator::MoveNext).ReadOnly("Current", [](Enumerator& enumerator) {
        // The enumerator's index is checked at each reading, so that `Current` raises an error
        // when the index lies outside the array.
        Check(*enumerator.array, enumerator.index);
        enumerator.array->Push(running, enumerator.index);
        return Top();
    });
}
EXPOSE(ClassTable, Enumerator)

void Bind(ClassTable<TypeObject>& type) {
    type.ReadOnly("Name",
                  [](TypeObject& object) {
                      // A struct has only its full name, so the part after the last dot is taken:
                      // "A.B" gives "B". Without a dot `rfind` returns `npos`, and adding 1 makes
                      // it 0, which keeps the whole name.
                      const std::string name = object.ToString();
                      return object.type ? std::string(object.type->name) : name.substr(name.rfind('.') + 1);
                  })
        .ReadOnly("FullName", &TypeObject::ToString)
        .Equality();
}
EXPOSE(ClassTable, TypeObject)

void Bind(ClassTable<Sys::Object>& type) {
    type.Function("ToString", &Sys::Object::ToString)
        .Function("Equals", [](Sys::Object& object, Sys::Object* other) { return other && object.Equals(*other); })
        .Function("GetHashCode", &Sys::Object::GetHashCode)
        .Function("GetType", [](Sys::Object& object) {
            // A boxed struct reports the struct's type, not the class of the box around it.
            const Box* box = Box::Of(&object);
            return box ? Engine::New<TypeObject>(nullptr, &box->valueType) : Engine::New<TypeObject>(&object.GetType());
        });
}
EXPOSE(ClassTable, Sys::Object)

void Bind(ClassTable<Engine::Object>& type) {
    type.Function("GetInstanceID", &Engine::Object::GetInstanceID).Variable("name", &Engine::Object::GetName, &Engine::Object::SetName);
}
EXPOSE(ClassTable, Engine::Object)

// For functions of the base scripts: names the line that has called them.
int WarnCaller(lua_State* state) { return WarnHere(state, luaL_checkstring(state, 1), 2), 0; }

} // namespace

void MakeGlobals(lua_State* state) {
    lua_pushcfunction(state, Guarded<ToText>);
    kept.text = Keep(state);
    lua_pushcfunction(state, Guarded<AreEqual>);
    kept.equal = Keep(state);
    // `TypeOf` and `Make64` throw C++ exceptions and are therefore registered through `Guarded`.
    // `CreateConfig` and `WarnCaller` report wrong arguments by Lua's own errors.
    constexpr luaL_Reg globals[] = {{"IsNil", IsNilGlobal},
                                    {"typeof", Guarded<TypeOf>},
                                    {"int64", Guarded<Make64<int64_t>>},
                                    {"uint64", Guarded<Make64<uint64_t>>},
                                    {"create_cfg_ud", CreateConfig},
                                    {"warn_caller", WarnCaller}};
    for (const auto& [name, function] : globals) lua_register(state, name, function);
}

} // namespace Script
