/*
 * Hands scripts the parts that windows use to sort, grey out, mask and show models inside the
 * interface. The order manager is a single shared object: its constructor entry and its Instance
 * entry both lead to it. The other types are registered with their methods and accessors, so the
 * work stays in the classes themselves.
 */
#include "binding/Table.h"
#include "ui/effects/MaterialEffects.h"
#include "ui/effects/SoftMask.h"
#include "ui/windows/LimitSceneEffects.h"
#include "ui/windows/UI3DDisplay.h"
#include "ui/windows/UI3DModel.h"
#include "ui/windows/UIEffect.h"
#include "ui/windows/UIGrey.h"
#include "ui/windows/UIOverrideOrder.h"

namespace Client {

using Kestrom::UI3DDisplay;
using Kestrom::UIGrayscale;

// Wraps the address of the shared manager in a Ref, the form in which the two constructor entries
// below return it.
static Ref<OverrideOrderGroupMgr> TheOrders() { return &OverrideOrderGroupMgr::Instance(); }

static void Bind(ClassTable<OverrideOrderGroupMgr>& type) {
    // Constructing the manager from a script goes through TheOrders, so group settings made on the
    // result apply to the one shared manager.
    type.Function("OnGameStop", &OverrideOrderGroupMgr::OnGameStop)
        .Function("SetGroupCanvasOrderInterval", &OverrideOrderGroupMgr::SetGroupCanvasOrderInterval)
        .Function("Update", &OverrideOrderGroupMgr::Update)
        .Constructor(&TheOrders);
}
EXPOSE(ClassTable, OverrideOrderGroupMgr)

static void Bind(ClassTable<Kestrom::Singleton<OverrideOrderGroupMgr>>& type) {
    // Instance is offered on the singleton base, which is why the base needs a registration next
    // to the manager's own.
    type.Constructor(&TheOrders).Static("Instance", &OverrideOrderGroupMgr::Instance);
}
EXPOSE(ClassTable, Kestrom::Singleton<OverrideOrderGroupMgr>)

static void Bind(ClassTable<UIEffect>& type) {
    // isOffZTest looks like a field to scripts, but reading and writing it call the two accessors.
    type.Function("GetTarget", &UIEffect::GetTarget).Variable("isOffZTest", &UIEffect::GetIsOffZTest, &UIEffect::SetIsOffZTest);
}
EXPOSE(ClassTable, UIEffect)

static void Bind(ClassTable<UIOverrideOrder>& type) {
    type.Function("GetTarget", &UIOverrideOrder::GetTarget).Function("ResetRootCanvas", &UIOverrideOrder::ResetRootCanvas);
}
EXPOSE(ClassTable, UIOverrideOrder)

static void Bind(ClassTable<UIGrey>& type) { type.Function("GetIsGrey", &UIGrey::GetIsGrey).Function("SetIsGrey", &UIGrey::SetIsGrey); }
EXPOSE(ClassTable, UIGrey)

static void Bind(ClassTable<UIGrayscale>& type) { type.Variable("GrayScale", &UIGrayscale::GetGrayScale, &UIGrayscale::SetGrayScale); }
// Scripts use GrayScale as a variable backed by accessors, whereas UIGrey above offers a pair of
// functions for its state.
EXPOSE(ClassTable, UIGrayscale)

static void Bind(ClassTable<SoftMaskable>& type) { type.Function("ResetGraphics", &SoftMaskable::ResetGraphics); }
EXPOSE(ClassTable, SoftMaskable)

static void Bind(ClassTable<UI3DModel>& type) {
    // The two scene object entries differ in capitals, OnAddSceneobject and OnRemoveSceneObject,
    // and scripts must use these exact names.
    type.Function("GetTarget", &UI3DModel::GetTarget)
        .Function("SetNoOverrideOrder", &UI3DModel::SetNoOverrideOrder)
        .Function("SetIsGrey", &UI3DModel::SetIsGrey)
        .Function("SetIsSupportClip", &UI3DModel::SetIsSupportClip)
        .Function("SetIsSupportMask", &UI3DModel::SetIsSupportMask)
        .Function("SetOverrideLayer", &UI3DModel::SetOverrideLayer)
        .Function("OnAddSceneobject", &UI3DModel::OnAddSceneobject)
        .Function("OnRemoveSceneObject", &UI3DModel::OnRemoveSceneObject)
        .Function("SetOnEnableCallBack", &UI3DModel::SetOnEnableCallBack);
}
EXPOSE(ClassTable, UI3DModel)

static void Bind(ClassTable<UI3DDisplay>& type) {
    // The cast picks the Display overload that takes an object and a camera; without it the
    // address of an overloaded method is ambiguous. Only this overload is offered to scripts here.
    type.Function("Display", static_cast<void (UI3DDisplay::*)(SceneObject&, const Camera&)>(&UI3DDisplay::Display))
        .Function("ClearDisplay", &UI3DDisplay::ClearDisplay)
        .Function("ResetRotation", &UI3DDisplay::ResetRotation)
        .Function("SetRotation", &UI3DDisplay::SetRotation)
        .Function("SetScale", &UI3DDisplay::SetScale)
        .Function("OnDrag", &UI3DDisplay::OnDrag);
}
EXPOSE(ClassTable, UI3DDisplay)

static void Bind(ClassTable<LimitSceneEffects>&) {}
// Registered with an empty table, so the type is known by name but adds no members.
EXPOSE(ClassTable, LimitSceneEffects)

} // namespace Client
