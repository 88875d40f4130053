/*
 * Recognises a sound file by its first bytes and brings it into one form. WAV samples of various
 * sizes are converted to 16 bits, while an Ogg Vorbis stream is kept whole and only its format and
 * length are read. Whatever cannot be read ends in an exception whose text is meant for the user.
 */
#include "engine/audio/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <stdexcept>

namespace Engine {

namespace {

// Copies, because values in a file need not be aligned. The bytes are taken in the machine's own
// order, which must be little-endian like the files.
template <class T> T ReadAt(std::string_view bytes, size_t offset) {
    if (offset + sizeof(T) > bytes.size()) throw std::runtime_error("the file ends too early");
    T value;
    std::memcpy(&value, bytes.data() + offset, sizeof(T));
    return value;
}

enum WaveFormat : uint16_t { Integers = 1, Floats = 3, Extensible = 0xFFFE };

// One sample of any size as 16 bits.
int16_t ToInt16(std::string_view bytes, size_t offset, WaveFormat format, int bits) {
    if (format == Floats) return static_cast<int16_t>(std::lround(32767 * std::clamp(ReadAt<float>(bytes, offset), -1.0f, 1.0f)));
    // Samples of 8 bits are unsigned with 128 as silence: 0 becomes -32768 and 255 becomes 32512.
    if (bits == 8) return static_cast<int16_t>((ReadAt<uint8_t>(bytes, offset) - 128) << 8);
    // For 24 bits this skips 1 byte, for 32 bits 2 and for 16 bits none.
    return ReadAt<int16_t>(bytes, offset + bits / 8 - 2); // the upper bytes
}

SoundFile ReadWave(std::string_view file) {
    WaveFormat format = Integers;
    int bits = 0;
    SoundFile sound;
    // The chunks begin after "RIFF", the size and "WAVE", 12 bytes in all.
    for (size_t at = 12; at + 8 <= file.size();) {
        // `substr` stops at the end of the file, so a chunk that claims to be longer yields what
        // is there.
        const std::string_view chunk = file.substr(at + 8, ReadAt<uint32_t>(file, at + 4));
        if (file.compare(at, 4, "fmt ") == 0) {
            format = ReadAt<WaveFormat>(chunk, 0);
            sound.channels = ReadAt<uint16_t>(chunk, 2);
            sound.frequency = ReadAt<int>(chunk, 4);
            bits = ReadAt<uint16_t>(chunk, 14);
            // The extensible header keeps the actual format at the start of its subformat field.
            if (format == Extensible) format = ReadAt<WaveFormat>(chunk, 24);
        } else if (file.compare(at, 4, "data") == 0) {
            // Without a "fmt " chunk before the data `bits` is still 0, which is rejected here as
            // well.
            const bool isKnown = (format == Integers && bits % 8 == 0 && bits >= 8 && bits <= 32) || (format == Floats && bits == 32);
            if (!isKnown || !sound.channels) throw std::runtime_error("expected whole numbers of 8 to 32 bits, or 32-bit floats");
            // Drops an incomplete last sample: 10 bytes of 16-bit stereo give 4 values, 2 for each
            // channel.
            const size_t size = bits / 8, count = chunk.size() / (size * sound.channels) * sound.channels;
            sound.samples = static_cast<int>(count / sound.channels);
            for (size_t i = 0; i < count; ++i) {
                const int16_t sample = ToInt16(chunk, i * size, format, bits);
                sound.bytes.append(reinterpret_cast<const char*>(&sample), sizeof(sample));
            }
            return sound;
        }
        // Chunks are padded to even lengths, so one of 5 bytes takes 8 + 5 + 1.
        at += 8 + chunk.size() + chunk.size() % 2;
    }
    throw std::runtime_error("the file holds no samples");
}

// Keeps the stream as it is. Its first and last page hold the format and the length.
SoundFile ReadVorbis(std::string_view file) {
    const size_t header = file.find("\x01vorbis"), lastPage = file.rfind("OggS");
    if (header == std::string_view::npos) throw std::runtime_error("an Ogg file without Vorbis: save it as Ogg Vorbis or WAV");
    // A page holds its position, for Vorbis the number of samples so far, at byte 6; on the last
    // page that is the length. In the header 7 bytes of signature and 4 of version precede the
    // channels.
    return {static_cast<int>(ReadAt<int64_t>(file, lastPage + 6)), ReadAt<uint8_t>(file, header + 11), ReadAt<int>(file, header + 12), true,
            std::string(file)};
}

} // namespace

SoundFile SoundFile::Read(std::string_view file) {
    // `substr` throws when it begins beyond the end, hence the `min` for files under 8 bytes.
    if (file.starts_with("RIFF") && file.substr(std::min<size_t>(8, file.size())).starts_with("WAVE")) return ReadWave(file);
    if (file.starts_with("OggS")) return ReadVorbis(file);
    throw std::runtime_error("neither a WAV nor an Ogg Vorbis file: save it as one of them");
}

} // namespace Engine
