/*
 * Plays clouds by switching their renderers on and off. Enabling builds a player for each
 * configured kind, and a player moves its clouds between `idle` and `playing`. On each frame it
 * takes back the clouds whose time is over, then fills the free places with random idle ones.
 */
#include "render/atmosphere/sky/ToonCloudSetting.h"

#include "engine/graphics/Material.h"
#include "engine/object/maths/Random.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Client {

void ToonCloudConfig::Describe(TypeBuilder<ToonCloudConfig>& type) {
    type.Field("animTime", &ToonCloudConfig::animTime).Field("maxCount", &ToonCloudConfig::maxCount).Field("gos", &ToonCloudConfig::gos);
}

ENGINE_DESCRIBE(ToonCloudSetting) { type.Field("toonCloudConfigs", &ToonCloudSetting::toonCloudConfigs); }

void ToonCloudSetting::OnEnable() {
    // Built anew at each enabling, so changes to the configs have no effect before the next one.
    players = {toonCloudConfigs.begin(), toonCloudConfigs.end()};
    if (!players.empty()) Debug::Log(Format("time : {0}", Time::GetTimeSinceLevelLoad()));
}

ToonCloudPlayer::Cloud::Cloud(const SceneObject& object) {
    for (MeshRenderer* renderer : object.GetComponentsInChildren<MeshRenderer>()) renderers.emplace_back(renderer);
    Show(false);
}

void ToonCloudPlayer::Cloud::Show(bool isShown) const {
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (renderer) renderer->forceRenderingOff = !isShown;
}

// The shader gets the same start time that Update counts from, which keeps picture and removal in
// step. At second 100 an offset of 20 gives a start of 80.
void ToonCloudPlayer::Cloud::Play(float offsetTime) {
    static const PropertyName playOffset("_PlayOffset");
    startTime = Time::GetTimeSinceLevelLoad() - offsetTime;
    Show(true);
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (Material* material = renderer ? renderer->GetMaterial() : nullptr) material->SetFloat(playOffset, startTime);
}

ToonCloudPlayer::ToonCloudPlayer(const ToonCloudConfig& config)
    : animTime(config.animTime), maxCount(static_cast<size_t>(std::max(config.maxCount, 0))) {
    for (const Ref<SceneObject>& object : config.gos)
        if (object) idle.emplace_back(*object);
    playing.reserve(idle.size());
    RandomPlay(true);
}

void ToonCloudPlayer::Update() {
    const float now = Time::GetTimeSinceLevelLoad();
    // Backwards, as erasing shifts just the entries that were already visited.
    for (size_t i = playing.size(); i-- > 0;) {
        if (now - playing[i].startTime < animTime) continue;
        playing[i].Show(false);
        idle.push_back(std::move(playing[i]));
        playing.erase(playing.begin() + static_cast<ptrdiff_t>(i));
    }
    RandomPlay(false);
}

// The first clouds are spread over their way (`staggers`).
void ToonCloudPlayer::RandomPlay(bool staggers) {
    // The free places. `min` keeps the unsigned difference from wrapping below 0.
    const size_t count = maxCount - std::min(playing.size(), maxCount);
    for (size_t i = 0; i < count && !idle.empty(); ++i) {
        const auto chosen = idle.begin() + Random::Range(0, static_cast<int>(idle.size()));
        playing.push_back(std::move(*chosen));
        idle.erase(chosen);
        // With 60 seconds and three free places, the first clouds start 0, 20 and 40 seconds into
        // their way.
        playing.back().Play(staggers ? animTime * static_cast<float>(i) / static_cast<float>(count) : 0);
    }
}

} // namespace Client
