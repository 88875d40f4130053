#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/ui/graphics/CanvasMesh.h"

namespace Engine {

// The vertices of a canvas as the card gets them, in both forms.
struct CanvasVertices {
    struct Long {
        Vector3 position;
        Color32 color;
        Vector4 uv0, uv1, tangent;
    };
    std::vector<CanvasMesh::Vertex> shorts;
    std::vector<Long> longs;
    std::vector<uint32_t> indices; // of both, each counting from the first vertex of its form

    void Clear() { shorts.clear(), longs.clear(), indices.clear(); }
};

class CanvasBuffers {
public:
    CanvasBuffers() = default;
    ~CanvasBuffers();
    CanvasBuffers(const CanvasBuffers&) = delete;
    CanvasBuffers& operator=(const CanvasBuffers&) = delete;

    void Upload(const CanvasVertices& vertices);
    // These update a part of one list. All else on the card must be up to date.
    void Update(const std::vector<CanvasMesh::Vertex>& shorts, size_t first, size_t count) { buffers[0].Update(shorts, first, count); }
    void Update(const std::vector<CanvasVertices::Long>& longs, size_t first, size_t count) { buffers[1].Update(longs, first, count); }
    void Update(const std::vector<uint32_t>& indices, size_t first, size_t count) { buffers[2].Update(indices, first, count); }
    Geometry GetGeometry(bool isLong, uint32_t firstIndex, uint32_t count) const;

private:
    struct Buffer {
        unsigned handle = 0;
        size_t room = 0; // bytes
        void Fill(std::span<const std::byte> all);
        void Update(std::span<const std::byte> all, size_t first, size_t size);
        template <class V> void Update(const std::vector<V>& all, size_t first, size_t count) {
            Update(std::as_bytes(std::span(all)), first * sizeof(V), count * sizeof(V));
        }
    };
    unsigned arrays[2] = {}; // short, long
    Buffer buffers[3];       // short, long, indices

    void Open();
};

} // namespace Engine
