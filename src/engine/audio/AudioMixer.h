#pragma once

#include "engine/scene/ScriptableObject.h"

namespace Engine::Audio {

// Sounds pass through these on their way out. Volumes are in decibels.
class AudioMixerGroup : public ScriptableObject {
    ENGINE_TYPE(AudioMixerGroup, ScriptableObject)

public:
    Ref<AudioMixerGroup> parent;
    float volume = 0;

    float Gain() const; // with those of its parents; 0 from -80 down
};

// Groups whose volume scripts may set, by names of their own.
class AudioMixer : public ScriptableObject {
    ENGINE_TYPE(AudioMixer, ScriptableObject)

public:
    struct Exposed {
        std::string name;
        Ref<AudioMixerGroup> group;
        static void Describe(TypeBuilder<Exposed>& type);
    };

    std::vector<Ref<AudioMixerGroup>> groups;
    std::vector<Exposed> exposed;
    int updateMode = 0;

    // Both return false for unknown names.
    bool SetFloat(std::string_view exposedName, float value);
    bool GetFloat(std::string_view exposedName, float& value) const;

private:
    AudioMixerGroup* Find(std::string_view exposedName) const;
};

} // namespace Engine::Audio
