/*
 * Fits mesh parts onto a shared skeleton by number instead of by name. `BindBones` holds the
 * numbered bones and sets its animator's culling by visibility. A part looks up its `BonesIndex`
 * in that skeleton in `BindTo`, shows its mesh and carries attached objects along in
 * `OnLateFrame`. `UnBindBones` hides the mesh and gives it back the bones noted in `OnCreate`,
 * which must therefore run before the first `BindTo`.
 */
#include "world/attachments/Bones.h"

#include "engine/platform/Debug.h"

namespace Client {

// The skeleton.

ENGINE_DESCRIBE(BindBones) { type.Field("allBones", &BindBones::allBones); }
ENGINE_DESCRIBE(BonesIndex) { type.Field("m_Indexes", &BonesIndex::indexes).Field("m_RootBone", &BonesIndex::rootBone); }

void BindBones::OnCreate() {
    animator = GetComponent<Animator>();
    if (!animator) Debug::LogError("can't find Animator Component!\t" + GetName(), this);
}

void BindBones::FollowMover() {
    MoveableObject* mover = IsActiveAndEnabled() ? GetComponentInParent<MoveableObject>(true) : nullptr;
    SetCullingRoot(mover);
    // Without a mover it counts as visible; otherwise an animator that was culled earlier would
    // stay stopped.
    if (!mover) OnVisibleChanged(true);
}

void BindBones::OnVisibleChanged(bool isVisible) {
    if (animator) animator->cullingMode = isVisible ? AnimatorCullingMode::AlwaysAnimate : AnimatorCullingMode::CullCompletely;
}

Transform* BindBones::GetBoneByIndex(int index) const {
    if (allBones.empty()) {
        Debug::LogError("BigBug 骨骼节点未初始化 " + GetName());
        return nullptr;
    }
    // A slot in range may itself be empty, which gives null without a message.
    if (index >= 0 && index < std::ssize(allBones)) return allBones[static_cast<size_t>(index)].Get();
    Debug::LogError("BigBug 获取不存在的骨骼点 " + GetName() + " " + std::to_string(index));
    return nullptr;
}

// Parts.

void Bones::BonesAttachObject::Describe(TypeBuilder<BonesAttachObject>& type) {
    type.Field("attachObject", &BonesAttachObject::attachObject).Field("boneIndex", &BonesAttachObject::boneIndex);
}
ENGINE_DESCRIBE(Bones) {
    type.Field("bonesIndex", &Bones::bonesIndex)
        .Field("skinnedMeshRenderer", &Bones::skinnedMeshRenderer)
        .Field("sceneObjectAttachItems", &Bones::sceneObjectAttachItems);
    AfterCopy<Bones, &Bones::TakeOver>();
}

void Bones::TakeOver(const Bones& source, const Copies& copies) {
    for (const Ref<Transform>& bone : source.originalBones) originalBones.push_back(copies.InPlaceOf(bone.Get()));
    // The items are a described field, so the copy already has as many; their parents are not
    // described and are filled in here.
    for (size_t i = 0; i < sceneObjectAttachItems.size(); ++i)
        sceneObjectAttachItems[i].parent = copies.InPlaceOf(source.sceneObjectAttachItems[i].parent.Get());
}

void Bones::OnCreate() {
    if (!skinnedMeshRenderer) skinnedMeshRenderer = GetComponentInChildren<SkinnedMeshRenderer>();
    if (skinnedMeshRenderer && originalBones.empty()) originalBones = skinnedMeshRenderer->bones; // a copy knows them already
}

void Bones::BindTo(const BindBones& skeleton) {
    for (BonesAttachObject& item : sceneObjectAttachItems) {
        // Null for a bad index, and `OnLateFrame` then leaves the object where it is.
        item.parent = skeleton.GetBoneByIndex(item.boneIndex);
        if (item.parent) continue;
        const std::string name = item.attachObject ? item.attachObject->GetName() : "";
        Debug::LogError("[Bones]找不到特效挂点! attachObject:" + name + ", boneIndex:" + std::to_string(item.boneIndex));
    }
    if (!skinnedMeshRenderer || !bonesIndex) return;
    std::vector<Ref<Transform>> bones;
    // The order of `indexes` is the order of the mesh's bones: {4, 7} makes the skeleton's bone 4
    // the mesh's bone 0, and bone 7 its bone 1. A bad index still fills its slot, with null, so
    // that later ones keep their places.
    for (const int index : bonesIndex->indexes) bones.push_back(skeleton.GetBoneByIndex(index));
    skinnedMeshRenderer->bones = std::move(bones);
    skinnedMeshRenderer->rootBone = skeleton.GetBoneByIndex(bonesIndex->rootBone);
    skinnedMeshRenderer->SetEnabled(true);
}

void Bones::UnBindBones() {
    for (BonesAttachObject& item : sceneObjectAttachItems) item.parent = nullptr;
    if (!skinnedMeshRenderer) return;
    skinnedMeshRenderer->SetEnabled(false);
    skinnedMeshRenderer->bones = originalBones;
}

// Copies the bone's place and rotation in the world instead of changing the object's parent, so
// scale is not carried over.
void Bones::OnLateFrame() {
    for (const BonesAttachObject& item : sceneObjectAttachItems)
        if (item.parent && item.attachObject)
            item.attachObject->SetPositionAndRotation(item.parent->GetPosition(), item.parent->GetRotation());
}

} // namespace Client
