#include "render/modules/instances/GInstancing.h"

#include "engine/graphics/renderers/FrameMesh.h"
#include "engine/graphics/scene/RenderSettings.h"

namespace QxGame::Code {

ENGINE_DESCRIBE(GInstancing) {}

void GInstancing::SetUp(Mesh& drawn, Material& own, int lightmap) {
    mesh = &drawn, material = &own, lightmapIndex = lightmap;
    material->DisableKeyword("LIGHTMAP_ON"); // until there is one
}

void GInstancing::Add(const MeshRenderer& visible) {
    materix.push_back(visible.transform->LocalToWorld());
    lightmapOffset.push_back(visible.lightmapScaleOffset);
    layer = visible.GetLayer();
}

void GInstancing::Draw(Camera& camera) {
    if (materix.empty() || !mesh || !material) return;
    const std::vector<LightmapData>& lightmaps = RenderSettings::BakedFor(*sceneObject).lightmaps;
    const auto index = static_cast<size_t>(lightmapIndex);
    Texture2D* lightmap = lightmapIndex >= 0 && index < lightmaps.size() ? lightmaps[index].lightmapColor.Get() : nullptr;
    if (block.GetTexture("Lightmap") != lightmap) {
        material->SetKeyword("LIGHTMAP_ON", lightmap);
        block.SetTexture("Lightmap", lightmap);
        block.SetVector("Lightmap_HDR", {2, 1, 0, 0});
    }
    block.SetVectorArray("_LightmapST", lightmapOffset);
    FrameMesh& drawn = FrameMesh::Add(*mesh, 0, *material, materix);
    drawn.layer = layer;
    drawn.onlyCamera = &camera;
    drawn.shadowCastingMode = Rendering::ShadowCastingMode::Off; // the things cast their own
    drawn.SetPropertyBlock(&block);
}

} // namespace QxGame::Code
