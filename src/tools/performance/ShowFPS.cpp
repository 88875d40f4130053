/*
 * Measures frame rate and memory about once a second and draws them as one line, together with a
 * bar of debug commands. ShowFPS counts frames and presses in OnFrame and leaves the text in line;
 * ShowFPSBars, put on the same object by OnCreate, reads it from there and draws it. The bar
 * follows isDebugMode, which is read from PlayerPrefs at creation and then kept, while the log
 * recording starts or stops at once.
 */
#include "tools/performance/ShowFPS.h"

#include "core/host/GameRoot.h"
#include "core/host/HostHooks.h"
#include "engine/graphics/device/Device.h"
#include "engine/gui/Gui.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "engine/profiling/MemoryFigures.h"
#include "tools/gui/RuntimeGUIMgr.h"
#include "tools/gui/RuntimeGUIStyle.h"
#include "tools/log/LogRecording.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(ShowFPS) {}
ENGINE_DESCRIBE(ShowFPSBars) {}

static constexpr const char* barKey = "IS_SHOW_DEBUG_BTN";

std::string ShowFPS::GetClipboard() { return Clipboard::Get(); }
void ShowFPS::SetClipboard(const std::string& text) { Clipboard::Set(text); }

// Text that isn't a number changes nothing. A number sets both switches: "1" also turns the stored
// bar off, "2" also turns off the switch of the line, and "0" turns off both.
void ShowFPS::SetSwitch(const std::string& code) {
    const std::optional<int> number = TryParseInt(code);
    if (!number) return;
    isSwitchedOn = number == 1;
    SetDebugVisible(number == 2);
}

void ShowFPS::SetDebugVisible(bool isOn) {
    PlayerPrefs::SetInt(barKey, isOn);
    PlayerPrefs::Save();
    // Start comes before the message and Stop after it, because a stopped recording lets only
    // errors through.
    if (isOn) LogRecording::Start();
    Debug::Log(isOn ? "开启GM模式" : "关闭GM模式");
    if (!isOn) LogRecording::Stop(); // from then on only errors are logged
}

void ShowFPS::OnCreate() {
    isForDevelopers = Settings::Get("developer", false);
    isDebugMode = PlayerPrefs::GetInt(barKey) == 1;
    bars = sceneObject->GetOrAddComponent<ShowFPSBars>();
    bars->SetEnabled(false);
}

void ShowFPS::OnStart() {
    const std::string channel = HostHooks::getChannelID();
    if (isDebugMode || isForDevelopers || channel == "dev" || channel == "de1") LogRecording::Start();
}

bool ShowFPS::IsShown() { return RuntimeGUIMgr::Instance().IsGUIOpening() || isForDevelopers || isSwitchedOn; }

void ShowFPS::OnFrame() {
    const bool isShown = IsShown();
    if (isShown) {
        ++frames;
        passed += Time::GetDeltaTime();
        if (passed > 1) Measure();
    }
    // Compared first, so that SetEnabled runs only on a change. The presses below are counted even
    // while nothing is drawn, as the gesture has to work then.
    if (bars && bars->GetEnabled() != (isShown || isDebugMode)) bars->SetEnabled(isShown || isDebugMode);
    LogRecording::Flush();
    CountPresses();
}

void ShowFPS::OnDisable() {
    // Once this component is disabled, no OnFrame would switch the bars off any more.
    if (bars) bars->SetEnabled(false);
}

// Runs only after more than a second, so passed is not zero here: 61 frames in 1.01 s give 60.
// Sizes are whole megabytes, rounded down, and 123456 triangles read 123.5k. Without a GameRoot
// the scripts' memory reads 0.
void ShowFPS::Measure() {
    const auto megabytes = [](int64_t bytes) { return bytes / (1024 * 1024); };
    const GameRoot* root = GameRoot::Instance();
    const int scripts = root ? static_cast<int>(root->Collectgarbage("count") / 1024) : 0;
    const DrawFigures& drawn = Device::lastFrame;
    line = Format("fps:{0} lua:{1} memory:{2}/{3} heap:{4}/{5} gpu:{6} dc:{7}/{8}/{9:0.0}k",
                  static_cast<int>(static_cast<float>(frames) / passed), scripts, megabytes(MemoryFigures::TotalAllocated()),
                  megabytes(MemoryFigures::TotalReserved()), megabytes(MemoryFigures::CollectedUsed()),
                  megabytes(MemoryFigures::CollectedSize()), megabytes(MemoryFigures::GraphicsDriver()), drawn.passChanges, drawn.draws,
                  static_cast<double>(drawn.triangles) / 1000);
    passed = 0, frames = 0;
}

// Wants 20 presses within 4 seconds, or 10 within 2 for developers, in a corner of an eighth of
// the screen's width and height, 240 x 135 pixels at 1920 x 1080. The clock runs only while
// presses is above 0, and when it runs out both start again. Presses elsewhere neither count nor
// reset.
void ShowFPS::CountPresses() {
    const int wanted = isForDevelopers ? 10 : 20;
    if (presses > 0) gestureTime += Time::GetDeltaTime();
    if (gestureTime > (isForDevelopers ? 2 : 4)) gestureTime = 0, presses = 0;
    const Vector3 at = Input::GetMousePosition();
    const bool isInCorner = at.x < static_cast<float>(Screen::GetWidth()) / 8 && at.y < static_cast<float>(Screen::GetHeight()) / 8;
    if (!Input::GetMouseButtonDown(0) || !isInCorner || ++presses < wanted) return;
    presses = 0;
    SetDebugVisible(!isDebugMode);
}

// Drawing.

void ShowFPSBars::OnGui() {
    const ShowFPS* owner = GetComponent<ShowFPS>();
    if (!owner) return;
    if (owner->isDebugMode) DrawCommands();
    if (ShowFPS::IsShown()) DrawLine(owner->line);
}

void ShowFPSBars::DrawLine(const std::string& line) {
    const RuntimeGUIMgr& tools = RuntimeGUIMgr::Instance();
    const auto show = [](const std::string& build, const std::string& text, const Gui::Style& style) {
        const Gui::Row row;
        Gui::Label(build, {style, {Gui::ExpandWidth(false)}});
        Gui::Space(60);
        Gui::Label(text, style);
    };
    if (!tools.IsGUIOpening()) {
        const Gui::Row row;
        Gui::Space(std::trunc((static_cast<float>(Screen::GetWidth()) - 600) / 2));
        return Gui::Label(line, RuntimeGUIStyle::GreenLabel());
    }
    show(tools.GetCurUseSVNTime(), line, RuntimeGUIStyle::GreenLabel());
    if (tools.GetNewSVNTime() != tools.GetCurUseSVNTime())
        show(tools.GetNewSVNTime(), "发现新版本, 建议重启游戏!", RuntimeGUIStyle::RedLabel());
}

// Draws 24 cells in a row, or two rows of 15 if they don't fit.
void ShowFPSBars::DrawCommands() {
    const auto width = static_cast<float>(Screen::GetWidth()), height = static_cast<float>(Screen::GetHeight());
    // At 1920 x 1080 a cell measures 1080 / 20 = 54, and 24 of them take 1296, so one row is
    // enough. At 1080 x 1920 they would take 2304, so there are two rows and the size drops to
    // 1080 / 15 = 72.
    const bool isNarrow = 24 * height / 20 > width;
    const float size = std::trunc(std::min(height / 20, width / 15));
    const auto cell = [&](float x, float y, float count) { return Rect{x * size, y * size, count * size, size}; };
    const auto button = [&](int index, const char* text) {
        const auto i = static_cast<float>(index);
        return Gui::ButtonAt(isNarrow ? cell(3 + 3 * i, 1, 3) : cell(16 + 2 * i, 0, 2), text);
    };
    Gui::Space(isNarrow && isOpen ? 2 * size : size); // for what is drawn in lines
    isOpen ^= Gui::ButtonAt(cell(2, 0, 1), isOpen ? "-" : "+");
    if (!isOpen) return;
    command = Gui::TextFieldAt(cell(3, 0, 12), command);
    // Resuming sets 1, whatever the scale was before the pause.
    if (Gui::ButtonAt(isNarrow ? cell(2, 1, 1) : cell(15, 0, 1), "=")) Time::timeScale = Time::timeScale == 0 ? 1 : 0;
    if (button(0, "SetUpdate")) {
        PlayerPrefs::SetString("local_windows_custom_cdn_url", command);
        Debug::Log("SetUpdateUrl: " + command);
    }
    if (button(1, "SendGm")) Send("/gm ");
    if (button(2, "SendCmd")) Send("/cmd ");
    if (!button(3, "GmView")) return;
    if (const GameRoot* root = GameRoot::Instance()) root->ExecuteGm("/cmd gmview");
}

void ShowFPSBars::Send(const std::string& prefix) {
    if (command.empty()) return;
    // Trimmed first, so that leading blanks don't hide a prefix already typed: "add 5" and "/gm
    // add 5" both go out as "/gm add 5".
    command = Trim(command);
    if (const GameRoot* root = GameRoot::Instance()) root->ExecuteGm(command.starts_with(prefix) ? command : prefix + command);
}

} // namespace Client
