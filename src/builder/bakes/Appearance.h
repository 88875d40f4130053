#pragma once

#include "builder/bakes/Bake.h"
#include "engine/graphics/Material.h"

namespace Builder {

// Returns the box around everything visible of an object in the scene, and perhaps of all below it. Empty if nothing is visible.
std::optional<Bounds> FindBox(const FinishedScene& scene, const SceneObject& object, bool withChildren);

// Returns the queue in which a material is drawn. It may come from the shader.
int FindQueue(const FinishedScene& scene, Material& material);
bool HasHoles(const FinishedScene& scene, Material& material); // or is transparent: leaves, glass
bool Mirrors(const FinishedScene& scene, Material& material);  // what lies around it shows on it
bool IsWall(const FinishedScene& scene, Material& material);   // has no holes, and none opens before the player's figure

} // namespace Builder
