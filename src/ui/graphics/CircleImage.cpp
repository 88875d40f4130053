/*
 * Builds both kinds of picture as a fan of slices around the middle of the rectangle. They share
 * `FillDisc` and differ only in the part of the texture they pass to it: the sprite's area or the
 * whole.
 */
#include "ui/graphics/CircleImage.h"

namespace Kestrom {

ENGINE_DESCRIBE(CircleImage) { type.Field("segmentCount", &CircleImage::segmentCount).Field("fillPercent", &CircleImage::fillPercent); }
ENGINE_DESCRIBE(CircleRawImage) {
    type.Field("segmentCount", &CircleRawImage::segmentCount).Field("fillPercent", &CircleRawImage::fillPercent);
}

static constexpr int mostSegments = 1000; // more cannot be seen

// The disc is as wide as the rectangle, around its middle; `uv` is what the rectangle shows.
static void FillDisc(UI::MeshBuilder& mesh, const UI::Graphic& graphic, int segments, int percent, const Rect& uv) {
    const Rect rect = graphic.GetRectTransform()->GetRect();
    const Vector2 size = rect.GetSize(), middle = rect.GetCenter();
    // Also keeps the divisions by the size and by the segments from meeting 0.
    if (segments <= 0 || size.x <= 0 || size.y <= 0) return;
    const auto pointAt = [&](const Vector2& way) { // from the middle
        UIVertex vertex;
        vertex.position = {middle.x + way.x, middle.y + way.y, 0};
        vertex.color = graphic.GetColor();
        vertex.uv0 = {uv.x + uv.width * (way.x / size.x + 0.5f), uv.y + uv.height * (way.y / size.y + 0.5f), 0, 0};
        return vertex;
    };
    segments = std::min(segments, mostSegments);
    // Negative, so that angle 0 lies on the left. At a width of 100, a quarter turn leads to the
    // point 50 below the middle.
    const float radius = -size.x / 2;
    // All segments go into the filled part: 36 at 50 percent span 5 degrees each, not 10.
    const float step = static_cast<float>(percent) / 100 * 2 * Maths::pi / static_cast<float>(segments);
    // The middle fills two corners, which makes each quad a single triangle.
    UIVertex slice[] = {pointAt({radius, 0}), {}, pointAt({}), pointAt({})};
    for (int i = 1; i <= segments; ++i) {
        const float angle = step * static_cast<float>(i);
        slice[1] = pointAt(Vector2{std::cos(angle), std::sin(angle)} * radius);
        mesh.AddQuad(slice);
        // Neighbouring slices share this rim point, so no gap opens between them.
        slice[0] = slice[1];
    }
}

void CircleImage::SetSegmentCount(int count) {
    if (std::exchange(segmentCount, count) != count) MarkVertices();
}

void CircleImage::FillMesh(UI::MeshBuilder& mesh) {
    const Sprite* shown = GetShownSprite();
    // Without a texture all corners are zero, and the disc is still built.
    const auto corners = shown && shown->texture ? shown->GetUv() : std::array<Vector2, 4>();
    FillDisc(mesh, *this, segmentCount, fillPercent, Rect::FromMinMax(corners[0], corners[2]));
}

void CircleRawImage::SetSegmentCount(int count) {
    if (std::exchange(segmentCount, count) != count) MarkVertices();
}

void CircleRawImage::FillMesh(UI::MeshBuilder& mesh) { FillDisc(mesh, *this, segmentCount, fillPercent, {0, 0, 1, 1}); }

} // namespace Kestrom
