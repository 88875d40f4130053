#pragma once

#include <string>
#include <string_view>

namespace Engine {

// The standard alphabet, with padding.
struct Base64 {
    static std::string Encode(std::string_view bytes);
    static std::string Decode(std::string_view text); // skips blanks and line ends, raises at anything else that does not belong there
};

} // namespace Engine
