/*
 * Draws rectangles out of a vertex stream that is filled anew in each frame. Callers add a run,
 * write its corners, upload and then ask for its geometry. One vertex array and one list of
 * indices serve all runs; the base vertex tells them apart. Neighbouring runs can be joined into a
 * single draw.
 */
#include "engine/graphics/geometry/FrameQuads.h"

#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/geometry/FrameStream.h"

namespace Engine {

static FrameStream<QuadCorner> stream;

uint32_t FrameQuads::Add(size_t count) { return stream.Add(4 * count); }
QuadCorner* FrameQuads::At(uint32_t run) { return stream.At(run); }
void FrameQuads::Upload() { stream.Upload(); }
void FrameQuads::EndFrame() { stream.EndFrame(); }

static unsigned VertexArray() {
    static unsigned array = 0;
    if (array) return array;
    GLuint indices;
    glGenVertexArrays(1, &array);
    glGenBuffers(1, &indices);
    CardState::BindVertexArray(array);
    // The attribute pointers set below keep the buffer that is bound here, and the vertex array
    // itself keeps the index buffer.
    glBindBuffer(GL_ARRAY_BUFFER, stream.Handle());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    const auto set = [](VertexInput input, int size, GLenum kind, size_t offset) {
        const auto location = static_cast<GLuint>(input);
        glVertexAttribPointer(location, size, kind, kind != GL_FLOAT, sizeof(QuadCorner), reinterpret_cast<const void*>(offset));
        glEnableVertexAttribArray(location);
    };
    set(VertexInput::Position, 3, GL_FLOAT, offsetof(QuadCorner, position));
    set(VertexInput::Color, 4, GL_UNSIGNED_BYTE, offsetof(QuadCorner, color));
    set(VertexInput::UV0, 2, GL_FLOAT, offsetof(QuadCorner, uv));
    return array;
}

// All runs share these indices, so there must be enough for the longest one.
static void ProvideIndices(uint32_t count) {
    static uint32_t provided = 0;
    if (count <= provided) return;
    // At least doubles, so that slowly growing runs seldom cause a new upload: after 1024 quads, a
    // run of 1500 provides 2048.
    const uint32_t former = std::exchange(provided, std::max({2 * provided, count, 1024u}));
    std::vector<uint32_t> indices;
    // Two triangles a quad: the second one gets 4, 5, 6 and 6, 7, 4.
    for (uint32_t first = 0; first < 4 * provided; first += 4)
        for (const uint32_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(first + corner);
    // Binding the vertex array also selects its index buffer, which the next call fills.
    CardState::BindVertexArray(VertexArray());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(sizeof(uint32_t) * indices.size()), indices.data(), GL_STATIC_DRAW);
    CardMemory::bytes += 6 * sizeof(uint32_t) * (provided - former);
}

// To be called after the upload, because until then `StartOf` gives a place in the waiting list
// and not in the buffer.
Geometry FrameQuads::Of(uint32_t run, uint32_t count) {
    if (!count) return {};
    ProvideIndices(count);
    return {.vertexArray = VertexArray(),
            .indexType = GL_UNSIGNED_INT,
            .count = 6 * count,
            .baseVertex = static_cast<int32_t>(stream.StartOf(run))};
}

bool FrameQuads::Join(Geometry& quads, const Geometry& next) {
    // Six indices stand for four vertices: 12 indices from base vertex 100 end at 108, where the
    // next quads must begin.
    const bool isNext = quads.vertexArray == VertexArray() && next.vertexArray == VertexArray() &&
                        next.baseVertex == quads.baseVertex + static_cast<int32_t>(quads.count / 6 * 4);
    if (!isNext) return false;
    quads.count += next.count;
    ProvideIndices(quads.count / 6);
    return true;
}

} // namespace Engine
