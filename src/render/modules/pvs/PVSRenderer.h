#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"

namespace SrpEngine::PVS {

// A thing that is off while it is too small or hidden.
class BaseSRPSceneObject {
public:
    explicit BaseSRPSceneObject(SceneObject* go = nullptr) : go(go) {}
    virtual ~BaseSRPSceneObject() = default;

    bool IsVisible() const { return isVisible && go && go->IsActiveInHierarchy(); }
    bool IsSizeCulled() const { return isSizeCulled; }
    void SetIsSizeCulled(bool isCulled) { isSizeCulled = isCulled, UpdateVisible(); }
    bool IsOcclusionCulled() const { return isOcclusionCulled; }
    void SetIsOcclusionCulled(bool isCulled) { isOcclusionCulled = isCulled, UpdateVisible(); }
    void UpdateVisible();

protected:
    const WeakRef<SceneObject> go;
    bool isVisible = true;

    virtual void UpdateActive();

private:
    bool isSizeCulled = false, isOcclusionCulled = false;
};

// The same, but its object stays active.
class SRPMeshSceneObject final : public BaseSRPSceneObject {
public:
    explicit SRPMeshSceneObject(SceneObject& go);

private:
    const WeakRef<MeshRenderer> renderer;
    const uint32_t originalLayerMask;

    void UpdateActive() override;
};

struct PVSRenderer {
    BaseSRPSceneObject& sceneObj;

    void SetActive(bool active) const { sceneObj.SetIsOcclusionCulled(!active); }
};

} // namespace SrpEngine::PVS
