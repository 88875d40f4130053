#include "engine/graphics/Texture2DArray.h"

#include "engine/graphics/device/GL.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Texture2DArray) {}

// Colours are never converted, so it makes no difference whether they are linear.
Texture2DArray::Texture2DArray(int wantedWidth, int wantedHeight, int slices, TextureFormat format, bool mipmaps, bool)
    : depth(std::max(slices, 1)), format(format) {
    width = std::max(wantedWidth, 1), height = std::max(wantedHeight, 1);
    if (mipmaps) mipmapCount = AllLevels(width, height);
}

void Texture2DArray::Upload() {
    if (!device) device.Create(GL_TEXTURE_2D_ARRAY, PixelFormat::Of(format), width, height, depth, mipmapCount);
}

} // namespace Engine
