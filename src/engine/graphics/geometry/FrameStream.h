#pragma once

#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/jobs/NativeList.h"

namespace Engine {

// Runs of vertices of one form, on their way to the card in this frame.
template <class Vertex> class FrameStream {
public:
    uint32_t Add(size_t count) {
        starts.push_back(static_cast<uint32_t>(waiting.size()));
        waiting.Extend(count);
        return static_cast<uint32_t>(starts.size() - 1);
    }
    Vertex* At(uint32_t run) const { return waiting.data() + starts[run]; }
    uint32_t StartOf(uint32_t run) const { return starts[run]; }
    void Upload() {
        if (uploaded == starts.size()) return;
        const std::span vertices(waiting.data(), waiting.size());
        const auto first = static_cast<uint32_t>(buffer.Add(std::as_bytes(vertices), sizeof(Vertex)) / sizeof(Vertex));
        for (; uploaded < starts.size(); ++uploaded) starts[uploaded] += first;
        waiting.Clear();
    }
    unsigned Handle() { return buffer.Handle(); }
    void EndFrame() {
        starts.clear();
        waiting.Clear();
        uploaded = 0;
    }

private:
    StreamBuffer buffer{GL_ARRAY_BUFFER, StreamBuffer::Life::Frame, 1 << 20};
    NativeList<Vertex> waiting;   // for the upload
    std::vector<uint32_t> starts; // where each run begins: in `waiting` until the upload, then in the buffer
    size_t uploaded = 0;          // runs
};

} // namespace Engine
