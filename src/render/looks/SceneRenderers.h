#pragma once

#include "render/looks/KestromRenderer.h"

namespace Client {

// Stands above what belongs to the scenery, for those who change the looks of all of it.
class SceneRenderers final : public ScriptBehaviour {
    ENGINE_TYPE(SceneRenderers, ScriptBehaviour)

public:
    static const std::vector<SceneRenderers*>& Instances() { return instances; } // in the order in which they woke

    // Inactive ones, too. Those that come later are left out, those that went are none.
    const std::vector<WeakRef<Kestrom::KestromRenderer>>& Renderers();

private:
    static inline std::vector<SceneRenderers*> instances;
    std::optional<std::vector<WeakRef<Kestrom::KestromRenderer>>> renderers;

    void OnCreate() override { instances.push_back(this); }
    void OnDestroy() override { std::erase(instances, this); }
};

} // namespace Client
