#pragma once

#include <cstddef>
#include <functional>
#include <span>

namespace Engine {

class GraphicsBuffer;

// The content of a buffer when it was requested. The data is valid only while the callback runs.
struct Readback {
    bool done = true;
    bool hasError = false; // the buffer was released before
    std::span<const std::byte> data;

    // Copies the buffer in order with all other work, and calls back in a later frame, never in this one. Hold the callback's owner weakly.
    static void Request(const GraphicsBuffer& buffer, std::function<void(const Readback&)> callback);
    static void Finish(); // calls back for what has arrived: at the head of each frame's drawing
};

} // namespace Engine
