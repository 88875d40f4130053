/*
 * Exposes single widgets and effects to scripts, among them round images, pointer events, tweens,
 * masks, the safe area and the drawing board, and ends with a group of helper calls under
 * CommonUtils. Types that exist once are reached through Instance, and constructing
 * FontTextureReBuild from a script also yields its shared object. The helpers accept a scene
 * object, look for the component they need and fall back quietly when it is not there.
 */
#include "binding/Table.h"
#include "core/files/PathUtilities.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "render/modules/SRPEffect.h"
#include "ui/effects/GuideMask.h"
#include "ui/graphics/CircleImage.h"
#include "ui/graphics/MeshSprite.h"
#include "ui/layout/SafeAreaAdpater.h"
#include "ui/motion/FloatTween.h"
#include "ui/start/FixButtonComponent.h"
#include "ui/text/FontTextureReBuild.h"
#include "ui/touch/EventTriggerListener.h"
#include "ui/touch/UiDrawBoardBlit.h"

namespace Client {

using Kestrom::CircleImage;
using Kestrom::CircleRawImage;

static void Bind(ClassTable<CircleImage>& type) {
    // Both directions go through the accessors, so a change made by a script runs SetSegmentCount.
    type.Variable("SegmentCount", &CircleImage::GetSegmentCount, &CircleImage::SetSegmentCount);
}
EXPOSE(ClassTable, CircleImage)

static void Bind(ClassTable<CircleRawImage>& type) {
    type.Variable("SegmentCount", &CircleRawImage::GetSegmentCount, &CircleRawImage::SetSegmentCount);
}
EXPOSE(ClassTable, CircleRawImage)

static Ref<FontTextureReBuild> TheOne() { return &FontTextureReBuild::Instance(); }

static void Bind(ClassTable<FontTextureReBuild>& type) {
    // The constructor entry calls TheOne, so a script that constructs this type receives the
    // existing shared instance and never a second one.
    type.Function("OnGameStop", &FontTextureReBuild::OnGameStop).Function("Update", &FontTextureReBuild::Update).Constructor(&TheOne);
}
EXPOSE(ClassTable, FontTextureReBuild)

static void Bind(ClassTable<Kestrom::Singleton<FontTextureReBuild>>& type) {
    // The singleton base is registered as a type of its own, because Instance is reached by
    // scripts through it. Its constructor also leads to the one shared object.
    type.Constructor(&TheOne).Static("Instance", &FontTextureReBuild::Instance);
}
EXPOSE(ClassTable, Kestrom::Singleton<FontTextureReBuild>)

using Kestrom::EventTriggerListener;

// Takes the event as a member pointer in the template argument, so the eight Add functions below
// share this body and differ only in the event named. Those events must all have the type
// PointerEventDelegate or accept it with +=.
template <auto Event> static void AddListener(EventTriggerListener& listener, const EventTriggerListener::PointerEventDelegate& callback) {
    listener.*Event += callback;
}

static void Bind(ClassTable<EventTriggerListener>& type) {
    // The On entries call the handlers directly, as if the event had arrived; the Add entries
    // attach a callback and leave earlier ones in place.
    type.Function("OnBeginDrag", &EventTriggerListener::OnBeginDrag)
        .Function("OnCancel", &EventTriggerListener::OnCancel)
        .Function("OnDrag", &EventTriggerListener::OnDrag)
        .Function("OnEndDrag", &EventTriggerListener::OnEndDrag)
        .Function("OnPointerClick", &EventTriggerListener::OnPointerClick)
        .Function("OnPointerDown", &EventTriggerListener::OnPointerDown)
        .Function("OnPointerUp", &EventTriggerListener::OnPointerUp)
        .Function("OnSelect", &EventTriggerListener::OnSelect)
        .Function("AddPointerUpListener", &AddListener<&EventTriggerListener::PointerUpEvent>)
        .Function("AddPointerExitListener", &AddListener<&EventTriggerListener::PointerExitEvent>)
        .Function("AddPointerEnterListener", &AddListener<&EventTriggerListener::PointerEnterEvent>)
        .Function("AddPointerDownListener", &AddListener<&EventTriggerListener::PointerDownEvent>)
        .Function("AddPointerClickListener", &AddListener<&EventTriggerListener::PointerClickEvent>)
        .Function("AddEndDragListener", &AddListener<&EventTriggerListener::EndDragEvent>)
        .Function("AddDragListener", &AddListener<&EventTriggerListener::DragEvent>)
        .Function("AddBeginDragListener", &AddListener<&EventTriggerListener::BeginDragEvent>);
}
EXPOSE(ClassTable, EventTriggerListener)
EXPOSE_DELEGATE("Kestrom.EventTriggerListener.PointerEventDelegate", EventTriggerListener::PointerEventDelegate)
EXPOSE_DELEGATE("Kestrom.EventTriggerListener.BaseEventDelegate", EventTriggerListener::BaseEventDelegate)
EXPOSE_DELEGATE("Kestrom.EventTriggerListener.AxisEventDelegate", EventTriggerListener::AxisEventDelegate)

static void Bind(ClassTable<FloatTween>& type) {
    // speed is registered as a static, so one value is shared by all tweens, while distance
    // belongs to each object.
    type.Function("SetSpeed", &FloatTween::SetSpeed).Fields("distance").Static("speed", &FloatTween::speed);
}
EXPOSE(ClassTable, FloatTween)

static void Bind(ClassTable<GuideMask>& type) { type.Fields("ChangeSpeed rootRect").Static("Instance", &GuideMask::Instance); }
EXPOSE(ClassTable, GuideMask)

static void Bind(ClassTable<MeshSprite>& type) { type.Variable("sprite", &MeshSprite::GetSprite, &MeshSprite::SetSprite); }
EXPOSE(ClassTable, MeshSprite)

static void Bind(ClassTable<SafeAreaAdpater>& type) {
    // Bind in this chain is a method of SafeAreaAdpater, unrelated to the Bind overloads of the
    // binding code. RefSafeArea has only a getter here, so scripts cannot assign it.
    type.Function("SetSafeAreaChangeCallBack", &SafeAreaAdpater::SetSafeAreaChangeCallBack)
        .Function("Bind", &SafeAreaAdpater::Bind)
        .Static("RefSafeArea", &SafeAreaAdpater::GetRefSafeArea);
}
EXPOSE(ClassTable, SafeAreaAdpater)

static void Bind(ClassTable<UiDrawBoardBlit>& type) {
    type.Function("PlayDissolve", &UiDrawBoardBlit::PlayDissolve)
        .Function("GetTexture", &UiDrawBoardBlit::GetTexture)
        .Function("OnPointerDown", &UiDrawBoardBlit::OnPointerDown)
        .Function("OnPointerUp", &UiDrawBoardBlit::OnPointerUp)
        .Function("OnDrag", &UiDrawBoardBlit::OnDrag);
}
EXPOSE(ClassTable, UiDrawBoardBlit)

static void Bind(ClassTable<FixButtonComponent>& type) {
    type.Function("Hide", &FixButtonComponent::Hide)
        .Function("Show", &FixButtonComponent::Show)
        .Function("Destroy", &FixButtonComponent::Destroy)
        .Function("SetOffset", &FixButtonComponent::SetOffset)
        .Static("Instance", &FixButtonComponent::Instance);
}
EXPOSE(ClassTable, FixButtonComponent)

// Various functions for screens.
class CommonUtils final : public Sys::Object {
    // The class has no data or methods; it only gives the helper functions below a type under
    // which scripts can find them.
    ENGINE_TYPE(CommonUtils, Sys::Object)
};
ENGINE_DESCRIBE(CommonUtils) {}

// A null object and an object without a CanvasScaler both give null, so callers need to test only
// the result.
static UI::CanvasScaler* ScalerOf(const SceneObject* object) { return object ? object->GetComponent<UI::CanvasScaler>() : nullptr; }

// Builds the path of an object in the scene hierarchy, with or without the name of its topmost
// ancestor.
static std::string GetPath(const SceneObject& object, bool includeRoot) {
    const std::string path = PathUtilities::GetSceneObjectHierarchyPath(object);
    // Cuts the root's name and one separator from the front, relying on the path starting with
    // both. For Canvas/Panel/Button the root name has 6 characters, so substr(7) leaves
    // Panel/Button. A root object keeps its whole path even when includeRoot is false: its path is
    // just its name, and substr would start past the end and throw.
    return includeRoot || !object.transform->GetParent() ? path : path.substr(object.transform->GetRoot()->GetName().size() + 1);
}

static void Bind(ClassTable<CommonUtils>& type) {
    // The form without includeRoot keeps the root in the path.
    type.Function("GetPath", [](const SceneObject& object) { return GetPath(object, true); })
        .Function("GetPath", &GetPath)
        .Function("GetReferenceResolution",
                  [](SceneObject* object) {
                      const UI::CanvasScaler* scaler = ScalerOf(object);
                      // Without a scaler the script gets a default Vector2, not an error, so it
                      // cannot tell a missing scaler from one that holds that value.
                      return scaler ? scaler->referenceResolution : Vector2();
                  })
        .Function("SetReferenceResolution",
                  [](SceneObject* object, const Vector2& resolution) {
                      UI::CanvasScaler* scaler = ScalerOf(object);
                      // Past this test object is known not to be null, because ScalerOf returns
                      // null for a null object; the lines below use it unchecked.
                      if (!scaler) return;
                      scaler->referenceResolution = resolution;
                      // Runs after the new resolution is stored, so that it is in place when the
                      // canvas follows the screen. A nested canvas, or a scaler without a canvas
                      // beside it, only has the value stored.
                      if (auto* canvas = object->GetComponent<Canvas>(); canvas && canvas->IsRootCanvas()) canvas->FollowScreen();
                  })
        .Function("SetEffectQualityBias",
                  [](SceneObject* object, int bias) {
                      // A null object or one without the effect leaves the call without any
                      // result.
                      if (auto* effect = object ? object->GetComponent<SrpEngine::Modules::SRPEffect>() : nullptr)
                          effect->SetQualityLevelBias(bias);
                  })
        .Constructor<>();
}
EXPOSE(ClassTable, CommonUtils)

} // namespace Client
