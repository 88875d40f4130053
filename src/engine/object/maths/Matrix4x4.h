#pragma once

#include "engine/object/maths/Quaternion.h"

namespace Engine {

// Column vectors; stored column after column.
struct Matrix4x4 {
    float values[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
};

}  // namespace Engine
