#pragma once

#include "engine/graphics/geometry/Skinning.h"
#include "engine/graphics/geometry/VertexStreams.h"

namespace Engine {

class MeshBuffers;

enum class MeshTopology { Triangles = 0, Lines = 3 };
ENGINE_ENUM(MeshTopology, Triangles, Lines)

// Which bones move a vertex, and how much, the largest weight first. A missing bone counts as the renderer's own transform.
struct BoneWeight {
    std::array<int32_t, 4> bones = {};
    std::array<float, 4> weights = {};

    void Sort();
    static void Describe(TypeBuilder<BoneWeight>& type);
};

// Vertices and how they form surfaces, one sub-mesh a material. The card gets them at the first draw after a change.
class Mesh : public Object {
    ENGINE_TYPE(Mesh, Object)

public:
    std::vector<Matrix4x4> bindposes; // from the mesh to each bone

    Mesh();
    Mesh(const Mesh& other);
    ~Mesh() override;
    void CopyFrom(const Mesh& other);

    // Lists have one element for each vertex, and are empty if there is no such input. V: a vector or a colour.
    bool Has(VertexInput input) const { return vertices.Find(input).channel; }
    template <class V> std::vector<V> Get(VertexInput input) const {
        EnsureReadable();
        std::vector<V> list(Has(input) ? vertices.GetCount() : 0);
        if (!list.empty()) vertices.Read(input, reinterpret_cast<float*>(list.data()), sizeof(V) / sizeof(float));
        return list;
    }
    template <class V> void Set(VertexInput input, std::span<const V> list) {
        Write(input, reinterpret_cast<const float*>(list.data()), sizeof(V) / sizeof(float), list.size());
    }
    // `SetVertices` takes any number; the other lists are then cut or filled up. The bounds stay as they are.
    std::vector<Vector3> GetVertices() const { return Get<Vector3>(VertexInput::Position); }
    void SetVertices(std::span<const Vector3> list) { Set(VertexInput::Position, list); }
    int GetVertexCount() const { return static_cast<int>(vertices.GetCount()); }
    const std::vector<BoneWeight>& GetBoneWeights() const { return boneWeights; }
    void SetBoneWeights(std::vector<BoneWeight> weights);
    std::vector<BoneShares> GetBoneShares() const; // one a vertex

    int GetSubMeshCount() const { return static_cast<int>(subMeshes.size()); }
    void SetSubMeshCount(int count);
    std::vector<int> GetTriangles() const; // of all sub-meshes
    void SetTriangles(std::span<const int> list);
    void SetTriangles(std::span<const int> list, int subMesh) { SetIndices(list, MeshTopology::Triangles, subMesh); }
    std::vector<int> GetIndices(int subMesh) const;
    void SetIndices(std::span<const int> list, MeshTopology topology, int subMesh); // recomputes the box
    uint32_t GetIndexStart(int subMesh) const { return At(subMesh).first; }
    uint32_t GetIndexCount(int subMesh) const { return At(subMesh).count; }
    uint32_t GetBaseVertex(int) const { return 0; } // as each mesh has buffers of its own

    const Bounds& GetBounds() const { return bounds; }
    void SetBounds(const Bounds& box);
    void RecalculateBounds();

    struct Part {
        Ref<Mesh> mesh;
        int subMesh = 0;
        Matrix4x4 transform;
    };
    // Replaces the whole mesh by the parts, moved by their matrices. Each becomes a sub-mesh, or all become one. Bone weights are lost.
    void CombineMeshes(std::span<const Part> parts, bool oneSubMesh = true);
    void Clear();

    // The channels may use two streams. Existing vertices are converted.
    void SetVertexLayout(std::vector<VertexChannel> channels);
    const VertexStreams& GetStreams() const { return vertices; }

    // Uploads now instead of at the first draw. `release` drops our copy: then reading and changing raise an error. Skinned meshes keep
    // theirs, so that their figures can be baked.
    void UploadMeshData(bool release);
    bool IsReadable() const { return !isReleased; }
    size_t MemorySize() const;

    // For renderers. The result is empty if there is no such sub-mesh.
    Geometry GetGeometry(int subMesh);

    // Makes the data that content stores behind the fields.
    static std::string Pack(const VertexStreams& vertices, std::span<const uint32_t> indices, std::span<const BoneWeight> weights);

    // Ids of meshes whose box has changed since the culling looked last.
    static inline std::vector<int> resized;

private:
    struct SubMesh {
        uint32_t first = 0, count = 0;
        MeshTopology topology = MeshTopology::Triangles;

        static void Describe(TypeBuilder<SubMesh>& type);
    };

    VertexStreams vertices;
    std::vector<uint32_t> indices;
    std::vector<SubMesh> subMeshes = std::vector<SubMesh>(1);
    std::vector<BoneWeight> boneWeights;
    Bounds bounds;
    bool isReleased = false;

    // Made when first needed, and again after changes.
    bool areVerticesNew = true, areIndicesNew = true;
    std::unique_ptr<MeshBuffers> buffers;
    std::vector<bool> canDraw; // by sub-mesh: it has all vertices that it names

    void RestoreData(std::span<const std::byte> data);
    static bool HasShortIndices(const VertexStreams& vertices) { return vertices.GetCount() <= 65535; }
    const SubMesh& At(int subMesh) const;
    void FindDrawable();
    void EnsureReadable() const;
    void Upload();
    void Write(VertexInput input, const float* from, uint32_t size, size_t count);
    void Arrange(VertexInput input, uint32_t size, size_t count); // for such an input
};

} // namespace Engine
