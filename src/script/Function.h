#pragma once

#include "script/Conversion.h"
#include "script/References.h"

namespace Script {

// An error of a script: its message, then the traceback.
struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One call of a script function: push the arguments, run, read the first result. It always restores the stack.
class Invocation {
public:
    lua_State* const state;

    // `name` is what an error calls the function; without one its file and line.
    explicit Invocation(const Reference& function, std::string_view name = {});
    ~Invocation();
    Invocation(const Invocation&) = delete;

    template <class A> void Push(const A& argument) { count += Conversion<A>::Push(state, argument, Conversion<A>::parameter); }
    void Run(bool wantsResult);
    template <class R> R Result() {
        try {
            return Conversion<R>::Read(state, CountOf(state), Conversion<R>::parameter);
        } catch (const WrongValue& error) {
            Raise(error.what());
        }
    }

private:
    const Reference& function;
    const std::string_view name;
    const int top;
    int count = 0;

    [[noreturn]] void Raise(const std::string& message) const; // with the function's name
};

// A script function that native code keeps. It is empty if the function wasn't found, and after its state is closed.
class Function : public Reference {
public:
    Function() = default;
    explicit Function(Reference reference, std::string name = {}) : Reference(std::move(reference)), name(std::move(name)) {}

    // Raises `ScriptError`. Only the first result is read.
    template <class R = void, class... A> R Call(const A&... arguments) const {
        Invocation call(*this, name);
        (call.Push<std::decay_t<const A>>(arguments), ...);
        call.Run(!std::is_void_v<R>);
        if constexpr (!std::is_void_v<R>) return call.Result<R>();
    }

private:
    std::string name;
};

// A script table that native code keeps. It is empty if the table wasn't found, and after its state is closed.
class Table : public Reference {
public:
    Table() = default;
    explicit Table(Reference reference) : Reference(std::move(reference)) {}

    int Length() const;
    std::vector<std::string> Keys() const; // those that are texts, in order
    template <class T> T Get(int key) const { return Read<T>(PushValue(key)); }
    template <class T> T Get(const char* key) const { return Read<T>(PushValue(key)); }

private:
    lua_State* PushValue(int key) const;
    lua_State* PushValue(const char* key) const;
    template <class T> static T Read(lua_State* state) {
        struct Balance {
            lua_State* state;
            ~Balance() { Drop(state); }
        } balance{state};
        return Conversion<T>::Read(state, CountOf(state), Conversion<T>::parameter);
    }
};

template <> struct Conversion<Function> {
    static constexpr Parameter parameter{Kind::Function};
    static Function Read(lua_State* state, int at, const Parameter&) { return Function(ReadReference(state, at, Kind::Function)); }
    static int Push(lua_State* state, const Function& value, const Parameter&) { return PushReference(state, value); }
};
template <> struct Conversion<Table> {
    static constexpr Parameter parameter{Kind::Table};
    static Table Read(lua_State* state, int at, const Parameter&) { return Table(ReadReference(state, at, Kind::Table)); }
    static int Push(lua_State* state, const Table& value, const Parameter&) { return PushReference(state, value); }
};

} // namespace Script
