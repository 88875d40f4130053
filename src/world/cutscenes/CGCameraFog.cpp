/*
 * Swaps fog values into the active render settings when enabled and swaps the old ones back when
 * disabled. If several overlap on the same settings, `fogs` finds the next later one, which
 * inherits the old values while the visible fog stays as it is.
 */
#include "world/cutscenes/CGCameraFog.h"

#include "world/cutscenes/Borrowers.h"

namespace Client {

ENGINE_DESCRIBE(CGCameraFog) {
    type.Field("color", &CGCameraFog::color)
        .Field("mode", &CGCameraFog::mode)
        .Field("start", &CGCameraFog::start)
        .Field("end", &CGCameraFog::end);
}

static Borrowers<CGCameraFog> fogs;

void CGCameraFog::OnEnable() {
    RenderSettings& scene = RenderSettings::Active();
    settings = &scene;
    // An empty `ownFogColor` means that no other fog is in force.
    isFirst = !scene.ownFogColor;
    if (isFirst) scene.ownFogColor = scene.fogColor;
    oldColor = std::exchange(scene.fogColor, color);
    oldFogMode = std::exchange(scene.fogMode, mode);
    oldStart = std::exchange(scene.fogStartDistance, start);
    oldEnd = std::exchange(scene.fogEndDistance, end);
    fogs.Add(*this);
}

void CGCameraFog::OnDisable() {
    if (CGCameraFog* heir = fogs.Remove(*this, [&](const CGCameraFog& other) { return other.settings == settings; })) {
        heir->isFirst = isFirst, heir->oldColor = oldColor, heir->oldFogMode = oldFogMode, heir->oldStart = oldStart, heir->oldEnd = oldEnd;
    } else if (settings) {
        // Emptying `ownFogColor` lets the next fog count as the first again.
        settings->fogColor = isFirst ? *std::exchange(settings->ownFogColor, {}) : oldColor;
        settings->fogMode = oldFogMode;
        settings->fogStartDistance = oldStart;
        settings->fogEndDistance = oldEnd;
    }
}

} // namespace Client
