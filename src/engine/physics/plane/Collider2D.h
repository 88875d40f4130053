#pragma once

#include "engine/scene/Transform.h"

namespace Engine {

// An area in the plane of its object. Areas meet by their x and y in the world, whatever their z.
class Collider2D : public Behaviour {
    ENGINE_TYPE(Collider2D, Behaviour)

public:
    bool isTrigger = false;

    // In the world: what is within the radius of the corners, or between them. Without corners it meets nobody.
    struct Area {
        std::array<Vector2, 4> corners;
        int count = 0;
        float radius = 0;

        bool Overlaps(const Area& other) const;
    };
    virtual Area GetArea() const { return {}; }
};

} // namespace Engine
