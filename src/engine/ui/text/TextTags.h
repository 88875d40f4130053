#pragma once

#include "engine/ui/text/FontStyle.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Engine {

// What stands between tags, in UTF-16 units.
struct TextRun {
    int start = 0, length = 0;
    FontStyle style = FontStyle::Normal; // besides the text's own
    int size = 0;                        // 0: the text's
    std::optional<Color32> color;        // empty: the text's
};

// <b>, <i>, <size=20>, <color=#ff0000> or <color=red>, <material=1>, each up to its closing tag. What has no partner is plain text.
struct TextTags {
    enum class Names { Known, Any }; // pairs of other names are text, or do nothing

    static std::vector<TextRun> Parse(std::u16string_view text, Names names = Names::Known);
};

} // namespace Engine
