#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"

namespace Client {

namespace ButtonExtensions {
void SetClickListener(UI::Button& button, const Sys::Action<>& action); // instead of all others
} // namespace ButtonExtensions

namespace ToggleExtensions {
// Instead of all others, and only when it goes on. What the callback itself switches is not told.
void AddClickListener(UI::Toggle& toggle, const Sys::Action<bool>& callback);
} // namespace ToggleExtensions

} // namespace Client
