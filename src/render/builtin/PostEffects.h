/*
 * Declares a component that draws effects over a camera's picture and another that switches some
 * of them by quality level. The switches are private and change through setters, which mark the
 * resources as stale and decide whether the component stays enabled. The strengths are public and
 * can be written at any time, as they are read for each picture. Textures and materials are made
 * when needed and kept for later pictures.
 */
#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/object/maths/AnimationCurve.h"
#include "render/quality/QualityConfig.h"

namespace Engine {
class EffectPasses;
}

namespace Client {

// Glow, colours, dark corners, waves and streaks on the finished picture of the camera beside it. It is enabled while one of these effects
// is. It only works without a pipeline asset.
class PostEffects final : public CameraBehaviour {
    ENGINE_TYPE(PostEffects, CameraBehaviour)

public:
    enum class BloomBlendMode { Screen = 0, Add = 1 };

    // May be false after SetEnableBloom(true), because CheckSupport turns the bloom off when one
    // of its shaders is missing.
    bool GetEnableBloom() const { return enableBloom; }
    void SetEnableBloom(bool on) { Switch(enableBloom, on); }
    bool GetEnableColorCurve() const { return enableColorCurve; }
    void SetEnableColorCurve(bool on) { Switch(enableColorCurve, on); }
    bool GetEnableSaturation() const { return enableSaturation; }
    void SetEnableSaturation(bool on) { Switch(enableSaturation, on); }
    bool GetEnableVignette() const { return enableVignette; }
    void SetEnableVignette(bool on) { Switch(enableVignette, on); }
    bool GetEnableBlur() const { return enableBlur; }
    void SetEnableBlur(bool on) { Switch(enableBlur, on); }
    bool GetEnableMotionBlur() const { return enableMotionBlur; }
    // While this is on and its material exists, the other effects aren't drawn, though their
    // switches keep their values.
    void SetEnableMotionBlur(bool on) { Switch(enableMotionBlur, on); }

    // The component can't run without combinePassShader. The first three are needed for bloom, and
    // blurPassShader also serves the blur with waves.
    Ref<Shader> downSampleShader, brightPassShader, blurPassShader, combinePassShader, wavePassShader, motionBlurPassShader;
    BloomBlendMode bloomBlendMode = BloomBlendMode::Add;
    float bloomIntensity = 0.5f, bloomThreshold = 0.5f;
    Color bloomThresholdColor = Color::white;
    float bloomBlurSpread = 2.5f;
    // Sampled into curveTex at a rebuild, not for each picture. Red must be declared first, since
    // the other two start as copies of it.
    AnimationCurve redChannelCurve = AnimationCurve::Linear(0, 0, 1, 1), greenChannelCurve = redChannelCurve,
                   blueChannelCurve = redChannelCurve;
    float saturation = 1;
    float vignetteIntensity = 0.375f;
    float motionBlurDist = 0.3f, motionBlurStrength = 3.5f;
    float blurSpread = 2.5f, waveStrength = 0.02f;

    // Each changes its value to `endValue` within `duration` seconds.
    void DoBlurSpread(float endValue, float duration);
    void DoWave(float endValue, float duration);
    void DoMotionBlurStrength(float endValue, float duration);

private:
    bool enableBloom = false, enableColorCurve = false, enableSaturation = false, enableVignette = false, enableBlur = false,
         enableMotionBlur = false;
    // Starts as true so that the first picture builds the materials.
    bool rebuildResource = true;
    Ref<Camera> childCamera; // whose things glow in place of the picture
    // As large as the picture; made by DrawChild and dropped in OnDisable.
    Ref<RenderTexture> displayTexture;
    Ref<Texture2D> curveTex;
    // Null until the first rebuild, and after it too where the shader can't be used.
    Ref<Material> downSampleMaterial, brightPassMaterial, blurPassMaterial, combinePassMaterial, wavePassMaterial, motionBlurPassMaterial;

    // True if the combine pass has work to do. Blur and motion blur are left out, as they draw
    // with other materials.
    bool Combines() const { return enableBloom || enableSaturation || enableColorCurve || enableVignette; }
    void Switch(bool& effect, bool on);
    void FollowSwitches() { SetEnabled(Combines() || enableBlur || enableMotionBlur); }
    // Has already disabled the component when it returns false, and may clear enableBloom even
    // when it returns true.
    bool CheckSupport();
    void BuildResources();
    void DrawCurves();
    RenderTexture& DrawChild(RenderTexture& source);
    void AddBloom(EffectPasses& passes, RenderTexture& source);
    void AddWaves(EffectPasses& passes, const Target& source, const Target& target, const RenderTextureDescriptor& size);

    void OnCreate() override;
    void OnEnable() override;
    void OnImage(RenderTexture& source, RenderTexture& destination) override;
    void OnDisable() override;
};
ENGINE_ENUM(PostEffects::BloomBlendMode, Screen, Add)

// Switches the effects beside it by the quality level. For each level, the lists say whether they are on.
class QualityControlPostEffects final : public ScriptBehaviour {
    ENGINE_TYPE(QualityControlPostEffects, ScriptBehaviour)

public:
    // Indexed by quality level; 0 means off, and so does a level past the end.
    std::vector<uint8_t> bloomEnabledLevels, colorCurveEnabledLevels, saturationEnabledLevels, vignetteEnabledLevels;

private:
    // Null if there is no PostEffects beside it; level changes then do nothing.
    Ref<PostEffects> postEffects;
    Ref<Kestrom::QualityConfig::Listener> listenNode;

    void OnQualityLevelChanged();
    void OnCreate() override;
    void OnDestroy() override;
};

} // namespace Client
