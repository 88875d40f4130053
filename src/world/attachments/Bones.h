#pragma once

#include "core/LateTurn.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/scene/ScriptableObject.h"
#include "world/actors/MoveableObjCullingElement.h"

namespace Client {

// The skeleton of a body, whose bones parts borrow by their numbers. It stands still while nobody sees the actor.
class BindBones final : public MoveableObjCullingElement {
    ENGINE_TYPE(BindBones, MoveableObjCullingElement)

public:
    Transform* GetBoneByIndex(int index) const; // none if there is no such, which is logged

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

// Which bones of a `BindBones` a part follows, in the order of its mesh.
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

    // A place for an effect, which goes with a bone.
    struct BonesAttachObject {
        Ref<Transform> attachObject;
        int boneIndex = 0;

        static void Describe(TypeBuilder<BonesAttachObject>& type);

    private:
        friend class Bones;
        WeakRef<Transform> parent;
    };

    void BindTo(const BindBones& skeleton);
    void UnBindBones(); // hidden, with its own bones

private:
    Ref<BonesIndex> bonesIndex;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    std::vector<BonesAttachObject> sceneObjectAttachItems;
    std::vector<Ref<Transform>> originalBones;

    void OnCreate() override;
    void OnLateFrame() override;
};

} // namespace Client
