/*
 * Copies ambient light, reflection and fog to a scene's settings and back.
 */
#include "render/scene/EnvLighting.h"

namespace Kestrom {

void EnvLighting::Apply(RenderSettings& settings) const {
    settings.ambientMode = ambientMode;
    settings.ambientIntensity = ambientIntensity;
    settings.ambientSkyColor = ambientMode == Rendering::AmbientMode::Flat ? ambientLight : ambientSkyColor;
    settings.ambientEquatorColor = ambientEquatorColor;
    settings.ambientGroundColor = ambientGroundColor;
    settings.customReflection = customReflection;
    settings.fog = fog;
}

// The settings have one sky colour, so it fills both ambientLight and ambientSkyColor. Apply then
// writes the same colour back, whichever of the two the mode picks.
EnvLighting EnvLighting::Of(const RenderSettings& settings) {
    return {settings.ambientMode,         settings.ambientIntensity,   settings.ambientSkyColor,  settings.ambientSkyColor,
            settings.ambientEquatorColor, settings.ambientGroundColor, settings.customReflection, settings.fog};
}

} // namespace Kestrom
