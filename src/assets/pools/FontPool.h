/*
 * Declares the singleton pool of fonts, which adds little but a constructor to AssetPoolOf.
 */
#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/ui/text/Font.h"

namespace Kestrom {

class FontPool : public AssetPoolOf<FontPool, Font> {
    ENGINE_TYPE(FontPool, Singleton<FontPool>)
public:
    FontPool();
};

} // namespace Kestrom
