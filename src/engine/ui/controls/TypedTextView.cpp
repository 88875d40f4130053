#include "engine/ui/controls/TypedTextView.h"

#include "engine/scene/NeedComponent.h"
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

Text& TypedTextView::GetText() const { return NeedComponent<Text>(*this); }

const TextGenerator& TypedTextView::Layout() const {
    Text& text = GetText();
    TextGenerator& layout = text.Generator();
    layout.Populate(text.GetText(), text.Settings(GetRectTransform()->GetRect().GetSize()));
    return layout;
}

int TypedTextView::FindIndex(const Vector2& local) { return TextPlaces{Layout()}.FindIndex(local * GetText().PixelsPerUnit() - shift); }

// The mesh.

struct Extent {
    float low, high;
};

// Returns a shift of the text that brings the caret into the room, as near to the former shift as possible. A text that fits in is not
// shifted, and a longer one leaves no room empty.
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
    const TextPlaces places{layout};
    const TextLine &row = layout.lines[places.FindRow(marks.caret)], &last = layout.lines.back();
    const float x = places.GetX(marks.caret), end = places.GetX(places.GetLength());
    const bool isWrapped = layout.lines.size() > 1;
    const Extent text = isWrapped ? width : Extent{places.GetX(0), end + UiNumbers::caretWidth};
    shift.x = Follow(shift.x, {x, x + UiNumbers::caretWidth}, text, width);
    shift.y = Follow(shift.y, {row.topY - row.height, row.topY}, {last.topY - last.height, layout.lines[0].topY}, height);
}

void TypedTextView::AddBox(MeshBuilder& mesh, const Vector2& min, const Vector2& max, const Color& color) const {
    const float unit = 1 / GetText().PixelsPerUnit();
    mesh.AddQuad((min + shift) * unit, (max + shift) * unit, {0, 0}, {0, 0}, color); // an opaque place of the font's texture
}

// Adds bars behind or below the characters. `part` is their height as a part of the row's.
void TypedTextView::AddBars(MeshBuilder& mesh, const TextGenerator& layout, TextRange range, float part, const Color& color) const {
    const TextPlaces places{layout};
    for (size_t row = 0; row < layout.lines.size(); ++row) {
        const TextRange all = places.GetRow(row);
        const int start = std::max(range.start, all.start);
        if (start > all.end || start >= range.end) continue;
        const bool goesOn = range.end > all.end; // to the right side of the last character
        const float end = goesOn ? layout.vertices[4 * static_cast<size_t>(all.end) + 1].position.x : places.GetX(range.end);
        const float bottom = layout.lines[row].topY - layout.lines[row].height;
        AddBox(mesh, {places.GetX(start), bottom}, {end, bottom + part * layout.lines[row].height}, color);
    }
}

// Adds the mesh without the triangles that stand out of the rectangle.
void TypedTextView::AddShifted(MeshBuilder& mesh, const std::vector<UIVertex>& vertices, const std::vector<uint32_t>& indices) const {
    const Vector2 way = shift / GetText().PixelsPerUnit();
    const auto first = static_cast<uint32_t>(mesh.GetVertexCount());
    const Rect rect = GetRectTransform()->GetRect();
    constexpr float slack = 2; // as glyphs may stand out a little,
    const float before = shift.x == 0 ? static_cast<float>(GetText().GetFontSize()) / 2 : slack; // and a J at the start farther
    const Rect room = {rect.x - before - way.x, rect.y - slack - way.y, rect.width + before + slack, rect.height + 2 * slack};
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
    const TextPlaces places{layout};
    const TextLine& row = layout.lines[places.FindRow(marks.caret)];
    const float x = places.GetX(marks.caret);
    AddBox(mesh, {x, row.topY - row.height}, {x + UiNumbers::caretWidth, row.topY}, GetText().GetColor());
}

} // namespace Engine::UI
