/*
 * Cuts a rectangle out of a texture and derives from it the corners, texture coordinates and
 * bounds of the quad that shows it. Positions and coordinates both come from CornersOf, so they
 * share one order, on which the triangle indices and GetBounds rely.
 */
#include "engine/graphics/geometry/Sprite.h"

#include "engine/graphics/Texture2D.h"
#include "engine/object/text/Format.h"

#include <stdexcept>

namespace Engine {

ENGINE_DESCRIBE(Sprite) {
    type.Field("texture", &Sprite::texture)
        .Field("rect", &Sprite::rect)
        .Field("pivot", &Sprite::pivot)
        .Field("border", &Sprite::border)
        .Field("pixelsPerUnit", &Sprite::pixelsPerUnit)
        .Field("packed", &Sprite::packed);
}

ENGINE_DESCRIBE(SpriteAtlas) { type.Field("tag", &SpriteAtlas::tag).Field("sprites", &SpriteAtlas::sprites); }

Ref<Sprite> Sprite::Create(Texture2D* texture, const Rect& rect, const Vector2& pivot, float pixelsPerUnit) {
    const auto isIn = [](float from, float to, int size) { return from >= 0 && to <= static_cast<float>(size); };
    // A rectangle may touch the texture's edges but not cross them. Without a texture there is
    // nothing to check against.
    if (texture && !(isIn(rect.x, rect.GetXMax(), texture->width) && isIn(rect.y, rect.GetYMax(), texture->height)))
        throw std::invalid_argument(Format("rect: {0} lies outside of the texture, {1} x {2}", rect, texture->width, texture->height));
    const Ref<Sprite> sprite = New<Sprite>();
    sprite->texture = texture;
    sprite->rect = rect;
    sprite->pivot = pivot;
    sprite->pixelsPerUnit = pixelsPerUnit;
    return sprite;
}

static std::array<Vector2, 4> CornersOf(const Rect& rect) {
    return {{{rect.x, rect.y}, {rect.GetXMax(), rect.y}, {rect.GetXMax(), rect.GetYMax()}, {rect.x, rect.GetYMax()}}};
}

std::array<Vector2, 4> Sprite::GetVertices() const {
    const Vector2 size = GetSize();
    // The pivot becomes the origin. For 200 x 100 pixels at 100 per unit and a pivot of (0.5, 0),
    // x runs from -1 to 1 and y from 0 to 1.
    return CornersOf({-pivot.x * size.x, -pivot.y * size.y, size.x, size.y});
}

std::array<Vector2, 4> Sprite::GetUv() const {
    // There is no size to divide by without a texture.
    if (!texture) return {};
    const float x = 1.0f / static_cast<float>(texture->width), y = 1.0f / static_cast<float>(texture->height);
    return CornersOf({rect.x * x, rect.y * y, rect.width * x, rect.height * y});
}

Bounds Sprite::GetBounds() const {
    const auto corners = GetVertices();
    // Corners 0 and 2 are the lower left and the upper right one.
    return Bounds::FromMinMax({corners[0].x, corners[0].y}, {corners[2].x, corners[2].y});
}

// Searches in order, so the first of several sprites with the same name wins. The atlas keeps its
// reference to the result.
Sprite* SpriteAtlas::GetSprite(std::string_view name) const {
    for (const Ref<Sprite>& sprite : sprites)
        if (sprite && sprite->name == name) return sprite.Get();
    return nullptr;
}

} // namespace Engine
