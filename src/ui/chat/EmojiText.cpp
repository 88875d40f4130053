/*
 * Lays out the text that EmojiMarkup makes, fits the rectangle to it and draws it with emoji,
 * underlines and links. ReadMarkup does the first part: it reads the marks, puts line feeds before
 * long emoji that would be split, and then sets the size. FillMesh lays the text out again at that
 * size and walks quads and marks side by side with one index. On the way it records where the
 * buttons lie, and FindButton answers touches from these areas.
 */
#include "ui/chat/EmojiText.h"

#include "engine/platform/Debug.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransformUtility.h"

#include <algorithm>

namespace EmojiTextSpace {

ENGINE_DESCRIBE(EmojiText) {
    type.Field("_workingRowWidth", &EmojiText::_workingRowWidth)
        .Field("_minRowWidth", &EmojiText::_minRowWidth)
        .Field("_lineMode", &EmojiText::_lineMode)
        .Field("_lineScale", &EmojiText::_lineScale)
        .Field("_lineOffset", &EmojiText::_lineOffset)
        .Field("_iconScale", &EmojiText::_iconScale)
        .Field("_bigIconScale", &EmojiText::_bigIconScale)
        .Field("_buttonScale", &EmojiText::_buttonScale)
        .Field("_padding", &EmojiText::_padding)
        .Field("_autoPadding", &EmojiText::_autoPadding)
        .Field("_longIconScale", &EmojiText::_longIconScale)
        .Field("_firstLinePaddingLeft", &EmojiText::_firstLinePaddingLeft);
}

// The text and its size.

TextSettings EmojiText::Settings(const Vector2& extents) const {
    TextSettings settings = UI::Text::Settings(extents);
    // Quad i has to belong to `markup.glyphs[i]`, and the marks are counted for this setting.
    settings.quads = GlyphQuads::VisibleOnly;
    settings.breaksAtAllBlanks = true; // the markup makes all of them such that keep words together
    return settings;
}

void EmojiText::SetText(std::string_view value) {
    // The same text is not read again, so scales changed in between wait for another one. An empty
    // value goes through even if the text is empty already.
    if (!value.empty() && value == GetText()) return;
    UI::Text::SetText(value);
    ReadMarkup();
}

void EmojiText::Clear() {
    // Goes past this class's own SetText, which would read the markup and fit the rectangle.
    UI::Text::SetText("");
    markup = {};
    // Dropped now, so that FindButton does not report links of the old text until the next mesh is
    // filled.
    buttons.clear();
    listeners.clear();
    MarkVertices();
}

// Reads the markup again at another scale: letters have other rounded widths there, and a text that just fits would wrap.
void EmojiText::MarkAll() {
    UI::Text::MarkAll();
    // Zero means that no markup has been read yet, so there is nothing to repeat.
    if (measuredScale != 0 && measuredScale != PixelsPerUnit()) ReadMarkup();
}

void EmojiText::ReadMarkup() {
    // Set before the steps below, so that a MarkAll during them would find the scale unchanged and
    // not start over.
    measuredScale = PixelsPerUnit();
    markup.Read(GetText(), {.fontSize = GetFontSize(),
                            .normalScale = _iconScale,
                            .bigScale = _bigIconScale,
                            .longScale = _longIconScale,
                            .indent = _firstLinePaddingLeft,
                            .hasTags = GetSupportRichText()});
    // Has to come before FitRect, as the line feeds it adds make the text higher.
    KeepLongEmojisWhole();
    FitRect();
    MarkVertices();
}

static size_t LineOf(int position, const std::vector<TextLine>& lines) {
    const auto next = std::ranges::upper_bound(lines, position, {}, &TextLine::startCharIdx);
    return static_cast<size_t>(std::max<ptrdiff_t>(next - lines.begin() - 1, 0));
}

void EmojiText::KeepLongEmojisWhole() {
    constexpr float endless = 99999;
    for (size_t i = 0; i < markup.glyphs.size(); ++i) {
        if (markup.glyphs[i].emoji < 0) continue;
        const auto count = static_cast<size_t>(markup.emojis[static_cast<size_t>(markup.glyphs[i].emoji)].GetGlyphCount());
        if (count > 1) {
            TextGenerator& made = LayoutGenerator();
            // Laid out anew for each emoji of several glyphs, as a line feed before one moves
            // those behind it. The height is endless so that no line is cut off.
            made.Populate(markup.text, Settings({_workingRowWidth, endless}));
            if (LineOf(markup.glyphs[i].position, made.lines) != LineOf(markup.glyphs[i + count - 1].position, made.lines))
                markup.AddLineFeed(i);
        }
        // Skips the other glyphs of the same emoji, which follow directly.
        i += count - 1;
    }
}

void EmojiText::FitRect() {
    RectTransform& rectangle = *GetRectTransform();
    const Vector2 former = rectangle.GetRect().GetSize();
    const float needed = GetPreferredWidth();
    // With rows from 20 to 200 wide, a needed width of 12 becomes 20, 150 stays, and 260 becomes
    // 200 and wraps. The padding is added afterwards.
    const float width = _padding.x + (needed < _minRowWidth ? _minRowWidth : std::min(needed, _workingRowWidth));
    // The generator measures in pixels, the rectangle in units of the canvas. The height depends
    // on the width chosen above.
    const Vector2 text = LayoutGenerator().GetPreferredSize(GetShownText(), Settings({width, former.y})) / PixelsPerUnit();
    if (const Vector2 size = {width, _padding.y + text.y}; size != former) rectangle.SetSize(size);
}

void EmojiText::SetPadding(const Vector2& value) {
    if (std::exchange(_padding, value) != value) FitRect();
}

std::vector<int> EmojiText::GetEmojiIndex() const {
    std::vector<int> found;
    // With an indent of 2, an emoji at glyph 5 is reported as 3. A long one adds an entry for each
    // of its glyphs.
    for (size_t i = 0; i < markup.glyphs.size(); ++i)
        if (markup.glyphs[i].emoji >= 0) found.push_back(static_cast<int>(i) - _firstLinePaddingLeft);
    return found;
}

Vector2 EmojiText::GetRectSize() const { return GetRectTransform()->GetRect().GetSize(); }

// The picture.

// The line below one row, in the colour in which its span begins.
struct EmojiText::Underline {
    int span = -1, lastGlyph = -1;
    size_t line = 0;
    Color32 color;
    bool hasColor = false;
    float left = 0, right = 0, top = 0, height = 0; // `top` and `height` are those of the highest letter

    // An emoji has no line number, so the glyph behind it starts a new line even within the same
    // span.
    bool GoesOn(const MarkedGlyph& glyph, int index) const { return span >= 0 && glyph.line == span && lastGlyph + 1 == index; }
    // Leaves the colour alone, so that a span which wraps keeps it in the next row.
    void Begin(size_t newLine, float x) { line = newLine, left = right = x, top = height = 0; }
    void Add(const UIVertex* corners) {
        // Corner 0 is the upper left one, corner 2 the lower right one. A quad without height can
        // widen the line, but sets neither its place nor its colour.
        const float letterHeight = corners[0].position.y - corners[2].position.y;
        right = std::max(right, corners[2].position.x);
        if (letterHeight > height) top = corners[0].position.y, height = letterHeight;
        if (letterHeight > 0 && !std::exchange(hasColor, true)) color = corners[0].color;
    }
};

void EmojiText::AddLine(UI::MeshBuilder& mesh, const Underline& line) const {
    const float scale = PixelsPerUnit();
    CharacterInfo dash;
    const int size = std::max(1, Maths::RoundToInt(static_cast<float>(GetFontSize()) * scale));
    // A height of 0 means that the row has no visible letter to go by.
    if (line.height == 0 || !GetFont()->GetCharacterInfo('_', dash, size, GetFontStyle())) return;
    // For letters with their top at 10 and a height of 8, the line hangs down from 10, 6 or 2,
    // before the offset.
    const float part = _lineMode == LineMode::Top ? 0 : _lineMode == LineMode::Middle ? 0.5f : 1;
    const float top = line.top - part * line.height + _lineOffset / scale;
    // Rounded in pixels and then turned into units: half of a dash 4 pixels high is 2 pixels,
    // which is 1 unit at scale 2.
    const float thickness = std::max(1.0f, Maths::Round(_lineScale * dash.ink.height)) / scale; // thinner ones may fall between pixels
    mesh.AddQuad({line.left, top - thickness}, {line.right, top}, {}, {}, line.color);
}

static constexpr float atlasMargin = 1 / 64.0f; // of a cell

// Shows a part of the emoji atlas. A margin keeps out its neighbours.
static void AddEmoji(UI::MeshBuilder& mesh, UIVertex* corners, const Rect& cells, float margin) {
    const float left = cells.x + margin, right = cells.GetXMax() - margin, bottom = cells.y + margin, top = cells.GetYMax() - margin;
    // The corners run clockwise from the upper left, while the atlas counts y from below. The
    // margin also keeps these values off 0, by which EmojiTextShadow knows letters.
    corners[0].uv1 = {left, top, 0, 0}, corners[1].uv1 = {right, top, 0, 0};
    corners[2].uv1 = {right, bottom, 0, 0}, corners[3].uv1 = {left, bottom, 0, 0};
    mesh.AddQuad(corners);
}

// The cells of a long emoji stand side by side in the atlas, and go on at the left of the row above.
static void AddLongEmoji(UI::MeshBuilder& mesh, const UIVertex& corner, float cellWidth, float height, EmojiInfo info) {
    if (cellWidth <= 0 || info.width <= 0) return;
    // The 0.01 keeps a quotient such as 2.9999 from being cut to 2.
    const auto columnAt = [&](float x) { return static_cast<int>(x / info.width + 0.01f); };
    float left = corner.position.x;
    for (int rest = info.cells; rest > 0;) {
        // With cells 0.125 wide and x at 0.75, the row has room for 8 - 6 = 2. An emoji of 5 cells
        // is then drawn as a quad of 2 and one of 3.
        const int toRowsEnd = columnAt(1) - columnAt(info.x);
        // At least 1, so that `rest` shrinks and the loop ends wherever x lies.
        const int count = std::clamp(toRowsEnd, 1, rest);
        const auto cells = static_cast<float>(count);
        UIVertex corners[4] = {corner, corner, corner, corner};
        const float right = left + cells * cellWidth, top = corner.position.y;
        corners[0].position = {left, top, 0}, corners[1].position = {right, top, 0};
        corners[2].position = {right, top - height, 0}, corners[3].position = {left, top - height, 0};
        // The width serves as the height, too: cells of long emoji are square in the atlas.
        AddEmoji(mesh, corners, {info.x, info.y, info.width * cells, info.width}, info.width * atlasMargin);
        rest -= count, left = right;
        info.x = 0, info.y += info.width;
    }
}

void EmojiText::FillMesh(UI::MeshBuilder& mesh) {
    // Comes before the check for a font, so that a text without one has no links either.
    buttons.clear();
    if (!GetFont()) return;
    TextGenerator& made = Generator();
    made.Populate(markup.text, Settings(GetRectSize()));
    const float unit = 1 / PixelsPerUnit();
    const auto cornersOf = [&](int quad, UIVertex* corners) {
        std::copy_n(&made.vertices[4 * static_cast<size_t>(quad)], 4, corners);
        for (int i = 0; i < 4; ++i) corners[i].position *= unit;
    };

    Underline underline;
    // Only goes up, as the positions of the marks rise from glyph to glyph.
    size_t line = 0;
    for (int i = 0; i < made.characterCountVisible; ++i) { // fewer than there are marks, if lines were cut off
        UIVertex corners[4];
        cornersOf(i, corners);
        const Vector3 start = corners[0].position;
        Vector3 end = corners[2].position;
        // Happens if nothing is marked. Quads whose corners coincide show nothing and are left
        // out.
        if (static_cast<size_t>(i) >= markup.glyphs.size()) {
            if (start != end) mesh.AddQuad(corners);
            continue;
        }
        const MarkedGlyph& glyph = markup.glyphs[static_cast<size_t>(i)];
        while (line + 1 < made.lines.size() && made.lines[line + 1].startCharIdx <= glyph.position) ++line;

        const int first = i;
        if (glyph.emoji >= 0) {
            const EmojiInfo& info = markup.emojis[static_cast<size_t>(glyph.emoji)];
            if (info.kind & EmojiInfo::Long) {
                // Moves on to the emoji's last glyph that was laid out: from glyph 4 with 3 glyphs
                // that is 6, or 5 if just 6 glyphs are visible.
                i = std::min(i + info.GetGlyphCount(), made.characterCountVisible) - 1;
                AddLongEmoji(mesh, corners[0], end.x - start.x, start.y - end.y, info);
                cornersOf(i, corners);
                // Makes the button's box reach over the whole emoji.
                end = corners[2].position;
            } else
                AddEmoji(mesh, corners, {info.x, info.y, info.width, info.height}, info.width * atlasMargin);
        } else if (start != end && !(glyph.layers & MarkedGlyph::Blank)) {
            // The place -1, -1 lies outside the atlas and sets flashing letters apart.
            // EmojiTextShadow relies on it, too.
            if (glyph.layers & MarkedGlyph::Flash)
                for (UIVertex& corner : corners) corner.uv1 = {-1, -1, 0, 0};
            mesh.AddQuad(corners);
        }
        if (glyph.layers & MarkedGlyph::Button) AddButton(glyph, first, i, line, Rect::FromMinMax({start.x, end.y}, {end.x, start.y}));
        FollowLine(mesh, underline, glyph, i, line, corners);
    }
    // FollowLine draws a line when a later glyph ends it, and the last one has none behind it.
    if (underline.span >= 0) AddLine(mesh, underline);
}

void EmojiText::FollowLine(UI::MeshBuilder& mesh, Underline& underline, const MarkedGlyph& glyph, int index, size_t line,
                           const UIVertex* corners) const {
    // Called for glyphs without a line, too, as these end an open one. The finished row must be
    // drawn before `underline` is reset. If the same span goes on in a new row, just the row's
    // measures start again.
    const bool goesOn = underline.GoesOn(glyph, index);
    if (underline.span >= 0 && !(goesOn && underline.line == line)) AddLine(mesh, underline);
    if (!goesOn) underline = {.span = glyph.line};
    if (glyph.line < 0) return;
    if (!goesOn || underline.line != line) underline.Begin(line, corners[0].position.x);
    underline.Add(corners);
    underline.lastGlyph = index;
}

// Links.

void EmojiText::AddButton(const MarkedGlyph& glyph, int first, int last, size_t line, const Rect& box) {
    ButtonArea* const area = buttons.empty() ? nullptr : &buttons.back();
    // Only the latest area can grow. One that ends at glyph 6 takes in glyph 7 of the same number
    // and row; a new row starts another area.
    const bool goesOn = area && area->number == glyph.button && area->line == line && area->lastGlyph + 1 == first;
    if (goesOn) area->lastGlyph = last; // blanks take part, too
    // Such a glyph neither opens an area nor widens one, but through `lastGlyph` it keeps the area
    // together.
    if (box.width <= 0) return;
    if (!goesOn) {
        buttons.push_back({glyph.button, line, last, box});
        return;
    }
    area->rect.SetXMax(box.GetXMax());
    if (box.height > area->rect.height) area->rect.y = box.y, area->rect.height = box.height;
}

std::optional<int> EmojiText::FindButton(const Vector2& screen, const Camera* camera) const {
    Vector2 point;
    if (!GetCanvas() || !RectTransformUtility::ScreenPointToLocalPointInRectangle(*GetRectTransform(), screen, camera, point)) return {};
    for (const ButtonArea& area : buttons) {
        // Areas grow around their centre: one 40 wide at scale 1.5 takes touches up to 30 to
        // either side. Where two overlap, the earlier one wins. A button without a number is found
        // as -1.
        const Vector2 way = point - area.rect.GetCenter(), size = Maths::Scale(area.rect.GetSize(), _buttonScale);
        if (std::abs(way.x) <= size.x / 2 && std::abs(way.y) <= size.y / 2) return area.number;
    }
    return {};
}

void EmojiText::OnPointerClick(EventSystems::PointerEventData& data) {
    if (data.button != EventSystems::PointerEventData::InputButton::Left) return;
    // The place of the press counts, not that of the release.
    const std::optional<int> button = FindButton(data.pressPosition, data.GetPressEventCamera());
    const auto found = button ? listeners.find(*button) : listeners.end();
    if (found == listeners.end() || !found->second) return;
    const ClickListener listener = found->second; // which may clear this text
    Debug::Guard(*this, "OnPointerClick", [&] { listener(data.pressPosition.x, data.pressPosition.y); });
}

} // namespace EmojiTextSpace
