#pragma once

#include "engine/object/maths/Color.h"

#include <cstddef>

namespace Engine {

enum class TextureFormat;

// Single pixels as the formats store them. Compressed ones cannot be read.
struct PixelCodec {
    static Color Read(TextureFormat format, const std::byte* from);
    static void Write(TextureFormat format, const Color& color, std::byte* to);
};

} // namespace Engine
