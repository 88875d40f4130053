#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/audio/VorbisReader.h"

#include <AL/al.h>
#include <array>
#include <unordered_map>

namespace Engine {

// The voices of an open device. They follow the sources: the most important ones are heard, the others go on silently.
class AudioVoices {
public:
    static constexpr size_t Count = 64;

    AudioVoices();
    ~AudioVoices();
    AudioVoices(const AudioVoices&) = delete;
    AudioVoices& operator=(const AudioVoices&) = delete;

    void Follow();

    // Moves all play heads on, with or without voices.
    static void Advance(double seconds);

private:
    struct Buffer {
        ALuint handle = 0;
        WeakRef<AudioClip> clip;
        int changes = 0;
    };
    struct Voice {
        ALuint handle = 0;
        AudioSource* source = nullptr; // null while the voice is free
        WeakRef<AudioClip> clip;
        std::array<ALuint, 4> pieces{}; // of a clip that streams
        std::unique_ptr<VorbisReader> reader;
        int next = 0; // sample at which the next piece begins
    };
    struct Wanted {
        AudioSource* source;
        float loudness;
    };

    std::array<Voice, Count> voices;
    std::unordered_map<int, Buffer> buffers; // by the clip's instance id

    std::vector<Wanted> Choose() const;
    void Start(Voice& voice, AudioSource& source);
    void Free(Voice& voice);
    void Place(Voice& voice);
    void Seek(Voice& voice);
    void Refill(Voice& voice);
    bool FillPiece(Voice& voice, ALuint piece);
    ALuint BufferOf(const AudioClip& clip);
    void DropUnusedBuffers();
    static float Loudness(const AudioSource& source);
};

} // namespace Engine
