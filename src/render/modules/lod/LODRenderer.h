#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/lod/SceneLODsData.h"

namespace SrpEngine::LOD {

// A renderer whose detail changes. It remembers what the scene gave it, and gets that back, except what others have changed meanwhile.
class LODRenderer {
public:
    const int sceneIndex, lodIndex;

    LODRenderer(int sceneIndex, int lodIndex, MeshFilter& filter, MeshRenderer& renderer, const SceneLightMapInfo& places,
                const MaterialInfo* cheaper);

    bool IsInValid() const { return !filter || !renderer || !originalMesh; }
    bool IsSwitchedOn() const { return renderer->GetEnabled() && renderer->sceneObject->IsActiveInHierarchy(); }
    bool IsActive() const { return active; }
    int GetLodLevel() const { return lodLevel; }
    Mesh* GetSharedMesh() const { return filter->GetSharedMesh(); }
    Mesh* GetOriginalMesh() const { return originalMesh.Get(); }
    MeshFilter* GetFilter() const { return filter.Get(); }
    Vector3 GetPosition() const { return renderer->transform->GetPosition(); }
    uint32_t GetLayerMask() const { return originalLayerMask; }
    Material* GetMidMaterial() const { return midMat.Get(); }
    Material* GetLowMaterial() const { return lowMat.Get(); }

    void SwitchMidMat() { Switch(midMat); }
    void SwitchLowMat() { Switch(lowMat); }
    void RevertSharedMat() { Switch(originalMat); }
    void RevertAll(); // but whether it shows
    void SetSharedMesh(Mesh* mesh, int level, int lightMapIndexOffset);
    // Hiding takes effect only with `isForceUpdateRendering`.
    void SetActive(bool isActive, bool isForceUpdateRendering);
    void SetInView(bool isInView);                // no camera draws what is hidden, but its shadow and its mirror image stay
    void UseShaderMid(bool useMid);               // drawn by the passes for things far away
    bool UpdateShaderLod(int level);              // the same by number; true if it changed. Others than 0 and 1 leave it
    bool UpdateShadowCaster(bool isShadowCaster); // of those that the scene lets cast shadows; hidden ones always do

private:
    WeakRef<MeshFilter> filter;
    WeakRef<MeshRenderer> renderer;
    const SceneLightMapInfo& places;
    const uint32_t originalLayerMask;
    const int originalLightmapIndex;
    const Vector4 originalLightmapScaleOffset;
    Ref<Mesh> originalMesh;
    Ref<Material> originalMat, midMat, lowMat;
    bool active = true, useMidShader = false, isBehindWalls = false, isForcedOff = false, hasNoShadow = false;
    int lodLevel = 0;

    void Switch(const Ref<Material>& material);
    void UpdateLayers();
};

} // namespace SrpEngine::LOD
