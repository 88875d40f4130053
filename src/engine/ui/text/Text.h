/*
 * Declares the graphic that shows a string. Setters store a value and mark what depends on it; the
 * layout itself waits until a mesh or a size is asked for. A derived class can change what is
 * shown through `GetShownText`, how through `Settings`, and where results are kept through the two
 * generator methods.
 */
#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/text/TextGenerator.h"

namespace Engine {

enum class HorizontalWrapMode { Wrap = 0, Overflow = 1 };
ENGINE_ENUM(HorizontalWrapMode, Wrap, Overflow)

enum class VerticalWrapMode { Truncate = 0, Overflow = 1 };
ENGINE_ENUM(VerticalWrapMode, Truncate, Overflow)

namespace UI {

class Text : public MaskableGraphic {
    ENGINE_TYPE(Text, MaskableGraphic)

public:
    Text(); // in the built-in font

    const std::string& GetText() const { return text; }
    virtual void SetText(std::string_view value);
    Font* GetFont() const { return font.Get(); } // without one there is nothing to see
    void SetFont(Font* value);
    int GetFontSize() const { return fontSize; }
    // Takes any number; the generator limits the scaled size to between 1 and 0xFFFF.
    void SetFontSize(int value) { Set(fontSize, value); }
    FontStyle GetFontStyle() const { return fontStyle; }
    void SetFontStyle(FontStyle value) { Set(fontStyle, value); }
    float GetLineSpacing() const { return lineSpacing; }
    void SetLineSpacing(float value) { Set(lineSpacing, value); }
    bool GetSupportRichText() const { return supportRichText; }
    void SetSupportRichText(bool does) { Set(supportRichText, does); }
    TextAnchor GetAlignment() const { return alignment; }
    void SetAlignment(TextAnchor value) { Set(alignment, value); }
    void SetHorizontalOverflow(HorizontalWrapMode value) { Set(horizontalOverflow, value); }
    void SetVerticalOverflow(VerticalWrapMode value) { Set(verticalOverflow, value); }

    virtual TextGenerator& Generator() { return generator; }       // of what is drawn
    // The same generator by default, so letters measured for a size serve for drawing as well, as
    // they do not depend on the rectangle.
    virtual TextGenerator& LayoutGenerator() { return generator; } // for sizes, which leave the results alone
    virtual TextSettings Settings(const Vector2& extents) const;
    float PixelsPerUnit() const; // generators count in pixels

    Texture* MainTexture() override;
    // Empty quads go in too, so that a quad has the same number in the mesh as in the generator.
    void FillMesh(MeshBuilder& mesh) override { AddQuads(mesh, true); }
    bool SnapsToPixels() const override { return true; }
    // Both minimums are 0, so a layout may shrink a text to nothing.
    float GetMinWidth() override { return 0; }
    float GetMinHeight() override { return 0; }
    // Width and height each ask for the whole size; the generator remembers it, so the second call
    // is cheap.
    float GetPreferredWidth() override { return GetPreferredSize().x; }
    float GetPreferredHeight() override { return GetPreferredSize().y; }

    static void RebuildAllUsing(const Font& font); // marks those that are switched on
    static bool RepairAfterFlush();                // marks all texts whose glyphs lie elsewhere now; false if there are none

protected:
    virtual const std::string& GetShownText() const { return text; } // what is laid out of it
    void AddQuads(MeshBuilder& mesh, bool withEmptyOnes);

private:
    std::string text;
    Ref<Font> font;
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    // Multiplies the step from one row to the next; the last row's own height is not affected.
    float lineSpacing = 1;
    bool supportRichText = true;
    TextAnchor alignment = TextAnchor::UpperLeft;
    // `Wrap` breaks lines at the rectangle's width, `Overflow` at line feeds only.
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    // `Truncate` drops rows from the end until the rest fits, but the first row stays.
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    TextGenerator generator;

    template <class T> void Set(T& field, T value) {
        // Stores first and compares afterwards with the old value, so an equal value costs no
        // rebuild.
        if (std::exchange(field, value) == value) return;
        MarkVertices();
        MarkLayout();
    }
    Vector2 GetPreferredSize();
};

} // namespace UI
} // namespace Engine
