#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/Component.h"

namespace Engine {

// A picture thrown onto a scene. Only data: nothing is drawn by this class.
class Projector : public Behaviour {
    ENGINE_TYPE(Projector, Behaviour)

public:
    float fieldOfView = 60, aspectRatio = 1, nearClipPlane = 0.1f, farClipPlane = 100;
    bool orthographic = false;
    float orthographicSize = 10;
    Ref<Material> material;
    int ignoreLayers = 0;
};

} // namespace Engine
