/*
 * Packs the bones and weights of a vertex into 16-bit numbers for the card, and blends bone
 * matrices by them on the processor.
 */
#include "engine/graphics/geometry/Skinning.h"

#include "engine/graphics/geometry/Mesh.h"

#include <algorithm>

namespace Engine {

Vector3 BoneMatrix::Turn(const Vector3& v) const {
    const auto row = [&](const float* r) { return r[0] * v.x + r[1] * v.y + r[2] * v.z; };
    return {row(rows[0]), row(rows[1]), row(rows[2])};
}

BoneShares::BoneShares(const BoneWeight& given) {
    // The defaults stay if the first weight is not positive: full weight on bone 65535, which Mix
    // takes for the palette's last matrix.
    if (!(given.weights[0] > 0)) return;
    float sum = 0;
    for (const float weight : given.weights) sum += std::max(weight, 0.0f);
    for (size_t i = 0; i < 4; ++i) {
        bones[i] = static_cast<uint16_t>(std::clamp(given.bones[i], -1, UINT16_MAX)); // -1 becomes a bone beyond every palette
        weights[i] = Maths::Saturate<uint16_t>(given.weights[i] / sum * UINT16_MAX + 0.5f);
    }
}

BoneMatrix BoneShares::Mix(std::span<const BoneMatrix> palette, int mostWeights) const {
    // Dividing by the sum of the counted weights keeps their total at 1: shares of 50, 30 and 20
    // percent cut to two bones become 62.5 and 37.5. The palette must not be empty.
    float sum = 0;
    for (int i = 0; i < mostWeights; ++i) sum += weights[i];
    BoneMatrix mixed{};
    for (int i = 0; i < mostWeights; ++i) {
        const BoneMatrix& bone = palette[std::min<size_t>(bones[i], palette.size() - 1)];
        for (int k = 0; k < 12; ++k) mixed.rows[k / 4][k % 4] += bone.rows[k / 4][k % 4] * (weights[i] / sum);
    }
    return mixed;
}

} // namespace Engine
