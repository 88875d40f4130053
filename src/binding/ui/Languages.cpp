/*
 * Lets scripts look up translated text and read or switch the current language, filling the
 * translation with the script's arguments when it passes some.
 */
#include "binding/Table.h"
#include "script/Any.h"
#include "ui/text/I18N.h"

namespace Client {

using Kestrom::I18N;

static std::string GetString(std::string_view text, const std::vector<Script::Any>& arguments) {
    const std::vector<FormatArgument> list(arguments.begin(), arguments.end());
    const std::string translated = I18N::GetString(text);
    // With no arguments FormatList is skipped, so placeholders in the translation come back as
    // written.
    return list.empty() ? translated : FormatList(translated, list);
}

static void Bind(LibraryTable<I18N>& type) {
    type.Function("GetString", &GetString).Static("Language", &I18N::GetLanguage, &I18N::SetLanguage);
}
EXPOSE(LibraryTable, I18N, "Kestrom.I18N")
EXPOSE_ENUM("Engine.SystemLanguage", SystemLanguage)

} // namespace Client
