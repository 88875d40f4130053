#pragma once

#include "assets/AssetID.h"
#include "engine/object/Listeners.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/scene/ScriptableObject.h"

#include <functional>

namespace Kestrom {

// Names an asset for each language.
class LanguageTable : public ScriptableObject {
    ENGINE_TYPE(LanguageTable, ScriptableObject)

public:
    struct Entry {
        SystemLanguage Language = SystemLanguage::Unknown;
        AssetID Asset;
        static void Describe(TypeBuilder<Entry>& type);
    };
    std::vector<Entry> entries;

    const Entry* Find(SystemLanguage language) const; // null if it is missing
};

// The text assets with the translations (`.po` files).
class I18NCatalog : public LanguageTable {
    ENGINE_TYPE(I18NCatalog, LanguageTable)
};

class I18NFont : public LanguageTable {
    ENGINE_TYPE(I18NFont, LanguageTable)
};

// Returns texts in the player's language. One without a translation stays as it is. With arguments it is a format: "{0} of {1}".
struct I18N {
    template <class... A> static std::string GetString(std::string_view text, const A&... arguments) {
        return GetParticularString("", text, arguments...);
    }
    template <class... A>
    static std::string GetPluralString(std::string_view text, std::string_view pluralText, int64_t n, const A&... arguments) {
        return GetParticularPluralString("", text, pluralText, n, arguments...);
    }
    // The context tells texts apart that are equal in the game's own language.
    template <class... A> static std::string GetParticularString(std::string_view context, std::string_view text, const A&... arguments) {
        return Fill(Translate(context, text), arguments...);
    }
    template <class... A>
    static std::string GetParticularPluralString(std::string_view context, std::string_view text, std::string_view pluralText, int64_t n,
                                                 const A&... arguments) {
        return Fill(Translate(context, text, pluralText, n), arguments...);
    }

    static SystemLanguage GetLanguage(); // the device's until somebody has chosen
    static void SetLanguage(SystemLanguage value);

    static inline Ref<I18NCatalog> Catalog;

    // Called when texts must be translated again.
    using LanguageListeners = Listeners<std::function<void()>>;
    static LanguageListeners::Handle ListenLanguageChanged(std::function<void()> task);
    static int GetChangeCount(); // how often they were

    static void Begin();  // with the table in the resources, if there is one
    static void Forget(); // all but the language

private:
    static std::string Translate(std::string_view context, std::string_view text);
    static std::string Translate(std::string_view context, std::string_view text, std::string_view pluralText, int64_t n);
    template <class... A> static std::string Fill(std::string text, const A&... arguments) {
        if constexpr (sizeof...(A) == 0)
            return text;
        else
            return Format(text, arguments...);
    }
};

} // namespace Kestrom
