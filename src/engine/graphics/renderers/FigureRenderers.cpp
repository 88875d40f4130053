#include "engine/graphics/renderers/FigureRenderers.h"

namespace Engine {

// Searches again when none of the known ones is in use, because the figure may wear something else now.
void FigureRenderers::Find(const Component& figure) {
    const auto isUsed = [](const WeakRef<Renderer>& renderer) {
        return renderer && renderer->GetEnabled() && renderer->sceneObject->IsActiveInHierarchy();
    };
    if (std::ranges::any_of(renderers, isUsed)) return;
    const std::vector<Renderer*> found = figure.GetComponentsInChildren<Renderer>(true);
    renderers.assign(found.begin(), found.end());
}

} // namespace Engine
