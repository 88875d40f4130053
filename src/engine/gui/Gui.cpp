/*
 * Builds the controls from the parts that Pass offers. A control takes its node, reads the pointer
 * at the rectangle it has there, draws itself and asks for the room its content needs. Toggles,
 * toolbars and sliders get the current value and return the new one, so the caller must keep it.
 * Controls at rectangles share Show and Press with those in columns and rows, and text fields of
 * both kinds go through Fields::Edit.
 */
#include "engine/gui/Gui.h"

#include "engine/gui/Fields.h"

#include <algorithm>

namespace Engine::Gui {

using Kind = Node::Kind;

namespace {

// Asks for the room that the content needs, and draws it.
void Show(const Control& control, const Content& content, const Style& style, const StyleState& state, const Look& look) {
    Vector2 size;
    if (content.picture)
        size = {static_cast<float>(content.picture->width), static_cast<float>(content.picture->height)};
    else if (!style.imageOnly) {
        const Vector2 room = style.padding.Remove(control.rect).GetSize();
        TextSettings& settings = Pass::SettingsOf(style, state.textColor, room);
        // Without a place there is no width to wrap at yet, so the first measure is of unwrapped
        // lines.
        settings.wrap &= control.node.isPlaced;
        const Vector2 pixels = Pass::Measure(control.node, content.text, settings);
        // Measured in pixels but asked for in scaled units, rounded up so that the room is not too
        // short: 101 pixels at a scale of 2 ask for 51.
        size = {std::ceil(pixels.x / Pass::scale.y), std::ceil(pixels.y / Pass::scale.y)};
    }
    size += Vector2{static_cast<float>(style.padding.GetHorizontal()), static_cast<float>(style.padding.GetVertical())};
    // A style that wraps lets the control shrink to a width of 20, while others have their full
    // width as the least.
    if (!control.node.isFree) Pass::Ask(control.node, {style.wrap ? std::min(size.x, 20.0f) : size.x, size.y}, size, style, look);
    if (control.isSeen) Pass::DrawContent(control, content, style, state);
}

const StyleState& StateOf(const Style& style, const Touched& touched, bool isOn) {
    // A held control looks pressed only with the pointer over it; with the pointer moved off, it
    // looks normal again though still held.
    if (touched.isOver && touched.isHeld) return isOn ? style.onActive : style.active;
    if (touched.isOver) return isOn ? style.onHover : style.hover;
    return isOn ? style.onNormal : style.normal;
}

bool Press(const Control& control, const Content& content, const Style& style, const Look& look, bool isOn = false) {
    const Touched touched = Pass::Touch(control.rect, control.node.id, control.isSeen);
    Show(control, content, style, StateOf(style, touched, isOn), look);
    return touched.isClicked;
}

const Style& StyleOf(const Look& look, const Style& otherwise) { return look.style ? *look.style : otherwise; }

std::string AddField(const std::string& text, const Look& look, const Style& otherwise, bool hasLines) {
    const Style& style = StyleOf(look, otherwise);
    const Control control = Pass::Add(Kind::Field, style, look);
    const std::string result = Fields::Edit(control, text, style, hasLines);
    TextSettings& settings = Pass::SettingsOf(style, style.normal.textColor, style.padding.Remove(control.rect).GetSize());
    settings.richText = false, settings.wrap = hasLines && control.node.isPlaced;
    // Measured after Edit, so that the field asks for room for the text as typed in this pass.
    Vector2 size = Pass::Measure(control.node, result, settings) / Pass::scale.y;
    size += Vector2{static_cast<float>(style.padding.GetHorizontal()) + 2, static_cast<float>(style.padding.GetVertical())};
    Pass::Ask(control.node, {std::min(size.x, 20.0f), size.y}, size, style, look);
    return result;
}

} // namespace

// Controls in columns and rows.

void Label(const Content& content, const Look& look) {
    const Style& style = StyleOf(look, GetSkin().label);
    Show(Pass::Add(Kind::Label, style, look), content, style, style.normal, look);
}

bool Button(const Content& content, const Look& look) {
    const Style& style = StyleOf(look, GetSkin().button);
    return Press(Pass::Add(Kind::Button, style, look), content, style, look);
}

bool Toggle(bool isOn, const Content& content, const Look& look) {
    const Style& style = StyleOf(look, GetSkin().toggle);
    const Control control = Pass::Add(Kind::Toggle, style, look);
    // A click flips the value: on gives false and off gives true. The look and the tick below
    // still follow `isOn`, so the change shows once the caller passes the result back.
    const bool result = isOn != Press(control, content, style, look, isOn);
    if (!style.hasTickBox || !control.isSeen) return result;
    const Rect box = {control.rect.x + 2, Maths::Round(control.rect.GetCenter().y - 6), 12, 12};
    Pass::Fill(box, {0.35f, 0.35f, 0.35f, 1});
    Pass::Fill({box.x + 1, box.y + 1, 10, 10}, {0.1f, 0.1f, 0.1f, 1});
    if (isOn) Pass::Fill({box.x + 3, box.y + 3, 6, 6}, {0.9f, 0.9f, 0.9f, 1});
    return result;
}

int Toolbar(int selected, const std::vector<Content>& contents, const Look& look) {
    const Style& style = StyleOf(look, GetSkin().button);
    Look whole = look;
    // The style is meant for the buttons; left in the row's look, it would be drawn behind them as
    // well.
    whole.style = nullptr;
    if (whole.wishes[1].grows < 0) whole.wishes[1].grows = 0; // though its buttons do
    const Row row(whole);
    for (int i = 0; i < static_cast<int>(contents.size()); ++i) {
        const Control control = Pass::Add(Kind::Button, style);
        // An index outside the contents, such as -1, matches no button and is returned unchanged
        // until there is a click.
        if (Press(control, contents[static_cast<size_t>(i)], style, Look({ExpandHeight(true)}), i == selected)) selected = i;
    }
    return selected;
}

std::string TextField(const std::string& text, const Look& look) { return AddField(text, look, GetSkin().textField, false); }
std::string TextArea(const std::string& text, const Look& look) { return AddField(text, look, GetSkin().textArea, true); }

float Slider(float value, float min, float max, const Look& look, const Style* thumb) {
    const Style &style = StyleOf(look, GetSkin().horizontalSlider), &handle = thumb ? *thumb : GetSkin().horizontalSliderThumb;
    const Control control = Pass::Add(Kind::Slider, style, look);
    Pass::Ask(control.node, {20, 12}, {100, 12}, style, look);
    const Touched touched = Pass::Touch(control.rect, control.node.id, control.isSeen);
    const float width = handle.fixedWidth > 0 ? handle.fixedWidth : 10, room = control.rect.width - width;
    // The thumb's middle follows the pointer: in a slider 110 wide with a thumb of 10, a pointer
    // 30 from the left gives (30 - 5) / 100, which is 2 between 0 and 8. A slider no wider than
    // its thumb keeps its value.
    if (touched.isHeld && room > 0)
        value = Maths::Lerp(min, max, Maths::Clamp01((Pass::GetPointer().x - control.rect.x - width / 2) / room));
    if (!control.isSeen) return value;
    Pass::DrawState(control.rect, style.normal);
    // A value beyond the ends is drawn at the end but returned as it is. Equal ends put the thumb
    // at the left instead of dividing by 0.
    const float part = max > min ? Maths::Clamp01((value - min) / (max - min)) : 0;
    Pass::DrawState({control.rect.x + part * room, control.rect.y, width, control.rect.height}, StateOf(handle, touched, false));
    return value;
}

static void AddSpace(Kind kind, float pixels) {
    Node& node = Pass::open.back().group->Next(kind);
    node.isFree = false;
    // Both sides are emptied first, as only the one along the group is set below: the width in a
    // row, the height in a column.
    node.sides = {};
    node.sides[Pass::open.back().group->isRow ? 0 : 1].Apply({.size = pixels});
    if (kind == Kind::Stretch) node.sides[Pass::open.back().group->isRow ? 0 : 1] = {.grows = true};
}

void Space(float pixels) { AddSpace(Kind::Space, pixels); }
void Stretch() { AddSpace(Kind::Stretch, 0); }

// Controls at rectangles.

void LabelAt(const Rect& rect, const Content& content, const Style& style) {
    Show(Pass::AddAt(Kind::Label, rect), content, style, style.normal, {});
}

void BoxAt(const Rect& rect) {
    const Control control = Pass::AddAt(Kind::Label, rect);
    const Style& style = GetSkin().box;
    Show(control, "", style, style.normal, {});
    // Showing the box does not hold back presses from the game; covering its pixels does.
    Pass::Cover(control.rect);
}

bool ButtonAt(const Rect& rect, const Content& content, const Style& style) {
    return Press(Pass::AddAt(Kind::Button, rect), content, style, {});
}

std::string TextFieldAt(const Rect& rect, const std::string& text) {
    return Fields::Edit(Pass::AddAt(Kind::Field, rect), text, GetSkin().textField, false);
}

int FocusedControl() { return Fields::GetFocus(); }
void SetFocusedControl(int control) { Fields::SetFocus(control); }

} // namespace Engine::Gui
