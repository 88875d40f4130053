#pragma once

#include "engine/graphics/Texture2D.h"

namespace Client {

// Finds the part of a picture in which there is something to see, roughly. For tools.
struct TextureFillRateUtil {
    // In pixels, shrunk from all sides by 1 / `cehckMaxDepth` of the picture at a time. All of it unless the format is DXT5.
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
