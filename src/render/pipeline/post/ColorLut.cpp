/*
 * Grades colours with a single lookup in the joint pass. An author's table, when active, is used
 * as it is and the other settings are passed over. Otherwise SetValues writes white balance,
 * colour adjustments and the tone curve into a material, MakeTable draws them into a texture that
 * is kept, and Apply hands it on. SetValues has to run before the versions are compared, or a
 * change would be missed.
 */
#include "render/pipeline/post/ColorLut.h"

#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(ColorAdjustments) {
    type.Field("postExposure", &ColorAdjustments::postExposure)
        .Field("colorFilter", &ColorAdjustments::colorFilter)
        .Field("hueShift", &ColorAdjustments::hueShift)
        .Field("saturation", &ColorAdjustments::saturation)
        .Field("contrast", &ColorAdjustments::contrast);
}
ENGINE_DESCRIBE(ColorLookup) { type.Field("texture", &ColorLookup::texture).Field("contribution", &ColorLookup::contribution); }
ENGINE_DESCRIBE(WhiteBalance) { type.Field("temperature", &WhiteBalance::temperature).Field("tint", &WhiteBalance::tint); }
ENGINE_DESCRIBE(Tonemapping) {
    type.Field("mode", &Tonemapping::mode)
        .Field("factorA", &Tonemapping::factorA)
        .Field("factorB", &Tonemapping::factorB)
        .Field("factorC", &Tonemapping::factorC)
        .Field("factorD", &Tonemapping::factorD)
        .Field("factorE", &Tonemapping::factorE)
        .Field("factorF", &Tonemapping::factorF)
        .Field("whiteLevel", &Tonemapping::whiteLevel)
        .Field("whiteClip", &Tonemapping::whiteClip);
}

static constexpr int tableHeight = 32, tableWidth = tableHeight * tableHeight;

// An exposure alone counts, although the table does not hold it: it reaches the joint pass as the
// strength that goes with the table.
bool ColorAdjustments::IsActive() const {
    return postExposure.GetValue() != 0 || contrast.GetValue() != 0 || hueShift.GetValue() != 0 || saturation.GetValue() != 0;
}

bool ColorLookup::IsActive() const {
    // A missing texture ends the test before its height is read, and AddPasses relies on that when
    // it dereferences the texture. With any height but 32 the made table is used instead.
    const Ref<Texture>& table = texture.GetValue();
    return table && table->height == tableHeight && contribution.GetValue() > 0;
}

// Looks each colour up in a table: the author's, or one that is worked out again whenever the values change.
class ColorLutPost : public PostEffect {
    ENGINE_TYPE(ColorLutPost, PostEffect)

public:
    ColorLutPost() : PostEffect(PostProcessingFlag::ColorLut) {}
    bool IsOpening() override {
        return Values<ColorLookup>().IsActive() || Values<WhiteBalance>().IsActive() || Values<ColorAdjustments>().IsActive() ||
               Values<Tonemapping>().IsActive();
    }
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) override;

private:
    Ref<RenderTexture> table;
    uint64_t madeOf = 0; // the version of the material's values,
    int madeIn = -1;     // and that of the profiles

    static void SetValues(Material& material);
    void MakeTable(EffectPasses& passes, Material& material);
    static void Apply(UberPass& uber, PropertyName keyword, Texture& table, float strength);
};
ENGINE_DESCRIBE(ColorLutPost) {}

void ColorLutPost::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) {
    const ColorLookup& lookup = Values<ColorLookup>();
    if (lookup.IsActive()) return Apply(uber, "_USER_COLOR_LUT", *lookup.texture.GetValue(), lookup.contribution.GetValue());
    Material& material = MaterialOf(pipelineContext, pipelineContext.resources->postShaders.colorLut);
    SetValues(material);
    passes.Name("PostPosing ColorLut");
    // The material's version shows new grading values, the other one edits to a profile. While
    // both stand still the old table is bound again without a pass.
    if (!table || madeOf != material.GetValues().Version() || madeIn != VolumeManager::profileVersion) MakeTable(passes, material);
    Apply(uber, "_COLOR_LUT", *table, std::exp2(Values<ColorAdjustments>().postExposure.GetValue()));
}

// Uses CAT02: white (D65) divided by a colour on CIE's line of daylight.
Vector4 FindColorBalance(float warmth, float tint) {
    // At 0 and 0 this is D65 itself, x 0.3127 and y 0.3290, and the factors come out at about 1.
    // Positive warmth takes a bluer white, and dividing by it turns the picture yellow.
    const float x = 0.31271f - warmth * (warmth < 0 ? 0.1f : 0.05f);
    // The next line divides by y. Over the range of the settings it is least at warmth 1.54 and
    // tint -1.54, about 0.16, and so stays above zero.
    const float y = 2.87f * x - 3 * x * x - 0.27509507f + tint * 0.05f;
    const float redness = x / y, blueness = (1 - x - y) / y;
    return {0.949237f / (0.7328f * redness + 0.4296f - 0.1624f * blueness), 1.03542f / (-0.7036f * redness + 1.6975f + 0.0061f * blueness),
            1.08728f / (0.0030f * redness + 0.0136f + 0.9834f * blueness), 0};
}

void ColorLutPost::SetValues(Material& material) {
    // Counted from the middle of the first texel, 32 steps reach only 31 / 32; the factor 32 / 31
    // stretches that to a full 1.
    material.SetVector("_Lut_Params", {tableHeight, 0.5f / tableWidth, 0.5f / tableHeight, tableHeight / (tableHeight - 1.0f)});
    // Keywords are switched off here as well as on, since the material is kept and would otherwise
    // hold on to those of an earlier frame.
    const auto switchOn = [&material](PropertyName keyword, bool isOn) {
        material.SetKeyword(keyword, isOn);
        return isOn;
    };
    if (const auto& balance = Values<WhiteBalance>(); switchOn("_WHITE_BALANCE", balance.IsActive()))
        material.SetVector("_ColorBalance", FindColorBalance(balance.temperature.GetValue() / 65, balance.tint.GetValue() / 65));
    if (const auto& colors = Values<ColorAdjustments>(); switchOn("_COLOR_ADJUSTMENT", colors.IsActive())) {
        // Hue becomes a part of a full turn, so 180 degrees are 0.5. Saturation and contrast
        // become factors: -100 gives 0, 0 gives 1, 100 gives 2.
        material.SetVector("_HueSatCon", {colors.hueShift.GetValue() / 360, colors.saturation.GetValue() / 100 + 1,
                                          colors.contrast.GetValue() / 100 + 1, 0});
        material.SetColor("_ColorFilter", colors.colorFilter.GetValue().ToLinear());
    }
    if (const auto& tones = Values<Tonemapping>(); switchOn("_TONEMAP_NEUTRAL", tones.IsActive())) {
        constexpr float least = 0.01f; // of what the shader divides by
        const float c = tones.factorC.GetValue(), e = tones.factorE.GetValue();
        // For positive b and d the curve's slope at black has the sign of c f - e, so f must
        // exceed e / c. The defaults give a bound of about 0.093, and f stays 0.3.
        const float f = std::max(tones.factorF.GetValue(), e / std::max(c, least) + least); // below that, dark is brighter than light
        material.SetVector("_TonemapParams1", {tones.factorA.GetValue(), tones.factorB.GetValue(), c, tones.factorD.GetValue()});
        material.SetVector("_TonemapParams2",
                           {e, f, std::max(tones.whiteLevel.GetValue(), least), std::max(tones.whiteClip.GetValue(), least)});
    }
}

void ColorLutPost::MakeTable(EffectPasses& passes, Material& material) {
    if (!table) {
        const RenderTextureFormat format = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, false);
        table = New<RenderTexture>(RenderTextureDescriptor{.width = tableWidth, .height = tableHeight, .colorFormat = format});
        table->name = "ProcedureColorLutTexture";
    }
    passes.Draw({.material = &material, .source = Target::None(), .target = Target::Of(*table)});
    madeOf = material.GetValues().Version();
    madeIn = VolumeManager::profileVersion;
}

void ColorLutPost::Apply(UberPass& uber, PropertyName keyword, Texture& table, float strength) {
    // The last number is the contribution of an author's table or the exposure factor of a made
    // one, and the keyword tells which. The third, 31, is the index of the last square.
    Material& joint = uber.Join(keyword);
    joint.SetTexture("_ColorLutTexture", &table);
    joint.SetVector("_Lut_Params", {1.0f / tableWidth, 1.0f / tableHeight, tableHeight - 1, strength});
}

} // namespace SrpEngine
