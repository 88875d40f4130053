#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
};

}  // namespace Engine
