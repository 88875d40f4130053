#pragma once

#include "engine/object/maths/Vectors.h"
#include "tools/gui/DebugWindowTabbar.h"

namespace Client {

// The text of the tab: the lines that were sent, and what the scripts logged for each.
struct LuaConsole {
    static inline std::string szContent = "Lua";
    static void SendLuaCmdToClient(const std::string& text) { szContent += "\n" + text; }
};

// A tab that sends lines to the scripts.
class LuaConsoleGUI : public IDebugWindow {
public:
    void Init() override { LuaConsole::szContent = "不要在这里输入指令，这是输出内容"; }
    void OnDraw() override;

private:
    Vector2 position;
    std::string input;
    std::vector<std::string> history;
    int historyIndex = 0;

    void Send();
    void Recall(int step);
};

} // namespace Client
