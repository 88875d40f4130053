#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace Engine {

// Decodes a Vorbis stream that stays in memory. Any thread.
class VorbisReader {
public:
    explicit VorbisReader(std::span<const std::byte> stream); // raises if it is damaged
    ~VorbisReader();

    void Seek(int sample);
    // Fills `into` with interleaved channels. Returns the number of values written, which is smaller only at the end.
    size_t Read(std::span<int16_t> into);

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace Engine
