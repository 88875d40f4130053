#pragma once

#include "script/Function.h"

#include <variant>

namespace Script {

// A number that scripts get as a plain number. 64-bit integers are values of their own.
template <class T>
concept PlainNumber = std::is_arithmetic_v<T> && sizeof(T) <= 4 && !std::same_as<T, bool>;

// A vector, a colour or whatever else scripts see as a table of numbers.
struct Numbers {
    Kind kind;
    float values[6] = {};
};

// Any value from a script, to be kept and given back, even to another script state. Functions and tables belong to their state and become
// nil when it is closed, but vectors and the like are copied.
class Any {
public:
    using Content =
        std::variant<std::monostate, bool, double, int64_t, uint64_t, std::string, Numbers, Engine::Ref<Sys::Object>, Function, Table>;

    Any() = default;
    template <class T>
    requires std::constructible_from<Content, T> &&
        (!std::same_as<std::remove_cvref_t<T>, Any> && !PlainNumber<std::remove_cvref_t<T>>)Any(T&& value)
        : content(std::forward<T>(value)) {}
    Any(PlainNumber auto number) : content(static_cast<double>(number)) {}

    bool IsNothing() const;
    // Returns null if it holds something else.
    template <class T> const T* As() const { return std::get_if<T>(&content); }
    std::string ToString(std::string_view format = {}) const; // by the rules of `Format`; tables and functions as scripts print them

    const Content& Get() const { return content; }

private:
    Content content;
};

Any ReadAny(lua_State* state, int at);
int PushAny(lua_State* state, const Any& value);

template <> struct Conversion<Any> {
    static constexpr Parameter parameter{Kind::Any};
    static Any Read(lua_State* state, int at, const Parameter&) { return ReadAny(state, at); }
    static int Push(lua_State* state, const Any& value, const Parameter&) { return PushAny(state, value); }
};

// A value as the print functions write it, with the content of tables.
struct Printed {
    std::string text;
};
template <> struct Conversion<Printed> {
    static constexpr Parameter parameter{Kind::Any};
    static Printed Read(lua_State* state, int at, const Parameter&);
};

// As last parameter, this takes all remaining arguments. Pushed to a script, each element is an argument or result of its own.
template <class T> struct RestConversion {
    static constexpr Parameter parameter{Kind::Rest};
    static std::vector<T> Read(lua_State* state, int at, const Parameter&) {
        std::vector<T> rest;
        for (; at <= CountOf(state); ++at) rest.push_back(Conversion<T>::Read(state, at, Conversion<T>::parameter));
        return rest;
    }
    static int Push(lua_State* state, const std::vector<T>& values, const Parameter&) {
        for (const T& value : values) Conversion<T>::Push(state, value, Conversion<T>::parameter);
        return static_cast<int>(values.size());
    }
};
template <> struct Conversion<std::vector<Any>> : RestConversion<Any> {};
template <> struct Conversion<std::vector<Printed>> : RestConversion<Printed> {};

} // namespace Script
