#pragma once

#include "engine/object/Object.h"

#include <vector>

namespace EmojiTextSpace {

using namespace Engine;

// A picture in the emoji atlas, whose sides are 1 long.
struct EmojiInfo {
    enum Kind { Normal = 1, Big = 2, Long = 4, IgnoreScale = 8 };

    float x = 0, y = 0, width = 0, height = 0; // of its cell, from the lower left corner
    int cells = 0;                             // of a long one, which takes as many glyphs
    int kind = 0;                              // bits

    int GetGlyphCount() const { return kind & Long && cells > 1 ? cells : 1; }
};

// What the markup says of one glyph.
struct MarkedGlyph {
    enum Layer : uint8_t { Button = 1, Line = 2, Flash = 4, Blank = 8 };

    int position = 0;           // in the text, in UTF-16 units
    int button = -1, line = -1; // numbers; a button may lack one
    int emoji = -1;             // the one that it belongs to
    uint8_t layers = 0;
};

// What players read, from the markup in which scripts write it:
//     [smile]                     an emoji of the table; [!smile] is the text "[smile]"
//     <button><7>sword</button>   can be touched
//     <line>..</line>             underlined
//     <flash>..</flash>           flashes
// All other tags are those of texts. Without a table everything stays as it is.
class EmojiMarkup {
public:
    struct Settings {
        int fontSize;
        float normalScale, bigScale, longScale; // of emoji, against the font size
        int indent;                             // empty glyphs before the first line
        bool hasTags;                           // the text knows tags
    };

    std::string text;                // to lay out
    std::vector<MarkedGlyph> glyphs; // those of `GlyphQuads::VisibleOnly`; empty if nothing is marked
    std::vector<EmojiInfo> emojis;

    // Replaces the table: a header, then lines of number, name, cells, x, y, width, height and kind with tabs between them. Raises at the
    // first bad line, and keeps those before it.
    static void BuildTable(std::string_view content);

    void Read(std::string_view content, const Settings& settings);
    void AddLineFeed(size_t glyph); // before it
};

} // namespace EmojiTextSpace
