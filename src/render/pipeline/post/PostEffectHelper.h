#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/post/PostProcessing.h"

namespace Client {

// What scripts change of the effects over a camera's picture. It changes the components in the profile of the camera's own volume, where it
// stays; what is missing there is left out.
class PostEffectHelper : public ScriptBehaviour {
    ENGINE_TYPE(PostEffectHelper, ScriptBehaviour)

public:
    void StartDistortion(float startStrength, float endStrength, float time); // a wave that ends after so many seconds
    void OpenDepthOfField(bool active, float start, float end, float radius);
    void EnablePostEffect(bool enable); // all of them
    void ApplySetting();                // of colours that something else has changed

    // Of the camera on this object.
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
    // Exposure, filter ("#FFC080"), hue, saturation, contrast; what is empty is no longer overridden. No texts at all bring back what was
    // there before the first change.
    static void OverrideColorAdjust(SceneObject* camera, std::vector<std::string> args);

private:
    float startStrength = 0, endStrength = 0, totalTime = 0, timer = 0;
    bool isWaving = false;

    void OnFrame() override;
    void OnDestroy() override;
    template <class T> T* Find() const;
};

} // namespace Client
