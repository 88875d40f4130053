/*
 * Decides whether a sound may play and which variant is heard. `Play` checks the limits of the
 * item, then those of its group, lets `MakeController` choose by play mode, and counts the play in
 * both. The controller reports its end through `ReducePlayingCount`; one that is never finished
 * keeps using up `maxCount`.
 */
#include "device/audio/AudioItem.h"

#include "device/audio/AudioControllers.h"
#include "engine/object/maths/Maths.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Kestrom {

void AudioSubItem::Describe(TypeBuilder<AudioSubItem>& type) {
    type.Field("audioClip", &AudioSubItem::audioClip)
        .Field("outputAudioMixerGroup", &AudioSubItem::outputAudioMixerGroup)
        .Field("weight", &AudioSubItem::weight)
        .Field("volume", &AudioSubItem::volume)
        .Field("randomVolume", &AudioSubItem::randomVolume)
        .Field("pitch", &AudioSubItem::pitch)
        .Field("randomPitch", &AudioSubItem::randomPitch)
        .Field("delay", &AudioSubItem::delay)
        .Field("randomDelay", &AudioSubItem::randomDelay)
        .Field("startAt", &AudioSubItem::startAt)
        .Field("randomStartAt", &AudioSubItem::randomStartAt)
        .Field("fadeInTime", &AudioSubItem::fadeInTime)
        .Field("fadeOutTime", &AudioSubItem::fadeOutTime);
}

ENGINE_DESCRIBE(AudioGroup) {
    type.Field("eliminationMode", &AudioGroup::eliminationMode)
        .Field("interval", &AudioGroup::interval)
        .Field("maxCount", &AudioGroup::maxCount);
}

ENGINE_DESCRIBE(AudioItem) {
    type.Field("playMode", &AudioItem::playMode)
        .Field("subItems", &AudioItem::subItems)
        .Field("outputAudioMixerGroup", &AudioItem::outputAudioMixerGroup)
        .Field("volume", &AudioItem::volume)
        .Field("delay", &AudioItem::delay)
        .Field("spatialBlend", &AudioItem::spatialBlend)
        .Field("interval", &AudioItem::interval)
        .Field("maxCount", &AudioItem::maxCount)
        .Field("audioGroup", &AudioItem::audioGroup);
}

// Without an earlier play it is never too early. After a play at 10 with an interval of 0.5, plays
// are refused until 10.5.
static bool IsTooEarly(std::optional<float> lastTime, float interval) {
    return lastTime && Time::GetRealtimeSinceStartup() < *lastTime + interval;
}

// Groups.

bool AudioGroup::IsPlayable() const { return !IsTooEarly(lastTime, interval) && (maxCount <= 0 || GetPlayingCount() < maxCount); }

// Makes room by stopping the sound with the least time left: of 5, 1 and 2 seconds, the one with
// 1. It stays in `playing` until its controller is finished, so during its fade-out the group may
// hold more than `maxCount`.
bool AudioGroup::CheckPlayableAndTryToEliminate() {
    if (IsPlayable()) return true;
    if (eliminationMode == EliminationMode::SkipCurrent) return false;
    IAudioController* nearestEnd = nullptr;
    for (const Ref<IAudioController>& one : playing) {
        if (!one->IsPlaying() || one->LeftTime() < 0) continue;
        if (!nearestEnd || one->LeftTime() < nearestEnd->LeftTime()) nearestEnd = one.Get();
    }
    if (nearestEnd) nearestEnd->Stop();
    return nearestEnd;
}

void AudioGroup::AddPlaying(IAudioController& controller) {
    lastTime = Time::GetRealtimeSinceStartup();
    playing.push_back(&controller);
}

// A controller that is not in the list is ignored, as the item and the controller both report the
// same end.
void AudioGroup::StopPlaying(IAudioController& controller) {
    const auto found = std::ranges::find(playing, &controller, &Ref<IAudioController>::Get);
    if (found != playing.end()) playing.erase(found);
}

// Items.

Ref<IAudioController> AudioItem::Play(AudioSourcePool& pool) {
    // The group is asked last, because its check may stop another sound, which must not happen for
    // a play that is refused anyway.
    const bool isRefused = subItems.empty() || IsTooEarly(lastTime, interval) || (maxCount >= 1 && playingCount >= maxCount) ||
                           (audioGroup && !audioGroup->CheckPlayableAndTryToEliminate());
    const Ref<IAudioController> controller = isRefused ? nullptr : MakeController(pool);
    if (!controller) return &AudioDummyController::Default();
    ++playingCount;
    lastTime = Time::GetRealtimeSinceStartup();
    if (audioGroup) audioGroup->AddPlaying(*controller);
    return controller;
}

Ref<IAudioController> AudioItem::MakeController(AudioSourcePool& pool) {
    const auto single = [&](const AudioSubItem& subItem, bool loop = false) {
        return Ref<IAudioController>(New<AudioSingleController>(&pool, this, subItem, loop));
    };
    switch (playMode) {
    case AudioPlayMode::SequencePick:
        // `index` lasts between plays, so three variants give 0, 1, 2, 0. The check also covers a
        // list that has become shorter.
        if (index >= subItems.size()) index = 0;
        return single(subItems[index++]);
    case AudioPlayMode::ShufflePick: return single(NextShuffled());
    case AudioPlayMode::RandomPick: return single(PickByWeight());
    case AudioPlayMode::SequenceLoop: {
        // One variant can loop on the source itself, with no need to change clips.
        if (subItems.size() == 1) return single(subItems.front(), true);
        const Ref<AudioSource> source = pool.Allocate(name);
        source->loop = false;
        return New<AudioSequenceController>(this, &pool, source.Get(), subItems);
    }
    case AudioPlayMode::ShuffleLoop: break; // plays nothing
    }
    return nullptr;
}

// A pass goes through the whole copy before it is shuffled again, so a variant can follow itself
// only where two passes meet. A changed number of variants starts a new copy.
const AudioSubItem& AudioItem::NextShuffled() {
    if (sequence.size() != subItems.size()) sequence.clear();
    if (sequence.empty() || index >= subItems.size()) {
        if (sequence.empty()) sequence = subItems;
        index = 0;
        for (AudioSubItem& one : sequence)
            std::swap(one, sequence[static_cast<size_t>(Random::Range(0, static_cast<int>(sequence.size())))]);
    }
    return sequence[index++];
}

// With weights 1 and 3, a draw of 2.5 leaves 1.5 after the first and falls below zero at the
// second, which is picked. If all weights are 0, the default, the pick ignores them.
const AudioSubItem& AudioItem::PickByWeight() const {
    float total = 0;
    for (const AudioSubItem& one : subItems) total += one.weight;
    if (Maths::Approximately(total, 0)) return subItems[static_cast<size_t>(Random::Range(0, static_cast<int>(subItems.size())))];
    float left = Random::Range(0.0f, total);
    for (const AudioSubItem& one : subItems)
        if ((left -= one.weight) <= 0) return one;
    return subItems.back(); // sums of floats may miss the end by a little
}

// The source may have played another sound before, so its place and scale are reset too. With an
// item volume of 0.5, a variant at 0.8 with a spread of 0.2 gets 0.3 to 0.5.
void AudioItem::SetupAudioSource(AudioSource& source, const AudioSubItem& subItem) const {
    const auto spread = [](float value, float random) { return value + Random::Range(-1.0f, 1.0f) * random; };
    source.transform->SetPositionAndRotation({}, {});
    source.transform->SetLocalScale({1, 1, 1});
    source.SetClip(subItem.audioClip.Get());
    source.SetOutputAudioMixerGroup((subItem.outputAudioMixerGroup ? subItem.outputAudioMixerGroup : outputAudioMixerGroup).Get());
    source.SetVolume(volume * spread(subItem.volume, subItem.randomVolume));
    source.pitch = spread(subItem.pitch, subItem.randomPitch);
    source.SetTime(spread(subItem.startAt, subItem.randomStartAt));
    source.spatialBlend = spatialBlend;
}

void AudioItem::ReducePlayingCount(IAudioController& controller) {
    playingCount = std::max(0, playingCount - 1); // `Reset` may have been called meanwhile
    if (audioGroup) audioGroup->StopPlaying(controller);
}

// An empty list passes too, although `Play` refuses it.
bool AudioItem::IsValid() const {
    return std::ranges::all_of(subItems, [](const AudioSubItem& one) { return static_cast<bool>(one.audioClip); });
}

// Sounds that are playing go on and stay in the group. A shuffled order is kept and starts again
// from its beginning.
void AudioItem::Reset() {
    index = 0;
    lastTime.reset();
    playingCount = 0;
}

} // namespace Kestrom
