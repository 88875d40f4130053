#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Transform.h"

namespace Kestrom {

// One play of a sound, as its caller sees it.
class IAudioPlayer : public Sys::Object {
    ENGINE_TYPE(IAudioPlayer, Sys::Object)

public:
    virtual bool IsPlaying() const = 0;
    virtual Ref<WaitObject> WaitFinish() = 0; // for a routine; null if there is nothing to wait for
    virtual void Stop() = 0;                  // fades out, if the sound says so
};

// The same play for the code that drives it: position it, play it, update it every frame, and finish it when it no longer plays.
class IAudioController : public IAudioPlayer {
    ENGINE_TYPE(IAudioController, IAudioPlayer)

public:
    virtual float LeftTime() const = 0; // seconds
    virtual void SetPosition(const Vector3& position) = 0;
    virtual void SetTransform(Transform* transform) = 0; // followed while it lives
    virtual void Play() = 0;
    virtual void Update() = 0;
    virtual void FinshAudio() = 0;
};

// Stands in for every play that was refused.
class AudioDummyController final : public IAudioController {
    ENGINE_TYPE(AudioDummyController, IAudioController)

public:
    static AudioDummyController& Default();

    bool IsPlaying() const override { return false; }
    Ref<WaitObject> WaitFinish() override { return nullptr; }
    void Stop() override {}
    float LeftTime() const override { return 0; }
    void SetPosition(const Vector3&) override {}
    void SetTransform(Transform*) override {}
    void Play() override {}
    void Update() override {}
    void FinshAudio() override {}
};

// Lends sources, and keeps idle ones for the next sound.
class AudioSourcePool final : public Sys::Object {
    ENGINE_TYPE(AudioSourcePool, Sys::Object)

public:
    AudioSourcePool(Transform* usingRoot, Transform* cacheRoot) : usingRoot(usingRoot), cacheRoot(cacheRoot) {}

    Ref<AudioSource> Allocate(const std::string& name);
    void Free(AudioSource* source);

private:
    Ref<Transform> usingRoot, cacheRoot;
    std::vector<Ref<AudioSource>> cache;
};

// The delay and fades of a source, in real time. A fade-out during the fade-in starts at the level reached.
class AudioItemPlayer {
public:
    float delay = 0, fadeinTime = 0, fadeoutTime = 0;
    float volume = 1; // at full level

    void Play(AudioSource* source);
    void Stop();
    void Update();
    bool IsPlaying() const { return source && source->IsPlaying(); }
    bool IsFadeout() const { return stopTime > 0; }
    float LeftTime() const;

private:
    Ref<AudioSource> source; // null once it was stopped
    float startTime = 0, stopTime = 0;

    void StopSource();
};

} // namespace Kestrom
