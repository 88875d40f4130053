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

    void Open(); // does nothing from the second call on
    void Upload(const CanvasVertices& vertices);
    Geometry GetGeometry(bool isLong, uint32_t firstIndex, uint32_t count) const;

private:
    unsigned arrays[2] = {}, buffers[2] = {}, indices = 0; // short, long
    size_t bytes = 0;
};

} // namespace Engine
