/*
 * Swaps mesh renderers for GPU instances and back: the constructor registers an instance for each
 * and disables the renderer, the destructor removes the instances by their keys and enables the
 * renderers again.
 */
#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/instances/GPUInstances.h"

// While it exists, these things are drawn as baked ones.
class BakedInstances {
public:
    explicit BakedInstances(std::span<Engine::MeshRenderer* const> things) : things(things.begin(), things.end()) {
        for (Engine::MeshRenderer* thing : things) {
            const Engine::Matrix4x4& place = thing->transform->LocalToWorld();
            keys.push_back(SrpEngine::Modules::GPUInstances::Instance().AddInstancing(
                {thing->GetComponent<Engine::MeshFilter>()->GetSharedMesh(), thing->GetSharedMaterial(), place.Mirrors(), {place}},
                *thing->sceneObject));
            // Else the thing would be drawn twice, by its renderer and as an instance.
            thing->SetEnabled(false);
        }
    }
    ~BakedInstances() {
        for (const int key : keys) SrpEngine::Modules::GPUInstances::Instance().RemoveInstancing(key);
        for (Engine::MeshRenderer* thing : things) thing->SetEnabled(true);
    }
    // A copy would remove the same keys a second time.
    BakedInstances(const BakedInstances&) = delete;

private:
    // Plain pointers: the renderers must outlive this object, whose destructor still uses them.
    std::vector<Engine::MeshRenderer*> things;
    std::vector<int> keys;
};
