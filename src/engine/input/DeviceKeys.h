#pragma once

#include "engine/input/KeyCode.h"

#include <cstdint>

namespace Engine {

// What SDL calls the keys.
struct DeviceKeys {
    static KeyCode ToKey(int32_t code); // none for keys that nobody asks for
    static int32_t ToCode(KeyCode key);
    static bool AreOnScreen(); // while a text is typed
};

} // namespace Engine
