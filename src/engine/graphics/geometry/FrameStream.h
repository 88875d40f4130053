#pragma once

#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/jobs/NativeList.h"

namespace Engine {

// Runs of vertices of one form, on their way to the card in this frame.
template <class Vertex> class FrameStream {
public:
    uint32_t Add(size_t count) {
        places.push_back(static_cast<uint32_t>(waiting.size()));
        waiting.Extend(count);
        return static_cast<uint32_t>(places.size() - 1);
    }
    Vertex* At(uint32_t run) const { return waiting.data() + places[run]; }
    uint32_t PlaceOf(uint32_t run) const { return places[run]; }
    void Upload() {
        if (uploaded == places.size()) return;
        const std::span vertices(waiting.data(), waiting.size());
        const auto first = static_cast<uint32_t>(buffer.Add(std::as_bytes(vertices), sizeof(Vertex)) / sizeof(Vertex));
        for (; uploaded < places.size(); ++uploaded) places[uploaded] += first;
        waiting.Clear();
    }
    unsigned Handle() { return buffer.Handle(); }
    void EndFrame() {
        places.clear();
        waiting.Clear();
        uploaded = 0;
    }

private:
    StreamBuffer buffer{GL_ARRAY_BUFFER, StreamBuffer::Life::Frame, 1 << 20};
    NativeList<Vertex> waiting;   // for the upload
    std::vector<uint32_t> places; // by run; of those that wait, among the waiting
    size_t uploaded = 0;          // runs
};

} // namespace Engine
