/*
 * Narrows a picture down to the part that shows something, by taking cells off its edges as long
 * as they look empty. GetTextureFillRect lays cells along two opposite edges, each cell is sampled
 * at nine points, and each point is judged by the compressed block it lies in. Nothing is
 * decompressed, so the result is rough.
 */
#include "render/quality/TextureFillRateUtil.h"

#include <algorithm>

namespace Client {

Rect TextureFillRateUtil::GetTextureFillRect(Texture2D* texture, int cehckMaxDepth) {
    if (!texture) return {};
    const int width = texture->width, height = texture->height;
    Rect rect{0, 0, static_cast<float>(width), static_cast<float>(height)};
    if (texture->format != TextureFormat::DXT5) return rect;
    constexpr int smallest = 3;
    int cellWidth = cehckMaxDepth ? width / cehckMaxDepth : 0, cellHeight = cehckMaxDepth ? height / cehckMaxDepth : 0;
    // Both sides fall back together: 256 x 128 with a depth of 64 gives cells of 4 x 2, which
    // become 3 x 3. A depth of 0 ends here, too.
    if (std::min(cellWidth, cellHeight) < smallest) cellWidth = cellHeight = smallest;
    const auto stepX = static_cast<float>(cellWidth), stepY = static_cast<float>(cellHeight);

    const Pixels pixels = texture->GetRawTextureData();
    // Asks both opposite edges at once, because the loops below move both: a width of 256 with
    // cells of 16 becomes 224, starting at 16. Something at one edge therefore keeps the other in
    // place.
    const auto isEmpty = [&](bool isH) {
        std::vector<Rect> cells;
        CalcCheckRects(rect, cells, isH, cellWidth, cellHeight);
        return std::ranges::none_of(cells, [&](const Rect& cell) { return CheckRectIsFillFixel(pixels, cell, width, height); });
    };
    while (rect.width > 2 * stepX && isEmpty(true)) rect.x += stepX, rect.width -= 2 * stepX;
    while (rect.height > stepY && isEmpty(false)) rect.y += stepY, rect.height = std::max(rect.height - 2 * stepY, 0.0f);
    return rect;
}

void TextureFillRateUtil::CalcCheckRects(const Rect& rect, std::vector<Rect>& childRectList, bool isH, int childRectW, int childRectH) {
    const auto width = static_cast<float>(childRectW), height = static_cast<float>(childRectH);
    const int count = Maths::ToInt(isH ? rect.height / height : rect.width / width);
    for (const bool isFar : {false, true})
        for (int i = 0; i < count; ++i) {
            const auto step = static_cast<float>(i);
            if (isH)
                childRectList.push_back({isFar ? rect.GetXMax() - width : rect.x, rect.y + step * height, width, height});
            else
                childRectList.push_back({rect.x + step * width, isFar ? rect.GetYMax() - height : rect.y, width, height});
        }
}

// The corner cell is added once, so 3 columns and 4 rows give 6 cells.
void TextureFillRateUtil::SplitCheckAroundRect(const Rect& rect, std::vector<Rect>& childRectList, int childRectWidth,
                                               int childRectHeight) {
    const auto width = static_cast<float>(childRectWidth), height = static_cast<float>(childRectHeight);
    const int columns = Maths::ToInt(rect.width / width), rows = Maths::ToInt(rect.height / height);
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row)
            if (!column || !row)
                childRectList.push_back(
                    {rect.x + static_cast<float>(column) * width, rect.y + static_cast<float>(row) * height, width - 1, height - 1});
}

bool TextureFillRateUtil::CheckRectIsFillFixel(Pixels pixels, const Rect& rect, int texW, int texH) {
    const Vector2 middle = rect.GetCenter();
    for (const float x : {rect.x, middle.x, rect.GetXMax()})
        for (const float y : {rect.y, middle.y, rect.GetYMax()})
            if (ChectPointIsFillFixel(pixels, Maths::ToInt(x), Maths::ToInt(y), texW, texH)) return true;
    return false;
}

// Reads blocks of 4 x 4 pixels. Each has the two ends of its alphas, then of its colours.
bool TextureFillRateUtil::ChectPointIsFillFixel(Pixels pixels, int x, int y, int texW, int texH) {
    constexpr int side = 4, bytes = 16, hardlySeen = 5;
    const int column = std::min(x, texW - 1) / side, row = std::min(y, texH - 1) / side;
    // The blocks in a row are rounded up: a width of 10 has 3. Pixel 9, 5 lies in column 2 of row
    // 1, so its block is the sixth and starts at byte 80.
    const Pixels block = pixels.subspan(static_cast<size_t>((column + row * ((texW + side - 1) / side)) * bytes), bytes);
    const auto at = [&](size_t place) { return std::to_integer<int>(block[place]); };
    // Weighs each alpha end with its colour, low byte first. Either factor at 0 makes the product
    // 0, so an opaque black end counts as empty.
    return at(0) * (at(8) | at(9) << 8) > hardlySeen || at(1) * (at(10) | at(11) << 8) > hardlySeen;
}

} // namespace Client
