#include "engine/ui/controls/TypedTextView.h"

#include "engine/ui/UiNumbers.h"

namespace Engine::UI {

ENGINE_DESCRIBE(TypedTextView) {}

static constexpr Color selectionColor = {0.66f, 0.81f, 1, 0.75f};

void TypedTextView::Show(const Marks& value) {
    if (marks == value) return;
    marks = value;
    MarkVertices();
}

// Rows and characters.

const TextGenerator& TypedTextView::Layout() const {
    Text& text = GetText();
    TextGenerator& layout = text.Generator();
    layout.Populate(text.GetText(), text.Settings(GetRectTransform()->GetRect().GetSize()));
    return layout;
}

static size_t RowOf(const TextGenerator& layout, int index) {
    size_t row = 0;
    while (row + 1 < layout.lines.size() && layout.lines[row + 1].startCharIdx <= index) ++row;
    return row;
}

// The quad behind the text stands where the next character would.
static size_t EndOf(const TextGenerator& layout) { return layout.vertices.size() / 4 - 1; }

static float GetX(const TextGenerator& layout, int index) {
    return layout.vertices[4 * std::min(static_cast<size_t>(index), EndOf(layout))].position.x;
}

static TypedTextView::Range RangeOf(const TextGenerator& layout, size_t row) {
    const bool isLast = row + 1 == layout.lines.size();
    return {layout.lines[row].startCharIdx, isLast ? static_cast<int>(EndOf(layout)) : layout.lines[row + 1].startCharIdx - 1};
}

TypedTextView::Range TypedTextView::FindRow(int index) {
    const TextGenerator& layout = Layout();
    if (layout.lines.empty()) return {};
    return RangeOf(layout, RowOf(layout, index));
}

static int FindIndexInRow(const TextGenerator& layout, size_t row, float x) {
    const TypedTextView::Range range = RangeOf(layout, row);
    int best = range.start;
    for (int index = best + 1; index <= range.end; ++index)
        if (std::abs(GetX(layout, index) - x) < std::abs(GetX(layout, best) - x)) best = index;
    return best;
}

int TypedTextView::FindIndex(const Vector2& local) {
    const TextGenerator& layout = Layout();
    if (layout.lines.empty()) return 0;
    const Vector2 at = local * GetText().PixelsPerUnit() - shift;
    size_t row = 0;
    while (row + 1 < layout.lines.size() && layout.lines[row + 1].topY >= at.y) ++row;
    return FindIndexInRow(layout, row, at.x);
}

int TypedTextView::FindIndexBeside(int index, int rows) {
    const TextGenerator& layout = Layout();
    if (layout.lines.empty()) return 0;
    const int row = static_cast<int>(RowOf(layout, index)) + rows;
    if (row < 0) return 0;
    if (row >= static_cast<int>(layout.lines.size())) return static_cast<int>(EndOf(layout));
    return FindIndexInRow(layout, static_cast<size_t>(row), GetX(layout, index));
}

// The mesh.

struct Extent {
    float low, high;
};

// The way to shift a text so that the caret is in the room, as near as can be to the former one. What fits in stays where it is, and what
// does not leaves no room empty.
static float Follow(float shift, const Extent& caret, const Extent& text, const Extent& room) {
    if (text.high - text.low <= room.high - room.low) return 0;
    const float filling = std::clamp(shift, room.high - text.high, room.low - text.low);
    return Maths::Round(std::max(room.low - caret.low, std::min(filling, room.high - caret.high)));
}

void TypedTextView::FollowCaret(const TextGenerator& layout) {
    if (!marks.isFollowed) {
        shift = {};
        return;
    }
    const float pixels = GetText().PixelsPerUnit();
    const Rect rect = GetRectTransform()->GetRect();
    const Extent width = {rect.x * pixels, rect.GetXMax() * pixels}, height = {rect.y * pixels, rect.GetYMax() * pixels};
    const TextLine &row = layout.lines[RowOf(layout, marks.caret)], &last = layout.lines.back();
    const float x = GetX(layout, marks.caret), end = GetX(layout, static_cast<int>(EndOf(layout)));
    const bool isWrapped = layout.lines.size() > 1;
    const Extent text = isWrapped ? width : Extent{GetX(layout, 0), end + UiNumbers::caretWidth};
    shift.x = Follow(shift.x, {x, x + UiNumbers::caretWidth}, text, width);
    shift.y = Follow(shift.y, {row.topY - row.height, row.topY}, {last.topY - last.height, layout.lines[0].topY}, height);
}

void TypedTextView::AddBox(MeshBuilder& mesh, const Vector2& min, const Vector2& max, const Color& color) const {
    const float unit = 1 / GetText().PixelsPerUnit();
    mesh.AddQuad((min + shift) * unit, (max + shift) * unit, {0, 0}, {0, 0}, color); // an opaque place of the font's texture
}

// Behind or below the characters, as high as that part of their rows.
void TypedTextView::AddBars(MeshBuilder& mesh, const TextGenerator& layout, Range range, float part, const Color& color) const {
    for (size_t row = 0; row < layout.lines.size(); ++row) {
        const Range all = RangeOf(layout, row);
        const int start = std::max(range.start, all.start);
        if (start > all.end || start >= range.end) continue;
        const bool goesOn = range.end > all.end; // to the right side of the last character
        const float end = goesOn ? layout.vertices[4 * static_cast<size_t>(all.end) + 1].position.x : GetX(layout, range.end);
        const float bottom = layout.lines[row].topY - layout.lines[row].height;
        AddBox(mesh, {GetX(layout, start), bottom}, {end, bottom + part * layout.lines[row].height}, color);
    }
}

// Without the triangles that stand out of the rectangle.
void TypedTextView::AddShifted(MeshBuilder& mesh, const std::vector<UIVertex>& vertices, const std::vector<uint32_t>& indices) const {
    const Vector2 way = shift / GetText().PixelsPerUnit();
    const auto first = static_cast<uint32_t>(mesh.GetVertexCount());
    const Rect rect = GetRectTransform()->GetRect();
    constexpr float slack = 2; // as glyphs may stand out a little
    const Rect room = {rect.x - slack - way.x, rect.y - slack - way.y, rect.width + 2 * slack, rect.height + 2 * slack};
    for (UIVertex vertex : vertices) {
        vertex.position += Vector3{way.x, way.y, 0};
        mesh.AddVertex(vertex);
    }
    const auto isInside = [&](uint32_t corner) { return room.Contains({vertices[corner].position.x, vertices[corner].position.y}); };
    for (size_t i = 0; i < indices.size(); i += 3) {
        const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        if (isInside(a) && isInside(b) && isInside(c))
            mesh.AddTriangle(static_cast<int>(first + a), static_cast<int>(first + b), static_cast<int>(first + c));
    }
}

void TypedTextView::ModifyMesh(MeshBuilder& mesh) {
    const TextGenerator& layout = Layout();
    if (!IsActive() || layout.lines.empty()) return;
    FollowCaret(layout);
    const std::vector<UIVertex> vertices(mesh.Vertices().begin(), mesh.Vertices().end());
    const std::vector<uint32_t> indices(mesh.Indices().begin(), mesh.Indices().end());
    mesh.Clear();
    AddBars(mesh, layout, marks.selected, 1, selectionColor);
    AddShifted(mesh, vertices, indices);
    AddBars(mesh, layout, marks.unfinished, 0.06f, GetText().GetColor());
    if (!marks.hasCaret) return;
    const TextLine& row = layout.lines[RowOf(layout, marks.caret)];
    const float x = GetX(layout, marks.caret);
    AddBox(mesh, {x, row.topY - row.height}, {x + UiNumbers::caretWidth, row.topY}, GetText().GetColor());
}

} // namespace Engine::UI
