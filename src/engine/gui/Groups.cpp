/*
 * Opens and closes the groups, scroll views and windows that controls are laid out in.
 * Constructors push groups onto Pass::open and destructors take them off, so scopes must end in
 * the reverse order of their start. Drawing goes to Pass::pane, which a window swaps for its own
 * and puts back at its end. Scale and Tint change values shared by the whole pass in the same way,
 * and restore them.
 */
#include "engine/gui/Pass.h"
#include "engine/ui/UiNumbers.h"

#include <algorithm>

namespace Engine::Gui {

using Kind = Node::Kind;

// Closes one group. A Scroll opens two: its own destructor runs first and takes off the content,
// so that this one closes the view.
Scope::~Scope() { Pass::CloseGroup(); }

static void OpenGroup(const Look& look, bool isRow) {
    const Control control = Pass::Add(Kind::Group, look.style ? *look.style : Style(), look);
    control.node.isRow = isRow;
    if (look.style && control.isSeen) {
        Pass::DrawState(control.rect, look.style->normal);
        Pass::Cover(control.rect);
    }
    Pass::OpenGroup(control.node, look);
}

Row::Row(const Look& look) { OpenGroup(look, true); }
Column::Column(const Look& look) { OpenGroup(look, false); }

Area::Area(const Rect& rect, const Style* style) {
    const Control control = Pass::AddAt(Kind::Area, rect);
    if (style) {
        Pass::DrawState(control.rect, style->normal);
        Pass::Cover(control.rect);
    }
    Pass::OpenGroup(control.node, style ? Look(*style) : Look());
    control.node.hasEdges = true;
    Pass::open.back().clip = Pass::ToClip(control.rect);
}

// Scroll views. The content is a free child, as large as it needs.

static constexpr float barWidth = 12;

// How far the content can scroll. If both bars are needed, they cover some of the view, so that it scrolls further.
static Vector2 FindRange(const Node& view, const Node& content) {
    const Vector2 room = view.GetRect().GetSize(), size = content.GetRect().GetSize();
    const bool hasRight = size.y > room.y, hasLower = size.x > room.x;
    // With bars 12 wide, content of 300 by 250 in a view of 200 by 100 gives 112 and 162; content
    // of 150 by 250 needs one bar and gives 0 and 150.
    return {std::max(0.0f, size.x - room.x + (hasRight && hasLower ? barWidth : 0)),
            std::max(0.0f, size.y - room.y + (hasLower && hasRight ? barWidth : 0))};
}

Scroll::Scroll(Vector2& position, const Look& look) : position(position) {
    const Control control = Pass::Add(Kind::Scroll, look.style ? *look.style : Style(), look);
    if (look.style && control.isSeen) Pass::DrawState(control.rect, look.style->normal);
    Pass::OpenGroup(control.node, look);
    Pass::open.back().clip = Pass::ToClip(control.rect);
    Node& content = control.node.Next(Kind::Area);
    content.isFree = true;
    const Vector2 range = FindRange(control.node, content);
    const Vector2 shown = {std::clamp(position.x, 0.0f, range.x), std::clamp(position.y, 0.0f, range.y)};
    // Content that was added since the last pass has no place yet, so a position beyond the end may soon be right.
    control.node.waits = shown == position ? 0 : control.node.waits + 1;
    // A position of 9e9 with a range of 150 shows 150 at once, but is written back as 150 only
    // when `waits` has passed the limit, so that content which still grows is followed to its end.
    if (control.node.waits > Pane::toSettle) position = shown;
    Pass::OpenGroup(content, {});
    Pass::open.back().origin = control.rect.GetPosition() - shown;
}

// Returns the new position.
static float DrawBar(const Rect& bar, int axis, float position, float range, float seen, int id) {
    const float length = axis ? bar.height : bar.width, start = axis ? bar.y : bar.x;
    // A bar of 100 with 100 seen and a range of 300 has a thumb of 25, which travels 75. Held at
    // 50 from the start, it gives (50 - 12.5) / 75, half the range: 150. The range must be above
    // 0, as the position is divided by it.
    const float thumb = std::max(barWidth, length * seen / (seen + range));
    const Touched touched = Pass::Touch(bar, id, true);
    const float pointer = axis ? Pass::GetPointer().y : Pass::GetPointer().x;
    if (touched.isHeld) position = range * Maths::Clamp01((pointer - start - thumb / 2) / std::max(1.0f, length - thumb));
    const float from = start + (length - thumb) * Maths::Clamp01(position / range);
    Pass::Fill(bar, {0.15f, 0.15f, 0.15f, 1});
    const float gray = touched.isHeld ? 0.6f : 0.4f;
    Pass::Fill(axis ? Rect{bar.x + 2, from, bar.width - 4, thumb} : Rect{from, bar.y + 2, thumb, bar.height - 4}, {gray, gray, gray, 1});
    return position;
}

Scroll::~Scroll() {
    Node& content = *Pass::open.back().group;
    content.EndPass();
    Pass::open.pop_back();
    const Node& node = *Pass::open.back().group;
    Rect view = node.GetRect();
    // The content gets its size now that its children have asked. In a view of 200 by 100, a
    // wanted height of 250 leaves a width of 188 beside the bar, or more if the children's least
    // width is larger.
    const float bar = content.sides[1].wanted > view.height ? barWidth : 0;
    content.SetRect({0, 0, std::max(view.width - bar, content.sides[0].least), std::max(view.height, content.sides[1].wanted)});
    content.Place();
    if (!node.isPlaced || !Pass::pane->IsSeen()) return;

    view.SetPosition(view.GetPosition() + Pass::open.back().origin);
    const Vector2 range = FindRange(node, content);
    const float corner = range.x > 0 && range.y > 0 ? barWidth : 0;
    if (range.y > 0)
        position.y = DrawBar({view.GetXMax() - barWidth, view.y, barWidth, view.height - corner}, 1, position.y, range.y,
                             view.height - corner, node.id + 1);
    if (range.x > 0)
        position.x = DrawBar({view.x, view.GetYMax() - barWidth, view.width - corner, barWidth}, 0, position.x, range.x,
                             view.width - corner, node.id + 2);
    if (!Pass::IsOver(view) || range == Vector2()) return;
    // Taking the turn out of Pass::wheel keeps outer views still, as the inner one is destroyed
    // first. A positive turn lowers position.y.
    const Vector2 turned = std::exchange(Pass::wheel, {}) * UiNumbers::wheelNotch;
    if (turned == Vector2()) return;
    position = {std::clamp(position.x + turned.x, 0.0f, range.x), std::clamp(position.y - turned.y, 0.0f, range.y)};
}

// Windows.

static Rect DrawWindow(int id, Rect rect, std::string_view title, const std::function<void()>& content, const Style& style, bool fits) {
    struct Opened {
        Pane* const outer = Pass::pane;
        const size_t depth = Pass::open.size();
        const bool fits;
        ~Opened() {
            while (Pass::open.size() > depth + 1) Pass::CloseGroup();
            Pass::ClosePane(fits);
            Pass::pane = outer;
        }
    };
    Pane& pane = Pass::Find(id, title);
    if (fits) rect.SetSize({std::max(rect.width, pane.root.sides[0].wanted), std::max(rect.height, pane.root.sides[1].wanted)});
    // Made before OpenPane, so that `outer` and `depth` are those from outside the window. Its
    // destructor runs even if `content` throws, and closes groups left open down to the one above
    // `depth`, which is left to ClosePane.
    const Opened opened{.fits = fits};
    Pass::OpenPane(pane, rect, style.padding);
    Pass::DrawState(rect, style.normal);
    Style head;
    head.alignment = style.alignment, head.bold = style.bold, head.fontSize = style.fontSize;
    head.normal.textColor = style.normal.textColor;
    LabelAt({0, 0, rect.width, static_cast<float>(style.padding.top)}, title, head);
    content();
    // DragHandle sets `way` while the content runs, so the move can be added only afterwards.
    rect.SetPosition(rect.GetPosition() + pane.way);
    return rect;
}

Rect Window(int id, const Rect& rect, std::string_view title, const std::function<void()>& content, const Style& style) {
    return DrawWindow(id, rect, title, content, style, false);
}

Rect LayoutWindow(int id, const Rect& rect, std::string_view title, const std::function<void()>& content, const Style& style) {
    return DrawWindow(id, rect, title, content, style, true);
}

void DragHandle(const Rect& rect) {
    static Vector2 grabbed; // point of the window
    const Control control = Pass::AddAt(Kind::Area, rect);
    if (!Pass::Touch(control.rect, control.node.id, control.isSeen).isHeld) return;
    const Vector2 inside = Pass::GetPointer() - Pass::open.back().origin;
    if (Pass::wentDown) grabbed = inside;
    // Gripped at 30 and now at 40 from the window's left, it asks for a way of 10. Once the window
    // has moved there, the pointer is at 30 again and the way is 0.
    Pass::pane->way = inside - grabbed;
}

// Scopes.

Scale::Scale(float x, float y) : former(Pass::scale) { Pass::scale = {former.x * x, former.y * y}; }
// Nested ones multiply: 2 inside 1.5 gives 3, and the end of the inner one brings back 1.5.
Scale::~Scale() { Pass::scale = former; }
Tint::Tint(const Color& color) : former(Pass::tint) { Pass::tint = Maths::Scale(former, color); }
Tint::~Tint() { Pass::tint = former; }

} // namespace Engine::Gui
