/*
 * Declares the singleton sprite pool, which takes its working from AssetPoolOf and adds a shortcut
 * for giving an image a sprite.
 */
#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/ui/graphics/Image.h"

namespace Kestrom {

class SpritePool : public AssetPoolOf<SpritePool, Sprite> {
    ENGINE_TYPE(SpritePool, Singleton<SpritePool>)
public:
    SpritePool();
    // The pool does no counting here itself: the retaining is left to the image, by way of the
    // hook that the constructor installs.
    void SetImageSprite(UI::Image& image, Sprite* sprite) { image.SetSprite(sprite); } // which keeps it
};

} // namespace Kestrom
