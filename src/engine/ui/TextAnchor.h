#pragma once

#include "engine/object/Values.h"

namespace Engine {

enum class TextAnchor {
    UpperLeft = 0,
    UpperCenter = 1,
    UpperRight = 2,
    MiddleLeft = 3,
    MiddleCenter = 4,
    MiddleRight = 5,
    LowerLeft = 6,
    LowerCenter = 7,
    LowerRight = 8,
};
ENGINE_ENUM(TextAnchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight)

// Returns 0, 0.5 or 1 for each axis: from the left, and from the top.
constexpr Vector2 PartsOf(TextAnchor anchor) {
    return {static_cast<float>(static_cast<int>(anchor) % 3) / 2, static_cast<float>(static_cast<int>(anchor) / 3) / 2};
}

} // namespace Engine
