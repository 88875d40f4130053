/*
 * Records how one renderer should look to the main camera and turns that into an entry in the
 * view's choices. The setters only store state, and nothing takes effect until `Choose` reads it.
 * A renderer with nothing to change gets no entry.
 */
#include "render/modules/lod/LODRenderer.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "render/modules/LayerBits.h"
#include "render/modules/SRPSceneData.h"

namespace SrpEngine::LOD {

using Modules::LayerBits;
using enum RenderingLayerMask;

LODRenderer::LODRenderer(int sceneIndex, int lodIndex, MeshFilter& filter, MeshRenderer& renderer, const Matrix4x4& place, bool isWall,
                         const SceneLightMapInfo& lightMaps, const MaterialInfo* cheaper)
    : sceneIndex(sceneIndex), lodIndex(lodIndex), filter(&filter), renderer(&renderer), fullMesh(filter.GetSharedMesh()), place(place),
      isWall(isWall), lightMaps(lightMaps), cheaper(cheaper) {}

// The validity test comes first because the other tests use the pointers that it checks.
bool LODRenderer::IsAsKnown() const {
    return !IsInValid() && renderer->GetEnabled() && renderer->sceneObject->IsActiveInHierarchy() &&
           filter->GetSharedMesh() == fullMesh.Get() && renderer->transform->LocalToWorld() == place;
}

bool LODRenderer::HidesLess(const Camera& camera) const {
    if (!isWall) return false;
    // `IsAsKnown` also guards the rest of this line, which would otherwise use a renderer that may
    // be gone.
    return !IsAsKnown() || renderer->forceRenderingOff || !(LayerMask::Bit(renderer->GetLayer()) & camera.cullingMask) ||
           !Modules::SceneThings::IsSolid(*renderer);
}

void LODRenderer::RevertAll() {
    active = isShadowCaster = true;
    isHidden = useMidShader = false;
    RevertSharedMat();
    SetSharedMesh(nullptr, 0, 0);
}

void LODRenderer::SetSharedMesh(Mesh* reduced, int level, int lightMapIndexOffset) {
    mesh = reduced;
    lodLevel = level;
    lightMapOffset = lightMapIndexOffset;
}

void LODRenderer::Choose(ViewChoices& choices) const {
    // The cheaper material applies only while the renderer still has the one it was meant to
    // replace. `cheaper` can't be null here, since `material` is set from it alone.
    const bool isCheaper = material && cheaper->originalMaterial == renderer->GetSharedMaterial();
    const bool isFar = useMidShader && GetLayerMask() & static_cast<uint32_t>(LayerBits::ofLevels); // else it belongs to other passes alone
    if (active && !isHidden && isShadowCaster && !isFar && !isCheaper && !mesh) return;
    ViewChoice& choice = choices.For(*renderer);
    if (isFar) choice.withoutLayers |= static_cast<uint32_t>(Default), choice.withLayers |= static_cast<uint32_t>(DefaultMidLod);
    if (!isShadowCaster) LayerBits::LeaveOut(choice, ShadowCaster);
    if (isHidden) LayerBits::LeaveOut(choice, LayerBits::ofCameras);
    if (!active) LayerBits::LeaveOut(choice, RenderingLayerMask{~0u});
    if (isCheaper) choice.material = material;
    if (!mesh) return;
    choice.mesh = mesh;
    // The renderer's own lightmap stands in when the data have none for this level.
    choice.lightmapIndex = renderer->lightmapIndex;
    choice.lightmapScaleOffset = renderer->lightmapScaleOffset;
    if (static_cast<size_t>(lodLevel) >= lightMaps.lightMapInfos.size()) return;
    const LightMapInfo& own = lightMaps.lightMapInfos[static_cast<size_t>(lodLevel)];
    // Indices in the data count from the start of their own block: with an offset of 4, index 1
    // becomes 5. A negative one stays -1, without the offset.
    choice.lightmapIndex = own.lightMapIndex < 0 ? -1 : lightMapOffset + own.lightMapIndex;
    choice.lightmapScaleOffset = own.lightmapScaleOffset;
}

} // namespace SrpEngine::LOD
