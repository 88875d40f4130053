#pragma once

#include "builder/importers/Importer.h"

namespace Builder {

// A block of pixels of 4 bytes, slice after slice, row after row, the top one first.
struct Pixels {
    int width = 0, height = 0, depth = 1;
    std::vector<uint8_t> bytes;

    static Pixels Decode(std::string_view file);       // raises if it is no picture
    const uint8_t* At(int x, int y, int z = 0) const { // beyond the end the last one
        const int row = std::min(z, depth - 1) * height + std::min(y, height - 1);
        return &bytes[4 * (static_cast<size_t>(row) * static_cast<size_t>(width) + static_cast<size_t>(std::min(x, width - 1)))];
    }
};

// As the import settings of `Texture2D` say. Its mip levels are averages of light, or plain ones of data.
void AddTexture(Import& import, const std::string& name, Pixels pixels, bool isData = false);
void AddVolume(Import& import, Pixels volume, bool isData = false); // the same as those of `Texture3D` say

} // namespace Builder
