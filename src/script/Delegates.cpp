/*
 * Carries delegates between scripts and native code. On the way in, a script function becomes a
 * Bridge, the target of an entry in a DelegateList; on the way out, a list becomes a
 * DelegateObject that keeps its functions in the Lua environment of its handle. Reading an event
 * gives an EventMarker, `+` or `-` on it gives an EventRequest, and Requested turns that into the
 * event's new list. The map of bridges is shared and must be emptied with ForgetBridges when its
 * Lua state closes.
 */
#include "script/Delegates.h"

#include "engine/object/Type.h"
#include "script/RuntimeClasses.h"

#include <unordered_map>

namespace Script {

namespace {

// Live bridges by function and table. 0 stands for no table.
std::unordered_map<uint64_t, Bridge*> bridges;
// Function 5 with table 7 gives 0x500000007. The casts to uint32_t keep a negative number from
// spreading its sign into the other half.
uint64_t KeyOf(const Reference& function, const Reference& self) {
    return static_cast<uint64_t>(static_cast<uint32_t>(function.Number())) << 32 | static_cast<uint32_t>(self.Number());
}

} // namespace

ENGINE_DESCRIBE(Bridge) {}
ENGINE_DESCRIBE(DelegateObject) {}
ENGINE_DESCRIBE(EventMarker) {}
ENGINE_DESCRIBE(EventRequest) {}

Engine::Ref<Bridge> Bridge::Of(const Reference& function, const Reference& self) {
    // One bridge per pair means that the same function and table give the same target each time.
    // The map holds plain pointers, so it keeps no bridge alive; a null one belongs to a pair
    // without a bridge yet.
    Bridge*& known = bridges[KeyOf(function, self)];
    if (known) return known;
    auto made = Engine::New<Bridge>(function, self);
    known = made.Get();
    return made;
}

Bridge::~Bridge() {
    // Numbers from a closed state may be in use again in a new one, so erasing by them could
    // remove a living bridge.
    if (!function.IsFromClosedState()) bridges.erase(KeyOf(function, self));
}

void ForgetBridges() { bridges.clear(); }

// A constant initialiser takes effect before constructors run at startup, so exposures in
// different files can link themselves in whatever their order.
const DelegateExposure* DelegateExposure::first = nullptr;

DelegateExposure::DelegateExposure(const char* fullName, ValueType& type) : fullName(fullName), type(type), next(first) {
    type.fullName = fullName;
    first = this;
}

ValueType* DelegateExposure::Find(std::string_view fullName) {
    for (const DelegateExposure* exposure = first; exposure; exposure = exposure->next)
        if (exposure->fullName == fullName) return &exposure->type;
    return nullptr;
}

Engine::DelegateList MakeDelegate(const ValueType& type, const Reference& function, const Reference& self) {
    if (type.isNamed && !type.fullName) throw std::runtime_error("Delegate " + type.Name() + " not register");
    // A missing function gives a list with one entry that does nothing, which is not the same as
    // an empty list.
    if (!function) return Engine::DelegateList({nullptr, type.doesNothing()});
    return Engine::DelegateList({Bridge::Of(function, self), type.callsScript()});
}

Engine::DelegateList Without(const Engine::DelegateList& list, const Reference& function) {
    // Compares the function alone, so it also finds one bound to a table, which has a different
    // bridge from the bare function. It stops at the first match; without one the list returns
    // unchanged.
    for (const auto& entry : list.Entries()) {
        const auto* bridge = Engine::Cast<Bridge>(entry.target);
        if (bridge && bridge->function == function) return list.Minus(Engine::DelegateList(entry));
    }
    return list;
}

// The environment has two places for each entry: its function, or false for one of native code, and its table.
int DelegateObject::Push(lua_State* state, const Engine::DelegateList& list, const ValueType& type) {
    const auto made = Engine::New<DelegateObject>(type);
    PushObject(state, made.Get());
    lua_createtable(state, 2 * static_cast<int>(list.Entries().size()), 0);
    int at = 0;
    for (const auto& entry : list.Entries()) {
        const auto* bridge = Engine::Cast<Bridge>(entry.target);
        // Only native targets are stored here. Functions and tables go into the environment, where
        // Lua's collector can follow them, and ListOfHandle finds their bridge again.
        made->entries.push_back({bridge ? nullptr : entry.target, entry.code});
        if (bridge)
            bridge->function.Push(state);
        else
            lua_pushboolean(state, false);
        lua_rawseti(state, -2, ++at);
        (bridge ? bridge->self : Reference()).Push(state);
        lua_rawseti(state, -2, ++at);
    }
    lua_setfenv(state, -2);
    return 1;
}

Engine::DelegateList DelegateObject::ListOfHandle() const {
    lua_State* const state = running;
    // The handle will stand at top + 1 and its environment at top + 2, followed by the two values
    // of the current entry.
    const int top = lua_gettop(state), function = top + 3, self = top + 4;
    PushObject(state, this);
    lua_getfenv(state, -1);
    Engine::DelegateList list;
    int at = 0;
    for (Engine::DelegateList::Entry entry : entries) {
        lua_rawgeti(state, top + 2, ++at);
        lua_rawgeti(state, top + 2, ++at);
        // A function leads back to its bridge, while false leaves the native target as it was
        // stored.
        if (lua_isfunction(state, function))
            entry.target = Bridge::Of(Reference(state, function), lua_istable(state, self) ? Reference(state, self) : Reference());
        if (!lua_isnil(state, function)) list = list.Plus(Engine::DelegateList(std::move(entry))); // else Lua is collecting the handle
        lua_settop(state, top + 2);
    }
    lua_settop(state, top);
    return list;
}

bool DelegateObject::Equals(const Sys::Object& other) const {
    return &other.GetType() == &StaticType() && static_cast<const DelegateObject&>(other).List() == List();
}

bool DelegateObject::Fits(const Sys::Object& object, const ValueType& wanted) {
    if (&object.GetType() != &StaticType()) return false;
    const ValueType& type = static_cast<const DelegateObject&>(object).type;
    // A named type takes only its own delegates; an unnamed one also takes those with the same
    // callsScript.
    return &type == &wanted || (!wanted.isNamed && type.callsScript == wanted.callsScript);
}

Engine::DelegateList ReadDelegate(lua_State* state, int at, const Parameter& wanted) {
    if (lua_isnil(state, at)) return {};
    if (lua_isfunction(state, at)) return MakeDelegate(*wanted.value, Reference(state, at), {});
    const Handle* handle = Handle::At(state, at);
    const Sys::Object* object = handle ? handle->object.Get() : nullptr;
    if (!object || !DelegateObject::Fits(*object, *wanted.value)) RaiseWrong(state, at, wanted.value->Name());
    return static_cast<const DelegateObject*>(object)->List();
}

int PushDelegate(lua_State* state, const Engine::DelegateList& list, const ValueType& type) {
    return list.Entries().empty() ? PushNothing(state) : DelegateObject::Push(state, list, type);
}

int PushEvent(lua_State* state, const Member& event) {
    if (event.hasObject) TargetObject(state, event);
    // The marker keeps the event but not the object it was read from, so Requested has to be given
    // the current list.
    return PushObject(state, Engine::New<EventMarker>(event).Get());
}

Engine::DelegateList Requested(lua_State* state, int at, const Member& event, const Engine::DelegateList& now) {
    const auto* request = ObjectAt<EventRequest>(state, at);
    // Place 0 describes the delegate in the marker's event, place 1 the one in the member being
    // assigned.
    if (!request || request->event.parameters[0].value != event.parameters[1].value) {
        const std::string& type = event.owner->fullName;
        throw std::runtime_error("The event '" + type + "." + event.name +
                                 "' can only appear on the left hand side of += or -= when used outside of the type '" + type + "'");
    }
    if (request->adds) return now.Plus(request->list);
    return request->function ? Without(now, request->function) : now.Minus(request->list);
}

// Implements the operators of delegates. The delegate may stand on either side of `+`.
static StackValue Combine(StackValue left, StackValue right, bool adds) {
    const auto* first = ObjectAt<DelegateObject>(left.state, left.at);
    // With a function on the left, Lua calls the operator of the right operand, so the delegate
    // type may come from either.
    const auto* known = first ? first : ObjectAt<DelegateObject>(right.state, right.at);
    if (!known) RaiseWrong(left.state, left.at, "delegate"); // somebody calls the operator by its name
    const ValueType& type = known->type;
    const Parameter wanted{Kind::Delegate, nullptr, false, &type};
    const Engine::DelegateList list = ReadDelegate(left.state, left.at, wanted);
    Engine::DelegateList result;
    if (adds)
        result = list.Plus(ReadDelegate(right.state, right.at, wanted));
    else if (lua_isfunction(right.state, right.at))
        result = Without(list, Reference(right.state, right.at));
    else
        result = list.Minus(ReadDelegate(right.state, right.at, wanted));
    PushDelegate(left.state, result, type);
    return Top();
}

// Takes a function, and perhaps a table that becomes its first argument.
static int ConstructDelegate(lua_State* state) {
    // PushDelegateConstructor put the type's address into upvalue 1. Lua does not own what it
    // points to, so the type must outlive the closure.
    const auto* type = static_cast<const ValueType*>(lua_touserdata(state, lua_upvalueindex(1)));
    const Reference function = ReadReference(state, 1, Kind::Function);
    const Reference self = lua_gettop(state) > 1 ? ReadReference(state, 2, Kind::Table) : Reference();
    return PushDelegate(state, MakeDelegate(*type, function, self), *type);
}

void PushDelegateConstructor(lua_State* state, const ValueType& type) {
    lua_pushlightuserdata(state, const_cast<ValueType*>(&type));
    lua_pushcclosure(state, Guarded<ConstructDelegate>, 1);
}

static void Bind(ClassTable<DelegateObject>& type) {
    type.Function("__add", [](StackValue left, StackValue right) { return Combine(left, right, true); })
        .Function("__sub", [](StackValue left, StackValue right) { return Combine(left, right, false); })
        .Equality();
}
EXPOSE(ClassTable, DelegateObject)

static Engine::Ref<EventRequest> Request(const EventMarker& marker, StackValue operand, bool adds) {
    // A function to be removed stays a Reference, so that Requested can use Without and match it
    // whatever its table.
    const bool isFunction = lua_isfunction(operand.state, operand.at);
    if (!adds && isFunction)
        return Engine::New<EventRequest>(marker.event, false, Engine::DelegateList(), Reference(operand.state, operand.at));
    // Adding nil only warns: ReadDelegate then turns it into an empty list.
    if (adds && lua_isnil(operand.state, operand.at))
        WarnHere(operand.state, std::string("nobody hears ") + marker.event.name + ": the function is nil here");
    return Engine::New<EventRequest>(marker.event, adds, ReadDelegate(operand.state, operand.at, marker.event.parameters[0]), Reference());
}

static void Bind(ClassTable<EventMarker>& type) {
    type.Function("__add", [](EventMarker& marker, StackValue operand) { return Request(marker, operand, true); })
        .Function("__sub", [](EventMarker& marker, StackValue operand) { return Request(marker, operand, false); });
}
EXPOSE(ClassTable, EventMarker)

} // namespace Script
