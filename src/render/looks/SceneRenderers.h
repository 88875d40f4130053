#pragma once

#include "render/looks/KestromRenderer.h"

namespace Client {

// Marks the root of the scenery, for code that changes the looks of all of it.
class SceneRenderers final : public ScriptBehaviour {
    ENGINE_TYPE(SceneRenderers, ScriptBehaviour)

public:
    static const std::vector<SceneRenderers*>& Instances() { return instances; } // in the order in which they woke

    // Includes inactive ones. Renderers that are added after the first call are missing; destroyed ones are null.
    const std::vector<WeakRef<Kestrom::KestromRenderer>>& Renderers();

private:
    static inline std::vector<SceneRenderers*> instances;
    std::optional<std::vector<WeakRef<Kestrom::KestromRenderer>>> renderers;

    void OnCreate() override { instances.push_back(this); }
    void OnDestroy() override { std::erase(instances, this); }
};

} // namespace Client
