#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/ViewChoices.h"
#include "render/modules/lod/SceneLODsData.h"

namespace SrpEngine::LOD {

// The way in which the main camera draws a renderer. The renderer itself stays as it is.
class LODRenderer {
public:
    const int sceneIndex, lodIndex;

    // `place` is where the data know it. Its levels are those of the mesh that it has now.
    LODRenderer(int sceneIndex, int lodIndex, MeshFilter& filter, MeshRenderer& renderer, const Matrix4x4& place, bool isWall,
                const SceneLightMapInfo& lightMaps, const MaterialInfo* cheaper);

    bool IsInValid() const { return !filter || !renderer || !fullMesh; }
    bool IsAsKnown() const;                     // else it is gone, off, moved or changed, and is drawn normally
    bool HidesLess(const Camera& camera) const; // than the data know: a wall that is not there, or see-through
    bool IsActive() const { return active; }
    bool IsInView() const { return !isHidden; }
    int GetLodLevel() const { return mesh ? lodLevel : 0; }
    Mesh* GetSharedMesh() const { return mesh ? mesh.Get() : fullMesh.Get(); }
    MeshFilter* GetFilter() const { return filter.Get(); }
    Vector3 GetPosition() const { return renderer->transform->GetPosition(); }
    uint32_t GetLayerMask() const { return renderer->GetDrawnLayers(); }

    void SwitchMidMat() { material = Cheaper(0); }
    void SwitchLowMat() { material = Cheaper(1); }
    void RevertSharedMat() { material = nullptr; }
    void RevertAll();
    void SetSharedMesh(Mesh* reduced, int level, int lightMapIndexOffset); // null: its own
    void SetActive(bool isActive) { active = isActive; }                   // else neither it nor its shadow is drawn
    void SetInView(bool isInView) { isHidden = !isInView; }                // else only its shadow is
    void UseShaderMid(bool useMid) { useMidShader = useMid; }              // drawn by the passes for things far away
    void UpdateShadowCaster(bool isOn) { isShadowCaster = isOn; }          // of those that cast any

    void Choose(ViewChoices& choices) const; // while it is as known

private:
    WeakRef<MeshFilter> filter;
    WeakRef<MeshRenderer> renderer;
    WeakRef<Mesh> fullMesh;
    const Matrix4x4 place;
    const bool isWall;
    const SceneLightMapInfo& lightMaps;
    const MaterialInfo* const cheaper;
    bool active = true, isHidden = false, isShadowCaster = true, useMidShader = false;
    int lodLevel = 0, lightMapOffset = 0;
    WeakRef<Mesh> mesh; // these two are null while it has its own
    WeakRef<Material> material;

    Material* Cheaper(size_t index) const {
        return cheaper && index < cheaper->lowMaterials.size() ? cheaper->lowMaterials[index].Get() : material.Get();
    }
};

} // namespace SrpEngine::LOD
