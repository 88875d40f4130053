#pragma once

#include "builder/bakes/Bake.h"
#include "engine/graphics/Material.h"

namespace Builder {

// The box round all that is seen of an object as it stands in the scene, or of all below it, too. None if there is nothing.
std::optional<Bounds> FindBox(const FinishedScene& scene, const SceneObject& object, bool withChildren);

// The queue that a material is drawn in, which its shader may say.
int FindQueue(const FinishedScene& scene, Material& material);
bool HasHoles(const FinishedScene& scene, Material& material); // or is transparent: leaves, glass

} // namespace Builder
