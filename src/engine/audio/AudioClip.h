#pragma once

#include "engine/object/Type.h"

namespace Engine {

// A sound: 16-bit samples, channel beside channel, or an Ogg Vorbis stream as it is.
class AudioClip : public Object {
    ENGINE_TYPE(AudioClip, Object)

public:
    int samples = 0; // a channel
    int channels = 1;
    int frequency = 44100;
    bool isVorbis = false;

    float GetLength() const { return frequency > 0 ? static_cast<float>(samples) / static_cast<float>(frequency) : 0; }
    std::span<const std::byte> GetBytes() const { return bytes; }
    void SetBytes(std::span<const std::byte> sound) { bytes.assign(sound.begin(), sound.end()); }

private:
    std::vector<std::byte> bytes;
};

} // namespace Engine
