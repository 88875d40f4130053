#pragma once

#include <cstdint>

namespace Engine {

struct Color {
    float r = 0, g = 0, b = 0, a = 1;
};

struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 255;
};

}  // namespace Engine
