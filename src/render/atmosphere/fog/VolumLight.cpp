/*
 * Draws the lit fog into a texture of its own and lays it over the picture, either directly or
 * after a blur. AddPasses asks GetSize for the texture's size, has the fog object fill its
 * material from the profile and the lights, and then adds the draws. An empty size, or a missing
 * object or material, means no fog. The type in Old::SRP replaces only the source of the size.
 */
#include "render/atmosphere/fog/VolumLight.h"

#include "render/features/QxFeaturesSettings.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace Client {
ENGINE_DESCRIBE(QxVolumLightObject) {}
} // namespace Client

namespace Old::SRP {

ENGINE_DESCRIBE(VolumLight) {}

std::optional<SrpEngine::RtDimensionSize> VolumLight::GetSize(const SrpEngine::PipelineContext& pipelineContext) const {
    // When the cast gives null, the size is that of a default-built TargetSetting, where the base
    // class would answer empty and draw nothing.
    const auto* settings = Engine::Cast<Client::QxFeaturesSettings>(pipelineContext.featuresSetting);
    return settings ? settings->volumeLight.rtSize : SrpEngine::TargetSetting().rtSize;
}

} // namespace Old::SRP

namespace SrpEngine::SrpFeatures {

ENGINE_DESCRIBE(VolumLight) {}
ENGINE_DESCRIBE(VolumeLightSetting) { type.Field("rtSize", &VolumeLightSetting::rtSize); }

ENGINE_DESCRIBE(SrpVolumLightObject) {
    type.Field("materialFog", &SrpVolumLightObject::materialFog)
        .Field("materialBlur", &SrpVolumLightObject::materialBlur)
        .Field("fogProfile", &SrpVolumLightObject::fogProfile)
        .Field("vLLevel", &SrpVolumLightObject::vLLevel)
        .Field("FogDirectionalLightScatterIntensity", &SrpVolumLightObject::fogDirectionalLightScatterIntensity)
        .Field("FogColor", &SrpVolumLightObject::fogColor)
        .Field("FogStartDepth", &SrpVolumLightObject::fogStartDepth)
        .Field("FogEndDepth", &SrpVolumLightObject::fogEndDepth);
}

void SrpVolumLightObject::UpdateMaterial(const Camera& camera) {
    static const PropertyName scatterIntensity("_VendrelFogDirectionalLightScatterIntensity");
    // The colour and depths reach the material only through the profile; without one, the lights
    // and the scatter intensity are still written. The call is virtual, so a full-screen profile
    // adds its shafts here.
    if (fogProfile) fogProfile->UpdateMaterialProperties(*materialFog, fogColor, fogStartDepth, fogEndDepth);
    lightManager.UpdateShaderVariables(camera, *materialFog);
    materialFog->SetFloat(scatterIntensity, fogDirectionalLightScatterIntensity);
}

std::optional<RtDimensionSize> VolumLight::GetSize(const PipelineContext& pipelineContext) const {
    const auto* setting = pipelineContext.srpFeaturesSettings->GetCom<VolumeLightSetting>();
    // The presence of the component switches the fog on, whatever size it holds.
    return setting ? std::optional(setting->rtSize) : std::nullopt;
}

void VolumLight::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    static const PropertyName sourceBlend("_SrcBlendMode"), targetBlend("_DstBlendMode"), first("_MainTex3"), second("_MainTex4");
    constexpr int one = 1, oneMinusAlpha = 10;
    SrpVolumLightObject* fog = volumLightObject.Get();
    const auto size = GetSize(pipelineContext);
    // Both materials are needed even at level 1, where the blur isn't drawn. The test has to come
    // before UpdateMaterial, which dereferences materialFog.
    if (!size || !fog || !fog->materialFog || !fog->materialBlur) return;
    fog->UpdateMaterial(*pipelineContext.camera);
    Material *draw = fog->materialFog.Get(), *blur = fog->materialBlur.Get();
    const bool isSoft = fog->vLLevel != 1;
    draw->SetInt(sourceBlend, one);
    // Pass 1 of this material has two uses. Before a blur it fills a texture, and the factor 0
    // replaces what that held; otherwise it goes straight onto the picture, which shows through by
    // one minus alpha.
    draw->SetInt(targetBlend, isSoft ? 0 : oneMinusAlpha);

    const Target light = passes.Texture(first, RenderTextures::GetHDRColorRtDescriptor(pipelineContext, *size, true), FilterMode::Bilinear);
    passes.Draw({.material = draw, .pass = 0, .source = Target::None(), .target = light});
    if (!isSoft) return passes.Draw({.material = draw, .pass = 1, .source = light});
    const Target soft = passes.Texture(second, RenderTextures::GetColorRtDescriptor(pipelineContext, *size, true), FilterMode::Bilinear);
    passes.Draw({.material = draw, .pass = 1, .source = light, .target = soft});
    // The draw before has already read the fog from this texture, so it can take the half-finished
    // blur and no third texture is needed.
    passes.Draw({.material = blur, .pass = 0, .source = soft, .target = light});
    passes.Draw({.material = blur, .pass = 1, .source = light});
}

} // namespace SrpEngine::SrpFeatures
