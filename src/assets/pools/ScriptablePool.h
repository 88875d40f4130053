/*
 * Declares a singleton pool of ScriptableObject assets that takes its working from AssetPoolOf and
 * adds only a constructor with its settings.
 */
#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/scene/ScriptableObject.h"

namespace Kestrom {

class ScriptablePool : public AssetPoolOf<ScriptablePool, ScriptableObject> {
    ENGINE_TYPE(ScriptablePool, Singleton<ScriptablePool>)
public:
    ScriptablePool();
};

} // namespace Kestrom
