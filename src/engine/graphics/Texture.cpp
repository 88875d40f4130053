#include "engine/graphics/Texture.h"

#include <bit>

namespace Engine {

ENGINE_DESCRIBE(Texture) {
    type.Field("width", &Texture::width)
        .Field("height", &Texture::height)
        .Field("mipmapCount", &Texture::mipmapCount)
        .Field("filterMode", &Texture::filterMode)
        .Field("wrapMode", &Texture::wrapMode)
        .Field("anisoLevel", &Texture::anisoLevel)
        .Field("mipMapBias", &Texture::mipMapBias);
}

int Texture::AllLevels(int width, int height, int depth) {
    return std::bit_width(static_cast<unsigned>(std::max({width, height, depth, 1})));
}

} // namespace Engine
