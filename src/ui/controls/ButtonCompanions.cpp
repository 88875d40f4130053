/*
 * Small components that sit beside a button, toggle or dropdown and turn its events into something
 * visible or audible: grey pictures, switched objects, sounds, a change of scale or a place in
 * front. They find their control on the same object and mostly subscribe when they are created.
 * Several hold a state for the length of a press or an open list, so disabling or copying in the
 * middle of it has to bring back the state of rest.
 */
#include "ui/controls/ButtonCompanions.h"

#include "core/host/GameRoot.h"
#include "engine/scene/AfterCopy.h"
#include "engine/tween/Property.h"
#include "ui/touch/UIBlock.h"

namespace Kestrom {

ENGINE_DESCRIBE(ButtonEx) {}
ENGINE_DESCRIBE(ButtonTransition) {
    type.Field("gryascale", &ButtonTransition::gryascale)
        .Field("normalGray", &ButtonTransition::normalGray)
        .Field("highlightedGray", &ButtonTransition::highlightedGray)
        .Field("pressedGray", &ButtonTransition::pressedGray)
        .Field("disabledGray", &ButtonTransition::disabledGray);
}
ENGINE_DESCRIBE(ButtonActivator) { type.Field("objects", &ButtonActivator::objects); }
ENGINE_DESCRIBE(ClickSound) { type.Field("audioAsset", &ClickSound::audioAsset); }

// The base class changes the looks first, then the listeners hear of it. Selected raises nothing,
// so they stay with the state they heard last.
void ButtonEx::DoStateTransition(SelectionState state, bool instant) {
    Button::DoStateTransition(state, instant);
    switch (state) {
    case SelectionState::Normal: return Raise(ToNormalEvent);
    case SelectionState::Highlighted: return Raise(ToHighlightedEvent);
    case SelectionState::Pressed: return Raise(ToPressedEvent);
    case SelectionState::Disabled: return Raise(ToDisabledEvent);
    case SelectionState::Selected: return;
    }
}

// The events carry no value, so each state gets its own instance of this method. The field is read
// at the call, and a changed value shows at the next transition.
template <int ButtonTransition::*Grey> void ButtonTransition::Show() {
    if (gryascale) gryascale->SetGrayScale(this->*Grey);
}

void ButtonTransition::OnCreate() {
    auto* button = GetComponent<ButtonEx>();
    if (!button) return;
    button->ToNormalEvent += Bind<&ButtonTransition::Show<&ButtonTransition::normalGray>>(*this);
    button->ToHighlightedEvent += Bind<&ButtonTransition::Show<&ButtonTransition::highlightedGray>>(*this);
    button->ToPressedEvent += Bind<&ButtonTransition::Show<&ButtonTransition::pressedGray>>(*this);
    button->ToDisabledEvent += Bind<&ButtonTransition::Show<&ButtonTransition::disabledGray>>(*this);
}

// Starts from the present state instead of waiting for an event. Without a ButtonEx the normal
// grey is shown and stays, as OnCreate subscribed to nothing.
void ButtonTransition::OnEnable() {
    const auto* button = GetComponent<ButtonEx>();
    if (button && !button->IsInteractable())
        Show<&ButtonTransition::disabledGray>();
    else
        Show<&ButtonTransition::normalGray>();
}

void ButtonActivator::OnCreate() {
    // The toggle is considered only if there is no button.
    if (auto* button = GetComponent<UI::Button>())
        button->onClick.AddListener(Bind<&ButtonActivator::Flip>(*this));
    else if (auto* toggle = GetComponent<UI::Toggle>())
        toggle->onValueChanged.AddListener(Bind<&ButtonActivator::OnToggle>(*this));
}

void ButtonActivator::Flip() {
    // Each object turns from its own state, so of two pages, one shown and one hidden, the two
    // change places.
    for (const Ref<SceneObject>& object : objects)
        if (object) object->SetActive(!object->IsActiveSelf());
}

void ButtonActivator::OnToggle(bool isOn) {
    // Going off changes nothing: after on, off and on again the objects are back where they began.
    if (isOn) Flip();
}

void ClickSound::OnPointerClick(EventSystems::PointerEventData&) {
    const Client::GameRoot* root = Client::GameRoot::Instance();
    if (root && !audioAsset.IsEmpty()) root->LuaPlayAudio(audioAsset.bundleName, audioAsset.assetName);
}

} // namespace Kestrom

namespace Client {

ENGINE_DESCRIBE(ButtonClickScale) {
    type.Field("ClickUpScale", &ButtonClickScale::ClickUpScale)
        .Field("ClickDownScale", &ButtonClickScale::ClickDownScale)
        .Field("IgnoreScaleTime", &ButtonClickScale::IgnoreScaleTime)
        .Field("OnPointDownCallback", &ButtonClickScale::OnPointDownCallback);
    AfterCopy<ButtonClickScale, [](ButtonClickScale& copy, const ButtonClickScale& source, const Copies&) {
        // A copy taken during a press would have the shrunken scale, and the release goes to the
        // source, not to it.
        if (source.tween) copy.ResetScale(); // it may be pressed
    }>();
}
ENGINE_DESCRIBE(PressActivator) { type.Field("count", &PressActivator::count); }
ENGINE_DESCRIBE(DropdownEx) {
    type.Field("activeSceneObject", &DropdownEx::activeSceneObject).Field("inactiveSceneObject", &DropdownEx::inactiveSceneObject);
    AfterCopy<DropdownEx, [](DropdownEx&, const DropdownEx& source, const Copies& copies) { // it is closed
        if (!source.listShowStatus) return;
        // Only objects that were copied along are switched. Those outside the copy still belong to
        // the open list of the source.
        for (const Ref<SceneObject>& object : source.activeSceneObject)
            if (SceneObject* own = copies.Of(object)) own->SetActive(false);
        for (const Ref<SceneObject>& object : source.inactiveSceneObject)
            if (SceneObject* own = copies.Of(object)) own->SetActive(true);
    }>();
}
ENGINE_DESCRIBE(DelaySetDisactive) { type.Field("delayTime", &DelaySetDisactive::delayTime); }

// An object without a graphic gets an invisible one, so that it can be touched.
void ButtonClickScale::OnCreate() {
    if (auto* button = GetComponent<UI::Button>()) button->SetTransition(UI::Selectable::Transition::None);
    if (auto* graphic = GetComponent<UI::Graphic>())
        graphic->raycastTarget = true;
    else if (GetComponent<PolygonCollider2D>())
        sceneObject->AddComponent<Kestrom::UIBlockPolygon>();
    else
        sceneObject->AddComponent<Kestrom::UIBlock>();
}

void ButtonClickScale::ScaleTo(float scale) {
    static constexpr float seconds = 0.05f;
    // Two tweens must not write the same scale, as when a quick release comes within the 0.05
    // seconds of the press.
    if (tween) tween->Kill();
    tween = Tweening::TweenProperty<&Transform::GetLocalScale, &Transform::SetLocalScale>(*transform, {scale, scale, scale}, seconds);
    tween->SetUnscaled(IgnoreScaleTime);
}

void ButtonClickScale::OnPointerDown(EventSystems::PointerEventData&) {
    const auto* control = GetComponent<UI::Selectable>();
    // A control that is missing or disabled does not shrink, but the callback is told of the press
    // all the same.
    if (control && control->IsInteractable()) ScaleTo(ClickDownScale);
    OnPointDownCallback.Invoke(true);
}

void ButtonClickScale::OnPointerUp(EventSystems::PointerEventData&) {
    // Does not ask whether the control is interactable, because it may have been disabled since
    // the press and would stay small.
    ScaleTo(ClickUpScale);
    OnPointDownCallback.Invoke(false);
}

// The release may never reach a disabled object, so the scale is set at once, after the tween that
// could overwrite it has ended.
void ButtonClickScale::OnDisable() {
    if (tween) tween->Kill();
    ResetScale();
}

// Both values are taken once and do not follow later changes among the siblings. As the second of
// five children, the object moves to index 4 when pressed and back to 1 afterwards.
void PressActivator::OnStart() {
    const Transform* parent = transform->GetParent();
    if (count == 0 && parent) count = parent->GetChildCount();
    place = transform->GetSiblingIndex();
}

void PressActivator::SetPressed(bool is) {
    // Move does nothing unless this is set, so it has to be true before the move to the front, and
    // gets its real value only after the move.
    isPressed = true;
    Move(is);
    isPressed = is;
}

void PressActivator::Move(bool isInFront) const {
    // The pointer also calls this when it enters or leaves. Mere hovering has no effect, but a
    // held press drops back outside and comes forward again inside.
    if (isPressed) transform->SetSiblingIndex(isInFront ? count - 1 : place);
}

void PressActivator::OnDisable() {
    // Has to come before the flag is cleared, or the object would stay in front.
    Move(false);
    isPressed = false;
}

void DropdownEx::SetListShowStatus(bool isShown) {
    if (isShown == listShowStatus) return;
    // Listeners are called before anything is switched: GetListShowStatus still gives the old
    // value, and only the argument tells the new one.
    Raise(OnShowStatusChange, isShown);
    for (const Ref<SceneObject>& object : activeSceneObject)
        if (object) object->SetActive(isShown);
    for (const Ref<SceneObject>& object : inactiveSceneObject)
        if (object) object->SetActive(!isShown);
    listShowStatus = isShown;
}

Ref<SceneObject> DropdownEx::CreateDropdownList() {
    const Ref<SceneObject> list = Dropdown::CreateDropdownList();
    SetListShowStatus(true);
    return list;
}

void DropdownEx::DestroyDropdownList(SceneObject& object) {
    // Reported while the list still exists, as opening is reported once it does.
    SetListShowStatus(false);
    Dropdown::DestroyDropdownList(object);
}

void DelaySetDisactive::OnEnable() {
    // Each enabling starts the full delay anew. Without this, an object enabled again after 3 of 5
    // seconds could vanish 2 seconds later.
    routine.Stop();
    routine = StartRoutine(HideLater());
}

Routine DelaySetDisactive::HideLater() {
    co_await Seconds(delayTime);
    sceneObject->SetActive(false);
}

} // namespace Client
