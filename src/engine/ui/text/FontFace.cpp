/*
 * Reads one font file with two libraries: HarfBuzz finds which outlines a text needs and where
 * they go, FreeType turns outlines into pixels. `Shape` yields clusters whose parts are placed in
 * 64ths of a pixel, the unit in which `Draw` takes them. `Draw` loads part after part and merges
 * each into the single member `picture`, so a caller has to copy the result before it draws again.
 * The FreeType library and the shaping buffer are shared by all faces, without a lock, so calls
 * must not overlap even on different faces.
 */
#include "engine/ui/text/FontFace.h"

#include "engine/ui/UiNumbers.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ot.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Engine {

static FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

FontFace::FontFace(std::span<const std::byte> file) {
    const auto size = static_cast<unsigned>(file.size());
    // FreeType returns 0 for success. Face 0 is the first of a collection. A file with nothing but
    // bitmaps opens, yet is refused.
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(file.data()), size, 0, &face) || !FT_IS_SCALABLE(face)) {
        // The destructor does not run when a constructor throws, so an opened face is closed here.
        if (face) FT_Done_Face(face);
        throw std::runtime_error("not a font with outlines");
    }
    // The blob only points at the caller's bytes, as FreeType does.
    hb_blob_t* blob = hb_blob_create(reinterpret_cast<const char*>(file.data()), size, HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* tables = hb_face_create(blob, 0);
    shaped = hb_font_create(tables);
    hb_ot_font_set_funcs(shaped);
    // The font keeps the face and the face keeps the blob. Both live on until the destructor
    // releases `shaped`.
    hb_face_destroy(tables);
    hb_blob_destroy(blob);
}

FontFace::~FontFace() {
    hb_font_destroy(shaped);
    FT_Done_Face(face);
}

uint32_t FontFace::FindGlyph(char32_t character) const { return FT_Get_Char_Index(face, character); }

// Rounds up, so that a row has space for the whole height: 1900 units of 2048 at size 16 are
// 14.84, which gives 15.
static int ToPixels(int fontUnits, int size, const FT_FaceRec_& face) {
    return static_cast<int>(std::ceil(static_cast<double>(fontUnits) * size / face.units_per_EM));
}
int FontFace::GetAscent(int size) const { return ToPixels(face->ascender, size, *face); }
// Font files count the descender as negative, below the base line; the result is positive.
int FontFace::GetDescent(int size) const { return ToPixels(-face->descender, size, *face); }

// Drawing.

// Light hinting moves outlines up and down only, to whole rows, and makes advances whole pixels.
bool FontFace::Load(const GlyphPart& part, int size, FontStyle style) {
    // A width of 0 means the same as the height.
    if (std::exchange(currentSize, size) != size) FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(size));
    if (FT_Load_Glyph(face, part.index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return false; // damaged, or only a picture
    FT_Outline& outline = face->glyph->outline;
    // The strength is in 64ths, and at least half a pixel, so that small sizes still look bolder.
    if (IsBold(style)) FT_Outline_Embolden(&outline, std::lround(64 * std::max(0.5f, static_cast<float>(size) * UiNumbers::boldGrowth)));
    if (IsItalic(style)) {
        // In 16.16 fixed point, where 0x10000 is 1: x grows with y, and points on the base line
        // stay.
        const FT_Matrix sheared = {0x10000, std::lround(UiNumbers::italicSlope * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&outline, &sheared);
    }
    // Has to precede rendering, as a shift by part of a pixel changes the coverage of the edges.
    FT_Outline_Translate(&outline, part.x, part.y);
    return !FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL);
}

// Enlarges the picture so that it holds the loaded glyph, too.
void FontFace::AddLoaded() {
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    const int columns = static_cast<int>(bitmap.width), rows = static_cast<int>(bitmap.rows);
    if (!columns || !rows) return;
    const int left = face->glyph->bitmap_left, top = face->glyph->bitmap_top;
    // Moving empties the pixels but leaves `advance` in place. Empty pixels mark the first glyph
    // with ink, whose box is taken as it is.
    const GlyphPicture old = std::move(picture);
    const bool isFirst = old.pixels.empty();
    picture.left = isFirst ? left : std::min(old.left, left);
    picture.bottom = isFirst ? top - rows : std::min(old.bottom, top - rows);
    // For example, an old box from 1 to 9 and a new one from 6 to 11 give left 1 and width 10.
    picture.width = (isFirst ? left + columns : std::max(old.left + old.width, left + columns)) - picture.left;
    picture.height = (isFirst ? top : std::max(old.bottom + old.height, top)) - picture.bottom;
    picture.pixels.assign(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height), 0);
    const auto pixelAt = [&](int x, int y) -> uint8_t& {
        return picture.pixels[static_cast<size_t>((y - picture.bottom) * picture.width + x - picture.left)];
    };
    for (int y = 0; y < old.height; ++y)
        std::copy_n(&old.pixels[static_cast<size_t>(y * old.width)], old.width, &pixelAt(old.left, old.bottom + y));
    for (int row = 0; row < rows; ++row)
        for (int x = 0; x < columns; ++x) {
            // FreeType's rows run downwards from `top`, these upwards. Where glyphs overlap the
            // stronger coverage wins, as a sum could exceed a byte.
            uint8_t& pixel = pixelAt(left + x, top - 1 - row);
            pixel = std::max(pixel, bitmap.buffer[row * bitmap.pitch + x]);
        }
}

const GlyphPicture& FontFace::Draw(std::span<const GlyphPart> parts, int size, FontStyle style) {
    picture = {};
    for (const GlyphPart& part : parts) {
        if (!Load(part, size, style)) continue;
        AddLoaded();
        // Rounds 64ths to the nearest pixel: 600 becomes 9. Emboldening an outline leaves its
        // advance alone, hence the extra pixel. With several parts the last one loaded decides;
        // `Shape` has the advance of a whole cluster.
        picture.advance = static_cast<int>((face->glyph->advance.x + 32) >> 6) + IsBold(style);
    }
    return picture;
}

// Shaping.

bool FontFace::JoinsOthers(char32_t character) {
    // A combining acute accent is a non-spacing mark, a zero-width joiner a format character.
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
    case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
    case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK: return true;
    default: return false;
    }
}

std::vector<FontFace::Cluster> FontFace::Shape(std::u16string_view text, int size) {
    static hb_buffer_t* buffer = hb_buffer_create();
    // Value 0 from 0 to the end switches kerning and optional ligatures off for the whole text, so
    // "fi" stays two clusters.
    static constexpr hb_feature_t features[] = {
        {HB_TAG('k', 'e', 'r', 'n'), 0, 0, ~0u}, {HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u}, {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u}};
    const auto length = static_cast<int>(text.size());
    // With 64 units a pixel, all positions come out in 64ths.
    hb_font_set_scale(shaped, size * 64, size * 64);
    hb_buffer_reset(buffer);
    hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(text.data()), length, 0, length);
    hb_buffer_guess_segment_properties(buffer);
    // Overrides the guess, which is right to left for Hebrew or Arabic, so that cluster starts
    // rise.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_shape(shaped, buffer, features, std::size(features));

    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    std::vector<Cluster> clusters;
    for (unsigned i = 0; i < count; ++i) {
        const auto start = static_cast<int>(glyphs[i].cluster);
        if (clusters.empty() || clusters.back().start != start) clusters.push_back({start, 0, {}});
        Cluster& cluster = clusters.back();
        // After shaping, `codepoint` is a glyph index. Offsets count from the pen, so the advance
        // so far is added: after a base of 640, a mark with offset -400 lies at 240.
        cluster.parts.push_back({glyphs[i].codepoint, cluster.advance + positions[i].x_offset, positions[i].y_offset});
        cluster.advance += positions[i].x_advance;
    }
    // Rounded once, after the sum, so that errors of single parts do not add up.
    for (Cluster& cluster : clusters) cluster.advance = (cluster.advance + 32) >> 6;
    return clusters;
}

} // namespace Engine
