/*
 * Cuts the text of an input field to a weighted length, in which ASCII characters count 0.65 and
 * others 1.
 */
#include "ui/controls/TextInputLimitChar.h"

#include "engine/object/text/Text16.h"

namespace Client {

ENGINE_DESCRIBE(TextInputLimitChar) {
    type.Field("maxCharacters", &TextInputLimitChar::maxCharacters)
        .Method("OnValueChange", &TextInputLimitChar::OnValueChange)
        .Method("OnEditEnd", &TextInputLimitChar::OnEditEnd);
}

void TextInputLimitChar::OnCreate() {
    textInput = GetComponent<UI::InputField>();
    if (!textInput) return;
    // Only a rough cap. ASCII text reaches the weighted limit first, at about 1.5 times
    // maxCharacters.
    textInput->SetCharacterLimit(2 * maxCharacters);
    textInput->onEndEdit.AddFirstListener(Bind<&TextInputLimitChar::OnValueChange>(*this)); // so that the others hear what is kept
}

void TextInputLimitChar::TrimContent() {
    if (!textInput) return;
    const std::string text = textInput->GetText();
    float weight = 0;
    int kept = 0;
    for (const char16_t unit : Text16::Units(text)) {
        weight += unit < 0x80 ? 0.65f : 1;
        // With a limit of 6, nine ASCII letters weigh 5.85 and stay, and a tenth makes 6.5 and is
        // cut.
        if (weight > static_cast<float>(maxCharacters)) return textInput->SetText(Text16::Substring(text, 0, kept));
        ++kept;
    }
}

} // namespace Client
