/*
 * Declares five singleton pools, one for each of five asset types. They share their behaviour
 * through AssetPoolOf and differ in the rules their constructors pass to it; the one for sprites
 * adds a shortcut for images.
 */
#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/ScriptableObject.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/text/Font.h"

namespace Kestrom {

// A new pool must name itself twice here, as the first argument of AssetPoolOf and within
// Singleton; the second argument is the asset's type.
class SpritePool : public AssetPoolOf<SpritePool, Sprite> {
    ENGINE_TYPE(SpritePool, Singleton<SpritePool>)
public:
    SpritePool();
    void SetImageSprite(UI::Image& image, Sprite* sprite) { image.SetSprite(sprite); } // which keeps it
};

class TexturePool : public AssetPoolOf<TexturePool, Texture> {
    ENGINE_TYPE(TexturePool, Singleton<TexturePool>)
public:
    TexturePool();
};

class FontPool : public AssetPoolOf<FontPool, Font> {
    ENGINE_TYPE(FontPool, Singleton<FontPool>)
public:
    FontPool();
};

class MaterialPool : public AssetPoolOf<MaterialPool, Material> {
    ENGINE_TYPE(MaterialPool, Singleton<MaterialPool>)
public:
    MaterialPool();
};

class ScriptablePool : public AssetPoolOf<ScriptablePool, ScriptableObject> {
    ENGINE_TYPE(ScriptablePool, Singleton<ScriptablePool>)
public:
    ScriptablePool();
};

} // namespace Kestrom
