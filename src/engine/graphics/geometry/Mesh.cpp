/*
 * Holds the vertices, indices and sub-meshes of a mesh and brings them to the card when needed.
 * Changes only touch our copy and raise a flag for vertices or indices; the next `GetGeometry` or
 * `UploadMeshData` sends what is flagged and checks which sub-meshes can be drawn. The sub-meshes
 * are ranges that follow each other without gaps in one index list, and each method that resizes
 * one must keep it so. After a release our copy is gone, and access to it raises an error until
 * the mesh is cleared.
 */
#include "engine/graphics/geometry/Mesh.h"

#include "engine/graphics/geometry/MeshBuffers.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

void BoneWeight::Describe(TypeBuilder<BoneWeight>& type) { type.Field("bones", &BoneWeight::bones).Field("weights", &BoneWeight::weights); }

void BoneWeight::Sort() {
    std::array<size_t, 4> order = {0, 1, 2, 3};
    // Equal weights keep their order, so the result is always the same: weights 0.2, 0.5, 0.2, 0.1
    // give the order 1, 0, 2, 3.
    std::ranges::sort(order, [this](size_t a, size_t b) { return weights[a] > weights[b] || (weights[a] == weights[b] && a < b); });
    // A copy to read from, as the loop overwrites the places that it still needs.
    const BoneWeight given = *this;
    for (size_t i = 0; i < order.size(); ++i) bones[i] = given.bones[order[i]], weights[i] = given.weights[order[i]];
}

void Mesh::SubMesh::Describe(TypeBuilder<SubMesh>& type) {
    type.Field("first", &SubMesh::first).Field("count", &SubMesh::count).Field("topology", &SubMesh::topology);
}

// Content stores indices and weights as data. Here they are listed only for copies.
ENGINE_DESCRIBE(Mesh) {
    type.Field("vertices", &Mesh::vertices)
        .Field("subMeshes", &Mesh::subMeshes)
        .Field("bounds", &Mesh::bounds)
        .Field("bindposes", &Mesh::bindposes)
        .Field("indices", &Mesh::indices)
        .Field("boneWeights", &Mesh::boneWeights)
        .Data<&Mesh::RestoreData>();
}

Mesh::Mesh() = default;
Mesh::Mesh(const Mesh& other) { CopyFrom(other); }
Mesh::~Mesh() = default;

// Raises an error if either mesh was released. The buffers are not shared: both flags are raised,
// so this mesh uploads its own.
void Mesh::CopyFrom(const Mesh& other) {
    other.EnsureReadable();
    EnsureReadable();
    name = other.name;
    bindposes = other.bindposes;
    vertices = other.vertices;
    indices = other.indices;
    subMeshes = other.subMeshes;
    boneWeights = other.boneWeights;
    areVerticesNew = true;
    areIndicesNew = true;
    SetBounds(other.bounds);
}

void Mesh::EnsureReadable() const {
    if (isReleased) throw std::logic_error("the vertices of " + name + " were released");
}

// Vertices.

void Mesh::Write(VertexInput input, const float* from, uint32_t size, size_t count) {
    EnsureReadable();
    const bool arePositions = input == VertexInput::Position;
    if (!arePositions && count && count != vertices.GetCount())
        throw std::invalid_argument(std::to_string(count) + " values for the " + std::to_string(GetVertexCount()) + " vertices of " + name);
    const auto known = std::ranges::find(vertices.GetChannels(), input, &VertexChannel::input);
    const bool fits = count && known != vertices.GetChannels().end() && known->size >= size && count == vertices.GetCount();
    if (!fits) Arrange(input, size, count);
    if (count) vertices.Write(input, from, size);
    areVerticesNew = true;
}

// Makes room for an input without writing it. A channel is widened but never narrowed here, and a
// new one holds floats, except for colours, which take bytes.
void Mesh::Arrange(VertexInput input, uint32_t size, size_t count) {
    const bool arePositions = input == VertexInput::Position;
    std::vector<VertexChannel> channels(vertices.GetChannels().begin(), vertices.GetChannels().end());
    const auto channel = std::ranges::find(channels, input, &VertexChannel::input);
    if (!arePositions && !count)
        std::erase_if(channels, [&](const VertexChannel& channel) { return channel.input == input; });
    else if (channel == channels.end())
        channels.push_back({input, input == VertexInput::Color ? ChannelFormat::Byte : ChannelFormat::Float, static_cast<uint8_t>(size)});
    else
        channel->size = std::max(channel->size, static_cast<uint8_t>(size));
    const auto newCount = arePositions ? static_cast<uint32_t>(count) : vertices.GetCount();
    if (newCount != vertices.GetCount() || !std::ranges::equal(channels, vertices.GetChannels()))
        vertices.Arrange(std::move(channels), newCount);
    // The weights have to stay one a vertex. Added vertices get weights of zero.
    if (!boneWeights.empty()) boneWeights.resize(newCount);
}

void Mesh::SetVertexLayout(std::vector<VertexChannel> channels) {
    EnsureReadable();
    vertices.Arrange(std::move(channels), vertices.GetCount());
    areVerticesNew = true;
}

void Mesh::SetBoneWeights(std::vector<BoneWeight> weights) {
    if (!weights.empty() && weights.size() != vertices.GetCount())
        throw std::invalid_argument(std::to_string(weights.size()) + " bone weights for the " + std::to_string(GetVertexCount()) +
                                    " vertices of " + name);
    // `BoneWeight` promises the largest weight first, whatever order the caller used.
    for (BoneWeight& weight : weights) weight.Sort();
    boneWeights = std::move(weights);
    areVerticesNew = true;
}

std::vector<BoneShares> Mesh::GetBoneShares() const {
    std::vector<BoneShares> shares(boneWeights.begin(), boneWeights.end());
    // Without any weights this still gives one default element for each vertex.
    shares.resize(vertices.GetCount());
    return shares;
}

// Sub-meshes. Their indices follow each other.

const Mesh::SubMesh& Mesh::At(int subMesh) const {
    if (subMesh < 0 || subMesh >= GetSubMeshCount()) throw std::out_of_range(name + " has no sub-mesh " + std::to_string(subMesh));
    return subMeshes[static_cast<size_t>(subMesh)];
}

void Mesh::SetSubMeshCount(int count) {
    EnsureReadable();
    areIndicesNew = true;
    const auto end = static_cast<uint32_t>(indices.size());
    // New sub-meshes start empty at the end of the list, and a negative count means none. With
    // ranges of 6 and 3 indices, a third one starts at 9.
    subMeshes.resize(static_cast<size_t>(std::max(count, 0)), {end, 0});
    // Cuts off the indices of removed sub-meshes: keeping only the first of 6 and 3 leaves 6.
    indices.resize(subMeshes.empty() ? 0 : subMeshes.back().first + subMeshes.back().count);
}

std::vector<int> Mesh::GetTriangles() const {
    EnsureReadable();
    std::vector<int> list;
    for (const SubMesh& part : subMeshes)
        if (part.topology == MeshTopology::Triangles)
            list.insert(list.end(), indices.begin() + part.first, indices.begin() + part.first + part.count);
    return list;
}

void Mesh::SetTriangles(std::span<const int> list) {
    SetSubMeshCount(1);
    SetTriangles(list, 0);
}

std::vector<int> Mesh::GetIndices(int subMesh) const {
    EnsureReadable();
    const SubMesh& part = At(subMesh);
    return {indices.begin() + part.first, indices.begin() + part.first + part.count};
}

// Both checks, of the indices and of the sub-mesh, come before the first change, so a refused list
// leaves the mesh as it was.
void Mesh::SetIndices(std::span<const int> list, MeshTopology topology, int subMesh) {
    EnsureReadable();
    const auto outside = std::ranges::find_if(list, [&](int index) { return index < 0 || index >= GetVertexCount(); });
    if (outside != list.end())
        throw std::out_of_range("vertex " + std::to_string(*outside) + " of " + name + ", which has " + std::to_string(GetVertexCount()));
    auto& part = const_cast<SubMesh&>(At(subMesh));
    const auto start = indices.erase(indices.begin() + part.first, indices.begin() + part.first + part.count);
    indices.insert(start, list.begin(), list.end());
    part.count = static_cast<uint32_t>(list.size());
    part.topology = topology;
    areIndicesNew = true;
    // Moves the later ranges to close up again. If sub-mesh 0 grows from 6 to 9 indices, sub-mesh
    // 1 now starts at 9.
    for (size_t next = static_cast<size_t>(subMesh) + 1; next < subMeshes.size(); ++next)
        subMeshes[next].first = subMeshes[next - 1].first + subMeshes[next - 1].count;
    RecalculateBounds();
}

// The box.

void Mesh::SetBounds(const Bounds& box) {
    bounds = box;
    // The id is added at each call, so a mesh can be listed more than once.
    resized.push_back(GetInstanceID());
}

void Mesh::RecalculateBounds() {
    const std::vector<Vector3> positions = GetVertices();
    if (positions.empty()) return SetBounds({});
    Vector3 smallest = positions[0], largest = positions[0];
    for (const Vector3& position : positions) smallest = Maths::Min(smallest, position), largest = Maths::Max(largest, position);
    SetBounds(Bounds::FromMinMax(smallest, largest));
}

void Mesh::Clear() {
    // Clearing does not need the old vertices, so a released mesh can be cleared and filled again.
    isReleased = false;
    vertices = {};
    areVerticesNew = true;
    areIndicesNew = true;
    indices.clear();
    subMeshes.assign(1, {});
    boneWeights.clear();
    bindposes.clear();
    SetBounds({});
}

// On the card.

void Mesh::FindDrawable() {
    canDraw.clear();
    for (const SubMesh& part : subMeshes) {
        // Added up in `size_t`, as the sum could wrap around in 32 bits. It is tested first
        // because `subspan` must not reach beyond the list.
        const bool isWhole = size_t{part.first} + part.count <= indices.size(); // unless it is the copy of a released mesh
        const auto isThere = [&](uint32_t index) { return index < vertices.GetCount(); };
        canDraw.push_back(isWhole && std::ranges::all_of(std::span(indices).subspan(part.first, part.count), isThere));
        if (!canDraw.back()) Debug::LogError("[Mesh]Upload, " + name + " names vertices that it does not have any more", this);
    }
}

// Must run before `isReleased` is set, since it reads the vertices and indices. `FindDrawable`
// follows any change: fewer vertices can spoil indices that were valid when they were set.
void Mesh::Upload() {
    if (!areVerticesNew && !areIndicesNew) return;
    if (!buffers) buffers = std::make_unique<MeshBuffers>();
    if (areVerticesNew) buffers->SetVertices(vertices, boneWeights.empty() ? std::vector<BoneShares>() : GetBoneShares());
    if (areIndicesNew) buffers->SetIndices(indices, HasShortIndices(vertices));
    FindDrawable();
    areVerticesNew = areIndicesNew = false;
}

void Mesh::UploadMeshData(bool release) {
    EnsureReadable();
    Upload();
    if (!release || !boneWeights.empty()) return;
    isReleased = true;
    // The flags are down after the upload, so later draws use the buffers and never look for the
    // dropped data. The sub-meshes stay, as `GetGeometry` needs their ranges.
    vertices.Drop();
    indices = {};
}

Geometry Mesh::GetGeometry(int subMesh) {
    Upload();
    if (subMesh < 0 || subMesh >= GetSubMeshCount() || !canDraw[static_cast<size_t>(subMesh)]) return {};
    const SubMesh& part = subMeshes[static_cast<size_t>(subMesh)];
    // 1 and 4 are GL_LINES and GL_TRIANGLES.
    return {buffers->VertexArray(), buffers->IndexType(), part.topology == MeshTopology::Lines ? 1u : 4u, part.first, part.count};
}

// Order: the streams, the indices (of 16 bits if that is enough), the bone weights.
std::string Mesh::Pack(const VertexStreams& vertices, std::span<const uint32_t> indices, std::span<const BoneWeight> weights) {
    std::string data;
    const auto append = [&](const auto& list) { data.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(list[0])); };
    append(vertices.GetBytes(0));
    append(vertices.GetBytes(1));
    // `RestoreData` makes the same choice from the vertex count, so the width of the indices is
    // not stored.
    if (HasShortIndices(vertices))
        append(std::vector<uint16_t>(indices.begin(), indices.end()));
    else
        append(indices);
    append(weights);
    return data;
}

// The sub-meshes must have been restored already, as the end of the last one gives the number of
// indices: first 6 and count 3 mean 9. What remains after the indices is read as bone weights.
void Mesh::RestoreData(std::span<const std::byte> data) {
    data = vertices.Restore(data);
    const auto take = [&](auto list, size_t count) {
        const size_t size = count * sizeof(list[0]);
        // Checked before resizing, so that a wrong count does not ask for memory that the data
        // could never fill.
        if (size > data.size()) throw std::runtime_error("damaged mesh");
        list.resize(count);
        if (size) std::memcpy(list.data(), data.data(), size);
        data = data.subspan(size);
        return list;
    };
    const size_t count = subMeshes.empty() ? 0 : subMeshes.back().first + subMeshes.back().count;
    if (HasShortIndices(vertices)) {
        const auto shorts = take(std::vector<uint16_t>(), count);
        indices.assign(shorts.begin(), shorts.end());
    } else
        indices = take(std::vector<uint32_t>(), count);
    boneWeights = take(std::vector<BoneWeight>(), data.size() / sizeof(BoneWeight));
    // An index or range that leads outside would make later reads leave their lists, so such a
    // mesh is refused while loading.
    const bool isSound =
        std::ranges::all_of(indices, [&](uint32_t index) { return index < vertices.GetCount(); }) &&
        std::ranges::all_of(subMeshes, [&](const SubMesh& part) { return size_t{part.first} + part.count <= indices.size(); });
    if (!isSound) throw std::runtime_error("damaged mesh");
}

size_t Mesh::MemorySize() const {
    size_t size = 0;
    for (const VertexChannel& channel : vertices.GetChannels()) size += size_t{channel.GetBytes()} * vertices.GetCount();
    // Counted from the sub-meshes, because the index list is empty after a release.
    for (const SubMesh& part : subMeshes) size += size_t{part.count} * (HasShortIndices(vertices) ? 2 : 4);
    return size;
}

} // namespace Engine
