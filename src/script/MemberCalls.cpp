/*
 * Lets scripts call native members and turns C++ exceptions into script errors. PushMember makes a
 * closure that carries the first of a linked list of overloads. When a script calls it, Enter
 * picks an overload by the number of arguments and, if several remain, by their types. The chosen
 * member's shared code gets its object from TargetObject and converts the arguments. A wrong call
 * travels as an exception up to Enter, which raises the script error once the C++ frames are gone.
 */
#include "engine/object/Type.h"
#include "engine/platform/Debug.h"
#include "script/ClassTable.h"
#include "script/Lua.h"
#include "script/PlainMembers.h"
#include "script/RuntimeClasses.h"
#include "script/SignatureText.h"

#include <algorithm>
#include <set>

namespace Script {

Running running;

// Needs `plain`, which CallPlain sets for the time of one call. The exception ends that call as a
// script error.
void Running::RaiseNotPlain() const {
    plain->isPlain = false; // its next call uses the ordinary function
    throw std::logic_error(plain->owner->fullName + "." + plain->name + " calls scripts, so it is not plain");
}

namespace {

// Returns the number that errors show for structs, enumerations and sealed classes.
int32_t TypeCode(std::string_view name) {
    // Characters at even positions go into `a`, the others into `b`, in unsigned arithmetic that
    // wraps. For "A", `a` becomes 177573 ^ 65 = 177636, `b` stays 5381, and the result is
    // 372029405. Other names can give a negative number.
    uint32_t a = 5381, b = 5381;
    for (size_t i = 0; i < name.size(); i += 2) {
        a = a * 33 ^ static_cast<uint8_t>(name[i]);
        if (i + 1 < name.size()) b = b * 33 ^ static_cast<uint8_t>(name[i + 1]);
    }
    return static_cast<int32_t>(a + b * 1566083941u);
}

// Names the value's type for an error. A handle whose object is gone counts as "nil". Enumerations
// and boxes come before the general case, so that the text names the type of the value they hold.
std::string GotText(lua_State* state, int at) {
    const Handle* handle = Handle::At(state, at);
    if (!handle) return luaL_typename(state, at);
    const Sys::Object* object = handle->object.Get();
    if (!object) return "nil";
    if (const auto* value = ObjectAt<EnumerationValue>(state, at)) return NameOf(value->type);
    if (const Box* box = Box::Of(object)) return box->valueType.Name();
    return std::string(object->GetType().fullName);
}

Receiver* FindTarget(lua_State* state, const Class& owner) {
    const Handle* handle = Handle::At(state, 1);
    return handle ? TargetIn(handle->object.Get(), owner) : nullptr;
}

// Tests only the parameters from `testFrom` on, where 0 includes the object itself. Parameter i
// lies at stack index i + 1 if there is an object: with `testFrom` 2 and three parameters, indices
// 3 and 4 are tested. The loop also ends at `count`, because a rest parameter may have no value.
bool FitsAll(lua_State* state, const Member& member, int count) {
    if (member.testFrom == 0 && member.hasObject && !FindTarget(state, *member.owner)) return false;
    for (int i = std::max<int>(member.testFrom, 1); i <= member.count && i + member.hasObject <= count; ++i)
        if (!Fits(state, i + member.hasObject, member.parameters[i])) return false;
    return true;
}

const Member* FindTaker(const Member& first, int count) {
    const Member* member = &first;
    while (member && !Takes(*member, count)) member = member->next;
    return member;
}

// Says how to mend a wrong call if a '.' stands in place of a ':', which leaves out the object, or the other way round.
std::string Advice(lua_State* state, const Member& first) {
    if (first.role != Role::Function && first.role != Role::Constructor) return "";
    lua_Debug call = {};
    // Level 0 is the running native function itself; "n" tells how the script named it in the
    // call.
    if (lua_getstack(state, 0, &call)) lua_getinfo(state, "n", &call);
    const std::string_view how = call.namewhat ? call.namewhat : ""; // "" in `return object.Method(...)`
    if (!first.hasObject) {
        const bool hasClass = lua_istable(state, 1) && ClassAt(state, 1);
        return how == "method" || hasClass ? std::string(": write '.' before ") + first.name + ", not ':'" : "";
    }
    const int count = lua_gettop(state);
    // The first argument may fit as the object by chance. If a method takes one object of its own
    // class, `a.Method(b)` passes one value where two are wanted, so the ':' is still missing
    // although `b` is a suitable target.
    const bool lacksOne = how == "field" && !FindTaker(first, count) && FindTaker(first, count + 1);
    // A handle to a destroyed object shows that the object was passed, so the punctuation isn't to
    // blame.
    const bool isDestroyed = Handle::At(state, 1) && IsNil(state, 1);
    if (how == "method" || isDestroyed || (FindTarget(state, *first.owner) && !lacksOne)) return "";
    return std::string(": write ':' before ") + first.name + ", not '.'";
}

// What would be right after a wrong call: ": expected (number, number) or (Vector3)".
std::string Expected(lua_State* state, const Member& first) {
    if (const std::string advice = Advice(state, first); !advice.empty()) return advice;
    std::vector<const Member*> overloads;
    for (const Member* member = &first; member; member = member->next) overloads.push_back(member);
    // Shorter signatures come first; those of equal length keep the order of the list.
    std::ranges::stable_sort(overloads, {}, &Member::count);
    std::vector<SignatureText> known;
    for (const Member* member : overloads) {
        const bool onlyExplains = member->role == Role::Constructor && member->count && member->parameters[1].kind == Kind::Rest;
        const SignatureText signature(member->parameters, member->count, [](const std::string& name) { return name; });
        if (!onlyExplains && std::ranges::none_of(known, [&](SignatureText& one) { return one.Take(signature); }))
            known.push_back(signature);
    }
    std::string text;
    for (const SignatureText& one : known) text += (text.empty() ? ": expected " : " or ") + one.GetParameters();
    return text;
}

// Returns the overload to call or throws. Types are tested only if several overloads take this
// number of arguments, and then the first that fits wins, so the order of the list matters.
const Member& Choose(lua_State* state, const Member& first) {
    const int count = lua_gettop(state);
    if (!first.next) {
        if (Takes(first, count)) return first;
        if (first.role != Role::Constructor)
            throw std::runtime_error("no overload for method takes '" + std::to_string(count) + "' arguments" + Expected(state, first));
    }
    const Member* only = nullptr;
    int candidates = 0;
    for (const Member* member = &first; member; member = member->next)
        if (Takes(*member, count)) only = member, ++candidates;
    // A sole candidate is returned untested: if an argument is wrong, reading it throws a
    // WrongValue, which can name the argument, unlike the general errors below.
    if (candidates == 1) return *only;
    for (const Member* member = &first; member; member = member->next)
        if (Takes(*member, count) && FitsAll(state, *member, count)) return *member;

    const std::string& type = first.owner->fullName;
    if (first.role == Role::Constructor)
        throw std::runtime_error("invalid arguments to ctor method: " + type + ".New" + Expected(state, first));
    if (first.role == Role::Indexer) throw std::runtime_error("invalid arguments to operator method: " + type + ".this");
    throw std::runtime_error("invalid arguments to method: " + type + "." + first.name + Expected(state, first));
}

// Makes "bad argument #2 to 'MoveTo' (number expected, got string)". The object isn't counted.
std::string WrongArgument(const Member& member, const WrongValue& error) {
    // `at` is a stack index. For a member with an object, index 3 is argument #2, and index 1
    // gives 0, the object itself.
    const int number = error.at - member.hasObject;
    if (number == 0) return std::string("calling '") + member.name + "' on bad self (" + error.what() + ")";
    return "bad argument #" + std::to_string(number) + " to '" + member.name + "' (" + error.what() + ")";
}

} // namespace

bool Takes(const Member& member, int count) {
    const int wanted = member.count + member.hasObject;
    // The last parameter is at `count`, since index 0 holds the result. A rest parameter may take
    // nothing: an object, one parameter and a rest make `wanted` 3, and two or more values are
    // accepted.
    const bool takesRest = member.count && member.parameters[member.count].kind == Kind::Rest;
    return takesRest ? count >= wanted - 1 : count == wanted;
}

void PushError(lua_State* state, std::string_view text) {
    // A text that is already traced passes unchanged; any other gets the script's position in
    // front.
    const bool isTraced = IsTraced(text);
    if (!isTraced) luaL_where(state, 1);
    lua_pushlstring(state, text.data(), text.size());
    lua_concat(state, isTraced ? 1 : 2);
}

void WarnHere(lua_State* state, const std::string& text, int level) {
    // Remembers places and not texts, so a different warning from the same script line stays
    // silent too.
    static std::set<std::string> told;
    luaL_where(state, level);
    const std::string place = lua_tostring(state, -1);
    lua_pop(state, 1);
    if (told.insert(place).second) Engine::Debug::LogWarning(place + text);
}

void RaiseWrong(lua_State* state, int at, const std::string& wanted, bool isCoded) {
    // Coded errors read "<number> expected, got nil: <name>", the others "<name> expected, got
    // nil". This function never returns.
    const std::string got = " expected, got " + GotText(state, at);
    throw WrongValue(at, isCoded ? std::to_string(TypeCode(wanted)) + got + ": " + wanted : wanted + got);
}

Receiver* TargetIn(Sys::Object* object, const Class& owner) {
    if (!object) return nullptr;
    if (owner.form == Class::Form::Objects && object->GetType().Is(*owner.type)) return reinterpret_cast<Receiver*>(object);
    const Box* box = owner.form == Class::Form::Struct ? Box::Of(object) : nullptr;
    if (!box) return nullptr;
    // An empty box throws before its type is compared, so it is reported as missing and not as the
    // wrong type.
    if (!box->IsThere()) throw Engine::MissingObject();
    // Climbs from the box's type through its bases, so members of a base value type accept it as
    // well. A type without a table ends the search.
    for (const ValueType* type = &box->valueType; type; type = type->table ? type->table->baseValue : nullptr)
        if (type == owner.value) return static_cast<Receiver*>(box->value);
    return nullptr;
}

Receiver* TargetObject(lua_State* state, const Member& member) {
    // A null state means that CallPlain is calling; it has already found and stored the object.
    if (!state) return PlainMembers::object;
    const Class& owner = *member.owner;
    if (Receiver* target = FindTarget(state, owner)) return target;
    if (!IsNil(state, 1)) RaiseWrong(state, 1, owner.fullName, owner.form == Class::Form::Struct || owner.isSealed);
    if (member.role == Role::Get || member.role == Role::Set)
        throw std::runtime_error(std::string("attempt to index ") + member.name + " on a nil value");
    throw std::runtime_error(owner.fullName + "." + member.name + " needs an object" + Advice(state, member));
}

// All calls from scripts to native code pass through here. Exceptions become script errors after all locals are destroyed.
int Enter(lua_State* state) {
    if (!running) return luaL_error(state, "script state is closed"); // called by a finalizer of the script while it closes
    // Each coroutine has its own state and stack, so code that uses `running` must see the one
    // that made this call.
    running = state;
    const auto* member = static_cast<const Member*>(lua_touserdata(state, lua_upvalueindex(1)));
    try {
        // Replaces `member`, so that the handlers below describe the chosen overload. If Choose
        // throws, they still have the first one.
        if (member->role != Role::Get && member->role != Role::Set) member = &Choose(state, *member);
        return member->call(state, *member);
    } catch (const WrongValue& error) {
        PushError(state, WrongArgument(*member, error) + Advice(state, *member));
    } catch (const std::exception& error) {
        PushError(state, error.what());
    }
    // Must stay outside the `try` block: lua_error may jump out without running destructors, and
    // here the exception and the strings are already destroyed.
    return lua_error(state);
}

void PushMember(lua_State* state, const Member& member) {
    // Only the address is stored, so the member must outlive the closure.
    lua_pushlightuserdata(state, const_cast<Member*>(&member));
    lua_pushcclosure(state, Enter, 1);
    PlainMembers::Wrap(state, member);
}

} // namespace Script
