#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/object/Type.h"

#include <functional>

namespace Engine {

enum class AudioDataLoadState { Unloaded = 0, Loading = 1, Loaded = 2, Failed = 3 };
ENGINE_ENUM(AudioDataLoadState, Unloaded, Loading, Loaded, Failed)

// A sound: interleaved 16-bit samples, or an Ogg Vorbis stream. Short streams are decoded by a job as soon as they are loaded, long ones
// piece by piece while they play.
class AudioClip : public Object {
    ENGINE_TYPE(AudioClip, Object)

public:
    // Fills its argument with the next samples of all channels.
    using Reader = std::function<void(std::span<float>)>;

    int samples = 0; // a channel
    int channels = 1;
    int frequency = 44100;
    bool isVorbis = false;

    // With a reader the samples come from it: at once, or while the clip plays if it streams. `setPosition` gets the next sample's number.
    static Ref<AudioClip> Create(const std::string& name, int samples, int channels, int frequency, bool stream = false, Reader reader = {},
                                 std::function<void(int)> setPosition = {});
    static Ref<AudioClip> FromBytes(std::string_view file); // WAV or Ogg Vorbis; null if it is neither

    float GetLength() const { return frequency > 0 ? static_cast<float>(samples) / static_cast<float>(frequency) : 0; }
    AudioDataLoadState GetLoadState() const;
    // Samples from -1 to 1, beginning with number `offset`. False beyond the end, and for clips that stream.
    bool GetData(std::span<float> into, int offset) const;
    bool SetData(std::span<const float> from, int offset);

    // For whoever plays it.
    bool IsStreamed() const { return (isVorbis && GetLength() > LongestDecodedWhole) || (reader && isReaderStreamed); }
    std::span<const int16_t> Samples() const; // all of them; waits for the job
    std::span<const std::byte> GetBytes() const { return bytes; }
    void SetBytes(std::span<const std::byte> sound);
    const Reader& GetReader() const { return reader; }
    void MoveReader(int sample) const {
        if (setPosition) setPosition(sample);
    }
    int Changes() const { return changes; } // rises when samples are written

private:
    static constexpr float LongestDecodedWhole = 10; // seconds

    // A job writes it, so it outlives the clip.
    struct Decoded {
        std::vector<int16_t> samples;
        bool hasFailed = false;
    };

    std::vector<std::byte> bytes; // of a Vorbis stream
    std::shared_ptr<Decoded> decoded = std::make_shared<Decoded>();
    mutable JobHandle decoding;
    Reader reader;
    std::function<void(int)> setPosition;
    bool isReaderStreamed = false;
    int changes = 0;

    size_t CountValues() const { return static_cast<size_t>(samples) * channels; }
    void Decode();
};

} // namespace Engine
