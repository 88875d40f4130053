/*
 * Sets up five singleton pools, for sprites, textures, fonts, materials and scriptable objects.
 * The constructors hand AssetPoolOf a set of rules: names, the engine type, message texts and, for
 * sprites and textures, endings and limits too. Those two also install a hook in a UI class,
 * through which a shown asset is retained in its pool.
 */
#include "assets/pools/AssetPools.h"

namespace Kestrom {

ENGINE_DESCRIBE(SpritePool) {}
ENGINE_DESCRIBE(TexturePool) {}
ENGINE_DESCRIBE(FontPool) {}
ENGINE_DESCRIBE(MaterialPool) {}
ENGINE_DESCRIBE(ScriptablePool) {}

SpritePool::SpritePool()
    : AssetPoolOf({.name = "SpritePool",
                   .kind = "Sprite",
                   .type = &Sprite::StaticType(),
                   .notOfKind = "The asset {0} is not a Sprite.",
                   .loadedTwice = "The sprite {0} has been loaded.",
                   .freedTwice = "[SpriteCache] referenceCount is error {0} {1}",
                   .endings = {".png"},
                   .loadsAtOnce = 4,
                   .isRealTime = false,
                   .sweepInterval = 1,
                   .unloadsPerSweep = 5}) {
    // The lambda captures nothing and looks up the pool at each call. The hook is set only once
    // this constructor has run, so the pool must exist before images can keep sprites through it.
    UI::Image::keep = [](Sprite* shown) { return Ref<Sys::Object>(Instance().Retain(shown)); };
}

// Designated initializers must follow the order in which the fields are declared, so
// releaseAfterFree has to stand between loadsAtOnce and isRealTime.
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
    UI::RawImage::keep = [](Texture* shown) { return Ref<Sys::Object>(Instance().Retain(shown)); };
}

// Names no endings, limits or freedTwice text, so those fields keep the defaults of the rules, as
// with materials and scriptable objects below.
FontPool::FontPool()
    : AssetPoolOf({.name = "FontPool",
                   .kind = "Font",
                   .type = &Font::StaticType(),
                   .notOfKind = "The asset {0} is not a Font.",
                   .loadedTwice = "The font {0} has been loaded."}) {}

MaterialPool::MaterialPool()
    : AssetPoolOf({.name = "MaterialPool",
                   .kind = "Material",
                   .type = &Material::StaticType(),
                   .notOfKind = "The asset {0} is not a Material.",
                   .loadedTwice = "The material {0} has been loaded."}) {}

ScriptablePool::ScriptablePool()
    : AssetPoolOf({.name = "ScriptablePool",
                   .kind = "ScriptableObject",
                   .type = &ScriptableObject::StaticType(),
                   .notOfKind = "The asset {0} is not a ScriptableObject.",
                   .loadedTwice = "The scriptable object {0} has been loaded."}) {}

} // namespace Kestrom
