#pragma once

#include "device/audio/AudioController.h"
#include "engine/scene/ScriptableObject.h"

#include <optional>

namespace Kestrom {

// One variant of a sound. A spread changes its value by up to that amount in either direction, differently for every play.
struct AudioSubItem {
    Ref<AudioClip> audioClip;
    Ref<Audio::AudioMixerGroup> outputAudioMixerGroup; // null: the item's
    float weight = 0;                                  // chance in `RandomPick`
    float volume = 1, randomVolume = 0;
    float pitch = 1, randomPitch = 0;
    float delay = 0, randomDelay = 0;
    float startAt = 0, randomStartAt = 0;
    float fadeInTime = 0, fadeOutTime = 0;

    static void Describe(TypeBuilder<AudioSubItem>& type);
};

enum class AudioPlayMode { SequencePick, ShufflePick, RandomPick, SequenceLoop, ShuffleLoop };
ENGINE_ENUM(AudioPlayMode, SequencePick, ShufflePick, RandomPick, SequenceLoop, ShuffleLoop)

enum class EliminationMode { SkipCurrent, StopByLeftTime };
ENGINE_ENUM(EliminationMode, SkipCurrent, StopByLeftTime)

// A group of sounds with a limit on how many are heard at once.
class AudioGroup final : public ScriptableObject {
    ENGINE_TYPE(AudioGroup, ScriptableObject)

public:
    EliminationMode eliminationMode = EliminationMode::SkipCurrent; // what makes room when there is none
    float interval = 0;                                             // least real time between two plays
    int maxCount = 0;                                               // 0 = no limit

    bool IsPlayable() const;
    bool CheckPlayableAndTryToEliminate(); // may stop the sound that is nearest its end
    void AddPlaying(IAudioController& controller);
    void StopPlaying(IAudioController& controller);
    int GetPlayingCount() const { return static_cast<int>(playing.size()); }

private:
    std::vector<Ref<IAudioController>> playing;
    std::optional<float> lastTime; // when one was played
};

// A sound as authors make it: variants, and how the next one is picked. The loaded asset remembers earlier plays.
class AudioItem final : public ScriptableObject {
    ENGINE_TYPE(AudioItem, ScriptableObject)

public:
    AudioPlayMode playMode = AudioPlayMode::SequencePick;
    std::vector<AudioSubItem> subItems;
    Ref<Audio::AudioMixerGroup> outputAudioMixerGroup;
    float volume = 1, delay = 0, spatialBlend = 0;
    float interval = 0; // least real time between two plays
    int maxCount = 0;   // 0 = no limit
    Ref<AudioGroup> audioGroup;

    // Returns the controller of one play, which the caller starts. If the play is refused, it is the dummy one.
    Ref<IAudioController> Play(AudioSourcePool& pool);
    void SetupAudioSource(AudioSource& source, const AudioSubItem& subItem) const;
    void ReducePlayingCount(IAudioController& controller); // by a controller when it is finished
    bool IsValid() const;                                  // does every variant have a clip?
    void Reset();
    int GetPlayingCount() const { return playingCount; }

private:
    std::vector<AudioSubItem> sequence; // shuffled
    size_t index = 0;
    std::optional<float> lastTime;
    int playingCount = 0;

    Ref<IAudioController> MakeController(AudioSourcePool& pool);
    const AudioSubItem& NextShuffled();
    const AudioSubItem& PickByWeight() const;
};

} // namespace Kestrom
