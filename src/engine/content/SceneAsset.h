#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

class RenderSettings;

// A scene as bundles hold it. Opened by name through `SceneManager`, never handed out as an asset.
class SceneAsset : public Object {
    ENGINE_TYPE(SceneAsset, Object)

public:
    Ref<RenderSettings> settings;
    std::vector<Ref<SceneObject>> objects; // its roots
};

} // namespace Engine
