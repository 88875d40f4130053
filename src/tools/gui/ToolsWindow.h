#pragma once

#include "tools/gui/DebugWindowTabbar.h"

namespace Client {

// A tab for tools without a switch of their own.
class ToolsWindow : public IDebugWindow {
public:
    void OnDraw() override;
    static void Step(); // once a frame; switches stay on after a restart

private:
    static inline bool showsTemperature = false, showsScriptMemory = false, showsTriangles = false;
};

} // namespace Client
