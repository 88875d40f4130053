/*
 * Keeps one logger for each module name and hands each message to the current appenders. One lock
 * guards the loggers and the pointer to the appender list; a change copies the list, edits the
 * copy and swaps the pointer. Append therefore needs the lock only to fetch that pointer. The
 * switches are separate bits in an atomic number and need no lock.
 */
#include "core/log/LogSystem.h"

#include "core/log/LogConsole.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>

namespace Kestrom {

namespace {

using Appenders = std::vector<std::shared_ptr<ILogAppender>>;

struct State {
    std::mutex lock;
    // A map keeps its elements in place when others are added, so the references from `GetLogger`
    // stay valid. `std::less<>` allows a search by `string_view` without building a string.
    std::map<std::string, Logger, std::less<>> loggers;
    std::shared_ptr<const Appenders> appenders = std::make_shared<Appenders>(); // replaced, never changed, as threads iterate over it
};

// This is in a function because classes get their loggers before `main`.
State& Shared() {
    static State state;
    return state;
}

// The caller must hold the lock, from reading the old list until this swap, or a change made
// between would be lost.
void Replace(const Appenders& appenders) { Shared().appenders = std::make_shared<Appenders>(appenders); }

std::atomic<uint32_t> actFlags = 0;

// The remainder keeps the shift within 32 bits. `AsyncLoadPrefab` has the value 8, so its bit is
// 256.
uint32_t Bit(LogActType type) { return 1u << (static_cast<uint32_t>(type) % 32); }

} // namespace

const Logger& LogSystem::GetLogger(std::string_view moduleName) {
    const std::scoped_lock guard(Shared().lock);
    auto& loggers = Shared().loggers;
    const auto found = loggers.find(moduleName);
    return found != loggers.end() ? found->second : loggers.try_emplace(std::string(moduleName), moduleName).first->second;
}

void LogSystem::AddAppender(std::shared_ptr<ILogAppender> appender) {
    const std::scoped_lock guard(Shared().lock);
    Appenders appenders = *Shared().appenders;
    appenders.push_back(std::move(appender));
    Replace(appenders);
}

bool LogSystem::RemoveAppender(const std::shared_ptr<ILogAppender>& appender) {
    const std::scoped_lock guard(Shared().lock);
    Appenders appenders = *Shared().appenders;
    const auto found = std::ranges::find(appenders, appender);
    if (found == appenders.end()) return false;
    appenders.erase(found);
    Replace(appenders);
    return true;
}

void LogSystem::ClearAppenders() {
    const std::scoped_lock guard(Shared().lock);
    Replace({});
}

void LogSystem::Append(const LogItem& item) {
    std::unique_lock guard(Shared().lock);
    // The copied pointer keeps this list alive after the unlocking. Appenders run without the
    // lock, so they may log or change the list themselves; one removed meanwhile can still get
    // this message.
    const auto appenders = Shared().appenders;
    guard.unlock();
    if (appenders->empty()) LogConsole::Write(item.severity, item.message, item.context);
    for (const auto& appender : *appenders) Debug::Guard("LogSystem", "AppendLog", [&] { appender->AppendLog(item); });
}

void LogSystem::SetLogAct(LogActType type, bool on) { on ? actFlags |= Bit(type) : actFlags &= ~Bit(type); }
bool LogSystem::IsLogAct(LogActType type) { return actFlags & Bit(type); }
void LogSystem::UnActAllLog() { actFlags = 0; }

} // namespace Kestrom
