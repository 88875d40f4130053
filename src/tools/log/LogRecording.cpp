/*
 * Records the log in two steps: a receiver queues messages in memory, and `Flush` appends them to
 * the file. An entry leaves the queue only after it was written. `path` also serves as the running
 * flag, which makes repeated calls of `Start` and `Stop` harmless.
 */
#include "tools/log/LogRecording.h"

#include "core/host/scripts/PrintFunctions.h"
#include "engine/object/text/DateTime.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"

#include <deque>
#include <filesystem>
#include <fstream>

namespace Client {

std::string LogRecording::path;

static std::deque<std::string> waiting;
static constexpr size_t mostWaiting = 10'000;

static void Receive(const std::string& text, const std::string& stack, LogType) {
    // This is the heading of a Lua traceback. Other stacks are dropped.
    const bool isScripts = stack.starts_with("stack traceback:");
    // Bounds the memory if the file can't be written: the oldest entry gives way.
    if (waiting.size() == mostWaiting) waiting.pop_front();
    waiting.push_back(isScripts ? text + "\n" + stack : text);
}

void LogRecording::Start() {
    PrintFunctions::printTraceback = true;
    Debug::filterLogType = LogType::Log; // again, as each new game resets it
    if (!path.empty()) return;
    path = Application::GetPersistentDataPath() + "/log_" + DateTime::Now().ToString("yyyyMMddHHmm") + ".txt";
    Debug::messageReceived += &Receive;
}

void LogRecording::Stop() {
    if (path.empty()) return;
    // Must precede `path.clear()`, as `Flush` does nothing without a path.
    Flush();
    path.clear();
    PrintFunctions::printTraceback = false;
    Debug::filterLogType = LogType::Error;
    Debug::messageReceived -= &Receive;
}

// If writing fails, the text waits for the next frame.
void LogRecording::Flush() {
    if (waiting.empty() || path.empty()) return;
    const bool isNew = !std::filesystem::exists(path);
    std::ofstream file(path, std::ios::app);
    // Only a new file gets the UTF-8 mark; when appending, it would land in the middle.
    if (isNew) file << "\xEF\xBB\xBF";
    while (!waiting.empty() && (file << waiting.front() << std::endl)) waiting.pop_front();
}

} // namespace Client
