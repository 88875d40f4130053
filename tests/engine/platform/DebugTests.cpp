/*
 * Sends messages through Debug and checks which of them reach the handlers, with what text and
 * stack. The fixture hooks up two handlers: one collects messages from the main thread, the other
 * counts those from any thread. Both write to globals, which the constructor empties; the
 * destructor puts the handlers, the switch and the filter back.
 */
#include "engine/platform/Debug.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Engine;

namespace {

struct Message {
    std::string text, stack;
    LogType type;
};
std::vector<Message> received;
// Atomic, because several threads count at once; the list above is filled from the main thread
// alone.
std::atomic<int> receivedAnywhere = 0;

void Receive(const std::string& text, const std::string& stack, LogType type) { received.push_back({text, stack, type}); }
void Count(const std::string&, const std::string&, LogType) { ++receivedAnywhere; }

struct DebugTests : testing::Test {
    DebugTests() {
        received.clear();
        receivedAnywhere = 0;
        Debug::messageReceived += &Receive;
        Debug::messageReceivedThreaded += &Count;
    }
    ~DebugTests() override {
        // Drops every handler, including those a test has added itself.
        Debug::messageReceived = nullptr;
        Debug::messageReceivedThreaded -= &Count;
        Debug::logEnabled = true;
        Debug::filterLogType = LogType::Log;
    }
    // One of each type; the types that came through.
    static std::string Passing() {
        received.clear();
        Debug::Log("a log");
        Debug::LogWarning("a warning");
        Debug::LogError("an error");
        Debug::Assert(false, "an assertion");
        Debug::LogException(std::runtime_error("an exception"));
        std::string types;
        for (const Message& message : received) types += std::to_string(static_cast<int>(message.type));
        return types;
    }
};

} // namespace

TEST_F(DebugTests, TheFilterLetsTypesThrough) {
    EXPECT_EQ(Passing(), "32014");
    // The digits are the types in the order they were sent: log 3, warning 2, error 0, assertion
    // 1, exception 4. A filter lets through its own number and lower ones, and exceptions in any
    // case: 1 gives "014".
    const std::pair<int, const char*> cases[] = {{0, "04"}, {1, "014"}, {2, "2014"}, {3, "32014"}, {4, "4"}};
    for (const auto& [filter, types] : cases) {
        Debug::filterLogType = static_cast<LogType>(filter);
        EXPECT_EQ(Passing(), types) << filter;
    }
    // Unlike the filter, this switch holds back exceptions too.
    Debug::logEnabled = false;
    EXPECT_EQ(Passing(), "");
}

TEST_F(DebugTests, ErrorsCarryTheStack) {
    Debug::LogError("[Shop]no price for sword");
    EXPECT_EQ(received[0].text, "[Shop]no price for sword");
    // The stack begins with the caller, without the frames of Debug itself.
    EXPECT_TRUE(received[0].stack.starts_with("DebugTests_ErrorsCarryTheStack_Test::TestBody()\n")) << received[0].stack;

    // A message that brings its own traceback is split at it, and no native stack is added.
    Debug::LogError("[Scheduler]task, main.lua:3: no price\nstack traceback:\n\tmain.lua:3: in function 'Buy'");
    EXPECT_EQ(received[1].text, "[Scheduler]task, main.lua:3: no price");
    EXPECT_EQ(received[1].stack, "stack traceback:\n\tmain.lua:3: in function 'Buy'");

    Debug::LogWarning("[Shop]closed");
    EXPECT_EQ(received[2].stack, "");
}

TEST_F(DebugTests, HandlersMayLogAndFail) {
    // The error logged in here must not reach the handlers again, and the exception must not reach
    // the caller of Log. So two messages arrive, not four.
    Debug::messageReceived += +[](const std::string& text, const std::string&, LogType) {
        Debug::LogError("while handling " + text);
        throw std::runtime_error("handler failed");
    };
    Debug::Log("first");
    Debug::Log("second");
    ASSERT_EQ(received.size(), 2u);
    EXPECT_EQ(received[1].text, "second");
}

TEST_F(DebugTests, OtherThreadsReachOnlyTheThreadedEvent) {
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([] {
            for (int i = 0; i < 20; ++i) Debug::Log("[Thread]line");
        });
    Debug::Log("from the main thread");
    // The count is complete only once the threads have ended: 4 times 20 lines and one from the
    // main thread make 81.
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(received.size(), 1u);
    EXPECT_EQ(receivedAnywhere, 81);
}
