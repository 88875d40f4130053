#pragma once

#include "engine/ui/text/TextGenerator.h"

#include <functional>
#include <map>

namespace Engine::Gui {

// A text of thousands of lines, of which only those in view are laid out.
class LongText {
public:
    // False if it must be laid out as a whole, because it is short, its tags reach over lines, or it does not begin at the top.
    bool Take(std::string_view newText, const TextSettings& settings);
    const Vector2& GetSize() const { return size; } // pixels: the width without wrapping, the height with it
    // Lays out the lines between two heights, in pixels below the top. Calls `draw` with each and the height at which it begins.
    void EachLine(float from, float to, const TextSettings& settings, const std::function<void(const TextGenerator&, float)>& draw);

private:
    struct Line {
        size_t end; // in the text, behind its feed
        float width = -1, height = 0;
    };
    std::string text;
    TextSettings look;
    float room = 0;
    bool hasTagsOverLines = false;
    std::vector<Line> lines;
    Vector2 size;
    std::map<size_t, TextGenerator> seen; // by line

    std::string_view TextOf(size_t line) const;
    void FindLines(size_t unchanged);
    void Measure(const TextSettings& settings, float newRoom);
};

} // namespace Engine::Gui
