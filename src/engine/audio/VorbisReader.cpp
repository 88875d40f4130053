/*
 * Feeds a Vorbis stream in memory to vorbisfile through callbacks and hands out its samples as
 * 16-bit integers. The constructor opens one decoder, which seeking and reading then share, so a
 * read goes on where the last one ended. The bytes are not copied: their owner must keep them for
 * as long as the reader is used.
 */
#include "engine/audio/VorbisReader.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <vorbis/vorbisfile.h>

namespace Engine {

// vorbisfile keeps a pointer to this as its data source, so it must stay at one address.
struct VorbisReader::State {
    std::span<const std::byte> stream;
    size_t at = 0;
    OggVorbis_File file{};

    static size_t Read(void* into, size_t size, size_t count, void* source) {
        auto& self = *static_cast<State*>(source);
        const size_t bytes = std::min(size * count, self.stream.size() - self.at);
        std::memcpy(into, self.stream.data() + self.at, bytes);
        self.at += bytes;
        return bytes / size;
    }
    static int Seek(void* source, ogg_int64_t offset, int from) {
        auto& self = *static_cast<State*>(source);
        const auto start = static_cast<ogg_int64_t>(from == SEEK_SET ? 0 : from == SEEK_CUR ? self.at : self.stream.size());
        if (start + offset < 0 || start + offset > static_cast<ogg_int64_t>(self.stream.size())) return -1;
        self.at = static_cast<size_t>(start + offset);
        return 0;
    }
    static long Tell(void* source) { return static_cast<long>(static_cast<State*>(source)->at); }
};

VorbisReader::VorbisReader(std::span<const std::byte> stream) : state(std::make_unique<State>()) {
    state->stream = stream;
    if (ov_open_callbacks(state.get(), &state->file, nullptr, 0, {&State::Read, &State::Seek, nullptr, &State::Tell}) != 0)
        throw std::runtime_error("damaged Vorbis stream");
}

VorbisReader::~VorbisReader() { ov_clear(&state->file); }

void VorbisReader::Seek(int sample) { ov_pcm_seek(&state->file, sample); }

size_t VorbisReader::Read(std::span<int16_t> into) {
    const auto bytes = std::as_writable_bytes(into);
    size_t read = 0;
    // One call of ov_read often gives less than asked, so it is repeated until `into` is full.
    while (read < bytes.size()) {
        int section;
        const long got =
            ov_read(&state->file, reinterpret_cast<char*>(bytes.data() + read), static_cast<int>(bytes.size() - read), 0, 2, 1, &section);
        // A gap in the data is not the end: the next call goes on behind it.
        if (got == OV_HOLE) continue;
        if (got <= 0) break;
        read += static_cast<size_t>(got);
    }
    return read / sizeof(int16_t);
}

} // namespace Engine
