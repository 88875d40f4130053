/*
 * Keeps vertices that live for one frame and draws them as triangle strips without indices. A run
 * is added, written and uploaded before its strip is asked for, since only the upload turns its
 * start into a place in the buffer.
 */
#include "engine/graphics/geometry/FrameVertices.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/geometry/FrameStream.h"

namespace Engine {

static FrameStream<FrameVertex> stream;

uint32_t FrameVertices::Add(size_t count) { return stream.Add(count); }
FrameVertex* FrameVertices::At(uint32_t run) { return stream.At(run); }
void FrameVertices::Upload() { stream.Upload(); }
void FrameVertices::EndFrame() { stream.EndFrame(); }

static unsigned MakeVertexArray() {
    GLuint array;
    glGenVertexArrays(1, &array);
    CardState::BindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, stream.Handle());
    const auto set = [](VertexInput input, int size, GLenum kind, size_t offset) {
        const auto location = static_cast<GLuint>(input);
        // Everything but floats is normalized, so a colour byte of 255 reaches the shader as 1.
        glVertexAttribPointer(location, size, kind, kind != GL_FLOAT, sizeof(FrameVertex), reinterpret_cast<const void*>(offset));
        glEnableVertexAttribArray(location);
    };
    set(VertexInput::Position, 3, GL_FLOAT, offsetof(FrameVertex, position));
    set(VertexInput::Normal, 3, GL_FLOAT, offsetof(FrameVertex, normal));
    set(VertexInput::Color, 4, GL_UNSIGNED_BYTE, offsetof(FrameVertex, color));
    set(VertexInput::UV0, 2, GL_FLOAT, offsetof(FrameVertex, uv0));
    return array;
}

Geometry FrameVertices::Strip(uint32_t run, uint32_t count) {
    // Made at the first call, when a context of OpenGL must be current, and kept for all later
    // strips.
    static const unsigned array = MakeVertexArray();
    if (!count) return {};
    return {.vertexArray = array, .topology = GL_TRIANGLE_STRIP, .first = stream.StartOf(run), .count = count};
}

} // namespace Engine
