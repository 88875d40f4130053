#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace Engine {

// Takes data that changes in every frame: records of objects, vertices of particles and texts. Writing never waits for the card.
class StreamBuffer {
public:
    enum class Life { NextDraw, Frame }; // how long the bytes must last

    StreamBuffer(unsigned target, Life life, size_t size) : target(target), life(life), size(size) {} // OpenGL's kind of buffer
    ~StreamBuffer() { Release(); }

    // Returns the offset in bytes: a multiple of `step`, with at least `readable` bytes behind it.
    uint32_t Add(std::span<const std::byte> bytes, size_t step, size_t readable = 0);
    unsigned Handle(); // stays the same
    void Release();

    static inline uint64_t frame = 0; // raised when one ends

private:
    const unsigned target;
    const Life life;
    size_t size, end = 0;
    uint64_t lastFrame = 0;
    unsigned handle = 0;

    void Grow(size_t least);
};

} // namespace Engine
