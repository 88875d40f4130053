/*
 * Measures how far a point is from the nearest collider of the volume's object: 0 inside one,
 * infinity without any.
 */
#include "engine/graphics/volume/Volume.h"
#include "engine/physics/colliders/Collider.h"

namespace Engine::Rendering {

float Volume::DistanceTo(const Vector3& point) const {
    float nearest = std::numeric_limits<float>::infinity();
    // Colliders that are off are skipped, as their ClosestPoint returns the point itself and would
    // give 0.
    for (const Ref<Component>& component : sceneObject->Components())
        if (const auto* collider = Cast<Collider>(component.Get()); collider && collider->GetObject())
            nearest = std::min(nearest, Maths::Distance(point, collider->ClosestPoint(point)));
    return nearest;
}

} // namespace Engine::Rendering
