#pragma once

#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "engine/ui/text/FontStyle.h"
#include "engine/ui/text/GlyphAtlas.h"

#include <memory>
#include <unordered_map>

namespace Engine {

class FontFace;
struct GlyphPart;
struct GlyphPicture;

// A drawn character, in pixels from the pen on the base line, y up.
struct CharacterInfo {
    float advance = 0;
    Rect ink; // empty: there is nothing to see
    Rect uv;  // see `GlyphAtlas` for `v`
};

// A font file: TTF, OTF or TTC, of which the first face counts. Characters that it lacks come from the built-in font.
class Font : public Object {
    ENGINE_TYPE(Font, Object)

public:
    // Raised when the texture was full and had to start again: glyphs lie elsewhere now. Comes once a frame, after texts were made again.
    static inline Delegate<void(Font*)> textureRebuilt;

    Font();
    ~Font() override;
    static Font* BuiltIn(); // "Arial.ttf"; null without the client's content

    std::span<const std::byte> GetBytes() const { return bytes; }
    void SetBytes(std::span<const std::byte> file);

    void RequestCharactersInTexture(std::string_view text, int size, FontStyle style = FontStyle::Normal);
    // False if neither this nor the built-in font has the character.
    bool GetCharacterInfo(char32_t character, CharacterInfo& info, int size, FontStyle style = FontStyle::Normal);

    // For code that lays out texts.
    struct Glyph {
        int start; // the first UTF-16 unit of what is drawn as one
        CharacterInfo info;
    };
    void AddGlyphs(std::u16string_view text, int size, FontStyle style, std::vector<Glyph>& to);
    int GetAscent(int size); // pixels, as the next
    int GetDescent(int size);
    GlyphAtlas& GetAtlas();                    // the texture
    int GetVersion() const { return version; } // another one: glyphs found before lie elsewhere now

    static std::vector<Ref<Font>> TakeRebuilt(); // since the last call
    static void AllowFlushes();                  // to be called in each frame, as the number of new starts in a frame is limited

private:
    // The outlines by which a character, or a cluster of several, is drawn.
    struct Drawing {
        bool isBuiltIn; // of that font's outlines
        int advance;
        std::vector<GlyphPart> parts;
    };
    using Glyphs = std::unordered_map<uint64_t, CharacterInfo>;

    std::vector<std::byte> bytes;
    std::unique_ptr<FontFace> face;
    Ref<GlyphAtlas> atlas;
    Glyphs glyphs, former; // `former`: those before the last flush
    std::vector<Drawing> clusters;
    std::unordered_map<std::string, uint32_t> clusterCodes; // by size and parts
    int version = 0;
    bool isFull = false; // and something was left out

    FontFace& GetFace();
    FontFace& FaceFor(char32_t character);
    const CharacterInfo& GetGlyph(uint32_t code, int size, FontStyle style);
    CharacterInfo MakeGlyph(uint32_t code, int size, FontStyle style);
    void Shape(std::u16string_view text, int start, int size, FontStyle style, std::vector<Glyph>& to);
    uint32_t CodeOf(Drawing drawing, int size);
    std::optional<GlyphAtlas::Cell> Place(const GlyphPicture& picture);
    void Flush();
};

} // namespace Engine
