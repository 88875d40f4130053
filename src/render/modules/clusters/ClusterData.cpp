/*
 * Describes the stored cluster data, reads and writes the binary mesh file, and checks that all
 * the numbers fit together before anything uses them. UnSerialize is the way in: it reads the mesh
 * from `textAsset`, puts default textures into empty places of the atlases, runs CheckNumbers and
 * only then keeps the mesh. Until that has succeeded, IsValid returns false. The mesh does not own
 * its indices and vertices but looks into the bytes of the text asset, which therefore has to stay
 * loaded and unchanged.
 */
#include "render/modules/clusters/ClusterData.h"

#include "engine/content/TextAsset.h"
#include "engine/graphics/BuiltinAssets.h"

#include <cstring>

namespace SrpEngine::Cluster {

void ClusterPerClusterDataCS::Describe(TypeBuilder<ClusterPerClusterDataCS>& type) {
    type.Field("id", &ClusterPerClusterDataCS::id)
        .Field("objectIndex", &ClusterPerClusterDataCS::objectIndex)
        .Field("batchIndex", &ClusterPerClusterDataCS::batchIndex)
        .Field("batchSlot", &ClusterPerClusterDataCS::batchSlot)
        .Field("center", &ClusterPerClusterDataCS::center)
        .Field("extents", &ClusterPerClusterDataCS::extents)
        .Field("coneNormal", &ClusterPerClusterDataCS::coneNormal)
        .Field("sinConeAngle", &ClusterPerClusterDataCS::sinConeAngle);
}

void ClusterPerObjectDataCS::Describe(TypeBuilder<ClusterPerObjectDataCS>& type) {
    type.Field("matrics", &ClusterPerObjectDataCS::matrics)
        .Field("vertexBufferOffset", &ClusterPerObjectDataCS::vertexBufferOffset)
        .Field("indicesBufferOffset", &ClusterPerObjectDataCS::indicesBufferOffset)
        .Field("clusterBufferOffset", &ClusterPerObjectDataCS::clusterBufferOffset);
}

void ClusterPerObjectDataVS::Describe(TypeBuilder<ClusterPerObjectDataVS>& type) {
    type.Field("object", &ClusterPerObjectDataVS::object)
        .Field("lightmapIndex", &ClusterPerObjectDataVS::lightmapIndex)
        .Field("lightmapST", &ClusterPerObjectDataVS::lightmapST);
}

void ClusterBatchItemData::Describe(TypeBuilder<ClusterBatchItemData>& type) {
    type.Field("batchIndex", &ClusterBatchItemData::batchIndex)
        .Field("batchClusterCount", &ClusterBatchItemData::batchClusterCount)
        .Field("bufferOffset", &ClusterBatchItemData::bufferOffset)
        .Field("isLightmapOn", &ClusterBatchItemData::isLightmapOn)
        .Field("renderQueue", &ClusterBatchItemData::renderQueue)
        .Field("oddNegativeScaling", &ClusterBatchItemData::oddNegativeScaling)
        .Field("shader", &ClusterBatchItemData::shader)
        .Field("keywords", &ClusterBatchItemData::keywords)
        .Field("textureNames", &ClusterBatchItemData::textureNames)
        .Field("texturePositions", &ClusterBatchItemData::texturePositions)
        .Field("materialStateNames", &ClusterBatchItemData::materialStateNames)
        .Field("materialStateList", &ClusterBatchItemData::materialStateList)
        .Field("materialProperties", &ClusterBatchItemData::materialProperties)
        .Field("material", &ClusterBatchItemData::material)
        .Field("look", &ClusterBatchItemData::look);
}

void ClusterTextureAtlas::Describe(TypeBuilder<ClusterTextureAtlas>& type) {
    type.Field("wrapMode", &ClusterTextureAtlas::wrapMode)
        .Field("filterMode", &ClusterTextureAtlas::filterMode)
        .Field("defaultTextureNames", &ClusterTextureAtlas::defaultTextureNames)
        .Field("subTextures", &ClusterTextureAtlas::subTextures);
}

// `mesh` is not among the fields, because UnSerialize makes it anew from `textAsset`.
ENGINE_DESCRIBE(ClusterData) {
    type.Field("textAsset", &ClusterData::textAsset)
        .Field("clusterTextureAtlas", &ClusterData::clusterTextureAtlas)
        .Field("lightmapAtlas", &ClusterData::lightmapAtlas)
        .Field("clusterDataCSList", &ClusterData::clusterDataCSList)
        .Field("clusterBatchList", &ClusterData::clusterBatchList)
        .Field("clusterPerObjectDataCSList", &ClusterData::clusterPerObjectDataCSList)
        .Field("clusterPerObjectDataVSList", &ClusterData::clusterPerObjectDataVSList);
}

// Names of textures and shaders.

static constexpr std::string_view defaultNames[] = {"white", "black", "gray", "bump", "red"};

Texture2D* ClusterCore::GetDefaultTexture(std::string_view name) {
    // An unknown name falls back to "white", the first in the list.
    const std::string_view known = std::ranges::count(defaultNames, name) ? name : defaultNames[0];
    return Cast<Texture2D>(BuiltinAssets::Find("builtin/" + std::string(known)).Get());
}

// Compares by identity, so a copy of a builtin texture is not recognized. Null and other textures
// give an empty name, which UnSerialize takes as a place without a default.
std::string ClusterCore::GetDefualtTextureName(const Texture* texture) {
    for (const std::string_view name : defaultNames)
        if (texture && texture == GetDefaultTexture(name)) return std::string(name);
    return "";
}

Shader* ClusterCore::GetClusterShader(const Shader& orignalShader) { return Shader::Find(orignalShader.name + ShanderNameSuffix); }

// The file begins with the number of vertices, both scales, and the numbers of indices and words. These data follow.

namespace {

// Read and written byte by byte, so the order and the types of the fields are the file's format.
// Five fields of 4 bytes leave no padding, and the assertion below fails if a change breaks this.
struct Header {
    uint32_t verticesCount;
    float verticesScale, uvScale;
    int32_t indexCount, vertexWordCount;
};
static_assert(sizeof(Header) == 20);

} // namespace

// Without an asset the mesh is empty; a file that is too short for its own numbers throws.
ClusterFileStreamReader ClusterFileStreamReader::ReadStaticMeshAsset(const TextAsset* textAsset) {
    if (!textAsset) return {};
    const std::span<const std::byte> bytes = textAsset->GetBytes();
    Header header;
    if (bytes.size() < sizeof(header)) throw std::runtime_error("the cluster file has no header");
    std::memcpy(&header, bytes.data(), sizeof(header));
    // Counts whole words only: a file of 63 bytes has 43 after the header, which make 10 words,
    // and the last 3 bytes are ignored.
    const size_t left = (bytes.size() - sizeof(header)) / sizeof(uint32_t);
    // Negative numbers are ruled out first, since they would turn into huge ones when cast to
    // size_t. With 10 words left, 6 indices and 4 vertex words just fit, and a fifth vertex word
    // throws.
    if (header.indexCount < 0 || header.vertexWordCount < 0 ||
        static_cast<size_t>(header.indexCount) + static_cast<size_t>(header.vertexWordCount) > left)
        throw std::runtime_error("the cluster file ends too early");
    const auto* indices = reinterpret_cast<const int*>(bytes.data() + sizeof(header));
    return {header.verticesCount,
            header.verticesScale,
            header.uvScale,
            {indices, static_cast<size_t>(header.indexCount)},
            {reinterpret_cast<const uint32_t*>(indices + header.indexCount), static_cast<size_t>(header.vertexWordCount)}};
}

// The counterpart of ReadStaticMeshAsset. Indices have to precede the vertices, because the reader
// finds the vertices by skipping `indexCount` words.
std::string ClusterFileStreamReader::Write(const ClusterFileStreamReader& mesh) {
    const Header header = {mesh.verticesCount, mesh.verticesScale, mesh.uvScale, static_cast<int32_t>(mesh.indices.size()),
                           static_cast<int32_t>(mesh.vertices.size())};
    std::string file(reinterpret_cast<const char*>(&header), sizeof(header));
    file.append(reinterpret_cast<const char*>(mesh.indices.data()), mesh.indices.size_bytes());
    return file.append(reinterpret_cast<const char*>(mesh.vertices.data()), mesh.vertices.size_bytes());
}

void ClusterData::UnSerialize() {
    // Emptied first, so that the old mesh does not survive if reading or checking throws.
    mesh = {};
    const auto read = ClusterFileStreamReader::ReadStaticMeshAsset(textAsset.Get());
    for (ClusterTextureAtlas& atlas : clusterTextureAtlas)
        for (size_t i = 0; i < std::min(atlas.subTextures.size(), atlas.defaultTextureNames.size()); ++i)
            if (!atlas.subTextures[i] && !atlas.defaultTextureNames[i].empty())
                atlas.subTextures[i] = ClusterCore::GetDefaultTexture(atlas.defaultTextureNames[i]);
    CheckNumbers(read);
    mesh = read;
}

// Kernels and shaders use these numbers without checking them.
void ClusterData::CheckNumbers(const ClusterFileStreamReader& read) const {
    const auto check = [](bool isRight, const char* what) {
        if (!isRight) throw std::runtime_error(std::string("the clusters' numbers do not fit: ") + what);
    };
    const auto isIn = [](int number, const auto& list) { return number >= 0 && static_cast<size_t>(number) < list.size(); };
    const size_t clusters = clusterDataCSList.size(), batches = clusterBatchList.size();
    // Every cluster has the same number of indices, so cluster i owns those from i *
    // ClusterIndicesCount on. The last loop relies on this to get from an index to its cluster.
    check(read.indices.size() == clusters * ClusterCore::ClusterIndicesCount, "indices");
    // The division rounds down, so a vertex that is cut short does not count.
    check(read.vertices.size() / ClusterFileStreamReader::wordsAVertex >= read.verticesCount, "vertices");
    // An `objectIndex` is used for both lists, though it is checked against only one of them
    // below.
    check(clusterPerObjectDataCSList.size() == clusterPerObjectDataVSList.size(), "objects");
    for (const ClusterPerObjectDataVS& object : clusterPerObjectDataVSList)
        check(lightmapAtlas.empty() || isIn(object.lightmapIndex, lightmapAtlas), "lightmaps");
    std::vector<bool> known(batches);
    for (const ClusterBatchItemData& batch : clusterBatchList) {
        // In range and without duplicates means that n batches use each number from 0 to n - 1
        // exactly once. ClusterBuffers fills its arrays by these numbers and leaves no hole.
        check(isIn(batch.batchIndex, clusterBatchList) && !known[static_cast<size_t>(batch.batchIndex)], "batches");
        known[static_cast<size_t>(batch.batchIndex)] = true;
        // A batch's range has to lie within the clusters, as the buffers sorted by batch have just
        // as many places. Of 100 clusters, a batch at 90 may have 10 but not 11. The sum is taken
        // in size_t, where two ints cannot overflow.
        check(batch.batchClusterCount >= 0 && batch.bufferOffset >= 0 &&
                  static_cast<size_t>(batch.bufferOffset) + static_cast<size_t>(batch.batchClusterCount) <= clusters,
              "a batch's clusters");
        check(batch.textureNames.size() == batch.texturePositions.size(), "textures");
        check(batch.materialStateNames.size() == batch.materialStateList.size(), "states");
        // The x of a position is the number of an atlas held as a float, so it is cut to an
        // integer for the check.
        for (const Vector2& position : batch.texturePositions) check(isIn(static_cast<int>(position.x), clusterTextureAtlas), "atlases");
    }
    for (const ClusterPerClusterDataCS& cluster : clusterDataCSList) {
        check(isIn(cluster.objectIndex, clusterPerObjectDataCSList) && isIn(cluster.batchIndex, clusterBatchList), "clusters");
        const int count = clusterBatchList[static_cast<size_t>(cluster.batchIndex)].batchClusterCount;
        check(cluster.batchSlot >= 0 && cluster.batchSlot < count, "slots");
    }
    // Has to come after the loop over the clusters, since it uses their `objectIndex` as a
    // subscript without a test of its own.
    for (size_t i = 0; i < read.indices.size(); ++i) {
        const auto object = static_cast<size_t>(clusterDataCSList[i / ClusterCore::ClusterIndicesCount].objectIndex);
        // Indices count from the first vertex of their object: index 5 of an object at offset 100
        // means vertex 105, which needs at least 106 vertices. The sum has 64 bits, so that it
        // cannot wrap round and pass by accident.
        const int64_t vertex = int64_t{read.indices[i]} + clusterPerObjectDataVSList[object].object.vertexBufferOffset;
        check(vertex >= 0 && vertex < read.verticesCount, "corners");
    }
}

bool ClusterData::IsValid() const {
    // A scale that is not a number fails as well, because its comparison with 0 is false.
    return !mesh.indices.empty() && !mesh.vertices.empty() && !clusterBatchList.empty() && mesh.verticesCount && mesh.verticesScale > 0;
}

} // namespace SrpEngine::Cluster
