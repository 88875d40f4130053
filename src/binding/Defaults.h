#pragma once

#include "binding/Table.h"

#include <tuple>

namespace Client {

// A function or method whose last parameters scripts may leave out, each with its default:
//     WithDefaults<&DoPunch, 10, 1.0f>::Add(type, "DOPunchScale");
template <auto F, auto... Defaults> struct WithDefaults {
    template <class Table> static Table& Add(Table& type, const char* name) { return AddAll(type, name, F); }

private:
    static constexpr size_t optional = sizeof...(Defaults);

    template <class Table, class R, class... A> static Table& AddAll(Table& type, const char* name, R (*)(A...)) {
        return [&]<size_t... Left>(std::index_sequence<Left...>)->Table& {
            (AddOne<R, std::tuple<A...>>(type, name, std::make_index_sequence<sizeof...(A) - optional + Left>()), ...);
            return type;
        }
        (std::make_index_sequence<optional + 1>());
    }
    // Treats a method as a function whose first parameter is its object.
    template <class Table, class R, class T, class... A> static Table& AddAll(Table& type, const char* name, R (T::*)(A...)) {
        return AddAll(type, name, static_cast<R (*)(T&, A...)>(nullptr));
    }
    template <class Table, class R, class T, class... A> static Table& AddAll(Table& type, const char* name, R (T::*)(A...) const) {
        return AddAll(type, name, static_cast<R (*)(const T&, A...)>(nullptr));
    }
    template <class R, class Arguments, class Table, size_t... Given>
    static void AddOne(Table& type, const char* name, std::index_sequence<Given...>) {
        type.Function(name, &Call<R, Arguments, Given...>);
    }
    // Calls the function with the given arguments, and the defaults for the rest.
    template <class R, class Arguments, size_t... Given> static R Call(std::tuple_element_t<Given, Arguments>... arguments) {
        constexpr size_t skipped = sizeof...(Given) + optional - std::tuple_size_v<Arguments>; // defaults that are not needed
        return [&]<size_t... Left>(std::index_sequence<Left...>) {
            return std::invoke(F, static_cast<std::tuple_element_t<Given, Arguments>&&>(arguments)...,
                               std::get<skipped + Left>(std::tuple<decltype(Defaults)...>(Defaults...))...);
        }
        (std::make_index_sequence<optional - skipped>());
    }
};

} // namespace Client
