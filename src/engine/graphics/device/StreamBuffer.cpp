/*
 * Appends data that changes often to one OpenGL buffer, whose first free byte is `end`. `Add`
 * makes the buffer at first use, starts over at 0 where the promised life of the bytes allows it,
 * and otherwise lets `Grow` enlarge it. The handle stays the same until `Release`.
 */
#include "engine/graphics/device/StreamBuffer.h"

#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/GL.h"

#include <algorithm>

namespace Engine {

unsigned StreamBuffer::Handle() {
    if (!handle) {
        glGenBuffers(1, &handle);
        glBindBuffer(target, handle);
        glBufferData(target, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_DRAW);
        CardMemory::bytes += size;
    }
    return handle;
}

// The size is kept, so the next use makes the buffer as large as it had grown.
void StreamBuffer::Release() {
    if (!handle) return;
    glDeleteBuffers(1, &handle);
    CardMemory::bytes -= size;
    handle = 0, end = 0;
}

uint32_t StreamBuffer::Add(std::span<const std::byte> bytes, size_t step, size_t readable) {
    glBindBuffer(target, Handle());
    const size_t needed = std::max(bytes.size(), readable);
    // Rounds up to a multiple of `step`, which must not be 0: with `end` at 300 and a step of 256
    // it gives 512.
    const auto start = [&] { return (end + step - 1) / step * step; };
    const bool isNewFrame = std::exchange(lastFrame, frame) != frame;
    // With `NextDraw`, older bytes may go as soon as space runs out, so their draws must be issued
    // before the next `Add`. With `Frame`, only the first `Add` of a frame may start over, and
    // does so if more than half is used.
    if (life == Life::NextDraw ? start() + needed > size : isNewFrame && end > size / 2) {
        glBufferData(target, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_DRAW); // draws under way keep the old memory
        end = 0;
    }
    if (start() + needed > size) Grow(start() + needed);
    const size_t from = start();
    glBufferSubData(target, static_cast<GLintptr>(from), static_cast<GLsizeiptr>(bytes.size()), bytes.data());
    end = from + bytes.size();
    return static_cast<uint32_t>(from);
}

// Moves to a larger buffer and keeps what this frame has written.
void StreamBuffer::Grow(size_t least) {
    // At least doubles: from 1000 bytes, a need of 1500 gives 2000 and a need of 5000 gives 5000.
    const size_t larger = std::max(2 * size, least);
    GLuint copy;
    glGenBuffers(1, &copy);
    glBindBuffer(GL_COPY_WRITE_BUFFER, copy);
    glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_COPY);
    glCopyBufferSubData(target, GL_COPY_WRITE_BUFFER, 0, 0, static_cast<GLsizeiptr>(size));
    glBufferData(target, static_cast<GLsizeiptr>(larger), nullptr, GL_STREAM_DRAW);
    glCopyBufferSubData(GL_COPY_WRITE_BUFFER, target, 0, 0, static_cast<GLsizeiptr>(size));
    glDeleteBuffers(1, &copy);
    CardMemory::bytes += larger - size;
    size = larger;
}

} // namespace Engine
