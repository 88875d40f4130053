/*
 * Lends out audio sources and plays items on them with fades. The pool keeps freed sources,
 * inactive, for the next request. An item player uses a source that it is given and only forgets
 * it at the end, so whoever took it from the pool must free it. Its Update() has to be called
 * regularly, since that alone moves the volume and completes a fade-out.
 */
#include "device/audio/AudioController.h"

#include "engine/platform/Time.h"

namespace Kestrom {

ENGINE_DESCRIBE(IAudioPlayer) {}
ENGINE_DESCRIBE(IAudioController) {}
ENGINE_DESCRIBE(AudioDummyController) {}
ENGINE_DESCRIBE(AudioSourcePool) {}

AudioDummyController& AudioDummyController::Default() {
    static const Ref<AudioDummyController> instance = New<AudioDummyController>();
    return *instance;
}

Ref<AudioSource> AudioSourcePool::Allocate(const std::string& name) {
    Ref<AudioSource> source;
    // A reference to a destroyed source tests as false, so the loop drops such entries until it
    // finds a live one or the cache is empty.
    while (!source && !cache.empty()) { // some may have been destroyed with their scene
        source = cache.back();
        cache.pop_back();
    }
    if (!source) {
        const Ref<SceneObject> object = SceneObject::Make(name, usingRoot.Get());
        source = object->AddComponent<AudioSource>();
        source->playOnAwake = false;
        return source;
    }
    source->sceneObject->name = name;
    source->transform->SetParent(usingRoot.Get());
    source->sceneObject->SetActive(true);
    return source;
}

void AudioSourcePool::Free(AudioSource* source) {
    if (!source) return;
    source->sceneObject->name = "Free Audio Source";
    source->transform->SetParent(cacheRoot.Get());
    // An idle source keeps neither clip nor mixer group. Its volume isn't reset, so the next user
    // sets its own.
    source->SetClip(nullptr);
    source->SetOutputAudioMixerGroup(nullptr);
    source->sceneObject->SetActive(false);
    cache.push_back(source);
}

void AudioItemPlayer::Play(AudioSource* from) {
    source = from;
    if (!source) return;
    startTime = Time::GetUnscaledTime();
    // Clears the mark of an earlier Stop(), which would otherwise count as a fade-out of this
    // sound.
    stopTime = 0;
    source->PlayDelayed(delay);
    Update(); // so that a fade-in begins in silence
}

void AudioItemPlayer::Stop() {
    // With a fade-out this only notes the time, and the source plays on until Update() finds it
    // silent.
    if (fadeoutTime > 0)
        stopTime = Time::GetUnscaledTime();
    else
        StopSource();
}

void AudioItemPlayer::StopSource() {
    if (source) source->Stop();
    source = nullptr;
}

void AudioItemPlayer::Update() {
    if (!source) return;
    const float now = Time::GetUnscaledTime();
    // Both factors are linear, and a fade time of 0 skips the division. With fadeinTime 2, 0.5
    // seconds after the start, in is 0.25; with fadeoutTime 1 and a stop 0.4 seconds ago, out is
    // 0.6. A volume of 0.5 then becomes 0.075.
    const float in = fadeinTime > 0 ? std::min(1.0f, (now - startTime) / fadeinTime) : 1;
    const float out = IsFadeout() ? 1 - (now - stopTime) / fadeoutTime : 1;
    if (out <= 0)
        StopSource();
    else
        source->SetVolume(in * out * volume);
}

float AudioItemPlayer::LeftTime() const { return source && source->GetClip() ? source->GetClip()->GetLength() - source->GetTime() : 0; }

} // namespace Kestrom
