#include "engine/ui/text/TextTags.h"

#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"

#include <algorithm>

namespace Engine {

namespace {

struct Tag {
    size_t start, end; // with its brackets
    std::u16string_view name, value;
    bool isClosing;
    bool isPaired = false;
};

struct NamedColor {
    std::string_view name;
    uint32_t rgb;
};
constexpr NamedColor colors[] = {
    {"aqua", 0x00FFFF},    {"black", 0x000000}, {"blue", 0x0000FF},  {"brown", 0xA52A2A},     {"cyan", 0x00FFFF},   {"darkblue", 0x00008B},
    {"fuchsia", 0xFF00FF}, {"green", 0x008000}, {"grey", 0x808080},  {"lightblue", 0xADD8E6}, {"lime", 0x00FF00},   {"magenta", 0xFF00FF},
    {"maroon", 0x800000},  {"navy", 0x000080},  {"olive", 0x808000}, {"orange", 0xFFA500},    {"purple", 0x800080}, {"red", 0xFF0000},
    {"silver", 0xC0C0C0},  {"teal", 0x008080},  {"white", 0xFFFFFF}, {"yellow", 0xFFFF00},
};

constexpr std::u16string_view knownNames[] = {u"b", u"i", u"size", u"color", u"material"};

std::vector<Tag> FindTags(std::u16string_view text, TextTags::Names names) {
    std::vector<Tag> tags;
    for (size_t start = text.find(u'<'); start != text.npos; start = text.find(u'<', start + 1)) {
        const size_t end = text.find_first_of(u"<>", start + 1);
        if (end == text.npos) break;
        if (text[end] == u'<') continue;
        std::u16string_view name = text.substr(start + 1, end - start - 1), value;
        const bool isClosing = name.starts_with(u'/');
        if (isClosing) name.remove_prefix(1);
        if (const size_t equals = name.find(u'='); equals != name.npos) value = name.substr(equals + 1), name = name.substr(0, equals);
        if (name.empty() || (!isClosing && names == TextTags::Names::Known && !std::ranges::count(knownNames, name))) continue;
        tags.push_back({start, end + 1, name, value, isClosing});
    }
    return tags;
}

// A closing tag may shorten the name of its partner, and the other way round. Open tags between the two stay without one.
void PairTags(std::vector<Tag>& tags) {
    std::vector<Tag*> open;
    for (Tag& tag : tags) {
        if (!tag.isClosing) {
            open.push_back(&tag);
            continue;
        }
        const auto partner = std::find_if(open.rbegin(), open.rend(), [&](const Tag* other) {
            return other->name.starts_with(tag.name) || tag.name.starts_with(other->name);
        });
        if (partner == open.rend()) continue;
        tag.isPaired = (*partner)->isPaired = true;
        open.erase(partner.base() - 1, open.end());
    }
}

std::optional<Color32> ReadColor(std::string_view value) {
    const auto named = std::ranges::find(colors, value, &NamedColor::name);
    if (named != std::end(colors))
        return Color32{static_cast<uint8_t>(named->rgb >> 16), static_cast<uint8_t>(named->rgb >> 8), static_cast<uint8_t>(named->rgb)};
    if (!value.starts_with('#')) return {};
    std::string digits(value.substr(1));
    if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
    if (digits.size() == 6) digits += "ff";
    const std::string bytes = FromHex(digits);
    if (bytes.size() != 4) return {};
    const auto part = [&](size_t i) { return static_cast<uint8_t>(bytes[i]); };
    return Color32{part(0), part(1), part(2), part(3)};
}

// A value that cannot be read changes nothing.
void Apply(const Tag& tag, TextRun& run) {
    const std::string value(tag.value.begin(), tag.value.end()); // only ASCII means something
    if (tag.name == u"b")
        run.style = run.style | FontStyle::Bold;
    else if (tag.name == u"i")
        run.style = run.style | FontStyle::Italic;
    else if (tag.name == u"size")
        run.size = std::max(TryParseInt(value).value_or(run.size), 0);
    else if (tag.name == u"color")
        if (const auto color = ReadColor(value)) run.color = color;
}

} // namespace

std::vector<TextRun> TextTags::Parse(std::u16string_view text, Names names) {
    std::vector<Tag> tags = FindTags(text, names);
    PairTags(tags);
    std::vector<TextRun> runs, outer = {{}};
    size_t start = 0;
    const auto endRun = [&](size_t end) {
        if (end == start) return;
        TextRun& run = runs.emplace_back(outer.back());
        run.start = static_cast<int>(start), run.length = static_cast<int>(end - start);
    };
    for (const Tag& tag : tags) {
        if (!tag.isPaired) continue;
        endRun(tag.start);
        start = tag.end;
        if (tag.isClosing)
            outer.pop_back();
        else
            Apply(tag, outer.emplace_back(TextRun(outer.back())));
    }
    endRun(text.size());
    return runs;
}

} // namespace Engine
