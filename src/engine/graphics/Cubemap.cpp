/*
 * Keeps the raw pixels of six faces until Upload writes them to the card.
 */
#include "engine/graphics/Cubemap.h"

#include "engine/graphics/device/GL.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Cubemap) {
    type.Field("format", &Cubemap::format)
        .Field("mipmaps", &Cubemap::mipmaps)
        .Field("linear", &Cubemap::linear)
        .Data<&Cubemap::SetRawTextureData>();
}

void Cubemap::SetRawTextureData(std::span<const std::byte> bytes) {
    pixels.assign(bytes.begin(), bytes.end());
    // Upload does nothing while a device texture exists, so new pixels need the old one gone.
    device.Release();
}

void Cubemap::Upload() {
    if (device) return;
    const PixelFormat& stored = PixelFormat::Of(format);
    device.Create(GL_TEXTURE_CUBE_MAP, stored, std::max(width, 1), std::max(width, 1), 1, mipmapCount);
    // Runs through all levels of a face before the next face. With RGBA32, width 4 and three
    // levels, a face takes 64 + 16 + 4 = 84 bytes, so the second starts at 84.
    size_t from = 0;
    for (int face = 0; face < 6; ++face)
        for (int level = 0; level < mipmapCount; ++level) {
            const int side = std::max(1, width >> level);
            const size_t size = stored.BytesOf(side, side);
            // Levels that the data does not fully cover are not written.
            if (from + size <= pixels.size()) device.Write(level, {.z = face, .width = side, .height = side}, &pixels[from]);
            from += size;
        }
    pixels = {};
}

} // namespace Engine
