/*
 * Checks what one Step of the task lists runs and in which order: frame listeners first, then
 * posted tasks, then the delayed ones that are due. The fixture fixes a frame at 0.1 s, and the
 * tasks append letters to one shared string, which Steps returns with a blank between steps.
 * Errors go to the handler given to FrameTasks, which writes them into the same string.
 */
#include "engine/platform/Time.h"
#include "engine/scene/FrameTasks.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace Engine;

namespace {

struct FrameTasksTest : testing::Test {
    static inline std::string events;
    FrameTasks tasks{[](const std::exception& error) { events += error.what(); }};

    FrameTasksTest() {
        events.clear();
        Time::captureFramerate = 10;
    }
    ~FrameTasksTest() override { Time::captureFramerate = 0; }

    static FrameTasks::Task Note(const char* text) {
        return [text] { events += text; };
    }
    // What the steps log, a blank between them.
    std::string Steps(int count) {
        events.clear();
        for (int i = 0; i < count; ++i) {
            if (i) events += ' ';
            Time::NextFrame();
            tasks.Step();
        }
        return events;
    }
};

TEST_F(FrameTasksTest, AStepRunsListenersThenPostedDelayedAndDueTasksAsAdded) {
    // At 0.1 s a frame, 0.25 s is reached in the third step, 0.15 s in the second and no delay in
    // the first.
    tasks.Delay(Note("D"), 0.25f);
    tasks.Delay(Note("d"), 0.15f);
    tasks.Delay(Note("n"));
    tasks.PostTask(Note("p"));
    tasks.AddFrameListener(Note("l"));
    EXPECT_EQ(Steps(4), "lpn ld lD l");

    tasks.Delay(Note("D"), 0.15f);
    tasks.Delay(Note("d"), 0.05f);
    // Passes 0.1 s without a Step. The next step then stands at 0.2 s, past both 0.15 and 0.05,
    // and D runs first although d was due earlier.
    Time::NextFrame();
    EXPECT_EQ(Steps(2), "lDd l") << "due in one step: as added";
}

TEST_F(FrameTasksTest, WhatAListenerAddsRunsInThisStepWhatATaskAddsInTheNext) {
    const auto addAll = [this] {
        events += '+';
        tasks.Delay(Note("n"));
        tasks.Delay(Note("0"), 0);
        tasks.PostTask(Note("p"));
    };
    FrameTasks::Handle once = tasks.AddFrameListener([&] {
        addAll();
        tasks.RemoveFrameListener(once);
        EXPECT_FALSE(once);
    });
    EXPECT_EQ(Steps(2), "+pn0 ");
    tasks.Delay(addAll);
    EXPECT_EQ(Steps(3), "+ pn0 ");
}

TEST_F(FrameTasksTest, ListenersMayAddAndRemoveEachOtherWhileTheyAreCalled) {
    FrameTasks::Handle second, third;
    bool isFirstTime = true;
    tasks.AddFrameListener([&] {
        events += '1';
        if (!std::exchange(isFirstTime, false)) return;
        // The second listener has not had its turn yet, so it is left out of this very step;
        // removing it twice does nothing more.
        tasks.RemoveFrameListener(second);
        tasks.RemoveFrameListener(second);
        tasks.AddFrameListener(Note("4"));
    });
    second = tasks.AddFrameListener(Note("2"));
    third = tasks.AddFrameListener(Note("3"));
    EXPECT_EQ(Steps(2), "134 134");

    tasks.Clear();
    EXPECT_FALSE(third);
    tasks.RemoveFrameListener(third);
    tasks.AddFrameListener([&] {
        events += 'a';
        if (!third) third = tasks.AddFrameListener(Note("b"));
    });
    // Unlike 4 above, whose adder had another listener after it and which ran at once, b waits for
    // the next step.
    EXPECT_EQ(Steps(2), "a ab") << "added by the last one";
}

TEST_F(FrameTasksTest, AnErrorEndsOnlyTheCallThatRaisedIt) {
    tasks.AddFrameListener([] { throw std::runtime_error("E"); });
    tasks.AddFrameListener(Note("l"));
    tasks.PostTask([] { throw std::runtime_error("e"); });
    tasks.PostTask(Note("p"));
    EXPECT_EQ(Steps(2), "Elep El");
}

TEST_F(FrameTasksTest, ClearDropsEverythingAlsoTheRestOfTheStep) {
    // Held by a dropped task: its end must find the lists whole.
    struct Remover {
        FrameTasks& tasks;
        ~Remover() {
            tasks.Clear();
            tasks.PostTask(Note("kept"));
        }
    };
    tasks.AddFrameListener(Note("l"));
    tasks.PostTask([this] { tasks.Clear(); });
    // The Clear in the task before destroys this one, whose Remover clears again from inside and
    // then posts. That late task outlives both calls and runs in the second step.
    tasks.PostTask([held = std::make_shared<Remover>(tasks)] { events += "dropped"; });
    tasks.Delay(Note("dropped"));
    tasks.Delay(Note("dropped"), 0);
    EXPECT_EQ(Steps(3), "l kept ");
}

TEST_F(FrameTasksTest, ThreadsPostWhileListenersRemoveEachOtherAndATaskClears) {
    constexpr int threads = 4, each = 25'000;
    std::vector<int> next(threads, 0); // of each thread: the number expected next
    std::atomic<int> posted = 0;
    const auto postAll = [&](int thread) {
        for (int i = 0; i < each; ++i) {
            tasks.PostTask([&next, thread, i] {
                EXPECT_EQ(next[thread], i);
                ++next[thread];
            });
            // Counted after posting: once the sum is 100,000 no task is still on its way, and the
            // single Step after the join runs the rest.
            ++posted;
        }
    };
    // Two listeners that keep replacing each other.
    FrameTasks::Handle handles[2];
    int calls = 0;
    std::function<void(int)> replace = [&](int other) {
        ++calls;
        tasks.RemoveFrameListener(handles[other]);
        // Takes other by value, as the parameter is gone when the listener is called.
        handles[other] = tasks.AddFrameListener([&, other] { replace(1 - other); });
    };
    handles[0] = tasks.AddFrameListener([&] { replace(1); });

    std::vector<std::thread> workers;
    for (int i = 0; i < threads; ++i) workers.emplace_back(postAll, i);
    while (posted < threads * each) tasks.Step();
    for (std::thread& worker : workers) worker.join();
    tasks.Step();
    EXPECT_EQ(next, std::vector<int>(threads, each)) << "lost or out of order";
    EXPECT_GT(calls, 0);

    tasks.PostTask([this] { tasks.Clear(); });
    for (int i = 0; i < 100; ++i) tasks.PostTask(Note("dropped"));
    calls = 0;
    tasks.Step();
    const int callsBefore = std::exchange(calls, 0);
    // The replacing must come to rest within a step: two calls at most before the posted Clear,
    // not an endless chain.
    EXPECT_LE(callsBefore, 2);
    EXPECT_EQ(Steps(2), " ");
    EXPECT_EQ(calls, 0);
}

} // namespace
