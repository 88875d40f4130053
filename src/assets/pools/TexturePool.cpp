/*
 * Configures the pool of Texture assets and hooks it into RawImage, so that textures shown there
 * are retained through the pool.
 */
#include "assets/pools/TexturePool.h"

#include "engine/ui/graphics/Image.h"

namespace Kestrom {

ENGINE_DESCRIBE(TexturePool) {}

// Differs from SpritePool in listing .jpg beside .png, in lower limits (3 loads at once against 4,
// 1 unload per sweep against 5), and in setting releaseAfterFree and unloadsAssets.
TexturePool::TexturePool()
    : AssetPoolOf({.name = "TexturePool",
                   .kind = "Texture",
                   .type = &Texture::StaticType(),
                   .notOfKind = "This asset: {0} is not a Texture",
                   .loadedTwice = "The texture {0} has been loaded.",
                   .freedTwice = "[TextureCahce] referenceCount is error {0} {1}",
                   .endings = {".png", ".jpg"},
                   .loadsAtOnce = 3,
                   .releaseAfterFree = 15,
                   .isRealTime = false,
                   .sweepInterval = 1,
                   .unloadsPerSweep = 1,
                   .unloadsAssets = true}) {
    // Installed on RawImage and not on Texture, so it concerns textures shown by raw images. The
    // pool is looked up when the hook runs.
    UI::RawImage::keep = [](Texture* shown) { return Ref<Sys::Object>(Instance().Retain(shown)); };
}

} // namespace Kestrom
