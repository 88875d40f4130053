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

// Places.

const TextGenerator& TypedTextView::Layout() const {
    Text& text = GetText();
    TextGenerator& layout = text.Generator();
    layout.Populate(text.GetText(), text.Settings(GetRectTransform()->GetRect().GetSize()));
    return layout;
}

static size_t RowOf(const TextGenerator& layout, int place) {
    size_t row = 0;
    while (row + 1 < layout.lines.size() && layout.lines[row + 1].startCharIdx <= place) ++row;
    return row;
}

// The quad behind the text stands where the next character would.
static size_t EndOf(const TextGenerator& layout) { return layout.vertices.size() / 4 - 1; }

static float GetX(const TextGenerator& layout, int place) {
    return layout.vertices[4 * std::min(static_cast<size_t>(place), EndOf(layout))].position.x;
}

static TypedTextView::Range RangeOf(const TextGenerator& layout, size_t row) {
    const bool isLast = row + 1 == layout.lines.size();
    return {layout.lines[row].startCharIdx, isLast ? static_cast<int>(EndOf(layout)) : layout.lines[row + 1].startCharIdx - 1};
}

TypedTextView::Range TypedTextView::FindRow(int place) {
    const TextGenerator& layout = Layout();
    if (layout.lines.empty()) return {};
    return RangeOf(layout, RowOf(layout, place));
}

static int FindPlaceInRow(const TextGenerator& layout, size_t row, float x) {
    const TypedTextView::Range range = RangeOf(layout, row);
    int best = range.start;
    for (int place = best + 1; place <= range.end; ++place)
        if (std::abs(GetX(layout, place) - x) < std::abs(GetX(layout, best) - x)) best = place;
    return best;
}

int TypedTextView::FindPlace(const Vector2& local) {
    const TextGenerator& layout = Layout();
    if (layout.lines.empty()) return 0;
    const Vector2 at = local * GetText().PixelsPerUnit() - shift;
    size_t row = 0;
    while (row + 1 < layout.lines.size() && layout.lines[row + 1].topY >= at.y) ++row;
    return FindPlaceInRow(layout, row, at.x);
}

int TypedTextView::FindPlaceBeside(int place, int rows) {
    const TextGenerator& layout = Layout();
    if (layout.lines.empty()) return 0;
    const int row = static_cast<int>(RowOf(layout, place)) + rows;
    if (row < 0) return 0;
    if (row >= static_cast<int>(layout.lines.size())) return static_cast<int>(EndOf(layout));
    return FindPlaceInRow(layout, static_cast<size_t>(row), GetX(layout, place));
}

// The mesh.

// The least shift with which the caret's row and place are in the room.
void TypedTextView::Follow(const TextGenerator& layout, const Rect& room) {
    if (!marks.isFollowed) {
        shift = {};
        return;
    }
    const TextLine& row = layout.lines[RowOf(layout, marks.caret)];
    const float x = GetX(layout, marks.caret), width = UiNumbers::caretWidth * GetText().PixelsPerUnit();
    shift.x = std::clamp(shift.x, room.x - x, std::max(room.x - x, room.GetXMax() - x - width));
    shift.y = std::clamp(shift.y, std::min(room.y - (row.topY - row.height), room.GetYMax() - row.topY), room.GetYMax() - row.topY);
    const float firstTop = layout.lines.front().topY, last = GetX(layout, static_cast<int>(EndOf(layout)));
    if (firstTop <= room.GetYMax() && layout.lines.back().topY - layout.lines.back().height >= room.y) shift.y = 0; // all fits in
    if (layout.lines.size() == 1 && layout.vertices[0].position.x >= room.x && last + width <= room.GetXMax()) shift.x = 0;
    shift = {Maths::Round(shift.x), Maths::Round(shift.y)};
}

void TypedTextView::AddBar(MeshBuilder& mesh, const TextGenerator& layout, Range range, float bottom, float top, const Color& color) const {
    const float unit = 1 / GetText().PixelsPerUnit();
    for (size_t row = 0; row < layout.lines.size(); ++row) {
        const TextLine& line = layout.lines[row];
        const Range all = RangeOf(layout, row);
        const int start = std::max(range.start, all.start);
        if (start > all.end || start >= range.end) continue;
        const bool goesOn = range.end > all.end; // to the right side of the last character
        const float end = goesOn ? layout.vertices[4 * static_cast<size_t>(all.end) + 1].position.x : GetX(layout, range.end);
        const Vector2 min = {GetX(layout, start), line.topY - line.height * (1 - bottom)};
        const Vector2 max = {end, line.topY - line.height * (1 - top)};
        mesh.AddQuad((min + shift) * unit, (max + shift) * unit, {0, 0}, {0, 0}, color); // an opaque place of the font's texture
    }
}

void TypedTextView::ModifyMesh(MeshBuilder& mesh) {
    const TextGenerator& layout = Layout();
    if (!IsActive() || layout.lines.empty()) return;
    const float pixels = GetText().PixelsPerUnit();
    const Rect rect = GetRectTransform()->GetRect();
    Follow(layout, {rect.x * pixels, rect.y * pixels, rect.width * pixels, rect.height * pixels});

    const std::vector<UIVertex> vertices(mesh.Vertices().begin(), mesh.Vertices().end());
    const std::vector<uint32_t> indices(mesh.Indices().begin(), mesh.Indices().end());
    mesh.Clear();
    AddBar(mesh, layout, marks.selected, 0, 1, selectionColor);
    const int first = mesh.GetVertexCount();
    for (UIVertex vertex : vertices) {
        vertex.position += Vector3{shift.x, shift.y, 0} / pixels;
        mesh.AddVertex(vertex);
    }
    const float slack = UiNumbers::caretWidth; // glyphs may stand out a little
    const Rect room = {rect.x - slack, rect.y - slack, rect.width + 2 * slack, rect.height + 2 * slack};
    for (size_t i = 0; i < indices.size(); i += 3) {
        const int corners[] = {first + static_cast<int>(indices[i]), first + static_cast<int>(indices[i + 1]),
                               first + static_cast<int>(indices[i + 2])};
        const bool isInside = std::ranges::all_of(corners, [&](int corner) {
            const Vector3& place = mesh.Get(corner).position;
            return room.Contains({place.x, place.y});
        });
        if (isInside) mesh.AddTriangle(corners[0], corners[1], corners[2]);
    }
    AddBar(mesh, layout, marks.unfinished, 0, 0.06f, GetText().GetColor());
    if (!marks.hasCaret) return;
    const TextLine& row = layout.lines[RowOf(layout, marks.caret)];
    const Vector2 foot = (Vector2{GetX(layout, marks.caret), row.topY - row.height} + shift) / pixels;
    mesh.AddQuad(foot, foot + Vector2{UiNumbers::caretWidth, row.height / pixels}, {0, 0}, {0, 0}, GetText().GetColor());
}

} // namespace Engine::UI
