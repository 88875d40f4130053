#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A picture of 4 bytes a pixel, rows from the bottom up. Any thread.
struct Picture {
    int width = 0, height = 0;
    std::vector<std::byte> pixels;

    static std::optional<Picture> Decode(std::string_view file); // PNG or JPEG; empty if it is neither, damaged, or too large for a texture
    std::string EncodePng() const;
    std::string EncodeJpg(int quality) const; // 1 to 100
};

} // namespace Engine
