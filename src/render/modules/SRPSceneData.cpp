/*
 * Turns the numeric keys of scene data into transforms and remembers the outcome.
 * `SRPSceneData::GetTransform` splits a key into group and index, then walks the path found there
 * from the given root, child by child. `SceneThings` puts a cache before this: the first request
 * for a key goes through `Find`, which also records where the thing stood and whether it is a
 * wall. `GetPlace` and `IsWall` read that cache with `at`, so `GetTransform` must have been called
 * for the key before.
 */
#include "render/modules/SRPSceneData.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"
#include "render/pipeline/passes/ShaderConstants.h"

#include <algorithm>

namespace SrpEngine::Modules {

void SrpTransformPath::Describe(TypeBuilder<SrpTransformPath>& type) { type.Field("paths", &SrpTransformPath::paths); }

void SrpTransformGroup::Describe(TypeBuilder<SrpTransformGroup>& type) {
    type.Field("rootName", &SrpTransformGroup::rootName)
        .Field("rootIndex", &SrpTransformGroup::rootIndex)
        .Field("offset", &SrpTransformGroup::offset)
        .Field("transformPaths", &SrpTransformGroup::transformPaths);
}

ENGINE_DESCRIBE(SRPSceneData) { type.Field("transformGroups", &SRPSceneData::transformGroups); }

int SRPSceneData::GetTransform(int key, Transform& root, Transform*& transform) const {
    transform = nullptr;
    const auto fail = [](const std::string& message) {
        Debug::LogError(message);
        return -1;
    };
    // Key 134217733 is 2 * 67108864 + 5, so group 2 and index 5. The mask keeps the sign bit, but
    // a negative key also has a negative group and is refused before its index is used.
    const int group = key >> groupBit, index = key & IndexMask;
    if (group < 0 || group >= static_cast<int>(transformGroups.size()))
        return fail(Format("[SRPSceneData] rootIndex超出范围 {0} {1}", key, group));
    const auto& [rootName, rootIndex, offset, paths] = transformGroups[static_cast<size_t>(group)];
    if (index >= static_cast<int>(paths.size())) return fail(Format("[SRPSceneData] index超出范围 {0} {1} {2}", key, index, paths.size()));
    transform = GetTransform(root, paths[static_cast<size_t>(index)]);
    // With an offset of 100, index 5 becomes number 105.
    return transform ? index + offset : fail(Format("[SRPSceneData] 没有找到Transform {0}", key));
}

Transform* SRPSceneData::GetTransform(Transform& root, const SrpTransformPath& transformPath) {
    if (transformPath.paths.empty()) return nullptr;
    Transform* reached = &root;
    for (const int child : transformPath.paths) {
        // Children may have been removed since the path was written, so each step is checked
        // against the present count.
        if (child < 0 || child >= reached->GetChildCount()) return nullptr;
        reached = reached->GetChild(child);
    }
    return reached;
}

void SRPSceneData::CleanUp() {
    transformGroups.clear();
    for (const std::string_view name : RootNames)
        transformGroups.push_back({std::string(name), static_cast<int>(transformGroups.size()), 0, {}});
}

int SceneThings::GetTransform(int key, Transform*& transform) {
    auto found = known.find(key);
    // Failures are stored as well, with -1 and no transform, so a bad key logs its error once and
    // is not looked up again.
    if (found == known.end()) found = known.emplace(key, Find(key)).first;
    transform = found->second.transform.Get();
    return found->second.sceneIndex;
}

SceneThings::Thing SceneThings::Find(int key) const {
    Transform* transform = nullptr;
    const int sceneIndex = data->GetTransform(key, *root, transform);
    if (!transform) return {sceneIndex};
    return {sceneIndex, transform, transform->LocalToWorld(), IsWall(*transform)};
}

// The thing may not have woken yet: then its renderer has no box.
bool SceneThings::IsWall(const Transform& thing) {
    constexpr float least = 3;
    const auto* renderer = thing.GetComponent<Renderer>();
    const auto* filter = thing.GetComponent<MeshFilter>();
    const Mesh* mesh = filter ? filter->GetSharedMesh() : nullptr;
    // The scaled half diagonal must exceed 3: extents of 2, 2 and 1 give exactly 3 and make no
    // wall.
    return mesh && renderer && renderer->GetEnabled() && IsSolid(*renderer) &&
           Maths::Scale(mesh->GetBounds().extents, thing.GetLossyScale()).Magnitude() > least;
}

bool SceneThings::IsSolid(const Renderer& renderer) {
    // One empty slot or unsuitable material is enough to fail, while a renderer without materials
    // passes.
    return std::ranges::all_of(renderer.GetSharedMaterials(), [](const Ref<Material>& material) {
        return material && material->GetRenderQueue() < RenderQueue::alphaTest &&
               !material->IsKeywordEnabled(ShaderKeywordStrings::ViewHole);
    });
}

} // namespace SrpEngine::Modules
