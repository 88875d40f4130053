#pragma once

#include "engine/object/maths/Color.h"
#include "engine/object/maths/Vectors.h"
#include "engine/platform/Debug.h"
#include "tools/gui/DebugWindowTabbar.h"

#include <array>
#include <list>

namespace Client {

struct DebugLogItem {
    LogType type; // error, warning or message
    std::string message, stack;
    std::string row; // the first line, as the list shows it
};

// The file with this run's errors, and its copies.
class DebugLogWriter {
public:
    static constexpr const char* LOG_FILE_NAME = "debug_log.txt";

    void Write(const std::string& text); // the first text of a run overwrites the file
    void OpenFile() const;
    void CopyFile() const; // into "ErrorLog", by date and time

private:
    bool isAppend = false;

    static std::string GetPath();
};

// The log of the main thread: the last 99 messages of each kind. Errors are also written to a file.
class ConsoleRuntimeWindow : public IDebugWindow {
public:
    void Init() override;
    void Destroy() override;
    void OnDraw() override;
    void Update() override;
    void OnApplicationQuit() { Write(); }

    int GetCount(LogType type) const;
    static Color32 GetLogStringColor(LogType type);
    void Write(); // writes the errors that are waiting
    void Clear();

    std::function<void()> errorListener; // called for each

private:
    struct Filter {
        LogType type;
        const char *key, *label;
        float width;
        bool isOn = true, wasOn = true; // `wasOn` is the stored value
    };
    static constexpr int mostItems = 99; // of a kind

    std::list<DebugLogItem> items;
    std::array<Filter, 3> filters = {{{LogType::Log, "runtime_debug_log_filter", "Info", 70},
                                      {LogType::Warning, "runtime_debug_warning_filter", "Warning", 90},
                                      {LogType::Error, "runtime_debug_error_filter", "Error", 80}}};
    std::array<int, 4> counts = {}; // by type
    const DebugLogItem* selected = nullptr;
    Vector2 listPosition, stackPosition;
    bool isScrollLocked = false;
    DebugLogWriter writer;
    std::string unwritten;
    int errorsInGame = 0;
    float nextWrite = 0;

    static inline ConsoleRuntimeWindow* listening = nullptr;
    static void Receive(const std::string& text, const std::string& stack, LogType type);
    void OnLogMessageReceived(const std::string& text, const std::string& stack, LogType type);
    void DropOldest(LogType type);
    void DrawHead();
    void DrawButtons();
    void DrawFilters();
    void DrawList();
    void DrawSelected();
};

} // namespace Client
