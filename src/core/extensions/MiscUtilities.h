#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/Random.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace Client {

// Lists may be of any kind with `begin`, `size` and `[]`; indices include both ends.
struct MiscUtilities {
    static void Swap(auto& list, int source, int target) { std::swap(list[source], list[target]); }
    static void Shuffle(auto& list) { PartialShuffle(list, 0, static_cast<int>(list.size()) - 1); }
    static void PartialShuffle(auto& list, int startIndex, int endIndex) {
        for (int last = endIndex; last > startIndex; --last) Swap(list, Random::Range(startIndex, last + 1), last);
    }
    static void PartialSort(auto& list, int startIndex, int endIndex) {
        if (startIndex < endIndex) std::sort(list.begin() + startIndex, list.begin() + endIndex + 1);
    }
    static int FindIndex(const auto& list, const auto& element) { // -1 if there is none
        const auto found = std::find(list.begin(), list.end(), element);
        return found == list.end() ? -1 : static_cast<int>(found - list.begin());
    }

    // Returns the text from the first `begin` behind the header to the matching `end`, including both. If there is no such text, it is
    // empty, and an error is logged.
    static std::string_view GetContentInBracket(std::string_view content, std::string_view header, char begin, char end);
};

} // namespace Client
