#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
};

struct RectOffset {
    int left = 0, right = 0, top = 0, bottom = 0;
};

}  // namespace Engine
