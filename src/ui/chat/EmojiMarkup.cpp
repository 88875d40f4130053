/*
 * Turns chat markup into plain text to lay out, plus one mark for each glyph that gets a quad.
 * BuildTable fills a table that all texts share. Reader then walks the markup once and keeps its
 * text and marks in step, unit by unit. EmojiMarkup::Read passes on the marks of visible glyphs
 * alone, so that EmojiText can match them to quads by index. Where an emoji goes, the text holds
 * placeholder characters, and their marks give its index in `emojis`.
 */
#include "ui/chat/EmojiMarkup.h"

#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"
#include "engine/object/text/Text16.h"
#include "engine/ui/text/TextTags.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace EmojiTextSpace {

// The table.

using Table = std::map<std::u16string, EmojiInfo, std::less<>>;
// Having no table differs from having an empty one: with an empty one the tags still work, and
// bracketed names stay text.
static std::optional<Table> table;

void EmojiMarkup::BuildTable(std::string_view content) {
    table.emplace();
    const std::vector<std::string_view> lines = Split(content, '\n');
    for (size_t i = 1; i < lines.size(); ++i) {
        if (lines[i].empty()) continue;
        const std::vector<std::string_view> fields = Split(lines[i], '\t');
        const std::string place = "emoji table, line " + std::to_string(i + 1) + ": ";
        // Field 0 is not read, and fields behind the eighth are ignored.
        if (fields.size() < 8) throw FormatError(place + "expected 8 fields");
        const EmojiInfo info{.x = ParseFloat(fields[3]),
                             .y = ParseFloat(fields[4]),
                             .width = ParseFloat(fields[5]),
                             .height = ParseFloat(fields[6]),
                             .cells = ParseInt(fields[2]),
                             .kind = ParseInt(fields[7])};
        if (!table->emplace(Text16::Units(fields[1]), info).second) throw FormatError(place + "there is another " + std::string(fields[1]));
    }
}

// Markup.

namespace {

// The first two take up room in the layout, for emoji and for the indent. FillMesh goes by their
// marks and does not draw them as letters.
constexpr char16_t placeholder = u'大', indentation = u'井', noBreakSpace = 0xA0;

// Holds the state of one pass. Units enter the text through Append alone, which keeps `marks` as
// long as `text`.
class Reader {
public:
    std::u16string text;
    std::vector<MarkedGlyph> marks; // one for each unit of the text
    std::vector<EmojiInfo> emojis;

    void Read(std::u16string_view content, const EmojiMarkup::Settings& wanted) {
        text.clear(), marks.clear(), emojis.clear();
        mark = {}, depths = {}, number = -1, spans = 0;
        settings = &wanted;
        // Comes before the markup, so that GetEmojiIndex can subtract it. Its Blank layer also
        // makes EmojiMarkup::Read keep the marks of a text that has no other markup.
        if (wanted.indent > 0) Append(std::u16string(static_cast<size_t>(wanted.indent), indentation), {.layers = MarkedGlyph::Blank});
        ReadMarkup(content);
    }

private:
    const EmojiMarkup::Settings* settings = nullptr;
    MarkedGlyph mark; // for what comes next
    std::array<int, 3> depths = {};
    int number = -1, spans = 0;

    // A tag or a bracket that another one interrupts is plain text.
    void ReadMarkup(std::u16string_view content) {
        // What lies before `done` has been dealt with. In "a[b[smile]" the second bracket sends
        // "[b" off as text and moves `done` to 3, so the name found at the end is "smile".
        size_t done = 0;
        char16_t closing = 0;
        for (size_t i = 0; i < content.size(); ++i) {
            const char16_t unit = content[i];
            if (unit == '<' || unit == '[') {
                Append(content.substr(done, i - done), mark);
                done = i, closing = unit == '<' ? '>' : ']';
            } else if (closing && unit == closing) {
                const std::u16string_view name = content.substr(done + 1, i - done - 1);
                if (closing == ']')
                    AppendBracket(name);
                else if (!SwitchLayer(name))
                    Append(content.substr(done, i + 1 - done), mark);
                else if (name == u"button")
                    i += ReadNumber(content.substr(i + 1));
                done = i + 1, closing = 0;
            }
        }
        Append(content.substr(done), mark);
    }

    void Append(std::u16string_view units, const MarkedGlyph& as) {
        const size_t first = text.size();
        text += units;
        std::replace(text.begin() + static_cast<ptrdiff_t>(first), text.end(), u' ', noBreakSpace);
        marks.resize(text.size(), as);
    }

    bool SwitchLayer(std::u16string_view name) {
        // In the order of the bits in MarkedGlyph::Layer, as UpdateMark shifts 1 by the index:
        // "flash" is at 2 and gives 4.
        static constexpr std::u16string_view names[] = {u"button", u"line", u"flash"};
        const bool ends = name.starts_with('/');
        const auto layer = static_cast<size_t>(std::ranges::find(names, ends ? name.substr(1) : name) - names);
        if (layer == std::size(names)) return false;
        // Counted, so that the end of an inner pair does not end the outer one.
        depths[layer] += ends ? -1 : 1;
        if (layer == 0) number = -1;
        // Two spans side by side get the numbers 0 and 1, which keeps FollowLine from joining
        // them.
        if (layer == 1 && !ends) ++spans;
        UpdateMark();
        return true;
    }
    void UpdateMark() {
        mark.layers = 0;
        for (size_t i = 0; i < depths.size(); ++i)
            if (depths[i] > 0) mark.layers |= static_cast<uint8_t>(1 << i);
        mark.button = mark.layers & MarkedGlyph::Button ? number : -1;
        mark.line = mark.layers & MarkedGlyph::Line ? spans - 1 : -1;
    }
    // "<7>" right behind a button is its number. Returns the length.
    size_t ReadNumber(std::u16string_view rest) {
        // For the number 7, `end` is 2, one digit is parsed and 3 units are skipped. If there is
        // no number, 0 is returned and the caller reads on right behind the button tag.
        const size_t end = rest.starts_with('<') ? rest.find('>') : rest.npos;
        const auto read = end == rest.npos ? std::nullopt : TryParseInt(Text16::FromUnits(rest.substr(1, end - 1)));
        if (!read) return 0;
        number = *read;
        UpdateMark();
        return end + 1;
    }

    void AppendBracket(std::u16string_view name) {
        // The full name is looked up first, so a leading "!" is an escape only if the table has no
        // such name.
        const auto found = table->find(name);
        if (found != table->end()) return AppendEmoji(found->second);
        Append(u"[", mark);
        Append(name.starts_with('!') ? name.substr(1) : name, mark);
        Append(u"]", mark);
    }
    void AppendEmoji(const EmojiInfo& info) {
        // Without tags in the text, a size tag would show up as letters.
        const std::optional<int> size = settings->hasTags ? SizeOf(info) : std::nullopt;
        if (size) Append(Text16::Units("<size=" + std::to_string(*size) + ">"), mark);
        MarkedGlyph own = mark;
        // An emoji still belongs to its button and flash layers, but is not underlined. All its
        // glyphs share one index, and an emoji used twice has two entries.
        own.layers &= static_cast<uint8_t>(~MarkedGlyph::Line);
        own.line = -1, own.emoji = static_cast<int>(emojis.size());
        emojis.push_back(info);
        Append(std::u16string(static_cast<size_t>(info.GetGlyphCount()), placeholder), own);
        if (size) Append(u"</size>", mark);
    }
    std::optional<int> SizeOf(const EmojiInfo& info) const {
        // Of Normal, Big and Long, the first kind that is set and has a scale other than 1
        // decides. A scale of 1.5 at font size 21 gives 31.5, cut to 31.
        if (info.kind & EmojiInfo::IgnoreScale) return {};
        for (const auto& [kind, scale] : {std::pair{EmojiInfo::Normal, settings->normalScale},
                                          {EmojiInfo::Big, settings->bigScale},
                                          {EmojiInfo::Long, settings->longScale}})
            if (info.kind & kind && scale != 1)
                return std::max(1, static_cast<int>(std::floor(scale * static_cast<float>(settings->fontSize))));
        return {};
    }
};

} // namespace

void EmojiMarkup::Read(std::string_view content, const Settings& settings) {
    // Shared by all objects of the class, so two calls must not overlap.
    static Reader reader; // which keeps its memory
    text = content;
    glyphs.clear(), emojis.clear();
    if (!table || content.empty()) return;
    reader.Read(Text16::Units(content), settings);
    text = Text16::FromUnits(reader.text);
    emojis = reader.emojis;
    // FillMesh then draws the quads as they come. The text has changed even so: its spaces and
    // escaped brackets are converted.
    if (std::ranges::all_of(reader.marks, [](const MarkedGlyph& mark) { return !mark.layers && mark.emoji < 0; })) return;

    const auto length = static_cast<int>(reader.text.size());
    for (const TextRun& run :
         settings.hasTags ? TextTags::Parse(reader.text, TextTags::Names::Any) : std::vector<TextRun>{{.length = length}})
        for (int i = run.start; i < run.start + run.length; ++i) {
            const auto at = static_cast<size_t>(i);
            // These get no quad, so a mark for one would shift all later marks against their
            // quads.
            if (reader.text[at] == '\n' || reader.text[at] == '\t') continue;
            glyphs.push_back(reader.marks[at]);
            glyphs.back().position = i;
        }
}

// The line feed gets no mark, so the indices of glyphs stay valid and just positions move: a glyph
// at unit 5 goes to 6. The index must be within `glyphs`.
void EmojiMarkup::AddLineFeed(size_t glyph) {
    std::u16string units = Text16::Units(text);
    units.insert(static_cast<size_t>(glyphs[glyph].position), 1, u'\n');
    text = Text16::FromUnits(units);
    for (size_t i = glyph; i < glyphs.size(); ++i) ++glyphs[i].position;
}

} // namespace EmojiTextSpace
