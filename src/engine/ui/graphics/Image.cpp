/*
 * Fills the meshes of sprites and plain textures. Setters store a value and mark what depends on
 * it; FillMesh runs later and picks a way to fill by the image type. The fill functions share an
 * Area, which turns parts from 0 to 1 into both positions and texture coordinates, so that cutting
 * a piece off the rectangle cuts the same piece off the picture. Tiles are the exception, as they
 * are laid out in units.
 */
#include "engine/ui/graphics/Image.h"

#include "engine/graphics/Texture2D.h"
#include "engine/scene/AfterCopy.h"
#include "engine/ui/UiNumbers.h"

namespace Engine::UI {

ENGINE_DESCRIBE(Image) {
    type.Field("sprite", &Image::sprite)
        .Field("type", &Image::imageType)
        .Field("fillCenter", &Image::fillCenter)
        .Field("fillAmount", &Image::fillAmount)
        .Field("fillMethod", &Image::fillMethod)
        .Field("fillOrigin", &Image::fillOrigin)
        .Field("fillClockwise", &Image::fillClockwise);
    CopyNotes(&Image::kept);
}

ENGINE_DESCRIBE(RawImage) {
    type.Field("texture", &RawImage::texture).Field("uvRect", &RawImage::uvRect);
    CopyNotes(&RawImage::kept);
}

// Joins the anchors, so that the size holds whatever the parent's is.
static void GiveSize(RectTransform& rectangle, const Vector2& size) {
    rectangle.SetAnchorMax(rectangle.GetAnchorMin());
    rectangle.SetSizeDelta(size);
}

// A sprite brings its own place in the texture and borders (vertices), its texture (material) and
// its preferred size (layout), so all three must be renewed.
void Image::SpriteChanged() {
    MarkVertices();
    MarkMaterial();
    MarkLayout();
}

void Image::SetSprite(Sprite* value) {
    if (sprite == value) return;
    sprite = value;
    kept = Sprite::keep(value);
    SpriteChanged();
}

void Image::SetOverrideSprite(Sprite* value) {
    if (overrideSprite == value) return;
    overrideSprite = value;
    SpriteChanged();
}

Texture* Image::MainTexture() {
    const Sprite* shown = GetShownSprite();
    return shown ? shown->texture.Get() : nullptr;
}

// Units a pixel.
static float ScaleOf(const Sprite& sprite) { return UiNumbers::pixelsPerUnit / sprite.pixelsPerUnit; }

void Image::SetNativeSize() {
    if (const Sprite* shown = GetShownSprite()) GiveSize(*GetRectTransform(), shown->rect.GetSize() * ScaleOf(*shown));
}

Vector2 Image::GetPreferredSize() const {
    const Sprite* shown = GetShownSprite();
    if (!shown) return {};
    // Stretched and tiled images ask only for room for their borders, as the inside fits any size.
    // With borders of 10 pixels left and right and a scale of 2, the preferred width is 40.
    const bool isStretched = imageType == Type::Sliced || imageType == Type::Tiled;
    const Vector4& border = shown->border;
    return (isStretched ? Vector2{border.x + border.z, border.y + border.w} : shown->rect.GetSize()) * ScaleOf(*shown);
}

// Meshes.

namespace {

// A rectangle with the part of the texture that it shows.
struct Area {
    Rect rect, uv;
    Color32 color;

    Vector2 PointAt(const Vector2& part) const { return rect.GetMin() + Maths::Scale(rect.GetSize(), part); }
    Vector2 UvAt(const Vector2& part) const { return uv.GetMin() + Maths::Scale(uv.GetSize(), part); }
    void AddPart(MeshBuilder& mesh, const Vector2& from, const Vector2& to) const {
        mesh.AddQuad(PointAt(from), PointAt(to), UvAt(from), UvAt(to), color);
    }
};

// The sprite's rectangle is in pixels of its texture: one at x 64 with width 32 in a texture 256
// wide gives 0.25 and 0.125.
Rect UvOf(const Sprite& sprite) {
    if (!sprite.texture) return {0, 0, 1, 1};
    const Vector2 size = {static_cast<float>(sprite.texture->width), static_cast<float>(sprite.texture->height)};
    return {sprite.rect.x / size.x, sprite.rect.y / size.y, sprite.rect.width / size.x, sprite.rect.height / size.y};
}

// Where the borders end, as parts of the whole; they shrink where there is too little room.
std::array<float, 4> Cuts(float low, float high, float whole) {
    // Borders of 20 and 20 in a width of 100 give 0, 0.2, 0.8, 1. In a width of 20 both shrink by
    // half, giving 0, 0.5, 0.5, 1: the middle vanishes and the borders keep their proportion.
    const float shrink = low + high > whole ? whole / (low + high) : 1;
    return {0, whole > 0 ? low * shrink / whole : 0, whole > 0 ? 1 - high * shrink / whole : 1, 1};
}

void FillSliced(MeshBuilder& mesh, const Area& area, const Sprite& sprite, bool fillsCenter) {
    const Vector4 border = sprite.border * ScaleOf(sprite);
    // The cuts are made twice: in units for the rectangle, where borders may shrink, and in pixels
    // for the sprite. A shrunken border therefore still shows its whole picture, only smaller.
    const auto x = Cuts(border.x, border.z, area.rect.width), y = Cuts(border.y, border.w, area.rect.height);
    const auto u = Cuts(sprite.border.x, sprite.border.z, sprite.rect.width),
               v = Cuts(sprite.border.y, sprite.border.w, sprite.rect.height);
    for (size_t column = 0; column < 3; ++column)
        for (size_t row = 0; row < 3; ++row) {
            // A missing border or a vanished middle leaves two equal cuts, and such empty cells
            // get no quad.
            if (x[column] >= x[column + 1] || y[row] >= y[row + 1] || (column == 1 && row == 1 && !fillsCenter)) continue;
            mesh.AddQuad(area.PointAt({x[column], y[row]}), area.PointAt({x[column + 1], y[row + 1]}), area.UvAt({u[column], v[row]}),
                         area.UvAt({u[column + 1], v[row + 1]}), area.color);
        }
}

void FillTiled(MeshBuilder& mesh, const Area& area, const Sprite& sprite) {
    Vector2 tile = sprite.rect.GetSize() * ScaleOf(sprite);
    // Zero sizes must go before the divisions below, and a tile without size would never let the
    // loops end.
    if (tile.x <= 0 || tile.y <= 0 || area.rect.width <= 0 || area.rect.height <= 0) return;
    // A rectangle of 100 by 50 with tiles of 30 by 30 counts 4 * 2 = 8. While there are too many,
    // the tiles grow by a tenth in both directions, which keeps their shape and bounds the size of
    // the mesh.
    const auto count = [&] { return std::ceil(area.rect.width / tile.x) * std::ceil(area.rect.height / tile.y); };
    while (count() > UiNumbers::mostTiles) tile *= 1.1f;
    for (float y = 0; y < area.rect.height; y += tile.y)
        for (float x = 0; x < area.rect.width; x += tile.x) {
            // The last tile of a row or column is cut, not squeezed: at width 100 with tiles of
            // 30, the fourth is 10 wide and shows the first third of the sprite.
            const Vector2 size = Maths::Min(tile, area.rect.GetSize() - Vector2{x, y}), from = area.rect.GetMin() + Vector2{x, y};
            mesh.AddQuad(from, from + size, area.uv.GetMin(), area.UvAt({size.x / tile.x, size.y / tile.y}), area.color);
        }
}

// A sector around a point of the rectangle, which may be a corner, the middle of a side or of all. Angles in degrees from the right,
// counter-clockwise, as on a square.
struct Sector {
    Vector2 middle;
    float first, range;
};
// The `& 3` keeps the origin within the tables. For the full circle, origins 0 to 3 start at the
// bottom, right, top and left; for the half, they put the middle on the bottom, left, top and
// right side; for the quarter, on the corners from the bottom left clockwise.
Sector SectorOf(Image::FillMethod method, int origin) {
    const auto quarter = static_cast<float>(origin & 3);
    if (method == Image::FillMethod::Radial360) return {{0.5, 0.5}, 90 * quarter - 90, 360};
    if (method == Image::FillMethod::Radial180) {
        static constexpr Vector2 middles[] = {{0.5, 0}, {0, 0.5}, {0.5, 1}, {1, 0.5}};
        return {middles[origin & 3], -90 * quarter, 180};
    }
    static constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    return {corners[origin & 3], -90 * quarter, 90};
}

void FillRadial(MeshBuilder& mesh, const Area& area, const Sector& sector, float amount, bool isClockwise) {
    const float length = sector.range * amount;
    // Clockwise, a half or quarter starts at the far end of its range and runs back, so a full
    // amount covers the same sector either way. A quarter from 0 to 90 degrees filled by half
    // covers 90 down to 45. A full circle has the same start for both directions.
    const bool startsAtEnd = isClockwise && sector.range < 360;
    const float start = sector.first + (startsAtEnd ? sector.range : 0), direction = isClockwise ? -1 : 1;
    // How far the sides are from the middle. If the middle lies on a side, the opposite one is a whole rectangle away.
    const auto reach = [](float middle) { return middle == 0.5f ? 0.5f : 1.0f; };
    const auto add = [&](const Vector2& part) {
        const Vector2 position = area.PointAt(part), uv = area.UvAt(part);
        UIVertex vertex;
        vertex.position = {position.x, position.y, 0}, vertex.uv0 = {uv.x, uv.y, 0, 0}, vertex.color = area.color;
        mesh.AddVertex(vertex);
        return mesh.GetVertexCount() - 1;
    };
    // Finds where the ray at this angle leaves the rectangle. From the centre at 45 degrees,
    // cosine and sine are about 0.707 and `out` 1.414, so the point is 0.5 + 1 * 0.5 = 1 on both
    // axes: a corner, whatever the rectangle's proportions. The clamp takes off rounding errors.
    const auto border = [&](float angle) {
        const float c = std::cos(angle * Maths::degreesToRadians), s = std::sin(angle * Maths::degreesToRadians);
        const float out = 1 / std::max(std::abs(c), std::abs(s)); // to the side of a square, if its half is 1
        const Vector2 part = sector.middle + Vector2{c * out * reach(sector.middle.x), s * out * reach(sector.middle.y)};
        return add({Maths::Clamp01(part.x), Maths::Clamp01(part.y)});
    };
    const int middle = add(sector.middle);
    int last = border(start);
    for (float passed = 0; passed < length;) {
        // Goes to the next multiple of 45 degrees or to the end: a length of 100 gives 45, 90,
        // 100. Stopping there puts a vertex on each corner passed; a triangle across a corner
        // would cut it off.
        passed = std::min(length, (std::floor(passed / 45) + 1) * 45); // corners lie at every other one
        const int next = border(start + direction * passed);
        // The last two are swapped with the direction, so that the triangles wind the same way in
        // both cases.
        isClockwise ? mesh.AddTriangle(middle, last, next) : mesh.AddTriangle(middle, next, last);
        last = next;
    }
}

} // namespace

void Image::FillMesh(MeshBuilder& mesh) {
    const Sprite* shown = GetShownSprite();
    const Area area{GetRectTransform()->GetRect(), shown ? UvOf(*shown) : Rect{0, 0, 1, 1}, GetColor()};
    // Slicing without borders, like tiling without a sprite, falls through to the single quad at
    // the end.
    const bool hasBorder = shown && (shown->border.x != 0 || shown->border.y != 0 || shown->border.z != 0 || shown->border.w != 0);
    if (imageType == Type::Filled) {
        if (fillAmount <= 0) return;
        // An amount of 0.25 covers 0 to 0.25 from origin 0, and 0.75 to 1 from any other.
        const float from = fillOrigin == 0 ? 0 : 1 - fillAmount, to = fillOrigin == 0 ? fillAmount : 1;
        if (fillMethod == FillMethod::Horizontal)
            area.AddPart(mesh, {from, 0}, {to, 1});
        else if (fillMethod == FillMethod::Vertical)
            area.AddPart(mesh, {0, from}, {1, to});
        else
            FillRadial(mesh, area, SectorOf(fillMethod, fillOrigin), fillAmount, fillClockwise);
    } else if (imageType == Type::Tiled && shown)
        FillTiled(mesh, area, *shown);
    else if (imageType == Type::Sliced && hasBorder)
        FillSliced(mesh, area, *shown, fillCenter);
    else
        area.AddPart(mesh, {0, 0}, {1, 1});
}

// RawImage.

void RawImage::SetTexture(Texture* value) {
    if (texture == value) return;
    texture = value;
    kept = keep(value);
    // The mesh can stay: its texture coordinates are parts of the whole, so they don't depend on
    // the texture's size.
    MarkMaterial();
}

void RawImage::SetUvRect(const Rect& value) {
    if (std::exchange(uvRect, value) != value) MarkVertices();
}

void RawImage::FillMesh(MeshBuilder& mesh) {
    const Rect rect = GetRectTransform()->GetRect();
    mesh.AddQuad(rect.GetMin(), rect.GetMax(), uvRect.GetMin(), uvRect.GetMax(), GetColor());
}

void RawImage::SetNativeSize() {
    if (!texture) return;
    const Vector2 size = {static_cast<float>(texture->width), static_cast<float>(texture->height)};
    // One unit for each pixel shown: a texture 256 wide with a `uvRect` of width 0.5 becomes 128
    // wide.
    GiveSize(*GetRectTransform(), Maths::Scale(size, uvRect.GetSize()));
}

} // namespace Engine::UI
