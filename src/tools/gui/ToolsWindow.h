#pragma once

#include "tools/gui/DebugWindowTabbar.h"

namespace Client {

// A tab with what has no switch of its own.
class ToolsWindow : public IDebugWindow {
public:
    void OnDraw() override;
    static void Step(); // in each frame: what is switched on stays so after a restart

private:
    static inline bool showsTemperature = false, showsScriptMemory = false, showsTriangles = false;
};

} // namespace Client
