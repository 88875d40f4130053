/*
 * Packs a folder of pictures into one square texture and writes a table that tells where each one
 * lies. The lowest picture sets the size of a cell, `ReadSizes` measures the others in cells, and
 * `Arrange` is tried with ever more columns until all fit. Both results are added at the end, so a
 * picture of a wrong size or a sheet that is too large throws before anything is added.
 */
#include "builder/bakes/Bake.h"
#include "builder/bakes/PictureFolder.h"
#include "engine/content/TextAsset.h"
#include "engine/object/text/Format.h"

#include <algorithm>

namespace Builder {

namespace {

constexpr int largest = 4096; // pixels of a side

// These numbers are written into the table, so whoever reads it depends on them.
enum Kind { Single = 1, Big = 2, Long = 4 };

struct Place { // in cells, from the lower left corner
    int column = 0, row = 0, width, height;

    // The height decides first, so a place of 2 x 2 is big, not long. Among those one cell high,
    // any width but 1 is long.
    Kind GetKind() const { return height == 2 ? Big : width == 1 ? Single : Long; }
};

std::vector<Place> ReadSizes(std::span<const NamedPicture> pictures, int cell) {
    std::vector<Place> places;
    for (const auto& [name, pixels] : pictures) {
        const int width = pixels.width / cell, height = pixels.height / cell;
        // With cells of 32 pixels, 96 x 32 and 64 x 64 pass, while 64 x 48 leaves a rest and 96 x
        // 64 is too wide for its height.
        if (pixels.width % cell || pixels.height % cell || !(height == 1 || (height == 2 && width == 2)))
            throw std::runtime_error(
                Format("{0} has {1} x {2} pixels: emoji are {3} high and once or several times as wide, or twice as large", name,
                       pixels.width, pixels.height, cell));
        places.push_back({.width = width, .height = height});
    }
    return places;
}

// Arranges the places in rows, with the big ones below. Returns false if they need more room.
bool Arrange(std::span<Place> places, int columns) {
    int row = 0;
    // With 4 columns, a big place takes rows 0 and 1. Then a long one of 3 cells and a single one
    // fill row 2, and another single one starts row 3.
    for (const int height : {2, 1}) {
        int column = 0;
        for (Place& place : places) {
            if (place.height != height) continue;
            if (column + place.width > columns) column = 0, row += height;
            place.column = column, place.row = row;
            column += place.width;
            // The places may be half arranged by now. That does no harm, since the next call sets
            // them all again.
            if (place.width > columns || row + height > columns) return false;
        }
        // Closes a row that has been begun, so the lower places start above the big ones.
        if (column) row += height;
    }
    return true;
}

} // namespace

void BakeEmoji(const Authored& parameters, Import& import) {
    const std::vector<NamedPicture> pictures = ReadPictureFolder(parameters, import);
    if (pictures.empty()) return;
    const int cell = std::ranges::min(pictures, {}, [](const NamedPicture& one) { return one.pixels.height; }).pixels.height;
    std::vector<Place> places = ReadSizes(pictures, cell);
    int columns = 1; // a power of 2, so that the places are exact
    while (columns * cell <= largest && !Arrange(places, columns)) columns *= 2;
    const int side = columns * cell;
    // The loop also ends when the sheet gets too large. With cells of 72 pixels, 32 columns make
    // 2304 pixels, and 64 would make 4608, which is refused.
    if (side > largest) throw std::runtime_error(Format("the emoji do not fit into a texture of {0} pixels a side", largest));

    Pixels sheet{side, side, 1, std::vector<uint8_t>(size_t{4} * static_cast<size_t>(side) * static_cast<size_t>(side))};
    std::string table = "number\tname\tcells\tx\ty\twidth\theight\tkind\n";
    for (size_t i = 0; i < places.size(); ++i) {
        const Place& place = places[i];
        // Places count rows from the bottom, the sheet from the top. On a sheet of 128 pixels with
        // cells of 32, a big place in row 0 is drawn at y = 64.
        pictures[i].Draw(sheet, place.column * cell, side - (place.row + place.height) * cell);
        const auto part = [&](int cells) { return static_cast<float>(cells) / static_cast<float>(columns); };
        // Width and height are both the place's height, so a long emoji is listed with the size of
        // one cell, and the third column says how many cells it spans. Numbers start at 1.
        table += Format("{0}\t{1}\t{2}\t{3}\t{4}\t{5}\t{5}\t{6}\n", i + 1, pictures[i].name, place.GetKind() == Long ? place.width : 1,
                        part(place.column), part(place.row), part(place.height), static_cast<int>(place.GetKind()));
    }
    import.Add<TextAsset>(import.name, json::object(), table);
    AddTexture(import, import.name, std::move(sheet));
}

} // namespace Builder
