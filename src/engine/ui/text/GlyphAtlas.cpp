/*
 * Packs glyph pictures into shelves, which span the texture's width, fill from the left and are
 * stacked upwards. Adding a cell copies its pixels into memory only and widens the range of
 * changed rows, which `Upload` later sends in one piece. `Clear` starts the packing again but
 * keeps the previous pixels, from which `AddFormer` can fetch cells until the next `Clear`.
 */
#include "engine/ui/text/GlyphAtlas.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/GL.h"
#include "engine/ui/UiNumbers.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(GlyphAtlas) {}

static constexpr float lastWidth = UiNumbers::atlasWidth, lastHeight = UiNumbers::lastAtlasHeight;

Rect GlyphAtlas::Cell::GetUv() const {
    return {static_cast<float>(x) / lastWidth, static_cast<float>(y) / lastHeight, static_cast<float>(width) / lastWidth,
            static_cast<float>(height) / lastHeight};
}

GlyphAtlas::Cell GlyphAtlas::Cell::Of(const Rect& uv) {
    return {Maths::ToInt(uv.x * lastWidth), Maths::ToInt(uv.y * lastHeight), Maths::ToInt(uv.width * lastWidth),
            Maths::ToInt(uv.height * lastHeight)};
}

GlyphAtlas::GlyphAtlas() {
    name = "Font Texture";
    width = UiNumbers::atlasWidth, height = UiNumbers::firstAtlasHeight;
    wrapMode = TextureWrapMode::Clamp;
    Clear();
}

// With a last height of 2048 and a present one of 512, the factor is 4.
float GlyphAtlas::GetVScale() const { return lastHeight / static_cast<float>(height); }

void GlyphAtlas::Clear() {
    // The two buffers change places. The first two calls find null and allocate; later ones reuse
    // memory with old glyphs in it. `height` stays as it has grown.
    std::swap(pixels, former);
    if (!pixels) pixels = std::make_unique_for_overwrite<uint8_t[]>(UiNumbers::atlasWidth * UiNumbers::lastAtlasHeight);
    shelves.clear();
    changedFrom = changedTo = 0;
    constexpr uint8_t opaque[] = {255, 255, 255, 255, 255, 255, 255, 255, 255};
    // Must be the first cell after the shelves are gone, as only that one lands at (0, 0).
    Add(3, 3, opaque);
}

bool GlyphAtlas::OpenShelf(int rows) {
    const int y = GetTop();
    if (y + rows > UiNumbers::lastAtlasHeight) return false;
    // A shelf from 500 to 530 turns a height of 512 into 1024. The buffer has the last height from
    // the start, so nothing moves.
    for (; height < y + rows; height *= 2) ++growths;
    // The memory is uninitialised or holds old glyphs, and the gaps between cells have to be
    // empty.
    std::fill_n(&pixels[static_cast<size_t>(y * width)], rows * width, uint8_t{0});
    shelves.push_back({y, rows, 0});
    return true;
}

// A shelf takes cells that are nearly as high as itself, and in the end any that fit.
std::optional<GlyphAtlas::Cell> GlyphAtlas::Take(int cellWidth, int cellHeight) {
    const int columns = cellWidth + 1, rows = cellHeight + 1; // with a gap
    const auto find = [&](int highest) {
        return std::ranges::find_if(
            shelves, [&](const Shelf& shelf) { return shelf.height >= rows && shelf.height <= highest && shelf.used + columns <= width; });
    };
    // A cell 15 high needs 16 rows and takes shelves of 16 to 19, so little height is wasted.
    auto shelf = find(rows + rows / 8 + 1);
    // Has to come before a shelf is opened, since a new shelf is used without another look at the
    // width.
    if (columns > width) return {};
    // `OpenShelf` may move the vector's contents, so the iterator is taken anew. Without room for
    // a shelf, any that is high enough will do.
    if (shelf == shelves.end()) shelf = OpenShelf(rows) ? shelves.end() - 1 : find(height);
    if (shelf == shelves.end()) return {};
    return Cell{std::exchange(shelf->used, shelf->used + columns), shelf->y, cellWidth, cellHeight};
}

std::optional<GlyphAtlas::Cell> GlyphAtlas::AddRows(int cellWidth, int cellHeight, const uint8_t* rows, int stride) {
    const auto cell = Take(cellWidth, cellHeight);
    if (!cell) return {};
    for (int row = 0; row < cellHeight; ++row)
        std::copy_n(rows + row * stride, cellWidth, &pixels[static_cast<size_t>((cell->y + row) * width + cell->x)]);
    // Equal marks mean that nothing is waiting; their values must not enter the minimum then.
    const bool isChanged = changedTo > changedFrom;
    const int end = cell->y + cellHeight + 1; // with the gap, which scaled glyphs touch
    changedFrom = isChanged ? std::min(changedFrom, cell->y) : cell->y;
    changedTo = isChanged ? std::max(changedTo, end) : end;
    return cell;
}

std::optional<GlyphAtlas::Cell> GlyphAtlas::Add(int cellWidth, int cellHeight, const uint8_t* rows) {
    return AddRows(cellWidth, cellHeight, rows, cellWidth);
}

// Needs a cell from before the last `Clear`. The width never changes, so the old rows have the
// same stride.
std::optional<GlyphAtlas::Cell> GlyphAtlas::AddFormer(const Cell& cell) {
    return AddRows(cell.width, cell.height, &former[static_cast<size_t>(cell.y * width + cell.x)], width);
}

void GlyphAtlas::Upload() {
    // New storage on the card is empty, so all rows in use are sent again.
    if (!device || heightOnCard != height) {
        device.Create(GL_TEXTURE_2D, PixelFormat::Of(TextureFormat::Alpha8), width, height, 1, 1);
        heightOnCard = height;
        changedFrom = 0, changedTo = GetTop();
    }
    if (changedTo > changedFrom)
        device.Write(0, {.y = changedFrom, .width = width, .height = changedTo - changedFrom},
                     &pixels[static_cast<size_t>(changedFrom * width)]);
    changedFrom = changedTo = 0;
}

} // namespace Engine
