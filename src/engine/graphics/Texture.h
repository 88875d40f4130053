#pragma once

#include "engine/object/Type.h"

namespace Engine {

enum class FilterMode { Point, Bilinear, Trilinear };
ENGINE_ENUM(FilterMode, Point, Bilinear, Trilinear)

enum class TextureWrapMode { Repeat, Clamp, Mirror };
ENGINE_ENUM(TextureWrapMode, Repeat, Clamp, Mirror)

// What shaders can sample.
class Texture : public Object {
    ENGINE_TYPE(Texture, Object)

public:
    int width = 0, height = 0;
    int mipmapCount = 1;
    FilterMode filterMode = FilterMode::Bilinear;
    TextureWrapMode wrapMode = TextureWrapMode::Repeat;
    int anisoLevel = 1;
    float mipMapBias = 0;
};

} // namespace Engine
