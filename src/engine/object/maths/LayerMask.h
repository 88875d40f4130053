#pragma once

#include <cstdint>

namespace Engine {

struct LayerMask {
    int32_t value = 0;
};

}  // namespace Engine
