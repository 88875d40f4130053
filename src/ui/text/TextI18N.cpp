/*
 * Puts the translated text into the widget beside it, once the font for the language is settled.
 * The font comes from the pool through a callback, and the text is normally set there, so that
 * both change together. One pooled font is held at a time; it goes back when another replaces it
 * or the object is destroyed.
 */
#include "ui/text/TextI18N.h"

#include "assets/AssetManager.h"
#include "assets/pools/FontPool.h"
#include "core/log/LogSystem.h"
#include "ui/binding/ValueBinds.h"

namespace Kestrom {

ENGINE_DESCRIBE(Translatable) {
    type.Field("context", &Translatable::context).Field("text", &Translatable::text).Field("pluralText", &Translatable::pluralText);
}
ENGINE_DESCRIBE(TextI18N) { type.Field("font", &TextI18N::font).Requires<UI::Text>().OnePerObject(); }

std::string Translatable::GetText() const {
    return pluralText.empty() ? I18N::GetParticularString(context, text)
                              : I18N::GetParticularPluralString(context, text, pluralText, Number);
}

void Translatable::Translate() {
    shownChange = I18N::GetChangeCount();
    TranslateText();
}

// A disabled object hears of no change, so it compares counters: shown at change 2 and enabled at
// 3, it translates once.
void Translatable::OnEnable() {
    listenHandle = I18N::ListenLanguageChanged(Bind<&Translatable::Translate>(*this));
    if (shownChange != I18N::GetChangeCount()) Translate();
}

void TextI18N::TranslateText() {
    if (!font || !AssetManager::GetManifest()) return ShowText(); // before a game begins there are no fonts; then comes the language
    const SystemLanguage language = I18N::GetLanguage();
    const auto* entry = font->Find(language);
    if (!entry || entry->Asset.IsEmpty()) {
        LogSystem::GetLogger("TextI18N").LogError("The text {0} can not find font for language: {1}", sceneObject->name, language);
        ShowIn(Font::BuiltIn());
        const auto* widget = GetComponent<UI::Text>();
        if (widget && widget->GetText().empty()) ShowText(); // else the former words stay
        return;
    }
    FontPool::Instance().Load(entry->Asset, [self = WeakRef<TextI18N>(this), language](Font* loaded) {
        // When the font comes, the object may be gone or the language changed again; the font then
        // goes straight back to the pool.
        if (!self || I18N::GetLanguage() != language) return loaded ? FontPool::Instance().Free(loaded) : void();
        if (loaded) {
            // ShowIn frees the font in taken, so the new one is stored after it; the other way
            // round it would be freed at once.
            self->ShowIn(loaded);
            self->taken = loaded;
        }
        self->ShowText();
    });
}

void TextI18N::ShowIn(Font* newFont) {
    // The widget gets its new font before the old one goes back to the pool.
    if (auto* widget = GetComponent<UI::Text>()) widget->SetFont(newFont);
    GiveFontBack();
}

void TextI18N::GiveFontBack() {
    if (taken) FontPool::Instance().Free(taken.Get());
    taken = nullptr;
}

void TextI18N::ShowText() {
    if (auto* bind = GetComponent<UIVariableBindText>())
        bind->SetFormat(GetText());
    else if (auto* widget = GetComponent<UI::Text>())
        widget->SetText(GetText());
}

} // namespace Kestrom
