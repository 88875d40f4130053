#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "render/modules/SRPSceneData.h"
#include "render/modules/lod/LODs.h"

namespace SrpEngine::DynLOD {

// Things of a scene that the main camera leaves out while they do not matter to it.
class HiddenProps : public LOD::ILODCulling {
public:
    void SetDirty() override {} // each frame reads the current settings
    void Dispose() override {}

protected:
    ~HiddenProps() = default;

    // Runs once, as keys count children, which scripts may remove later. Logs the first mistake and ends there.
    void Gather(const std::vector<int>& keys, const Modules::SRPSceneData* sceneData, const SceneObject* root);
    virtual bool IsFit(Transform&) const { return true; } // false: it has logged why

    size_t GetCount() const { return props.size(); }
    Transform* Find(size_t prop) const { return props[prop].transform.Get(); } // null if it is gone
    bool IsBehindWalls(size_t prop) const;
    void LeaveOut(size_t prop, ViewChoices& choices) const;

private:
    struct Prop {
        WeakRef<Transform> transform;
        int sceneIndex;
        std::vector<WeakRef<Renderer>> renderers;
    };
    std::vector<Prop> props;
    bool isGathered = false;
};

} // namespace SrpEngine::DynLOD
