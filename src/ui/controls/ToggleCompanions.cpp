/*
 * Lets objects, animators, colours, controls and sprites follow the toggle beside them. The base
 * class finds the toggle, applies its present state through Follow and then listens for changes.
 * Classes that go back to an original colour or sprite must note it before they call the base
 * OnCreate, because that may already replace it.
 */
#include "ui/controls/ToggleCompanions.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Kestrom {

ENGINE_DESCRIBE(ToggleCompanion) {}
ENGINE_DESCRIBE(ToggleActivator) {
    type.Field("actives", &ToggleActivator::actives)
        .Field("deactives", &ToggleActivator::deactives)
        .Field("activesOnly", &ToggleActivator::activesOnly)
        .Field("deactivesOnly", &ToggleActivator::deactivesOnly)
        .Field("transitionMode", &ToggleActivator::transitionMode)
        .Field("transitionTime", &ToggleActivator::transitionTime);
}
ENGINE_DESCRIBE(ToggleAnimator) { type.Field("animator", &ToggleAnimator::animator).Field("stateName", &ToggleAnimator::stateName); }
ENGINE_DESCRIBE(ToggleColor) {
    type.Field("graphic", &ToggleColor::graphic)
        .Field("toggledColor", &ToggleColor::toggledColor)
        .Field("transitTime", &ToggleColor::transitTime)
        .Field("autoHide", &ToggleColor::autoHide);
    CopyNotes(&ToggleColor::usual);
}
ENGINE_DESCRIBE(ToggleInteractable) {
    type.Field("actives", &ToggleInteractable::actives).Field("deactives", &ToggleInteractable::deactives);
}
ENGINE_DESCRIBE(ToggleSprite) {
    type.Field("image", &ToggleSprite::image).Field("toggledSprite", &ToggleSprite::toggledSprite);
    CopyNotes(&ToggleSprite::usual);
}
ENGINE_DESCRIBE(UIToggleSprite) {}

void ToggleCompanion::OnCreate() {
    toggle = GetComponent<UI::Toggle>();
    Debug::Assert(toggle.Get(), "There is no toggle beside this", this);
    if (!toggle) return;
    Follow(toggle->IsOn());
    toggle->onValueChanged.AddListener(Bind<&ToggleCompanion::Follow>(*this));
}

void ToggleCompanion::OnDestroy() {
    // Built from the same method and object as in OnCreate, so the two have to be changed
    // together.
    if (toggle) toggle->onValueChanged.RemoveListener(Bind<&ToggleCompanion::Follow>(*this));
}

// Objects.

void ToggleActivator::Follow(bool isOn) {
    Show(actives, isOn);
    Show(deactives, !isOn);
    // These two lists go one way: what going on has shown is not hidden again by going off, and
    // what going off has hidden is not shown by going on.
    if (isOn)
        Show(activesOnly, true);
    else
        Show(deactivesOnly, false);
}

void ToggleActivator::Show(const std::vector<Ref<SceneObject>>& objects, bool isShown) {
    for (const Ref<SceneObject>& object : objects) {
        if (!object) continue;
        // Without a CanvasGroup there is nothing to fade, and the object is switched at once.
        CanvasGroup* group = transitionMode == TransitionModeEnum::Fade ? object->GetComponent<CanvasGroup>() : nullptr;
        if (group)
            FadeObject(*group, isShown, transitionTime);
        else
            object->SetActive(isShown);
    }
}

// Animators.

void ToggleAnimator::Follow(bool isOn) {
    if (IsReady()) return animator->SetBool(stateName, isOn);
    if (!IsActiveAndEnabled()) return;
    // Leaves a single routine waiting, however often the toggle changes before the animator is
    // ready.
    StopAllRoutines();
    StartRoutine(FollowOnceReady());
}

Routine ToggleAnimator::FollowOnceReady() {
    co_await Until([&] { return IsReady(); });
    // Asks the toggle again, since it may have changed during the wait.
    animator->SetBool(stateName, toggle->IsOn());
}

// Colours.

void ToggleColor::OnCreate() {
    if (graphic) usual.Keep(graphic->GetColor());
    ToggleCompanion::OnCreate();
}

void ToggleColor::Follow(bool isOn) {
    if (!graphic) return;
    // Starts from the colour shown now, so a change in the middle of a transition turns round
    // without a jump.
    colorFrom = graphic->GetColor();
    colorTo = isOn ? toggledColor : *usual;
    leftTime = transitTime;
    if (autoHide && (isOn || leftTime > 0)) graphic->SetEnabled(true);
    // Without a transition time the colour is set here, and OnFrame never comes to divide by zero.
    if (leftTime <= 0) Arrive();
}

void ToggleColor::OnFrame() {
    if (leftTime <= 0 || !graphic) return;
    leftTime -= Time::GetDeltaTime();
    if (leftTime > 0)
        graphic->SetColor(Maths::Lerp(colorFrom, colorTo, 1 - leftTime / transitTime));
    else
        Arrive();
}

void ToggleColor::Arrive() {
    graphic->SetColor(colorTo);
    // Waits for the end, so that fading out to a transparent colour can be seen.
    if (autoHide && colorTo.a == 0) graphic->SetEnabled(false);
}

// Others.

void ToggleInteractable::Follow(bool isOn) {
    for (const Ref<UI::Selectable>& control : actives)
        if (control) control->SetInteractable(isOn);
    for (const Ref<UI::Selectable>& control : deactives)
        if (control) control->SetInteractable(!isOn);
}

void ToggleSprite::OnCreate() {
    if (image) usual.Keep(image->GetSprite());
    ToggleCompanion::OnCreate();
}

void ToggleSprite::Follow(bool isOn) {
    if (image) image->SetSprite(isOn ? toggledSprite.Get() : usual->Get());
}

void UIToggleSprite::OnCreate() {
    const UI::Toggle* own = GetComponent<UI::Toggle>();
    if (!own) return;
    // Has to be set first, as the base class notes the usual sprite from it. Without a toggle the
    // method ends before the assertion in ToggleCompanion.
    image = own->GetImage();
    ToggleSprite::OnCreate();
}

} // namespace Kestrom
