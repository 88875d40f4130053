#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace Engine {
class TextGenerator;
struct KeyPress;
} // namespace Engine

namespace Engine::UI {

// A text that somebody is typing. Indices count UTF-16 units and never lie inside a character.
class EditedText {
public:
    const std::u16string& GetUnits() const { return units; }
    int GetLength() const { return static_cast<int>(units.size()); }
    int GetCaret() const { return caret; }
    int GetSelectionStart() const { return std::min(caret, anchor); }
    int GetSelectionEnd() const { return std::max(caret, anchor); }
    bool HasSelection() const { return caret != anchor; }
    std::u16string_view GetSelection() const;

    void Set(std::u16string text);                    // the caret stays where it can
    void Insert(std::u16string_view text, int limit); // for the selection; as much as fits into the limit, 0 = all
    void EraseBefore();                               // the selection, else the character before the caret
    void EraseAfter();
    void MoveTo(int index, bool selects); // the selection reaches from where the caret was
    void MoveLeft(bool selects);
    void MoveRight(bool selects);
    // Handles arrows and the like, erasing, Ctrl with A, C or X. Typed or pasted text comes by `Insert`. The layout must be of this text.
    void Press(const KeyPress& press, const TextGenerator& layout);
    void SelectAll() { anchor = 0, caret = GetLength(); }

private:
    std::u16string units;
    int caret = 0, anchor = 0;

    int Clamp(int index) const;
    int Before(int index) const { return Clamp(index - 1); }
    int After(int index) const;
};

} // namespace Engine::UI
