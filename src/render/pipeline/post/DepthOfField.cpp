/*
 * Adds one of two chains of passes, chosen by the mode. The Gaussian one blurs by distance, across
 * and then down; the other one spreads points into discs, whose size ThinLens works out from the
 * settings of a camera lens. In both, sharpness is written first, the blur runs at half size and
 * ends in the texture named by `blurred`, and the mixing pass comes last. The textures are found
 * by names that both chains share, so the order of the draws matters.
 */
#include "render/pipeline/post/DepthOfField.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(DepthOfField) {
    type.Field("mode", &DepthOfField::mode)
        .Field("gaussianStart", &DepthOfField::gaussianStart)
        .Field("gaussianEnd", &DepthOfField::gaussianEnd)
        .Field("gaussianMaxRadius", &DepthOfField::gaussianMaxRadius)
        .Field("focusDistance", &DepthOfField::focusDistance)
        .Field("aperture", &DepthOfField::aperture)
        .Field("focalLength", &DepthOfField::focalLength)
        .Field("blurFactor", &DepthOfField::blurFactor)
        .Field("kernelSize", &DepthOfField::kernelSize);
}

// Works out how far each pixel is out of focus, blurs a smaller picture, and mixes the two.
class DepthOfFieldPost : public PostEffect {
    ENGINE_TYPE(DepthOfFieldPost, PostEffect)

public:
    DepthOfFieldPost() : PostEffect(PostProcessingFlag::DepthOfField) {}
    bool IsOpening() override { return Values<DepthOfField>().IsActive(); }
    AttributeFlag GetAttributeFlag() const override { return AttributeFlag::IncludeTransparentDepthMap; }
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) override;

private:
    // These numbers go to Draw as indices of the shader's passes, so their order must follow the
    // shader. BokehSmallKernel comes out as 8, and adding a KernelSize of 0 to 3 gives 8 to 11;
    // AfterAOBlur therefore has its number written out.
    enum Pass {
        CoCCalculation,
        FragPrefilter,
        FragBlurH,
        FragBlurV,
        FragComposite,
        FragCoCNew,
        FragPrefilterNew,
        FragCombineNew,
        BokehSmallKernel, // and the larger ones
        AfterAOBlur = 13,
    };

    static void AddGaussian(EffectPasses& passes, const DepthOfField& values, Material& material);
    static void AddKernels(EffectPasses& passes, const DepthOfField& values, Material& material);
};
ENGINE_DESCRIBE(DepthOfFieldPost) {}

namespace {

const PropertyName sharpness("_FullCoCTexture"), halfSharpness("_HalfCoCTexture"), blurred("_BlurTexture"), between("_PongTexture");

RenderTextureDescriptor PartOf(int divisor, RenderTextureFormat format) {
    // The division rounds down, so half of a picture one pixel wide would be 0; the lower limit
    // keeps the texture at one pixel.
    return {.width = std::max(Cameras::GetCameraWidth() / divisor, 1),
            .height = std::max(Cameras::GetCamerHeight() / divisor, 1),
            .colorFormat = format};
}
RenderTextureFormat SharpnessFormat() {
    return RenderTexture::Supports(RenderTextureFormat::R16) ? RenderTextureFormat::R16 : RenderTextureFormat::R8;
}

} // namespace

void DepthOfFieldPost::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass&) {
    const DepthOfField& values = Values<DepthOfField>();
    Material& material = MaterialOf(pipelineContext, pipelineContext.resources->postShaders.depthOfField);
    passes.Name("PostPosing DepthOfField");
    if (values.mode.GetValue() == DepthOfFieldMode::Gaussian)
        AddGaussian(passes, values, material);
    else
        AddKernels(passes, values, material);
}

void DepthOfFieldPost::AddGaussian(EffectPasses& passes, const DepthOfField& values, Material& material) {
    static const PropertyName params("_CoCParams");
    // The radius grows with the width of the half-size picture, so that the blur looks alike at
    // different resolutions: a width of 1920 gives 960 / 1080, about 0.89 for a radius of 1. At
    // 3840 and 1.5 it would be 2.67 and is held at 2. An end before the start is moved up to it:
    // 40 and 30 become 40 and 40.
    const float start = values.gaussianStart.GetValue(), heights = static_cast<float>(Cameras::GetCameraWidth() / 2) / 1080;
    material.SetVector(
        params, {start, std::max(start, values.gaussianEnd.GetValue()), std::min(heights * values.gaussianMaxRadius.GetValue(), 2.0f), 0});

    const RenderTextureDescriptor soft = PartOf(2, RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, false));
    const Target full = passes.Texture(sharpness, PartOf(1, SharpnessFormat())),
                 half = passes.Texture(halfSharpness, PartOf(2, SharpnessFormat()));
    // Two textures take turns, because a pass should not read the one it is drawing to. The second
    // turn brings the result back into `blur`.
    const Target blur = passes.Texture(blurred, soft), across = passes.Texture(between, soft);
    passes.Draw({.material = &material, .pass = CoCCalculation, .target = full});
    passes.Draw({.source = full, .target = half});
    passes.Draw({.material = &material, .pass = FragPrefilter, .target = blur});
    passes.Draw({.material = &material, .pass = FragBlurH, .source = blur, .target = across});
    passes.Draw({.material = &material, .pass = FragBlurV, .source = across, .target = blur});
    passes.Draw({.material = &material, .pass = FragComposite});
}

// A thin lens with the opening f / N blurs infinitely far points to discs of f * f / (N * (focus - f)) metres on the film.
ThinLens::ThinLens(float focusDistance, float focalLength, float aperture, float height) {
    constexpr float filmHeight = 0.024f, nearest = 0.001f; // metres; a focus within the lens would blur without end
    // The film grows with the picture's height, so `blur` in heights shrinks as the height rises
    // and the disc keeps its size in pixels. With 50 mm, a focus at 2 m and an aperture of 2, it
    // is 0.0134 at 1080 and half that at 2160, about 14 pixels both times.
    const float lens = focalLength / 1000, film = height / 1080 * filmHeight;
    focus = std::max(focusDistance, lens);
    // The 2 turns the disc's diameter into a radius, and the film's height turns metres into
    // heights.
    blur = lens * lens / (film * std::max(focus - lens, nearest) * aperture * 2);
}

float ThinLens::MostBlur(KernelSize kernel, float height) {
    // The kernels reach 6, 10, 14 and 18 pixels, here as parts of the height: Medium at 1080 gives
    // 0.0093. The limit of 0.05 takes hold in small pictures, for Medium below a height of 200.
    return std::min(static_cast<float>(static_cast<int>(kernel) * 4 + 6) / height, 0.05f);
}

void DepthOfFieldPost::AddKernels(EffectPasses& passes, const DepthOfField& values, Material& material) {
    static const PropertyName params("_NewCoCParams"), offsets("_Offsets");
    const int kernel = static_cast<int>(values.kernelSize.GetValue());
    const auto width = static_cast<float>(Cameras::GetCameraWidth()), height = static_cast<float>(Cameras::GetCamerHeight());
    const ThinLens lens(values.focusDistance.GetValue(), values.focalLength.GetValue(), values.aperture.GetValue(), height);
    material.SetVector(params, {lens.focus, lens.blur, ThinLens::MostBlur(values.kernelSize.GetValue(), height), height / width});

    const RenderTextureDescriptor soft = PartOf(2, RenderTextureFormat::Default);
    const Target full = passes.Texture(sharpness, PartOf(1, SharpnessFormat()));
    const Target blur = passes.Texture(blurred, soft), other = passes.Texture(between, soft);
    passes.Draw({.material = &material, .pass = FragCoCNew, .target = full});
    // Starts in `other` so that the kernel pass ends in `blur`. Softening adds two more turns and
    // ends there too, so the last pass finds the result in the same place with or without it.
    passes.Draw({.material = &material, .pass = FragPrefilterNew, .target = other});
    passes.Draw({.material = &material, .pass = BokehSmallKernel + kernel, .source = other, .target = blur});
    if (const float step = values.blurFactor.GetValue() / 512; step > 0) {
        // Both draws use one material, so each offset has to be set right before its own draw. The
        // step is a part of the height; across, height / width makes it equally long in pixels. At
        // 1920 x 1080 a factor of 3 gives about 6.3 pixels both ways.
        material.SetVector(offsets, {0, step, 0, 0});
        passes.Draw({.material = &material, .pass = AfterAOBlur, .source = blur, .target = other});
        material.SetVector(offsets, {step * height / width, 0, 0, 0});
        passes.Draw({.material = &material, .pass = AfterAOBlur, .source = other, .target = blur});
    }
    passes.Draw({.material = &material, .pass = FragCombineNew});
}

} // namespace SrpEngine
