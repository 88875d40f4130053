/*
 * Registers the one field of the sky component, its material, by name.
 */
#include "engine/graphics/scene/Skybox.h"

namespace Engine {

ENGINE_DESCRIBE(Skybox) { type.Field("material", &Skybox::material); }

} // namespace Engine
