#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/object/maths/Matrix4x4.h"
#include "engine/scene/ScriptableObject.h"

namespace Engine {
class TextAsset;
}

namespace SrpEngine::Cluster {

// Things of a scene are cut into clusters of 64 triangles, which the card culls and draws by itself.
struct ClusterCore {
    static constexpr int ClusterTriangleCount = 64, ClusterIndicesCount = 3 * ClusterTriangleCount;
    static constexpr const char* ShanderNameSuffix = "_Cluster";

    static Texture2D* GetDefaultTexture(std::string_view name);
    static std::string GetDefualtTextureName(const Texture* texture); // empty for others
    static Shader* GetClusterShader(const Shader& orignalShader); // which draws clusters as this one draws things; null if there is none
};

// The render state that a batch brings along.
struct ClusterShaderAtrribute {
    static constexpr std::array<std::string_view, 5> StateNames = {"_CullMode", "_SrcBlend", "_DstBlend", "_ZWrite", "_ZTest"};
    static constexpr std::string_view CullModeName = StateNames[0], TextureTranformSuffix = "_ST", TextureIndexSuffix = "_INDEX";

    static bool IsStateName(std::string_view name) { return std::ranges::count(StateNames, name); }
};

// Kernels read these three structures as they are laid out here.
struct ClusterPerClusterDataCS {
    int id = 0, objectIndex = 0, batchIndex = 0;
    int batchSlot = 0; // its place in the batch
    Vector3 center, extents;
    Vector3 coneNormal; // all its triangles face away from whoever sees it from the back of this cone
    float sinConeAngle = 1;

    static void Describe(TypeBuilder<ClusterPerClusterDataCS>& type);
};
static_assert(sizeof(ClusterPerClusterDataCS) == 56);

struct ClusterPerObjectDataCS {
    Matrix4x4 matrics;                                                            // to the world
    int vertexBufferOffset = 0, indicesBufferOffset = 0, clusterBufferOffset = 0; // where its own begin

    static void Describe(TypeBuilder<ClusterPerObjectDataCS>& type);
};
static_assert(sizeof(ClusterPerObjectDataCS) == 76);

struct ClusterPerObjectDataVS {
    ClusterPerObjectDataCS object;
    int lightmapIndex = 0;
    Vector4 lightmapST;

    static void Describe(TypeBuilder<ClusterPerObjectDataVS>& type);
};
static_assert(sizeof(ClusterPerObjectDataVS) == 96);

// All clusters of one material.
struct ClusterBatchItemData {
    int batchIndex = 0, batchClusterCount = 0, bufferOffset = 0;
    bool isLightmapOn = false;
    int renderQueue = RenderQueue::geometry;
    bool oddNegativeScaling = false; // its objects are mirrored
    Ref<Shader> shader;
    std::vector<std::string> keywords, textureNames;
    std::vector<Vector2> texturePositions; // of each texture: which atlas, which picture of it
    std::vector<std::string> materialStateNames;
    std::vector<float> materialStateList, materialProperties; // the second one as the shader's block has them
    Ref<Material> material;                                   // that its things wear,
    Ref<Material> look;                                       // and a copy of it from the time when they were cut

    static void Describe(TypeBuilder<ClusterBatchItemData>& type);
};

// Pictures of one size and format.
struct ClusterTextureAtlas {
    TextureWrapMode wrapMode = TextureWrapMode::Repeat;
    FilterMode filterMode = FilterMode::Bilinear;
    std::vector<std::string> defaultTextureNames; // in the place of pictures that there are not
    std::vector<Ref<Texture2D>> subTextures;

    static void Describe(TypeBuilder<ClusterTextureAtlas>& type);
};

// Vertices and triangles of all clusters.
struct ClusterFileStreamReader {
    static constexpr size_t wordsAVertex = 8;

    uint32_t verticesCount = 0;
    float verticesScale = 1, uvScale = 1;
    std::span<const int> indices;
    std::span<const uint32_t> vertices; // as lib/ClusterVertices.glsl reads them

    // Throws if the file holds less than it says. The result points into the asset, which must outlive it.
    static ClusterFileStreamReader ReadStaticMeshAsset(const TextAsset* textAsset);
    static std::string Write(const ClusterFileStreamReader& mesh);
};

// A scene's clusters. `Clusters` in the builder writes them.
class ClusterData : public ScriptableObject {
    ENGINE_TYPE(ClusterData, ScriptableObject)

public:
    Ref<TextAsset> textAsset;
    std::vector<ClusterTextureAtlas> clusterTextureAtlas;
    std::vector<Ref<Texture2D>> lightmapAtlas;
    std::vector<ClusterPerClusterDataCS> clusterDataCSList;
    std::vector<ClusterBatchItemData> clusterBatchList;
    std::vector<ClusterPerObjectDataCS> clusterPerObjectDataCSList;
    std::vector<ClusterPerObjectDataVS> clusterPerObjectDataVSList;

    const ClusterFileStreamReader& GetMesh() const { return mesh; }
    void UnSerialize(); // throws if the data do not fit together
    bool IsValid() const;

private:
    ClusterFileStreamReader mesh;

    void CheckNumbers(const ClusterFileStreamReader& read) const;
    void OnEnable() override { UnSerialize(); }
    void OnDisable() override { mesh = {}; }
};

} // namespace SrpEngine::Cluster
