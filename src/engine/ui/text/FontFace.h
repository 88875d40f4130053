#pragma once

#include "engine/ui/text/FontStyle.h"

#include <span>
#include <string_view>
#include <vector>

struct FT_FaceRec_;
struct hb_font_t;

namespace Engine {

// One of several outlines that are drawn together, moved by 64ths of a pixel.
struct GlyphPart {
    uint32_t index = 0; // in the font file
    int x = 0, y = 0;
    bool operator==(const GlyphPart&) const = default;
};

// A drawn glyph: a byte a pixel, rows from the bottom. Its corner counts from the pen on the base line.
struct GlyphPicture {
    int left = 0, bottom = 0, width = 0, height = 0;
    int advance = 0;
    std::vector<uint8_t> pixels;
};

// The outlines of a font file.
class FontFace {
public:
    // Characters that are drawn as one.
    struct Cluster {
        int start; // in the text
        int advance;
        std::vector<GlyphPart> parts;
    };

    // The bytes must stay in memory. Raises an error if they are no font.
    explicit FontFace(std::span<const std::byte> file);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    uint32_t FindGlyph(char32_t character) const; // 0: has none
    int GetAscent(int size) const;                // these two in whole pixels
    int GetDescent(int size) const;
    const GlyphPicture& Draw(std::span<const GlyphPart> parts, int size, FontStyle style); // good until the next call
    std::vector<Cluster> Shape(std::u16string_view text, int size);                        // from left to right

    static bool JoinsOthers(char32_t character); // a mark, or something invisible between two characters

private:
    FT_FaceRec_* face = nullptr;
    hb_font_t* shaped = nullptr;
    int currentSize = 0;
    GlyphPicture picture;

    bool Load(const GlyphPart& part, int size, FontStyle style);
    void AddLoaded();
};

} // namespace Engine
