/*
 * Declares the singleton pool of Texture assets, which takes its working from AssetPoolOf and adds
 * only a constructor with its settings.
 */
#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/graphics/Texture.h"

namespace Kestrom {

class TexturePool : public AssetPoolOf<TexturePool, Texture> {
    ENGINE_TYPE(TexturePool, Singleton<TexturePool>)
public:
    TexturePool();
};

} // namespace Kestrom
