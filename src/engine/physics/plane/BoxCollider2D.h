/*
 * A collider set by an offset and a size, which supplies its own area for overlap tests.
 */
#pragma once

#include "engine/physics/plane/Collider2D.h"

namespace Engine {

class BoxCollider2D final : public Collider2D {
    ENGINE_TYPE(BoxCollider2D, Collider2D)

public:
    Vector2 offset, size = Vector2::one;

    Area GetArea() const override;
};

} // namespace Engine
