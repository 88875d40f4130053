#include "render/modules/lod/LODRenderer.h"

#include "engine/graphics/Material.h"
#include "render/modules/LayerBits.h"
#include "render/modules/StaticSortingOrders.h"

namespace SrpEngine::LOD {

using Modules::LayerBits;
using Rendering::ShadowCastingMode;
using enum RenderingLayerMask;

LODRenderer::LODRenderer(int sceneIndex, int lodIndex, MeshFilter& filter, MeshRenderer& renderer, const SceneLightMapInfo& places,
                         const MaterialInfo* cheaper)
    : sceneIndex(sceneIndex), lodIndex(lodIndex), filter(&filter), renderer(&renderer), places(places),
      originalLayerMask(renderer.renderingLayerMask), originalLightmapIndex(renderer.lightmapIndex),
      originalLightmapScaleOffset(renderer.lightmapScaleOffset), originalMesh(filter.GetSharedMesh()),
      originalMat(renderer.GetSharedMaterial()) {
    if (!cheaper) return;
    if (!cheaper->lowMaterials.empty()) midMat = cheaper->lowMaterials[0];
    if (cheaper->lowMaterials.size() > 1) lowMat = cheaper->lowMaterials[1];
}

void LODRenderer::Switch(const Ref<Material>& material) {
    const Material* current = renderer->GetSharedMaterial();
    const bool isOurs = current && (current == originalMat.Get() || current == midMat.Get() || current == lowMat.Get());
    if (!material || !isOurs || current == material.Get()) return;
    renderer->SetSharedMaterial(material.Get());
    Modules::StaticSortingOrders::Instance().MaterialChanged(*renderer);
}

void LODRenderer::RevertAll() {
    RevertSharedMat();
    UseShaderMid(false);
    SetInView(true);
    UpdateShadowCaster(true);
    if (lodLevel != 0) SetSharedMesh(originalMesh.Get(), 0, 0);
}

void LODRenderer::SetSharedMesh(Mesh* mesh, int level, int lightMapIndexOffset) {
    lodLevel = level;
    if (filter->GetSharedMesh() == mesh) return;
    filter->SetSharedMesh(mesh);
    if (level == 0) {
        renderer->lightmapIndex = originalLightmapIndex;
        renderer->lightmapScaleOffset = originalLightmapScaleOffset;
    } else if (static_cast<size_t>(level) < places.lightMapInfos.size()) {
        const LightMapInfo& place = places.lightMapInfos[static_cast<size_t>(level)];
        renderer->lightmapIndex = place.lightMapIndex < 0 ? -1 : lightMapIndexOffset + place.lightMapIndex;
        renderer->lightmapScaleOffset = place.lightmapScaleOffset;
    }
}

void LODRenderer::SetActive(bool isActive, bool isForceUpdateRendering) {
    if (std::exchange(active, isActive) == isActive) return;
    if (isActive ? isForcedOff : isForceUpdateRendering) renderer->forceRenderingOff = isForcedOff = !isActive;
}

void LODRenderer::UseShaderMid(bool useMid) {
    if (std::exchange(useMidShader, useMid) != useMid) UpdateLayers();
}

void LODRenderer::SetInView(bool isInView) {
    if (std::exchange(isBehindWalls, !isInView) == isInView) UpdateLayers();
}

void LODRenderer::UpdateLayers() {
    const bool isDrawn = originalLayerMask & static_cast<uint32_t>(LayerBits::ofLevels); // else it belongs to other passes alone
    const uint32_t mask = useMidShader && isDrawn ? static_cast<uint32_t>(DefaultMidLod) : originalLayerMask;
    LayerBits::Set(*renderer, LayerBits::ofLevels, isBehindWalls ? 0 : mask);
}

bool LODRenderer::UpdateShaderLod(int level) {
    if ((level != 0 && level != 1) || useMidShader == (level == 1)) return false;
    UseShaderMid(level == 1);
    return true;
}

// A proxy that casts the shadow in its place has switched its own off.
bool LODRenderer::UpdateShadowCaster(bool isShadowCaster) {
    const bool isOurs = originalLayerMask & static_cast<uint32_t>(ShadowCaster) && renderer->shadowCastingMode != ShadowCastingMode::Off;
    const bool hasNone = active && !isShadowCaster;
    if (!isOurs || std::exchange(hasNoShadow, hasNone) == hasNone) return false;
    LayerBits::Set(*renderer, ShadowCaster, hasNone ? 0 : ~0u);
    return true;
}

} // namespace SrpEngine::LOD
