/*
 * Joins a text to its generator, its font and the mesh. Settings are gathered with the canvas's
 * scale, the generator lays out in pixels, and its results are divided by that scale to get units
 * again. The static functions deal with fonts whose glyphs have moved: they mark the texts
 * concerned, whose meshes hold outdated texture coordinates.
 */
#include "engine/ui/text/Text.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/text/GlyphAtlas.h"

namespace Engine::UI {

ENGINE_DESCRIBE(Text) {
    type.Field("text", &Text::text)
        .Field("font", &Text::font)
        .Field("fontSize", &Text::fontSize)
        .Field("fontStyle", &Text::fontStyle)
        .Field("lineSpacing", &Text::lineSpacing)
        .Field("supportRichText", &Text::supportRichText)
        .Field("alignment", &Text::alignment)
        .Field("horizontalOverflow", &Text::horizontalOverflow)
        .Field("verticalOverflow", &Text::verticalOverflow);
}

Text::Text() : font(Font::BuiltIn()) {}

void Text::SetText(std::string_view value) {
    if (text == value) return;
    text = value;
    MarkVertices();
    MarkLayout();
}

void Text::SetFont(Font* value) {
    if (font == value) return;
    font = value;
    // More than vertices and layout change, as the texture belongs to the font.
    MarkAll();
}

float Text::PixelsPerUnit() const {
    const Canvas* canvas = GetCanvas();
    // Without a canvas a unit counts as a pixel.
    return canvas ? canvas->GetScaleFactor() : 1;
}

TextSettings Text::Settings(const Vector2& extents) const {
    return {.font = font,
            .fontSize = fontSize,
            .fontStyle = fontStyle,
            .color = GetColor(),
            .lineSpacing = lineSpacing,
            .scaleFactor = PixelsPerUnit(),
            .richText = supportRichText,
            .alignment = alignment,
            .extents = extents,
            .pivot = GetRectTransform()->GetPivot(),
            .wrap = horizontalOverflow == HorizontalWrapMode::Wrap,
            .truncate = verticalOverflow == VerticalWrapMode::Truncate};
}

Vector2 Text::GetPreferredSize() {
    // The present width matters: when lines wrap, it decides how many there are and so the
    // preferred height.
    return LayoutGenerator().GetPreferredSize(GetShownText(), Settings(GetRectTransform()->GetRect().GetSize())) / PixelsPerUnit();
}

Texture* Text::MainTexture() { return font ? &font->GetAtlas() : nullptr; }

void Text::AddQuads(MeshBuilder& mesh, bool withEmptyOnes) {
    if (!font) return;
    TextGenerator& made = Generator();
    made.Populate(GetShownText(), Settings(GetRectTransform()->GetRect().GetSize()));
    const float unit = 1 / PixelsPerUnit();
    for (size_t quad = 0; quad < static_cast<size_t>(made.characterCountVisible); ++quad) {
        UIVertex corners[4];
        // Works on a copy, as the generator keeps its vertices for the next call and would
        // otherwise have them scaled twice.
        std::copy_n(&made.vertices[4 * quad], 4, corners);
        // A quad without ink has all corners at the pen, so two opposite ones being equal is
        // enough to tell.
        if (!withEmptyOnes && corners[0].position == corners[2].position) continue;
        for (UIVertex& corner : corners) corner.position *= unit;
        mesh.AddQuad(corners);
    }
}

// Textures of fonts.

void Text::RebuildAllUsing(const Font& font) {
    for (Object* object : StaticType().AllObjects()) {
        auto& text = static_cast<Text&>(*object);
        // Only the vertices are marked: glyphs at another place in the texture keep their sizes,
        // so the layout holds.
        if (text.sceneObject && text.IsActive() && text.font == &font) text.MarkVertices();
    }
}

bool Text::RepairAfterFlush() {
    // Taking the list empties it, so each rebuilt font is handled once.
    const std::vector<Ref<Font>> rebuilt = Font::TakeRebuilt();
    for (const Ref<Font>& font : rebuilt) {
        if (!font) continue;
        RebuildAllUsing(*font);
        // Comes after the marking, so listeners find the texts already marked.
        Raise(Font::textureRebuilt, font.Get());
    }
    return !rebuilt.empty();
}

} // namespace Engine::UI
