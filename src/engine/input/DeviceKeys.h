#pragma once

#include "engine/input/KeyCode.h"

#include <cstdint>

namespace Engine {

// Converts between SDL's codes and ours.
struct DeviceKeys {
    static KeyCode ToKey(int32_t code); // `None` for keys that nobody asks for
    static int32_t ToCode(KeyCode key);
    static bool AreOnScreen(); // while a text is typed
};

} // namespace Engine
