/*
 * Edits the text of one focused field at a time. A press gives a field the focus and copies the
 * caller's text into the shared `edited`; from then on Edit applies the keys of the pass to that
 * copy, lays it out and returns it. A field without the focus draws the caller's text and returns
 * it unchanged. EndPass has to come after the fields of a pass, as it judges by the flags they
 * have set whether the focus stays.
 */
#include "engine/gui/Fields.h"

#include "engine/input/Input.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/controls/EditedText.h"
#include "engine/ui/text/TextPlaces.h"

namespace Engine::Gui {

namespace {

int focus = 0;
bool isThere = false, isPressed = false; // its field, in this pass
UI::EditedText edited;

// Pasted line ends become plain ones: "a\r\nb" gives "a\nb" in a field of several lines and "ab"
// in one of a single line.
void Type(std::string_view typed, bool hasLines) {
    std::u16string units = Text16::Units(typed);
    std::erase(units, u'\r');
    if (!hasLines) std::erase(units, u'\n');
    edited.Insert(units, 0);
}

void ReadKeys(const TextGenerator& layout, bool hasLines) {
    if (!Input::GetComposition().empty()) return; // they belong to the input method
    Input::ReadTyping([&](std::string_view typed) { Type(typed, hasLines); },
                      [&](const KeyPress& press) {
                          if (press.key == KeyCode::Return) return Type("\n", hasLines);
                          if (press.key == KeyCode::V && press.control) return Type(Clipboard::Get(), hasLines);
                          edited.Press(press, layout);
                      });
}

// How far the text must move to keep the caret in view.
Vector2 FindShift(const TextPlaces& places, const TextLine& row, const Rect& room) {
    // topY counts upwards and falls below 0 further down, so `bottom` is the distance from the top
    // to the row's lower edge. A lower edge at 56 in a room 50 high moves the text by -6; a caret
    // that fits moves nothing.
    const float right = places.GetX(edited.GetCaret()) + UiNumbers::caretWidth, bottom = row.height - row.topY;
    return {std::min(0.0f, room.width - right), std::min(0.0f, room.height - bottom)};
}

void DrawMarks(const TextPlaces& places, const TextLine& row, const Vector2& corner, const Color& color) {
    const auto bar = [&](const TextLine& line, float from, float to, const Color& filled) {
        Pass::pane->layer.Add({corner.x + from, corner.y - line.topY, to - from, line.height}, {}, filled, Pass::GetFont().GetAtlas(),
                              Pass::open.back().clip);
    };
    for (size_t i = 0; i < places.layout.lines.size(); ++i) {
        const TextRange line = places.GetRow(i);
        // Each row marks its own share of the selection: with rows from 0 to 8 and 8 to 15, a
        // selection from 3 to 12 gives 3 to 8 and 8 to 12.
        const int start = std::max(line.start, edited.GetSelectionStart()), end = std::min(line.end, edited.GetSelectionEnd());
        if (start < end) bar(places.layout.lines[i], places.GetX(start), places.GetX(end), {0.3f, 0.5f, 0.8f, 0.6f});
    }
    const float x = places.GetX(edited.GetCaret());
    if (std::fmod(Time::GetUnscaledTime(), 2 * UiNumbers::caretBlink) < UiNumbers::caretBlink)
        bar(row, x, x + UiNumbers::caretWidth, color);
}

} // namespace

int Fields::GetFocus() { return focus; }

void Fields::SetFocus(int control) {
    if (focus == control) return;
    if (focus) Input::StopTextInput();
    focus = control;
}

std::string Fields::Edit(const Control& control, const std::string& text, const Style& style, bool hasLines) {
    const Touched touched = Pass::Touch(control.rect, control.node.id, control.isSeen);
    const Rect room = Pass::ToPixels(style.padding.Remove(control.rect));
    const bool isPressStart = touched.isHeld && Pass::wentDown;
    if (isPressStart && focus != control.node.id) {
        SetFocus(control.node.id);
        edited.Set(Text16::Units(text));
        const auto height = static_cast<float>(Screen::GetHeight());
        // The input's rectangle counts from the bottom: on a screen 1080 high, a field from 100 to
        // 130 below the top starts at 950.
        Input::StartTextInput({room.x, height - room.GetYMax(), room.width, room.height});
    }
    const bool hasFocus = focus == control.node.id;
    TextGenerator& layout = control.node.text;
    TextSettings& settings = Pass::SettingsOf(style, style.normal.textColor, style.padding.Remove(control.rect).GetSize());
    settings.richText = false, settings.wrap = hasLines;
    const auto show = [&](const std::string& shown) { layout.Populate(shown, settings); };
    std::string result = text;
    Vector2 shift;
    if (hasFocus) {
        isThere = true, isPressed |= isPressStart;
        const auto read = [&] { return Text16::FromUnits(edited.GetUnits()); };
        // The keys get the layout of the text as it was before them, and the caret's place needs
        // the one after, so the text is laid out twice.
        show(read());
        const TextPlaces places{layout};
        const auto row = [&]() -> const TextLine& { return layout.lines[places.FindRow(edited.GetCaret())]; };
        ReadKeys(layout, hasLines);
        show(result = read());
        shift = FindShift(places, row(), room);
        if (touched.isHeld) {
            // From the pointer to the text's own space, where y counts upwards. The flag is false
            // in the pass where the press starts and true while it is held on.
            const Vector2 at = Pass::pointer - room.GetPosition() - shift;
            edited.MoveTo(places.FindIndex({at.x, -at.y}), !isPressStart);
        }
    }
    if (control.isSeen) {
        Pass::DrawState(control.rect, touched.isOver ? style.hover : style.normal);
        const Vector2 corner = room.GetPosition() + shift;
        if (hasFocus) {
            const TextPlaces places{layout};
            DrawMarks(places, layout.lines[places.FindRow(edited.GetCaret())], corner, style.normal.textColor);
            Pass::DrawLetters(layout, corner, room);
        } else
            Pass::DrawText(control.node, text, settings, corner, room);
    }
    return result;
}

void Fields::EndPass() {
    if (focus && (!isThere || (Pass::wentDown && !isPressed))) SetFocus(0);
    // Cleared for the next pass, in which the field must report itself again to keep the focus.
    isThere = isPressed = false;
}

} // namespace Engine::Gui
