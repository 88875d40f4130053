#pragma once

#include "builder/importers/Picture.h"

namespace Builder {

// One of the pictures on a sheet.
struct NamedPicture {
    std::string name;
    Pixels pixels;

    // Draws the picture onto a sheet, with a border that repeats its edges. The place is that of the border.
    void Draw(Pixels& sheet, int left, int top, int border = 0) const;
};

// Reads the folder named by the parameter "folder", sorted by name. Empty, and an error, if there are no pictures.
std::vector<NamedPicture> ReadPictureFolder(const Authored& parameters, Import& import);

} // namespace Builder
