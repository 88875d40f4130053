#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

enum class SkinQuality { Auto = 0, Bone1 = 1, Bone2 = 2, Bone4 = 4 };
ENGINE_ENUM(SkinQuality, Auto, Bone1, Bone2, Bone4)

// A mesh whose vertices follow bones.
class SkinnedMeshRenderer : public Renderer {
    ENGINE_TYPE(SkinnedMeshRenderer, Renderer)

public:
    std::vector<Ref<Transform>> bones;       // as the mesh' bindposes; a missing one counts as this object
    Ref<Transform> rootBone;                 // carries the box; without one this object does
    Bounds localBounds;                      // seen from the root bone
    SkinQuality quality = SkinQuality::Auto; // how many bones move a vertex; automatic: as `QualitySettings` say
    bool updateWhenOffscreen = false;        // kept

    SkinnedMeshRenderer() : Renderer(true) {}

    Mesh* GetSharedMesh() const { return sharedMesh.Get(); }
    void SetSharedMesh(Mesh* mesh);
    // Writes the vertices as they are posed now. They fit an object at this one's position and rotation, with scale 1.
    void BakeMesh(Mesh& into) const;
    // Writes the matrices by which the bones move the vertices, seen from `from`. There is one more than bones: the last one is for
    // vertices that follow none.
    void MakePalette(const Matrix4x4& from, BoneMatrix* palette) const;

private:
    Ref<Mesh> sharedMesh;
    Matrix4x4 localToWorld;       // where the moved vertices stand
    uint64_t round = UINT64_MAX;  // of `BonePalettes`, in which its own was made
    uint32_t first = 0, last = 0; // its matrices there

    bool IsMirrored() const;
    Matrix4x4 GetPose() const { return Matrix4x4::TRS(transform->GetPosition(), transform->GetRotation(), Vector3::one); }
    int MostWeights() const;

    Bounds ComputeBounds() const override;
    void Build(const View&) override;
    int GetPartCount() const override { return sharedMesh ? sharedMesh->GetSubMeshCount() : 0; }
    Geometry GetGeometry(int part) override { return sharedMesh->GetGeometry(part); }
    bool FollowsBones() const override { return true; }
    void FillRecord(ObjectRecord& record) const override;
    std::span<const Matrix4x4> GetDrawMatrices() const override { return {&localToWorld, 1}; }
};

} // namespace Engine
