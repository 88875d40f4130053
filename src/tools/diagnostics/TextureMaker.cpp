/*
 * Paints square textures pixel by pixel from a yes-or-no test on the coordinates. The shapes
 * differ only in the test they hand to `Make`, which does the loop and the texture setup.
 */
#include "tools/diagnostics/TextureMaker.h"

namespace Kestrom {

// `isDrawn` gets column and row. Pixels are listed row by row from y = 0, which the corner tests
// take as the bottom.
template <class F> static Ref<Texture2D> Make(int size, const Color& fg, const Color& bg, F isDrawn) {
    const Ref<Texture2D> texture = New<Texture2D>(size, size, TextureFormat::ARGB32, false);
    std::vector<Color> pixels;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) pixels.push_back(isDrawn(x, y) ? fg : bg);
    texture->SetPixels(pixels);
    texture->wrapMode = TextureWrapMode::Clamp;
    texture->Apply();
    return texture;
}

Ref<Texture2D> TextureMaker::Monochromatic(const Color& color) {
    Ref<Texture2D> texture = Monochromatic(1, color);
    texture->filterMode = FilterMode::Point;
    return texture;
}

Ref<Texture2D> TextureMaker::Monochromatic(int size, const Color& color) {
    return Make(size, color, color, [](int, int) { return true; });
}

Ref<Texture2D> TextureMaker::Dot(int size, const Color& fg, const Color& bg) {
    // For size 64, r is 32: (63, 32) gives 961 < 1024 and is drawn, (0, 32) gives 1024 and is not.
    return Make(size, fg, bg, [r = size / 2](int x, int y) { return (x - r) * (x - r) + (y - r) * (y - r) < r * r; });
}

Ref<Texture2D> TextureMaker::CornerTopLeft(int size, const Color& fg, const Color& bg) {
    // Strict tests leave row and column h in `bg`: size 8 fills x 0 to 3, y 5 to 7.
    return Make(size, fg, bg, [h = size / 2](int x, int y) { return x < h && y > h; });
}
Ref<Texture2D> TextureMaker::CornerTopRight(int size, const Color& fg, const Color& bg) {
    return Make(size, fg, bg, [h = size / 2](int x, int y) { return x > h && y > h; });
}
Ref<Texture2D> TextureMaker::CornerBottomLeft(int size, const Color& fg, const Color& bg) {
    return Make(size, fg, bg, [h = size / 2](int x, int y) { return x < h && y < h; });
}
Ref<Texture2D> TextureMaker::CornerBottomRight(int size, const Color& fg, const Color& bg) {
    return Make(size, fg, bg, [h = size / 2](int x, int y) { return x > h && y < h; });
}

Ref<Texture2D> TextureMaker::Cross(int size, int thickness, const Color& fg, const Color& bg) {
    // With size 16 and thickness 1, row 4 is drawn at x 3 to 5 and 11 to 13.
    return Make(size, fg, bg, [=](int x, int y) { return std::abs(x - y) <= thickness || std::abs(x + y - size) <= thickness; });
}

} // namespace Kestrom
