#pragma once

#include <concepts>
#include <type_traits>

namespace SrpEngine {

// Marks an enumeration whose values are single bits: `template <> inline constexpr bool isFlags<AttributeFlag> = true;`
template <class E> inline constexpr bool isFlags = false;

template <class E>
concept Flags = std::is_enum_v<E> && isFlags<E>;

template <Flags E> constexpr E operator|(E a, E b) {
    using Number = std::underlying_type_t<E>;
    return static_cast<E>(static_cast<Number>(a) | static_cast<Number>(b));
}
template <Flags E> constexpr E& operator|=(E& a, E b) { return a = a | b; }

// True if they share a bit.
template <Flags E> constexpr bool operator&(E a, E b) {
    using Number = std::underlying_type_t<E>;
    return (static_cast<Number>(a) & static_cast<Number>(b)) != 0;
}

} // namespace SrpEngine
