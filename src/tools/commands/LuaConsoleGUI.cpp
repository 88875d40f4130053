/*
 * Draws the output text above an input field, and sends the input to the scripts while copying
 * what is logged meanwhile into the output. Sent lines go into a history that Recall walks,
 * putting the chosen one back into the field.
 */
#include "tools/commands/LuaConsoleGUI.h"

#include "core/host/GameRoot.h"
#include "engine/gui/Gui.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Client {

void LuaConsoleGUI::OnDraw() {
    const Gui::Column column;
    {
        const Gui::Scroll scroll(position);
        Gui::TextArea(LuaConsole::szContent);
    }
    input = Gui::TextArea(input, {Gui::Height(100)});
    if (Gui::Button("Send")) Send();
    if (Gui::Button("上一条")) Recall(-1);
    if (Gui::Button("下一条")) Recall(1);
    if (!Gui::Button("清除输出历史(清不定时手动点一下，引擎不允许文本过长)")) return;
    LuaConsole::szContent.clear();
    Gui::SetFocusedControl(0);
}

static void TakeAnswer(const std::string& text, const std::string&, LogType) { LuaConsole::SendLuaCmdToClient(text); }

void LuaConsoleGUI::Send() {
    if (input.empty()) return;
    const std::string sent = std::exchange(input, {});
    history.push_back(sent);
    // One past the newest, so that stepping back by 1 lands on it: with 3 entries, 3 - 1 = 2.
    historyIndex = static_cast<int>(history.size());
    LuaConsole::SendLuaCmdToClient(sent);
    Gui::SetFocusedControl(0);
    position = {0, 9e9f};
    const GameRoot* root = GameRoot::Instance();
    if (!root) return;
    // Subscribed for the duration of the call. A standard exception is caught and logged before
    // the handler is removed.
    Debug::messageReceived += &TakeAnswer;
    try {
        root->LuaConsoleGm(sent);
    } catch (const std::exception& error) {
        Debug::LogException(error);
    }
    Debug::messageReceived -= &TakeAnswer;
}

void LuaConsoleGUI::Recall(int step) {
    if (history.empty()) return;
    // The clamp needs at least one entry, as its upper bound would otherwise be -1.
    historyIndex = std::clamp(historyIndex + step, 0, static_cast<int>(history.size()) - 1);
    input = history[static_cast<size_t>(historyIndex)];
    Gui::SetFocusedControl(0);
}

} // namespace Client
