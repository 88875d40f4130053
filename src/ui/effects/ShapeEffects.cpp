/*
 * These effects work on the finished vertices of a graphic: they recolour, move or multiply them,
 * and the material stays the same. Most get a stream of triangles, six vertices a quad, and
 * measure it against a box, either the rectangle or what is really drawn. The flip works directly
 * on the mesh's vertices instead. The image mirror also reports a preferred size, so that a layout
 * leaves room for both halves.
 */
#include "ui/effects/ShapeEffects.h"

#include "engine/ui/graphics/Image.h"
#include "engine/ui/text/Text.h"

namespace Kestrom {

ENGINE_DESCRIBE(UIGradient) {
    type.Field("gradientMode", &UIGradient::gradientMode)
        .Field("gradientDirection", &UIGradient::gradientDirection)
        .Field("colorMode", &UIGradient::colorMode)
        .Field("vertex1", &UIGradient::vertex1)
        .Field("vertex2", &UIGradient::vertex2)
        .Field("useGraphicAlpha", &UIGradient::useGraphicAlpha);
}

ENGINE_DESCRIBE(UIOuterBevel) {
    type.Field("highlightColor", &UIOuterBevel::highlightColor)
        .Field("shadowColor", &UIOuterBevel::shadowColor)
        .Field("bevelDirectionAndDepth", &UIOuterBevel::bevelDirectionAndDepth)
        .Field("useGraphicAlpha", &UIOuterBevel::useGraphicAlpha);
}

ENGINE_DESCRIBE(UISkew) {
    type.Field("skewMode", &UISkew::skewMode)
        .Field("lowerLeftOffset", &UISkew::lowerLeftOffset)
        .Field("lowerRightOffset", &UISkew::lowerRightOffset)
        .Field("upperLeftOffset", &UISkew::upperLeftOffset)
        .Field("upperRightOffset", &UISkew::upperRightOffset);
}

ENGINE_DESCRIBE(UIImageMirror) { type.Field("mirrorMode", &UIImageMirror::mirrorMode); }
ENGINE_DESCRIBE(UIFlippable) { type.Field("horizontal", &UIFlippable::horizontal).Field("veritical", &UIFlippable::veritical); }

// Gradient.

void UIGradient::Set(Color& field, const Color& color) {
    if (field == color) return;
    field = color;
    MarkVertices();
}

// Returns 0 where the first colour is, and 1 where the second is. Texts begin their quads at the top, images at the bottom.
float UIGradient::BlendOf(const UIVertex& vertex, size_t corner, const Rect& box, bool isText) const {
    const bool isHorizontal = gradientDirection == GradientDirectionEnum::Horizontal;
    if (gradientMode == GradientModeEnum::GlobalFullRect || gradientMode == GradientModeEnum::GlobalTextArea)
        return isHorizontal ? PartOf(vertex.position.x - box.x, box.width) : PartOf(box.GetYMax() - vertex.position.y, box.height);
    // For each corner of a quad: is it a left one, or a top one?
    static constexpr bool isFirst[2][2][6] = {{{0, 1, 1, 1, 0, 0}, {1, 1, 0, 0, 0, 1}}, {{1, 1, 0, 0, 0, 1}, {1, 0, 0, 0, 1, 1}}};
    // An image's second vertex is its top left corner, so it gets 0 in both directions. A text's
    // second one is at the top right: 0 if vertical, 1 if horizontal.
    return isFirst[isText][isHorizontal][corner] ? 0 : 1;
}

bool UIGradient::Modify(Stream& stream) {
    const bool isText = Cast<UI::Text>(GetGraphic());
    // With Local the box isn't used, as BlendOf then goes by the corner alone.
    const Rect box = gradientMode == GradientModeEnum::GlobalTextArea ? BoxAround(stream) : OwnBox();
    for (size_t i = 0; i < stream.size(); ++i) {
        UIVertex& vertex = stream[i];
        // Kept because the vertex is overwritten below, and two of the modes mix with what it had.
        const Color own = vertex.color;
        Color color = Maths::Lerp(vertex1, vertex2, BlendOf(vertex, i % 6, box, isText));
        // Override matches neither line and keeps the pure gradient colour.
        if (colorMode == ColorModeEnum::Additive) color += own;
        if (colorMode == ColorModeEnum::Multiply) color = Maths::Scale(color, own);
        vertex.color = WithAlpha(color, vertex.color, useGraphicAlpha);
    }
    return true;
}

// Bevel.

bool UIOuterBevel::Modify(Stream& stream) {
    const auto [x, y] = bevelDirectionAndDepth;
    const struct {
        Vector2 way;
        // With a depth of {1, 1} the dark layers go to the right and down, the light ones to the
        // left and up. Negative numbers swap the sides.
        const Color& color;
    } layers[] = {{{0.75f * x, -0.75f * y}, shadowColor},
                  {{x, 0.5f * y}, shadowColor},
                  {{-0.5f * x, -y}, shadowColor},
                  {{-x, 0.5f * y}, highlightColor},
                  {{-0.5f * x, y}, highlightColor}};
    // Taken before any layer is added, so that starts are counted in whole copies of the original.
    // With 12 vertices the fifth layer starts from 48.
    const size_t count = stream.size();
    for (size_t i = 0; i < std::size(layers); ++i)
        AddLayer(stream, i * count, layers[i].color, useGraphicAlpha, [&](Vector3& position) {
            position += {layers[i].way.x, layers[i].way.y, 0};
        });
    return true;
}

// Skew.

bool UISkew::Modify(Stream& stream) {
    // Measured before anything moves; otherwise vertices already shifted would change the shares
    // of the later ones.
    const Rect box = skewMode == SkewMode::TextArea ? BoxAround(stream) : OwnBox();
    for (UIVertex& vertex : stream) {
        const float x = PartOf(vertex.position.x - box.x, box.width), y = PartOf(vertex.position.y - box.y, box.height);
        // Blends the offsets along the upper and the lower edge, then between the two. If only the
        // upper right corner moves, by 10, the middle of the upper edge moves by 5 and the middle
        // of the box by 2.5.
        const Vector2 way =
            (upperLeftOffset * (1 - x) + upperRightOffset * x) * y + (lowerLeftOffset * (1 - x) + lowerRightOffset * x) * (1 - y);
        vertex.position += {way.x, way.y, 0};
    }
    return true;
}

// Mirror.

float UIImageMirror::GetPreferredWidth() {
    auto* image = GetComponent<UI::Image>();
    // Twice the width where the mirror image stands beside the picture, which is the case for
    // Horizontal and Quad.
    return image ? image->GetPreferredWidth() * (mirrorMode == MirrorModeType::Vertical ? 1 : 2) : 0;
}
float UIImageMirror::GetPreferredHeight() {
    auto* image = GetComponent<UI::Image>();
    return image ? image->GetPreferredHeight() * (mirrorMode == MirrorModeType::Horizontal ? 1 : 2) : 0;
}

bool UIImageMirror::Modify(Stream& stream) {
    const auto* image = GetComponent<UI::Image>();
    // Other image types are left alone, and so is the stream.
    if (!image || image->GetImageType() != UI::Image::Type::Simple) return false;
    const Rect box = OwnBox();
    const bool isWide = mirrorMode != MirrorModeType::Vertical, isHigh = mirrorMode != MirrorModeType::Horizontal;
    // The stream is built anew from copies of this: two for one direction, four for Quad.
    const Stream whole = std::exchange(stream, {});
    // The picture goes into the left and upper part, and from there over the middle lines into the others.
    for (const bool isBelow : {false, true})
        for (const bool isRight : {false, true}) {
            if ((isBelow && !isHigh) || (isRight && !isWide)) continue;
            for (UIVertex vertex : whole) {
                // Distances from the left and from the top, halved. In a box 100 wide, a vertex at
                // 80 goes to 40 and its mirror image to 60. The right edge goes to 50 in both, so
                // the halves meet without a gap.
                float x = (vertex.position.x - box.x) / 2, y = (box.GetYMax() - vertex.position.y) / 2;
                if (isRight) x = box.width - x;
                if (isBelow) y = box.height - y;
                // A direction without a mirror keeps its full size, and its halved distance is
                // dropped.
                if (isWide) vertex.position.x = box.x + x;
                if (isHigh) vertex.position.y = box.GetYMax() - y;
                stream.push_back(vertex);
            }
        }
    return true;
}

// Flip.

void UIFlippable::ModifyMesh(UI::MeshBuilder& mesh) {
    // The vertices are in the same local space as this rectangle. With the middle at 30, a vertex
    // at 10 goes to 50.
    const Vector2 middle = GetRectTransform()->GetRect().GetCenter();
    for (UIVertex& vertex : mesh.Vertices()) {
        if (horizontal) vertex.position.x = 2 * middle.x - vertex.position.x;
        if (veritical) vertex.position.y = 2 * middle.y - vertex.position.y;
    }
}

} // namespace Kestrom
