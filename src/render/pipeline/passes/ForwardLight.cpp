/*
 * Publishes the lights from a camera's culling results as shader globals, and fills property
 * blocks with light, ambient probes and reflections for things that are not drawn as renderers.
 * Execute resets the globals when monitor rendering begins and when the pipeline is disposed, and
 * sets them anew for each camera. The lamp count is kept in a static, so a block filled by
 * UpdateMaterialBlock describes the camera that was set up last.
 */
#include "render/pipeline/passes/ForwardLight.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/pipeline/passes/ShaderConstants.h"

namespace SrpEngine {

namespace {

const PropertyName mainDirection("_MainLightDirection"), mainColor("_MainLightColor"), mainIntensity("_MainLightInstensity"),
    additionalCount("_AdditionalLightsCount"), hasAdditional(ShaderKeywordStrings::AdditionalLightsPixel),
    isSubtractive(ShaderKeywordStrings::MixedLightingSubtractive);

Vector4 ToVector(const Vector3& v, float w) { return {v.x, v.y, v.z, w}; }

} // namespace

void ForwardLight::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::MonitorRenderBegin || step == ProcessStep::PipelineDispose) return ClearLights();
    if (step == ProcessStep::CamerRender) UseResults(pipelineContext, pipelineContext.cullingResults);
}

void ForwardLight::UseResults(PipelineContext& pipelineContext, const CullingResults& results) {
    // Results and main light index go into the context first, because SetupAdditionalLights reads
    // both from there. A negative index means that no main light is visible.
    pipelineContext.cullingResults = results;
    const int main = pipelineContext.mainLightIndex = results.GetMainLightIndex();
    if (main >= 0) SetupMainLight(results.GetVisibleLights()[static_cast<size_t>(main)]);
    SetupAdditionalLights(pipelineContext);
}

void ForwardLight::ClearLights() {
    auto& globals = Shader::Globals();
    // The globals outlive a frame, so they are zeroed lest shaders go on using old lights.
    for (const PropertyName name : {additionalCount, mainDirection, mainColor}) globals.SetVector(name, {});
    for (const PropertyName keyword : {hasAdditional, isSubtractive}) globals.DisableKeyword(keyword);
}

void ForwardLight::SetupMainLight(const VisibleLight& visible) {
    auto& globals = Shader::Globals();
    const Light& light = *visible.light;
    globals.SetVector(mainDirection, visible.GetPlace());
    globals.SetColor(mainColor, visible.finalColor);
    globals.SetFloat(mainIntensity, light.intensity);
    // All three must hold: the light is mixed, baked as subtractive, and casts shadows.
    if (light.bakingOutput.isMixed && light.bakingOutput.isSubtractive && light.shadows != LightShadows::None)
        globals.EnableKeyword(isSubtractive);
}

void ForwardLight::SetupAdditionalLights(PipelineContext& pipelineContext) {
    // The count goes to three places: the static for property blocks, the context, and the
    // shaders. With 3 lamps the keyword is on and the vector is (3, 0, 0, 0); with 0 the keyword
    // goes off.
    const int count = additionalLightCount = pipelineContext.cullingResults.SetLamps(pipelineContext.mainLightIndex);
    pipelineContext.additionalLightCount = count;
    Shader::Globals().SetKeyword(hasAdditional, count > 0);
    Shader::Globals().SetVector(additionalCount, {static_cast<float>(count), 0, 0, 0});
}

void ForwardLight::UpdateMaterialBlock(PropertyBlock& block) {
    static const PropertyName indices("LightIndices"), data("LightData");
    // Entry n simply names lamp n, for the first eight lamps.
    constexpr std::array<Vector4, 2> first8 = {{{0, 1, 2, 3}, {4, 5, 6, 7}}};
    block.SetVectorArray(indices, first8);
    block.SetVector(data, {0, static_cast<float>(additionalLightCount), 1, 0});
}

void LightProbeUtility::SampleLightProbe(std::span<const Vector3> positions, PropertyBlock& properties) {
    constexpr size_t vectors = 7;
    // The order must match the one in which Pack writes its vectors, since they are paired by
    // index.
    static const std::array<PropertyName, vectors> names = {"SHAr", "SHAg", "SHAb", "SHBr", "SHBg", "SHBb", "SHC"};
    // Being static, the lists keep their memory between calls. They have to be emptied first, or
    // instances of the last call would come before the new ones.
    static std::array<std::vector<Vector4>, vectors> values; // by name, then by instance
    for (auto& list : values) list.clear();
    const RenderSettings& settings = RenderSettings::Active();
    for (const Vector3& position : positions) {
        LightProbe probe;
        // Where no probe data can be sampled, the scene's ambient light stands in, so each
        // position still adds one entry and the indices keep matching the instances.
        if (!settings.lightProbes.Sample(position, probe)) probe = settings.GetAmbientLight();
        float packed[4 * vectors];
        probe.Pack(packed);
        for (size_t i = 0; i < vectors; ++i) {
            // Each name takes four of the 28 floats: SHAr starts at 0, SHAg at 4, and SHC, with i
            // = 6, at 24.
            const float* vector = packed + 4 * i;
            values[i].push_back({vector[0], vector[1], vector[2], vector[3]});
        }
    }
    for (size_t i = 0; i < vectors; ++i) properties.SetVectorArray(names[i], values[i]);
}

// Sets the first two probes that have a picture.
static void SetReflectionProbes(std::span<const VisibleReflectionProbe> probes, float firstWeight, PropertyBlock& properties) {
    struct Names {
        PropertyName texture, hdr, boxMin, boxMax, position;
    };
    static const std::array<Names, 2> slots = {
        {{"SpecCube0", "SpecCube0_HDR", "SpecCube0_BoxMin", "SpecCube0_BoxMax", "SpecCube0_ProbePosition"},
         {"SpecCube1", "SpecCube1_HDR", "SpecCube1_BoxMin", "SpecCube1_BoxMax", "SpecCube1_ProbePosition"}}};
    auto slot = slots.begin();
    for (const VisibleReflectionProbe& probe : probes) {
        // A probe without a texture does not use up a slot. If the first of three has none, the
        // second goes to SpecCube0 and the third to SpecCube1.
        if (!probe.texture) continue;
        if (slot == slots.end()) return;
        const float weight = slot == slots.begin() ? firstWeight : 0; // shaders only read the first one's
        properties.SetTexture(slot->texture, probe.texture);
        properties.SetVector(slot->hdr, probe.hdrData);
        // The weight travels in the w of the lower box corner; the other two vectors carry 0
        // there.
        properties.SetVector(slot->boxMin, ToVector(probe.bounds.GetMin(), weight));
        properties.SetVector(slot->boxMax, ToVector(probe.bounds.GetMax(), 0));
        properties.SetVector(slot->position, ToVector(probe.position, 0));
        ++slot;
    }
    // Nothing stays of a probe that is out of view, or it would hide the scene's own reflection.
    for (; slot != slots.end(); ++slot)
        for (const PropertyName name : {slot->texture, slot->hdr, slot->boxMin, slot->boxMax, slot->position})
            properties.SetTexture(name, nullptr);
}

void ReflectionProbeUtility::SampleReflectionProbe(const PipelineContext& pipelineContext, PropertyBlock& properties) {
    // No place is given here, so the first visible probes are taken as they come, with full
    // weight.
    SetReflectionProbes(pipelineContext.cullingResults.GetVisibleReflectionProbes(), 1, properties);
}

void ReflectionProbeUtility::SampleReflectionProbe(const Renderer& renderer, PropertyBlock& properties) {
    static std::vector<Renderer::ProbeWeight> weights;
    static std::vector<VisibleReflectionProbe> probes;
    renderer.GetReflectionProbes(weights);
    probes.clear();
    for (const auto& [probe, weight] : weights)
        probes.push_back({probe, probe->texture.Get(), {probe->intensity, 1, 0, 0}, probe->GetBounds(), probe->transform->GetPosition()});
    // With no probes the weight is 0 and weights[0] is not touched. The call is still needed, as
    // it resets both slots.
    SetReflectionProbes(probes, weights.empty() ? 0 : weights[0].weight, properties);
}

} // namespace SrpEngine
