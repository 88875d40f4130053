/*
 * Keeps track of which spheres are inside a camera's view and reports those that changed. Each
 * object enters itself in a shared list when made and leaves it when destroyed; Update() goes
 * through that list and lets the objects of the given camera test their spheres.
 */
#include "engine/graphics/scene/SphereVisibility.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

static std::vector<SphereVisibility*> all;

SphereVisibility::SphereVisibility() { all.push_back(this); }
SphereVisibility::~SphereVisibility() { std::erase(all, this); }

void SphereVisibility::SetSpheres(std::vector<Sphere> newSpheres) {
    spheres = std::move(newSpheres);
    // Spheres that were seen before become unseen without a call; the next look reports those in
    // view.
    isVisible.assign(spheres.size(), false);
}

int SphereVisibility::QueryIndices(bool visible, std::vector<int>& out) const {
    out.clear();
    for (size_t i = 0; i < isVisible.size(); ++i)
        if (isVisible[i] == visible) out.push_back(static_cast<int>(i));
    return static_cast<int>(out.size());
}

void SphereVisibility::Update(const CullingParameters& view) {
    for (size_t i = 0; i < all.size(); ++i) // as calls may make others
        if (all[i]->targetCamera == view.camera) all[i]->Look(view);
}

void SphereVisibility::Look(const CullingParameters& view) {
    std::vector<std::pair<int, bool>> changes;
    for (size_t i = 0; i < spheres.size(); ++i) {
        const auto& [position, radius] = spheres[i];
        // A sphere counts as seen while it reaches across each plane: with a radius of 2, a middle
        // 1.5 outside passes and one 2.5 outside does not.
        const bool isSeen = std::ranges::all_of(view.planes, [&](const Plane& plane) { return plane.DistanceTo(position) >= -radius; });
        if (isSeen == isVisible[i]) continue;
        isVisible[i] = isSeen;
        changes.emplace_back(static_cast<int>(i), isSeen);
    }
    // The new states are stored even if nobody listens.
    if (changes.empty() || !onStateChanged) return;
    // From here on only locals are used, since a call may destroy this object together with its
    // own function.
    const auto tell = onStateChanged; // which may end this
    for (const auto& [index, isSeen] : changes) {
        try {
            tell(index, isSeen);
        } catch (const std::exception& error) {
            Debug::LogException(error); // the picture goes on
        }
    }
}

} // namespace Engine
