#pragma once

#include <utility>

namespace Engine {

// Makes a value that is never destroyed. When the program ends, static variables go in an order that nobody chooses, and what is left of
// the game may still use this one.
//     static auto& known = ForGood<std::map<int, Ref<Mesh>>>();
template <class T> T& ForGood() { return *new T; }
template <class T> T& ForGood(T value) { return *new T(std::move(value)); }

} // namespace Engine
