#include "render/modules/instances/GPUInstances.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/passes/ForwardLight.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(GPUInstances) {}

void InstancingDrawItem::Describe(TypeBuilder<InstancingDrawItem>& type) {
    type.Field("mesh", &InstancingDrawItem::mesh)
        .Field("material", &InstancingDrawItem::material)
        .Field("oddNegativeScaling", &InstancingDrawItem::oddNegativeScaling)
        .Field("matrices", &InstancingDrawItem::matrices)
        .Field("lightmapIndex", &InstancingDrawItem::lightmapIndex)
        .Field("lightmapScaleOffsets", &InstancingDrawItem::lightmapScaleOffsets);
}

int GPUInstances::AddInstancing(InstancingDrawItem item) {
    batches[++lastKey].item = std::move(item);
    return lastKey;
}

void GPUInstances::Draw(PipelineContext& pipelineContext) {
    if (batches.empty() || !pipelineContext.IsMainCamera() || !SystemInfos::IsSupportsInstancing()) return;
    FollowLight();
    pipelineContext.Record("GPUInstances", [this](CommandBuffer& buffer) {
        for (auto& [key, batch] : batches) {
            if (!batch.objects && !batch.item.matrices.empty()) batch.Light();
            batch.Draw(buffer);
        }
    });
}

// A scene becomes the active one only after its batches have come, and then its day goes on.
void GPUInstances::FollowLight() {
    RenderSettings& settings = RenderSettings::Active();
    const auto idOf = [](const LightmapData& data) { return data.lightmapColor ? data.lightmapColor->GetInstanceID() : 0; };
    if (scene != &settings || !std::ranges::equal(settings.lightmaps, lightmaps, {}, idOf)) {
        scene = &settings;
        lightmaps.clear();
        std::ranges::transform(settings.lightmaps, std::back_inserter(lightmaps), idOf);
        for (auto& [key, batch] : batches) batch.objects = nullptr;
    }
    std::array<float, 28> now;
    settings.GetAmbientLight().Pack(now.data());
    constexpr float visible = 1.0f / 255;
    if (std::ranges::equal(now, ambient, [](float a, float b) { return std::abs(a - b) < visible; })) return;
    ambient = now;
    for (auto& [key, batch] : batches)
        if (batch.surroundings.IsEmpty()) batch.objects = nullptr;
}

void GPUInstances::Batch::Light() {
    const std::vector<LightmapData>& all = RenderSettings::Active().lightmaps;
    const auto index = static_cast<size_t>(item.lightmapIndex);
    surroundings.Clear();
    if (item.lightmapIndex >= 0 && index < all.size() && all[index].lightmapColor) {
        surroundings.EnableKeyword("LIGHTMAP_ON");
        surroundings.SetTexture("Lightmap", all[index].lightmapColor.Get());
        surroundings.SetVector("Lightmap_HDR", {2, 1, 0, 0});
    }
    PropertyBlock light;
    light.SetVectorArray("LightmapST", item.lightmapScaleOffsets);
    std::vector<Vector3> positions;
    std::ranges::transform(item.matrices, std::back_inserter(positions), &Matrix4x4::GetPosition);
    LightProbeUtility::SampleLightProbe(positions, light);
    objects = ObjectData::Keep(item.matrices, light.GetValues());
}

void GPUInstances::Batch::Draw(CommandBuffer& buffer) const {
    if (!objects || !item.mesh || !item.material) return;
    int pass = -1;
    for (const char* name : {"Forward", "Forward_Mid", "Forward_Low"})
        if (pass < 0) pass = item.material->FindPass(name);
    buffer.DrawMeshInstanced(*item.mesh, 0, *item.material, pass, *objects, item.oddNegativeScaling, &surroundings);
}

} // namespace SrpEngine::Modules
