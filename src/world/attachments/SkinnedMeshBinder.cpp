/*
 * Collects skinned parts, points them at the bones of one skeleton by name and can merge them into
 * a single skinned mesh with one atlas. AddRenderer fills the list, Bind builds the name table and
 * replaces the bones, and CombineSkinedMeshes then reads both. The merge depends on Bind having
 * run, since it takes the bones from the renderers and looks up the roots of rigid parts in the
 * table. MergedMesh gathers bones, weights and texture numbers part by part before it makes the
 * mesh.
 */
#include "world/attachments/SkinnedMeshBinder.h"

#include "core/log/LogSystem.h"
#include "engine/graphics/Material.h"
#include "world/attachments/TextureCombiner.h"

#include <algorithm>

namespace Kestrom {

static const Logger& logger = LogSystem::GetLogger("SkinnedMeshBinder");

void SkinnedMeshBinder::AddRenderer(SkinnedMeshRenderer& renderer, std::vector<Ref<Transform>> bones, Transform* root) {
    combineItems.push_back({&renderer, std::move(bones), root});
}

void SkinnedMeshBinder::AddBones(Transform& bone) {
    // The table is keyed by name, so a second bone of the same name would make the lookup
    // ambiguous.
    if (!boneTable.try_emplace(bone.GetName(), &bone).second) throw std::invalid_argument("two bones are named " + bone.GetName());
    for (const Ref<SceneObject>& child : bone.Children()) AddBones(*child->transform);
}

Transform* SkinnedMeshBinder::FindBone(std::string_view name) const {
    const auto found = boneTable.find(name);
    return found == boneTable.end() ? nullptr : found->second.Get();
}

void SkinnedMeshBinder::Bind(Transform& rootBone) {
    boneTable.clear();
    AddBones(rootBone);
    skeleton = &rootBone;
    for (const CombineItem& item : combineItems) {
        if (!item.renderer) continue;
        std::vector<Ref<Transform>> bones;
        for (const Ref<Transform>& own : item.bones) {
            const std::string name = own ? own->GetName() : "";
            // A bone that isn't found still takes its slot as null. Skipping it would shift the
            // bones after it, and the weights of the mesh refer to them by position.
            bones.push_back(FindBone(name));
            if (!bones.back()) logger.LogWarning("Can not find the bone: " + name);
        }
        item.renderer->bones = std::move(bones);
        item.renderer->rootBone = skeleton;
    }
}

bool SkinnedMeshBinder::HasRoot(const CombineItem& item) const {
    if (!item.root || FindBone(item.root->GetName())) return true;
    logger.LogError("The bone {0} is not existed.", item.root->GetName());
    return false;
}

namespace {

// Parts keep their vertices and bind poses, so that the merged mesh moves as they did, however the figure stands meanwhile. A bone that two
// parts were bound to in different poses stands there twice.
struct MergedMesh {
    const Transform& target;
    std::vector<Ref<Transform>> bones = {};
    std::vector<Matrix4x4> bindposes = {};
    std::vector<BoneWeight> weights = {};
    std::vector<Mesh::Part> parts = {};
    std::vector<size_t> pictures = {}; // of each vertex

    // Returns the place of the pair of bone and bind pose, adding it if it is new. Parts bound to
    // a bone in the same pose thus share one entry.
    int Bone(Transform* bone, const Matrix4x4& bindpose) {
        for (size_t i = 0; i < bones.size(); ++i)
            if (bones[i] == bone && bindposes[i] == bindpose) return static_cast<int>(i);
        bones.emplace_back(bone);
        bindposes.push_back(bindpose);
        return static_cast<int>(bones.size()) - 1;
    }

    void Add(const SkinnedMeshRenderer& renderer, Transform* root, size_t picture) {
        Mesh& mesh = *renderer.GetSharedMesh();
        const Transform& own = *renderer.transform;
        // Leads from the space of the part to that of the target, as both stand at this moment.
        const Matrix4x4 fromPart = target.WorldToLocal() * own.LocalToWorld();
        std::vector<int> places;
        for (size_t i = 0; i < mesh.bindposes.size(); ++i) {
            Transform* bone = i < renderer.bones.size() ? renderer.bones[i].Get() : nullptr;
            // Without a bone the entry is null, and its pose carries the part's present offset
            // from the target instead.
            places.push_back(bone ? Bone(bone, mesh.bindposes[i]) : Bone(nullptr, fromPart * mesh.bindposes[i]));
        }
        // The pose puts the part's origin on the root and keeps the part's present rotation; its
        // own position and scale don't count. Without a root the part stays where it is relative
        // to the target.
        const int rigid = root ? Bone(root, root->WorldToLocal() * Matrix4x4::TRS(root->GetPosition(), own.GetRotation(), Vector3::one))
                               : Bone(nullptr, fromPart);

        std::vector<BoneWeight> moved = mesh.GetBoneWeights();
        // A mesh without weights gets an entry for each vertex here, which the loop can then bind
        // to the rigid bone.
        moved.resize(static_cast<size_t>(mesh.GetVertexCount()));
        for (BoneWeight& weight : moved) {
            // A vertex without a positive first weight is given wholly to bone -1, which the next
            // line turns into the rigid one.
            if (!(weight.weights[0] > 0)) weight = {{-1}, {1}};
            // Translates the part's bone numbers into merged ones. With `places` 4, 5, 9, bone 1
            // becomes 5, while -1 or 3 becomes `rigid`.
            for (int32_t& bone : weight.bones) bone = bone >= 0 && bone < std::ssize(places) ? places[static_cast<size_t>(bone)] : rigid;
        }
        // Each sub-mesh is a part of its own with a full copy of the weights, so 100 vertices in 2
        // sub-meshes add 200 entries to `weights` and `pictures`.
        for (int subMesh = 0; subMesh < mesh.GetSubMeshCount(); ++subMesh) {
            parts.push_back({&mesh, subMesh, Matrix4x4::identity});
            weights.insert(weights.end(), moved.begin(), moved.end());
            pictures.insert(pictures.end(), moved.size(), picture);
        }
    }

    Ref<Mesh> Make(std::span<const Rect> places) const {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->name = "Combined Skin Mesh";
        mesh->CombineMeshes(parts);
        std::vector<Vector2> coordinates = mesh->Get<Vector2>(VertexInput::UV0);
        for (size_t i = 0; i < coordinates.size(); ++i) {
            const Rect& place = places[pictures[i]];
            // With a place at x 0.25 and width 0.5, a coordinate of 1 becomes 0.75.
            coordinates[i] = {coordinates[i].x * place.width + place.x, coordinates[i].y * place.height + place.y};
        }
        if (!coordinates.empty()) mesh->Set<Vector2>(VertexInput::UV0, coordinates);
        mesh->SetBoneWeights(weights);
        mesh->bindposes = bindposes;
        mesh->RecalculateBounds();
        return mesh;
    }
};

} // namespace

void SkinnedMeshBinder::CombineSkinedMeshes(SceneObject& target) {
    MergedMesh merged{*target.transform};
    std::vector<Texture*> textures;
    Ref<Material> look;
    std::optional<Bounds> box;
    for (const CombineItem& item : combineItems) {
        if (!item.renderer || !item.renderer->GetSharedMesh() || !HasRoot(item)) continue;
        SkinnedMeshRenderer& renderer = *item.renderer;
        Material* material = renderer.GetSharedMaterial();
        Texture* texture = material ? material->GetMainTexture() : nullptr;
        // The look comes from the first part with a main texture or, if there is none, from the
        // first with a material.
        if (!look || (texture && !look->GetMainTexture())) look = material;
        // The number of textures so far is the index that this part's texture takes on the next
        // line, so the two must stay together.
        merged.Add(renderer, item.root ? FindBone(item.root->GetName()) : nullptr, textures.size());
        textures.push_back(texture);
        if (box)
            box->Encapsulate(renderer.localBounds);
        else
            box = renderer.localBounds;
        // Switched off first, so that the part isn't drawn beside the merged mesh while its object
        // waits for destruction.
        renderer.SetEnabled(false);
        Destroy(renderer.sceneObject);
    }
    if (!box) return;

    auto [atlas, places] = TextureCombiner::Instance().Combine(textures);
    const float border = 0.5f / static_cast<float>(atlas->width); // so that neighbours don't bleed in
    for (Rect& place : places) place = {place.x + border, place.y + border, place.width - 2 * border, place.height - 2 * border};
    auto* whole = target.AddComponent<SkinnedMeshRenderer>();
    whole->SetSharedMesh(merged.Make(places).Get());
    whole->bones = merged.bones;
    whole->rootBone = skeleton;
    whole->localBounds = *box;
    // A copy, as the atlas would otherwise replace the texture in the material that the part
    // shares with others.
    const Ref<Material> material = look ? New<Material>(*look) : New<Material>();
    material->SetMainTexture(atlas.Get());
    whole->SetMaterial(material.Get());
    combineItems.clear();
}

} // namespace Kestrom
