#pragma once

#include "engine/input/KeyCode.h"
#include "engine/object/EngineEvent.h"
#include "engine/ui/controls/EditedText.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/text/Text.h"

namespace Engine {
struct KeyPress;
}

namespace Engine::UI {

class TypedTextView;

// A text that players type. A click gives it the focus: from then on it gets all keys, until it is deselected or Return or Escape ends it.
class InputField : public Selectable, public ILayoutElement {
    ENGINE_TYPE(InputField, Selectable)

public:
    struct OnChangeEvent : EngineEvent<std::string> {};
    struct SubmitEvent : EngineEvent<std::string> {};
    enum class LineType { SingleLine = 0, MultiLineSubmit = 1, MultiLineNewline = 2 }; // Return ends the second, and feeds the third

    OnChangeEvent onValueChanged;
    SubmitEvent onEndEdit; // once a focus

    std::string GetText() const;
    void SetText(std::string_view value);
    bool IsFocused() const { return isFocused; }
    int GetCharacterLimit() const { return characterLimit; } // in UTF-16 units; 0: none
    void SetCharacterLimit(int value);
    LineType GetLineType() const { return lineType; }
    void SetLineType(LineType value);
    void SetTextComponent(Text* text);
    void SetPlaceholder(Graphic* graphic); // shown while there is no text
    void Rebuild() { ShowText(); }

    void OnPointerDown(PointerEventData& data) override;
    void OnPointerClick(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData&) override {} // to drag selects
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData&) override {}
    void OnSelect(BaseEventData& data) override;
    void OnDeselect(BaseEventData& data) override;
    void OnUpdateSelected(BaseEventData& data) override;
    void OnSubmit(BaseEventData&) override { Focus(); }

    float GetMinWidth() override { return 0; }
    float GetMinHeight() override { return 0; }
    float GetPreferredWidth() override { return textComponent ? textComponent->GetPreferredWidth() : 0; }
    float GetPreferredHeight() override { return textComponent ? textComponent->GetPreferredHeight() : 0; }

    static void EndEdits(); // those that a key has ended, so that code sees the focus for the whole frame

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnApplicationFocus(bool hasFocus) override;

private:
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;
    std::string text; // as authored
    int characterLimit = 0;
    LineType lineType = LineType::SingleLine;

    EditedText edited;
    std::u16string before, unfinished; // when the focus came; what an input method has not finished yet
    bool isFocused = false, isPressing = false;
    KeyCode endingKey = KeyCode::None; // is down
    bool isEnding = false;
    float blinkStart = 0;

    void Restore();
    void Focus();
    void EndEdit();
    void Change(auto&& edit);
    void Type(std::string_view typed);
    void Press(const KeyPress& press);
    TypedTextView* GetView() const;
    void FollowPointer(const PointerEventData& data, bool selects);
    void PrepareText();
    void ShowText();
    void ShowMarks();
};

ENGINE_ENUM(InputField::LineType, SingleLine, MultiLineSubmit, MultiLineNewline)

} // namespace Engine::UI
