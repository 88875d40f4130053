/*
 * Keeps the bytes of a volume in memory until the card takes them. New bytes release the card's
 * texture, so that the next `Upload` makes it afresh, cuts the bytes into mip levels and empties
 * the copy.
 */
#include "engine/graphics/Texture3D.h"

#include "engine/graphics/device/GL.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Texture3D) {
    type.Field("depth", &Texture3D::depth)
        .Field("format", &Texture3D::format)
        .Field("mipmaps", &Texture3D::mipmaps)
        .Field("linear", &Texture3D::linear)
        .Data<&Texture3D::SetRawTextureData>();
}

void Texture3D::SetRawTextureData(std::span<const std::byte> bytes) {
    pixels.assign(bytes.begin(), bytes.end());
    device.Release();
}

void Texture3D::Upload() {
    if (device) return;
    const PixelFormat& stored = PixelFormat::Of(format);
    device.Create(GL_TEXTURE_3D, stored, std::max(width, 1), std::max(height, 1), std::max(depth, 1), mipmapCount);
    size_t from = 0;
    for (int level = 0; level < mipmapCount; ++level) {
        const DeviceTexture::Box box{
            .width = std::max(1, width >> level), .height = std::max(1, height >> level), .depth = std::max(1, depth >> level)};
        const size_t size = stored.BytesOf(box.width, box.height, box.depth);
        // A level that the bytes don't fully cover is not written. For 4x4x4 `RGBA32` pixels,
        // level 0 takes bytes 0 to 255 and level 1 the 32 from 256 on.
        if (from + size <= pixels.size()) device.Write(level, box, &pixels[from]);
        from += size;
    }
    pixels = {};
}

} // namespace Engine
