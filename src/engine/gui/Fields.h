#pragma once

#include "engine/gui/Pass.h"

namespace Engine::Gui {

// The text field that has the focus, and what has been typed there.
struct Fields {
    static std::string Edit(const Control& control, const std::string& text, const Style& style, bool hasLines);
    static int GetFocus();
    static void SetFocus(int control);
    static void EndPass(); // a press elsewhere ends the focus, and so does the end of the field
};

} // namespace Engine::Gui
