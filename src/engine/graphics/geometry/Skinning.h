#pragma once

#include "engine/graphics/geometry/FrameVertices.h"
#include "engine/graphics/geometry/Mesh.h"

namespace Engine {

// Where a bone takes the vertices that follow it: the upper rows of a matrix.
struct BoneMatrix {
    float rows[3][4];
};

// The vertices of a mesh as the skinning reads them: plain records, which jobs can use.
struct SkinSource {
    struct Weights {
        uint16_t bones[4];
        float weights[4];
    };
    std::vector<FrameVertex> vertices;
    std::vector<Weights> weights;

    explicit SkinSource(const Mesh& mesh);
    // One vertex, moved by the bones with the largest `most` weights. A bone beyond the palette counts as its last one.
    FrameVertex Move(size_t vertex, std::span<const BoneMatrix> palette, int most) const;
};

// Gathers figures, then moves all their vertices in parallel.
struct Skinning {
    static uint32_t Add(const SkinSource& source, std::span<const BoneMatrix> palette, int mostWeights); // gives the run of vertices
    static void Run();
};

} // namespace Engine
