#pragma once

#include "device/audio/AudioItem.h"

namespace Kestrom {

// Base of both real controllers: it has a source from the pool, from the beginning until `FinshAudio`, and the place of the sound.
class AudioSourceController : public IAudioController {
    ENGINE_TYPE(AudioSourceController, IAudioController)

public:
    std::string ToString() const override { return item ? item->name : ""; }
    Ref<WaitObject> WaitFinish() override;
    void SetPosition(const Vector3& newPosition) override;
    void SetTransform(Transform* transform) override;
    void FinshAudio() override;

protected:
    Ref<AudioItem> item;
    Ref<AudioGroup> group; // keeps it, as the item may be unloaded before the sound ends
    Ref<AudioSourcePool> pool;
    Ref<AudioSource> source;
    AudioItemPlayer player;

    AudioSourceController(AudioItem* item, AudioSourcePool* pool, AudioSource* source)
        : item(item), group(item->audioGroup), pool(pool), source(source) {}
    void Prepare(const AudioSubItem& subItem); // source and player for a variant
    void Follow();

private:
    Vector3 position;
    Ref<Transform> followed;
};

// Plays one variant.
class AudioSingleController final : public AudioSourceController {
    ENGINE_TYPE(AudioSingleController, AudioSourceController)

public:
    AudioSingleController(AudioSourcePool* pool, AudioItem* item, const AudioSubItem& subItem, bool loop);

    bool IsPlaying() const override { return player.IsPlaying(); }
    void Stop() override { player.Stop(); }
    float LeftTime() const override { return player.LeftTime(); }
    void Play() override { player.Play(source.Get()); }
    void Update() override;
};

// Plays all variants in order, repeatedly until it is stopped.
class AudioSequenceController final : public AudioSourceController {
    ENGINE_TYPE(AudioSequenceController, AudioSourceController)

public:
    AudioSequenceController(AudioItem* item, AudioSourcePool* pool, AudioSource* source, std::vector<AudioSubItem> subItems)
        : AudioSourceController(item, pool, source), subItems(std::move(subItems)) {}

    bool IsPlaying() const override { return !isStopped || player.IsPlaying(); }
    void Stop() override;
    float LeftTime() const override { return isStopped ? 0 : player.LeftTime(); }
    void Play() override;
    void Update() override;

private:
    std::vector<AudioSubItem> subItems;
    size_t index = 0;
    bool isStopped = false;

    void PlayCurrent();
};

} // namespace Kestrom
