#pragma once

#include <cstddef>
#include <functional>
#include <span>

namespace Engine {

class GraphicsBuffer;

// What a buffer held when it was asked for. The data is good while the callback runs.
struct Readback {
    bool done = true;
    bool hasError = false; // the buffer was released before
    std::span<const std::byte> data;

    // Copies at its place in the order of all work and calls back in a later frame, never in this one. Hold the callback's owner weakly.
    static void Request(const GraphicsBuffer& buffer, std::function<void(const Readback&)> callback);
    static void Finish(); // calls back for what has arrived: at the head of each frame's drawing
};

} // namespace Engine
