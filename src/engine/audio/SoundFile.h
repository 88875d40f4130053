#pragma once

#include <string>
#include <string_view>

namespace Engine {

// What a sound file holds, in the form that an `AudioClip` keeps: 16-bit samples, or a Vorbis stream as it is.
struct SoundFile {
    int samples = 0, channels = 0, frequency = 0;
    bool isVorbis = false;
    std::string bytes;

    static SoundFile Read(std::string_view file); // WAV or Ogg Vorbis; raises if it is neither, or damaged
};

} // namespace Engine
