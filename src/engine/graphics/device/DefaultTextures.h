#pragma once

#include "engine/graphics/device/DeviceTexture.h"
#include "engine/graphics/shader/ShaderValues.h"

namespace Engine {

// What shaders read where they have no texture: one pixel, of each kind that they can sample.
struct DefaultTextures {
    static const DeviceTexture& Get(unsigned target, bool isCompared, DefaultTexture color);
    static void Clear();
};

} // namespace Engine
