/*
 * Makes a glow from the bright parts of the picture and leaves it to the uber pass to add it.
 * AddPasses fills the bloom material, lets AddPyramid queue the draws, then joins the uber pass
 * and gives it the strength, the tint and the lens dirt. The pyramid and the uber pass meet in one
 * shared texture, which AddPyramid writes last.
 */
#include "render/pipeline/post/Bloom.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"

#include <algorithm>
#include <bit>

namespace SrpEngine {

ENGINE_DESCRIBE(Bloom) {
    type.Field("threshold", &Bloom::threshold)
        .Field("intensity", &Bloom::intensity)
        .Field("scatter", &Bloom::scatter)
        .Field("clamp", &Bloom::clamp)
        .Field("tint", &Bloom::tint)
        .Field("dirtTexture", &Bloom::dirtTexture)
        .Field("dirtIntensity", &Bloom::dirtIntensity);
}

// Blurs the bright parts down a pyramid of ever smaller pictures, then up again, where each is laid over the next larger one.
class BloomPost : public PostEffect {
    ENGINE_TYPE(BloomPost, PostEffect)

public:
    BloomPost() : PostEffect(PostProcessingFlag::Bloom) {}
    bool IsOpening() override { return Values<Bloom>().IsActive(); }
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) override;

private:
    // Used as pass indices, so the order has to follow the shader.
    enum Pass { Bright, Across, Down, Up };
    static constexpr int maxLevels = 8;

    static void AddPyramid(EffectPasses& passes, const PipelineContext& pipelineContext, Material& material);
    static void ShowDirt(const Bloom& bloom, Material& uber);
};
ENGINE_DESCRIBE(BloomPost) {}

void BloomPost::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) {
    static const PropertyName params("_Params"), uberParams("_Bloom_Params");
    const Bloom& bloom = Values<Bloom>();
    Material& material = MaterialOf(pipelineContext, pipelineContext.resources->postShaders.bloom);
    const float threshold = Color::ToLinear(bloom.threshold.GetValue());
    // The scatter is squeezed from 0 to 1 into 0.05 to 0.95, so that neither the larger nor the
    // smaller picture drops out entirely; 0.7 becomes 0.68. Half the threshold goes along as a
    // fourth value.
    material.SetVector(params, {bloom.scatter.GetValue() * 0.9f + 0.05f, bloom.clamp.GetValue(), threshold, threshold / 2});
    passes.Name("PostPosing Bloom");
    AddPyramid(passes, pipelineContext, material);

    const Color tint = bloom.tint.GetValue().ToLinear();
    Material& joint = uber.Join("_BLOOM");
    joint.SetVector(uberParams, {bloom.intensity.GetValue(), tint.r, tint.g, tint.b});
    ShowDirt(bloom, joint);
}

static std::vector<PropertyName> NameLevels(const std::string& name, int count) {
    std::vector<PropertyName> names;
    for (int i = 0; i < count; ++i) names.emplace_back(name + std::to_string(i));
    return names;
}

void BloomPost::AddPyramid(EffectPasses& passes, const PipelineContext& pipelineContext, Material& material) {
    static const std::vector downs = NameLevels("_BloomMipDown", maxLevels), ups = NameLevels("_BloomMipUp", maxLevels);
    static const PropertyName result("_Bloom_Texture"), smaller("_MainTexLowMip");
    const PipelinePostProcessingSetting& setting = *pipelineContext.postProcessing;
    RenderTextureDescriptor size{.colorFormat = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, false)};
    RenderTextures::GetRenderTextureSize(setting.bloomPrefilterSize, size.width, size.height);
    // For 960 x 540 the bit width of 960 is 10, which gives 8 halvings. With a pyramid size of 5
    // there are then 5 levels, from 960 x 540 down to 60 x 33.
    const int halvings = std::bit_width(static_cast<unsigned>(std::max(size.width, size.height))) - 2;
    // The inner clamp keeps the upper limit at 1 or more, as std::clamp needs, and within the
    // names in downs and ups.
    const auto levels = static_cast<size_t>(std::clamp(halvings, 1, std::clamp(setting.bloomPyramidSize, 1, maxLevels)));

    const Target glow = passes.SharedTexture(result, size);
    Target last = passes.Texture(downs[0], size);
    passes.Draw({.material = &material, .pass = Bright, .target = last});
    size.colorFormat = RenderTextures::GetRenderTextureFormat(setting.bloomPyramidFormat, false);
    for (size_t i = 1; i < levels; ++i) {
        size.width = std::max(size.width / 2, 1), size.height = std::max(size.height / 2, 1);
        // The texture for the way up serves here as scratch space for the sideways blur, since it
        // has the same size.
        const Target across = passes.Texture(ups[i], size), down = passes.Texture(downs[i], size);
        passes.Draw({.material = &material, .pass = Across, .source = last, .target = across});
        passes.Draw({.material = &material, .pass = Down, .source = across, .target = down});
        last = down;
    }
    // With a single level the loop below does not run, and the glow would stay unwritten.
    if (levels == 1) passes.Draw({.source = last, .target = glow});
    // Starts one above the smallest level and counts down to 0. With 5 levels it writes ups 3, 2
    // and 1, then the glow itself; each round lays the last result over the down picture of its
    // own size.
    for (size_t i = levels - 1; i-- > 0;) {
        const Target up = i > 0 ? Target::Named(ups[i].id) : glow;
        // The smaller picture is a second input besides the source, so it must be bound before the
        // draw.
        passes.DrawInto(up).SetGlobalTexture(smaller, last);
        passes.Draw({.material = &material, .pass = Up, .source = Target::Named(downs[i].id), .target = up});
        last = up;
    }
    passes.DrawInto(glow).SetGlobalTexture(smaller, Target::None()); // or it would keep the texture
}

// The dirt covers the picture and keeps its proportions.
void BloomPost::ShowDirt(const Bloom& bloom, Material& uber) {
    static const PropertyName texture("_LensDirt_Texture"), params("_LensDirt_Params"), intensity("_LensDirt_Intensity");
    Texture* dirt = bloom.dirtTexture.GetValue().Get();
    uber.SetTexture(texture, dirt);
    // An intensity of 0 hides missing dirt, so the params need no update in that case.
    uber.SetFloat(intensity, dirt ? bloom.dirtIntensity.GetValue() : 0);
    if (!dirt) return;
    const float picture = static_cast<float>(Cameras::GetCameraWidth()) / static_cast<float>(Cameras::GetCamerHeight());
    const float form = static_cast<float>(dirt->width) / static_cast<float>(dirt->height);
    // Crops the longer side of the dirt. A square texture on a 16:9 picture gives a scale of 1 by
    // 0.5625, and the offset of 0.21875 keeps the visible strip in the middle.
    const Vector2 scale = {std::min(picture / form, 1.0f), std::min(form / picture, 1.0f)};
    uber.SetVector(params, {scale.x, scale.y, (1 - scale.x) / 2, (1 - scale.y) / 2});
}

} // namespace SrpEngine
