#pragma once

#include "engine/object/maths/Vectors.h"

#include <span>

namespace Engine {

struct BoneWeight;

// The matrix by which a bone moves its vertices, without the last row.
struct BoneMatrix {
    float rows[3][4];

    Vector3 Turn(const Vector3& v) const;
    Vector3 Move(const Vector3& position) const { return Turn(position) + Vector3{rows[0][3], rows[1][3], rows[2][3]}; }
};

// How a vertex follows bones, as the card reads it.
struct BoneShares {
    uint16_t bones[4] = {UINT16_MAX}; // one beyond the palette counts as its last matrix
    uint16_t weights[4] = {UINT16_MAX};

    BoneShares() = default; // follows none
    explicit BoneShares(const BoneWeight& given);
    // Returns what moves the vertex if at most `mostWeights` bones count. The shaders' prelude does the same.
    BoneMatrix Mix(std::span<const BoneMatrix> palette, int mostWeights) const;
};

} // namespace Engine
