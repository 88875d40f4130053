/*
 * Drives one play of a sound on a source borrowed from the pool. `Prepare` loads a variant into
 * source and player, `Play` starts it, and `Update` must run every frame, since it moves the
 * source and advances the fades. `FinshAudio` comes last: it takes the play off the counts and
 * returns the source.
 */
#include "device/audio/AudioControllers.h"

#include "engine/object/maths/Random.h"

namespace Kestrom {

namespace {

class WaitForSound final : public WaitObject {
    ENGINE_TYPE(WaitForSound, WaitObject)

public:
    explicit WaitForSound(IAudioController* controller) : controller(controller) {}
    bool KeepWaiting() override { return controller->IsPlaying(); }

private:
    Ref<IAudioController> controller;
};
ENGINE_DESCRIBE(WaitForSound) {}

} // namespace

ENGINE_DESCRIBE(AudioSourceController) {}
ENGINE_DESCRIBE(AudioSingleController) {}
ENGINE_DESCRIBE(AudioSequenceController) {}

Ref<WaitObject> AudioSourceController::WaitFinish() { return New<WaitForSound>(this); }

void AudioSourceController::SetPosition(const Vector3& newPosition) {
    position = newPosition;
    if (source) source->transform->SetPosition(newPosition);
}

void AudioSourceController::SetTransform(Transform* transform) {
    followed = transform;
    Follow();
}

void AudioSourceController::Prepare(const AudioSubItem& subItem) {
    item->SetupAudioSource(*source, subItem);
    // `SetupAudioSource` has just moved the source to the origin, so the place must be set after
    // it.
    source->transform->SetPosition(position);
    Follow();
    player.delay = item->delay + subItem.delay + Random::Range(-1.0f, 1.0f) * subItem.randomDelay;
    player.fadeinTime = subItem.fadeInTime;
    player.fadeoutTime = subItem.fadeOutTime;
    player.volume = source->GetVolume();
}

void AudioSourceController::Follow() {
    if (!followed || !source) return;
    source->transform->SetPositionAndRotation(followed->GetPosition(), followed->GetRotation());
    source->transform->SetLocalScale(followed->GetLocalScale());
}

void AudioSourceController::FinshAudio() {
    // A destroyed source still has an address, so its play is taken off the counts too.
    if (!source.Address()) return; // it was finished before
    if (item) item->ReducePlayingCount(*this);
    // The item has its group do this already; the controller's own reference covers an item that
    // is gone.
    if (group) group->StopPlaying(*this);
    if (pool) pool->Free(source.Get());
    source = nullptr;
}

AudioSingleController::AudioSingleController(AudioSourcePool* pool, AudioItem* item, const AudioSubItem& subItem, bool loop)
    : AudioSourceController(item, pool, pool->Allocate(item->name).Get()) {
    Prepare(subItem);
    source->loop = loop;
}

void AudioSingleController::Update() {
    Follow();
    player.Update();
}

void AudioSequenceController::Play() {
    isStopped = false;
    index = 0;
    PlayCurrent();
}

void AudioSequenceController::PlayCurrent() {
    if (!item || !source || subItems.empty()) {
        isStopped = true;
        return;
    }
    Prepare(subItems[index]);
    player.Play(source.Get());
}

void AudioSequenceController::Stop() {
    isStopped = true;
    player.Stop();
}

void AudioSequenceController::Update() {
    if (isStopped && !player.IsPlaying()) return;
    Follow();
    player.Update();
    // With a fade-out of 2 seconds the fade starts when 2 are left. This stops only the player, so
    // `isStopped` stays false and the next variant follows.
    if (player.fadeoutTime >= player.LeftTime() && !player.IsFadeout()) player.Stop(); // the fade ends with the clip
    if (isStopped || player.IsPlaying()) return;
    // Three variants give 0, 1, 2, 0.
    index = index + 1 < subItems.size() ? index + 1 : 0;
    PlayCurrent();
}

} // namespace Kestrom
