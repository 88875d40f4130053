/*
 * Ties a layer of a terrain to an object of the scene, chooses the renderer that draws it, and
 * reads holes from its mask. SetLayerObject writes the object's path both into the layer and onto
 * the proxy on the object; GetLayerObject uses that path to find the object again once the weak
 * reference is empty. The lookup runs in the stored scene, so SetScene or SetLayerObject has to
 * come first. A renderer, once made, stays until DeleteTerrainRenderer, whatever drawDrivenType
 * becomes meanwhile.
 */
#include "render/terrain/TerrainLayer.h"

#include "core/files/PathUtilities.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/device/PixelFormat.h"
#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/terrain/TerrainLayerMeshRendererCPU.h"
#include "render/terrain/TerrainLayerRendererCPU.h"
#include "render/terrain/TerrainLayerRendererCPUInstance.h"
#include "render/terrain/TerrainLayerRendererGPU.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(TerrainLayerObjectProxy) { type.Field("orignalLayerPath", &TerrainLayerObjectProxy::orignalLayerPath); }

// Compares the path stored on the proxy, not the object's present place, so an object that was
// renamed or moved after SetLayerObject is still found. The first match wins.
SceneObject* TerrainLayerObjectProxy::SearchLayerObject(Scene scene, std::string_view layerPath) {
    for (const Ref<SceneObject>& root : scene.GetRootSceneObjects())
        for (const auto* proxy : root->GetComponentsInChildren<TerrainLayerObjectProxy>())
            if (proxy->orignalLayerPath == layerPath) return proxy->sceneObject;
    return nullptr;
}

ENGINE_DESCRIBE(TerrainObjectLayer) { type.Field("layerPath", &TerrainObjectLayer::layerPath); }

SceneObject* TerrainObjectLayer::GetLayerObject() {
    // A failed search leaves the reference empty, so the next call searches again.
    if (!layerObject && !layerPath.empty()) layerObject = scene.Find(layerPath);
    return layerObject.Get();
}

void TerrainObjectLayer::SetLayerObject(SceneObject* object) {
    layerObject = object;
    layerPath = object ? Client::PathUtilities::GetSceneObjectHierarchyPath(*object) : "";
    // Null clears the object and the path but leaves the scene as it was.
    if (!object) return;
    scene = object->GetScene();
    object->GetOrAddComponent<TerrainLayerObjectProxy>()->orignalLayerPath = layerPath;
}

void TerrainObjectLayer::SetScene(Scene newScene) {
    // The object belongs to the old scene. Dropping it makes the next GetLayerObject look up the
    // same path in the new one.
    if (scene != newScene) layerObject = nullptr;
    scene = newScene;
}

RenderTexture& PaintedTexture::GetTarget(Texture2D& texture) {
    // Until Release, later calls return this same copy, whichever texture they pass.
    if (!target) {
        target =
            RenderTexture::GetTemporary({.width = texture.width, .height = texture.height, .colorFormat = RenderTextureFormat::ARGB32});
        Graphics::CopyTexture(texture, 0, 0, *target, 0, 0);
    }
    return *target;
}

void PaintedTexture::TakeOver(Texture2D& texture, int x, int y, int width, int height) const {
    if (!target) return;
    // ReadPixels takes its pixels from the active render texture, so the copy becomes active for
    // the call and the former one is put back afterwards.
    const Ref<RenderTexture> before = std::exchange(RenderTexture::active, target);
    texture.ReadPixels({static_cast<float>(x), static_cast<float>(y), static_cast<float>(width), static_cast<float>(height)}, x, y);
    RenderTexture::active = before;
    texture.Apply(false);
}

void PaintedTexture::Release() {
    if (target) RenderTexture::ReleaseTemporary(target.Get());
    target = nullptr;
}

ENGINE_DESCRIBE(TerrainLayer) {
    type.Field("splatIdTexture", &TerrainLayer::splatIdTexture)
        .Field("splatControlTexture", &TerrainLayer::splatControlTexture)
        .Field("maskTexture", &TerrainLayer::maskTexture)
        .Field("terrainTransition", &TerrainLayer::terrainTransition)
        .Field("drawDrivenType", &TerrainLayer::drawDrivenType);
}

TerrainLayer::TerrainLayer() = default;
TerrainLayer::~TerrainLayer() = default;

void TerrainLayer::TryCreateTerrainRenderer(SRPTerrainData& terrainData) {
    if (terrainRenderer || drawDrivenType == TerrainDrawDrivenType::None) return;
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    const PatchSetting* setting = asset ? &asset->GetTerrainSetting().patch : nullptr;
    const Material* material = terrainData.overrideMaterial.Get();
    using Renderer = TerrainLayerRenderer;
    // True if the shader can place patches by their draw but not by what kernels wrote, which
    // rules out the GPU renderer for this material.
    const bool isByDrawAlone = material && Renderer::Knows(*material, Renderer::byDraw) && !Renderer::Knows(*material, Renderer::byKernels);
    // The order matters. CPUDriven always means the object's mesh. A material that knows only
    // byDraw comes before the GPU test, but only while its patches fit the constant buffer.
    // Without a pipeline asset `setting` is null, so the choice falls through to the instanced
    // renderer.
    if (drawDrivenType == TerrainDrawDrivenType::CPUDriven)
        terrainRenderer = std::make_unique<TerrainLayerMeshRendererCPU>(*this, terrainData);
    else if (isByDrawAlone && TerrainLayerRendererCPU::HasRoomFor(terrainData))
        terrainRenderer = std::make_unique<TerrainLayerRendererCPU>(*this, terrainData);
    else if (setting && setting->useGPUDriven && setting->cullingShader && SystemInfos::IsSupportComputeShader())
        terrainRenderer = std::make_unique<TerrainLayerRendererGPU>(*this, terrainData);
    else
        terrainRenderer = std::make_unique<TerrainLayerRendererCPUInstance>(*this, terrainData);
    terrainRenderer->TryUpdateTerrainCollider(); // things that arrive with the scene need ground
}
void TerrainLayer::DeleteTerrainRenderer() { terrainRenderer.reset(); }

std::vector<bool> TerrainLayer::FindHoles(Texture2D* mask, int cells) {
    constexpr float least = 0.5f; // what shaders draw
    const auto isMissing = [](const Color& color) { return color.a < least; };
    const bool isReadable = mask && mask->IsReadable() && !PixelFormat::Of(mask->format).Is(PixelFormat::Compressed);
    // A mask without any missing pixel gives an empty list rather than one full of false, so
    // callers can compare and store it cheaply.
    if (!isReadable || std::ranges::none_of(mask->GetPixels(), isMissing)) return {};
    std::vector<bool> holes;
    // Samples at the middle of a cell: with 4 cells, cell 0 gives 0.125 and cell 3 gives 0.875.
    const auto middle = [&](int cell) { return (static_cast<float>(cell) + 0.5f) / static_cast<float>(cells); };
    for (int z = 0; z < cells; ++z)
        for (int x = 0; x < cells; ++x) holes.push_back(isMissing(mask->Sample(middle(x), middle(z))));
    return holes;
}

} // namespace SrpEngine::Terrain
