#pragma once

#include "core/LateTurn.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"

#include <map>

namespace Game {

using namespace Engine;

// Dresses a skeleton: meshes of other objects, and the points for their effects, follow its bones of the same names.
class AttachSkin final : public ScriptBehaviour {
    ENGINE_TYPE(AttachSkin, ScriptBehaviour)

public:
    static constexpr int lateTurn = Client::LateTurn::Attached;

    void AttachMesh(SceneObject* object);
    void ClearMeshes(SceneObject* object); // needs an `AttachSkinObject` on it
    void SetRootBone(Transform* bone);     // of what was attached last
    void ResetRootBone() { SetRootBone(rootBone.Get()); }
    SceneObject* GetAttachPrefab() const { return attachPrefab.Get(); }
    Transform* GetAttachRootBone() const { return attachRootBone.Get(); }

private:
    Ref<Transform> rootBone, headBone;
    Ref<SceneObject> attachPrefab; // these three for cut-scenes: it is made and attached while this is enabled
    Ref<Transform> attachRootBone;
    bool isCG = false;
    bool isUpdateBounds = false;                        // the boxes of the meshes follow the bones
    std::vector<WeakRef<SkinnedMeshRenderer>> skinList; // these meshes
    std::map<std::string, WeakRef<Transform>, std::less<>> boneDict;
    WeakRef<SceneObject> weapon, attachObj;

    void TakeOver(const AttachSkin& source, const Copies& copies);
    void AddBones(Transform& bone);
    Transform* FindBone(std::string_view name) const;
    void Bind(SkinnedMeshRenderer& mesh);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;
};

// Stands on a piece of clothing and remembers the bones that it came with.
class AttachSkinObject final : public ScriptBehaviour {
    ENGINE_TYPE(AttachSkinObject, ScriptBehaviour)

public:
    void ResetBone();

private:
    struct Bone {
        WeakRef<SkinnedMeshRenderer> mesh;
        std::vector<Ref<Transform>> bones;
        Ref<Transform> rootBone;
    };
    std::vector<Bone> boneList;

    void TakeOver(const AttachSkinObject& source, const Copies& copies);
    void OnCreate() override;
};

} // namespace Game
