#include "builder/bakes/Bake.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/text/Text.h"
#include "engine/scene/Transform.h"
#include "render/modules/clusters/SRPCluster.h"

#include <algorithm>
#include <bit>
#include <map>
#include <meshoptimizer.h>
#include <ranges>
#include <set>

namespace Builder {

using namespace SrpEngine::Cluster;

namespace {

constexpr const char* shaderPath = "shaders/culling/Standard_Cluster.shader";

// Returns the members of the uniform block with a material's values: vectors first, then numbers.
std::vector<std::pair<std::string, bool>> ReadMembers(const std::string& shaderText) {
    std::vector<std::pair<std::string, bool>> members;
    // If the name is missing, `start` and `end` become npos as well, because a search from npos
    // finds nothing. So the check of `end` covers all three searches.
    const size_t name = shaderText.find("uniform ClusterPerMaterial"), start = shaderText.find('{', name),
                 end = shaderText.find('}', start);
    if (end == std::string::npos) return members;
    std::string block;
    // Line comments must go before the lines are joined, or a semicolon in one would split a
    // statement. The lines are joined without a space, so a type and its first member have to
    // stand on the same line.
    for (const std::string_view line : Split(std::string_view(shaderText).substr(start + 1, end - start - 1), '\n'))
        block += Trim(line.substr(0, line.find("//")));
    for (const std::string_view statement : Split(block, ';')) {
        const bool isVector = statement.starts_with("vec4 ");
        // "vec4 _A, _B" gives `_A` and `_B`, both as vectors, and "float _C" gives `_C` as a
        // number. A statement without a space yields nothing. The order of declaration is kept,
        // and `MakeBatch` writes the values in that order.
        for (const std::string_view member : Split(statement.substr(std::min(statement.find(' '), statement.size())), ','))
            if (!Trim(member).empty()) members.emplace_back(Trim(member), isVector);
    }
    return members;
}

// Packs two numbers as signed 16-bit fractions of `scale`, the first in the lower half. Pack(0.5,
// -1, 1) gives 0x4000 and 0x8001, together 0x80014000. Values beyond the scale are clamped, and
// `scale` must not be 0. The cast through `uint16_t` keeps the sign bits of the low half out of
// the high one.
uint32_t Pack(float low, float high, float scale) {
    const auto half = [scale](float value) {
        return static_cast<uint32_t>(
            static_cast<uint16_t>(static_cast<int16_t>(std::lround(std::clamp(value / scale, -1.0f, 1.0f) * 32767))));
    };
    return half(low) | half(high) << 16;
}

// Packs a direction as a point on an unfolded octahedron.
uint32_t PackDirection(const Vector3& direction) {
    // Afterwards the absolute values of x, y and z add up to 1, so x and y are enough to find z,
    // except for its sign. The lower limit keeps a zero vector from dividing by 0; it packs as 0.
    const Vector3 n = direction / std::max(std::abs(direction.x) + std::abs(direction.y) + std::abs(direction.z), 1e-6f);
    // Directions with a negative z are folded outwards into the corners of the square, which tells
    // them from those with a positive z. (0, 0, -1) becomes (1, 1), while (0, 0, 1) stays at (0,
    // 0).
    const auto fold = [&n](float value, float other) { return n.z >= 0 ? value : (1 - std::abs(other)) * (value >= 0 ? 1.0f : -1.0f); };
    return Pack(fold(n.x, n.y), fold(n.y, n.x), 1);
}

// Collects the clusters of one bake. Use it once: `Add` for each renderer, then `Finish`, then
// take `data`. It keeps a reference to the scene, which has to outlive it.
class ClusterBake {
public:
    const Ref<ClusterData> data = New<ClusterData>();

    // `members` is read from `wholeShader`, so that field must stay declared before it: fields are
    // initialized in the order of their declaration.
    ClusterBake(const FinishedScene& scene, Shader& standIn)
        : scene(scene), clusterShader(&standIn), wholeShader(scene.Load(standIn)), members(ReadMembers(wholeShader->text)) {}

    // Returns false if clusters can't draw the object.
    bool Add(const MeshRenderer& renderer, Mesh& meshStandIn) {
        // All materials are checked before the first table grows, so a refused object leaves no
        // row behind. `IsStandard` also fills `materials`, which the code below and `MakeBatch`
        // read without checking.
        for (const Ref<Material>& material : renderer.GetSharedMaterials())
            if (!material || !IsStandard(*material)) return false;
        const MeshPlace& place = Place(meshStandIn);
        // The object's number is its index in both object lists, which therefore have to grow
        // together. `Cut` writes it into each cluster.
        const int object = static_cast<int>(data->clusterPerObjectDataCSList.size());
        const Matrix4x4 matrix = renderer.transform->LocalToWorld();
        data->clusterPerObjectDataCSList.push_back({matrix, place.firstVertex});
        // The first part stays empty until `Finish` copies the finished row into it. An object
        // without a lightmap has a negative index, which becomes 0 here; the batch records whether
        // a lightmap is used.
        data->clusterPerObjectDataVSList.push_back({{}, std::max(renderer.lightmapIndex, 0), renderer.lightmapScaleOffset});
        // Surplus materials or submeshes are left out: with two materials and three submeshes, the
        // third submesh gets no clusters.
        const size_t parts = std::min(renderer.GetSharedMaterials().size(), static_cast<size_t>(place.mesh->GetSubMeshCount()));
        for (size_t part = 0; part < parts; ++part) {
            Material& material = *renderer.GetSharedMaterials()[part];
            const bool hasBacks = materials[&material]->GetFloat(ClusterShaderAtrribute::CullModeName) != 2;
            // One material can need up to four batches, since mirrored objects and those with a
            // lightmap are kept apart from the others.
            const BatchKey key = {&material, matrix.Mirrors(), renderer.lightmapIndex >= 0};
            // A new key gets the index that its batch is about to have, so the batch must be
            // appended before the next lookup.
            const auto [batch, isNew] = batchNumbers.try_emplace(key, batches.size());
            if (isNew) batches.push_back({MakeBatch(key), {}});
            Cut(*place.mesh, static_cast<int>(part), object, batches[batch->second].pieces, hasBacks);
        }
        return true;
    }

    // Writes the clusters in the order of their batches.
    void Finish() {
        std::vector<int> indices;
        auto& clusters = data->clusterDataCSList;
        // Each batch becomes one unbroken run of clusters. With batches of 3 and 2 pieces, the
        // offsets are 0 and 3, and cluster 4 has slot 1 in the second batch.
        for (Batch& batch : batches) {
            batch.data.batchIndex = static_cast<int>(data->clusterBatchList.size());
            batch.data.bufferOffset = static_cast<int>(clusters.size());
            batch.data.batchClusterCount = static_cast<int>(batch.pieces.size());
            for (Piece& piece : batch.pieces) {
                piece.cluster.id = static_cast<int>(clusters.size());
                piece.cluster.batchIndex = batch.data.batchIndex;
                piece.cluster.batchSlot = piece.cluster.id - batch.data.bufferOffset;
                clusters.push_back(piece.cluster);
                indices.insert(indices.end(), piece.corners.begin(), piece.corners.end());
            }
            data->clusterBatchList.push_back(batch.data);
        }
        // Going backwards, the last write to an object comes from its lowest cluster: one with
        // clusters 4, 5 and 9 ends up with 4. The offset of the indices is a plain product because
        // `Cut` gives each piece the same number of corners.
        for (const ClusterPerClusterDataCS& cluster : clusters | std::views::reverse) {
            ClusterPerObjectDataCS& object = data->clusterPerObjectDataCSList[static_cast<size_t>(cluster.objectIndex)];
            object.clusterBufferOffset = cluster.id;
            object.indicesBufferOffset = cluster.id * ClusterCore::ClusterIndicesCount;
        }
        // This copy has to follow the loop above, or the rows would miss their offsets.
        for (size_t i = 0; i < data->clusterPerObjectDataCSList.size(); ++i)
            data->clusterPerObjectDataVSList[i].object = data->clusterPerObjectDataCSList[i];
        if (scene.settings)
            for (const LightmapData& lightmap : scene.settings->lightmaps) data->lightmapAtlas.push_back(lightmap.lightmapColor);
        data->textAsset = New<TextAsset>();
        // The packed mesh goes into the scene's notes, with the new text asset as its key.
        scene.notes.data[data->textAsset.Get()] = WriteMesh(indices);
    }

private:
    // `WriteMesh` takes this apart by position, so new or reordered fields must be changed there
    // too.
    struct Corner {
        Vector3 position, normal;
        Vector4 tangent;
        Vector2 uv, lightmapUv;
    };
    // The loaded mesh, and where its vertices begin in `vertices`.
    struct MeshPlace {
        Ref<Mesh> mesh;
        int firstVertex;
    };
    // A cluster with its corners, as vertex numbers within its own mesh. Its id, batch and slot
    // are set in `Finish`.
    struct Piece {
        ClusterPerClusterDataCS cluster;
        std::vector<int> corners;
    };
    struct Batch {
        ClusterBatchItemData data;
        std::vector<Piece> pieces;
    };
    struct BatchKey {
        Material* material;
        bool isMirrored, hasLightmap;
        auto operator<=>(const BatchKey&) const = default;
    };
    using AtlasKey = std::tuple<int, int, TextureFormat, int, TextureWrapMode, FilterMode>;

    const FinishedScene& scene;
    const Ref<Shader> clusterShader, wholeShader;
    const std::vector<std::pair<std::string, bool>> members;
    std::vector<Corner> vertices;
    std::map<const Mesh*, MeshPlace> meshes; // this map and the next use stand-ins as keys
    std::map<const Material*, Ref<Material>> materials;
    std::map<BatchKey, size_t> batchNumbers;
    std::vector<Batch> batches;
    // Gives the index in `data->clusterTextureAtlas` for each set of texture properties.
    std::map<AtlasKey, size_t> atlasNumbers;

    // Loads a material on first use and keeps it, even if its shader turns out not to fit. It fits
    // if its shader's name plus the suffix is the name of the cluster shader.
    bool IsStandard(Material& standIn) {
        Ref<Material>& material = materials[&standIn];
        if (!material) {
            material = scene.Load(standIn);
            const Ref<Shader> shader = material && material->GetShader() ? scene.Load(*material->GetShader()) : nullptr;
            if (material) material->SetShader(shader.Get()); // to get its defaults
        }
        return material && material->GetShader() && material->GetShader()->name + ClusterCore::ShanderNameSuffix == wholeShader->name;
    }

    // Appends a mesh's vertices when it is first seen. Later objects with the same mesh get the
    // same place, so they add no vertices.
    const MeshPlace& Place(Mesh& standIn) {
        const auto [known, isNew] = meshes.try_emplace(&standIn);
        if (!isNew) return known->second;
        known->second = {scene.Load(standIn), static_cast<int>(vertices.size())};
        const Mesh& mesh = *known->second.mesh;
        const std::vector<Vector3> positions = mesh.GetVertices(), normals = mesh.Get<Vector3>(VertexInput::Normal);
        const std::vector<Vector4> tangents = mesh.Get<Vector4>(VertexInput::Tangent);
        const std::vector<Vector2> uvs = mesh.Get<Vector2>(VertexInput::UV0), lightmapUvs = mesh.Get<Vector2>(VertexInput::UV1);
        // Missing attributes get defaults, so that each vertex has all fields. An attribute that
        // is present must have an entry for each position.
        for (size_t i = 0; i < positions.size(); ++i)
            vertices.push_back({positions[i], normals.empty() ? Vector3::up : normals[i],
                                tangents.empty() ? Vector4{1, 0, 0, 1} : tangents[i], uvs.empty() ? Vector2() : uvs[i],
                                lightmapUvs.empty() ? Vector2() : lightmapUvs[i]});
        return known->second;
    }

    // Where back faces are visible, no cluster is skipped for facing away.
    static void Cut(const Mesh& mesh, int part, int object, std::vector<Piece>& pieces, bool hasBacks) {
        constexpr size_t mostVertices = ClusterCore::ClusterIndicesCount, mostTriangles = ClusterCore::ClusterTriangleCount;
        const std::vector<Vector3> positions = mesh.GetVertices();
        const std::vector<int> from = mesh.GetIndices(part);
        const std::vector<unsigned> indices(from.begin(), from.end());
        // The bound is the worst case, and the buffers for corners and triangles are sized by it.
        // `meshopt_buildMeshlets` returns the real number, to which the list is then cut.
        std::vector<meshopt_Meshlet> meshlets(meshopt_buildMeshletsBound(indices.size(), mostVertices, mostTriangles));
        std::vector<unsigned> corners(meshlets.size() * mostVertices);
        std::vector<unsigned char> triangles(meshlets.size() * mostTriangles * 3);
        // The last argument weighs clusters that face one way against compact ones: 0 would ignore
        // the facing.
        meshlets.resize(meshopt_buildMeshlets(meshlets.data(), corners.data(), triangles.data(), indices.data(), indices.size(),
                                              &positions[0].x, positions.size(), sizeof(Vector3), mostVertices, mostTriangles, 0.5f));
        for (const meshopt_Meshlet& meshlet : meshlets) {
            // Triangles reach their vertices in two steps: `places` holds positions in `own`, and
            // `own` holds vertex numbers of the mesh. With `own` 7, 9, 12 and `places` 0, 2, 1,
            // the corners are 7, 12, 9.
            const unsigned* own = &corners[meshlet.vertex_offset];
            const unsigned char* places = &triangles[meshlet.triangle_offset];
            Piece piece;
            Vector3 low = positions[own[0]], high = low;
            for (size_t i = 0; i < size_t{meshlet.triangle_count} * 3; ++i) {
                const Vector3& position = positions[own[places[i]]];
                low = Maths::Min(low, position), high = Maths::Max(high, position);
                piece.corners.push_back(static_cast<int>(own[places[i]]));
            }
            // Fills the piece up to the fixed size with its last corner. After a triangle 7, 12, 9
            // come 9, 9, 9 and so on: triangles without area, which draw nothing.
            piece.corners.resize(mostVertices, piece.corners.back());
            const meshopt_Bounds bounds =
                meshopt_computeMeshletBounds(own, places, meshlet.triangle_count, &positions[0].x, positions.size(), sizeof(Vector3));
            const auto& axis = bounds.cone_axis;
            // The box is in the mesh's own space, as half sizes around its middle: from (0, 0, 0)
            // to (4, 2, 0) gives the center (2, 1, 0) and the extents (2, 1, 0). A cutoff of 1 is
            // also what meshoptimizer gives a cone that is too wide to be of use.
            piece.cluster = {.objectIndex = object,
                             .center = (low + high) / 2,
                             .extents = (high - low) / 2,
                             .coneNormal = {axis[0], axis[1], axis[2]},
                             .sinConeAngle = hasBacks ? 1 : bounds.cone_cutoff};
            pieces.push_back(std::move(piece));
        }
    }

    ClusterBatchItemData MakeBatch(const BatchKey& key) {
        // `Add` has already loaded this through `IsStandard`, so the lookup finds an entry.
        const Material& material = *materials[key.material];
        ClusterBatchItemData batch{.isLightmapOn = key.hasLightmap,
                                   .renderQueue = material.GetRenderQueue(),
                                   .oddNegativeScaling = key.isMirrored,
                                   .shader = clusterShader,
                                   .keywords = material.GetShaderKeywords(),
                                   .material = key.material,
                                   .look = New<Material>(material)};
        // Only the copy changes its shader. The loaded material may serve further batches, and
        // `DefaultOf` needs the defaults of its own shader.
        batch.look->SetShader(clusterShader.Get());
        for (const std::string_view state : ClusterShaderAtrribute::StateNames) {
            batch.materialStateNames.emplace_back(state);
            batch.materialStateList.push_back(material.GetFloat(state));
        }
        // The values are laid end to end, four floats for a vector and one for a number: a vector
        // followed by two numbers takes six floats, the numbers being at 4 and 5.
        for (const auto& [member, isVector] : members) {
            Vector4 value = material.GetVector(member);
            if (member.ends_with(ClusterShaderAtrribute::TextureTranformSuffix)) { // all maps use the first one's tiling
                const Vector2 scale = material.GetTextureScale("_MainTex"), offset = material.GetTextureOffset("_MainTex");
                value = {scale.x, scale.y, offset.x, offset.y};
            } else if (member.ends_with(ClusterShaderAtrribute::TextureIndexSuffix)) {
                batch.textureNames.push_back(member.substr(0, member.size() - ClusterShaderAtrribute::TextureIndexSuffix.size()));
                batch.texturePositions.push_back(PlaceTexture(material, batch.textureNames.back()));
                // Only the picture's number goes into the properties. The atlas number stays in
                // `texturePositions`, which runs parallel to `textureNames`.
                value.x = batch.texturePositions.back().y;
            }
            // Relies on the four floats of a `Vector4` lying side by side, starting with x.
            batch.materialProperties.insert(batch.materialProperties.end(), &value.x, &value.x + (isVector ? 4 : 1));
        }
        return batch;
    }

    // Returns the built-in texture that a shader reads where a material has none.
    static std::string DefaultOf(const Material& material, PropertyName name) {
        constexpr const char* names[] = {"white", "black", "gray", "red", "bump"}; // as `DefaultTexture`
        // A texture that the shader doesn't declare counts as white.
        const ShaderValues::Value* declared = material.GetShader()->Defaults().Find(name.id);
        return names[declared ? static_cast<size_t>(declared->otherwise) : 0];
    }

    // Returns the number of the atlas, and that of the picture in it.
    Vector2 PlaceTexture(const Material& material, PropertyName name) {
        auto* texture = Cast<Texture2D>(material.GetTexture(name));
        const Ref<Texture2D> whole = texture ? scene.Load(*texture) : nullptr;
        // An empty name marks an ordinary picture. A built-in one is known by its name, whether
        // the material refers to it or lacks a texture.
        const std::string builtIn = whole ? ClusterCore::GetDefualtTextureName(whole.Get()) : DefaultOf(material, name);
        const Texture2D& model = whole ? *whole : *ClusterCore::GetDefaultTexture(builtIn);
        // Pictures share an atlas only if all six properties agree. Two of the same size and
        // format but with different wrap modes go into two atlases.
        const AtlasKey key = {model.width, model.height, model.format, model.mipmapCount, model.wrapMode, model.filterMode};
        const auto [number, isNew] = atlasNumbers.try_emplace(key, data->clusterTextureAtlas.size());
        if (isNew) data->clusterTextureAtlas.push_back({model.wrapMode, model.filterMode, {}, {}});
        ClusterTextureAtlas& atlas = data->clusterTextureAtlas[number->second];
        size_t slice = 0;
        const Ref<Texture2D> picture = builtIn.empty() ? Ref<Texture2D>(texture) : nullptr;
        // A picture used by several materials takes one slice. Both lists must be compared:
        // built-in entries all have a null picture and differ by name, ordinary ones all have an
        // empty name and differ by picture.
        while (slice < atlas.subTextures.size() && (atlas.subTextures[slice] != picture || atlas.defaultTextureNames[slice] != builtIn))
            ++slice;
        if (slice == atlas.subTextures.size()) {
            atlas.subTextures.push_back(picture);
            atlas.defaultTextureNames.push_back(builtIn);
        }
        return {static_cast<float>(number->second), static_cast<float>(slice)};
    }

    std::string WriteMesh(const std::vector<int>& indices) const {
        // Both sets of coordinates share one scale, the largest absolute value in them. If that is
        // 4, a coordinate of 1 is stored as 8192, and steps are about 0.00012 wide. If all are 0,
        // the scale becomes 1, since `Pack` divides by it.
        float uvScale = 0;
        for (const Corner& corner : vertices)
            for (const Vector2& uv : {corner.uv, corner.lightmapUv}) uvScale = std::max({uvScale, std::abs(uv.x), std::abs(uv.y)});
        uvScale = uvScale > 0 ? uvScale : 1;
        std::vector<uint32_t> words;
        const auto bits = [](float number) { return std::bit_cast<uint32_t>(number); };
        // Each vertex takes eight words: three for the position as plain floats, one each for
        // normal, tangent and the two coordinates, and one that is 1 if the tangent's w is
        // negative, else 0.
        for (const auto& [position, normal, tangent, uv, lightmapUv] : vertices)
            words.insert(words.end(), {bits(position.x), bits(position.y), bits(position.z), PackDirection(normal),
                                       PackDirection({tangent.x, tangent.y, tangent.z}), Pack(uv.x, uv.y, uvScale),
                                       Pack(lightmapUv.x, lightmapUv.y, uvScale), tangent.w < 0});
        return ClusterFileStreamReader::Write({static_cast<uint32_t>(vertices.size()), 1, uvScale, indices, words});
    }
};

// Recognizes the component by the address of its `clusterData`, which is the field being baked.
// Returns null if the field belongs to something else.
SRPCluster* FindOwner(const FinishedScene& scene, const void* field) {
    for (const Ref<SceneObject>& root : scene.roots)
        for (SRPCluster* owner : root->GetComponentsInChildren<SRPCluster>(true))
            if (&owner->clusterData == field) return owner;
    return nullptr;
}

} // namespace

// Cuts everything visible below a root into clusters. The originals stay, for other cameras and for devices that can't draw clusters.
void BakeClusters(const Authored& parameters, const FinishedScene& scene, void* field) {
    const Authored path = parameters["root"];
    const Transform* root = path->is_string() ? scene.Find(path->get<std::string>()) : nullptr;
    if (!root) return parameters.Error("expected \"root\", the path of an object in this scene");
    const Ref<Object> shader = scene.refer(shaderPath, parameters, Shader::StaticType());
    if (!shader) return;
    SRPCluster* owner = FindOwner(scene, field);
    if (!owner) return parameters.Error("it belongs into a `SRPCluster`");
    ClusterBake bake(scene, static_cast<Shader&>(*shader));
    const auto toSet = [](const std::vector<SceneObject*>& list) { return std::set<const SceneObject*>(list.begin(), list.end()); };
    const std::set<const SceneObject*> active = toSet(scene.FindActive()), still = toSet(FinishedScene::FindStill(*root));
    for (MeshRenderer* renderer : root->GetComponentsInChildren<MeshRenderer>(true)) {
        const auto* filter = renderer->GetComponent<MeshFilter>();
        // Renderers that show nothing are passed over without an error, even if they move or have
        // other materials.
        if (!active.contains(renderer->sceneObject) || !renderer->GetEnabled() || !filter || !filter->GetSharedMesh()) continue;
        // `Add` runs only for objects that stand still, so a moving one leaves nothing in the
        // tables.
        if (!still.contains(renderer->sceneObject) || !bake.Add(*renderer, *filter->GetSharedMesh()))
            path.Error(renderer->sceneObject->name + " moves, or has other materials than VukStandard: it cannot stand below this root");
        owner->clusterRenderers.emplace_back(renderer);
    }
    bake.Finish();
    // The component gets its data last, when `Finish` has completed all tables.
    owner->clusterData = bake.data;
}

} // namespace Builder
