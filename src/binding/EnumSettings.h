#pragma once

#include <span>
#include <string_view>

namespace Client {

// Numbers for values of enumerations, for places where neither type nor object can be passed: the type's key plus the value.
struct EnumSettings {
    struct Entry {
        int key;
        std::string_view type; // its full name
    };
    static constexpr int interval = 20000;

    static std::span<const Entry> Entries();
    static int KeyOf(std::string_view type); // -1 for an unknown type
    static std::string_view TypeOf(int id);  // empty for an unknown key
};

} // namespace Client
