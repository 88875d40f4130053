/*
 * Lays out text in pixels, in three steps. `Measure` splits it into runs by its tags and turns
 * them into letters, each with an advance and the index of a look; `BreakLines` groups letters
 * into rows; `AddRow` writes their quads. A preferred size needs the first two steps, `Populate`
 * all three. Letters are kept until the text, a setting that affects them or the font's version
 * changes, so a resized rectangle only costs new rows. Positions count from the pivot, y up, so
 * later rows have lower tops.
 */
#include "engine/ui/text/TextGenerator.h"

#include "engine/object/text/Text16.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/text/LineBreaks.h"

#include <algorithm>

namespace Engine {

static float ScaleOf(const TextSettings& settings) { return settings.scaleFactor > 0 ? settings.scaleFactor : 1; }

void TextGenerator::Invalidate() {
    vertices.clear(), lines.clear(), letters.clear(), looks.clear(), text.clear();
    characterCountVisible = 0;
    // Fonts start at version 0, so -1 fits none of them and forces a new measurement.
    version = -1, isDone = false;
    measured = populated = {};
}

// Letters.

void TextGenerator::AddRun(std::u16string_view units, const TextRun& run, const TextSettings& settings) {
    // Scratch memory shared by all generators; it is cleared before each use.
    static std::vector<Font::Glyph> glyphs;
    Font& font = *settings.font;
    const int wanted = run.size ? run.size : settings.fontSize;
    // Size 14 at scale 1.5 asks for glyphs of 21 pixels, rather than enlarging those of 14.
    const int size = std::clamp(Maths::RoundToInt(static_cast<float>(wanted) * ScaleOf(settings)), 1, 0xFFFF);
    const FontStyle style = settings.fontStyle | run.style;
    Color color = settings.color;
    // A tag's colour replaces the text's, but the alphas are multiplied, so that fading a text
    // fades its coloured parts, too.
    if (run.color) color = *run.color, color.a *= settings.color.a;
    // Must precede the letters, which refer to the last look.
    looks.push_back({font.GetAscent(size), font.GetAscent(size) + font.GetDescent(size), color});

    glyphs.clear();
    font.AddGlyphs(units.substr(static_cast<size_t>(run.start), static_cast<size_t>(run.length)), size, style, glyphs);
    for (size_t i = 0; i < glyphs.size(); ++i) {
        // A letter reaches to the start of the next one: an "e" with a combining accent has 2
        // units, as has a surrogate pair. Starts count from the run, hence `run.start` below.
        const int start = glyphs[i].start, end = i + 1 < glyphs.size() ? glyphs[i + 1].start : run.length;
        Letter& letter = letters.emplace_back(Text16::CharacterAt(units, static_cast<size_t>(run.start + start)), run.start + start,
                                              end - start, static_cast<uint32_t>(looks.size() - 1), glyphs[i].info);
        // Changes only the character by which lines break; the glyph stays.
        if (settings.breaksAtAllBlanks && letter.character == 0xA0) letter.character = ' ';
        CharacterInfo space;
        // A tab is a fixed number of spaces wide, wherever it stands; there are no tab stops.
        if (letter.character == '\t' && font.GetCharacterInfo(' ', space, size, style))
            letter.info.advance = UiNumbers::spacesPerTab * space.advance;
    }
}

// A rectangle of another size has the same letters.
void TextGenerator::Measure(std::string_view newText, const TextSettings& settings) {
    // Fields that do not affect letters get fixed values, so that a change in them does not count
    // as a difference. The font must not be null here; both callers see to that.
    TextSettings wanted = settings;
    wanted.extents = wanted.pivot = {};
    wanted.alignment = {}, wanted.lineSpacing = 1, wanted.wrap = wanted.truncate = true;
    if (text == newText && wanted == measured && version == settings.font->GetVersion()) return;
    text = newText, measured = wanted, isDone = false;
    // No real room is negative, so this makes the remembered size invalid.
    preferred.room = -1;
    const std::u16string units = Text16::Units(text);
    unitCount = static_cast<int>(units.size());
    const auto names = settings.quads == GlyphQuads::EveryUnit ? TextTags::Names::Known : TextTags::Names::Any;
    const std::vector<TextRun> runs = settings.richText ? TextTags::Parse(units, names) : std::vector<TextRun>{{.length = unitCount}};
    // The text and settings are already stored. If an exception leaves the loop, -1 keeps the next
    // call from taking half-made letters for finished ones.
    version = -1; // as long as the font may fail
    int now;
    do { // again if the font's texture was full, as the first letters lie elsewhere now
        now = settings.font->GetVersion();
        letters.clear(), looks.clear();
        // Gives `looks` an entry 0 in the text's own size, which a row without letters needs for
        // its height.
        AddRun(units, {}, settings); // no letters, only the first look
        for (const TextRun& run : runs) AddRun(units, run, settings);
    } while (now != settings.font->GetVersion());
    version = now;
}

// Lines.

size_t TextGenerator::FindLineEnd(size_t first, float width) const {
    float pen = 0;
    for (size_t i = first; i < letters.size(); ++i) {
        // A feed belongs to the line that it ends.
        if (letters[i].character == '\n') return i + 1;
        pen += letters[i].info.advance;
        // Spaces may hang over the edge. The first letter is taken even if it is too wide, as a
        // line without progress would keep `BreakLines` from ending.
        if (pen <= width + UiNumbers::textTolerance || letters[i].character == ' ' || i == first) continue;
        // Goes back to the last place that allows a break; a word that fills the line is cut
        // before the letter that did not fit. For "ab cd" with letters 10 wide and a width of 45,
        // "d" is too much at index 4, and the cut moves to 3, after the space.
        size_t cut = i;
        while (cut > first && !MayBreakBetween(letters[cut - 1].character, letters[cut].character)) --cut;
        return cut > first ? cut : i;
    }
    return letters.size();
}

std::vector<TextGenerator::Row> TextGenerator::BreakLines(float width, float lineSpacing) const {
    std::vector<Row> rows;
    float top = 0;
    bool isOpen = true; // a feed at the end begins another line
    // Runs at least once, so there is a row even for empty text, and callers may use
    // `rows.back()`. "a" with a feed gives two rows.
    for (size_t first = 0; isOpen || first < letters.size(); first = rows.back().end) {
        Row& row = rows.emplace_back(Row{first, FindLineEnd(first, width), 0, 0, top, 0, 0});
        int ascent = 0, descent = 0;
        const auto fit = [&](const Look& look) {
            ascent = std::max(ascent, look.ascent), descent = std::max(descent, look.height - look.ascent);
        };
        if (row.end == first) fit(looks[0]);
        for (size_t i = first; i < row.end; ++i) {
            const Letter& letter = letters[i];
            row.width += letter.info.advance;
            // Spaces at the end are left out, those between words are included once the next
            // letter comes.
            if (letter.character != ' ' && letter.character != '\n') row.inkWidth = row.width;
            // Letters of one look follow each other, so heights are compared only where it
            // changes. The tallest look sets the row.
            if (i == first || letter.look != letters[i - 1].look) fit(looks[letter.look]);
        }
        row.ascent = static_cast<float>(ascent), row.height = static_cast<float>(ascent + descent);
        // Rounded, so that rows start on whole pixels: a height of 20 with spacing 1.2 steps down
        // by 24.
        top -= Maths::Round(row.height * lineSpacing);
        isOpen = row.end > first && letters[row.end - 1].character == '\n';
    }
    return rows;
}

Vector2 TextGenerator::GetPreferredSize(std::string_view newText, const TextSettings& settings) {
    if (!settings.font) return {};
    Measure(newText, settings);
    const float room = settings.wrap ? std::max(settings.extents.x * ScaleOf(settings), 0.0f) : INFINITY;
    if (preferred.room == room && preferred.lineSpacing == settings.lineSpacing) return preferred.size;
    // The preferred width is that of the longest line without wrapping. If it exceeds the room,
    // lines are broken again for the height alone, and the width stays.
    std::vector<Row> rows = BreakLines(INFINITY, settings.lineSpacing);
    const float width = std::ranges::max(rows, {}, &Row::width).width;
    if (width > room) rows = BreakLines(room, settings.lineSpacing);
    // The last top is negative: two rows of 20 at spacing 1 give 20 + 20 = 40.
    preferred = {room, settings.lineSpacing, {width, rows.back().height - rows.back().top}};
    return preferred.size;
}

// Quads.

void TextGenerator::AddQuad(const Vector2& pen, const Letter* letter) {
    const size_t first = vertices.size();
    vertices.resize(first + 4);
    UIVertex* corners = &vertices[first];
    // Tags, spaces and joined units get a quad without area, so that the numbering holds.
    if (!letter || letter->info.ink.width == 0) {
        for (int i = 0; i < 4; ++i) corners[i].position = {pen.x, pen.y, 0};
        return;
    }
    const Rect &ink = letter->info.ink, &uv = letter->info.uv;
    const float left = pen.x + ink.x, bottom = pen.y + ink.y, right = left + ink.width, top = bottom + ink.height;
    // The order is top left, top right, bottom right, bottom left.
    corners[0].position = {left, top, 0}, corners[0].uv0 = {uv.x, uv.GetYMax(), 0, 0};
    corners[1].position = {right, top, 0}, corners[1].uv0 = {uv.GetXMax(), uv.GetYMax(), 0, 0};
    corners[2].position = {right, bottom, 0}, corners[2].uv0 = {uv.GetXMax(), uv.y, 0, 0};
    corners[3].position = {left, bottom, 0}, corners[3].uv0 = {uv.x, uv.y, 0, 0};
    for (int i = 0; i < 4; ++i) corners[i].color = looks[letter->look].color;
}

Vector2 TextGenerator::AddRow(const Row& row, Vector2 pen, GlyphQuads quads) {
    for (size_t i = row.first; i < row.end; ++i) {
        const Letter& letter = letters[i];
        // Here a quad's number is that of its UTF-16 unit. In "<b>A</b>" the letter starts at 3,
        // so three empty quads come first.
        if (quads == GlyphQuads::EveryUnit)
            while (GetQuadCount() < letter.start) AddQuad(pen); // tags
        if (quads == GlyphQuads::EveryUnit || (letter.character != '\n' && letter.character != '\t')) {
            AddQuad(pen, &letter);
            // The other units of a letter get empty quads in either mode.
            for (int joined = 1; joined < letter.units; ++joined) AddQuad(pen);
        }
        pen.x += letter.info.advance;
    }
    return pen;
}

void TextGenerator::Populate(std::string_view newText, const TextSettings& settings) {
    if (!settings.font) return Invalidate();
    if (isDone && text == newText && settings == populated && version == settings.font->GetVersion()) return;
    Measure(newText, settings);
    // Has to follow `Measure`, which resets `isDone` when letters change.
    populated = settings, isDone = true;
    vertices.clear(), lines.clear();
    vertices.reserve(4 * static_cast<size_t>(unitCount + 1));

    const Vector2 room = settings.extents * ScaleOf(settings), part = PartsOf(settings.alignment);
    std::vector<Row> rows = BreakLines(settings.wrap ? room.x : INFINITY, settings.lineSpacing);
    const auto heightOf = [](const Row& last) { return last.height - last.top; };
    // Fewer rows than this later on means that some were cut off. A single row stays, however high
    // it is.
    const size_t rowCount = rows.size();
    while (settings.truncate && rows.size() > 1 && heightOf(rows.back()) > room.y + UiNumbers::textTolerance) rows.pop_back();
    // The first term is the rectangle's upper edge, seen from the pivot. With a pivot of 0.5, a
    // room of 100, a text of 40 and a part of 0.5, it is 50 - 30 = 20, and the text reaches from
    // 20 to -20.
    const float top = Maths::Round((1 - settings.pivot.y) * room.y - part.y * (room.y - heightOf(rows.back())));
    Vector2 pen;
    for (const Row& row : rows) {
        // Uses the width without spaces at the end, which would push centred or right-aligned rows
        // to the left.
        const float x = Maths::Round(part.x * (room.x - row.inkWidth) - settings.pivot.x * room.x);
        // The first line starts at unit 0 even if tags precede its first letter; an empty one
        // after a last feed starts at the text's end.
        lines.push_back({lines.empty() ? 0 : row.first < letters.size() ? letters[row.first].start : unitCount, top + row.top, row.height});
        pen = AddRow(row, {x, top + row.top - row.ascent}, settings.quads);
    }
    // If rows were cut off, the quads end with the last row that is left.
    if (settings.quads == GlyphQuads::EveryUnit && rows.size() == rowCount)
        while (GetQuadCount() < unitCount) AddQuad(pen); // closing tags
    // Counted before the extra quad, which marks the pen's place after the last letter and is not
    // a character.
    characterCountVisible = GetQuadCount();
    if (settings.quads == GlyphQuads::EveryUnit) AddQuad(pen);
}

} // namespace Engine
