#pragma once

#include "engine/ui/TextAnchor.h"
#include "engine/ui/graphics/MeshBuilder.h"
#include "engine/ui/text/Font.h"
#include "engine/ui/text/TextTags.h"

namespace Engine {

// Which characters get a quad. It is empty where nothing is drawn.
enum class GlyphQuads {
    EveryUnit,   // each UTF-16 unit, also of tags, and one more at the end: effects count on it
    VisibleOnly, // not those of tags, line feeds and tabs; pairs of tags with unknown names are taken out, too
};

struct TextSettings {
    Ref<Font> font;
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    Color color = Color::white;
    float lineSpacing = 1; // in heights of a line
    float scaleFactor = 1; // pixels a unit; 0 = 1
    bool richText = true;  // knows tags
    TextAnchor alignment = TextAnchor::UpperLeft;
    Vector2 extents, pivot; // the rectangle, in units
    bool wrap = true;       // lines that are too long
    bool truncate = true;   // leaves out lines below the rectangle
    GlyphQuads quads = GlyphQuads::EveryUnit;
    bool breaksAtAllBlanks = false; // also at those that else keep words together

    bool operator==(const TextSettings&) const = default;
};

struct TextLine {
    int startCharIdx; // in UTF-16 units
    float topY, height;
};

// Lays a text out. All results are in pixels around the pivot, y up; pens and lines stand on whole ones.
class TextGenerator {
public:
    std::vector<UIVertex> vertices; // 4 a quad: top left, top right, bottom right, bottom left
    std::vector<TextLine> lines;
    int characterCountVisible = 0; // quads to draw

    void Populate(std::string_view text, const TextSettings& settings); // the same again keeps the results
    // The width without wrapping; the height with it, in a rectangle of the given width.
    Vector2 GetPreferredSize(std::string_view text, const TextSettings& settings);
    void Invalidate(); // forgets everything, but keeps the memory for the next text

private:
    struct Look { // of a run between tags
        int ascent, height;
        Color32 color;
    };
    struct Letter {
        char32_t character; // the first of those that are drawn as one
        int start, units;
        uint32_t look;
        CharacterInfo info;
    };
    struct Row {
        size_t first, end;     // letters
        float width, inkWidth; // `inkWidth`: without blanks at the end
        float top, ascent, height;
    };

    std::string text;
    TextSettings measured, populated;
    int version = -1;    // of the font, for which the letters hold
    bool isDone = false; // the results are those of `populated`
    int unitCount = 0;
    std::vector<Look> looks; // the first is that of the text itself
    std::vector<Letter> letters;
    struct {
        float room = -1, lineSpacing = 0;
        Vector2 size;
    } preferred; // of the letters, as layouts ask several times

    void Measure(std::string_view newText, const TextSettings& settings);
    void AddRun(std::u16string_view units, const TextRun& run, const TextSettings& settings);
    size_t FindLineEnd(size_t first, float width) const;
    std::vector<Row> BreakLines(float width, float lineSpacing) const;
    Vector2 AddRow(const Row& row, Vector2 pen, GlyphQuads quads); // returns the pen behind it
    void AddQuad(const Vector2& pen, const Letter* letter = nullptr);
    int GetQuadCount() const { return static_cast<int>(vertices.size() / 4); }
};

} // namespace Engine
