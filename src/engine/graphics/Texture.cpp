#include "engine/graphics/Texture.h"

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

} // namespace Engine
