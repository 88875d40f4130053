#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Streams that begin with the five bytes of their properties and end with a marker. Their size is not stored.
struct Lzma {
    static std::string Encode(std::string_view bytes);
    static std::string Decode(std::string_view bytes, size_t atMost); // leaves out the rest; raises if the stream is damaged
};

} // namespace Engine
