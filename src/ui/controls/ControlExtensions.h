#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"

namespace Client {

namespace ButtonExtensions {
void SetClickListener(UI::Button& button, const Sys::Action<>& action); // instead of all others
} // namespace ButtonExtensions

namespace ToggleExtensions {
// Replaces all other listeners. Called only when the toggle goes on, and not for changes that the callback itself makes.
void AddClickListener(UI::Toggle& toggle, const Sys::Action<bool>& callback);
} // namespace ToggleExtensions

} // namespace Client
