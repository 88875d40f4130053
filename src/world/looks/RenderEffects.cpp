/*
 * Drives three looks that change over time by writing shader properties into the figure's
 * materials. `Play` sets the state, `Update` moves it on, and `Show` writes the present state to
 * one material, or nothing while the effect is off. Where `Stop` calls `ResumeLooks`, it has
 * cleared the state first, so that a `Show` from there does not bring the effect back.
 */
#include "world/looks/RenderEffects.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "world/looks/ActorRender.h"

namespace Client {

template <class F> void RenderEffect::EachMaterial(F&& visit) { actor.PerMaterialAction(std::forward<F>(visit)); }
void RenderEffect::ResumeLooks() { actor.ShowAll(); }

// Dissolve.

void DissolveEffect::Play(Texture* texture) {
    // Happens before the texture is checked, so a call with a null texture just ends a running
    // dissolve.
    Stop();
    dissolveTexture = texture;
    if (!dissolveTexture) return;
    isPlaying = true;
    gone = 0;
    EachMaterial([&](Material& material) { Show(material); });
}

void DissolveEffect::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    EachMaterial([](Material& material) { material.DisableKeyword("ENABLE_POST_EFFECT"); });
    ResumeLooks();
}

void DissolveEffect::Show(Material& material) const {
    constexpr int dissolves = 8;
    if (!isPlaying) return;
    material.EnableKeyword("ENABLE_POST_EFFECT");
    material.SetFloat("_PostEffectType", dissolves);
    material.SetVector("_PostEffectParam", {gone, 0, 0, 0});
    material.SetTexture("_PostEffectTex", dissolveTexture.Get());
    material.SetTextureScale("_PostEffectTex", Vector2::one);
}

void DissolveEffect::Update() {
    if (!isPlaying || gone >= 1) return;
    // Goes by calls and not by seconds: the steps add up to 1 after roughly 60 updates, and are
    // largest between 0.6 and 0.8.
    const float step = gone <= 0.2f ? 0.01f : gone <= 0.4f ? 0.015f : gone <= 0.6f ? 0.02f : gone <= 0.8f ? 0.04f : 0.02f; // a frame
    gone = std::min(gone + step, 1.0f);
    EachMaterial([&](Material& material) { material.SetVector("_PostEffectParam", {gone, 0, 0, 0}); });
}

// Fade.

FadeEffect& FadeEffect::operator=(const FadeEffect& other) {
    alpha = other.alpha, speed = other.speed;
    isPlaying = other.isPlaying, isDirty = other.isDirty;
    return *this;
}

void FadeEffect::Play(bool fadeIn, float seconds, const Sys::Action<>& onEnd) {
    if (!(seconds > 0)) return Debug::LogError("[ActorRenderFadeEffect] Can only accept fadeTime > 0. Current = " + ToText(seconds));
    isPlaying = isDirty = true;
    callback = onEnd;
    // A fade out over 0.5 s gives -2 a second.
    speed = (fadeIn ? 1 : -1) / seconds;
    alpha = fadeIn ? 0 : 1;
    EachMaterial([&](Material& material) { Show(material); });
}

void FadeEffect::Forget() {
    isPlaying = isDirty = false;
    callback = {};
}

void FadeEffect::Stop() {
    if (!isDirty) return;
    Forget();
    // `Show` overwrites the blend and depth settings without keeping the old ones, so they have to
    // come from the shared materials again. `ResumeLooks` then puts the other changes back on top.
    for (Renderer* renderer : actor.GetRenderers()) MaterialMgr::Instance().ResumeSharedMaterials(renderer, false);
    ResumeLooks();
}

void FadeEffect::Show(Material& material) const {
    if (!isDirty) return;
    // Passes once for each copy, as the block itself changes both values. Materials that start
    // with other blend values keep their settings.
    if (material.GetFloat("_SrcBlend") == 1 && material.GetFloat("_DstBlend") == 0) {
        material.EnableKeyword("ENABLE_ALPHA_BLEND");
        material.SetFloat("_SrcBlend", 5);
        material.SetFloat("_DstBlend", 10);
        material.SetFloat("_ZWrite", 1);
        material.SetFloat("_CullMode", 2);
        material.SetRenderQueue(std::max(material.GetRenderQueue(), RenderQueue::lastOpaque + 1));
    }
    material.EnableKeyword("ENABLE_SHADOW_FADE");
    if (material.HasProperty("_AlphaMultiplier")) return material.SetFloat("_AlphaMultiplier", alpha);
    // The first of these properties that exists gets the alpha, which replaces the color's own.
    for (const PropertyName name : {"_MainColor", "_Color"}) {
        if (!material.HasProperty(name)) continue;
        Color color = material.GetColor(name);
        color.a = alpha;
        return material.SetColor(name, color);
    }
}

void FadeEffect::Update() {
    if (!isPlaying) return;
    alpha = Maths::Clamp01(alpha + Time::GetDeltaTime() * speed);
    // An exact comparison is enough, because the clamp yields exactly 0 or 1 at the end.
    isPlaying = alpha != (speed > 0 ? 1 : 0);
    EachMaterial([&](Material& material) { Show(material); });
    if (isPlaying) return;
    // Emptied before the call, so the callback runs once and may start another fade itself.
    if (const auto onEnd = std::exchange(callback, {})) onEnd();
}

// Blink.

namespace {

constexpr float fadeInTime = 0.02f, holdTime = 0.03f, fadeOutTime = 0.25f;
const PropertyName rimColor = "_RimColor", rimLightColor = "_RimLightColor", pbrIntensity = "_RimLightInstensity",
                   plainIntensity = "_RimLightIntensity", rimFresnel = "_RimLightFresnel", rimKeyword = "ENABLE_RIM_LIGHT";

} // namespace

void BlinkEffect::Play(const Color& newColor) {
    if (isPlaying) return;
    isPlaying = true;
    color = newColor;
    intensity = 0.4f;
    fadeIn = fadeInTime, hold = holdTime, fadeOut = fadeOutTime;
    EachMaterial([&](Material& material) { Show(material); });
}

void BlinkEffect::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    EachMaterial([](Material& material) { material.DisableKeyword(rimKeyword); });
}

void BlinkEffect::Show(Material& material) const {
    if (!isPlaying) return;
    const bool isPbr = MaterialMgr::IsPbrMaterial(&material);
    material.EnableKeyword(rimKeyword);
    material.SetColor(isPbr ? rimColor : rimLightColor, color);
    material.SetFloat(isPbr ? pbrIntensity : plainIntensity, intensity);
    material.SetFloat(rimFresnel, 2.5f);
}

void BlinkEffect::Update() {
    if (!isPlaying) return;
    const float step = Time::GetDeltaTime();
    float strength = 1;
    // The strength is taken before the time is deducted. At 60 frames a second, the intensity goes
    // through 0, about 8.3, 10 and 10, and then falls from 10 during the last 0.25 s.
    if (fadeIn > 0) {
        strength = 1 - fadeIn / fadeInTime;
        fadeIn -= step;
    } else if (hold > 0) {
        hold -= step;
    } else {
        strength = fadeOut / fadeOutTime;
        if ((fadeOut -= step) <= 0) return Stop();
    }
    intensity = 10 * strength;
    EachMaterial([&](Material& material) { Show(material); });
}

} // namespace Client
