#pragma once

#include "builder/importers/Picture.h"

namespace Builder {

// What a sheet is made of.
struct NamedPicture {
    std::string name;
    Pixels pixels;

    // Onto a sheet, with the edges repeated in a border around. The place is that of the border.
    void Draw(Pixels& sheet, int left, int top, int border = 0) const;
};

// Of the parameter "folder", by name. None, and an error, if there is none.
std::vector<NamedPicture> ReadPictureFolder(const Authored& parameters, Import& import);

} // namespace Builder
