#pragma once

#include <limits>
#include <string>
#include <string_view>

namespace Engine {

// Texts are UTF-8, but scripts and servers count their lengths and positions in UTF-16 units. A byte that is no UTF-8 counts as one unit.
struct Text16 {
    static std::u16string Units(std::string_view text);
    static std::string FromUnits(std::u16string_view units);
    static char32_t CharacterAt(std::u16string_view units, size_t at); // of one unit or two; half a one stands for itself

    static int Length(std::string_view text);
    // Positions beyond an end count as that end. A character of two units that would be cut in half is left out.
    static std::string_view Substring(std::string_view text, int start, int length = std::numeric_limits<int>::max());
    static int IndexOf(std::string_view text, std::string_view what, int start = 0); // -1 when it is not there
    static int LastIndexOf(std::string_view text, std::string_view what);
};

} // namespace Engine
