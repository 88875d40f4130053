#pragma once

#include "engine/data/PluralRule.h"

#include <unordered_map>

namespace Engine {

// The texts of one language, from a file that `msgfmt` makes (gettext's MO format). A message without a translation is returned as it is.
// Messages may have a context, which tells equal words apart; an empty text stands for no context.
class MessageCatalog {
public:
    explicit MessageCatalog(std::string bytes); // raises for a damaged file
    MessageCatalog(const MessageCatalog&) = delete;

    std::string Text(std::string_view context, std::string_view message) const;
    std::string Plural(std::string_view context, std::string_view message, std::string_view plural, int64_t number) const;

private:
    const std::string bytes;
    std::unordered_map<std::string_view, std::string_view> texts; // plural forms stand behind each other, each but the last with a 0
    PluralRule rule;

    std::string_view Find(std::string_view context, std::string_view message) const; // empty if there is none
};

} // namespace Engine
