/*
 * Shows a debug window with tabs, or a small movable icon while that window is closed. `Init`
 * registers the pages, and `OnGUI` then draws one of the two forms by `isOpen`, which the icon's
 * button sets and the tabs' result clears. The log page also feeds the icon, whose label and
 * colour follow its counts.
 */
#include "tools/gui/DebugRuntimeGUI.h"

#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "tools/commands/LuaConsoleGUI.h"
#include "tools/gui/RuntimeBaseView.h"
#include "tools/gui/ToolsWindow.h"

#include <algorithm>

namespace Client {

namespace {

// Holds a plain reference, so the GUI must outlive this page.
class SettingWindow : public IDebugWindow {
public:
    explicit SettingWindow(DebugRuntimeGUI& gui) : gui(gui) {}
    // Setting `lastScale` too keeps the first `Update` from saving the value just loaded.
    void Init() override { gui.WindowScale = lastScale = PlayerPrefs::GetFloat(key, 1); }

    void OnDraw() override {
        Gui::Space(10);
        {
            const Gui::Row row;
            for (const float scale : {1.0f, 0.9f, 0.8f, 0.7f})
                if (Gui::Button(Format("Scale X {0}", scale), {Gui::MaxWidth(100), Gui::Height(40)})) gui.WindowScale = scale;
        }
        gui.WindowScale = Gui::Slider(gui.WindowScale, 0.7f, 1, {Gui::MaxWidth(500), Gui::MaxHeight(100)});
    }

    void Update() override {
        // Saves only when the scale differs from that of the previous `Update`, whether a button
        // or the slider changed it.
        if (std::exchange(lastScale, gui.WindowScale) != gui.WindowScale) PlayerPrefs::SetFloat(key, gui.WindowScale);
    }

private:
    // Renaming the key would lose the scales already saved.
    static constexpr const char* key = "debug_runtime_gui_window_scale";
    DebugRuntimeGUI& gui;
    float lastScale = 1;
};

constexpr int windowId = 100;
constexpr const char* title = "调试窗口";

} // namespace

void DebugRuntimeGUI::Init() {
    Destroy();
    tabs.Init();
    RegisterWindow("日志", log);
    // The listener captures a bare `this`, so the log must not call it once this object is gone.
    log->errorListener = [this] { SetIconPosToScreenCenter(); };
    RegisterWindow("其他/Lua控制台", std::make_shared<LuaConsoleGUI>());
    RegisterWindow("其他/设置", std::make_shared<SettingWindow>(*this));
    RegisterWindow("其他/工具", std::make_shared<ToolsWindow>());
}

void DebugRuntimeGUI::Destroy() { tabs.Destroy(); }

// `Init` runs at once, so the saved scale is in place as soon as the settings page is registered.
void DebugRuntimeGUI::RegisterWindow(const std::string& name, const std::shared_ptr<IDebugWindow>& window) {
    tabs.RegisterWindow(name, window);
    window->Init();
}

Rect DebugRuntimeGUI::GetWindowRect() {
    // A 1920x1080 screen gives 1334x768; a smaller screen is filled.
    return {0, 0, static_cast<float>(std::min(Screen::GetWidth(), 1334)), static_cast<float>(std::min(Screen::GetHeight(), 768))};
}

void DebugRuntimeGUI::OnGUI() {
    const Gui::Scale scale(WindowScale, WindowScale);
    if (isOpen) {
        Gui::Window(windowId, GetWindowRect(), title, [this] { isOpen = tabs.Draw("关闭"); });
        return;
    }
    MoveIcon();
    // The returned rectangle is kept, as the next `MoveIcon` needs its position and real size.
    icon = Gui::LayoutWindow(windowId, {icon.x, icon.y, 90, 70}, title, [this] { DrawIcon(); }); // larger if its texts are
}

// Keeps the icon on the screen.
void DebugRuntimeGUI::MoveIcon() {
    const auto width = static_cast<float>(Screen::GetWidth()), height = static_cast<float>(Screen::GetHeight());
    // The request is used up here, so the icon can be dragged away afterwards.
    if (std::exchange(isIconCentered, false)) icon.SetCenter({width / 2, height / 2});
    // The inner `max` keeps the upper bound from falling below 0, which `std::clamp` doesn't
    // allow. A width of 1000 and an icon of 90 allow x from 0 to 910.
    icon.SetPosition(
        {std::clamp(icon.x, 0.0f, std::max(0.0f, width - icon.width)), std::clamp(icon.y, 0.0f, std::max(0.0f, height - icon.height))});
}

void DebugRuntimeGUI::DrawIcon() {
    // Only the top strip drags; its width is simply more than the icon needs.
    Gui::DragHandle({0, 0, 10000, 20});
    Gui::Space(2);
    const bool hasErrors = log->GetCount(LogType::Error) > 0;
    const LogType worst = hasErrors ? LogType::Error : log->GetCount(LogType::Warning) > 0 ? LogType::Warning : LogType::Log;
    const Color32 color = ConsoleRuntimeWindow::GetLogStringColor(worst);
    const std::string text =
        Format("<color=#{0:X2}{1:X2}{2:X2}><b>{3}</b></color>", color.r, color.g, color.b, hasErrors ? "有报错" : "查看日志");
    if (Gui::Button(text, {Gui::Height(26)})) isOpen = true;
    const Gui::Row row;
    if (Gui::Button("<b>GM</b>", {Gui::Width(40)})) RuntimeViewMgr::Instance().OpenView(RuntimeViewName::GM);
    if (Gui::Button("工具")) RuntimeViewMgr::Instance().OpenView(RuntimeViewName::TOOL);
}

} // namespace Client
