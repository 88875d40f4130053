/*
 * Draws glow, colour changes, blur with waves, or motion blur onto a camera's finished picture. A
 * changed switch marks the resources as stale and enables or disables the component; the next
 * picture then checks the shaders, makes the materials and sets the keywords before it draws. One
 * draw combines glow, curves, saturation and vignette, and a blur with waves may follow it, while
 * motion blur replaces that chain. Strengths and spreads are read anew for each picture, so they
 * can be animated without a rebuild. A second component sets four of the switches by the quality
 * level.
 */
#include "render/builtin/PostEffects.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Debug.h"
#include "engine/tween/Property.h"
#include "render/builtin/ImagePasses.h"
#include "render/builtin/PostEffectBase.h"

namespace Client {

using Kestrom::QualityConfig;

ENGINE_DESCRIBE(PostEffects) {
    type.Field("downSampleShader", &PostEffects::downSampleShader)
        .Field("brightPassShader", &PostEffects::brightPassShader)
        .Field("blurPassShader", &PostEffects::blurPassShader)
        .Field("combinePassShader", &PostEffects::combinePassShader)
        .Field("wavePassShader", &PostEffects::wavePassShader)
        .Field("motionBlurPassShader", &PostEffects::motionBlurPassShader)
        .Field("enableBloom", &PostEffects::enableBloom)
        .Field("bloomBlendMode", &PostEffects::bloomBlendMode)
        .Field("bloomIntensity", &PostEffects::bloomIntensity)
        .Field("bloomThreshold", &PostEffects::bloomThreshold)
        .Field("bloomThresholdColor", &PostEffects::bloomThresholdColor)
        .Field("bloomBlurSpread", &PostEffects::bloomBlurSpread)
        .Field("enableColorCurve", &PostEffects::enableColorCurve)
        .Field("redChannelCurve", &PostEffects::redChannelCurve)
        .Field("greenChannelCurve", &PostEffects::greenChannelCurve)
        .Field("blueChannelCurve", &PostEffects::blueChannelCurve)
        .Field("enableSaturation", &PostEffects::enableSaturation)
        .Field("saturation", &PostEffects::saturation)
        .Field("enableVignette", &PostEffects::enableVignette)
        .Field("vignetteIntensity", &PostEffects::vignetteIntensity)
        .Field("enableBlur", &PostEffects::enableBlur)
        .Field("enableMotionBlur", &PostEffects::enableMotionBlur)
        .Field("motionBlurDist", &PostEffects::motionBlurDist)
        .Field("motionBlurStrength", &PostEffects::motionBlurStrength)
        .Field("blurSpread", &PostEffects::blurSpread)
        .Field("waveStrength", &PostEffects::waveStrength);
}

void PostEffects::DoBlurSpread(float endValue, float duration) {
    Tweening::TweenProperty<&PostEffects::blurSpread>(*this, endValue, duration);
}
void PostEffects::DoWave(float endValue, float duration) { Tweening::TweenProperty<&PostEffects::waveStrength>(*this, endValue, duration); }
void PostEffects::DoMotionBlurStrength(float endValue, float duration) {
    Tweening::TweenProperty<&PostEffects::motionBlurStrength>(*this, endValue, duration);
}

// Takes the switch by reference, so that one path serves all six setters. A repeated value returns
// early and costs no rebuild. The switch must change before FollowSwitches reads it: if bloom was
// the only effect, turning it off disables the component.
void PostEffects::Switch(bool& effect, bool on) {
    if (effect == on) return;
    effect = on;
    rebuildResource = true;
    FollowSwitches();
}

void PostEffects::OnCreate() {
    // Without a child named "Camera" that holds a camera, childCamera stays null and the glow is
    // taken from the picture itself.
    if (const Transform* child = transform->Find("Camera")) childCamera = child->GetComponentInChildren<Camera>(true);
}

void PostEffects::OnEnable() {
    rebuildResource = true;
    // A failed check has just disabled the component. FollowSwitches must not run then, as a
    // switch that is still on would enable it again.
    if (CheckSupport()) FollowSwitches();
}

void PostEffects::OnDisable() {
    // The camera lets go of the texture before it is dropped. As displayTexture is null
    // afterwards, the next DrawChild makes a new one and sets the target again.
    if (childCamera && displayTexture) childCamera->SetTargetTexture(nullptr);
    displayTexture = nullptr;
}

// The combine shader is vital: without it the component disables itself and the result is false. A
// missing bloom shader costs just the bloom.
bool PostEffects::CheckSupport() {
    const auto isMissing = [](const Ref<Shader>& shader) { return !shader || !shader->IsSupported(); };
    if (isMissing(combinePassShader)) {
        Debug::LogWarning("The system does not support the combine pass shader.");
        SetEnabled(false);
        return false;
    }
    const std::pair<const Ref<Shader>&, const char*> ofBloom[] = {
        {downSampleShader, "The system does not support the down sample shader, turn off the bloom."},
        {brightPassShader, "The system does not support the bright pass shader, turn off the bloom."},
        {blurPassShader, "The system does not support the blur pass shader, turn off the bloom."}};
    for (const auto& [shader, warning] : ofBloom) {
        // Once one shader has turned the bloom off, this skips the rest, so at most one warning
        // appears. The switch is written directly, because both callers act on it afterwards:
        // OnEnable through FollowSwitches, OnImage through BuildResources.
        if (!enableBloom || !isMissing(shader)) continue;
        Debug::LogWarning(warning);
        enableBloom = false;
    }
    return true;
}

void PostEffects::BuildResources() {
    static const PropertyName screen("_BLOOM_SCREEN"), add("_BLOOM_ADD"), curve("_COLOR_CURVE"), gray("_SATURATION"),
        vignette("_VIGNETTE_INTENSITY");
    const std::pair<Ref<Material>&, const Ref<Shader>&> materials[] = {
        {downSampleMaterial, downSampleShader},   {brightPassMaterial, brightPassShader}, {blurPassMaterial, blurPassShader},
        {combinePassMaterial, combinePassShader}, {wavePassMaterial, wavePassShader},     {motionBlurPassMaterial, motionBlurPassShader}};
    // A material is made once and then kept, so a shader field that changes later doesn't alter
    // it. Where MakeMaterial returned null, the next rebuild tries again.
    for (const auto& [material, shader] : materials)
        if (!material) material = MakeMaterial(shader.Get());
    // The material keeps its keywords between rebuilds, so each is set on or off explicitly. At
    // most one of the two bloom keywords is on.
    const std::pair<PropertyName, bool> keywords[] = {{screen, enableBloom && bloomBlendMode == BloomBlendMode::Screen},
                                                      {add, enableBloom && bloomBlendMode == BloomBlendMode::Add},
                                                      {curve, enableColorCurve},
                                                      {gray, enableSaturation},
                                                      {vignette, enableVignette}};
    for (const auto& [keyword, isOn] : keywords) combinePassMaterial->SetKeyword(keyword, isOn);
    // The curves are sampled just here, so a change to them shows after the next rebuild, not at
    // once.
    if (enableColorCurve) DrawCurves();
}

// Writes the curves into a lookup texture: red in row 0, green in row 1, blue in row 2.
void PostEffects::DrawCurves() {
    if (!curveTex) {
        curveTex = New<Texture2D>(256, 4, TextureFormat::RGBA32, false);
        curveTex->linear = true;
        curveTex->wrapMode = TextureWrapMode::Clamp;
    }
    std::vector<Color> row(256);
    int y = 0;
    for (const AnimationCurve* curve : {&redChannelCurve, &greenChannelCurve, &blueChannelCurve}) {
        for (size_t i = 0; i < row.size(); ++i) {
            // Texel 128 holds the curve at 128 / 256 = 0.5 and the last one at 255 / 256, so the
            // point at 1 isn't sampled. Results outside 0 to 1 are cut.
            const float value = std::clamp(curve->Evaluate(static_cast<float>(i) / 256), 0.0f, 1.0f);
            row[i] = {value, value, value, 1};
        }
        curveTex->SetPixels(0, y++, 256, 1, row);
    }
    curveTex->Apply(false);
}

RenderTexture& PostEffects::DrawChild(RenderTexture& source) {
    // The texture is kept from picture to picture and replaced when the size of the picture
    // changes; the camera must then be pointed at the new one.
    if (!displayTexture || displayTexture->width != source.width || displayTexture->height != source.height) {
        displayTexture = New<RenderTexture>(RenderTextureDescriptor{.width = source.width, .height = source.height, .depthBufferBits = 24});
        childCamera->SetTargetTexture(displayTexture.Get());
    }
    childCamera->Render();
    return *displayTexture;
}

// The two quarter textures take turns, as a pass shouldn't read the texture it draws to: the
// bright parts go to `bloom`, the vertical blur to `first`, the horizontal blur back to `bloom`.
// The result has to end there, in the texture named _BloomTex.
void PostEffects::AddBloom(EffectPasses& passes, RenderTexture& source) {
    static const PropertyName threshold("_Threshhold"), offsets("_Offsets"), intensity("_BloomIntensity");
    // A 1920 by 1080 picture gives 960 by 540 and 480 by 270. The limit of 1 keeps tiny pictures
    // from asking for a texture of size 0.
    const auto size = [&](int part) {
        return RenderTextureDescriptor{.width = std::max(source.width / part, 1), .height = std::max(source.height / part, 1)};
    };
    const Target half = passes.Texture("_BloomHalf", size(2)), first = passes.Texture("_BloomQuarter", size(4)),
                 bloom = passes.Texture("_BloomTex", size(4));
    passes.Draw({.source = Target::Of(source), .target = half});
    passes.Draw({.material = downSampleMaterial.Get(), .pass = 0, .source = half, .target = first});
    const Color& c = bloomThresholdColor;
    brightPassMaterial->SetVector(threshold, Vector4{c.r, c.g, c.b, c.a} * bloomThreshold);
    passes.Draw({.material = brightPassMaterial.Get(), .pass = 0, .source = first, .target = bloom});
    blurPassMaterial->SetVector(offsets, {0, bloomBlurSpread / 512, 0, 0});
    passes.Draw({.material = blurPassMaterial.Get(), .pass = 0, .source = bloom, .target = first});
    // Dividing by the aspect makes the blur equally wide both ways. Read as shares of a 1920 by
    // 1080 picture, 2.5 / 512 of the height and 2.5 / 1.78 / 512 of the width are both about 5.3
    // pixels.
    const float aspect = static_cast<float>(source.width) / static_cast<float>(source.height);
    blurPassMaterial->SetVector(offsets, {bloomBlurSpread / aspect / 512, 0, 0, 0});
    passes.Draw({.material = blurPassMaterial.Get(), .pass = 0, .source = first, .target = bloom});
    combinePassMaterial->SetFloat(intensity, bloomIntensity);
}

// Splits the blur over two shaders: the blur material gets the vertical offset, the wave material
// the horizontal one along with the wave strength.
void PostEffects::AddWaves(EffectPasses& passes, const Target& source, const Target& target, const RenderTextureDescriptor& size) {
    static const PropertyName offsets("_Offsets"), strength("_WaveStrength");
    const Target blurred = passes.Texture("_Blurred", size);
    if (blurPassMaterial) blurPassMaterial->SetVector(offsets, {0, blurSpread / 512, 0, 0});
    passes.Draw({.material = blurPassMaterial.Get(), .pass = 0, .source = source, .target = blurred});
    if (wavePassMaterial) {
        const float aspect = static_cast<float>(size.width) / static_cast<float>(size.height);
        wavePassMaterial->SetVector(offsets, {blurSpread / aspect / 512, 0, 0, 0});
        wavePassMaterial->SetVector(strength, {waveStrength, waveStrength, 0, 0});
    }
    passes.Draw({.material = wavePassMaterial.Get(), .pass = 0, .source = blurred, .target = target});
}

void PostEffects::OnImage(RenderTexture& source, RenderTexture& destination) {
    static const PropertyName saturationId("_Saturation"), curve("_CurveTex"), vignette("_VignetteIntensity"), distance("_fSampleDist"),
        strength("_fSampleStrength");
    // The mark is cleared before the check. If the check fails, the component is disabled,
    // BuildResources must not run without the combine shader, and OnEnable sets the mark again
    // later.
    if (std::exchange(rebuildResource, false)) {
        if (!CheckSupport()) return;
        BuildResources();
    }
    // Just the bloom reads `glowing`; the combine pass below still draws from `source`.
    RenderTexture& glowing = enableBloom && childCamera ? DrawChild(source) : source;
    RunPasses("PostEffects", source, [&](EffectPasses& passes) {
        if (enableMotionBlur && motionBlurPassMaterial) { // hides all others
            motionBlurPassMaterial->SetFloat(distance, motionBlurDist);
            motionBlurPassMaterial->SetFloat(strength, motionBlurStrength);
            passes.Draw(
                {.material = motionBlurPassMaterial.Get(), .pass = 0, .source = Target::Of(source), .target = Target::Of(destination)});
            return;
        }
        const RenderTextureDescriptor size{.width = source.width, .height = source.height};
        // Follows where the picture is so far: still in `source` if nothing is combined, in a
        // texture of its own if the blur comes next, else already in `destination`.
        Target combined = Target::Of(source);
        if (Combines()) {
            if (enableBloom) AddBloom(passes, glowing);
            combinePassMaterial->SetFloat(saturationId, saturation);
            combinePassMaterial->SetFloat(vignette, vignetteIntensity);
            if (enableColorCurve) combinePassMaterial->SetTexture(curve, curveTex.Get());
            combined = enableBlur ? passes.Texture("_Combined", size) : Target::Of(destination);
            passes.Draw({.material = combinePassMaterial.Get(), .pass = 0, .source = Target::Of(source), .target = combined});
        }
        if (enableBlur) AddWaves(passes, combined, Target::Of(destination), size);
    });
}

ENGINE_DESCRIBE(QualityControlPostEffects) {
    type.Field("bloomEnabledLevels", &QualityControlPostEffects::bloomEnabledLevels)
        .Field("colorCurveEnabledLevels", &QualityControlPostEffects::colorCurveEnabledLevels)
        .Field("saturationEnabledLevels", &QualityControlPostEffects::saturationEnabledLevels)
        .Field("vignetteEnabledLevels", &QualityControlPostEffects::vignetteEnabledLevels);
}

// postEffects must be found first, as OnQualityLevelChanged returns without it. The last call
// applies the present level, so the effects needn't wait for a change.
void QualityControlPostEffects::OnCreate() {
    postEffects = GetComponent<PostEffects>();
    listenNode = QualityConfig::ListenQualityChanged(
        {this, [](Sys::Object& self) { static_cast<QualityControlPostEffects&>(self).OnQualityLevelChanged(); }});
    OnQualityLevelChanged();
}

// The exchange empties listenNode, while the temporary reference lasts until the call has ended.
void QualityControlPostEffects::OnDestroy() { QualityConfig::UnlistenQualtiy(std::exchange(listenNode, nullptr).Get()); }

void QualityControlPostEffects::OnQualityLevelChanged() {
    if (!postEffects) return;
    const auto level = static_cast<size_t>(QualityConfig::GetQualityLevel());
    // With {0, 1, 1}, level 0 is off, level 2 is on and level 3 is off, being past the end. An
    // empty list means off, and so does a negative level, which the cast turns into a huge number.
    const auto isOn = [&](const std::vector<uint8_t>& levels) { return level < levels.size() && levels[level]; };
    // The setters ignore unchanged values, so a level that alters nothing causes no rebuild. Blur
    // and motion blur keep their state.
    postEffects->SetEnableBloom(isOn(bloomEnabledLevels));
    postEffects->SetEnableColorCurve(isOn(colorCurveEnabledLevels));
    postEffects->SetEnableSaturation(isOn(saturationEnabledLevels));
    postEffects->SetEnableVignette(isOn(vignetteEnabledLevels));
}

} // namespace Client
