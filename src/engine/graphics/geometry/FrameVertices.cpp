#include "engine/graphics/geometry/FrameVertices.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/jobs/NativeList.h"

namespace Engine {

namespace {

StreamBuffer buffer(GL_ARRAY_BUFFER, StreamBuffer::Life::Frame, 1 << 20);
NativeList<FrameVertex> waiting; // for the upload
std::vector<uint32_t> places;    // by run; of those that wait, among the waiting
size_t uploaded = 0;             // runs
unsigned stripArray = 0;

} // namespace

uint32_t FrameVertices::Add(size_t count) {
    places.push_back(static_cast<uint32_t>(waiting.size()));
    waiting.Extend(count);
    return static_cast<uint32_t>(places.size() - 1);
}

FrameVertex* FrameVertices::At(uint32_t run) { return waiting.data() + places[run]; }

void FrameVertices::Upload() {
    if (uploaded == places.size()) return;
    const std::span vertices(waiting.data(), waiting.size());
    const auto first = static_cast<uint32_t>(buffer.Add(std::as_bytes(vertices), sizeof(FrameVertex)) / sizeof(FrameVertex));
    for (; uploaded < places.size(); ++uploaded) places[uploaded] += first;
    waiting.Clear();
}

static unsigned MakeVertexArray() {
    GLuint array;
    glGenVertexArrays(1, &array);
    CardState::BindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer.Handle());
    const auto set = [](VertexInput input, int size, GLenum kind, size_t offset) {
        const auto place = static_cast<GLuint>(input);
        glVertexAttribPointer(place, size, kind, kind != GL_FLOAT, sizeof(FrameVertex), reinterpret_cast<const void*>(offset));
        glEnableVertexAttribArray(place);
    };
    set(VertexInput::Position, 3, GL_FLOAT, offsetof(FrameVertex, position));
    set(VertexInput::Normal, 3, GL_FLOAT, offsetof(FrameVertex, normal));
    set(VertexInput::Tangent, 4, GL_FLOAT, offsetof(FrameVertex, tangent));
    set(VertexInput::Color, 4, GL_UNSIGNED_BYTE, offsetof(FrameVertex, color));
    set(VertexInput::UV0, 2, GL_FLOAT, offsetof(FrameVertex, uv0));
    set(VertexInput::UV1, 2, GL_FLOAT, offsetof(FrameVertex, uv1));
    return array;
}

Geometry FrameVertices::Strip(uint32_t run, uint32_t count) {
    if (!count) return {};
    if (!stripArray) stripArray = MakeVertexArray();
    return {.vertexArray = stripArray, .topology = GL_TRIANGLE_STRIP, .first = places[run], .count = count};
}

void FrameVertices::EndFrame() {
    places.clear();
    waiting.Clear();
    uploaded = 0;
}

} // namespace Engine
