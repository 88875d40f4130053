/*
 * Searches the children for renderers once and keeps the result, even an empty one, as the
 * optional tells whether it has searched.
 */
#include "render/looks/SceneRenderers.h"

namespace Client {

ENGINE_DESCRIBE(SceneRenderers) {}

const std::vector<WeakRef<Kestrom::KestromRenderer>>& SceneRenderers::Renderers() {
    if (!renderers) {
        const auto found = GetComponentsInChildren<Kestrom::KestromRenderer>(true);
        renderers.emplace(found.begin(), found.end());
    }
    return *renderers;
}

} // namespace Client
