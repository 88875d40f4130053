/*
 * Keeps batches of equal things and draws each with instancing, in the passes or with the material
 * that the caller names. The light of a batch is worked out by `Light` when it is first drawn and
 * then kept in `objects`. `FollowLight` runs before each draw and empties `objects` where the
 * light has changed, which makes the draw that follows call `Light` again.
 */
#include "render/modules/instances/GPUInstances.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/modules/LayerBits.h"
#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(GPUInstances) {}

void InstancingDrawItem::Describe(TypeBuilder<InstancingDrawItem>& type) {
    type.Field("mesh", &InstancingDrawItem::mesh)
        .Field("material", &InstancingDrawItem::material)
        .Field("oddNegativeScaling", &InstancingDrawItem::oddNegativeScaling)
        .Field("matrices", &InstancingDrawItem::matrices)
        .Field("lightmapIndex", &InstancingDrawItem::lightmapIndex)
        .Field("lightmapScaleOffsets", &InstancingDrawItem::lightmapScaleOffsets)
        .Field("layer", &InstancingDrawItem::layer)
        .Field("renderingLayerMask", &InstancingDrawItem::renderingLayerMask);
}

// Keys count up and are not taken from the number of batches, so each call gets a new one. The
// owner tells in which scene's light maps the index of the item counts.
int GPUInstances::AddInstancing(InstancingDrawItem item, const SceneObject& owner) {
    Batch& batch = batches[++lastKey];
    batch.item = std::move(item), batch.owner = &owner;
    return lastKey;
}

void GPUInstances::Step() {
    pipeline.Check(!batches.empty() && !SRPEngine::GetPipelineAsset(),
                   "[SRPScene]baked Instances are missing at this quality level, as it has no renderPipeline");
}

// A given `material` takes the place of those of all batches and is drawn with its pass 0 alone.
// Otherwise each batch draws the passes of its own material that fit the tags.
void GPUInstances::Draw(PipelineContext& pipelineContext, PassTags tags, int layerMask, Material* material) {
    static const std::array instead = {ShaderTagIds::Forward, ShaderTagIds::Forward_Mid, ShaderTagIds::Forward_Low};
    if (batches.empty() || !SystemInfos::IsSupportsInstancing()) return;
    // `tags` is a copy, so the caller's own stay as they are.
    if (tags.preferred.empty() && tags.all.front() == ShaderTagIds::Forward) tags.preferred = instead;
    const CullingParameters& seen = pipelineContext.cullingResults.GetParameters();
    const uint32_t shownLayers = LayerBits::ShownAt(pipelineContext.quality->GetLevel());
    // Has to come before the loop, which lights the batches that this empties.
    FollowLight();
    pipelineContext.Record("GPUInstances", [&](CommandBuffer& buffer) {
        for (auto& [key, batch] : batches) {
            const bool isShown = seen.Shows(batch.item.layer) && layerMask & LayerMask::Bit(batch.item.layer);
            if (!isShown || !(shownLayers & batch.item.renderingLayerMask)) continue;
            // Lit only once it is shown, so a batch that no view shows costs nothing. One without
            // matrices stays empty, and its draw is skipped.
            if (!batch.objects && !batch.item.matrices.empty()) batch.Light();
            if (material)
                batch.Draw(buffer, *material, 0);
            else
                batch.Draw(buffer, tags);
        }
    });
}

// Follows the active scene, as a scene becomes active only after its batches are made, and its light changes with the hour.
void GPUInstances::FollowLight() {
    RenderSettings& settings = RenderSettings::Active();
    const bool isOther = scene != &settings;
    scene = &settings;
    // In another scene all batches are lit again, else only those whose light map has come, gone
    // or been exchanged.
    for (auto& [key, batch] : batches)
        if (isOther || batch.lightmap != batch.FindLightmap()) batch.objects = nullptr;
    std::array<float, 28> now;
    settings.GetAmbientLight().Pack(now.data());
    constexpr float visible = 1.0f / 255;
    // A step below 1/255, about 0.0039, is not worth lighting everything again. `ambient` keeps
    // the last light that was used, not the last one seen, so slow changes add up: with steps of
    // 0.001 the fourth one counts. Storing each step would let the light drift away unnoticed.
    if (std::ranges::equal(now, ambient, [](float a, float b) { return std::abs(a - b) < visible; })) return;
    ambient = now;
    // `Light` fills the surroundings only when there is a light map, so empty ones mark the
    // batches that live by this light.
    for (auto& [key, batch] : batches)
        if (batch.surroundings.IsEmpty()) batch.objects = nullptr;
}

// An index beyond the list counts as no light map, and the batch is then lit by probes. As
// `FollowLight` asks again before each draw, a light map that is loaded later is still taken.
Texture2D* GPUInstances::Batch::FindLightmap() const {
    if (item.lightmapIndex < 0 || !owner) return nullptr;
    const std::vector<LightmapData>& all = RenderSettings::BakedFor(*owner).lightmaps;
    const auto index = static_cast<size_t>(item.lightmapIndex);
    return index < all.size() ? all[index].lightmapColor.Get() : nullptr;
}

void GPUInstances::Batch::Light() {
    // Remembered so that `FollowLight` can tell when it is no longer the right one.
    lightmap = FindLightmap();
    surroundings.Clear();
    if (lightmap) {
        surroundings.EnableKeyword("LIGHTMAP_ON");
        surroundings.SetTexture("Lightmap", lightmap.Get());
        surroundings.SetVector("Lightmap_HDR", {2, 1, 0, 0});
    }
    PropertyBlock light;
    light.SetVectorArray("LightmapST", item.lightmapScaleOffsets);
    light.SetVector("LightData", {0, -1, 1, 0}); // all lamps of the view: see `Lamps` in lib/Light.glsl
    light.SetVectorArray("LightIndices", std::array<Vector4, 2>{{{0, 1, 2, 3}, {4, 5, 6, 7}}});
    std::vector<Vector3> middles;
    const Vector3 middle = item.mesh ? item.mesh->GetBounds().center : Vector3();
    // Probes are read at the middle of each thing, not at its origin, which may lie at its foot.
    // With a middle of (0, 2, 0), a thing moved by (10, 0, 5) is read at (10, 2, 5). There is one
    // place for each matrix, in the same order.
    for (const Matrix4x4& matrix : item.matrices) middles.push_back(matrix.MultiplyPoint3x4(middle));
    LightProbeUtility::SampleLightProbe(middles, light);
    objects = ObjectData::Keep(item.matrices, light.GetValues());
}

void GPUInstances::Batch::Draw(CommandBuffer& buffer, const PassTags& tags) const {
    if (!item.material || !item.material->GetShader()) return;
    tags.ForEachPass(*item.material->GetShader(), [&](int pass, uint32_t) { Draw(buffer, *item.material, pass); });
}

// Does nothing without a mesh or before the batch was lit.
void GPUInstances::Batch::Draw(CommandBuffer& buffer, Material& material, int pass) const {
    if (objects && item.mesh) buffer.DrawMeshInstanced(*item.mesh, 0, material, pass, *objects, item.oddNegativeScaling, &surroundings);
}

} // namespace SrpEngine::Modules
