#include "engine/ui/canvas/CanvasBuffers.h"

#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"

namespace Engine {

CanvasBuffers::~CanvasBuffers() {
    if (!Context::IsOpen() || !indices) return;
    for (const unsigned array : arrays) CardState::VertexArrayGone(array);
    glDeleteVertexArrays(2, arrays);
    glDeleteBuffers(2, buffers);
    glDeleteBuffers(1, &indices);
    CardMemory::bytes -= bytes;
}

static void Describe(VertexInput input, int size, size_t stride, size_t offset) {
    const auto location = static_cast<GLuint>(input);
    const bool isColor = input == VertexInput::Color;
    glVertexAttribPointer(location, size, isColor ? GL_UNSIGNED_BYTE : GL_FLOAT, isColor, static_cast<GLsizei>(stride),
                          reinterpret_cast<const void*>(offset));
    glEnableVertexAttribArray(location);
}

void CanvasBuffers::Open() {
    if (indices) return;
    glGenVertexArrays(2, arrays);
    glGenBuffers(2, buffers);
    glGenBuffers(1, &indices);
    for (size_t i = 0; i < 2; ++i) {
        CardState::BindVertexArray(arrays[i]);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[i]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
        if (i == 0) {
            using Vertex = CanvasMesh::Vertex;
            Describe(VertexInput::Position, 3, sizeof(Vertex), offsetof(Vertex, position));
            Describe(VertexInput::Color, 4, sizeof(Vertex), offsetof(Vertex, color));
            Describe(VertexInput::UV0, 2, sizeof(Vertex), offsetof(Vertex, uv));
        } else {
            using Vertex = CanvasVertices::Long;
            Describe(VertexInput::Position, 3, sizeof(Vertex), offsetof(Vertex, position));
            Describe(VertexInput::Color, 4, sizeof(Vertex), offsetof(Vertex, color));
            Describe(VertexInput::UV0, 4, sizeof(Vertex), offsetof(Vertex, uv0));
            Describe(VertexInput::UV1, 4, sizeof(Vertex), offsetof(Vertex, uv1));
            Describe(VertexInput::Tangent, 4, sizeof(Vertex), offsetof(Vertex, tangent));
        }
    }
}

// Draws under way keep the old memory, so nobody waits for them.
void CanvasBuffers::Upload(const CanvasVertices& vertices) {
    CardState::BindVertexArray(arrays[0]); // which keeps the buffer of indices
    const auto fill = [](GLenum target, unsigned buffer, std::span<const std::byte> data) {
        glBindBuffer(target, buffer);
        glBufferData(target, static_cast<GLsizeiptr>(data.size()), data.data(), GL_STREAM_DRAW);
        return data.size();
    };
    const size_t now = fill(GL_ARRAY_BUFFER, buffers[0], std::as_bytes(std::span(vertices.shorts))) +
                       fill(GL_ARRAY_BUFFER, buffers[1], std::as_bytes(std::span(vertices.longs))) +
                       fill(GL_ELEMENT_ARRAY_BUFFER, indices, std::as_bytes(std::span(vertices.indices)));
    CardMemory::bytes += now - std::exchange(bytes, now);
}

Geometry CanvasBuffers::GetGeometry(bool isLong, uint32_t firstIndex, uint32_t count) const {
    return {.vertexArray = arrays[isLong], .indexType = GL_UNSIGNED_INT, .first = firstIndex, .count = count};
}

} // namespace Engine
