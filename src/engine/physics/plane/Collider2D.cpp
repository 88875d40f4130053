#include "engine/physics/plane/Collider2D.h"

namespace Engine {

ENGINE_DESCRIBE(Collider2D) { type.Field("isTrigger", &Collider2D::isTrigger); }

// The range that the area covers along an axis.
static std::pair<float, float> RangeAlong(const Vector2& axis, const Collider2D::Area& area) {
    float from = std::numeric_limits<float>::infinity(), to = -from;
    for (int i = 0; i < area.count; ++i) {
        const float position = Maths::Dot(area.corners[static_cast<size_t>(i)], axis);
        from = std::min(from, position - area.radius), to = std::max(to, position + area.radius);
    }
    return {from, to};
}

// Looks for a gap across a side of the first area or, if that is round, towards a corner of the other.
static bool HasGap(const Collider2D::Area& a, const Collider2D::Area& b) {
    const bool isRound = a.count == 1;
    for (int i = 0; i < (isRound ? b : a).count; ++i) {
        const auto corner = static_cast<size_t>(i), next = static_cast<size_t>((i + 1) % a.count);
        const Vector2 way = isRound ? b.corners[corner] - a.corners[0] : a.corners[next] - a.corners[corner];
        const Vector2 axis = (isRound ? way : Vector2{-way.y, way.x}).Normalized();
        const auto [fromA, toA] = RangeAlong(axis, a);
        const auto [fromB, toB] = RangeAlong(axis, b);
        if (axis != Vector2::zero && (toA <= fromB || toB <= fromA)) return true;
    }
    return false;
}

bool Collider2D::Area::Overlaps(const Area& other) const { return !HasGap(*this, other) && !HasGap(other, *this); }

} // namespace Engine
