/*
 * Holds the list of known setting names and explains why a name isn't among them. An empty answer
 * means that the name is known, so callers can test the text itself.
 */
#include "core/host/SettingNames.h"

#include "engine/object/text/Suggestion.h"

#include <algorithm>

namespace Client {

// A new setting has to be entered here too, or `WhyUnknown` reports it as missing. The order is
// alphabetical for readers only, as the lookup goes through the whole list.
static constexpr std::string_view names[] = {"archivePassword",
                                             "audio",
                                             "company",
                                             "contentUrl",
                                             "crashServiceId",
                                             "dataPath",
                                             "developer",
                                             "developerQueryUrl",
                                             "display",
                                             "fileKey",
                                             "fixKey",
                                             "fixQueryUrl",
                                             "gravity",
                                             "installer",
                                             "language",
                                             "platform",
                                             "product",
                                             "projCode",
                                             "queriesHitTriggers",
                                             "screen",
                                             "scriptKey",
                                             "sdk",
                                             "version"};

std::string SettingNames::WhyUnknown(std::string_view name) {
    // The match is exact, including case: "audio" gives "", while "Audio" gives the message, with
    // whatever `Suggest` returns for it straight after the closing quote.
    if (std::ranges::count(names, name)) return "";
    return "there is no setting \"" + std::string(name) + "\"" + Engine::Suggest(name, names);
}

} // namespace Client
