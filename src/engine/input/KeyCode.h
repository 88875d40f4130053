#pragma once

#include "engine/object/Values.h"

namespace Engine {

// A key has the code of its character, as typed without Shift. Keys without a character have higher codes.
// clang-format off
enum class KeyCode {
    None = 0, Backspace = 8, Tab = 9, Clear = 12, Return = 13, Pause = 19, Escape = 27, Space = 32,
    Percent = 37, Plus = 43, Less = 60, Equals = 61, Greater = 62, Question = 63,
    Alpha0 = 48, Alpha1, Alpha2, Alpha3, Alpha4, Alpha5, Alpha6, Alpha7, Alpha8, Alpha9,
    A = 97, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Delete = 127,
    UpArrow = 273, DownArrow, RightArrow, LeftArrow, Insert, Home, End, PageUp, PageDown,
    F1 = 282, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    RightShift = 303, LeftShift, RightControl, LeftControl, RightAlt, LeftAlt,
    Help = 315, Print = 316, Break = 318, Menu = 319,
};
// clang-format on
ENGINE_ENUM(KeyCode, None, Tab, Clear, Return, Pause, Escape, Space, Percent, Plus, Less, Equals, Greater, Question, Alpha0, Alpha1, Alpha2,
            Alpha3, Alpha4, Alpha5, Alpha6, Alpha7, Alpha8, Alpha9, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X,
            Y, Z, Delete, Insert, End, PageUp, PageDown, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Help, Print, Break, Menu)

} // namespace Engine
