#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/ViewChoices.h"

namespace SrpEngine::PVS {

// A thing that is switched off while it is too small or hidden.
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

// A mesh that only the main camera leaves out while it is off. If it is hidden, not too small, it still casts its shadow.
class SRPMeshSceneObject final : public BaseSRPSceneObject {
public:
    explicit SRPMeshSceneObject(SceneObject& go);
    ~SRPMeshSceneObject() override { std::erase(leftOut, this); }
    SRPMeshSceneObject(const SRPMeshSceneObject&) = delete;

    static void ChooseAll(ViewChoices& choices);

private:
    static inline std::vector<const SRPMeshSceneObject*> leftOut;
    const WeakRef<MeshRenderer> renderer;

    void UpdateActive() override;
};

struct PVSRenderer {
    BaseSRPSceneObject& sceneObj;

    void SetActive(bool active) const { sceneObj.SetIsOcclusionCulled(!active); }
};

} // namespace SrpEngine::PVS
