/*
 * Uploads a mesh's vertex streams, indices and bone shares into GL buffers and records their
 * layout in one vertex array. Buffers and vertex array are generated on first use and keep their
 * names, so new bytes in a stream leave its recorded layout valid, and the streams are described
 * again when their channels differ. `sizes` remembers what each buffer adds to the total in
 * CardMemory, so that refilling and destruction can take it out again.
 */
#include "engine/graphics/geometry/MeshBuffers.h"

#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"

#include <algorithm>

namespace Engine {

MeshBuffers::~MeshBuffers() {
    // GL calls need an open context, so nothing is deleted once it has closed.
    if (!Context::IsOpen()) return;
    CardState::VertexArrayGone(vertexArray);
    glDeleteVertexArrays(1, &vertexArray);
    // glDeleteBuffers skips zeros, so buffers that were never made need no test.
    const GLuint buffers[] = {streams[0], streams[1], indexBuffer, boneBuffer};
    glDeleteBuffers(std::size(buffers), buffers);
    for (const size_t size : sizes) CardMemory::bytes -= size;
}

// Draws under way keep the old memory, so nobody waits for them.
void MeshBuffers::Fill(unsigned target, unsigned& buffer, size_t& size, std::span<const std::byte> bytes) const {
    if (!buffer) glGenBuffers(1, &buffer);
    glBindBuffer(target, buffer);
    // A first filling is marked static, one that replaces bytes dynamic. `size` still holds the
    // old size here, which the total needs too, so it is updated last.
    glBufferData(target, static_cast<GLsizeiptr>(bytes.size()), bytes.data(), size ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
    CardMemory::bytes += bytes.size() - size;
    size = bytes.size();
}

// Streams are filled before they are described, since the vertex array records the buffer names
// that Fill makes. Bones come last, as they need the vertex array. Once a bone buffer exists,
// empty bones are passed on as well, to switch their inputs off.
void MeshBuffers::SetVertices(const VertexStreams& vertices, std::span<const BoneShares> bones) {
    // Empty streams are filled, too, as the vertex array remembers the buffers.
    for (size_t i = 0; i < streams.size(); ++i)
        if (streams[i] || std::ranges::count(vertices.GetChannels(), i, &VertexChannel::stream))
            Fill(GL_ARRAY_BUFFER, streams[i], sizes[i], std::as_bytes(vertices.GetBytes(static_cast<int>(i))));
    if (!vertexArray || !std::ranges::equal(channels, vertices.GetChannels())) DescribeVertices(vertices);
    if (!bones.empty() || boneBuffer) SetBones(bones);
}

void MeshBuffers::DescribeVertices(const VertexStreams& vertices) {
    if (!vertexArray) glGenVertexArrays(1, &vertexArray);
    CardState::BindVertexArray(vertexArray);
    // Former inputs are switched off first, or one that the new channels lack would go on reading
    // its old buffer.
    for (const VertexChannel& channel : channels) glDisableVertexAttribArray(static_cast<GLuint>(channel.input));
    channels.assign(vertices.GetChannels().begin(), vertices.GetChannels().end());
    for (const VertexChannel& channel : channels) {
        const VertexStreams::Location location = vertices.Find(channel.input);
        const auto input = static_cast<GLuint>(channel.input);
        const GLenum kind = channel.format == ChannelFormat::Float  ? GL_FLOAT
                            : channel.format == ChannelFormat::Half ? GL_HALF_FLOAT
                            : channel.IsSigned()                    ? GL_BYTE
                                                                    : GL_UNSIGNED_BYTE;
        // glVertexAttribPointer records the buffer bound at this moment. Only bytes are
        // normalised, so an unsigned 255 arrives as 1.
        glBindBuffer(GL_ARRAY_BUFFER, streams[channel.stream]);
        glVertexAttribPointer(input, channel.size, kind, channel.format == ChannelFormat::Byte, static_cast<GLsizei>(location.stride),
                              reinterpret_cast<const void*>(size_t{location.offset}));
        glEnableVertexAttribArray(input);
    }
}

void MeshBuffers::SetBones(std::span<const BoneShares> bones) {
    constexpr auto numbers = static_cast<GLuint>(BoneInput::Bones), weights = static_cast<GLuint>(BoneInput::Weights);
    Fill(GL_ARRAY_BUFFER, boneBuffer, sizes[3], std::as_bytes(bones));
    CardState::BindVertexArray(vertexArray);
    // Bone numbers reach the shader as integers, while weights are normalised, 65535 to 1. Both
    // calls record the bone buffer, which Fill left bound.
    glVertexAttribIPointer(numbers, 4, GL_UNSIGNED_SHORT, sizeof(BoneShares), reinterpret_cast<const void*>(offsetof(BoneShares, bones)));
    glVertexAttribPointer(weights, 4, GL_UNSIGNED_SHORT, GL_TRUE, sizeof(BoneShares),
                          reinterpret_cast<const void*>(offsetof(BoneShares, weights)));
    for (const GLuint input : {numbers, weights}) (bones.empty() ? glDisableVertexAttribArray : glEnableVertexAttribArray)(input);
}

void MeshBuffers::SetIndices(std::span<const uint32_t> indices, bool areShort) {
    if (!vertexArray) glGenVertexArrays(1, &vertexArray);
    CardState::BindVertexArray(vertexArray); // which keeps the buffer
    indexType = areShort ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
    if (areShort) {
        // Indices must be below 65536 here, as 65536 itself would turn into 0. The copy may go
        // once Fill is done, because glBufferData has taken the bytes by then.
        const std::vector<uint16_t> shorts(indices.begin(), indices.end());
        Fill(GL_ELEMENT_ARRAY_BUFFER, indexBuffer, sizes[2], std::as_bytes(std::span(shorts)));
    } else
        Fill(GL_ELEMENT_ARRAY_BUFFER, indexBuffer, sizes[2], std::as_bytes(indices));
}

} // namespace Engine
