#include "engine/object/text/Suggestion.h"

#include "engine/object/text/Text.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace Engine {

// How many letters must be added, left out or replaced to get from one text to the other.
static size_t CountEdits(std::string_view from, std::string_view to) {
    std::vector<size_t> row(to.size() + 1); // edits from what was read of `from` to each beginning of `to`
    std::iota(row.begin(), row.end(), size_t{0});
    for (const char letter : from) {
        size_t diagonal = row[0]++;
        for (size_t i = 0; i < to.size(); ++i) {
            const size_t replaced = diagonal + (letter != to[i]);
            diagonal = row[i + 1];
            row[i + 1] = std::min({replaced, diagonal + 1, row[i] + 1});
        }
    }
    return row.back();
}

std::string Suggest(std::string_view unknown, std::span<const std::string_view> known) {
    const std::string wanted = ToLower(unknown);
    size_t least = unknown.size() / 3 + 1; // this many edits make another word
    std::string_view nearest;
    for (const std::string_view name : known)
        if (const size_t edits = CountEdits(wanted, ToLower(name)); edits < least) least = edits, nearest = name;
    return nearest.empty() ? "" : ". Did you mean \"" + std::string(nearest) + "\"?";
}

} // namespace Engine
