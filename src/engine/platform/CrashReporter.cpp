#include "engine/platform/CrashReporter.h"

#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/platform/CallStack.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <execinfo.h>
#include <fcntl.h>
#include <mutex>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace Engine {

namespace fs = std::filesystem;

namespace {

// Text for the signal handler, which can neither allocate nor wait for a lock. A change while it reads garbles a line of the report.
template <size_t Size> class FixedText {
public:
    void Set(std::string_view text) {
        size = std::min(text.size(), Size);
        std::memcpy(bytes, text.data(), size);
    }
    std::string_view Get() const { return {bytes, size}; }

private:
    char bytes[Size];
    size_t size = 0;
};

#ifdef __SANITIZE_ADDRESS__
constexpr bool isSanitized = true;
#else
constexpr bool isSanitized = false;
#endif

constexpr size_t reportsKept = 10, linesKept = 50;

FixedText<64> application, channel, version, user, scene;
FixedText<1024> exception;
char reportPath[PATH_MAX];

std::array<FixedText<512>, linesKept> errors;
size_t errorCount = 0;
std::mutex errorLock;

void KeepError(const std::string& text, const std::string&, LogType type) {
    if (type == LogType::Log || type == LogType::Warning) return;
    const std::scoped_lock guard(errorLock);
    errors[errorCount++ % linesKept].Set(text);
}

struct SignalName {
    int signal;
    std::string_view name;
};
constexpr SignalName signals[] = {{SIGSEGV, "SIGSEGV"}, {SIGABRT, "SIGABRT"}, {SIGBUS, "SIGBUS"}, {SIGFPE, "SIGFPE"}, {SIGILL, "SIGILL"}};

// From here to `WriteReport` only what may be called in a signal handler.
void WriteLine(int file, std::string_view name, std::string_view value) {
    for (const std::string_view text : {name, value, std::string_view("\n")})
        if (write(file, text.data(), text.size()) < 0) return;
}

// Reading a stack takes memory if scripts were compiled since the last time. A thread that crashed may hold the heap's lock, so another one
// reads its own stack first, whenever it is asked through this line.
int reader[2];

void ReadStacks() {
    void* call;
    for (char byte; read(reader[1], &byte, 1) == 1 && ReadCallStack({&call, 1}) > 0;)
        if (write(reader[1], &byte, 1) != 1) return;
}

bool CanReadStack() {
    constexpr int longest = 1000; // milliseconds
    const char byte = 0;
    pollfd answer{reader[0], POLLIN, 0};
    return write(reader[0], &byte, 1) == 1 && poll(&answer, 1, longest) == 1;
}

void WriteStack(int file) {
    void* calls[64];
    WriteLine(file, "\nstack:", "");
    if (CanReadStack())
        backtrace_symbols_fd(calls, static_cast<int>(ReadCallStack(calls)), file);
    else
        WriteLine(file, "locked", "");
}

void WriteReport(int signal, const void* address) {
    const int file = open(reportPath, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return;
    WriteLine(file, "application: ", application.Get());
    WriteLine(file, "channel: ", channel.Get());
    WriteLine(file, "version: ", version.Get());
    WriteLine(file, "user: ", user.Get());
    WriteLine(file, "scene: ", scene.Get());
    WriteLine(file, "exception: ", exception.Get());
    for (const SignalName& known : signals)
        if (known.signal == signal) WriteLine(file, "signal: ", known.name);
    char digits[16];
    const auto end = std::to_chars(digits, std::end(digits), reinterpret_cast<uintptr_t>(address), 16).ptr;
    WriteLine(file, "address: 0x", {digits, static_cast<size_t>(end - digits)});
    WriteStack(file);
    WriteLine(file, "\nlast errors:", "");
    for (size_t i = errorCount - std::min(errorCount, linesKept); i < errorCount; ++i) WriteLine(file, "", errors[i % linesKept].Get());
    close(file);
}

// Each signal comes here once, then takes its usual course.
void OnSignal(int signal, siginfo_t* info, void*) {
    static std::atomic_flag isWriting;
    if (!isWriting.test_and_set()) WriteReport(signal, info->si_code > 0 ? info->si_addr : nullptr);
    raise(signal);
}

void WatchSignals() {
    if (isSanitized) return;
    static std::array<char, 64 * 1024> signalStack; // of its own, as the usual one may have overflowed
    const stack_t stack{signalStack.data(), 0, signalStack.size()};
    sigaltstack(&stack, nullptr);

    struct sigaction action {};
    action.sa_sigaction = &OnSignal;
    action.sa_flags = static_cast<int>(SA_SIGINFO | SA_ONSTACK | SA_RESETHAND);
    for (const SignalName& known : signals) sigaction(known.signal, &action, nullptr);
}

// Reads the real clock: that of the game starts on the same day in repeatable runs.
std::string StartTime() {
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count() % 1000;
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d %H.%M.%S", std::localtime(&seconds));
    return Format("{0}.{1:000}", text, milliseconds);
}

// Logs the reports that are new since the last start, and deletes old ones.
void LookAtReports(const fs::path& folder) {
    const char* lastKey = "lastCrashReport";
    const std::string last = PlayerPrefs::GetString(lastKey);
    std::vector<fs::path> reports = Files::List(folder, "*.txt");
    for (const fs::path& report : reports)
        if (report.filename() > last) Debug::LogWarning("[CrashReporter]the program has crashed, see " + report.string());
    if (!reports.empty()) PlayerPrefs::SetString(lastKey, reports.back().filename());
    for (size_t i = 0; i + reportsKept < reports.size(); ++i) fs::remove(reports[i]);
}

} // namespace

void CrashReporter::Configure(const std::string& channelId, const std::string& versionText, const std::string& userId) {
    channel.Set(channelId);
    version.Set(versionText);
    user.Set(userId);
}

void CrashReporter::SetUserId(const std::string& userId) { user.Set(userId); }
void CrashReporter::SetScene(int id) { scene.Set(std::to_string(id)); }

void CrashReporter::Start(const std::string& applicationId) {
    application.Set(applicationId);
    const fs::path folder = fs::path(Application::GetPersistentDataPath()) / "crash";
    try {
        fs::create_directories(folder);
        LookAtReports(folder);
    } catch (const std::exception& error) { // on a full disk, say: the game starts all the same
        Debug::LogError(std::string("[CrashReporter]crashes leave no reports, ") + error.what());
    }

    std::snprintf(reportPath, sizeof reportPath, "%s/%s.txt", folder.c_str(), StartTime().c_str());
    static std::once_flag once;
    std::call_once(once, [] {
        Debug::messageReceivedThreaded += &KeepError;
        if (!isSanitized && socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, reader) == 0) std::thread(&ReadStacks).detach();
    });
    WatchSignals();
}

void CrashReporter::EnableExceptionHandler() {
    std::set_terminate([] {
        try {
            if (std::current_exception()) throw;
        } catch (const std::exception& error) {
            exception.Set(error.what());
            Debug::LogError(std::string("[CrashReporter]nobody catches: ") + error.what());
        } catch (...) {
            exception.Set("of an unknown type");
        }
        std::abort();
    });
}

} // namespace Engine
