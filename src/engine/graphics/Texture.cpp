/*
 * Describes the fields that textures share and keeps their sizes and numbers of levels within
 * bounds, also after content has been restored.
 */
#include "engine/graphics/Texture.h"

#include <bit>
#include <stdexcept>

namespace Engine {

ENGINE_DESCRIBE(Texture) {
    type.Field("width", &Texture::width)
        .Field("height", &Texture::height)
        .Field("mipmapCount", &Texture::mipmapCount)
        .Field("filterMode", &Texture::filterMode)
        .Field("wrapMode", &Texture::wrapMode)
        .Field("anisoLevel", &Texture::anisoLevel)
        .Field("mipMapBias", &Texture::mipMapBias)
        .AfterRestore<&Texture::CheckStored>();
}

bool Texture::CanHold(int width, int height) {
    constexpr int longest = 8192;
    return std::min(width, height) >= 0 && std::max(width, height) <= longest;
}

void Texture::CheckStored() {
    if (!CanHold(width, height)) throw std::runtime_error("damaged texture " + name);
    mipmapCount = std::clamp(mipmapCount, 1, AllLevels(width, height));
}

int Texture::AllLevels(int width, int height, int depth) {
    // Halving the longest side down to 1 takes as many levels as it has bits: 100 gives 7 (100,
    // 50, 25, 12, 6, 3, 1). The 1 keeps an empty size at one level.
    return std::bit_width(static_cast<unsigned>(std::max({width, height, depth, 1})));
}

} // namespace Engine
