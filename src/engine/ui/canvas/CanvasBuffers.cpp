/*
 * Holds a canvas's vertices and indices on the graphics card: one buffer for short vertices, one
 * for long ones and one for the indices of both. Each kind of vertex has its own vertex array, and
 * `GetGeometry` picks between them. `Upload` creates the objects on first use and fills all three
 * buffers, while `Buffer::Update` replaces a part as long as the room suffices.
 */
#include "engine/ui/canvas/CanvasBuffers.h"

#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"

namespace Engine {

CanvasBuffers::~CanvasBuffers() {
    // Without an open context no GL call may be made, and without arrays nothing was created.
    if (!Context::IsOpen() || !arrays[0]) return;
    // The cached state has to forget the array, since GL may give the same number to a new one.
    for (const unsigned array : arrays) CardState::VertexArrayGone(array);
    glDeleteVertexArrays(2, arrays);
    for (const Buffer& buffer : buffers) {
        glDeleteBuffers(1, &buffer.handle);
        CardMemory::bytes -= buffer.room;
    }
}

static void Describe(VertexInput input, int size, size_t stride, size_t offset) {
    const auto location = static_cast<GLuint>(input);
    const bool isColor = input == VertexInput::Color;
    // Colours are four bytes that GL maps to 0 to 1, so 255 arrives as 1; the rest are floats.
    glVertexAttribPointer(location, size, isColor ? GL_UNSIGNED_BYTE : GL_FLOAT, isColor, static_cast<GLsizei>(stride),
                          reinterpret_cast<const void*>(offset));
    glEnableVertexAttribArray(location);
}

void CanvasBuffers::Open() {
    // GL never hands out 0 as a name, so 0 means not yet opened.
    if (arrays[0]) return;
    glGenVertexArrays(2, arrays);
    for (Buffer& buffer : buffers) glGenBuffers(1, &buffer.handle);
    for (size_t i = 0; i < 2; ++i) {
        CardState::BindVertexArray(arrays[i]);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[i].handle);
        // The vertex array remembers this binding, so it must be made while the array is bound,
        // once for each of the two.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[2].handle);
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

// Draws under way keep the old memory, so nobody waits for them. An eighth more room is left for what changes add.
void CanvasBuffers::Buffer::Fill(std::span<const std::byte> all) {
    const size_t now = all.size() + all.size() / 8;
    // This target is not part of a vertex array's state, so filling a buffer leaves the bound
    // array as it is.
    glBindBuffer(GL_COPY_WRITE_BUFFER, handle);
    glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(now), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_COPY_WRITE_BUFFER, 0, static_cast<GLsizeiptr>(all.size()), all.data());
    // Counts the change in room: 800 bytes reserve 900, and a first fill adds all 900 to the
    // total.
    CardMemory::bytes += now - std::exchange(room, now);
}

void CanvasBuffers::Buffer::Update(std::span<const std::byte> all, size_t first, size_t size) {
    // Data that has outgrown the room is sent whole, whatever range was named. Otherwise only
    // `size` bytes from `first` are written, so the rest must already match `all`.
    if (all.size() > room) return Fill(all);
    glBindBuffer(GL_COPY_WRITE_BUFFER, handle);
    glBufferSubData(GL_COPY_WRITE_BUFFER, static_cast<GLintptr>(first), static_cast<GLsizeiptr>(size), all.data() + first);
}

void CanvasBuffers::Upload(const CanvasVertices& vertices) {
    Open();
    buffers[0].Fill(std::as_bytes(std::span(vertices.shorts)));
    buffers[1].Fill(std::as_bytes(std::span(vertices.longs)));
    buffers[2].Fill(std::as_bytes(std::span(vertices.indices)));
}

Geometry CanvasBuffers::GetGeometry(bool isLong, uint32_t firstIndex, uint32_t count) const {
    // `isLong` serves as the index: 0 for short vertices, 1 for long ones.
    return {.vertexArray = arrays[isLong], .indexType = GL_UNSIGNED_INT, .first = firstIndex, .count = count};
}

} // namespace Engine
