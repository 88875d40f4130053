/*
 * Swaps the active scene's lighting for its own before the camera draws and puts the old one back
 * afterwards. The old values must be noted before Apply overwrites them.
 */
#include "render/scene/CameraEnvLighting.h"

namespace Kestrom {

ENGINE_DESCRIBE(CameraEnvLighting) {
    type.Field("reflectionMode", &CameraEnvLighting::reflectionMode).Field("reflectionIntensity", &CameraEnvLighting::reflectionIntensity);
    EnvLighting::AddFields(type);
}

void CameraEnvLighting::OnBeforeRender() {
    RenderSettings& settings = RenderSettings::Active();
    origin = {&settings, EnvLighting::Of(settings), settings.defaultReflectionMode, settings.reflectionIntensity};
    Apply(settings);
    settings.defaultReflectionMode = reflectionMode;
    settings.reflectionIntensity = reflectionIntensity;
}

void CameraEnvLighting::OnAfterRender() {
    // Emptying the note makes a second call harmless, as when OnDisable follows a finished
    // picture.
    const auto before = std::exchange(origin, std::nullopt);
    if (!before || !before->settings) return;
    before->lighting.Apply(*before->settings);
    before->settings->defaultReflectionMode = before->reflectionMode;
    before->settings->reflectionIntensity = before->reflectionIntensity;
}

} // namespace Kestrom
