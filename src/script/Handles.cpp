/*
 * Connects native objects with the userdata that scripts hold. PushObject reuses an object's
 * handle while the weak table still has it, and ReadObject checks a handle's object against the
 * wanted type. When Lua collects a handle, its reference moves to a waiting list that
 * ReleaseHandles empties later. Parts of a larger value travel the same way, as boxes that know
 * their owner.
 */
#include "engine/object/Type.h"
#include "script/ClassTable.h"
#include "script/RuntimeClasses.h"
#include "script/State.h"

#include <algorithm>

namespace Script {

namespace {

// Objects that Lua's collector has dropped. They are released in small portions between the work of frames, never during a collection.
std::vector<Engine::Ref<Sys::Object>> dropped;
constexpr size_t portion = 256, tooMany = 4096;

// Lua frees the userdata's memory without running C++ destructors, so the reference has to be
// moved out here.
int DropHandle(lua_State* state) {
    Handle* handle = Handle::At(state, 1);
    if (handle && handle->object.Address()) dropped.push_back(std::move(handle->object));
    return 0;
}

} // namespace

void MakeHandles(lua_State* state) {
    lua_newtable(state);
    lua_newtable(state);
    // Weak values let the collector take a handle although this table still lists it.
    lua_pushliteral(state, "v");
    lua_setfield(state, -2, "__mode");
    lua_setmetatable(state, -2);
    kept.handles = Keep(state);
    lua_newtable(state);
    kept.metatables = Keep(state);
    lua_pushcfunction(state, DropHandle);
    kept.drop = Keep(state);
}

// Below 4096 waiting objects at most 256 go at once: of 1000, 744 remain. From 4096 on, or with
// `all`, the whole list goes.
void ReleaseHandles(bool all) {
    const size_t count = all || dropped.size() >= tooMany ? dropped.size() : std::min(dropped.size(), portion);
    // Destructors may drop more.
    const std::vector<Engine::Ref<Sys::Object>> batch(std::make_move_iterator(dropped.end() - count),
                                                      std::make_move_iterator(dropped.end()));
    // The list is shortened before the batch dies at the end of the function, so whatever
    // destructors append is kept for a later call.
    dropped.resize(dropped.size() - count);
}

// Counts the listed handle, if any, plus the references still waiting for release. Both can exist
// at once, since a dropped object may have been pushed again.
size_t State::CountHandles(const Sys::Object& object) const {
    PushKept(running, kept.handles);
    lua_pushlightuserdata(running, const_cast<Sys::Object*>(&object));
    lua_rawget(running, -2);
    const bool isKnown = !lua_isnil(running, -1);
    lua_pop(running, 2);
    return isKnown + std::ranges::count(dropped, &object, &Engine::Ref<Sys::Object>::Get);
}

int PushObject(lua_State* state, const Sys::Object* object) {
    if (!Engine::ObjectHeader::IsAlive(object)) return PushNothing(state);
    PushKept(state, kept.handles);
    lua_pushlightuserdata(state, const_cast<Sys::Object*>(object));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        new (lua_newuserdata(state, sizeof(Handle))) Handle{Handle::Mark, const_cast<Sys::Object*>(object)};
        if (const Box* box = Box::Of(object))
            PushMetatable(state, box->valueType);
        else
            PushMetatable(state, object->GetType());
        // Set only once the handle is fully built, so that the collector never finalizes raw
        // memory.
        lua_setmetatable(state, -2);
        lua_pushlightuserdata(state, const_cast<Sys::Object*>(object));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
        State::Main()->Weigh(const_cast<Sys::Object&>(*object));
    }
    lua_remove(state, -2);
    return 1;
}

// An optional argument may be nil or a handle whose object is gone; both give null. An object of
// the wrong type raises an error even then.
Sys::Object* ReadObject(lua_State* state, int at, const Engine::Type& wanted, bool isNeeded) {
    if (const Handle* handle = Handle::At(state, at)) {
        Sys::Object* object = handle->object.Get();
        if (object && object->GetType().Is(wanted)) {
            if (&wanted != &Sys::Object::StaticType()) return object;
            if (auto* delegate = Engine::Cast<DelegateObject>(object)) delegate->Keep();
            return object;
        }
        if (!object && !isNeeded) return nullptr;
    } else if (lua_isnil(state, at) && !isNeeded) {
        return nullptr;
    }
    const Class* known = Class::Of(wanted);
    const bool isOwn = known && known->type == &wanted;
    RaiseWrong(state, at, std::string(wanted.fullName), isOwn && known->isSealed);
}

// A handle whose object is gone is still userdata, which Lua itself doesn't treat as nil, so it is
// tested separately.
bool IsNil(lua_State* state, int at) {
    if (lua_isnoneornil(state, at)) return true;
    const Handle* handle = Handle::At(state, at);
    return handle && !handle->object;
}

namespace {

// Equality goes by address, because each push of the same part makes a new Part.
class Part final : public Box {
public:
    using Self = Part;
    Part(const ValueType& type, void* value, Sys::Object& owner) : Box(type, value, &owner) {}
    bool Equals(const Sys::Object& other) const override {
        const Box* box = Box::Of(&other);
        return box && box->value == value;
    }
    std::string ToString() const override { return valueType.Name(); }
};

} // namespace

int PushPart(lua_State* state, Sys::Object& owner, void* value, const ValueType& type) {
    // The temporary reference lives until PushObject returns, by which time the handle holds its
    // own.
    return PushObject(state, Engine::New<Part>(type, value, owner).Get());
}

ENGINE_DESCRIBE(Enumerator) {}
ENGINE_DESCRIBE(Box) {}
ENGINE_DESCRIBE(Array) {}

} // namespace Script
