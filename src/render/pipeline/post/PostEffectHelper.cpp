/*
 * Switches and changes post effects at run time by writing into the components of a camera's
 * profile. The static methods take the camera's object, the others work on the object that carries
 * this helper. Since other code keeps results made from profiles, such as the colour table, a
 * raised profile version tells it to make them again. A wave runs over several frames:
 * StartDistortion sets it up, OnFrame moves it on, and OnDestroy ends it early.
 */
#include "render/pipeline/post/PostEffectHelper.h"

#include "engine/object/text/ColorText.h"
#include "engine/object/text/Numbers.h"
#include "engine/platform/Time.h"
#include "render/pipeline/post/AmbientOcclusion.h"
#include "render/pipeline/post/Bloom.h"
#include "render/pipeline/post/ColorLut.h"
#include "render/pipeline/post/DepthOfField.h"
#include "render/pipeline/post/Distortion.h"
#include "render/pipeline/post/MotionBlur.h"
#include "render/pipeline/post/RadiaBlur.h"

namespace Client {

using namespace SrpEngine;

ENGINE_DESCRIBE(PostEffectHelper) {}

template <class T> static T* FindOn(const SceneObject* object) {
    // An object that is null or has no camera leads to a lookup with a null camera, not to a
    // failure here.
    return PostProcessing::GetProfileComponent<T>(object ? object->GetComponent<Camera>() : nullptr);
}
template <class T> T* PostEffectHelper::Find() const { return FindOn<T>(sceneObject); }

template <class T> static void SetActive(const SceneObject* camera, bool active) {
    T* component = FindOn<T>(camera);
    if (!component) return;
    component->active = active;
    ++VolumeManager::profileVersion;
}

void PostEffectHelper::SetAmbientOcclusionActive(SceneObject* camera, bool active) { SetActive<AmbientOcclusion>(camera, active); }
void PostEffectHelper::SetBloomActive(SceneObject* camera, bool active) { SetActive<Bloom>(camera, active); }
void PostEffectHelper::SetColorAdjustActive(SceneObject* camera, bool active) { SetActive<ColorAdjustments>(camera, active); }
void PostEffectHelper::SetColorLookupActive(SceneObject* camera, bool active) { SetActive<ColorLookup>(camera, active); }
void PostEffectHelper::SetDepthOfFieldActive(SceneObject* camera, bool active) { SetActive<DepthOfField>(camera, active); }
void PostEffectHelper::SetDistortionActive(SceneObject* camera, bool active) { SetActive<Distortion>(camera, active); }
void PostEffectHelper::SetMotionBlurActive(SceneObject* camera, bool active) { SetActive<MotionBlur>(camera, active); }
void PostEffectHelper::SetRadiaBlurActive(SceneObject* camera, bool active) { SetActive<RadiaBlur>(camera, active); }
void PostEffectHelper::SetToneMappingActive(SceneObject* camera, bool active) { SetActive<Tonemapping>(camera, active); }
void PostEffectHelper::SetWhiteBalanceActive(SceneObject* camera, bool active) { SetActive<WhiteBalance>(camera, active); }

void PostEffectHelper::EnablePostEffect(bool enable) {
    if (auto* volume = GetComponent<Volume>()) volume->SetEnabled(enable);
}
// Changes no value itself; it makes edits that did not raise the version, such as those of
// OpenDepthOfField, count as new.
void PostEffectHelper::ApplySetting() { ++VolumeManager::profileVersion; }

void PostEffectHelper::OpenDepthOfField(bool active, float start, float end, float radius) {
    auto* depthOfField = Find<DepthOfField>();
    if (!depthOfField) return;
    depthOfField->active = active;
    depthOfField->gaussianStart.Override(start);
    depthOfField->gaussianEnd.Override(end);
    depthOfField->gaussianMaxRadius.Override(radius);
}

// Waves.

void PostEffectHelper::StartDistortion(float start, float end, float time) {
    auto* distortion = Find<Distortion>();
    if (!distortion) return;
    isWaving = true;
    // A second call during a wave starts over from zero with the new numbers. The mode is left
    // alone, so the rings show only if the profile has it set to `Wave`.
    startStrength = start, endStrength = end, totalTime = time, timer = 0;
    distortion->active = true;
    distortion->waveStrength.Override(start);
}

void PostEffectHelper::OnFrame() {
    auto* distortion = isWaving ? Find<Distortion>() : nullptr;
    // While the component cannot be found the timer stands still, and the wave goes on from there
    // later.
    if (!distortion) return;
    timer += Time::GetDeltaTime();
    // One test ends both the wave and the effect, and the strength is written only while time is
    // left. From 1 to 0 in 2 seconds, it is 0.75 after half a second.
    isWaving = distortion->active = timer <= totalTime;
    if (isWaving) distortion->waveStrength.Override(startStrength + timer / totalTime * (endStrength - startStrength));
}

// The profile outlives the camera, and would show the next one the wave for ever.
void PostEffectHelper::OnDestroy() {
    if (auto* distortion = isWaving ? Find<Distortion>() : nullptr) distortion->active = false;
}

// Colours.

static void Change(VolumeParameter<float>& parameter, const std::string& text) {
    // An empty text gives up the override, which differs from "0", an override with the value
    // zero.
    if (text.empty())
        parameter.overrideState = false;
    else
        parameter.Override(ParseFloat(text));
}
static void Change(VolumeParameter<Color>& parameter, const std::string& text) {
    // A text that is no colour becomes black with no alpha.
    if (text.empty())
        parameter.overrideState = false;
    else
        parameter.Override(TryParseColor(text).value_or(Color32{0, 0, 0, 0}));
}

static Ref<ColorAdjustments> CopyOf(ColorAdjustments& colors) {
    const Ref<ColorAdjustments> copy = New<ColorAdjustments>();
    return copy->TakeAll(colors), copy;
}

void PostEffectHelper::OverrideColorAdjust(SceneObject* camera, std::vector<std::string> args) {
    auto* colors = FindOn<ColorAdjustments>(camera);
    if (!colors) return;
    const bool isRestoring = args.empty(), isActive = colors->active;
    // Works on a copy, so `found` itself stays unchanged. An empty list restores `found`; if there
    // is none, the five texts below are all empty and every override is dropped.
    const Ref<ColorAdjustments> next = CopyOf(isRestoring && colors->found ? *colors->found : *colors);
    if (!isRestoring || !colors->found) {
        // A short list is filled up with empty texts: {"1"} sets the exposure and drops the other
        // four overrides.
        args.resize(5);
        Change(next->postExposure, args[0]);
        Change(next->colorFilter, args[1]);
        Change(next->hueShift, args[2]);
        Change(next->saturation, args[3]);
        Change(next->contrast, args[4]);
    }
    // Only the first of several overrides in a row keeps the old values; a later one would store
    // values that are already changed. After a restore the next override stores them afresh.
    if (!isRestoring && !colors->isOverridden) colors->found = CopyOf(*colors);
    colors->isOverridden = !isRestoring;
    colors->TakeAll(*next);
    // Puts back the state from before the call, so that restoring old values does not also switch
    // the effect on or off.
    colors->active = isActive;
    ++VolumeManager::profileVersion;
}

} // namespace Client
