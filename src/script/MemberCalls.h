#pragma once

#include "script/Delegates.h"

// Calls from scripts to native members: the record of each member, and the code that all members of one signature share.

namespace Script {

enum class Role : uint8_t { Function, Constructor, Get, Set, StaticGet, StaticSet, Indexer };

// One entry that scripts can call. All members of one signature share the code that reads arguments, calls and pushes results.
struct Member {
    const char* name;
    Role role;
    bool hasObject;              // takes an object as first argument
    uint8_t count;               // parameters without the object
    const Parameter* parameters; // the result's first
    int (*call)(lua_State* state, const Member& self);
    alignas(void*) char target[16]; // the function, member or variable
    const Class* owner = nullptr;
    Member* next = nullptr; // the next overload
    uint8_t testFrom = 1;   // the first parameter in which overloads of this length differ
    bool isPlain = false;   // never calls scripts

    template <class F> F Target() const {
        F function;
        std::memcpy(&function, target, sizeof(F));
        return function;
    }
};

// Stands for the class or struct of any member, so that all members of one signature share their code. It is never defined: the compiler
// must then call its members in a way that works for every class.
class Receiver;
Receiver* TargetObject(lua_State* state, const Member& member);
// Returns an event's delegates after a script's request to add or remove one. The request is the value at that index.
Engine::DelegateList Requested(lua_State* state, int at, const Member& event, const Engine::DelegateList& now);
int PushEvent(lua_State* state, const Member& event);

// Members that differ only in the classes or enumerations of their signature share their code. They are called as if they took these types.
enum class AnyEnumeration : int32_t {};
template <class A> struct Shared { using Type = A; };
template <class T>
requires isClass<T>
struct Shared<T*> {
    using Type = Sys::Object*;
};
template <class T>
requires isClass<T>
struct Shared<T&> {
    using Type = Sys::Object&;
};
template <class T> struct Shared<Engine::Ref<T>> { using Type = Engine::Ref<Sys::Object>; };
template <class T> struct Shared<const Engine::Ref<T>&> { using Type = const Engine::Ref<Sys::Object>&; };
template <class E>
requires std::is_enum_v<E> &&(sizeof(E) == 4) struct Shared<E> {
    using Type = AnyEnumeration;
};
template <class A> using SharedAs = typename Shared<A>::Type;

// Calls the function, then pushes the result and the out values. Use braces, so that arguments are read from left to right.
template <class R, class... A> struct Call {
    int results = 0;

    template <class F> Call(lua_State* state, const Member& member, F function, Bare<A>... values) {
        if constexpr (std::is_void_v<R>)
            function(static_cast<A&&>(values)...);
        else
            results = Conversion<Bare<R>>::Push(state, Pack<R>(function(static_cast<A&&>(values)...)), member.parameters[0]);
        (PushOut<A>(state, values), ...);
    }

private:
    template <class P> void PushOut([[maybe_unused]] lua_State* state, [[maybe_unused]] const Bare<P>& value) {
        if constexpr (isOut<P>) results += Conversion<Bare<P>>::Push(state, value, Conversion<Bare<P>>::parameter);
    }
};

template <class A> Bare<A> Next(lua_State* state, const Member& member, int& index) {
    const int at = index + member.hasObject;
    const Parameter& parameter = member.parameters[index++];
    if constexpr (isOut<A>)
        return {};
    else
        return Conversion<Bare<A>>::Read(state, at, parameter);
}

template <class R, class... A> int CallMethod(lua_State* state, const Member& member) {
    Receiver* object = TargetObject(state, member);
    const auto method = member.Target<R (Receiver::*)(A...)>();
    [[maybe_unused]] int index = 1;
    return Call<R, A...>{state, member, [=](A... a) -> R { return (object->*method)(static_cast<A&&>(a)...); },
                         Next<A>(state, member, index)...}
        .results;
}
template <class R, class... A> int CallWithObject(lua_State* state, const Member& member) {
    Receiver* object = TargetObject(state, member);
    const auto function = member.Target<R (*)(Receiver&, A...)>();
    [[maybe_unused]] int index = 1;
    return Call<R, A...>{state, member, [=](A... a) -> R { return function(*object, static_cast<A&&>(a)...); },
                         Next<A>(state, member, index)...}
        .results;
}
template <class R, class... A> int CallFunction(lua_State* state, const Member& member) {
    [[maybe_unused]] int index = 1;
    return Call<R, A...>{state, member, member.Target<R (*)(A...)>(), Next<A>(state, member, index)...}.results;
}

template <class V> int GetField(lua_State* state, const Member& member) {
    return Conversion<V>::Push(state, TargetObject(state, member)->*member.Target<V Receiver::*>(), member.parameters[0]);
}
template <class V> int GetPart(lua_State* state, const Member& member) {
    Receiver* owner = TargetObject(state, member);
    return PushPart(state, reinterpret_cast<Sys::Object&>(*owner), &(owner->*member.Target<V Receiver::*>()), valueType<V>);
}
template <class V> int SetField(lua_State* state, const Member& member) {
    TargetObject(state, member)->*member.Target<V Receiver::*>() = Conversion<V>::Read(state, 2, member.parameters[1]);
    return 0;
}
template <class V> int GetVariable(lua_State* state, const Member& member) {
    return Conversion<V>::Push(state, *member.Target<V*>(), member.parameters[0]);
}
template <class V> int SetVariable(lua_State* state, const Member& member) {
    *member.Target<V*>() = Conversion<V>::Read(state, 1, member.parameters[1]);
    return 0;
}
template <class D> int ChangeEvent(lua_State* state, const Member& member) {
    D& event = TargetObject(state, member)->*member.Target<D Receiver::*>();
    event = D(Requested(state, 2, member, event.List()));
    return 0;
}
template <class D> int ChangeStaticEvent(lua_State* state, const Member& member) {
    D& event = *member.Target<D*>();
    event = D(Requested(state, 1, member, event.List()));
    return 0;
}

} // namespace Script
