/*
 * Makes textures of a single pixel when they are first asked for and keeps one for each mix of
 * target, comparison and colour. Use a returned reference before the next `Get` or `Clear`, as a
 * new entry may move the others in `entries`.
 */
#include "engine/graphics/device/DefaultTextures.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/GL.h"

namespace Engine {

namespace {

struct Entry {
    unsigned target;
    bool isCompared;
    DefaultTexture color;
    DeviceTexture texture;
};
std::vector<Entry> entries;

constexpr Color32 colors[] = {{255, 255, 255}, {0, 0, 0}, {128, 128, 128}, {255, 0, 0}, {128, 128, 255}}; // as `DefaultTexture`

DeviceTexture Make(unsigned target, bool isCompared, Color32 color) {
    DeviceTexture texture;
    texture.Create(target, isCompared ? PixelFormat::OfDepth(16) : PixelFormat::Of(TextureFormat::RGBA32), 1, 1, 1, 1, isCompared);
    constexpr uint16_t farthest = 0xFFFF; // nothing lies in shadow
    // For a comparison the pixel is a depth of 16 bits, so `farthest` must keep the size of the
    // format; `color` then has no effect.
    const void* pixel = isCompared ? static_cast<const void*>(&farthest) : &color;
    // A cube map has six faces, each written as a slice of its own.
    for (int slice = 0; slice < (target == GL_TEXTURE_CUBE_MAP ? 6 : 1); ++slice) texture.Write(0, {.z = slice}, pixel);
    texture.SetSampling({.filter = isCompared, .wrap = 1}); // as shadow maps have it: some drivers compile shaders once more for another
    return texture;
}

} // namespace

const DeviceTexture& DefaultTextures::Get(unsigned target, bool isCompared, DefaultTexture color) {
    for (const Entry& entry : entries)
        if (entry.target == target && entry.isCompared == isCompared && entry.color == color) return entry.texture;
    return entries.emplace_back(target, isCompared, color, Make(target, isCompared, colors[static_cast<size_t>(color)])).texture;
}

void DefaultTextures::Clear() { entries.clear(); }

} // namespace Engine
