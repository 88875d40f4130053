#pragma once

#include <utility>

namespace Engine {

// Makes a value that is never destroyed. When the program ends, static variables are destroyed in no defined order, and objects that are
// left may still use this one.
//     static auto& known = ForGood<std::map<int, Ref<Mesh>>>();
template <class T> T& ForGood() { return *new T; }
template <class T> T& ForGood(T value) { return *new T(std::move(value)); }

} // namespace Engine
