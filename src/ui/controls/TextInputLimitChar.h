#pragma once

#include "engine/ui/controls/InputField.h"

namespace Client {

// Caps what is typed into the field beside it. ASCII characters count less than others.
class TextInputLimitChar : public ScriptBehaviour {
    ENGINE_TYPE(TextInputLimitChar, ScriptBehaviour)

public:
    int maxCharacters = 6;

    // For the field's listeners.
    void OnValueChange(std::string) { TrimContent(); }
    void OnEditEnd() { TrimContent(); }

private:
    Ref<UI::InputField> textInput;

    void OnCreate() override;
    void TrimContent();
};

} // namespace Client
