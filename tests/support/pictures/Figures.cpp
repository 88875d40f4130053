/*
 * Makes a mesh with two bones from a copy of the builtin plane: the UVs tell how far around and
 * how high each vertex lies, and its position, normal, tangent and weights follow from that.
 */
#include "support/pictures/Figures.h"

#include "engine/graphics/BuiltinAssets.h"

namespace Engine {

// A plane, rolled up.
Ref<Mesh> Figures::MakeTube() {
    const Ref<Mesh> mesh = New<Mesh>(static_cast<Mesh&>(*BuiltinAssets::Find("builtin/plane")));
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;
    std::vector<BoneWeight> weights;
    for (const Vector2& uv : mesh->Get<Vector2>(VertexInput::UV0)) {
        // The weight passes to the second bone between uv.y 0.25 and 0.75: at 0.5, which is height
        // 1, `upper` is 0.5 and both bones pull alike.
        const float turn = 2 * Maths::pi * uv.x, upper = Maths::Clamp01(2 * uv.y - 0.5f);
        normals.push_back({std::cos(turn), 0, std::sin(turn)});
        positions.push_back(normals.back() * 0.4f + Vector3{0, 2 * uv.y, 0});
        tangents.push_back({-std::sin(turn), 0, std::cos(turn), -1});
        weights.push_back({{0, 1}, {1 - upper, upper}});
    }
    mesh->SetVertices(positions);
    mesh->Set<Vector3>(VertexInput::Normal, normals);
    mesh->Set<Vector4>(VertexInput::Tangent, tangents);
    mesh->SetBoneWeights(weights);
    // Takes height 1, where the second bone begins, to the origin of that bone.
    mesh->bindposes = {Matrix4x4::identity, Matrix4x4::Translate({0, -1, 0})};
    return mesh;
}

} // namespace Engine
