#pragma once

#include "engine/graphics/geometry/Mesh.h"

namespace Engine {

// Shapes that bend.
struct Figures {
    // 2 units high, 0.4 thick; the upper half follows the second bone, which begins at the height of 1.
    static Ref<Mesh> MakeTube();
};

} // namespace Engine
