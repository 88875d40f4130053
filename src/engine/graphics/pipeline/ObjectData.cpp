/*
 * Fills the records that tell shaders where objects are and how they are lit, and finds the
 * lightmap and reflection values that several objects can share. `Fill` writes a record per matrix
 * for a renderer, while `FillAlone` and `Keep` serve matrices without one. `FindBaked` looks up or
 * fills an entry in a list common to all ObjectData. `EndFrame` gives the entries free for the
 * next frame, so pointers from `FindBaked` must not be used beyond it.
 */
#include "engine/graphics/pipeline/ObjectData.h"

#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/device/Submission.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/ReflectionChoice.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/ForGood.h"
#include "engine/scene/LoadedScene.h"

#include <algorithm>
#include <deque>

namespace Engine {

namespace {

// Writes the rows of the matrix and those of its inverse, which come from its cofactors.
void FillMatrices(const Matrix4x4& matrix, ObjectRecord& record) {
    // The matrix lies column by column, the record row by row. The fourth row is left out and
    // taken to be 0 0 0 1.
    const float* m = matrix.values;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column) record.toWorld[4 * row + column] = m[row + 4 * column];

    float* to = record.toObject;
    to[0] = m[5] * m[10] - m[9] * m[6], to[1] = m[8] * m[6] - m[4] * m[10], to[2] = m[4] * m[9] - m[8] * m[5];
    to[4] = m[9] * m[2] - m[1] * m[10], to[5] = m[0] * m[10] - m[8] * m[2], to[6] = m[8] * m[1] - m[0] * m[9];
    to[8] = m[1] * m[6] - m[5] * m[2], to[9] = m[4] * m[2] - m[0] * m[6], to[10] = m[0] * m[5] - m[4] * m[1];
    // Expanded along the first column. A matrix that scales by 2 and moves to x = 6 has 4 in
    // `to[0]` and a determinant of 8, so its first row becomes 0.5 0 0 -3, which takes 6 back to
    // 0. A determinant of 0 gives zeros instead of a division by zero.
    const float determinant = m[0] * to[0] + m[1] * to[1] + m[2] * to[2], scale = determinant != 0 ? 1 / determinant : 0;
    for (int row = 0; row < 3; ++row) {
        float* r = to + 4 * row;
        r[0] *= scale, r[1] *= scale, r[2] *= scale;
        r[3] = -(r[0] * m[12] + r[1] * m[13] + r[2] * m[14]);
    }
}

// A lightmap with reflections, as shaders find them.
struct Baked {
    const RenderSettings* settings; // whose lightmap
    int lightmap;
    ReflectionChoice reflections;
    ShaderValues values;
};
// A deque, because `emplace_back` leaves the other elements in place, and `FindBaked` hands out
// pointers to their values.
auto& baked = ForGood<std::deque<Baked>>(); // those of this frame first; their memory and values serve again
size_t used = 0;

void SetVector(ShaderValues& values, int id, const Vector4& vector) { values.SetNumbers(id, {&vector.x, 4}); }

struct ReflectionNames {
    int texture, hdr, boxMin, boxMax, position;

    explicit ReflectionNames(const std::string& name)
        : texture(ShaderNames::Id(name)), hdr(ShaderNames::Id(name + "_HDR")), boxMin(ShaderNames::Id(name + "_BoxMin")),
          boxMax(ShaderNames::Id(name + "_BoxMax")), position(ShaderNames::Id(name + "_ProbePosition")) {}

    void Set(ShaderValues& values, const ReflectionProbe& probe, float weight) const {
        const Bounds box = probe.GetBounds();
        const Vector3 min = box.GetMin(), max = box.GetMax(), middle = probe.transform->GetPosition();
        values.SetTexture(texture, probe.texture.Get());
        SetVector(values, hdr, {probe.intensity, 1, 0, 0});
        // The fourth number carries this probe's share in the mix.
        SetVector(values, boxMin, {min.x, min.y, min.z, weight});
        SetVector(values, boxMax, {max.x, max.y, max.z, 0});
        SetVector(values, position, {middle.x, middle.y, middle.z, 0});
    }
};

void FillBaked(Baked& entry) {
    static const int lightmapOn = ShaderNames::Id("LIGHTMAP_ON"), lightmap = ShaderNames::Id("Lightmap"),
                     hdr = ShaderNames::Id("Lightmap_HDR");
    static const ReflectionNames first("SpecCube0"), second("SpecCube1");
    const std::vector<LightmapData>& lightmaps = entry.settings->lightmaps;
    const auto index = static_cast<size_t>(entry.lightmap);
    // An index beyond the list or a missing texture counts as no lightmap. Keyword and texture are
    // set in either case, as the entry may hold older ones.
    const bool hasLightmap = entry.lightmap >= 0 && index < lightmaps.size() && lightmaps[index].lightmapColor;
    entry.values.SetKeyword(lightmapOn, hasLightmap);
    entry.values.SetTexture(lightmap, hasLightmap ? lightmaps[index].lightmapColor.Get() : nullptr);
    if (hasLightmap) SetVector(entry.values, hdr, {2, 1, 0, 0});
    const auto& [probes, weight] = entry.reflections;
    if (probes[0]) first.Set(entry.values, *probes[0], weight);
    // The shares add up to 1: a weight of 0.75 leaves 0.25 for the second probe.
    if (probes[1]) second.Set(entry.values, *probes[1], 1 - weight);
}

// Asked once per ObjectData, so that `FindBaked` need not look for a renderer's own settings while
// no other loaded scene has lightmaps.
bool IsBakedBeside(const RenderSettings& active) {
    return std::ranges::any_of(LoadedScene::All(), [&](const auto& scene) {
        const auto* settings = Cast<RenderSettings>(scene->settings.Get());
        return settings && settings != &active && !settings->lightmaps.empty();
    });
}

} // namespace

ObjectData::ObjectData(const CullingResults& results, int wanted)
    : results(results), wanted(wanted), settings(RenderSettings::Active()), isBakedBeside(IsBakedBeside(settings)) {
    settings.GetAmbientLight().Pack(ambient);
    if (const int sun = results.GetMainLightIndex(); sun >= 0) sunLayers = results.GetVisibleLights()[static_cast<size_t>(sun)].layers;
}

// `records` needs room for each matrix, and for one even if there are none, as the first record is
// filled regardless. Lights and probes are chosen by the one box, so all instances share them.
void ObjectData::Fill(const Renderer& renderer, const LightmapPlace& lightmap, const Bounds& box, std::span<const Matrix4x4> matrices,
                      ObjectRecord* records) const {
    ObjectRecord& record = records[0];
    const bool hasLightmap = wanted & PerObjectData::Lightmaps && lightmap.index >= 0;
    const Vector4 whole = {1, 1, 0, 0}, &scaleOffset = hasLightmap ? lightmap.scaleOffset : whole;
    std::copy_n(&scaleOffset.x, 4, record.lightmapST);
    const float* light = wanted & PerObjectData::LightProbe ? renderer.FindProbeLight(settings.lightProbes, box.center) : nullptr;
    std::copy_n(light ? light : ambient, 28, record.sh);
    const bool hasLights = wanted & (PerObjectData::LightData | PerObjectData::LightIndices);
    record.lightData[1] = hasLights ? static_cast<float>(results.GetLightsAt(box, renderer.GetLayer(), record.lightIndices)) : 0;
    // 1 if no light data is wanted or the main light's layers include the renderer's, else 0.
    record.lightData[2] = !hasLights || sunLayers & LayerMask::Bit(renderer.GetLayer()) ? 1.0f : 0.0f;
    renderer.FillRecord(record);
    // Copied before the matrices are written, or each record would end up with the first one's.
    for (size_t i = 1; i < matrices.size(); ++i) records[i] = record;
    for (size_t i = 0; i < matrices.size(); ++i) FillMatrices(matrices[i], records[i]);
}

const ShaderValues* ObjectData::FindBaked(const Renderer& renderer, int lightmapIndex, const Bounds& box) const {
    // All negative indices become -1, so that they find the same entry.
    const int lightmap = wanted & PerObjectData::Lightmaps ? std::max(lightmapIndex, -1) : -1;
    const ReflectionChoice reflections =
        wanted & PerObjectData::ReflectionProbes ? ReflectionChoice::For(renderer, box) : ReflectionChoice();
    if (lightmap < 0 && !reflections.probes[0]) return nullptr;
    const bool isAsked = isBakedBeside && lightmap >= 0 && renderer.sceneObject;
    const RenderSettings* from = isAsked ? &RenderSettings::BakedFor(*renderer.sceneObject) : &settings;
    const auto isSame = [&](const Baked& entry) {
        return entry.settings == from && entry.lightmap == lightmap && entry.reflections == reflections;
    };
    const auto end = baked.begin() + static_cast<ptrdiff_t>(used);
    if (const auto known = std::find_if(baked.begin(), end, isSame); known != end) return &known->values;
    if (used == baked.size()) baked.emplace_back();
    Baked& entry = baked[used++];
    // An entry from an earlier frame with the same key is just refilled. For another key the
    // values start empty, as `FillBaked` skips a missing probe and the old one would stay.
    if (!isSame(entry)) entry = {from, lightmap, reflections, {}};
    FillBaked(entry);
    return &entry.values;
}

bool ObjectData::HasBlock(const Renderer& renderer) { return !renderer.block.IsEmpty(); }

void ObjectData::FillAlone(std::span<const Matrix4x4> matrices, std::span<ObjectRecord> records) {
    ObjectRecord common;
    RenderSettings::Active().GetAmbientLight().Pack(common.sh);
    for (size_t i = 0; i < matrices.size(); ++i) {
        records[i] = common;
        FillMatrices(matrices[i], records[i]);
    }
}

// The overrides follow `FillAlone`, so that they win over its values. The ambient light is that of
// the moment of the call; later changes don't reach the buffer.
Ref<GraphicsBuffer> ObjectData::Keep(std::span<const Matrix4x4> matrices, const ShaderValues& values) {
    std::vector<ObjectRecord> records(matrices.size());
    FillAlone(matrices, records);
    for (size_t i = 0; i < records.size(); ++i) Submission::Override(records[i], values, i);
    const Ref<GraphicsBuffer> kept =
        New<GraphicsBuffer>(static_cast<int>(records.size()), static_cast<int>(sizeof(ObjectRecord)), GraphicsBuffer::Kind::Constant);
    kept->SetData(std::as_bytes(std::span(records)));
    return kept;
}

void ObjectData::EndFrame() {
    // With 5 entries of which 3 were used, the last 2 are emptied. The first 3 keep their values,
    // ready to be refilled if the next frame asks for the same.
    for (size_t i = used; i < baked.size(); ++i) baked[i].values.Clear(); // and let go of their textures
    used = 0;
}

} // namespace Engine
