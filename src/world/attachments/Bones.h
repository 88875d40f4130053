#pragma once

#include "core/LateTurn.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptableObject.h"
#include "world/actors/MoveableObjCullingElement.h"

namespace Client {

// The skeleton of a body. Parts refer to its bones by number. It stands still while the main camera doesn't see the actor.
class BindBones final : public MoveableObjCullingElement {
    ENGINE_TYPE(BindBones, MoveableObjCullingElement)

public:
    Transform* GetBoneByIndex(int index) const; // null, and a log line, if there is no such bone

private:
    std::vector<Ref<Transform>> allBones;
    Ref<Animator> animator;

    void FollowMover();
    void OnVisibleChanged(bool isVisible) override;

    void OnCreate() override;
    void OnEnable() override { FollowMover(); }
    void OnParentChanged() override { FollowMover(); }
    void OnDisable() override { FollowMover(); }
};

// Lists the bones of a `BindBones` that a part follows, in the order of its mesh.
class BonesIndex final : public ScriptableObject {
    ENGINE_TYPE(BonesIndex, ScriptableObject)

public:
    std::vector<int> indexes;
    int rootBone = 0;
};

// A skinned part that follows the skeleton of a body by numbers of bones.
class Bones final : public ScriptBehaviour {
    ENGINE_TYPE(Bones, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Attached;

    // A place for an effect that follows a bone.
    struct BonesAttachObject {
        Ref<Transform> attachObject;
        int boneIndex = 0;

        static void Describe(TypeBuilder<BonesAttachObject>& type);

    private:
        friend class Bones;
        WeakRef<Transform> parent;
    };

    void BindTo(const BindBones& skeleton);
    void UnBindBones(); // hides the part and gives it its own bones back

private:
    Ref<BonesIndex> bonesIndex;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    std::vector<BonesAttachObject> sceneObjectAttachItems;
    std::vector<Ref<Transform>> originalBones;

    void TakeOver(const Bones& source, const Copies& copies);
    void OnCreate() override;
    void OnLateFrame() override;
};

} // namespace Client
