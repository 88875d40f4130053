#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/Component.h"

namespace Engine {

// A camera's own sky, in place of the scene's.
class Skybox : public Behaviour {
    ENGINE_TYPE(Skybox, Behaviour)

public:
    Ref<Material> material;
};

} // namespace Engine
