#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/text/Text.h"
#include "ui/text/I18N.h"

namespace Kestrom {

// Shows a text of the game in the player's language.
class Translatable : public ScriptBehaviour {
    ENGINE_TYPE(Translatable, ScriptBehaviour)

public:
    std::string context, text, pluralText; // the last one only if there is a plural
    int Number = 0;                        // chooses the plural form

    std::string GetText() const;
    virtual void TranslateText() = 0; // at once, and whenever the language has changed

private:
    I18N::LanguageListeners::Handle listenHandle;
    int shownChange = 0;

    void Translate();
    void OnCreate() override { Translate(); }
    void OnEnable() override;
    void OnDisable() override { listenHandle.Remove(); }
};

// Translates the text of the same object, or the format of the variables that it shows. Each language may have its own font.
class TextI18N : public Translatable {
    ENGINE_TYPE(TextI18N, Translatable)

public:
    Ref<I18NFont> font; // null: the text keeps its own

    void TranslateText() override;

private:
    Ref<Font> taken; // from the pool

    void ShowText();
    void ShowIn(Font* newFont);
    void GiveFontBack();
    void OnDestroy() override { GiveFontBack(); }
};

} // namespace Kestrom
