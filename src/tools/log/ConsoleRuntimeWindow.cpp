/*
 * Collects log messages for a window and saves the errors to a file. `Init` subscribes a static
 * receiver, which hands messages to the window in `listening`; there they are stored with a
 * finished row and counted by type. Errors also gather in `unwritten` until `Write` empties it.
 * Drawing works on the same list and remembers the chosen item by its address, so code that
 * removes items must also take care of `selected`.
 */
#include "tools/log/ConsoleRuntimeWindow.h"

#include "core/extensions/PlayerPrefHelper.h"
#include "engine/gui/Gui.h"
#include "engine/object/text/DateTime.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/OpenWithSystem.h"
#include "engine/platform/Time.h"
#include "tools/gui/DebugRuntimeGUI.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace Client {

namespace fs = std::filesystem;

static constexpr const char* timeFormat = "[HH:mm:ss.fff] ";
static constexpr int rowSize = 16;

// The file.

std::string DebugLogWriter::GetPath() { return Application::GetPersistentDataPath() + "/" + LOG_FILE_NAME; }

void DebugLogWriter::Write(const std::string& text) {
    // `std::exchange` returns false for the first call alone, which selects truncation. Opening is
    // enough for that: even an empty first text clears the file of the previous run.
    std::ofstream file(GetPath(), std::exchange(isAppend, true) ? std::ios::app : std::ios::trunc);
    file << text;
}

void DebugLogWriter::OpenFile() const {
    if (fs::exists(GetPath())) OpenWithSystem(GetPath());
}

void DebugLogWriter::CopyFile() const {
    const fs::path folder = fs::path(Application::GetPersistentDataPath()) / "ErrorLog";
    std::error_code failure; // set if the copy exists already, too
    fs::create_directories(folder, failure);
    // With an error code these calls report failure without throwing, so a missing log file
    // doesn't interrupt `Destroy`.
    fs::copy_file(GetPath(), folder / ("ErrorLog_" + DateTime::Now().ToString("yyyyMMdd_HHmmss") + ".txt"), failure);
}

// New messages.

void ConsoleRuntimeWindow::Init() {
    listening = this;
    Debug::messageReceived -= &Receive; // in case an earlier game ended with the program
    Debug::messageReceived += &Receive;
    // Both values start equal, so `Update` stores nothing until a toggle is really changed.
    // Filters without a stored value are on.
    for (Filter& filter : filters) filter.isOn = filter.wasOn = PlayerPrefHelper::GetBool(filter.key, true);
}

void ConsoleRuntimeWindow::Destroy() {
    // Only a game that had errors leaves a copy. The counter is reset here, so the next game
    // starts from zero.
    if (std::exchange(errorsInGame, 0)) {
        // Must come before the copy, or the errors still waiting would be absent from it.
        Write();
        writer.CopyFile();
        Debug::Log("create error log file success ");
    }
    Debug::messageReceived -= &Receive;
    listening = nullptr;
    errorListener = nullptr;
    // Lets the next game's first message write at once instead of waiting for the old interval to
    // end.
    nextWrite = 0;
}

void ConsoleRuntimeWindow::Receive(const std::string& text, const std::string& stack, LogType type) {
    if (listening) listening->OnLogMessageReceived(text, stack, type);
}

static std::string ColorDigits(LogType type) {
    const Color32 color = ConsoleRuntimeWindow::GetLogStringColor(type);
    return Format("{0:X2}{1:X2}{2:X2}", color.r, color.g, color.b);
}

void ConsoleRuntimeWindow::OnLogMessageReceived(const std::string& text, const std::string& stack, LogType type) {
    // Folded into errors first, because the filters know just three types and `GetCount` reports 0
    // for these two.
    if (type == LogType::Assert || type == LogType::Exception) type = LogType::Error;
    const std::string time = DateTime::Now().ToString(timeFormat);
    // Without a line break `find` returns `npos`, and `substr` then takes the whole text.
    const std::string row =
        Format("<color=#{0}><size={1}>{2}{3}</size></color>", ColorDigits(type), rowSize, time, text.substr(0, text.find('\n')));
    items.push_back({type, text, stack, row});
    // The 100th message of a type pushes out the oldest of that type, which brings the count back
    // to 99. Other types are unaffected, so a flood of infos can't displace errors.
    if (++counts[static_cast<size_t>(type)] > mostItems) DropOldest(type);
    if (type == LogType::Error) {
        unwritten += time + text + "\n" + stack + "\n\n\n";
        ++errorsInGame;
        if (errorListener) errorListener();
    }
    const float passed = Time::GetRealtimeSinceStartup();
    // Limits file access to once in 15 seconds. After a write at 20 s, messages up to 35 s only
    // add to `unwritten`; the next one after that, of whatever type, writes everything. No timer
    // does this, so without new messages the text waits for the Save button, `Destroy` or the end
    // of the program.
    if (nextWrite >= passed) return;
    Write();
    nextWrite = passed + 15;
}

void ConsoleRuntimeWindow::DropOldest(LogType type) {
    // Must find an item: the caller has just added one of this type. Erasing from a `std::list`
    // leaves the addresses of the other items valid, which `selected` depends on.
    const auto oldest = std::ranges::find(items, type, &DebugLogItem::type);
    if (selected == &*oldest) selected = nullptr;
    items.erase(oldest);
    --counts[static_cast<size_t>(type)];
}

void ConsoleRuntimeWindow::Write() { writer.Write(std::exchange(unwritten, {})); }

void ConsoleRuntimeWindow::Clear() {
    items.clear();
    counts = {};
    selected = nullptr;
}

int ConsoleRuntimeWindow::GetCount(LogType type) const {
    return type == LogType::Assert || type == LogType::Exception ? 0 : counts[static_cast<size_t>(type)];
}

Color32 ConsoleRuntimeWindow::GetLogStringColor(LogType type) {
    if (type == LogType::Error) return {255, 0, 0, 255};
    return type == LogType::Warning ? Color32{255, 235, 4, 255} : Color32{255, 255, 255, 255};
}

void ConsoleRuntimeWindow::Update() {
    // `std::exchange` brings `wasOn` up to date and returns the old value, so a change is stored
    // once and not in every frame.
    for (Filter& filter : filters)
        if (std::exchange(filter.wasOn, filter.isOn) != filter.isOn) PlayerPrefHelper::SetBool(filter.key, filter.isOn);
}

// The window.

void ConsoleRuntimeWindow::OnDraw() {
    DrawHead();
    DrawList();
    DrawSelected();
}

void ConsoleRuntimeWindow::DrawHead() {
    // Below 700 pixels the filters move to a second row of their own.
    const bool isWide = DebugRuntimeGUI::GetWindowRect().width >= 700;
    {
        const Gui::Row row;
        DrawButtons();
        if (isWide) Gui::Stretch(), DrawFilters();
    }
    if (isWide) return;
    const Gui::Row row;
    DrawFilters();
}

void ConsoleRuntimeWindow::DrawButtons() {
    if (Gui::Button("Clear All", {Gui::MaxWidth(100)})) Clear();
    if (Gui::Button("Save", {Gui::MaxWidth(100)})) Write();
    if (Gui::Button("Open Log File", {Gui::MaxWidth(150)})) writer.OpenFile();
    if (Gui::Button("Open Folder", {Gui::MaxWidth(150)})) OpenWithSystem(Application::GetPersistentDataPath());
    isScrollLocked = Gui::Toggle(isScrollLocked, "Lock Scroll", {Gui::Width(90)});
}

void ConsoleRuntimeWindow::DrawFilters() {
    for (Filter& filter : filters)
        filter.isOn = Gui::Toggle(filter.isOn, Format("{0} ({1})", filter.label, GetCount(filter.type)), {Gui::Width(filter.width + 15)});
}

void ConsoleRuntimeWindow::DrawList() {
    const Gui::Column frame(Gui::GetSkin().box);
    // Asks for the far end anew in each frame, so a position scrolled to by hand doesn't last
    // while the lock is on.
    if (isScrollLocked) listPosition.y = std::numeric_limits<float>::max();
    const Gui::Scroll scroll(listPosition);
    const DebugLogItem* chosen = nullptr;
    for (const DebugLogItem& item : items) {
        const bool isShown = std::ranges::any_of(filters, [&](const Filter& filter) { return filter.isOn && filter.type == item.type; });
        if (!isShown || !Gui::Toggle(&item == selected, item.row)) continue;
        // After a press two toggles are on, the old selection and the new one. The new one wins in
        // either order: it replaces the old one if that came first, and the old one can't replace
        // it afterwards. Pressing the selected row again leaves nothing chosen, as does hiding it
        // with a filter.
        if (!chosen || &item != selected) chosen = &item; // the one that was just pressed
    }
    // A newly chosen message shows its stack from the top.
    if (chosen && chosen != selected) stackPosition = {};
    selected = chosen;
}

void ConsoleRuntimeWindow::DrawSelected() {
    const Gui::Column frame(Gui::GetSkin().box);
    const Gui::Scroll scroll(stackPosition, {Gui::Height(DebugRuntimeGUI::GetWindowRect().height / 2.5f)});
    // Returns only after the frame is set up, so the area keeps its place when nothing is
    // selected.
    if (!selected) return;
    Gui::Style style = Gui::GetSkin().label; // a style instead of tags, which would affect all lines
    style.fontSize = rowSize;
    {
        Gui::Style head = style;
        head.bold = true;
        head.SetTextColor(GetLogStringColor(selected->type));
        const Gui::Row row;
        Gui::Label(selected->message, head);
        if (Gui::Button("复制", {Gui::Width(60), Gui::Height(30)})) Clipboard::Set(selected->message + "\n\n" + selected->stack);
    }
    Gui::Label(selected->stack, style);
}

} // namespace Client
