/*
 * Times the layout of 1,000 short texts against a bare loop that places one quad a character, and
 * then the cost of a font texture that fills up and begins anew. Characters makes runs of Chinese
 * characters, by which a benchmark chooses how many different glyphs it needs.
 */
#include "Benchmark.h"
#include "engine/object/text/Text16.h"
#include "engine/ui/Screens.h"
#include "engine/ui/text/TextGenerator.h"

#include <algorithm>
#include <chrono>

using namespace Engine;

namespace {

std::string Characters(int first, int count) {
    std::u16string units;
    // U+4E00 begins Unicode's main block of Chinese characters, which take one UTF-16 unit each.
    for (int i = 0; i < count; ++i) units += static_cast<char16_t>(0x4E00 + first + i);
    return Text16::FromUnits(units);
}

double MillisecondsOf(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

struct Texts {
    std::vector<std::string> strings;
    std::vector<TextGenerator> generators;

    // Makes the generators but no strings: the caller has to add one for each generator before
    // LayOut, which reads both by the same index.
    explicit Texts(size_t count) : generators(count) {}
    void LayOut(Font& font) {
        const TextSettings settings{.font = &font, .fontSize = 20, .extents = {200, 60}};
        for (size_t i = 0; i < generators.size(); ++i) generators[i].Populate(strings[i], settings);
    }
};

// One character after the other, without lines, tags or marks.
void LayOutPlainly(Font& font, const std::string& text, std::vector<UIVertex>& vertices) {
    vertices.clear();
    float pen = 0;
    for (const char16_t unit : Text16::Units(text)) {
        CharacterInfo info;
        // A character without info leaves no quad and does not move the pen.
        if (!font.GetCharacterInfo(unit, info, 20)) continue;
        const float left = pen + info.ink.x, right = left + info.ink.width;
        for (const auto& [x, y, u, v] : {std::array{left, info.ink.GetYMax(), info.uv.x, info.uv.GetYMax()},
                                         {right, info.ink.GetYMax(), info.uv.GetXMax(), info.uv.GetYMax()},
                                         {right, info.ink.y, info.uv.GetXMax(), info.uv.y},
                                         {left, info.ink.y, info.uv.x, info.uv.y}}) {
            UIVertex& vertex = vertices.emplace_back();
            vertex.position = {x, y, 0}, vertex.uv0 = {u, v, 0, 0};
        }
        pen += info.advance;
    }
}

} // namespace

BENCHMARK("ui/texts", "ns") {
    constexpr size_t count = 1000, length = 15;
    const Ref<Font> font = OpenFont();
    Texts texts(count);
    std::vector<std::vector<UIVertex>> plain(count);
    // The number stays between 10 and 99, so each text has 3 + 2 + 1 + 9 = 15 characters, as
    // length says.
    for (size_t i = 0; i < count; ++i)
        texts.strings.push_back("Lv." + std::to_string(10 + i % 90) + " " + Characters(static_cast<int>(i % 300), 9));
    benchmark.Compare(
        [&] {
            std::ranges::rotate(texts.strings, texts.strings.begin() + 1); // as the same text again costs nothing
            texts.LayOut(*font);
        },
        [&] {
            for (size_t i = 0; i < count; ++i) LayOutPlainly(*font, texts.strings[i], plain[i]);
        },
        count * length);
}

// A full texture begun anew under 200 texts, against drawing their glyphs again.
BENCHMARK("ui/atlas flush", "ms") {
    const Ref<Font> font = OpenFont(), other = OpenFont();
    Texts texts(200);
    // 200 * 8 = 1,600 characters, none of them twice. The requests below begin at 2000, beyond
    // them.
    for (int i = 0; i < 200; ++i) texts.strings.push_back(Characters(8 * i, 8));
    texts.LayOut(*font);
    double ours = 0;
    // Each round asks for one new character until the version leaves 0. The time is overwritten in
    // each, so that just the last request counts, the one that changed the version.
    for (int next = 2000; font->GetVersion() == 0; ++next)
        ours = MillisecondsOf([&] { font->RequestCharactersInTexture(Characters(next, 1), 40); });
    ours += MillisecondsOf([&] { texts.LayOut(*font); });
    // The other font has not been used so far, so this layout needs all 1,600 glyphs drawn.
    benchmark.Report(ours, MillisecondsOf([&] { texts.LayOut(*other); }));
}
