#pragma once

#include "engine/graphics/Texture.h"

namespace Engine {

struct Picture;

enum class TextureFormat {
    Alpha8 = 1, // (1, 1, 1, a)
    RGBA32 = 4,
    ARGB32 = 5,
    DXT5 = 12,
    BGRA32 = 14,
    RGBAHalf = 17,
    RFloat = 18,
    RGBAFloat = 20,
    ETC2_RGBA8 = 47,
    ASTC_4x4 = 48,
};
ENGINE_ENUM(TextureFormat, Alpha8, RGBA32, ARGB32, DXT5, BGRA32, RGBAHalf, RFloat, RGBAFloat, ETC2_RGBA8, ASTC_4x4)

// A picture. Its pixels stand row by row from the bottom, level after level. Changes reach the card with `Apply`. Reading raises an error
// if the pixels were released or the format is compressed.
class Texture2D : public Texture {
    ENGINE_TYPE(Texture2D, Texture)

public:
    TextureFormat format = TextureFormat::RGBA32;
    bool mipmaps = true;
    bool linear = false; // data, not colour: its mip levels are plain averages

    Texture2D() = default;
    Texture2D(int width, int height, TextureFormat format = TextureFormat::RGBA32, bool mipmaps = true);

    bool IsReadable() const { return !isReleased; }
    std::vector<Color> GetPixels() { return GetPixels(0, 0, width, height); }
    std::vector<Color> GetPixels(int x, int y, int columns, int rows);
    void SetPixels(std::span<const Color> colors) { SetPixels(0, 0, width, height, colors); }
    void SetPixels(int x, int y, int columns, int rows, std::span<const Color> colors);
    Color Sample(float u, float v); // bilinear, wrapped as the card does it
    // All levels, or the first one alone.
    std::span<const std::byte> GetRawTextureData();
    void SetRawTextureData(std::span<const std::byte> bytes);
    void SetRawTextureData(std::span<const float> numbers) { SetRawTextureData(std::as_bytes(numbers)); }
    void Apply(bool makesMips = true, bool releases = false);

    void ReadPixels(const Rect& from, int x, int y); // of `RenderTexture::active`
    bool LoadImage(std::string_view file);           // PNG or JPEG; false if it is neither, then nothing has changed
    std::string EncodeToPNG();
    std::string EncodeToJPG(int quality = 75);
    // Turns this texture into a sheet of the given ones, shrunk if they don't fit. Returns their places from 0 to 1, in the same order.
    std::vector<Rect> PackTextures(std::span<Texture2D* const> textures, int padding, int maxSize = 2048);

    int GetDroppedLevels() const override { return droppedLevels; }
    void OnCardChanged() override; // the next reading fetches the pixels

    // How many of the finest levels mipped textures leave out when they are uploaded: 0 to 2. `width` and `height` stay.
    static inline int mipmapLimit = 0;

private:
    struct Area { // in pixels; right and top are outside
        int left = 0, bottom = 0, right = 0, top = 0;
        bool IsEmpty() const { return right <= left; }
    };

    std::vector<std::byte> pixels; // empty if only the card has them
    StoredData stored;             // the same, as content has read them; moved into `pixels` when they are read or changed
    bool isReleased = false;
    bool isStored = false; // from content: the copy is dropped once the card has it
    int droppedLevels = 0; // that the card goes without
    Area changed;          // since the last `Apply`

    void Upload() override;
    void TakeStored(const StoredData& data);
    std::span<const std::byte> Present() const { return stored.memory ? stored.bytes : pixels; }
    void Forget();
    void Resize(int newWidth, int newHeight);
    size_t BytesOfLevel(int level) const;
    bool HasAllLevels() const;
    std::vector<std::byte>& Readable();
    size_t OffsetOf(int x, int y) const; // of a pixel of the first level
    void Check(int x, int y, int columns, int rows) const;
    void Change(const Area& area);
    void Write(const Area& area);
    Picture ToPicture();
};

} // namespace Engine
