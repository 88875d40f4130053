/*
 * Turns described fields into script members without a hand-written accessor for each. AddFields
 * looks up each name, lets Find choose a getter and setter by the field's type, and registers both
 * with a Stored target. When a script uses the member, the accessor takes the offset from that
 * target and reaches the memory inside the object. References, enumerations and plain values each
 * have their own kind of accessor.
 */
#include "engine/object/Type.h"
#include "engine/object/text/Text.h"
#include "script/ClassTable.h"

#include <map>

// Gives scripts the members that a class describes for scenes.

namespace Script {

namespace {

struct Stored {
    ptrdiff_t offset; // a member pointer holds the same, so `GetField` and `SetField` work here, too
    const Engine::ValueType* type;
};

// The base is initialized first, so the offset is ready when the address is computed: an object at
// 0x1000 with offset 24 gives 0x1018.
struct StoredValue : Stored {
    void* value;

    StoredValue(lua_State* state, const Member& member)
        : Stored(member.Target<Stored>()), value(reinterpret_cast<char*>(TargetObject(state, member)) + offset) {}
};

int GetReference(lua_State* state, const Member& member) {
    const StoredValue stored(state, member);
    return PushObject(state, stored.type->get(stored.value));
}
int SetReference(lua_State* state, const Member& member) {
    const StoredValue stored(state, member);
    stored.type->set(stored.value, ReadObject(state, 2, *stored.type->type));
    return 0;
}

// Copies at most four bytes into a zeroed number, so on a little-endian machine a one-byte field
// holding 200 reads as 200, without stray upper bytes.
int GetEnumeration(lua_State* state, const Member& member) {
    const StoredValue stored(state, member);
    int32_t number = 0;
    std::memcpy(&number, stored.value, std::min<size_t>(stored.type->size, sizeof(number)));
    return PushEnumeration(state, number, *stored.type->enumeration);
}
int SetEnumeration(lua_State* state, const Member& member) {
    const StoredValue stored(state, member);
    // Raises on a wrong value before anything is written, so the field then keeps its old content.
    const int64_t number = ReadEnumeration(state, 2, *stored.type->enumeration);
    // Writes just the field's own width, the low bytes on a little-endian machine; more would
    // overwrite the neighbouring members.
    std::memcpy(stored.value, &number, stored.type->size);
    return 0;
}

struct Access {
    int (*get)(lua_State*, const Member&);
    int (*set)(lua_State*, const Member&);
    const Parameter* parameters; // the result, then the new value
};
template <class V> std::pair<const Engine::Kind, Access> AccessTo() {
    return {Engine::KindOf<V>(), {&GetField<V>, &SetField<V>, Signature<V, V>::parameters}};
}

// Returns null for a type that scripts can't use. The results point to static data, so they stay
// valid after the call.
const Access* Find(const Engine::ValueType& type) {
    using namespace Engine;
    static constexpr Parameter object[] = {{Script::Kind::Object}, {Script::Kind::Object}};
    static constexpr Parameter enumeration[] = {{Script::Kind::Enumeration}, {Script::Kind::Enumeration}};
    static const Access references{&GetReference, &SetReference, object}, enumerations{&GetEnumeration, &SetEnumeration, enumeration};
    static const std::map<Engine::Kind, Access> values{
        AccessTo<bool>(),     AccessTo<int32_t>(), AccessTo<uint32_t>(), AccessTo<int64_t>(),
        AccessTo<uint64_t>(), AccessTo<float>(),   AccessTo<double>(),   AccessTo<std::string>(),
        AccessTo<Vector2>(),  AccessTo<Vector3>(), AccessTo<Vector4>(),  AccessTo<Quaternion>(),
        AccessTo<Color>(),    AccessTo<Rect>(),    AccessTo<Bounds>(),   AccessTo<LayerMask>()};
    if (type.get) return &references;
    if (type.enumeration) return &enumerations;
    const auto found = values.find(type.kind);
    return found == values.end() ? nullptr : &found->second;
}

} // namespace

// Names are separated by single spaces; "speed target" adds four members, a getter and a setter
// for each. An unknown or unsupported name throws, and the names before it are already added by
// then.
void TableBase::AddFields(const Engine::Type& type, std::string_view names) {
    for (const std::string_view name : Engine::Split(names, ' ')) {
        const Engine::Field* field = type.FindField(name);
        const Access* access = field ? Find(*field->type) : nullptr;
        if (!access) throw std::logic_error(Engine::Format("{0} describes no field '{1}' that scripts can use", type.fullName, name));
        const Stored target{field->offset, field->type};
        Add(field->name.data(), Role::Get, true, 0, access->parameters, access->get, target);
        Add(field->name.data(), Role::Set, true, 1, access->parameters, access->set, target);
    }
}

} // namespace Script
