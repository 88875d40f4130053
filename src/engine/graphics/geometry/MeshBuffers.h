#pragma once

#include "engine/graphics/geometry/VertexStreams.h"

namespace Engine {

// A mesh on the card.
class MeshBuffers {
public:
    ~MeshBuffers();

    void SetVertices(const VertexStreams& vertices);
    void SetIndices(std::span<const uint32_t> indices, bool areShort);

    unsigned VertexArray() const { return vertexArray; }
    unsigned SkinnedArray(); // for vertices that were moved, between `FrameVertices`
    unsigned IndexType() const { return indexType; }

private:
    unsigned vertexArray = 0, skinnedArray = 0, indexBuffer = 0, indexType = 0;
    std::array<unsigned, 2> streams = {};
    std::vector<VertexChannel> channels; // as the vertex array knows them
    std::array<size_t, 3> sizes = {};    // of streams and indices

    void Fill(unsigned target, unsigned& buffer, size_t& size, std::span<const std::byte> bytes) const;
    void DescribeVertices(const VertexStreams& vertices);
};

} // namespace Engine
