/*
 * Records post effects into a command buffer that the camera runs before its image effects.
 * OnEnable attaches the buffer once; before each culling it is cleared and filled again from the
 * blended volume settings. The order is fixed: depth of field, then one shared pass for bloom and
 * grading, then the wave with its final pass. Culling also decides whether depth is needed, and
 * OnBeforeRender passes that on to the camera. Materials, the grading strip and the curve texture
 * are kept between pictures until OnDisable drops them.
 */
#include "render/builtin/QxPostProcessLayer.h"

#include "render/pipeline/post/ColorLut.h"

#include <cmath>

namespace QxPostProcessing {

ENGINE_DESCRIBE(QxPostProcessLayer) {
    type.Field("m_Resources", &QxPostProcessLayer::m_Resources)
        .Field("volumeLayer", &QxPostProcessLayer::volumeLayer)
        .Field("volumeTrigger", &QxPostProcessLayer::volumeTrigger);
}

void QxPostProcessLayer::OnEnable() {
    camera = GetComponent<Camera>();
    // Without a camera the buffer stays null. OnBeforeCull then returns early with needsDepth
    // false, so the null camera isn't used later.
    if (!camera) return;
    buffer = New<CommandBuffer>();
    buffer->name = "qx-post-processing";
    camera->AddCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
}

void QxPostProcessLayer::OnDisable() {
    if (camera && buffer) {
        camera->RemoveCommandBuffer(CameraEvent::BeforeImageEffects, *buffer);
        camera->depthTextureMode = DepthTextureMode::None; // others that need it ask again before each picture
    }
    buffer = nullptr, strip = nullptr, curves = nullptr;
    // Must be cleared along with `curves`: DrawCurves would otherwise find the same colours and
    // leave a new texture unfilled.
    curveColors.clear();
    materials.clear();
}

void QxPostProcessLayer::OnBeforeRender() {
    // needsDepth is true only after OnBeforeCull has recorded the depth of field, which implies a
    // camera.
    if (needsDepth) camera->depthTextureMode = DepthTextureMode::Depth;
}

// Keeps one material for each shader. The reference stays good when the list grows, because the
// list holds references to materials, not the materials themselves. The shader must not be null;
// OnBeforeCull checks that before anything is recorded.
Material& QxPostProcessLayer::Use(const Ref<Shader>& shader) {
    const auto known = std::ranges::find(materials, shader.Get(), [](const auto& one) { return one.first.Get(); });
    return *(known == materials.end() ? materials.emplace_back(shader, New<Material>(*shader)) : *known).second;
}

void QxPostProcessLayer::OnBeforeCull() {
    needsDepth = false;
    if (!buffer) return;
    // Cleared before any other return, so that a picture without effects doesn't repeat the
    // commands of the last one.
    buffer->Clear();
    // The settings below come from the shared stack, so it has to be brought up to date for this
    // layer mask before they are read.
    Rendering::VolumeManager::Update(nullptr, volumeLayer.value);
    Rendering::VolumeStack& stack = Rendering::VolumeManager::GetStack();
    const auto& depthOfField = stack.Get<QxDepthOfField>();
    const auto& bloom = stack.Get<QxBloom>();
    const auto& grading = stack.Get<QxColorGrading>();
    const auto& wave = stack.Get<QxWave>();
    const bool hasDepth = depthOfField.IsEnabledAndSupported(), glows = bloom.IsEnabledAndSupported(),
               isGraded = grading.IsEnabledAndSupported(), waves = wave.IsEnabledAndSupported();

    // Without m_Resources all shaders are null, so any effect that is on counts as lacking its
    // shader, while no effect at all lacks nothing.
    const QxPostProcessResources::Shaders shaders = m_Resources ? m_Resources->shaders : QxPostProcessResources::Shaders();
    // Pairs each shader with whether this picture needs it. One needed shader that is missing is
    // enough to set isMissing, even if the other effects have theirs.
    const std::pair<bool, const Ref<Shader>&> needed[] = {
        {hasDepth, shaders.depthOfField},  {glows, shaders.bloom}, {isGraded, shaders.lut2DBaker},
        {glows || isGraded, shaders.uber}, {waves, shaders.wave},  {waves, shaders.finalPass}};
    const bool isMissing = std::ranges::any_of(needed, [](const auto& one) { return one.first && !one.second; });
    if (lack.Check(isMissing, "Invalid shader ()")) return;

    const Rect pixels = camera->PixelRect();
    const RenderTextureDescriptor size{.width = Maths::ToInt(pixels.width),
                                       .height = Maths::ToInt(pixels.height),
                                       .colorFormat = camera->allowHDR ? RenderTextureFormat::DefaultHDR : RenderTextureFormat::Default};
    EffectPasses passes(*buffer, size);
    if (hasDepth) AddDepthOfField(passes, size, depthOfField);
    if (glows || isGraded) {
        Material& uber = Use(shaders.uber);
        // The material is kept between pictures, so each keyword is set both ways; otherwise an
        // effect would stay on after it was switched off.
        uber.SetKeyword("BLOOM_LOW", glows);
        uber.SetKeyword("BLOOM_DIRT", glows && bloom.dirtTexture.GetValue());
        uber.SetKeyword("COLOR_GRADING_LDR_2D", isGraded);
        // The shared pass is the last one unless the wave follows, which ends with a final pass of
        // its own.
        uber.SetKeyword("FINALPASS", !waves);
        if (glows) AddBloom(passes, size, bloom, uber);
        if (isGraded) AddGrading(passes, grading, uber);
        passes.Draw({.material = &uber, .pass = 0});
    }
    if (waves) AddWave(passes, wave);
    passes.End();
    // A global texture stays set after the buffer has run, so the name is taken off the bloom's
    // temporary texture at the end.
    if (glows) buffer->SetGlobalTexture("_BloomTex", Target::None());
    // Set last, so that the early returns above leave it false.
    needsDepth = hasDepth;
}

// Works out how blurred each point is at full size, blurs the picture at half size, and then
// combines the two.
void QxPostProcessLayer::AddDepthOfField(EffectPasses& passes, const RenderTextureDescriptor& size, const QxDepthOfField& values) {
    enum Pass { CoCCalculation = 0, DownsampleAndPrefilter = 2, BokehSmallKernel = 3, PostFilter = 7, Combine = 8 };
    static const PropertyName distance("_Distance"), lensId("_LensCoeff"), most("_MaxCoC"), perMost("_RcpMaxCoC"), aspect("_RcpAspect");
    Material& material = Use(m_Resources->shaders.depthOfField);
    const auto height = static_cast<float>(size.height);
    const SrpEngine::ThinLens lens(values.focusDistance.GetValue(), values.focalLength.GetValue(), values.aperture.GetValue(), height);
    // Must not be 0, as the shader also gets its inverse.
    const float mostBlur = SrpEngine::ThinLens::MostBlur(values.kernelSize.GetValue(), height);
    material.SetFloat(distance, lens.focus);
    material.SetFloat(lensId, lens.blur);
    material.SetFloat(most, mostBlur);
    material.SetFloat(perMost, 1 / mostBlur);
    material.SetFloat(aspect, height / static_cast<float>(size.width));

    const RenderTextureDescriptor half{
        .width = std::max(size.width / 2, 1), .height = std::max(size.height / 2, 1), .colorFormat = size.colorFormat};
    const Target sharpness =
                     passes.Texture("_CoCTex", {.width = size.width, .height = size.height, .colorFormat = RenderTextureFormat::R8}),
                 blurred = passes.Texture("_DepthOfFieldTex", half), between = passes.Texture("_DepthOfFieldTemp", half);
    passes.Draw({.material = &material, .pass = CoCCalculation, .source = Target::None(), .target = sharpness});
    passes.Draw({.material = &material, .pass = DownsampleAndPrefilter, .target = blurred});
    // The kernel size picks the pass: 0 to 3 lead to passes 3 to 6. A size of 4 would land on
    // PostFilter.
    passes.Draw({.material = &material,
                 .pass = BokehSmallKernel + static_cast<int>(values.kernelSize.GetValue()),
                 .source = blurred,
                 .target = between});
    // Filters back into `blurred`, so that the result is in the texture named _DepthOfFieldTex
    // when Combine runs, which isn't given it as a source.
    passes.Draw({.material = &material, .pass = PostFilter, .source = between, .target = blurred});
    passes.Draw({.material = &material, .pass = Combine});
}

// Draws the picture down a chain of textures and back up, adding a level at each step, and leaves
// the result in _BloomTex for the shared pass. The names allow 8 levels down and 7 up, so
// diffusion must lie between 0 and 7. The ratio must not be 0.
void QxPostProcessLayer::AddBloom(EffectPasses& passes, const RenderTextureDescriptor& size, const QxBloom& values, Material& uber) {
    enum Pass { First = 1, Down = 3, Up = 5 };
    static const PropertyName sampleScale("_SampleScale"), threshold("_Threshold"), bloom("_BloomTex"), settings("_Bloom_Settings"),
        dirtTexture("_Bloom_DirtTex"), dirtPlace("_Bloom_DirtTileOffset");
    static const PropertyName downNames[] = {"_BloomMipDown0", "_BloomMipDown1", "_BloomMipDown2", "_BloomMipDown3",
                                             "_BloomMipDown4", "_BloomMipDown5", "_BloomMipDown6", "_BloomMipDown7"};
    static const PropertyName upNames[] = {"_BloomMipUp0", "_BloomMipUp1", "_BloomMipUp2", "_BloomMipUp3",
                                           "_BloomMipUp4", "_BloomMipUp5", "_BloomMipUp6"};
    Material& material = Use(m_Resources->shaders.bloom);
    const int levels = values.diffusion.GetValue() + 1, ratio = values.anamorphicRatio.GetValue();
    RenderTextureDescriptor part = size;
    part.width = std::max(size.width / ratio, 1), part.height = std::max(size.height / ratio, 1);
    const float steps = std::log2(static_cast<float>(std::max(part.width, part.height))) + static_cast<float>(levels - 11);
    // Keeps the fraction of `steps`, so the scale runs from 0.5 to just under 1.5. A longer side
    // of 1920 has a logarithm of 10.907; with 6 levels `steps` is 5.907 and the scale 1.407. The
    // number of levels doesn't change the fraction.
    const float scale = 0.5f + steps - std::floor(steps);
    // A threshold of 1 with a soft knee of 0.5 gives a knee of about 0.5 and the vector {1, 0.5,
    // 1, 0.5}. The small addend keeps the division below from failing when the knee is 0.
    const float least = Color::ToLinear(values.threshold.GetValue()), knee = least * values.softKnee.GetValue() + 1e-5f;
    material.SetFloat(sampleScale, scale);
    material.SetVector(threshold, {least, least - knee, 2 * knee, 0.25f / knee});

    Target last = Target::Picture();
    for (int i = 0; i < levels; ++i) {
        const Target down = passes.Texture(downNames[i], part);
        // Made here while `part` still has this level's size. The last level needs none, because
        // the way up starts from it.
        if (i + 1 < levels) passes.Texture(upNames[i], part);
        passes.Draw({.material = &material, .pass = i ? Down : First, .source = last, .target = down});
        last = down;
        if (values.boolSmaller.GetValue()) part.width = std::max(part.width / 2, 1), part.height = std::max(part.height / 2, 1);
    }
    // With 3 levels, i is 1 and then 0: down 2 and down 1 make up 1, then up 1 and down 0 make up
    // 0. With a single level nothing runs and `last` remains down 0.
    for (int i = levels - 1; i-- > 0;) {
        const Target up = Target::Named(upNames[i].id);
        // This texture differs from draw to draw, so it is set by a command in the buffer, which
        // takes effect in order. The material has one value for all draws when the buffer runs.
        buffer->SetGlobalTexture(bloom, Target::Named(downNames[i].id));
        passes.Draw({.material = &material, .pass = Up, .source = last, .target = up});
        last = up;
    }
    buffer->SetGlobalTexture(bloom, last);

    // An intensity of 0 gives 0, 10 gives 1 and 20 gives 3.
    uber.SetVector(settings,
                   {scale, std::exp2(values.intensity.GetValue() / 10) - 1, values.dirtIntensity.GetValue(), static_cast<float>(levels)});
    const Ref<Texture>& dirt = values.dirtTexture.GetValue();
    if (!dirt) return;
    // Shows the middle of the dirt texture, cut to the proportions of the screen.
    const float wider = static_cast<float>(dirt->width * size.height) / static_cast<float>(dirt->height * size.width);
    const float x = std::min(1 / wider, 1.0f), y = std::min(wider, 1.0f);
    uber.SetTexture(dirtTexture, dirt.Get());
    uber.SetVector(dirtPlace, {x, y, (1 - x) / 2, (1 - y) / 2});
}

// Puts eight curves into two rows of four channels: hue and saturation curves in the first, red,
// green, blue and master in the second.
void QxPostProcessLayer::DrawCurves(const QxColorGrading& values) {
    constexpr int width = std::tuple_size_v<QxSplineParameter::Samples>;
    if (!curves) {
        curves = New<Texture2D>(width, 2, TextureFormat::RGBAHalf, false);
        curves->linear = true;
        curves->wrapMode = TextureWrapMode::Clamp;
    }
    std::array<Color, 2 * width> colors;
    for (size_t i = 0; i < width; ++i) {
        const auto at = [i](const QxSplineParameter& curve) { return curve.GetSamples()[i]; };
        colors[i] = {at(values.hueVsHueCurve), at(values.hueVsSatCurve), at(values.satVsSatCurve), at(values.lumVsSatCurve)};
        colors[width + i] = {at(values.redCurve), at(values.greenCurve), at(values.blueCurve), at(values.masterCurve)};
    }
    // Compares with the colours sent last, so that the texture is uploaded only after a curve has
    // changed.
    if (std::ranges::equal(colors, curveColors)) return;
    curveColors.assign(colors.begin(), colors.end());
    curves->SetPixels(curveColors);
    curves->Apply(false);
}

// Returns a colour wheel's tone without its brightness. The fourth number and `more` are added to all channels.
static Vector4 Tone(const Vector4& wheel, float more = 0) {
    // The weights add up to 1, so an even wheel of {1, 1, 1, 0} becomes 0, or 1 if `more` is 1, as
    // for gamma and gain.
    const float brightness = 0.2126f * wheel.x + 0.7152f * wheel.y + 0.0722f * wheel.z, add = wheel.w + more - brightness;
    return {wheel.x + add, wheel.y + add, wheel.z + add, 0};
}

// Bakes the grading settings into a strip, a colour cube of 32 slices side by side, each 32 by 32,
// hence 1024 by 32. The shared pass then needs just a lookup for each pixel.
void QxPostProcessLayer::AddGrading(EffectPasses& passes, const QxColorGrading& values, Material& uber) {
    constexpr int height = 32, width = height * height;
    constexpr float w = width, h = height;
    static const PropertyName params("_Lut2D_Params"), lut("_Lut2D"), user("_UserLut2D_Params");
    if (!strip) {
        const bool hasHalf = RenderTexture::Supports(RenderTextureFormat::ARGBHalf);
        strip = New<RenderTexture>(RenderTextureDescriptor{
            .width = width, .height = height, .colorFormat = hasHalf ? RenderTextureFormat::ARGBHalf : RenderTextureFormat::ARGB2101010});
        strip->name = "Color Grading Strip Lut";
        strip->wrapMode = TextureWrapMode::Clamp;
    }
    DrawCurves(values);
    const auto mix = [](const QxFloatParameter& red, const QxFloatParameter& green, const QxFloatParameter& blue) {
        return Vector4{red.GetValue(), green.GetValue(), blue.GetValue(), 0} / 100;
    };
    const Vector4 gamma = Tone(values.gamma.GetValue(), 1);
    Material& baker = Use(m_Resources->shaders.lut2DBaker);
    // Half a texel each way leads from a texel's centre to its edge, and 32 / 31 stretches the 32
    // steps so that the last one reaches 1.
    baker.SetVector(params, {h, 0.5f / w, 0.5f / h, h / (h - 1)});
    baker.SetVector("_ColorBalance", SrpEngine::FindColorBalance(values.temperature.GetValue() / 60, values.tint.GetValue() / 60));
    baker.SetColor("_ColorFilter", values.colorFilter.GetValue());
    // Settings of 0 give {0, 1, 1}, which changes nothing; a hue shift of 180 gives 0.5, and a
    // saturation of -100 gives 0.
    baker.SetVector("_HueSatCon",
                    {values.hueShift.GetValue() / 360, values.saturation.GetValue() / 100 + 1, values.contrast.GetValue() / 100 + 1, 0});
    baker.SetVector("_ChannelMixerRed", mix(values.mixerRedOutRedIn, values.mixerRedOutGreenIn, values.mixerRedOutBlueIn));
    baker.SetVector("_ChannelMixerGreen", mix(values.mixerGreenOutRedIn, values.mixerGreenOutGreenIn, values.mixerGreenOutBlueIn));
    baker.SetVector("_ChannelMixerBlue", mix(values.mixerBlueOutRedIn, values.mixerBlueOutGreenIn, values.mixerBlueOutBlueIn));
    baker.SetVector("_Lift", Tone(values.lift.GetValue()));
    // The limit of 0.001 keeps a dark gamma wheel from dividing by 0 or turning the sign, so the
    // inverse is at most 1000.
    baker.SetVector("_InvGamma", {1 / std::max(gamma.x, 0.001f), 1 / std::max(gamma.y, 0.001f), 1 / std::max(gamma.z, 0.001f), 0});
    baker.SetVector("_Gain", Tone(values.gain.GetValue(), 1));
    baker.SetFloat("_Brightness", (values.brightness.GetValue() + 100) / 100);
    baker.SetTexture("_Curves", curves.Get());
    const Ref<Texture>& own = values.ldrLut.GetValue();
    // The author's own table must be laid out like the strip, with a width of its height squared,
    // such as 256 by 16. Another shape is ignored, and pass 0 bakes without it.
    const bool hasOwn = own && own->width == own->height * own->height;
    if (hasOwn) {
        const auto size = static_cast<float>(own->height);
        baker.SetVector(user, {1 / (size * size), 1 / size, size - 1, values.ldrLutContribution.GetValue()});
    }
    passes.Draw(
        {.material = &baker, .pass = hasOwn ? 1 : 0, .source = hasOwn ? Target::Of(*own) : Target::None(), .target = Target::Of(*strip)});
    // The same name as in the baker, but with other contents: here the texel size and the last
    // slice, 31, for looking up in the strip.
    uber.SetVector(params, {1 / w, 1 / h, h - 1, 0});
    uber.SetTexture(lut, strip.Get());
}

void QxPostProcessLayer::AddWave(EffectPasses& passes, const QxWave& values) {
    static const PropertyName strength("_WaveStrength"), factor("_TotalFactor"), width("_WaveWith");
    Material& material = Use(m_Resources->shaders.wave);
    material.SetFloat(strength, values.waveStrength.GetValue());
    material.SetFloat(factor, values.totalFactor.GetValue());
    material.SetFloat(width, values.waveWith.GetValue());
    passes.Draw({.material = &material});
    // Needed because the shared pass ran without FINALPASS, or not at all, when the wave is on.
    passes.Draw({.material = &Use(m_Resources->shaders.finalPass), .pass = 0});
}

} // namespace QxPostProcessing
