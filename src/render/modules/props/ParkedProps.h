#pragma once

#include "render/modules/SRPSceneData.h"
#include "render/modules/lod/LODs.h"

namespace SrpEngine::DynLOD {

// Things of a scene that stand below another root, out of sight, while they do not matter. They keep their poses below their parents.
class ParkedProps : public LOD::ILODCulling {
public:
    void SetDirty() override {} // each frame goes by the settings as they are
    void Dispose() override {}

protected:
    ~ParkedProps() = default;

    // Once, as keys count children, and props leave their parents. Ends with the first mistake, which is logged.
    void Gather(const std::vector<int>& keys, const Modules::SRPSceneData* sceneData, const SceneObject* root);
    virtual bool IsFit(Transform&) const { return true; } // else it has logged why

    size_t GetCount() const { return props.size(); }
    Transform* Find(size_t prop) const { return props[prop].transform.Get(); } // null if it is gone
    bool IsBehindWalls(size_t prop) const;
    bool Park(size_t prop, bool isParked, const SceneObject* backRoot); // true if it has moved

private:
    struct Prop {
        WeakRef<Transform> transform, home;
        int sceneIndex;
        bool isParked = false;
    };
    std::vector<Prop> props;
    bool isGathered = false;
};

} // namespace SrpEngine::DynLOD
