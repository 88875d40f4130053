#pragma once

#include "engine/object/maths/Rect.h"
#include "tools/log/ConsoleRuntimeWindow.h"

namespace Client {

// The debug window. Folded, it is a small icon that turns red at errors; open, it shows the log and other tabs.
class DebugRuntimeGUI {
public:
    float WindowScale = 1; // stored by the tab for settings

    void Init(); // for a new game; first ends the former tabs
    void Destroy();
    void Update() { tabs.Update(); }
    void OnGUI();
    void OnApplicationQuit() { log->OnApplicationQuit(); }
    void RegisterWindow(const std::string& name, const std::shared_ptr<IDebugWindow>& window);
    void SetIconPosToScreenCenter() { isIconCentered = true; } // with the next pass
    static Rect GetWindowRect();

private:
    DebugWindowTabbar tabs;
    const std::shared_ptr<ConsoleRuntimeWindow> log = std::make_shared<ConsoleRuntimeWindow>(); // survives restarts
    Rect icon = {0, 16, 90, 70};
    bool isOpen = false, isIconCentered = false;

    void DrawIcon();
    void MoveIcon();
};

} // namespace Client
