/*
 * Turns text into glyphs with places in a texture and keeps each one by code, size and style.
 * Plain characters go straight to GetGlyph; the rest are shaped into clusters, which get codes of
 * their own and then take the same way. When the texture is full, it is cleared and the font noted
 * in rebuilt, because glyphs handed out before then have outdated places. The number of such
 * clearings is shared by all fonts and limited until AllowFlushes.
 */
#include "engine/ui/text/Font.h"

#include "engine/content/Resources.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Debug.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/text/FontFace.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Font) { type.Data<&Font::SetBytes>(); }

static int flushesLeft = UiNumbers::mostFlushes;
static std::vector<Ref<Font>> rebuilt;

Font::Font() = default;
Font::~Font() = default;

Font* Font::BuiltIn() {
    static Ref<Font> font;
    // Tries again on each call until the font is found.
    if (!font) {
        font = static_cast<Font*>(Resources::LoadNamed("Arial.ttf", StaticType()).Get());
        if (font) font->hideFlags = KeepWhenUnused;
    }
    return font.Get();
}

void Font::SetBytes(std::span<const std::byte> file) {
    face = nullptr;
    bytes.assign(file.begin(), file.end());
}

// If the file is damaged, the built-in font takes its place.
FontFace& Font::GetFace() {
    if (face) return *face;
    try {
        face = std::make_unique<FontFace>(bytes);
    } catch (const std::exception& error) {
        Font* other = BuiltIn();
        // Without another font to fall back on, as for the built-in one itself, the error goes on
        // to the caller.
        if (!other || other == this) throw;
        Debug::LogError("[Font]" + name + ": " + error.what(), this);
        bytes = other->bytes;
        face = std::make_unique<FontFace>(bytes);
    }
    return *face;
}

int Font::GetAscent(int size) { return GetFace().GetAscent(size); }
int Font::GetDescent(int size) { return GetFace().GetDescent(size); }

GlyphAtlas& Font::GetAtlas() {
    if (!atlas) atlas = New<GlyphAtlas>();
    return *atlas;
}

FontFace& Font::FaceFor(char32_t character) {
    FontFace& own = GetFace();
    if (own.FindGlyph(character)) return own;
    Font* other = BuiltIn();
    return other && other != this && other->GetFace().FindGlyph(character) ? other->GetFace() : own;
}

void Font::RequestCharactersInTexture(std::string_view text, int size, FontStyle style) {
    std::vector<Glyph> found;
    // The list is dropped; what counts is that the glyphs have been made and kept.
    AddGlyphs(Text16::Units(text), size, style, found);
}

bool Font::GetCharacterInfo(char32_t character, CharacterInfo& info, int size, FontStyle style) {
    if (!FaceFor(character).FindGlyph(character)) return false;
    info = GetGlyph(character, size, style);
    return true;
}

// Glyphs. Their codes are those of the characters; clusters have the first bit set.

static constexpr uint32_t clusterBit = 1u << 31;

const CharacterInfo& Font::GetGlyph(uint32_t code, int size, FontStyle style) {
    size = std::max(size, 1);
    // The code takes the low 32 bits, the size the next 30 and the style the top 2. For the letter
    // A at size 20 and style 0 that is 65 + 20 * 2^32.
    const uint64_t key = code | static_cast<uint64_t>(size) << 32 | static_cast<uint64_t>(style) << 62;
    const auto known = glyphs.find(key);
    if (known != glyphs.end()) return known->second;
    // Glyphs from before the last flush are copied instead of drawn again. Sizes above the largest
    // are left out, as they share the cell of the largest one and need none of their own.
    const auto before = size > UiNumbers::largestGlyph ? former.end() : former.find(key);
    if (before != former.end() && before->second.uv.width > 0)
        if (const auto cell = GetAtlas().AddFormer(GlyphAtlas::Cell::Of(before->second.uv))) {
            CharacterInfo& copied = glyphs[key] = before->second;
            copied.uv = cell->GetUv();
            return copied;
        }
    const CharacterInfo made = MakeGlyph(code, size, style); // this may start the texture again
    // Inserted only after drawing, because a flush moves the whole map into the former one and
    // this entry belongs in the new map.
    return glyphs[key] = made;
}

CharacterInfo Font::MakeGlyph(uint32_t code, int size, FontStyle style) {
    CharacterInfo info;
    if (size > UiNumbers::largestGlyph) {
        // Only the measures are scaled: at twice the largest size an advance of 30 becomes 60,
        // while uv still points at the same cell.
        const float scale = static_cast<float>(size) / UiNumbers::largestGlyph;
        info = GetGlyph(code, UiNumbers::largestGlyph, style);
        info.advance = Maths::Round(info.advance * scale);
        info.ink = {info.ink.x * scale, info.ink.y * scale, info.ink.width * scale, info.ink.height * scale};
        return info;
    }
    const Drawing* cluster = code & clusterBit ? &clusters[code & ~clusterBit] : nullptr;
    FontFace& drawn = !cluster ? FaceFor(code) : cluster->isBuiltIn ? BuiltIn()->GetFace() : GetFace();
    const GlyphPart single{cluster ? 0 : drawn.FindGlyph(code)};
    const GlyphPicture& picture = drawn.Draw(cluster ? std::span(cluster->parts) : std::span(&single, 1), size, style);
    info.advance = static_cast<float>(cluster ? cluster->advance : picture.advance);
    // A blank such as a space has no pixels, so it takes no cell and keeps only its advance.
    if (picture.pixels.empty()) return info;
    const auto cell = Place(picture);
    if (!cell) return info;
    info.uv = cell->GetUv();
    info.ink = {static_cast<float>(picture.left), static_cast<float>(picture.bottom), static_cast<float>(picture.width),
                static_cast<float>(picture.height)};
    return info;
}

// A glyph for which there is no room is left out.
std::optional<GlyphAtlas::Cell> Font::Place(const GlyphPicture& picture) {
    const auto add = [&] { return GetAtlas().Add(picture.width, picture.height, picture.pixels.data()); };
    auto cell = add();
    if (!cell && flushesLeft > 0) {
        Flush();
        cell = add();
    }
    if (!cell && !std::exchange(isFull, true)) Debug::LogError("[Font]the texture of " + name + " is full", this);
    return cell;
}

void Font::Flush() {
    --flushesLeft;
    ++version;
    isFull = false;
    GetAtlas().Clear();
    // Only one earlier generation is kept: what was not asked for again since the previous flush
    // is forgotten. Clusters stay, so their codes remain valid.
    former = std::exchange(glyphs, {});
    if (std::ranges::find(rebuilt, this) == rebuilt.end()) rebuilt.push_back(this);
}

std::vector<Ref<Font>> Font::TakeRebuilt() { return std::exchange(rebuilt, {}); }
void Font::AllowFlushes() { flushesLeft = UiNumbers::mostFlushes; }

// Texts.

// Characters that never join others and look the same everywhere, so they need no shaping. The commonest first.
static bool IsPlain(char16_t unit) {
    static constexpr char16_t ranges[][2] = {
        {0x0000, 0x00AC}, {0x4E00, 0x9FFF}, {0x3001, 0x3029}, {0xFF01, 0xFF9D}, {0x00AE, 0x02FF}, {0x2010, 0x2027},
        {0x3031, 0x3098}, {0x309B, 0x312F}, {0xAC00, 0xD7A3}, {0x0370, 0x0482}, {0x048A, 0x0556}, {0x1E00, 0x1FFF},
        {0x2030, 0x205E}, {0x20A0, 0x20CF}, {0x2100, 0x2BFF}, {0x3131, 0x4DBF},
    };
    return std::ranges::any_of(ranges, [&](const auto& range) { return unit >= range[0] && unit <= range[1]; });
}

void Font::AddGlyphs(std::u16string_view text, int size, FontStyle style, std::vector<Glyph>& to) {
    const auto isControl = [&](size_t at) { return text[at] < u' '; }; // a line feed or the like
    const auto standsAlone = [&](size_t at) {
        // The next character counts too, since a mark may join this one. In e followed by U+0301
        // the mark is not plain, so both go to Shape together.
        return isControl(at) || (IsPlain(text[at]) && (at + 1 == text.size() || IsPlain(text[at + 1])));
    };
    for (size_t at = 0; at < text.size(); ++at) {
        if (standsAlone(at)) {
            to.push_back({static_cast<int>(at), isControl(at) ? CharacterInfo() : GetGlyph(text[at], size, style)});
            continue;
        }
        const size_t start = at;
        while (at + 1 < text.size() && !standsAlone(at + 1)) ++at;
        Shape(text.substr(start, at + 1 - start), static_cast<int>(start), size, style, to);
    }
}

void Font::Shape(std::u16string_view text, int start, int size, FontStyle style, std::vector<Glyph>& to) {
    const int drawnSize = std::min(size, UiNumbers::largestGlyph);
    while (!text.empty()) {
        FontFace& used = FaceFor(Text16::CharacterAt(text, 0));
        size_t end = 0;
        // The run takes in characters while the same face draws them. Those that join others stay
        // with it regardless, and the first is always taken, so the outer loop moves on.
        for (char32_t next = Text16::CharacterAt(text, 0); end == 0 || FontFace::JoinsOthers(next) || &FaceFor(next) == &used;) {
            end += next > 0xFFFF ? 2 : 1;
            if (end >= text.size()) break;
            next = Text16::CharacterAt(text, end);
        }
        for (FontFace::Cluster& cluster : used.Shape(text.substr(0, end), drawnSize)) {
            // The own face is loaded by now, as FaceFor has called GetFace; any other face is the
            // built-in font's.
            const uint32_t code = CodeOf({&used != face.get(), cluster.advance + IsBold(style), std::move(cluster.parts)}, drawnSize);
            to.push_back({start + cluster.start, GetGlyph(code, size, style)});
        }
        text.remove_prefix(end);
        start += static_cast<int>(end);
    }
}

uint32_t Font::CodeOf(Drawing drawing, int size) {
    const int head[] = {size, drawing.isBuiltIn, drawing.advance};
    // Raw bytes make the key, the three numbers and then the parts, so equal drawings at one size
    // share a code.
    std::string key(reinterpret_cast<const char*>(head), sizeof head);
    key.append(reinterpret_cast<const char*>(drawing.parts.data()), drawing.parts.size() * sizeof(GlyphPart));
    // The index is the count before the push, so the first cluster gets 0x80000000 and the second
    // 0x80000001; MakeGlyph strips the bit to find the drawing again.
    const auto [known, isNew] = clusterCodes.try_emplace(std::move(key), clusterBit | static_cast<uint32_t>(clusters.size()));
    if (isNew) clusters.push_back(std::move(drawing));
    return known->second;
}

} // namespace Engine
