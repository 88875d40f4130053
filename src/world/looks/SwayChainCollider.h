#pragma once

#include "core/maths/Fours.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// A ball or capsule that swinging hair stays outside of, or inside.
class SwayChainCollider final : public ScriptBehaviour {
    ENGINE_TYPE(SwayChainCollider, ScriptBehaviour)

public:
    enum class Direction { X = 0, Y = 1, Z = 2 };
    enum class Bound { Outside = 0, Inside = 1 };

    // Its shape in world space.
    struct Shape {
        Vector3 from, way; // a capsule's axis; a ball has no way
        float radius;
        Bound bound;

        void Keep(FourVectors& points, const Four& pointRadius) const; // moves them to the right side
    };

    Vector3 center;
    float radius = 0.5f, height = 0; // with both caps
    Direction direction = Direction::X;
    Bound bound = Bound::Outside;

    Shape GetShape() const;
};
ENGINE_ENUM(SwayChainCollider::Direction, X, Y, Z)
ENGINE_ENUM(SwayChainCollider::Bound, Outside, Inside)

} // namespace Client
