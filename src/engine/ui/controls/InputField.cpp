/*
 * Lets a player type into a text component, with at most one field focused at a time. Keys, pasted
 * text and code all alter `edited` through `Change`, which shows the result and tells listeners if
 * the text differs. `ShowText` writes the text and `ShowMarks` the caret and selection, through
 * the view that `PrepareText` adds. Return and Escape only note that the edit is to end; the
 * static `EndEdits` then ends it, so it has to be called regularly.
 */
#include "engine/ui/controls/InputField.h"

#include "engine/input/DeviceKeys.h"
#include "engine/input/Input.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Time.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/controls/TypedTextView.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(InputField) {
    type.Field("textComponent", &InputField::textComponent)
        .Field("placeholder", &InputField::placeholder)
        .Field("text", &InputField::text)
        .Field("characterLimit", &InputField::characterLimit)
        .Field("lineType", &InputField::lineType)
        .Field("onValueChanged", &InputField::onValueChanged)
        .Field("onEndEdit", &InputField::onEndEdit)
        .AfterRestore<&InputField::Restore>();
}

static WeakRef<InputField> focused; // the only one
static bool expectsTap = false;     // of the field under a finger: text comes already, as quick players type right behind it

// Takes over the restored text without telling listeners.
void InputField::Restore() { edited.Set(Text16::Units(text)); }

// The text.

std::string InputField::GetText() const { return Text16::FromUnits(edited.GetUnits()); }

// Runs the edit, then shows what it has changed and notifies listeners.
void InputField::Change(auto&& edit) {
    // Copied before the edit to compare with afterwards: a mere move of the caret restarts the
    // blinking but notifies nobody.
    const std::u16string former = edited.GetUnits();
    edit();
    blinkStart = Time::GetUnscaledTime();
    ShowText();
    if (edited.GetUnits() == former) return;
    text = GetText();
    onValueChanged.Invoke(text);
}

void InputField::SetText(std::string_view value) {
    const std::u16string units = Text16::Units(characterLimit > 0 ? Text16::Substring(value, 0, characterLimit) : value);
    // Setting the same text again does nothing, so a listener that corrects the text in
    // `onValueChanged` does not call itself forever.
    if (units != edited.GetUnits()) Change([&] { edited.Set(units); });
}

void InputField::SetCharacterLimit(int value) {
    characterLimit = std::max(0, value);
    // Cuts the present text to the new limit; listeners hear of it only if something was cut.
    SetText(GetText());
}

void InputField::SetLineType(LineType value) {
    lineType = value;
    PrepareText();
}

void InputField::Type(std::string_view typed) {
    std::u16string units = Text16::Units(typed);
    // Leaves one break of a "\r\n" pair, so "a\r\nb" becomes "a b" in a single line, with one
    // space.
    std::erase(units, u'\r');
    if (lineType == LineType::SingleLine) std::ranges::replace(units, u'\n', u' ');
    // With nothing to insert, as after pasting an empty clipboard, the selection stays instead of
    // being erased.
    if (!units.empty()) Change([&] { edited.Insert(units, characterLimit); });
}

// Focus.

static Rect RectOnScreen(const RectTransform& rectangle) {
    const Canvas* canvas = Canvas::Of(rectangle);
    const Camera* camera = canvas ? canvas->GetCamera() : nullptr;
    const auto corners = rectangle.GetWorldCorners();
    const Vector3 min = RectTransformUtility::WorldToScreenPoint(camera, corners[0]);
    const Vector3 max = RectTransformUtility::WorldToScreenPoint(camera, corners[2]);
    return Rect::FromMinMax({min.x, min.y}, {max.x, max.y});
}

void InputField::Focus() {
    if (isFocused || !CanAct()) return;
    // Has to come first: the other field's `EndEdit` clears `focused` and stops the text input,
    // which would undo the lines below.
    if (focused) focused->EndEdit();
    focused = this;
    isFocused = true, isEnding = false, endingKey = KeyCode::None;
    // Escape brings this text back.
    before = edited.GetUnits();
    edited.MoveTo(edited.GetLength(), false);
    blinkStart = Time::GetUnscaledTime();
    Input::StartTextInput(RectOnScreen(*GetRectTransform()));
    ShowText();
}

void InputField::EndEdit() {
    // Several events may end the same edit, such as deselecting and then disabling. Only the first
    // gets past here, and a listener that disables the field does not start it again.
    if (!std::exchange(isFocused, false)) return;
    focused = nullptr;
    // Must be gone before `ShowText`, which would still show it within the text.
    unfinished.clear();
    Input::StopTextInput();
    ShowText();
    onEndEdit.Invoke(text); // no copy: a listener may change it for the next ones
}

void InputField::EndEdits() {
    // All fingers are up. If no field got the focus, the press was no tap, and the input opened
    // for it closes again.
    if (expectsTap && std::ranges::none_of(Input::GetTouches(), &TouchPoint::IsDown)) {
        expectsTap = false;
        if (!focused) Input::StopTextInput();
    }
    if (!focused || !focused->isFocused) return;
    // `EndEdit` clears `focused`, and a listener called by `Change` may cause that too, so the
    // steps below use their own reference.
    const Ref<InputField> field = focused.Get();
    // Goes through `Change` and before `EndEdit`, so that `onValueChanged` tells of the return and
    // `onEndEdit` gets the former text.
    if (field->isEnding && field->endingKey == KeyCode::Escape) field->Change([&] { field->edited.Set(field->before); });
    // The edit also ends when the text input was closed from elsewhere.
    if (field->isEnding || !Input::IsTextInputOpen()) field->EndEdit();
}

void InputField::OnSelect(BaseEventData& data) {
    Selectable::OnSelect(data);
    if (!isPressing) Focus(); // by code; a finger may still turn out to drag
}

void InputField::OnDeselect(BaseEventData& data) {
    Selectable::OnDeselect(data);
    EndEdit();
}

void InputField::OnApplicationFocus(bool hasFocus) {
    if (!hasFocus) EndEdit();
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    PrepareText();
}

void InputField::OnDisable() {
    EndEdit();
    Selectable::OnDisable();
}

// Pointers.

void InputField::FollowPointer(const PointerEventData& data, bool selects) {
    Vector2 local;
    TypedTextView* view = GetView();
    if (!view || !RectTransformUtility::ScreenPointToLocalPointInRectangle(*view->GetRectTransform(), data.position,
                                                                           data.GetPressEventCamera(), local))
        return;
    edited.MoveTo(view->FindIndex(local), selects);
    blinkStart = Time::GetUnscaledTime();
    ShowMarks();
}

void InputField::OnPointerDown(PointerEventData& data) {
    // If the base call selects the field, `OnSelect` sees this flag and leaves the focus to the
    // click.
    isPressing = true;
    Selectable::OnPointerDown(data);
    isPressing = false;
    if (data.button != PointerEventData::InputButton::Left) return;
    // Also drops the selection and sets the anchor here, from where `OnDrag` then selects.
    if (isFocused) return FollowPointer(data, false);
    if (DeviceKeys::AreOnScreen() || !CanAct()) return;
    expectsTap = true;
    Input::StartTextInput(RectOnScreen(*GetRectTransform()));
}

void InputField::OnPointerClick(PointerEventData& data) {
    // In a focused field the press has already placed the caret; doing it again would drop what a
    // drag has just selected.
    if (isFocused || data.button != PointerEventData::InputButton::Left) return;
    Focus();
    // `Focus` may refuse, and otherwise puts the caret at the end, so the pointer's place is set
    // after it.
    if (isFocused) FollowPointer(data, false);
}

void InputField::OnDrag(PointerEventData& data) {
    if (isFocused && data.button == PointerEventData::InputButton::Left) FollowPointer(data, true);
}

// Keys.

void InputField::OnUpdateSelected(BaseEventData& data) {
    if (!isFocused) return;
    data.Use();
    Input::ReadTyping([&](std::string_view typed) { Type(typed); },
                      [&](const KeyPress& press) {
                          if (unfinished.empty()) Press(press); // else it belongs to the input method
                      });
    // Lays the text out again only when the composition has changed.
    if (const std::u16string now = Text16::Units(Input::GetComposition()); unfinished != now) {
        unfinished = now;
        ShowText();
    }
    // The edit ends when the key is released, not when it goes down; `EndEdits` acts on the flag.
    if (endingKey != KeyCode::None && Input::GetKeyUp(endingKey)) isEnding = true;
    ShowMarks();
}

void InputField::Press(const KeyPress& press) {
    // Stands in for the layout while there is no view.
    static const TextGenerator nowhere;
    switch (press.key) {
    case KeyCode::Return:
        if (lineType == LineType::MultiLineNewline) return Type("\n");
        [[fallthrough]];
    case KeyCode::Escape:
        // A repeat does not count, so a Return still held from submitting the field does not end
        // the new edit.
        if (!press.isRepeat) endingKey = press.key;
        break;
    case KeyCode::V:
        // Pasting takes the same way as typing, so line breaks and the limit are handled alike.
        if (press.control) Type(Clipboard::Get());
        break;
    // `unfinished` is empty here, so the layout shows just the text of `edited` and their indices
    // agree.
    default: Change([&] { edited.Press(press, GetView() ? GetView()->Layout() : nowhere); });
    }
    blinkStart = Time::GetUnscaledTime();
}

// Looks.

TypedTextView* InputField::GetView() const { return textComponent ? textComponent->GetComponent<TypedTextView>() : nullptr; }

void InputField::SetTextComponent(Text* value) {
    textComponent = value;
    PrepareText();
}

void InputField::SetPlaceholder(Graphic* graphic) {
    placeholder = graphic;
    ShowText();
}

// What is typed is no markup, and may be longer than the rectangle.
void InputField::PrepareText() {
    // An inactive field is prepared later, by `OnEnable`.
    if (!textComponent || !IsActive()) return;
    textComponent->SetSupportRichText(false);
    textComponent->SetHorizontalOverflow(lineType == LineType::SingleLine ? HorizontalWrapMode::Overflow : HorizontalWrapMode::Wrap);
    textComponent->SetVerticalOverflow(VerticalWrapMode::Overflow);
    // Needed before `ShowText`, whose marks are drawn by this view.
    textComponent->sceneObject->GetOrAddComponent<TypedTextView>();
    ShowText();
}

void InputField::ShowText() {
    std::u16string shown = edited.GetUnits();
    // Only the shown copy gets the unfinished input: "abcd" with the caret at 2 and "x" pending
    // shows "abxcd", while `edited` keeps "abcd".
    shown.insert(static_cast<size_t>(edited.GetCaret()), unfinished);
    if (textComponent) textComponent->SetText(Text16::FromUnits(shown));
    if (auto* behaviour = Cast<Behaviour>(placeholder.Get())) behaviour->SetEnabled(shown.empty());
    ShowMarks();
}

void InputField::ShowMarks() {
    TypedTextView* view = GetView();
    if (!view) return;
    // The caret is drawn behind the unfinished input: at 2 with 3 units pending, it stands at 5
    // and the range 2 to 5 is marked.
    const int caret = edited.GetCaret(), end = caret + static_cast<int>(unfinished.size());
    // Lit for the first half of each period. Edits and moves reset `blinkStart`, so the caret is
    // visible right after them.
    const bool isLit = std::fmod(Time::GetUnscaledTime() - blinkStart, 2 * UiNumbers::caretBlink) < UiNumbers::caretBlink;
    if (isFocused)
        view->Show({end, isLit, true, {edited.GetSelectionStart(), edited.GetSelectionEnd()}, {caret, end}});
    else
        view->Show({});
}

} // namespace Engine::UI
