#pragma once

#include "engine/graphics/Texture2D.h"

namespace Engine {

// A part of a picture, as images and sprite renderers show it.
class Sprite : public Object {
    ENGINE_TYPE(Sprite, Object)

public:
    Ref<Texture2D> texture;
    Rect rect;                  // in the texture's pixels, from the lower left corner
    Vector2 pivot = {0.5, 0.5}; // 0 to 1 within `rect`
    Vector4 border;             // left, bottom, right, top: pixels that stay as they are when an image is stretched
    float pixelsPerUnit = 100;
    bool packed = false; // shares its texture with others
};

} // namespace Engine
