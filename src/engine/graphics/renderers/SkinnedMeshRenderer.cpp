/*
 * Draws a mesh that follows bones. `Build` writes the bone matrices into the shared `BonePalettes`
 * once a round, and `FillRecord` tells shaders where they lie and how many weights count.
 * `BakeMesh` applies matrices from the same `MakePalette` on the processor and leaves an ordinary
 * mesh. Both treat mirrored figures separately, because mirroring turns triangles inside out.
 */
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"

#include "engine/graphics/geometry/BonePalettes.h"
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
    // Forgets the last round, so that `Build` makes a palette for the new mesh even if it has
    // already run in this one.
    round = UINT64_MAX;
}

// The box follows the root bone, not the skinned vertices: a pose that reaches beyond
// `localBounds` does not widen it.
Bounds SkinnedMeshRenderer::ComputeBounds() const { return Move(localBounds, (rootBone ? rootBone.Get() : transform)->LocalToWorld()); }

int SkinnedMeshRenderer::MostWeights() const {
    return quality == SkinQuality::Auto ? static_cast<int>(QualitySettings::Current().skinWeights) : static_cast<int>(quality);
}

// Judges by the first bone alone.
bool SkinnedMeshRenderer::IsMirrored() const {
    // Needs a mesh; both callers check for it before.
    if (sharedMesh->bindposes.empty()) return transform->LocalToWorld().Mirrors();
    const Transform* bone = !bones.empty() && bones[0] ? bones[0].Get() : transform;
    return (bone->LocalToWorld() * sharedMesh->bindposes[0]).Mirrors();
}

// Bones lie scattered in memory, so prefetching them pays.
static void Expect(const Ref<Transform>& bone) {
    // Works with the address alone. A prefetch is a hint that does not fault, so empty references
    // do no harm.
    const auto object = reinterpret_cast<uintptr_t>(bone.Address());
    __builtin_prefetch(reinterpret_cast<const void*>(object - sizeof(ObjectHeader)));
    __builtin_prefetch(reinterpret_cast<const void*>(object + 64));
}

// Writes one matrix for each bindpose and one more, so `palette` needs room for that many. Each
// takes a vertex through the bindpose into the space of its bone, from there into the world and
// back into the space of `from`.
void SkinnedMeshRenderer::MakePalette(const Matrix4x4& from, BoneMatrix* palette) const {
    const Matrix4x4 back = from.Inverse(), own = back * transform->LocalToWorld();
    const auto put = [&palette](const Matrix4x4& matrix) {
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column) palette->rows[row][column] = matrix(row, column);
        ++palette;
    };
    const std::vector<Matrix4x4>& bindposes = sharedMesh->bindposes;
    for (size_t i = 0; i < bindposes.size(); ++i) {
        // Looks six bones ahead, to give the memory time to arrive.
        if (i + 6 < bones.size()) Expect(bones[i + 6]);
        // A missing bone is replaced by the object's own transform.
        const Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
        put((bone ? back * bone->LocalToWorld() : own) * bindposes[i]);
    }
    // The additional entry is the object's transform without a bindpose; its index is `last` in
    // `Build`.
    put(own);
}

void SkinnedMeshRenderer::Build(const View&) {
    // Several views in one round share the palette that the first of them made.
    if (!sharedMesh || std::exchange(round, BonePalettes::round) == BonePalettes::round) return;
    localToWorld = GetPose();
    // Vertices still land in the same place, since `MakePalette` multiplies with the inverse of
    // this matrix. It must therefore be final before the palette is made.
    if (IsMirrored()) localToWorld = localToWorld * Matrix4x4::Scale({-1, 1, 1}); // the object mirrors instead of its palette
    last = static_cast<uint32_t>(sharedMesh->bindposes.size());
    first = BonePalettes::Add(last + 1);
    MakePalette(localToWorld, BonePalettes::At(first));
}

void SkinnedMeshRenderer::FillRecord(ObjectRecord& record) const {
    record.bones[0] = static_cast<float>(first);
    record.bones[1] = static_cast<float>(last);
    record.bones[2] = static_cast<float>(MostWeights());
}

// Reverses the triangles, as a mirrored figure needs it.
static void TurnFaces(Mesh& mesh) {
    for (int part = 0; part < mesh.GetSubMeshCount(); ++part) {
        std::vector<int> corners = mesh.GetIndices(part);
        // Corners 4, 5, 6 become 4, 6, 5.
        for (size_t i = 0; i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
        mesh.SetTriangles(corners, part);
    }
}

// Stays upright on what is stretched or mirrored. The shaders' prelude does the same.
static Vector3 TurnNormal(const BoneMatrix& matrix, const Vector3& normal) {
    const auto row = [&](int i) { return Vector3{matrix.rows[i][0], matrix.rows[i][1], matrix.rows[i][2]}; };
    // The cross products form the cofactor matrix, which keeps normals upright without an inverse.
    // Stretched to double along x, the normal (1, 1, 0) becomes (1, 2, 0) before it is normalized.
    // With a negative determinant, tested below, the result would point the wrong way and is
    // negated.
    const Vector3 yz = Maths::Cross(row(1), row(2)), zx = Maths::Cross(row(2), row(0)), xy = Maths::Cross(row(0), row(1));
    const Vector3 turned = {Maths::Dot(yz, normal), Maths::Dot(zx, normal), Maths::Dot(xy, normal)};
    return (Maths::Dot(row(0), yz) < 0 ? -turned : turned).Normalized();
}

void SkinnedMeshRenderer::BakeMesh(Mesh& into) const {
    if (!sharedMesh) return into.Clear();
    std::vector<BoneMatrix> palette(sharedMesh->bindposes.size() + 1);
    // Uses the plain pose, without the flip that `Build` applies. The baked vertices of a mirrored
    // figure are thus mirrored themselves, and `TurnFaces` has to reverse the triangles.
    MakePalette(GetPose(), palette.data());
    const bool isMirrored = IsMirrored();
    std::vector<Vector3> positions = sharedMesh->GetVertices(), normals = sharedMesh->Get<Vector3>(VertexInput::Normal);
    std::vector<Vector4> tangents = sharedMesh->Get<Vector4>(VertexInput::Tangent);
    const std::vector<BoneShares> shares = sharedMesh->GetBoneShares();
    for (size_t i = 0; i < positions.size(); ++i) {
        const BoneMatrix matrix = shares[i].Mix(palette, MostWeights());
        positions[i] = matrix.Move(positions[i]);
        if (!normals.empty()) normals[i] = TurnNormal(matrix, normals[i]);
        if (tangents.empty()) continue;
        const auto& [x, y, z, w] = tangents[i];
        const Vector3 turned = matrix.Turn({x, y, z});
        // The sign in w gives the direction of the bitangent, which mirroring reverses.
        tangents[i] = {turned.x, turned.y, turned.z, isMirrored ? -w : w};
    }
    into.CopyFrom(*sharedMesh);
    // The vertices are posed already, so bones must not move them again.
    into.bindposes.clear();
    into.SetBoneWeights({});
    into.SetVertices(positions);
    if (!normals.empty()) into.Set<Vector3>(VertexInput::Normal, normals);
    if (!tangents.empty()) into.Set<Vector4>(VertexInput::Tangent, tangents);
    if (isMirrored) TurnFaces(into);
    into.RecalculateBounds();
}

} // namespace Engine
