#pragma once

#include "engine/graphics/geometry/Mesh.h"

namespace Engine {

// The meshes of `SceneObject::CreatePrimitive`, with a place of its own in a lightmap for each face.
struct Primitives {
    static Ref<Object> MakeCube();    // edge 1
    static Ref<Object> MakePlane();   // 10 x 10 in as many cells, facing up
    static Ref<Object> MakeCapsule(); // height 2, radius 0.5
};

} // namespace Engine
