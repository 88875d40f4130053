#pragma once

#include "engine/graphics/Texture2D.h"

namespace Client {

// Finds roughly the part of a picture in which there is something to see. For tools.
struct TextureFillRateUtil {
    // In pixels. Shrinks the picture from all sides, in steps of 1 / `cehckMaxDepth` of its size. Only reads DXT5: else returns all of it.
    static Rect GetTextureFillRect(Texture2D* texture, int cehckMaxDepth);

    // Adds the cells along the left and right edge, or along the lower and upper one.
    static void CalcCheckRects(const Rect& rect, std::vector<Rect>& childRectList, bool isH, int childRectW, int childRectH);
    // Adds those of the first column and the first row.
    static void SplitCheckAroundRect(const Rect& rect, std::vector<Rect>& childRectList, int childRectWidth, int childRectHeight);

    using Pixels = std::span<const std::byte>;                                             // as DXT5 stores them
    static bool CheckRectIsFillFixel(Pixels pixels, const Rect& rect, int texW, int texH); // at nine points
    static bool ChectPointIsFillFixel(Pixels pixels, int x, int y, int texW, int texH);
};

} // namespace Client
