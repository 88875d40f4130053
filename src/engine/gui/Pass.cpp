/*
 * Runs one pass of the interface per `Step` and gives controls their place, input and drawing.
 * `Begin` reads the pointer, picks the pane under it and opens the screen as the outermost pane.
 * The callbacks then add controls, which are drawn and touched where the last pass has placed
 * them, while their new wishes are collected for the next one. `End` closes what is open, places
 * it, sorts the panes and shows their layers. All state is static, so there can be only one pass
 * at a time.
 */
#include "engine/gui/Pass.h"

#include "engine/gui/Fields.h"
#include "engine/gui/GuiRaycaster.h"
#include "engine/input/Input.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Callbacks.h"

#include <algorithm>

namespace Engine::Gui {

static int topOrder = 0; // of all panes

static Rect Common(const Rect& a, const Rect& b) {
    const Vector2 min = {std::max(a.x, b.x), std::max(a.y, b.y)};
    return {min.x, min.y, std::max(0.0f, std::min(a.GetXMax(), b.GetXMax()) - min.x),
            std::max(0.0f, std::min(a.GetYMax(), b.GetYMax()) - min.y)};
}

// The pass.

void Step() {
    if (!Callbacks::IsWanted(Component::Calls::Gui)) return Pass::panes.empty() ? void() : Forget();
    if (!Font::BuiltIn()) return;
    Pass::Begin();
    Callbacks::Gui();
    Pass::End();
}

void Forget() {
    Fields::SetFocus(0);
    // `pane` is set only amid a pass, when open groups still point into the panes. `End` sets it
    // to null before it calls this again, which also resets the flag.
    if ((Pass::isForgotten = Pass::pane)) return; // amid a pass: at its end
    Pass::panes.clear();
    Pass::covered.clear();
    Pass::active = 0;
    GuiRaycaster::Vanish();
}

void Pass::Begin() {
    const auto width = static_cast<float>(Screen::GetWidth()), height = static_cast<float>(Screen::GetHeight());
    const Vector3 at = Input::GetMousePosition();
    pointer = {at.x, height - at.y};
    wheel = Input::GetMouseScrollDelta();
    wentDown = Input::GetMouseButtonDown(0), wentUp = Input::GetMouseButtonUp(0);
    scale = {1, 1}, tint = Color::white;

    GuiRaycaster::Appear();
    covered.clear();
    if (panes.empty()) panes.push_back(std::make_unique<Pane>(Pane{.id = -1, .title = {}}));
    pointed = panes[0].get();
    // `End` has sorted the panes by order, so the last hit is the topmost one. The screen has
    // order 0 and is opened in each pass, so it stays first and is never raised.
    for (const auto& one : panes) // the highest comes last
        if (one->IsSeen() && one->pixels.Contains(pointer)) pointed = one.get();
    if (wentDown && pointed->order) pointed->order = ++topOrder;
    for (const auto& one : panes) one->isOpen = false;
    open.clear();
    OpenPane(*panes[0], {0, 0, width, height}, {});
}

void Pass::End() {
    while (open.size() > 1) CloseGroup(); // that somebody has forgotten
    ClosePane(false);
    Fields::EndPass();
    // Only now, since `Touch` needs the held control to tell a click on release.
    if (wentUp) active = 0;
    // A window that was left out of one pass loses its nodes and has to settle again when it
    // returns.
    std::erase_if(panes, [](const auto& one) { return !one->isOpen; });
    std::ranges::sort(panes, {}, [](const auto& one) { return one->order; });
    static std::vector<const Layer*> layers;
    layers.clear();
    for (const auto& one : panes)
        if (one->IsSeen()) {
            layers.push_back(&one->layer);
            if (one->order) covered.push_back(one->pixels);
        }
    Layer::Show(layers);
    // Counted after showing, so a new window with 0 passes stays hidden for three passes and
    // appears in the fourth, the screen in the second.
    for (const auto& one : panes) ++one->passes;
    pane = nullptr;
    if (isForgotten) Forget();
}

// Panes and groups.

Pane& Pass::Find(int id, std::string_view title) {
    for (const auto& one : panes)
        if (one->id == id && one->title == title && !one->isOpen) return *one;
    return *panes.emplace_back(std::make_unique<Pane>(Pane{.id = id, .title = std::string(title), .order = ++topOrder}));
}

void Pass::OpenPane(Pane& wanted, const Rect& rect, const RectOffset& edges) {
    pane = &wanted;
    pane->layer.Clear();
    pane->isOpen = true;
    pane->pixels = ToPixels(rect);
    pane->way = {};
    Node& root = pane->root;
    root.SetRect({0, 0, rect.width, rect.height});
    root.BeginPass();
    // Set anew in each pass, because `EndPass` raises the edges to the margins of the children.
    root.hasEdges = true, root.edges = edges;
    // Children count their places from the corner of the pane, so a moved window takes them along
    // at once.
    open.push_back({&root, rect.GetPosition(), pane->pixels});
}

void Pass::ClosePane(bool fits) {
    Node& root = pane->root;
    // Must come first, as it works out the wanted size that the root may grow to before its
    // children are placed.
    root.EndPass();
    if (fits)
        for (Side& side : root.sides) side.size = std::max(side.size, side.wanted);
    root.Place();
    open.pop_back();
}

void Pass::OpenGroup(Node& group, const Look& look) {
    group.BeginPass();
    group.wishes = look.wishes;
    group.hasEdges = look.style;
    group.edges = look.style ? look.style->padding : RectOffset();
    if (look.style) group.margin = look.style->margin;
    open.push_back({&group, open.back().origin, open.back().clip});
}

void Pass::CloseGroup() {
    Node& group = *open.back().group;
    group.EndPass();
    // An area has its place from the start, so its children can be placed now. A plain group waits
    // for the `Place` of its parent.
    if (group.kind == Node::Kind::Area) group.Place();
    open.pop_back();
}

// Controls.

Control Pass::Add(Node::Kind kind, const Style& style, const Look& look) {
    Node& node = open.back().group->Next(kind);
    node.isFree = false;
    node.margin = style.margin;
    node.wishes = look.wishes;
    Rect rect = node.GetRect();
    rect.SetPosition(rect.GetPosition() + open.back().origin);
    // A new control has no place until the pass ends, so it is not seen in its first one. One that
    // is scrolled out of the clip has no height left there.
    return {node, rect, node.isPlaced && pane->IsSeen() && Common(ToPixels(rect), open.back().clip).height > 0};
}

Control Pass::AddAt(Node::Kind kind, const Rect& rect) {
    Node& node = open.back().group->Next(kind);
    node.isFree = true;
    // Asks for nothing, and its place is valid at once instead of after the pass.
    node.sides = {};
    node.SetRect(rect);
    Rect place = rect;
    place.SetPosition(rect.GetPosition() + open.back().origin);
    return {node, place, pane->IsSeen()};
}

void Pass::Ask(Node& node, const Vector2& least, const Vector2& wanted, const Style& style, const Look& look) {
    const float most[] = {style.fixedWidth, style.fixedHeight}, ends[] = {least.x, least.y}, sizes[] = {wanted.x, wanted.y};
    // Leaves `start` and `size` alone, which still hold the place from the last pass. The style
    // comes before the look: a fixed height of 12 gives way to an option of 20.
    for (size_t axis = 0; axis < 2; ++axis) {
        Side& side = node.sides[axis];
        side.least = ends[axis], side.wanted = sizes[axis], side.most = INFINITY;
        side.grows = axis == 0;
        if (most[axis] > 0) side.Apply({.size = most[axis]});
        side.Apply(look.wishes[axis]);
    }
}

// Keeps presses on the rectangle from the game below. Windows are covered as a whole.
void Pass::Cover(const Rect& rect) {
    if (!pane->order) covered.push_back(ToClip(rect));
}

// The clip keeps parts that are scrolled out of view from reacting.
bool Pass::IsOver(const Rect& rect) { return pane == pointed && ToPixels(rect).Contains(pointer) && open.back().clip.Contains(pointer); }

// A control that stands over another one gets the press.
Touched Pass::Touch(const Rect& rect, int id, bool isSeen) {
    if (isSeen) Cover(rect);
    const bool isOver = isSeen && IsOver(rect);
    if (isOver && wentDown) active = id;
    const bool isHeld = active == id;
    // A click needs the press and the release on the same control. Leaving it in between is fine
    // if the pointer comes back.
    return {isOver, isHeld, isHeld && isOver && wentUp};
}

// Looks.

Rect Pass::ToPixels(const Rect& rect) {
    // Rounds the edges instead of the size, so that neighbours meet without a gap. At a scale of
    // 1.3, a width of 5 from 3 reaches from pixel 4 to 10, and the next rectangle, at 8, begins at
    // 10.
    const Vector2 min = {Maths::Round(rect.x * scale.x), Maths::Round(rect.y * scale.y)};
    return {min.x, min.y, Maths::Round(rect.GetXMax() * scale.x) - min.x, Maths::Round(rect.GetYMax() * scale.y) - min.y};
}

Rect Pass::ToClip(const Rect& rect) { return Common(ToPixels(rect), open.back().clip); }

TextSettings& Pass::SettingsOf(const Style& style, const Color& color, const Vector2& room) {
    static auto& settings = ForGood(TextSettings{.pivot = {0, 1}, .truncate = false});
    settings.font = &GetFont();
    // Keeps letters at 4 pixels or more: at a scale of 0.25, a size of 13 becomes 16.
    settings.fontSize = std::max(style.fontSize, Maths::ToInt(std::ceil(4 / scale.y)));
    settings.fontStyle = style.bold ? FontStyle::Bold : FontStyle::Normal;
    settings.color = color;
    settings.scaleFactor = scale.y;
    settings.alignment = style.alignment;
    settings.extents = room;
    settings.wrap = style.wrap;
    settings.richText = true;
    return settings;
}

void Pass::Fill(const Rect& rect, const Color& color) {
    if (color.a > 0) pane->layer.Add(ToPixels(rect), {}, Maths::Scale(color, tint), GetFont().GetAtlas(), open.back().clip);
}

void Pass::DrawPicture(const Rect& rect, Texture& picture) {
    pane->layer.Add(ToPixels(rect), {0, 0, 1, 1}, tint, picture, open.back().clip);
}

void Pass::DrawState(const Rect& rect, const StyleState& state) {
    Fill(rect, state.fill);
    if (state.background) DrawPicture(rect, *state.background);
}

Vector2 Pass::Measure(Node& node, std::string_view text, const TextSettings& settings) {
    return node.longText.Take(text, settings) ? node.longText.GetSize() : node.text.GetPreferredSize(text, settings);
}

void Pass::DrawText(Node& node, std::string_view text, const TextSettings& settings, const Vector2& corner, const Rect& room) {
    if (!node.longText.Take(text, settings)) {
        node.text.Populate(text, settings);
        return DrawLetters(node.text, corner, room);
    }
    if (node.text.characterCountVisible) node.text = {}; // somebody has typed into it
    const Rect seen = Common(room, open.back().clip);
    // Turns the visible part into heights below the top of the text. With the corner at -500 and a
    // view from 100 to 400, these are 600 to 900.
    node.longText.EachLine(seen.y - corner.y, seen.GetYMax() - corner.y, settings, [&](const TextGenerator& line, float top) {
        DrawLetters(line, corner + Vector2{0, top}, room);
    });
}

void Pass::DrawLetters(const TextGenerator& text, const Vector2& corner, const Rect& room) {
    // The text is laid out with the vertical scale alone, so a scale of 3 by 2 has to widen it by
    // 1.5.
    const float stretch = scale.x / scale.y;
    const Rect clip = Common(room, open.back().clip);
    for (size_t i = 0; i < 4 * static_cast<size_t>(text.characterCountVisible); i += 4) {
        // Four vertices make a letter, and these two are opposite corners. Heights grow upwards in
        // the text but downwards on the screen, hence the minus below.
        const UIVertex &from = text.vertices[i], &to = text.vertices[i + 2];
        if (from.position.x == to.position.x) continue; // nothing to see
        pane->layer.Add({corner.x + stretch * from.position.x, corner.y - from.position.y, stretch * (to.position.x - from.position.x),
                         from.position.y - to.position.y},
                        {from.uv0.x, to.uv0.y, to.uv0.x - from.uv0.x, from.uv0.y - to.uv0.y}, Maths::Scale(Color(from.color), tint),
                        GetFont().GetAtlas(), clip);
    }
}

void Pass::DrawContent(const Control& control, const Content& content, const Style& style, const StyleState& state) {
    DrawState(control.rect, state);
    Rect room = style.padding.Remove(control.rect);
    room.SetPosition(room.GetPosition() + style.contentOffset);
    if (content.picture) return DrawPicture(room, *content.picture);
    if (style.imageOnly || content.text.empty()) return;
    // The room goes in before scaling, the corner in pixels. Text is cut off at the group, not at
    // the control.
    DrawText(control.node, content.text, SettingsOf(style, state.textColor, room.GetSize()), ToPixels(room).GetPosition(),
             open.back().clip);
}

} // namespace Engine::Gui
