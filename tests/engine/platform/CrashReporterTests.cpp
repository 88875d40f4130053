/*
 * Makes child processes crash and reads the reports they leave in the crash folder. ReportOf
 * forks, sets up the reporter in the child, lets it fail in the given way and returns the report
 * to the parent, which looks for the expected parts. The child starts with a copy of what SetUp
 * prepared, and nothing it changes in memory comes back; only the file and the signal do. The last
 * tests look at how reports are announced and cleared away at the next start.
 */
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/platform/Application.h"
#include "engine/platform/CrashReporter.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "support/TemporaryFolder.h"

#include <csignal>
#include <cstring>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace Engine;
namespace fs = std::filesystem;

// What the stack of a report has to name.
static int* volatile nowhere = reinterpret_cast<int*>(0x18);
// The pointer is volatile, so the compiler has to load it and cannot reason about its value. The
// report must show 0x18 as the address.
void WriteNowhere() { *nowhere = 1; }
int CallForEver(int depth) {
    static int (*volatile again)(int) = &CallForEver;
    // Calling through a volatile pointer and adding afterwards keeps this from being turned into a
    // loop, so the stack really runs out. The read after the call is never reached.
    return again(depth + 1) + *nowhere;
}
// As the runtime of the scripts makes code known that it has just compiled: the next look at a stack sorts it into memory of its own.
extern "C" void __register_frame(const void*);
// Has to last as long as the process, since the unwinder keeps the pointer and reads the records
// later.
const struct {
    uint32_t size = 16, id = 0;
    uint8_t how[12] = {1, 0, 1, 0x78, 16, 12, 7, 8, 0x90, 1};
    uint32_t codeSize = 24, distance = 24;
    uint32_t codeRange[5] = {1, 0, 1};
    uint32_t end = 0;
} compiledCode;

// The heap notices while it holds its own lock.
void SpoilHeap() {
    // Done before the damage, so that the reporter's look at the stack is the one that wants
    // memory, at a time when the heap is locked.
    __register_frame(&compiledCode);
    constexpr size_t size = 100'000;
    for (char* volatile block;;) {
        block = static_cast<char*>(malloc(size));
        // Writes past the end of the block, over what the heap keeps there, until a later malloc
        // notices and aborts.
        std::memset(block + size, -1, 64);
    }
}
void ThrowUncaught() { throw std::runtime_error("no more swords"); }

namespace {

struct CrashReporterTests : testing::Test {
    const TemporaryFolder folder;

    void SetUp() override {
#ifdef __SANITIZE_ADDRESS__
        GTEST_SKIP() << "sanitizers report crashes themselves";
#endif
        Application::Start({.package = folder / "package", .data = folder.path});
    }
    std::vector<fs::path> Reports() const { return Files::List(folder / "crash", "*.txt"); }

    // The report of a child process that ends so, and the signal that ended it.
    std::string ReportOf(void (*end)(), int signal) const {
        // Clears earlier reports, so that a single one afterwards must come from this child.
        fs::remove_all(folder / "crash");
        const pid_t child = fork();
        if (child == 0) {
            CrashReporter::Configure("test channel", "1.10", "");
            CrashReporter::Start("test application");
            CrashReporter::EnableExceptionHandler();
            CrashReporter::SetUserId("player 7");
            CrashReporter::SetScene(12);
            // More errors than a report keeps, which KeepsTheLastErrors relies on.
            for (int i = 0; i < 60; ++i) Debug::LogError("error " + std::to_string(i));
            end();
            // Reached only if the failure did not happen. It ends the child without running the
            // remaining tests a second time, and the parent then sees an exit instead of a signal.
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status));
        EXPECT_EQ(WTERMSIG(status), signal);
        return Reports().size() == 1 ? Files::Read(Reports()[0]) : "";
    }
};

} // namespace

TEST_F(CrashReporterTests, EachWayLeavesItsReport) {
    struct {
        void (*end)();
        int signal;
        std::vector<const char*> holds;
    } const cases[] = {
        {&WriteNowhere, SIGSEGV, {"signal: SIGSEGV\n", "address: 0x18\n", "WriteNowhere"}},
        {+[] { CallForEver(0); }, SIGSEGV, {"signal: SIGSEGV\n", "CallForEver"}},
        {+[] { std::thread(&ThrowUncaught).join(); }, SIGABRT, {"signal: SIGABRT\n", "exception: no more swords\n", "ThrowUncaught"}},
        {&SpoilHeap, SIGABRT, {"signal: SIGABRT\n", "SpoilHeap"}},
        {+[] { std::abort(); }, SIGABRT, {"signal: SIGABRT\n"}},
        {+[] { raise(SIGFPE); }, SIGFPE, {"signal: SIGFPE\n"}},
        {+[] { raise(SIGBUS); }, SIGBUS, {"signal: SIGBUS\n"}},
        {+[] { raise(SIGILL); }, SIGILL, {"signal: SIGILL\n"}},
    };
    for (const auto& [end, signal, holds] : cases) {
        const std::string report = ReportOf(end, signal);
        EXPECT_NE(report.find("application: test application\nchannel: test channel\nversion: 1.10\nuser: player 7\nscene: 12\n"),
                  report.npos);
        for (const char* part : holds) EXPECT_NE(report.find(part), report.npos) << part << " lacks in\n" << report;
    }
}

TEST_F(CrashReporterTests, KeepsTheLastErrors) {
    const std::string report = ReportOf(
        +[] { std::abort(); }, SIGABRT);
    // Of the errors 0 to 59 the last 50 remain, so 10 is the first one kept.
    EXPECT_EQ(report.find("error 9\n"), report.npos);
    EXPECT_NE(report.find("last errors:\nerror 10\nerror 11\n"), report.npos);
    EXPECT_TRUE(report.ends_with("error 59\n"));
}

TEST_F(CrashReporterTests, AFolderThatCannotBeMadeStopsNobody) {
    // A plain file takes the place of the folder, so the folder cannot be created.
    FileWriter::Write(folder / "crash", "a file");
    EXPECT_NO_THROW(CrashReporter::Start("test application"));
}

TEST_F(CrashReporterTests, TheNextStartNamesNewReportsAndKeepsTen) {
    static std::vector<std::string> warnings;
    warnings.clear();
    Debug::messageReceived += +[](const std::string& text, const std::string&, LogType) { warnings.push_back(text); };
    ReportOf(
        +[] { std::abort(); }, SIGABRT);
    const std::string report = Reports()[0];
    for (int i = 0; i < 12; ++i) fs::copy(report, folder / ("crash/2020-01-" + std::to_string(10 + i) + ".txt"));
    // Marks the newest of the twelve copies, 10 to 21, as already known, which leaves the child's
    // report as the only new one.
    PlayerPrefs::SetString("lastCrashReport", "2020-01-21.txt");

    CrashReporter::Start("test application");
    // The second start must stay silent, as the first has already named the report.
    CrashReporter::Start("test application");
    EXPECT_EQ(warnings, std::vector{"[CrashReporter]the program has crashed, see " + report});
    // Thirteen reports were there; the three oldest go and the new one stays last.
    EXPECT_EQ(Reports().size(), 10u);
    EXPECT_EQ(Reports().back(), report);
    Debug::messageReceived = nullptr;
}
