#include "engine/graphics/volume/Volume.h"
#include "engine/physics/colliders/Collider.h"

namespace Engine::Rendering {

float Volume::DistanceTo(const Vector3& place) const {
    float nearest = std::numeric_limits<float>::infinity();
    for (const Ref<Component>& component : sceneObject->Components())
        if (const auto* collider = Cast<Collider>(component.Get()); collider && collider->GetObject())
            nearest = std::min(nearest, Maths::Distance(place, collider->ClosestPoint(place)));
    return nearest;
}

} // namespace Engine::Rendering
