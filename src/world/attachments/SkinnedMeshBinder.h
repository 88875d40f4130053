#pragma once

#include "engine/graphics/renderers/SkinnedMeshRenderer.h"

#include <map>

namespace Kestrom {

// Dresses a skeleton with separate parts, which follow its bones of the same names. The parts may then be merged into one mesh, which takes
// a single draw.
class SkinnedMeshBinder {
public:
    // Adds a part, with its own bones or others. A rigid part, whose mesh has no weights, follows the bone named like `root`.
    void AddRenderer(SkinnedMeshRenderer& renderer, std::vector<Ref<Transform>> bones, Transform* root);
    void AddRenderer(SkinnedMeshRenderer& renderer, Transform* root) { AddRenderer(renderer, renderer.bones, root); }

    void Bind(Transform& rootBone);                // raises if two bones have the same name
    void CombineSkinedMeshes(SceneObject& target); // after `Bind`; destroys the objects of the parts

private:
    struct CombineItem {
        Ref<SkinnedMeshRenderer> renderer;
        std::vector<Ref<Transform>> bones;
        Ref<Transform> root;
    };

    std::vector<CombineItem> combineItems;
    Ref<Transform> skeleton;
    std::map<std::string, Ref<Transform>, std::less<>> boneTable;

    void AddBones(Transform& bone);
    Transform* FindBone(std::string_view name) const;
    bool HasRoot(const CombineItem& item) const;
};

} // namespace Kestrom
