#include "engine/input/Input.h"
#include "binding/Table.h"
#include "engine/platform/DeviceState.h"

namespace Client {

static void Bind(LibraryTable<Input>& type) {
    type.Plain()
        .Function("GetMouseButtonDown", &Input::GetMouseButtonDown)
        .Function("GetMouseButtonUp", &Input::GetMouseButtonUp)
        .Function("GetKey", &Input::GetKey)
        .Function("GetKeyUp", &Input::GetKeyUp)
        .Function("GetKeyDown", &Input::GetKeyDown)
        .Static("mousePosition", &Input::GetMousePosition)
        .Static("touchCount", &Input::GetTouchCount)
        .Static("acceleration", [] { return DeviceState::acceleration; })
        .Static("location", [] { return DeviceState::location; })
        .Static("compass", [] { return DeviceState::compass; });
}
EXPOSE(LibraryTable, Input, "Engine.Input")

EXPOSE_ENUM("Engine.KeyCode", KeyCode)

} // namespace Client
