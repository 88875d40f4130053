/*
 * Blurs a texture in two passes, down its height and then across its width, bends the result with
 * a wave material and keeps it in a render texture that the RawImage on the same object shows. The
 * passes are queued whenever the pipeline asks for them. The render texture is made on demand and
 * dropped when the size or format changes, an input is missing or the component is disabled.
 */
#include "render/features/picture/SrpUIBlur.h"

#include "render/pipeline/settings/PipelineResources.h"

namespace Client {

ENGINE_DESCRIBE(SrpUIBlur) {
    type.Field("texture", &SrpUIBlur::texture)
        .Field("blurFactor", &SrpUIBlur::blurFactor)
        .Field("waveStrength", &SrpUIBlur::waveStrength)
        .Field("totalFactor", &SrpUIBlur::totalFactor)
        .Field("waveWith", &SrpUIBlur::waveWith);
}

void SrpUIBlur::OnEnable() {
    using namespace SrpEngine;
    Features::Instance().AddFeature(*this, CameraTagFlag::SceneCamera | CameraTagFlag::UICamera, PassEvent::BeforeEarlyDrawPass);
}

void SrpUIBlur::OnDisable() {
    SrpEngine::Features::Instance().RemoveFeature(*this);
    Dispose();
}

void SrpUIBlur::Dispose() {
    if (!renderTexture) return;
    // The image lets go first, or it would still point at the destroyed texture.
    if (auto* image = GetComponent<UI::RawImage>()) image->SetTexture(nullptr);
    DestroyNow(renderTexture.Get());
    renderTexture = nullptr;
}

void SrpUIBlur::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    const auto& materials = pipelineContext.resources->featureMaterials;
    if (!texture || !materials.uiBlur || !materials.waveDistortion) return Dispose();
    const RenderTextureFormat half = RenderTextureFormat::ARGBHalf;
    const RenderTextureDescriptor descriptor{.width = texture->width,
                                             .height = texture->height,
                                             .colorFormat = RenderTexture::Supports(half) ? half : RenderTextureFormat::ARGB32};
    if (renderTexture && renderTexture->GetDescriptor() != descriptor) Dispose();
    if (!renderTexture) {
        renderTexture = New<RenderTexture>(descriptor);
        if (auto* image = GetComponent<UI::RawImage>()) image->SetTexture(renderTexture.Get());
    }
    const Target shown = Target::Of(*renderTexture), between = passes.Texture("_UIBlurTexture", descriptor);
    // The step is a share of the height, so the width's share is divided by the aspect to cover
    // the same distance. At 1024 x 512 with blurFactor 2, 2/512 of the height and 1/512 of the
    // width are both 2 pixels.
    const float step = blurFactor / 512, aspect = static_cast<float>(texture->width) / static_cast<float>(texture->height);
    passes.Name("UI Blur");
    materials.uiBlur->SetVector("_Offsets", {0, step, 0, 0});
    passes.Draw({.material = materials.uiBlur.Get(), .source = Target::Of(*texture), .target = shown, .clear = Color::clear});
    materials.uiBlur->SetVector("_Offsets", {step / aspect, 0, 0, 0});
    passes.Draw({.material = materials.uiBlur.Get(), .source = shown, .target = between, .clear = Color::clear});
    materials.waveDistortion->SetVector("_Distortion_Params", {waveStrength, totalFactor, waveWith, 0});
    // A pass can't read the texture it writes, so the blur ends in the temporary one and only this
    // last pass fills the visible one for good.
    passes.Draw({.material = materials.waveDistortion.Get(), .source = between, .target = shown});
}

} // namespace Client
