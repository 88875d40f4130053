/*
 * Makes clothes that come with bones of their own move with the wearer's. `OnCreate` indexes the
 * wearer's bones by name, `AttachMesh` swaps each bone of the attached meshes for its namesake and
 * hangs effects on bones, and `OnLateFrame` refits the bounds if asked. The swap overwrites the
 * mesh's own bones, so an `AttachSkinObject` on the clothing must have noted them before;
 * `ClearMeshes` puts them back from there.
 */
#include "world/attachments/AttachSkin.h"

#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "world/attachments/AttachTransform.h"
#include "world/attachments/SceneObjectAttach.h"

namespace Game {

ENGINE_DESCRIBE(AttachSkin) {
    type.Field("rootBone", &AttachSkin::rootBone)
        .Field("attachPrefab", &AttachSkin::attachPrefab)
        .Field("headBone", &AttachSkin::headBone)
        .Field("isCG", &AttachSkin::isCG)
        .Field("attachRootBone", &AttachSkin::attachRootBone)
        .Field("isUpdateBounds", &AttachSkin::isUpdateBounds);
    AfterCopy<AttachSkin, &AttachSkin::TakeOver>();
}
ENGINE_DESCRIBE(AttachSkinObject) { AfterCopy<AttachSkinObject, &AttachSkinObject::TakeOver>(); }

void AttachSkin::TakeOver(const AttachSkin& source, const Copies& copies) {
    attachObj = copies.Of(source.attachObj);
    for (const auto& mesh : source.skinList)
        if (SkinnedMeshRenderer* copy = copies.Of(mesh)) skinList.push_back(copy);
}

void AttachSkinObject::TakeOver(const AttachSkinObject& source, const Copies& copies) {
    for (const Bone& one : source.boneList) {
        Bone& own = boneList.emplace_back(Bone{copies.Of(one.mesh), {}, copies.InPlaceOf(one.rootBone.Get())});
        for (const Ref<Transform>& bone : one.bones) own.bones.push_back(copies.InPlaceOf(bone.Get()));
    }
}

void AttachSkin::OnCreate() {
    if (!rootBone) rootBone = transform;
    AddBones(*rootBone);
}

// Of bones with the same name only the first one counts. The others are left out, with all that is below them.
void AttachSkin::AddBones(Transform& bone) {
    if (!boneDict.try_emplace(bone.GetName(), &bone).second) return;
    for (const Ref<SceneObject>& child : bone.Children()) AddBones(*child->transform);
}

// The map's `std::less<>` lets it search by view without building a string. The result is also
// null if the bone has been destroyed since it was entered.
Transform* AttachSkin::FindBone(std::string_view name) const {
    const auto found = boneDict.find(name);
    return found == boneDict.end() ? nullptr : found->second.Get();
}

void AttachSkin::AttachMesh(SceneObject* object) {
    // Null only forgets the last object, which leaves `SetRootBone` without effect.
    attachObj = object;
    if (!object) return;
    for (SkinnedMeshRenderer* mesh : object->GetComponentsInChildren<SkinnedMeshRenderer>()) Bind(*mesh);
    for (const SceneObjectAttach* effect : object->GetComponentsInChildren<SceneObjectAttach>()) {
        const Transform* parent = effect->transform->GetParent();
        // The effect is matched by its parent's name, not by its own.
        const std::string name = parent ? parent->GetName() : "";
        if (Transform* bone = FindBone(name))
            effect->sceneObject->GetOrAddComponent<Client::AttachTransform>()->target = bone;
        else
            Debug::LogError("Error bone name: " + name);
    }
}

void AttachSkin::Bind(SkinnedMeshRenderer& mesh) {
    // Replaces the bones in place: the vertices refer to them by index, so a missing one leaves an
    // empty slot instead of closing the gap.
    for (size_t i = 0; i < mesh.bones.size(); ++i) {
        Ref<Transform>& bone = mesh.bones[i];
        if (!bone) {
            Debug::LogWarning("The skinned mesh missing a bone at index: " + std::to_string(i));
            continue;
        }
        // Kept for the message, as the next line overwrites the bone.
        const std::string name = bone->GetName();
        bone = FindBone(name);
        if (!bone) Debug::LogError("Can not find the bone: " + name);
    }
    // For a cut-scene its own root bone comes first, then the head bone, then the root.
    mesh.rootBone = isCG && attachRootBone ? attachRootBone : headBone ? headBone : rootBone;
    // Attaching the same mesh again must not enter it twice.
    if (isUpdateBounds && !std::ranges::count(skinList, &mesh, &WeakRef<SkinnedMeshRenderer>::Get)) skinList.push_back(&mesh);
}

void AttachSkin::ClearMeshes(SceneObject* object) {
    if (auto* own = object ? object->GetComponent<AttachSkinObject>() : nullptr) own->ResetBone();
}

void AttachSkin::SetRootBone(Transform* bone) {
    if (!attachObj) return;
    for (SkinnedMeshRenderer* mesh : attachObj->GetComponentsInChildren<SkinnedMeshRenderer>()) mesh->rootBone = bone;
}

void AttachSkin::OnEnable() {
    if (!isCG || !attachPrefab) return;
    if (!weapon) weapon = Instantiate(attachPrefab).Get();
    AttachMesh(weapon.Get());
}

void AttachSkin::OnDisable() {
    if (weapon) Destroy(weapon.Get());
    // Cleared here, so that the next `OnEnable` makes a new one.
    weapon = nullptr;
}

// Fits the mesh's bounds to its bones, in the space of the root bone.
static void FitBounds(SkinnedMeshRenderer& mesh) {
    const Transform& root = mesh.rootBone ? *mesh.rootBone : *mesh.transform;
    // Empty until the first bone is found; a box that began at the origin would always include it.
    std::optional<Bounds> box;
    for (const Ref<Transform>& bone : mesh.bones) {
        if (!bone) continue;
        const Vector3 place = root.InverseTransformPoint(bone->GetPosition());
        if (box)
            box->Encapsulate(place);
        else
            box = Bounds{place, {}};
    }
    // The limit on the squared diagonal means a length of 0.00001, so a single bone, or several in
    // one spot, leave the old bounds. Bones at (0, 0, 0) and (0, 2, 0) give 4 and pass.
    if (box && box->GetSize().SqrMagnitude() >= 1e-10f) mesh.localBounds = *box;
}

void AttachSkin::OnLateFrame() {
    // Destroyed meshes go first, since `FitBounds` needs a live one.
    std::erase_if(skinList, [](const auto& mesh) { return !mesh; });
    for (const auto& mesh : skinList) FitBounds(*mesh);
}

void AttachSkinObject::OnCreate() {
    // Its meshes may already point to the wearer's bones, which must not be recorded as their own.
    if (!boneList.empty()) return; // the copy of one that may be worn
    for (SkinnedMeshRenderer* mesh : GetComponentsInChildren<SkinnedMeshRenderer>())
        boneList.push_back({mesh, mesh->bones, mesh->rootBone});
}

void AttachSkinObject::ResetBone() {
    for (const Bone& one : boneList) {
        if (!one.mesh) continue;
        one.mesh->bones = one.bones;
        one.mesh->rootBone = one.rootBone;
    }
}

} // namespace Game
