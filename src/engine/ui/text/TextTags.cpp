/*
 * Splits a text with tags into runs of one look each. `FindTags` lists what looks like a tag,
 * `PairTags` marks those with a partner, and `Parse` walks over the marked ones with a stack of
 * looks. Tags without a partner stay in the runs as text.
 */
#include "engine/ui/text/TextTags.h"

#include "engine/object/text/ColorText.h"
#include "engine/object/text/Numbers.h"

#include <algorithm>

namespace Engine {

namespace {

struct Tag {
    size_t start, end; // with its brackets
    std::u16string_view name, value;
    bool isClosing;
    bool isPaired = false;
};

constexpr std::u16string_view knownNames[] = {u"b", u"i", u"size", u"color", u"material"};

std::vector<Tag> FindTags(std::u16string_view text, TextTags::Names names) {
    std::vector<Tag> tags;
    for (size_t start = text.find(u'<'); start != text.npos; start = text.find(u'<', start + 1)) {
        const size_t end = text.find_first_of(u"<>", start + 1);
        if (end == text.npos) break;
        // In "a < b <i>" the first bracket meets another one before its end, so the search goes on
        // from that.
        if (text[end] == u'<') continue;
        std::u16string_view name = text.substr(start + 1, end - start - 1), value;
        const bool isClosing = name.starts_with(u'/');
        if (isClosing) name.remove_prefix(1);
        if (const size_t equals = name.find(u'='); equals != name.npos) value = name.substr(equals + 1), name = name.substr(0, equals);
        // Closing tags pass with any name, as they may be shortened. They count only if `PairTags`
        // finds them a partner.
        if (name.empty() || (!isClosing && names == TextTags::Names::Known && !std::ranges::count(knownNames, name))) continue;
        tags.push_back({start, end + 1, name, value, isClosing});
    }
    return tags;
}

// A closing tag may shorten the name of its partner, and the other way round. Open tags between the two stay without one.
void PairTags(std::vector<Tag>& tags) {
    // The pointers lead into `tags`, which must not grow meanwhile.
    std::vector<Tag*> open;
    for (Tag& tag : tags) {
        if (!tag.isClosing) {
            open.push_back(&tag);
            continue;
        }
        // Searches from the innermost open tag outwards. An empty name would fit each one, but
        // `FindTags` lets none through.
        const auto partner = std::find_if(open.rbegin(), open.rend(), [&](const Tag* other) {
            return other->name.starts_with(tag.name) || tag.name.starts_with(other->name);
        });
        if (partner == open.rend()) continue;
        tag.isPaired = (*partner)->isPaired = true;
        // Takes out the partner and all that were opened after it, so pairs nest. In
        // "<b><i>x</b></i>" the first closing tag drops both, and the tags of i remain text.
        open.erase(partner.base() - 1, open.end());
    }
}

// A value that cannot be read changes nothing.
void Apply(const Tag& tag, TextRun& run) {
    // A negative size ends as 0, which is the text's own.
    const std::string value(tag.value.begin(), tag.value.end()); // only ASCII means something
    if (tag.name == u"b")
        run.style = run.style | FontStyle::Bold;
    else if (tag.name == u"i")
        run.style = run.style | FontStyle::Italic;
    else if (tag.name == u"size")
        run.size = std::max(TryParseInt(value).value_or(run.size), 0);
    else if (tag.name == u"color")
        if (const auto color = TryParseColor(value)) run.color = color;
}

} // namespace

std::vector<TextRun> TextTags::Parse(std::u16string_view text, Names names) {
    std::vector<Tag> tags = FindTags(text, names);
    PairTags(tags);
    // The first look is the plain one and stays: a closing tag takes away only what its partner
    // has added.
    std::vector<TextRun> runs, outer = {{}};
    size_t start = 0;
    const auto endRun = [&](size_t end) {
        // Neighbouring tags leave no empty run between them, and an empty text has no runs.
        if (end == start) return;
        TextRun& run = runs.emplace_back(outer.back());
        run.start = static_cast<int>(start), run.length = static_cast<int>(end - start);
    };
    for (const Tag& tag : tags) {
        if (!tag.isPaired) continue;
        endRun(tag.start);
        // Tags belong to no run: "a<b>c</b>" gives one at 0 and a bold one at 4, each of length 1.
        start = tag.end;
        // An opening tag copies the look around it before it changes it, so nested tags add up.
        if (tag.isClosing)
            outer.pop_back();
        else
            Apply(tag, outer.emplace_back(TextRun(outer.back())));
    }
    endRun(text.size());
    return runs;
}

} // namespace Engine
