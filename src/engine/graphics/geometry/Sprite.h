#pragma once

#include "engine/object/Type.h"

namespace Engine {

class Texture2D;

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

    // Keeps a sprite loaded until the result is dropped. What shows a sprite calls it, also for null. Whoever loads sprites fills it in,
    // and returns null for those of others.
    static inline Ref<Sys::Object> (*keep)(Sprite* shown) = [](Sprite*) { return Ref<Sys::Object>(); };

    static Ref<Sprite> Create(Texture2D* texture, const Rect& rect, const Vector2& pivot, float pixelsPerUnit = 100);

    Vector2 GetSize() const { return rect.GetSize() / pixelsPerUnit; }
    Bounds GetBounds() const; // around the pivot
    // The corners of the rectangle, counter-clockwise from the lower left one.
    std::array<Vector2, 4> GetVertices() const;
    std::array<Vector2, 4> GetUv() const;
    static constexpr std::array<uint16_t, 6> triangles = {0, 2, 1, 0, 3, 2};
};

// Sprites that belong together, found by name.
class SpriteAtlas : public Object {
    ENGINE_TYPE(SpriteAtlas, Object)

public:
    std::string tag;
    std::vector<Ref<Sprite>> sprites; // with gaps, where one was never made

    Sprite* GetSprite(std::string_view name) const; // null if there is none
};

} // namespace Engine
