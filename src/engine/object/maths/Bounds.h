#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

struct Bounds {
    Vector3 center, extents;  // extents are half sizes
};

struct Ray {
    Vector3 origin, direction;
};

struct Plane {
    Vector3 normal;
    float distance = 0;
};

}  // namespace Engine
