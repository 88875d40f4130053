/*
 * Starts sounds and keeps their controllers until they are over. `Start` gets a controller from
 * the item, places it, plays it and lists it; `OnFrame` updates the listed ones and finishes those
 * that no longer play. A play by asset goes through a routine that loads the item first and holds
 * it until the sound ends.
 */
#include "device/audio/AudioManager.h"

#include "assets/pools/ScriptablePool.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"

namespace Kestrom {

ENGINE_DESCRIBE(AudioManager) {}

Ref<IAudioPlayer> AudioManager::Play(AudioItem* item, const Vector3& position) { return Instance().Start(item, position, nullptr); }
Ref<IAudioPlayer> AudioManager::Play(AudioItem* item, Transform* trans) { return Instance().Start(item, {}, trans); }
// The end of this routine gives the item back to its pool.
static Routine PlayAsset(AssetID id, AudioManager::Starter start) {
    const Ref<PooledAsset> use = ScriptablePool::Instance().Load(id);
    if (use->KeepWaiting()) co_await use;
    if (!use->GetError().empty()) {
        LogSystem::GetLogger("AudioManager").LogError("PlayAndForget {0} failed: {1}", id, use->GetError());
        co_return;
    }
    const Ref<WaitObject> end = start(use->GetAsset<AudioItem>())->WaitFinish();
    // `use` lives in the routine's frame, so the item stays loaded during this wait. A refused
    // play has no `end`, and the routine is over at once.
    if (end) co_await end;
}

void AudioManager::PlayAndForget(const AssetID& item, Starter start) { Instance().StartRoutine(PlayAsset(item, std::move(start))); }
void AudioManager::PlayAndForget(const AssetID& item, const Vector3& position) {
    PlayAndForget(item, [position](AudioItem* loaded) { return Play(loaded, position); });
}
void AudioManager::PlayAndForget(const AssetID& item, Transform* trans) {
    PlayAndForget(item, [follow = Ref<Transform>(trans)](AudioItem* loaded) -> Ref<IAudioPlayer> {
        if (follow.Address() && !follow) return &AudioDummyController::Default(); // the object was destroyed while the sound was loading
        // If the caller gave no transform, the sound plays at the origin.
        return Play(loaded, follow.Get());
    });
}
void AudioManager::StopAll() { Instance().StopControllers(); }

void AudioManager::OnCreate() {
    const Ref<SceneObject> idle = SceneObject::Make("Audio Source Pool", transform);
    sourcePool = New<AudioSourcePool>(transform, idle->transform);
}

Ref<IAudioController> AudioManager::Start(AudioItem* item, const Vector3& position, Transform* trans) {
    Debug::Assert(item, "[AudioManager]Play, there is no item");
    if (!item) return &AudioDummyController::Default();
    const Ref<IAudioController> controller = item->Play(*sourcePool);
    // The place is set before `Play`, so that the sound starts there. The dummy of a refused play
    // is listed too, and `OnFrame` drops it.
    if (trans)
        controller->SetTransform(trans);
    else
        controller->SetPosition(position);
    controller->Play();
    controllers.push_back(controller);
    return controller;
}

void AudioManager::OnFrame() {
    for (size_t i = 0; i < controllers.size();) {
        const Ref<IAudioController> controller = controllers[i]; // listeners may start others
        if (controller->IsPlaying()) {
            controller->Update();
            ++i;
        } else {
            // `i` stays as it is, since the next controller moves into this place.
            controllers.erase(controllers.begin() + static_cast<ptrdiff_t>(i));
            controller->FinshAudio();
        }
    }
}

void AudioManager::StopControllers() {
    for (const Ref<IAudioController>& controller : controllers) controller->Stop();
}
void AudioManager::OnGameStop() {
    if (!InstanceExisted()) return;
    Instance().FinishControllers();
    DestroyNow(Instance().sceneObject);
}
// The list is emptied before its controllers are finished, so a second call, as from `OnDestroy`,
// has nothing left to do.
void AudioManager::FinishControllers() {
    StopControllers();
    for (const Ref<IAudioController>& controller : std::exchange(controllers, {})) controller->FinshAudio(); // no frame follows for it
}

} // namespace Kestrom
