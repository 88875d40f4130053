/*
 * Shifts whole quads of a text in place, four mesh vertices for each character, without changing
 * their size. `TextSpacing` needs only the number of the quad, while `VirticalText` walks the text
 * along with the quads and lets `Column` turn a running count into column and row.
 */
#include "ui/effects/TextPlacement.h"

#include "engine/object/text/Text16.h"
#include "engine/ui/text/Text.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(TextSpacing) { type.Field("_textSpacing", &TextSpacing::_textSpacing); }
ENGINE_DESCRIBE(VirticalText) { type.Field("spacing", &VirticalText::spacing).Field("orientation", &VirticalText::orientation); }

void TextSpacing::ModifyMesh(UI::MeshBuilder& mesh) {
    if (!IsActive()) return;
    const auto vertices = mesh.Vertices();
    // The whole-number division gives the four corners one shift: none for vertices 0 to 3, one
    // spacing for 4 to 7.
    for (size_t i = 0; i < vertices.size(); ++i) vertices[i].position.x += _textSpacing * static_cast<float>(i / 4);
}

namespace {

// Where the next character belongs.
struct Column {
    int perColumn;   // characters
    int columns = 0; // before the current paragraph
    int count = 0;   // characters of the paragraph

    int GetColumn() const { return columns + count / perColumn; }
    int GetRow() const { return count % perColumn; }
    // A feed behind a full column adds none, unless another feed precedes it.
    void Feed(char16_t before) {
        // With 3 to a column, the count after "abc" already points to the next column, so one feed
        // changes nothing. A second feed leaves that column empty and goes on to the one after.
        if (count > 0 && GetRow() == 0 && before != u'\n') return;
        columns = GetColumn() + 1;
        count = 0;
    }
};

} // namespace

void VirticalText::ModifyMesh(UI::MeshBuilder& mesh) {
    auto* text = GetComponent<UI::Text>();
    if (!IsActive() || !text) return;
    const auto fontSize = static_cast<float>(text->GetFontSize());
    const float lineStep = text->GetLineSpacing() * fontSize, step = spacing * fontSize;
    const Rect rect = GetRectTransform()->GetRect();
    const float halfLetter = static_cast<float>(text->GetFontSize() / 2);
    const float left = rect.x + halfLetter, right = rect.GetXMax() - halfLetter, top = rect.GetYMax() - halfLetter;
    // Must be above 0 before `GetColumn` and `GetRow` divide by it.
    Column column{step > 0 ? Maths::ToInt(rect.height / step) : 0};
    if (column.perColumn <= 0) return mesh.Clear(); // there is no room for any

    const std::u16string units = Text16::Units(text->GetText());
    const auto vertices = mesh.Vertices();
    const size_t count = std::min({units.size(), vertices.size() / 4, static_cast<size_t>(text->Generator().characterCountVisible)});
    for (size_t i = 0; i < count; ++i) {
        if (units[i] == u'\n') column.Feed(i ? units[i - 1] : u'\0');
        const float across = lineStep * static_cast<float>(column.GetColumn());
        const Vector3 target = {orientation == 1 ? right - across : left + across, top - step * static_cast<float>(column.GetRow()), 0};
        UIVertex* corners = &vertices[4 * i];
        // Corners 0 and 2 lie opposite each other, so their mean is the middle of the letter,
        // which is put on the target.
        const Vector3 way = target - (corners[0].position + corners[2].position) / 2;
        for (size_t corner = 0; corner < 4; ++corner) corners[corner].position += way;
        if (units[i] != u'\n') ++column.count;
    }
}

} // namespace Client
