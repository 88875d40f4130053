#include "core/log/LogConsole.h"
#include "core/log/LogFile.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Kestrom;

namespace {

struct Memory : ILogAppender {
    std::mutex lock;
    std::vector<std::string> lines;
    void AppendLog(const LogItem& item) override {
        const std::scoped_lock guard(lock);
        lines.push_back(Format("{0} {1} {2}", item.severity, item.moduleName, item.message));
    }
};

struct LogTest : testing::Test {
    std::shared_ptr<Memory> memory = std::make_shared<Memory>();
    const Logger& logger = LogSystem::GetLogger("Door");

    LogTest() { LogSystem::AddAppender(memory); }
    ~LogTest() override { LogSystem::ClearAppenders(); }
};

TEST_F(LogTest, MessagesReachEveryAppenderWithTheirValuesFilledIn) {
    const auto second = std::make_shared<Memory>();
    LogSystem::AddAppender(second);
    EXPECT_EQ(&logger, &LogSystem::GetLogger(std::string("Door")));
    EXPECT_NE(&logger, &LogSystem::GetLogger("door"));
    logger.LogInfo("plain {0}");
    logger.LogWarning("{0} of {1:F1}", "half", 2);
    logger.LogError("{0} and {1}", 1);
    logger.LogError(static_cast<const Object*>(nullptr), std::runtime_error("broken"));
    const std::vector<std::string> wanted = {"Info Door plain {0}", "Warning Door half of 2.0", "Error Door {0} and {1}",
                                             "Error Door std::runtime_error: broken"};
    EXPECT_EQ(memory->lines, wanted);
    EXPECT_EQ(second->lines, wanted);
    EXPECT_TRUE(LogSystem::RemoveAppender(second));
    EXPECT_FALSE(LogSystem::RemoveAppender(second));
    logger.LogInfo("one");
    EXPECT_EQ(second->lines.size(), wanted.size());
}

TEST_F(LogTest, AppendersComeAndGoWhileThreadsLogAndAppendersFail) {
    struct Fails : ILogAppender {
        void AppendLog(const LogItem&) override { throw std::runtime_error("disk full"); }
    };
    struct Leaves : ILogAppender {
        std::weak_ptr<ILogAppender> self;
        void AppendLog(const LogItem&) override { LogSystem::RemoveAppender(self.lock()); }
    };
    LogSystem::ClearAppenders();
    LogSystem::AddAppender(std::make_shared<Fails>());
    LogSystem::AddAppender(memory);
    logger.LogInfo("passed on");
    EXPECT_EQ(memory->lines.size(), 1u);

    LogSystem::ClearAppenders();
    LogSystem::AddAppender(memory);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            for (int line = 0; line < 500; ++line) LogSystem::GetLogger(std::to_string(i)).LogInfo("{0}", line);
        });
    for (int i = 0; i < 200; ++i) {
        const auto leaves = std::make_shared<Leaves>();
        leaves->self = leaves;
        LogSystem::AddAppender(leaves);
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(memory->lines.size(), 1 + 4 * 500u);
}

TEST_F(LogTest, TheFileHoldsWhatWasLoggedSinceItWasBegun) {
    const TemporaryFolder folder;
    const auto path = folder / "Log" / "Door.txt";
    const auto text = [&] {
        std::ifstream file(path);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const auto file = std::make_shared<LogFile>(path);
    LogSystem::AddAppender(file);
    logger.LogInfo("one");
    logger.LogError("two");
    const std::string lines = text();
    EXPECT_TRUE(lines.starts_with("[Info][Door][") && lines.find("]: one\n[Error][Door][") != std::string::npos &&
                lines.ends_with("]: two\n"))
        << lines;
    file->ClearLog();
    EXPECT_EQ(text(), "");
    logger.LogInfo("three");
    EXPECT_TRUE(text().ends_with("]: three\n"));
}

} // namespace
