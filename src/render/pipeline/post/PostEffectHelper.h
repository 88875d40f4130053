#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/post/PostProcessing.h"

namespace Client {

// Lets scripts change the effects over a camera's picture. The changes are made, and stay, in the profile of the camera's own volume.
// Effects that the profile lacks are skipped.
class PostEffectHelper : public ScriptBehaviour {
    ENGINE_TYPE(PostEffectHelper, ScriptBehaviour)

public:
    void StartDistortion(float startStrength, float endStrength, float time); // a wave that ends after `time` seconds
    void OpenDepthOfField(bool active, float start, float end, float radius);
    void EnablePostEffect(bool enable); // all of them
    void ApplySetting();                // makes changes to the colours visible that were made elsewhere

    // These need the object that has the camera.
    static void SetAmbientOcclusionActive(SceneObject* camera, bool active);
    static void SetBloomActive(SceneObject* camera, bool active);
    static void SetColorAdjustActive(SceneObject* camera, bool active);
    static void SetColorLookupActive(SceneObject* camera, bool active);
    static void SetDepthOfFieldActive(SceneObject* camera, bool active);
    static void SetDistortionActive(SceneObject* camera, bool active);
    static void SetMotionBlurActive(SceneObject* camera, bool active);
    static void SetRadiaBlurActive(SceneObject* camera, bool active);
    static void SetToneMappingActive(SceneObject* camera, bool active);
    static void SetWhiteBalanceActive(SceneObject* camera, bool active);
    // Exposure, filter ("#FFC080"), hue, saturation, contrast. An empty text ends that override.
    // An empty list restores the values from before the first change.
    static void OverrideColorAdjust(SceneObject* camera, std::vector<std::string> args);

private:
    float startStrength = 0, endStrength = 0, totalTime = 0, timer = 0;
    bool isWaving = false;

    void OnFrame() override;
    void OnDestroy() override;
    template <class T> T* Find() const;
};

} // namespace Client
