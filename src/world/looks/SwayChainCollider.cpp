/*
 * Gives a collider's shape in the world and moves points, four at a time, to the right side of it.
 */
#include "world/looks/SwayChainCollider.h"

#include "engine/scene/Transform.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(SwayChainCollider) {
    type.Field("m_Center", &SwayChainCollider::center)
        .Field("m_Radius", &SwayChainCollider::radius)
        .Field("m_Height", &SwayChainCollider::height)
        .Field("m_Direction", &SwayChainCollider::direction)
        .Field("m_Bound", &SwayChainCollider::bound);
}

SwayChainCollider::Shape SwayChainCollider::GetShape() const {
    // The height includes the caps: 0.88 with a radius of 0.18 leaves 0.26 each way. A capsule no
    // higher than it is thick becomes a ball.
    const float half = std::max(height / 2 - radius, 0.0f);
    const Vector3 axes[] = {Vector3::right, Vector3::up, Vector3::forward}, along = axes[static_cast<size_t>(direction)] * half;
    const Matrix4x4& world = transform->LocalToWorld();
    return {world.MultiplyPoint3x4(center - along), world.MultiplyVector(along * 2), radius * std::abs(transform->GetLossyScale().x),
            bound};
}

void SwayChainCollider::Shape::Keep(FourVectors& points, const Four& pointRadius) const {
    FourVectors nearest = from;
    // A ball's way has the length 0, by which nothing can be divided.
    if (const float squared = way.SqrMagnitude(); squared > 0) {
        const Four along = Dot(points - from, way) / squared;
        nearest = nearest + FourVectors(way) * (along < 0 ? Four{} : along > 1 ? Four{} + 1 : along);
    }
    const FourVectors out = points - nearest;
    const Four distance = SquareRoot(out.SqrMagnitude()), reach = radius + pointRadius;
    // A point right on the axis has no direction to go and stays.
    const auto isWrong = bound == Bound::Inside ? distance > reach : (distance > 0) & (distance < reach);
    // At half the reach the factor is 1, which doubles the distance.
    points = points + out * (isWrong ? reach / distance - 1 : Four{});
}

} // namespace Client
