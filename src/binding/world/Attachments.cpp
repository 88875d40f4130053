/*
 * Describes the attachment classes to scripts. A Bind overload fills the table of one class,
 * pairing the quoted names that scripts use with C++ members, and the EXPOSE line below it names
 * the same class. The overloads differ in the table they take, so the parameter type decides which
 * class an overload serves. A quoted name may differ from the member behind it, so a C++ rename
 * need not reach scripts while the string stays.
 */
#include "binding/Defaults.h"
#include "world/attachments/ActorAttachEffect.h"
#include "world/attachments/ActorAttachment.h"
#include "world/attachments/AttachObject.h"
#include "world/attachments/AttachSkin.h"
#include "world/attachments/AttachTransform.h"
#include "world/attachments/Bones.h"
#include "world/attachments/SceneObjectAttach.h"

namespace Client {

using Game::AttachSkin;
using Game::AttachSkinObject;
using Game::SceneObjectAttach;

static void Bind(ClassTable<ActorAttachment>& type) {
    type.Function("GetAttachPoint", &ActorAttachment::GetAttachPoint)
        .Function("GetMount", &ActorAttachment::GetMount)
        .Function("SetMountUpTriggerEnable", &ActorAttachment::SetMountUpTriggerEnable)
        .Function("AddMount", &ActorAttachment::AddMount)
        .Function("AddFightMount", &ActorAttachment::AddFightMount)
        .Function("RemoveMount", &ActorAttachment::RemoveMount)
        .Variable("weaponRoot", &ActorAttachment::weaponRoot)
        .ReadOnly("Prof", &ActorAttachment::GetProf);
}
EXPOSE(ClassTable, ActorAttachment)

static void Bind(ClassTable<ActorAttachEffect>& type) {
    // Script names and members part ways here: SetPosition is registered as a write-only value
    // over position, not as a method, and Scale writes scale in the same way.
    type.Function("PlayEffect", &ActorAttachEffect::PlayEffect)
        .Function("StopEffect", &ActorAttachEffect::StopEffect)
        .Fields("playOnAwake")
        .Variable("EffectAsset", &ActorAttachEffect::effectAsset)
        .WriteOnly("SetPosition", &ActorAttachEffect::position)
        .WriteOnly("Scale", &ActorAttachEffect::scale);
}
EXPOSE(ClassTable, ActorAttachEffect)

static void Bind(ClassTable<AttachObject>& type) {
    type.Function("SetAttached", &AttachObject::SetAttached)
        .Function("CleanAttached", &AttachObject::CleanAttached)
        .Function("SetTransform", &AttachObject::SetTransform);
}
EXPOSE(ClassTable, AttachObject)

static void Bind(ClassTable<AttachTransform>& type) { type.Fields("target offset rotation"); }
EXPOSE(ClassTable, AttachTransform)

static void Bind(ClassTable<BindBones>&) {}
EXPOSE(ClassTable, BindBones)

static void Bind(ClassTable<Bones>& type) { type.Function("BindBones", &Bones::BindTo).Function("UnBindBones", &Bones::UnBindBones); }
// Scripts call BindBones on a Bones object and reach BindTo. The same word also names the class
// exposed above, whose own table stays empty.
EXPOSE(ClassTable, Bones)

static void Bind(ClassTable<AttachSkin>& type) { type.Function("AttachMesh", &AttachSkin::AttachMesh); }
EXPOSE(ClassTable, AttachSkin)

static void Bind(ClassTable<AttachSkinObject>& type) { type.Function("ResetBone", &AttachSkinObject::ResetBone); }
EXPOSE(ClassTable, AttachSkinObject)

static void Bind(ClassTable<SceneObjectAttach>& type) {
    // BundleName and AssetName go through lambdas because the strings sit one level down, in
    // asset. The getters return copies, and a setter changes one string alone: after AssetName is
    // set, bundleName keeps its former value.
    type.Function("OnLoadComplete", &SceneObjectAttach::OnLoadComplete)
        .Function("IsSceneOptimize", &SceneObjectAttach::IsSceneOptimize)
        .Fields("delayTime")
        .Variable(
            "BundleName", [](SceneObjectAttach& point) { return point.asset.bundleName; },
            [](SceneObjectAttach& point, const std::string& name) { point.asset.bundleName = name; })
        .Variable(
            "AssetName", [](SceneObjectAttach& point) { return point.asset.assetName; },
            [](SceneObjectAttach& point, const std::string& name) { point.asset.assetName = name; })
        .Variable("Asset", &SceneObjectAttach::asset)
        .ReadOnly("loaded", &SceneObjectAttach::IsLoaded);
}
EXPOSE(ClassTable, SceneObjectAttach)

} // namespace Client
