#pragma once

#include "builder/importers/Importer.h"

namespace Builder {

// A block of pixels of 4 bytes each: slice by slice, row by row, the top row first.
struct Pixels {
    int width = 0, height = 0, depth = 1;
    std::vector<uint8_t> bytes;

    // Raise if it is no picture. The error of the second one names the file, as that isn't the source itself.
    static Pixels Decode(std::string_view file);
    static Pixels Read(const std::filesystem::path& file, Import& import);
    const uint8_t* At(int x, int y, int z = 0) const { // coordinates beyond the end return the last pixel
        const int row = std::min(z, depth - 1) * height + std::min(y, height - 1);
        return &bytes[4 * (static_cast<size_t>(row) * static_cast<size_t>(width) + static_cast<size_t>(std::min(x, width - 1)))];
    }
};

// Adds a texture with the import settings of `Texture2D`. Mip levels average colours as light, and data as plain numbers.
void AddTexture(Import& import, const std::string& name, Pixels pixels, bool isData = false);
void AddVolume(Import& import, Pixels volume, bool isData = false); // does the same with the settings of `Texture3D`

} // namespace Builder
