#include "engine/graphics/renderers/SkinnedMeshRenderer.h"

#include "engine/graphics/device/StreamBuffer.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/Frustum.h"

namespace Engine {

ENGINE_DESCRIBE(SkinnedMeshRenderer) {
    type.Field("sharedMesh", &SkinnedMeshRenderer::sharedMesh)
        .Field("bones", &SkinnedMeshRenderer::bones)
        .Field("rootBone", &SkinnedMeshRenderer::rootBone)
        .Field("localBounds", &SkinnedMeshRenderer::localBounds)
        .Field("quality", &SkinnedMeshRenderer::quality)
        .Field("updateWhenOffscreen", &SkinnedMeshRenderer::updateWhenOffscreen);
}

void SkinnedMeshRenderer::SetSharedMesh(Mesh* mesh) {
    sharedMesh = mesh;
    skinnedFrame = UINT64_MAX;
}

Bounds SkinnedMeshRenderer::ComputeBounds() const { return Move(localBounds, (rootBone ? rootBone.Get() : transform)->LocalToWorld()); }

int SkinnedMeshRenderer::MostWeights() const {
    return quality == SkinQuality::Auto ? static_cast<int>(QualitySettings::Current().skinWeights) : static_cast<int>(quality);
}

// Moves what follows this bone into the world.
Matrix4x4 SkinnedMeshRenderer::MoveOf(size_t bone) const {
    const Transform* moved = bone < bones.size() && bones[bone] ? bones[bone].Get() : transform;
    return bone < sharedMesh->bindposes.size() ? moved->LocalToWorld() * sharedMesh->bindposes[bone] : transform->LocalToWorld();
}

std::span<const BoneMatrix> SkinnedMeshRenderer::MakePalette(const Matrix4x4& from) const {
    static std::vector<BoneMatrix> palette;
    palette.clear();
    const Matrix4x4 back = from.Inverse();
    const auto add = [&](const Matrix4x4& matrix) {
        BoneMatrix& bone = palette.emplace_back();
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column) bone.rows[row][column] = matrix(row, column);
    };
    for (size_t i = 0; i <= sharedMesh->bindposes.size(); ++i) add(back * MoveOf(i));
    return palette;
}

void SkinnedMeshRenderer::Build(const View&) {
    if (!sharedMesh || std::exchange(skinnedFrame, StreamBuffer::frame) == StreamBuffer::frame) return;
    place = GetPlace();
    if (MoveOf(0).Mirrors()) place = place * Matrix4x4::Scale({-1, 1, 1}); // so that its vertices are not, but the drawing knows
    run = Skinning::Add(sharedMesh->GetSkinSource(), MakePalette(place), MostWeights());
}

Geometry SkinnedMeshRenderer::GetGeometry(int part) {
    Geometry geometry = sharedMesh->GetSkinnedGeometry(part);
    geometry.baseVertex = static_cast<int32_t>(FrameVertices::PlaceOf(run));
    return geometry;
}

// As a mirrored figure needs it.
static void TurnFaces(Mesh& mesh) {
    for (int part = 0; part < mesh.GetSubMeshCount(); ++part) {
        std::vector<int> corners = mesh.GetIndices(part);
        for (size_t i = 0; i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
        mesh.SetTriangles(corners, part);
    }
}

void SkinnedMeshRenderer::BakeMesh(Mesh& into) const {
    if (!sharedMesh) return into.Clear();
    const SkinSource& source = sharedMesh->GetSkinSource();
    const auto palette = MakePalette(GetPlace());
    const bool isMirrored = MoveOf(0).Mirrors();
    std::vector<Vector3> places, normals;
    std::vector<Vector4> tangents;
    for (size_t i = 0; i < source.vertices.size(); ++i) {
        const FrameVertex moved = source.Move(i, palette, MostWeights());
        places.push_back(moved.position);
        normals.push_back(moved.normal.Normalized());
        tangents.push_back(moved.tangent);
        if (isMirrored) tangents.back().w *= -1;
    }
    into.CopyFrom(*sharedMesh);
    into.bindposes.clear();
    into.SetBoneWeights({});
    into.SetVertices(places);
    if (into.Has(VertexInput::Normal)) into.Set<Vector3>(VertexInput::Normal, normals);
    if (into.Has(VertexInput::Tangent)) into.Set<Vector4>(VertexInput::Tangent, tangents);
    if (isMirrored) TurnFaces(into);
    into.RecalculateBounds();
}

} // namespace Engine
