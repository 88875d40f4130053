#pragma once

#include "engine/graphics/geometry/Skinning.h"
#include "engine/graphics/geometry/VertexStreams.h"

namespace Engine {

// A mesh on the card.
class MeshBuffers {
public:
    ~MeshBuffers();

    void SetVertices(const VertexStreams& vertices, std::span<const BoneShares> bones); // which may be empty
    void SetIndices(std::span<const uint32_t> indices, bool areShort);

    unsigned VertexArray() const { return vertexArray; }
    unsigned IndexType() const { return indexType; }

private:
    unsigned vertexArray = 0, indexBuffer = 0, boneBuffer = 0, indexType = 0;
    std::array<unsigned, 2> streams = {};
    std::vector<VertexChannel> channels; // as the vertex array knows them
    std::array<size_t, 4> sizes = {};    // of streams, indices and bones

    void Fill(unsigned target, unsigned& buffer, size_t& size, std::span<const std::byte> bytes) const;
    void DescribeVertices(const VertexStreams& vertices);
    void SetBones(std::span<const BoneShares> bones);
};

} // namespace Engine
