#pragma once

#include <stdexcept>
#include <string>

namespace Engine {

// The error for a script that asks for an item that there isn't. `count` is the member that tells it how many there are: "positionCount".
inline std::out_of_range WrongIndex(int index, size_t size, const std::string& count) {
    return std::out_of_range("index " + std::to_string(index) + ", but " + count + " is " + std::to_string(size) +
                             (size ? " and the first index 0" : ""));
}

template <class L> auto& ItemAt(L& list, int index, const char* count) {
    if (index < 0 || static_cast<size_t>(index) >= list.size()) throw WrongIndex(index, list.size(), count);
    return list[static_cast<size_t>(index)];
}

} // namespace Engine
