/*
 * Draws distorting things into a temporary mask, then redraws the camera's picture through a
 * material that reads it. DistortCom owns both steps and runs them in that order after the
 * transparent things, lending them the mask for a single call.
 */
#include "render/features/picture/SceneDistort.h"

#include "render/features/QxFeaturesSettings.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(SceneDistort) {}

void SceneDistort::AddPasses(EffectPasses& passes, PipelineContext&) {
    if (!material) return;
    material->SetTexture("_DistortMask", rt.Get());
    passes.Name("Distort Post Effect");
    passes.Draw({.material = material.Get(), .pass = 0});
}

} // namespace SrpEngine

namespace Client {

using SrpEngine::Features, SrpEngine::RenderTextures;

ENGINE_DESCRIBE(DistortCom) { type.Field("material", &DistortCom::material).Field("cameraTag", &DistortCom::cameraTag); }

void DistortCom::OnEnable() {
    Features::Instance().AddFeature(*this, cameraTag, PassEvent::AfterRenderingTransparents, {.featureName = FeaturesName::SceneDistort});
}

void DistortCom::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    if (!material) return;
    // The cast is unchecked: the setting kept under this name must exist and be a TargetSetting.
    const auto& setting =
        static_cast<const SrpEngine::TargetSetting&>(*pipelineContext.featuresSetting->GetFeatureSetting(FeaturesName::SceneDistort));
    RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, setting.rtSize, false);
    // One channel is enough for the mask; where R8 is not supported, the camera's colour format
    // stays.
    if (RenderTexture::Supports(RenderTextureFormat::R8)) descriptor.colorFormat = RenderTextureFormat::R8;
    const Ref<RenderTexture> picture = RenderTexture::GetTemporary(descriptor);
    mask->SetRT(Target::Of(*picture), setting.rtSize);
    mask->Execute(passEvent, pipelineContext);
    distort->material = material;
    distort->SetRT(picture.Get());
    distort->Execute(passEvent, pipelineContext);
    // Every reference to the mask is dropped before its release, since a temporary texture may be
    // handed to another user afterwards.
    material->SetTexture("_DistortMask", nullptr);
    distort->SetRT(nullptr);
    mask->SetRT(Target::None());
    RenderTexture::ReleaseTemporary(picture.Get());
}

} // namespace Client
