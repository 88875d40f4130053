/*
 * Holds a sound as 16-bit samples, which come from stored bytes, a sound file, a reader function
 * or `SetData`. Vorbis data that isn't streamed is decoded by a job into a buffer that clip and
 * job share, and access to the samples waits for that job. `GetData` and `SetData` convert from
 * and to floats, and refuse streamed clips and ranges beyond the declared size.
 */
#include "engine/audio/AudioClip.h"

#include "engine/audio/SoundFile.h"
#include "engine/audio/VorbisReader.h"
#include "engine/object/Limits.h"

#include <cmath>

namespace Engine {

namespace {

constexpr int samplesACall = 4096; // of a reader

// Clamped first, as 1.5 would not fit: it becomes 32767, and -1 becomes -32767. `GetData` divides
// by the same number, so full volume comes back as exactly 1.
int16_t ToInt16(float sample) { return static_cast<int16_t>(std::lround(32767 * std::clamp(sample, -1.0f, 1.0f))); }

} // namespace

ENGINE_DESCRIBE(AudioClip) {
    type.Field("samples", &AudioClip::samples)
        .Field("channels", &AudioClip::channels)
        .Field("frequency", &AudioClip::frequency)
        .Field("isVorbis", &AudioClip::isVorbis)
        .Data<&AudioClip::SetBytes>();
}

// A damaged header must not make later buffers larger than what the sound can hold.
void AudioClip::SetBytes(std::span<const std::byte> sound) {
    constexpr size_t mostValuesAByte = 4096; // a packet of one byte, which may fill the longest block
    // The counts are tested before they are multiplied out. Two bytes may stand for up to 8192
    // values, and no bytes only for a sound without samples.
    if (samples < 0 || channels < 1 || frequency < 1 || frequency > 768000 || CountValues() > mostValuesAByte * sound.size())
        throw std::runtime_error("damaged sound " + name);
    if (isVorbis) {
        bytes.assign(sound.begin(), sound.end());
        // A streamed sound keeps its packed bytes, while `Decode` moves them away.
        if (!IsStreamed()) Decode();
    } else {
        // Rounds down, so an odd last byte is dropped and not copied.
        decoded->samples.resize(sound.size() / sizeof(int16_t));
        std::memcpy(decoded->samples.data(), sound.data(), decoded->samples.size() * sizeof(int16_t));
    }
    ++changes;
}

void AudioClip::Decode() {
    // The stream is handed over, as the clip may be destroyed before the job ends.
    auto stream = std::make_shared<const std::vector<std::byte>>(std::move(bytes));
    // All that the job needs is captured by value or shared, and nothing through `this`.
    decoding = Jobs::ParallelFor(1, 1, [into = decoded, stream, wanted = CountValues(), piece = size_t{samplesACall} * channels](int) {
        try {
            VorbisReader reader(*stream);
            size_t count = 0; // grows with what really comes
            do {
                // With two channels and 10000 values wanted, the buffer grows to 8192 and then to
                // 10000. A short read leaves `count` below the size and ends the loop.
                into->samples.resize(std::min(wanted, count + piece));
                count += reader.Read(std::span(into->samples).subspan(count));
            } while (count == into->samples.size() && count < wanted);
        } catch (const std::exception&) {
            // The exception stays inside the job, and `GetLoadState` reports the failure. What was
            // decoded before it remains in the buffer.
            into->hasFailed = true;
        }
    });
}

Ref<AudioClip> AudioClip::Create(const std::string& name, int samples, int channels, int frequency, bool stream, Reader reader,
                                 std::function<void(int)> setPosition) {
    if (samples < 0 || channels < 1 || frequency < 1)
        throw std::invalid_argument("there is no sound without samples, channels or frequency");
    InLimits(1, 255, channels, "channels");
    // Multiplied as `double`, since the product may not fit an `int`.
    if (!stream) InLimits(0, 1e8, static_cast<double>(samples) * channels, "samples * channels");
    const Ref<AudioClip> clip = New<AudioClip>();
    clip->name = name;
    clip->samples = samples;
    clip->channels = channels;
    clip->frequency = frequency;
    clip->isReaderStreamed = stream;
    if (!stream) clip->decoded->samples.resize(static_cast<size_t>(samples) * channels);
    if (reader && !stream) {
        std::vector<float> piece(static_cast<size_t>(samplesACall) * channels);
        if (setPosition) setPosition(0);
        // 10000 samples are read in pieces of 4096, 4096 and 1808.
        for (int at = 0; at < samples; at += samplesACall) {
            const std::span<float> wanted = std::span(piece).first(static_cast<size_t>(std::min(samplesACall, samples - at)) * channels);
            reader(wanted);
            clip->SetData(wanted, at);
        }
    }
    // Moved only now, as the loop above still calls both.
    clip->reader = std::move(reader);
    clip->setPosition = std::move(setPosition);
    return clip;
}

Ref<AudioClip> AudioClip::FromBytes(std::string_view file) {
    try {
        const SoundFile sound = SoundFile::Read(file);
        const Ref<AudioClip> clip = New<AudioClip>();
        clip->samples = sound.samples;
        clip->channels = sound.channels;
        clip->frequency = sound.frequency;
        clip->isVorbis = sound.isVorbis;
        // Comes after the fields above, because it checks the bytes against them and chooses by
        // `isVorbis` how to read them.
        clip->SetBytes(std::as_bytes(std::span(sound.bytes)));
        return clip;
    } catch (const std::exception&) {
        return nullptr;
    }
}

AudioDataLoadState AudioClip::GetLoadState() const {
    // The job writes `hasFailed`, so it is read only once the job has ended.
    if (!decoding.IsCompleted()) return AudioDataLoadState::Loading;
    return decoded->hasFailed ? AudioDataLoadState::Failed : AudioDataLoadState::Loaded;
}

std::span<const int16_t> AudioClip::Samples() const {
    decoding.Complete();
    return decoded->samples;
}

bool AudioClip::GetData(std::span<float> into, int offset) const {
    const auto all = Samples();
    // `max` keeps a negative offset from wrapping to a huge index before it is refused below.
    // Offsets count samples of all channels: 10 in stereo is value 20.
    const size_t first = static_cast<size_t>(std::max(offset, 0)) * channels;
    if (IsStreamed() || offset < 0 || first + into.size() > CountValues()) return false;
    // Fewer values may have been decoded than the clip declares; the missing ones read as silence.
    for (size_t i = 0; i < into.size(); ++i) into[i] = first + i < all.size() ? static_cast<float>(all[first + i]) / 32767 : 0;
    return true;
}

bool AudioClip::SetData(std::span<const float> from, int offset) {
    // Otherwise the job could still resize the buffer or write over the new values.
    decoding.Complete();
    auto& all = decoded->samples;
    const size_t first = static_cast<size_t>(std::max(offset, 0)) * channels;
    if (IsStreamed() || offset < 0 || first + from.size() > CountValues()) return false;
    // Grows the buffer if decoding came up short, but never cuts off what lies behind the written
    // range.
    all.resize(std::max(all.size(), first + from.size()));
    std::ranges::transform(from, all.begin() + static_cast<ptrdiff_t>(first), ToInt16);
    ++changes;
    return true;
}

} // namespace Engine
