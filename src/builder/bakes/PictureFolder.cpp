/*
 * Loads the PNG and JPG pictures directly inside a folder under their names without ending, and
 * copies such pictures onto a larger sheet.
 */
#include "builder/bakes/PictureFolder.h"

#include "builder/bakes/Bake.h"
#include "engine/object/text/Text.h"

#include <algorithm>

namespace Builder {

std::vector<NamedPicture> ReadPictureFolder(const Authored& parameters, Import& import) {
    const Authored name = parameters["folder"];
    const std::filesystem::path folder = FindFolder(name);
    if (folder.empty()) return {};
    import.filesRead.push_back(folder); // pictures may be added
    std::vector<std::filesystem::path> files;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        const std::string ending = ToLower(file.path().extension().string());
        if (ending == ".png" || ending == ".jpg") files.push_back(file.path());
    }
    if (files.empty()) name.Error("there are no pictures in " + name->dump());
    // Directories are listed in no fixed order; sorting gives the same order every time.
    std::ranges::sort(files);
    std::vector<NamedPicture> pictures;
    for (const std::filesystem::path& file : files) pictures.push_back({file.stem(), Pixels::Read(file, import)});
    return pictures;
}

void NamedPicture::Draw(Pixels& sheet, int left, int top, int border) const {
    for (int y = 0; y < pixels.height + 2 * border; ++y)
        for (int x = 0; x < pixels.width + 2 * border; ++x) {
            // With a border of 2, columns 0, 1 and 2 all read column 0 of the picture. Places
            // beyond the right and lower edges are passed on to At.
            const uint8_t* from = pixels.At(std::max(0, x - border), std::max(0, y - border));
            // Nothing is clipped, so the sheet must have room for picture and border.
            std::copy_n(
                from, 4,
                &sheet.bytes[4 * (static_cast<size_t>(top + y) * static_cast<size_t>(sheet.width) + static_cast<size_t>(left + x))]);
        }
}

} // namespace Builder
