#include "world/cutscenes/CGCameraFog.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(CGCameraFog) {
    type.Field("color", &CGCameraFog::color)
        .Field("mode", &CGCameraFog::mode)
        .Field("start", &CGCameraFog::start)
        .Field("end", &CGCameraFog::end);
}

static std::vector<CGCameraFog*> shown; // the newest last

void CGCameraFog::OnEnable() {
    RenderSettings& scene = RenderSettings::Active();
    settings = &scene;
    oldColor = std::exchange(scene.fogColor, color);
    oldFogMode = std::exchange(scene.fogMode, mode);
    oldStart = std::exchange(scene.fogStartDistance, start);
    oldEnd = std::exchange(scene.fogEndDistance, end);
    scene.isFogLent = true;
    shown.push_back(this);
}

// If a newer fog is enabled, it stays and takes over the scene's original values.
void CGCameraFog::OnDisable() {
    const auto next = shown.erase(std::ranges::find(shown, this));
    const auto newer = std::find_if(next, shown.end(), [&](const CGCameraFog* fog) { return fog->settings == settings; });
    if (newer != shown.end()) {
        CGCameraFog& heir = **newer;
        heir.oldColor = oldColor, heir.oldFogMode = oldFogMode, heir.oldStart = oldStart, heir.oldEnd = oldEnd;
    } else if (settings) {
        settings->fogColor = oldColor;
        settings->fogMode = oldFogMode;
        settings->fogStartDistance = oldStart;
        settings->fogEndDistance = oldEnd;
        settings->isFogLent = false;
    }
}

} // namespace Client
