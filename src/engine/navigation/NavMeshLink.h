#pragma once

#include "engine/scene/Component.h"

namespace Engine::AI {

// A way over no ground that the builder adds to the scene's `NavMeshData`. Both ends as seen from its object.
class NavMeshLink final : public Behaviour {
    ENGINE_TYPE(NavMeshLink, Behaviour)

public:
    Vector3 startPoint, endPoint;
    float width = 0;
    int area = 0;
    bool bidirectional = true;
};

} // namespace Engine::AI
