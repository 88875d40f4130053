/*
 * Edits UTF-16 text held with a caret and an anchor; the selection is what lies between them.
 * Moves pass through `Clamp`, which steps back from the middle of a surrogate pair. Erasing and
 * typing both end in `Insert`, which replaces the selection and leaves it empty behind the new
 * text. `Press` maps keys to these calls and needs the layout for rows.
 */
#include "engine/ui/controls/EditedText.h"

#include "engine/input/Keyboard.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Clipboard.h"
#include "engine/ui/text/TextPlaces.h"

namespace Engine::UI {

static bool IsSecondHalf(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

// Keeps an index within the text, and moves it before the character if it would lie in the middle of one.
int EditedText::Clamp(int index) const {
    index = std::clamp(index, 0, GetLength());
    const bool isInside = index > 0 && index < GetLength() && IsSecondHalf(units[static_cast<size_t>(index)]);
    return isInside ? index - 1 : index;
}

// `Clamp` moves back, so a step that lands inside a pair must go one further. With a pair at 1 and
// 2, After(1) tries 2, gets 1 from `Clamp` and returns 3.
int EditedText::After(int index) const {
    const int next = std::min(index + 1, GetLength());
    return Clamp(next) == next ? next : next + 1;
}

std::u16string_view EditedText::GetSelection() const {
    return std::u16string_view(units).substr(static_cast<size_t>(GetSelectionStart()),
                                             static_cast<size_t>(GetSelectionEnd() - GetSelectionStart()));
}

void EditedText::Set(std::u16string text) {
    units = std::move(text);
    // Both ends are clamped against the new text, so it has to be in place first.
    caret = Clamp(caret), anchor = Clamp(anchor);
}

void EditedText::Insert(std::u16string_view text, int limit) {
    const int start = GetSelectionStart(), replaced = GetSelectionEnd() - start;
    if (limit > 0) {
        // What is replaced makes room: with limit 5, length 5 and 2 units selected, 2 new ones
        // fit.
        size_t room = static_cast<size_t>(std::max(0, limit - (GetLength() - replaced)));
        // The cut would keep the first half of a pair and lose the second, so both go.
        if (room > 0 && room < text.size() && IsSecondHalf(text[room])) --room;
        text = text.substr(0, room);
    }
    units.replace(static_cast<size_t>(start), static_cast<size_t>(replaced), text);
    caret = anchor = start + static_cast<int>(text.size());
}

void EditedText::EraseBefore() {
    // Selects the character, so that `Insert` removes it. At the start of the text the anchor
    // stays at the caret and nothing is erased.
    if (!HasSelection()) anchor = Before(caret);
    Insert({}, 0);
}

void EditedText::EraseAfter() {
    if (!HasSelection()) anchor = After(caret);
    Insert({}, 0);
}

void EditedText::MoveTo(int index, bool selects) {
    caret = Clamp(index);
    if (!selects) anchor = caret;
}

// Without `selects`, a selection from 2 to 5 collapses to 2 here and to 5 in `MoveRight`, rather
// than moving on from the caret.
void EditedText::MoveLeft(bool selects) { MoveTo(HasSelection() && !selects ? GetSelectionStart() : Before(caret), selects); }
void EditedText::MoveRight(bool selects) { MoveTo(HasSelection() && !selects ? GetSelectionEnd() : After(caret), selects); }

void EditedText::Press(const KeyPress& press, const TextGenerator& layout) {
    const TextPlaces places{layout};
    const auto row = [&] { return layout.lines.empty() ? TextRange{0, GetLength()} : places.GetRow(places.FindRow(caret)); };
    const bool copies = press.control && (press.key == KeyCode::C || press.key == KeyCode::X) && HasSelection();
    // Must come before the switch, as Ctrl+X erases the selection there.
    if (copies) Clipboard::Set(Text16::FromUnits(GetSelection()));
    switch (press.key) {
    case KeyCode::LeftArrow: return MoveLeft(press.shift);
    case KeyCode::RightArrow: return MoveRight(press.shift);
    case KeyCode::UpArrow: return MoveTo(places.FindIndexBeside(caret, -1), press.shift);
    case KeyCode::DownArrow: return MoveTo(places.FindIndexBeside(caret, 1), press.shift);
    case KeyCode::Home: return MoveTo(row().start, press.shift);
    case KeyCode::End: return MoveTo(row().end, press.shift);
    case KeyCode::Backspace: return EraseBefore();
    case KeyCode::Delete: return EraseAfter();
    case KeyCode::A: return press.control ? SelectAll() : void();
    case KeyCode::X: return copies ? EraseBefore() : void();
    default: return;
    }
}

} // namespace Engine::UI
