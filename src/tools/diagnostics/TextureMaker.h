#pragma once

#include "engine/graphics/Texture2D.h"

namespace Kestrom {

using namespace Engine;

// Makes small square textures for developers' windows, which have no pictures of their own. `fg` colours the shape, `bg` its surroundings.
struct TextureMaker {
    static Ref<Texture2D> Gray(float gray) { return Monochromatic({gray, gray, gray, 1}); } // these two: a single pixel
    static Ref<Texture2D> Monochromatic(const Color& color);
    static Ref<Texture2D> Gray(int size, float gray) { return Monochromatic(size, {gray, gray, gray, 1}); }
    static Ref<Texture2D> Monochromatic(int size, const Color& color);
    static Ref<Texture2D> Dot(int size, const Color& fg, const Color& bg);
    static Ref<Texture2D> CornerTopLeft(int size, const Color& fg, const Color& bg); // fill one quarter
    static Ref<Texture2D> CornerTopRight(int size, const Color& fg, const Color& bg);
    static Ref<Texture2D> CornerBottomLeft(int size, const Color& fg, const Color& bg);
    static Ref<Texture2D> CornerBottomRight(int size, const Color& fg, const Color& bg);
    static Ref<Texture2D> Cross(int size, int thickness, const Color& fg, const Color& bg);
};

} // namespace Kestrom
