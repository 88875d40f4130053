/*
 * Turns the decibels of mixer groups into gain factors, and lets volumes be read and set under
 * exposed names. A sound's factor is the product of those along its chain of groups up to the
 * root.
 */
#include "engine/audio/AudioMixer.h"

#include <cmath>

namespace Engine::Audio {

namespace {
constexpr float silence = -80;
}

ENGINE_DESCRIBE(AudioMixerGroup) { type.Field("parent", &AudioMixerGroup::parent).Field("volume", &AudioMixerGroup::volume); }

ENGINE_DESCRIBE(AudioMixer) {
    type.Field("groups", &AudioMixer::groups).Field("exposed", &AudioMixer::exposed).Field("updateMode", &AudioMixer::updateMode);
}

void AudioMixer::Exposed::Describe(TypeBuilder<Exposed>& type) { type.Field("name", &Exposed::name).Field("group", &Exposed::group); }

// -20 decibels give 0.1, so a group at -20 under a parent at -20 yields 0.01. Parents must not
// form a circle, since only a group without one ends the recursion.
float AudioMixerGroup::Gain() const {
    const float own = volume <= silence ? 0 : std::pow(10.0f, volume / 20); // from decibels
    return parent ? own * parent->Gain() : own;
}

AudioMixerGroup* AudioMixer::Find(std::string_view exposedName) const {
    // The first entry of a name counts. One without a group reads as an unknown name.
    for (const Exposed& one : exposed)
        if (one.name == exposedName) return one.group.Get();
    return nullptr;
}

bool AudioMixer::SetFloat(std::string_view exposedName, float value) {
    AudioMixerGroup* group = Find(exposedName);
    if (group) group->volume = value;
    return group;
}

bool AudioMixer::GetFloat(std::string_view exposedName, float& value) const {
    const AudioMixerGroup* group = Find(exposedName);
    if (group) value = group->volume;
    return group;
}

} // namespace Engine::Audio
