#pragma once

#include "engine/object/Actions.h"

#include <functional>

// An action that does what the test says.
Sys::Action<> Calls(std::function<void()> react);
