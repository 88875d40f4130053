#pragma once

#include "engine/graphics/Texture.h"

namespace Engine {

enum class TextureFormat {
    Alpha8 = 1,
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

// A picture. Its pixels stand row by row from the bottom, level after level.
class Texture2D : public Texture {
    ENGINE_TYPE(Texture2D, Texture)

public:
    TextureFormat format = TextureFormat::RGBA32;
    bool mipmaps = true;
    bool linear = false; // data, not colour: its mip levels are plain averages

    std::span<const std::byte> GetRawTextureData() const { return pixels; }
    void SetRawTextureData(std::span<const std::byte> bytes) { pixels.assign(bytes.begin(), bytes.end()); }

private:
    std::vector<std::byte> pixels;
};

} // namespace Engine
