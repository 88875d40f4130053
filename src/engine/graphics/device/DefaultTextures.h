#pragma once

#include "engine/graphics/device/DeviceTexture.h"
#include "engine/graphics/shader/ShaderValues.h"

namespace Engine {

// Textures of one pixel, for shaders that have no texture set: one of each kind that they can sample.
struct DefaultTextures {
    static const DeviceTexture& Get(unsigned target, bool isCompared, DefaultTexture color);
    static void Clear();
};

} // namespace Engine
