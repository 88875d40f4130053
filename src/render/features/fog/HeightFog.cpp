/*
 * Puts fog by height on the picture in two ways. SrpHightFog and HightFog each hold a material and
 * queue one draw of its pass 0 when they are asked for their passes. SrpMatHeightFog draws nothing
 * itself: as a camera begins, it writes a keyword, a colour and eight numbers into that camera's
 * values, for the shaders of the scene to read. Both components join Features when enabled and
 * leave it when disabled, while HightFog has no such step of its own.
 */
#include "render/features/fog/HeightFog.h"

namespace Client {

ENGINE_DESCRIBE(SrpHightFog) { type.Field("material", &SrpHightFog::material).Field("passEvent", &SrpHightFog::passEvent); }

void SrpHightFog::OnEnable() { SrpEngine::Features::Instance().AddFeature(*this, SrpEngine::CameraTagFlag::MainCamera, passEvent); }

void SrpHightFog::AddPasses(EffectPasses& passes, PipelineContext&) {
    passes.Name("Hight Fog");
    // Without a material the effect has a name but no draw, so the picture stays as it was.
    if (material) passes.Draw({.material = material.Get(), .pass = 0});
}

} // namespace Client

namespace SrpEngine {

ENGINE_DESCRIBE(SrpMatHeightFog) {
    type.Field("heightColor", &SrpMatHeightFog::heightColor)
        .Field("fogDensity", &SrpMatHeightFog::fogDensity)
        .Field("fogRate", &SrpMatHeightFog::fogRate)
        .Field("heightStart", &SrpMatHeightFog::heightStart)
        .Field("heightEnd", &SrpMatHeightFog::heightEnd)
        .Field("heightRate", &SrpMatHeightFog::heightRate)
        .Field("depthStart", &SrpMatHeightFog::depthStart)
        .Field("depthEnd", &SrpMatHeightFog::depthEnd)
        .Field("depthRate", &SrpMatHeightFog::depthRate);
}

void SrpMatHeightFog::OnEnable() { Features::Instance().AddFeature(*this, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques); }

void SrpMatHeightFog::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    // Execute is called for several steps. The values must be there before the camera draws, so
    // only its beginning counts.
    if (step != ProcessStep::CameraRenderBegin) return;
    static const PropertyName keyword("ENABLE_HEIGHT_FOG"), color("_FogHightColor");
    // One table serves all instances: it holds pointers to members, not values, and
    // `this->*number` reads the current value of this instance at each call.
    static const std::pair<PropertyName, float SrpMatHeightFog::*> numbers[] = {
        {"_FogDensity", &SrpMatHeightFog::fogDensity},     {"_FogRate", &SrpMatHeightFog::fogRate},
        {"_FogHightStart", &SrpMatHeightFog::heightStart}, {"_FogHightEnd", &SrpMatHeightFog::heightEnd},
        {"_FogHightRate", &SrpMatHeightFog::heightRate},   {"_FogDepthStart", &SrpMatHeightFog::depthStart},
        {"_FogDepthEnd", &SrpMatHeightFog::depthEnd},      {"_FogDepthRate", &SrpMatHeightFog::depthRate}};
    CameraValues& values = pipelineContext.cameraValues;
    values.SetKeyword(keyword, true);
    values.SetColor(color, heightColor);
    for (const auto& [name, number] : numbers) values.SetFloat(name, this->*number);
}

} // namespace SrpEngine

namespace Old::SRP {

ENGINE_DESCRIBE(HightFog) {}

Material* HightFog::GetMaterial() {
    // The flag is tested only if there is a material, so a null one does not use up the copy. The
    // first call finds false and copies, the second finds true and returns that same copy. Changes
    // by the caller thus stay out of the material that was passed in.
    if (material && !std::exchange(isCopyMaterial, true)) material = New<Material>(*material);
    return material.Get();
}

void HightFog::AddPasses(EffectPasses& passes, SrpEngine::PipelineContext&) {
    passes.Name("Hight Fog");
    if (material) passes.Draw({.material = material.Get(), .pass = 0});
}

} // namespace Old::SRP
