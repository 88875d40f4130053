#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Engine {

enum class TextureFormat;
enum class RenderTextureFormat;

// How the card keeps a picture, in OpenGL's words.
struct PixelFormat {
    enum Traits : uint8_t {
        Plain = 0,
        RandomWrite = 1, // kernels may write to it
        Pointed = 2,     // is point-sampled, whatever the texture says, and gets no mip levels made
        Compressed = 4,  // in blocks of 4 x 4 pixels
    };

    unsigned internal = 0, layout = 0, type = 0;
    uint8_t bytes = 0; // a pixel, or a block
    uint8_t traits = Plain;
    const char* order = nullptr; // the order of red, green, blue and alpha in it, as "bgra", if it is another one; 1 = always 1

    bool Is(Traits trait) const { return traits & trait; }
    bool IsDepth() const;
    size_t BytesOf(int width, int height, int depth = 1) const;

    static const PixelFormat& Of(TextureFormat format);
    static const PixelFormat* Find(RenderTextureFormat format); // null if there is no such format
    static const PixelFormat& OfDepth(int bits);                // 16; else with a stencil
};

} // namespace Engine
