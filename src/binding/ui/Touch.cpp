/*
 * Connects touch controls to scripts: the joystick, draggable elements, the drag listener that can
 * release control, and the shrinking button. Joystick callbacks are added through one shared
 * template, and optional arguments of the drag listener are supplied by WithDefaults.
 */
#include "binding/Defaults.h"
#include "ui/controls/ButtonCompanions.h"
#include "ui/motion/ShrinkButton.h"
#include "ui/touch/PenetratableDragEventListener.h"
#include "ui/touch/UIDrag.h"
#include "ui/touch/UIJoystick.h"

namespace Client {

// The event is a template argument, so one body serves four joystick events. The += keeps the
// listeners that were added before.
template <auto Event, class Listener> static void Listen(UIJoystick& joystick, const Listener& listener) { joystick.*Event += listener; }

static void Bind(ClassTable<UIJoystick>& type) {
    using Moved = Sys::Action<float, float>;
    // OnDragEnd can be reached in two ways: AddDragEndListener appends to it, while assigning the
    // variable replaces the listeners already there.
    type.Function("AddDragBeginListener", &Listen<&UIJoystick::OnDragBegin, Moved>)
        .Function("AddDragUpdateListener", &Listen<&UIJoystick::OnDragUpdate, Moved>)
        .Function("AddDragEndListener", &Listen<&UIJoystick::OnDragEnd, Moved>)
        .Function("AddIsTouchedListener", &Listen<&UIJoystick::OnIsTouched, Sys::Action<bool, int>>)
        .Function("SetDynamicRange", &UIJoystick::SetDynamicRange)
        .Variable("OnDragEnd", &UIJoystick::OnDragEnd)
        .Fields("radius");
}
EXPOSE(ClassTable, UIJoystick)
EXPOSE_ENUM_VALUES("UIJoystick.JoystickMode", UIJoystick::JoystickMode, Fixed, Dynamic)

static void Bind(ClassTable<UIDrag>& type) {
    type.Function("OnBeginDrag", &UIDrag::OnBeginDrag)
        .Function("OnDrag", &UIDrag::OnDrag)
        .Function("OnEndDrag", &UIDrag::OnEndDrag)
        .Function("Resume", &UIDrag::Resume);
}
EXPOSE(ClassTable, UIDrag)
EXPOSE_DELEGATE("UIDrag.DropCallBackAction", UIDrag::DropCallBackAction)

static void Bind(ClassTable<PenetratableDragEventListener>& type) {
    using Listener = PenetratableDragEventListener;
    // The single argument of Get may be left out and is then null.
    WithDefaults<&Listener::Get, nullptr>::Add(type, "Get");
    // Called without an argument, ReleaseControl gets false.
    WithDefaults<&Listener::ReleaseControl, false>::Add(type, "ReleaseControl");
    type.Function("OnDrag", &Listener::OnDrag)
        .Function("OnPointerDown", &Listener::OnPointerDown)
        .Function("OnPointerUp", &Listener::OnPointerUp)
        .Variable("onBeginDrag", &Listener::onBeginDrag)
        .Variable("onDrag", &Listener::onDrag)
        .Variable("onEndDrag", &Listener::onEndDrag);
}
EXPOSE(ClassTable, PenetratableDragEventListener)

static void Bind(ClassTable<DropdownEx>&) {}
EXPOSE(ClassTable, DropdownEx)

static void Bind(ClassTable<ShrinkButton>& type) {
    // GetRedPoint hands scripts the number 1 or 0, not a boolean, so they have to compare it with
    // a number.
    type.Function("ClearTween", &ShrinkButton::ClearTween)
        .Function("CheckRedPoint", &ShrinkButton::CheckRedPoint)
        .Function("GetRedPoint", [](const ShrinkButton& button) { return button.GetRedPoint() ? 1 : 0; });
}
EXPOSE(ClassTable, ShrinkButton)

} // namespace Client
