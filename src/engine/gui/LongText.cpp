/*
 * Keeps a long text as a list of lines with their measured sizes, so that a change costs only the
 * lines that it touches. `Take` compares text and look with those of the last call, finds the
 * lines anew from the first difference and measures where needed. `EachLine` relies on these
 * heights, so it may only follow a `Take` that returned true.
 */
#include "engine/gui/LongText.h"

#include "engine/object/ForGood.h"
#include "engine/object/text/Text16.h"

#include <algorithm>

namespace Engine::Gui {

static constexpr size_t leastSize = 10'000; // bytes

static bool HasTagsOverLines(std::string_view text) {
    if (text.find('<') == text.npos) return false;
    const std::u16string units = Text16::Units(text);
    // Each line is laid out on its own, so a style that began on an earlier line would be lost.
    return std::ranges::any_of(TextTags::Parse(units), [&](const TextRun& run) {
        const bool isPlain = run.style == FontStyle::Normal && !run.size && !run.color;
        return !isPlain && units.find(u'\n', static_cast<size_t>(run.start)) < static_cast<size_t>(run.start + run.length);
    });
}

bool LongText::Take(std::string_view newText, const TextSettings& settings) {
    if (newText.size() < leastSize || PartsOf(settings.alignment).y > 0) {
        if (!text.empty()) *this = {};
        return false;
    }
    TextSettings newLook = settings;
    // What doesn't change the size of a line gets the same value in each look, so that it can't
    // clear the lines. A new width for wrapping is left to `Measure`.
    newLook.extents = newLook.pivot = {}, newLook.color = {}, newLook.alignment = {}, newLook.wrap = newLook.truncate = true;
    const bool hasNewLook = look != newLook;
    if (hasNewLook) look = newLook, lines.clear();
    if (hasNewLook || text != newText) {
        const auto unchanged = static_cast<size_t>(std::ranges::mismatch(text, newText).in1 - text.begin());
        text = newText;
        hasTagsOverLines = settings.richText && HasTagsOverLines(text);
        FindLines(unchanged);
    }
    if (hasTagsOverLines) return false;
    Measure(settings, settings.wrap ? settings.extents.x : INFINITY);
    return true;
}

// Text that was added at the end leaves the lines before it as they are.
void LongText::FindLines(size_t unchanged) {
    while (!lines.empty() && lines.back().end > unchanged) lines.pop_back();
    // The last line ends one behind the text, as if it had a feed too. "ab\ncd" gives the ends 3
    // and 6, and a text with a feed at its end gets an empty last line.
    for (size_t start = lines.empty() ? 0 : lines.back().end; start <= text.size(); start = lines.back().end)
        lines.push_back({std::min(text.find('\n', start), text.size()) + 1});
}

std::string_view LongText::TextOf(size_t line) const {
    const size_t start = line ? lines[line - 1].end : 0;
    return std::string_view(text).substr(start, lines[line].end - 1 - start);
}

void LongText::Measure(const TextSettings& settings, float newRoom) {
    static auto& ruler = ForGood<TextGenerator>();
    const float scale = settings.scaleFactor, shorter = std::min(room, newRoom) * scale;
    const bool hasNewRoom = std::exchange(room, newRoom) != newRoom;
    size = {};
    for (size_t i = 0; i < lines.size(); ++i) {
        Line& line = lines[i];
        // A line that fits into both the old and the new room keeps its height. At a scale of 2,
        // going from 300 to 200 measures only lines wider than 400 pixels again.
        if (line.width < 0 || (hasNewRoom && line.width > shorter)) {
            const Vector2 measured = ruler.GetPreferredSize(TextOf(i), settings);
            line.width = measured.x, line.height = measured.y;
        }
        size = {std::max(size.x, line.width), size.y + line.height};
    }
}

void LongText::EachLine(float from, float to, const TextSettings& settings, const std::function<void(const TextGenerator&, float)>& draw) {
    size_t first = 0;
    float top = 0;
    while (first < lines.size() && top + lines[first].height <= from) top += lines[first++].height;
    size_t end = first;
    for (; end < lines.size() && top < to; top += lines[end++].height) {
        TextGenerator& layout = seen[end];
        layout.Populate(TextOf(end), settings);
        draw(layout, top);
    }
    std::erase_if(seen, [&](const auto& one) { return one.first < first || one.first >= end; });
}

} // namespace Engine::Gui
