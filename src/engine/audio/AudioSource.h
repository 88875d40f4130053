#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/scene/Component.h"

namespace Engine {

class AudioBehaviour : public Behaviour {
    ENGINE_TYPE(AudioBehaviour, Behaviour)
};

// The ears. The one that was enabled last hears; without one everything plays flat.
class AudioListener : public AudioBehaviour {
    ENGINE_TYPE(AudioListener, AudioBehaviour)

public:
    static AudioListener* Current();

private:
    void OnEnable() override;
    void OnDisable() override;
};

// Plays a clip at its object's place. Its play head runs on the real clock, with or without a device that is heard.
class AudioSource : public AudioBehaviour {
    ENGINE_TYPE(AudioSource, AudioBehaviour)

public:
    float pitch = 1; // plays within 0.05 to 4
    bool loop = false, mute = false, playOnAwake = true;
    float spatialBlend = 0, spread = 0, panStereo = 0; // flat to fully placed; degrees; left -1 to right 1
    float minDistance = 1, maxDistance = 500;
    int priority = 128; // 0 comes first when voices are short
    float dopplerLevel = 1, reverbZoneMix = 1;
    bool bypassEffects = false, bypassListenerEffects = false, bypassReverbZones = false;

    void Play(); // from the start again if it plays, on after `Pause`
    void PlayDelayed(float seconds);
    void Pause();
    void Stop();
    bool IsPlaying() const { return state == State::Playing; }

    AudioClip* GetClip() const { return clip.Get(); }
    void SetClip(AudioClip* next); // another one stops it
    Audio::AudioMixerGroup* GetOutputAudioMixerGroup() const { return outputAudioMixerGroup.Get(); }
    void SetOutputAudioMixerGroup(Audio::AudioMixerGroup* group) { outputAudioMixerGroup = group; }
    float GetVolume() const { return volume; }
    void SetVolume(float value) { volume = std::clamp(value, 0.0f, 1.0f); }
    float GetTime() const { return static_cast<float>(time); } // seconds of the clip, whatever the pitch
    void SetTime(float seconds);

private:
    friend class AudioVoices;
    enum class State : uint8_t { Stopped, Playing, Paused };

    static std::vector<AudioSource*> playing;

    Ref<AudioClip> clip;
    Ref<Audio::AudioMixerGroup> outputAudioMixerGroup;
    float volume = 1;

    State state = State::Stopped;
    bool isFresh = false;   // began in this frame, which therefore does not move it
    bool hasJumped = false; // its voice must follow
    double time = 0, delay = 0;

    void OnEnable() override;
    void OnDisable() override;
    void Advance(double seconds);
    float ClampedPitch() const { return std::min(std::max(0.05f, pitch), 4.0f); } // a number, whatever scripts set
};

} // namespace Engine
