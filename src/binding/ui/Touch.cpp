#include "binding/Table.h"
#include "ui/touch/UIJoystick.h"

namespace Client {

template <auto Event, class Listener> static void Listen(UIJoystick& joystick, const Listener& listener) { joystick.*Event += listener; }

static void Bind(ClassTable<UIJoystick>& type) {
    using Moved = Sys::Action<float, float>;
    type.Function("AddDragBeginListener", &Listen<&UIJoystick::OnDragBegin, Moved>)
        .Function("AddDragUpdateListener", &Listen<&UIJoystick::OnDragUpdate, Moved>)
        .Function("AddDragEndListener", &Listen<&UIJoystick::OnDragEnd, Moved>)
        .Function("AddIsTouchedListener", &Listen<&UIJoystick::OnIsTouched, Sys::Action<bool, int>>)
        .Function("SetDynamicRange", &UIJoystick::SetDynamicRange)
        .Variable("OnDragEnd", &UIJoystick::OnDragEnd);
}
EXPOSE(ClassTable, UIJoystick)
EXPOSE_ENUM_VALUES("UIJoystick.JoystickMode", UIJoystick::JoystickMode, Fixed, Dynamic)

} // namespace Client
