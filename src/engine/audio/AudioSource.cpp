/*
 * Keeps the play heads of the sources and knows which listener hears. Starting, pausing and
 * stopping only change state; `Advance` moves the head once a frame, and the flags `isFresh` and
 * `hasJumped` tell it and the voices what happened in between. `playing` lists the started
 * sources, paused ones included, and the voices choose from it.
 */
#include "engine/audio/AudioSource.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {
std::vector<AudioListener*> listeners; // enabled ones
constexpr double aSample = 1e-5;       // sums of frame times are off by less
} // namespace

std::vector<AudioSource*> AudioSource::playing;

ENGINE_DESCRIBE(AudioBehaviour) {}
ENGINE_DESCRIBE(AudioListener) {}

ENGINE_DESCRIBE(AudioSource) {
    type.Field("clip", &AudioSource::clip)
        .Field("outputAudioMixerGroup", &AudioSource::outputAudioMixerGroup)
        .Field("volume", &AudioSource::volume)
        .Field("pitch", &AudioSource::pitch)
        .Field("loop", &AudioSource::loop)
        .Field("mute", &AudioSource::mute)
        .Field("playOnAwake", &AudioSource::playOnAwake)
        .Field("spatialBlend", &AudioSource::spatialBlend)
        .Field("spread", &AudioSource::spread)
        .Field("panStereo", &AudioSource::panStereo)
        .Field("minDistance", &AudioSource::minDistance)
        .Field("maxDistance", &AudioSource::maxDistance)
        .Field("priority", &AudioSource::priority)
        .Field("dopplerLevel", &AudioSource::dopplerLevel)
        .Field("reverbZoneMix", &AudioSource::reverbZoneMix)
        .Field("bypassEffects", &AudioSource::bypassEffects)
        .Field("bypassListenerEffects", &AudioSource::bypassListenerEffects)
        .Field("bypassReverbZones", &AudioSource::bypassReverbZones)
        .Method("Play", &AudioSource::Play)
        .Method("Stop", &AudioSource::Stop);
}

// The list is in the order of enabling, so when the last listener goes, the one before it hears
// again.
AudioListener* AudioListener::Current() { return listeners.empty() ? nullptr : listeners.back(); }
void AudioListener::OnEnable() { listeners.push_back(this); }
void AudioListener::OnDisable() { std::erase(listeners, this); }

void AudioSource::OnEnable() {
    if (state == State::Playing) playing.push_back(this); // somebody who woke before it has started it
    if (playOnAwake) Play();
}
void AudioSource::OnDisable() {
    Stop();
    std::erase(playing, this);
}

void AudioSource::Play() { PlayDelayed(0); }

void AudioSource::PlayDelayed(float seconds) {
    if (!clip || !IsActiveAndEnabled()) return;
    // Only a source that plays goes back to the start; a paused one keeps its `time` and goes on
    // from there.
    if (state == State::Playing) time = 0;
    state = State::Playing;
    // A source that was paused or has just been stopped may still be listed, and a second entry
    // would move it twice a frame.
    if (IsAwake() && !std::ranges::count(playing, this)) playing.push_back(this);
    delay = std::max(0.0f, seconds);
    isFresh = hasJumped = true;
}

void AudioSource::Pause() {
    if (state == State::Playing) state = State::Paused;
}

// Leaves the source in `playing`, because `Advance` may call this while that list is being run
// through. Stopped ones are dropped afterwards.
void AudioSource::Stop() {
    state = State::Stopped;
    time = delay = 0;
}

void AudioSource::SetClip(AudioClip* next) {
    if (clip == next) return;
    Stop();
    clip = next;
}

void AudioSource::SetTime(float seconds) {
    time = std::min(std::max(0.0f, seconds), clip ? clip->GetLength() : 0.0f); // 0 if it is no number
    hasJumped = true;
}

void AudioSource::Advance(double seconds) {
    if (std::exchange(isFresh, false)) return;
    if (delay > 0) {
        delay -= seconds;
        // A delay of 0.01 s in a frame of 0.016 s leaves -0.006, so 0.006 s of the clip are
        // played. A rest within `aSample` counts as over.
        if (delay > aSample) return;
        seconds = std::max(0.0, -delay); // what is left of the frame is heard
        delay = 0;
        hasJumped = true;
    }
    time += seconds * ClampedPitch();
    const double length = clip ? clip->GetLength() : 0;
    if (time < length) return;
    // Keeps what went beyond the end: 2.1 s in a clip of 2 s goes on at 0.1.
    if (loop && length > 0)
        time = std::fmod(time, length);
    else
        Stop();
}

} // namespace Engine
