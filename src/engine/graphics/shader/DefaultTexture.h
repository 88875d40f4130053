#pragma once

#include <cstdint>

namespace Engine {

// What a texture reads as where none is set.
enum class DefaultTexture : uint8_t { White, Black, Gray, Red, Bump };

} // namespace Engine
