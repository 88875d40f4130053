/*
 * Checks coroutines run by a RoutineGroup: when each kind of wait goes on, in which order, where
 * errors end up and what stopping releases. Start runs a routine up to its first wait; after that
 * Step resumes the ordinary waits and StepEndOfFrame those for the end of the frame. The routines
 * append to one string, in which Frames writes a bar between the two passes. Held objects count
 * what routines keep alive, and the fixture expects none after each test.
 */
#include "engine/platform/Time.h"
#include "engine/scene/Routine.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

std::string events;

// Counts what routines hold.
struct Held {
    static inline int alive = 0;
    Held() { ++alive; }
    // Copies count as well, so one held in a copied condition must be released too.
    Held(const Held&) : Held() {}
    ~Held() { --alive; }
};

struct Download : AsyncOperation {
    ENGINE_TYPE(Download, AsyncOperation)
public:
    Held file;
    std::string error;
    bool KeepWaiting() override {
        if (!error.empty()) throw std::runtime_error(error);
        return AsyncOperation::KeepWaiting();
    }
};
ENGINE_DESCRIBE(Download) {}

struct RoutineTest : testing::Test {
    RoutineGroup group;

    RoutineTest() {
        events.clear();
        Time::captureFramerate = 10;
    }
    ~RoutineTest() override {
        group.StopAll();
        EXPECT_EQ(Held::alive, 0);
        Time::captureFramerate = 0;
        Time::timeScale = 1;
    }
    // What happens in so many frames, a blank after each.
    static std::string Frames(int count) {
        events.clear();
        for (int i = 0; i < count; ++i) {
            Time::NextFrame();
            Routines::Step();
            events += '|'; // drawing
            Routines::StepEndOfFrame();
            events += ' ';
        }
        return events;
    }
};

Ref<Download> Load(const std::string& /*key*/) { return New<Download>(); }

Routine Note(const char* text, int frames = 0) {
    Held held;
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    events += text;
}

// Takes its text by value, which puts it into the coroutine's frame; a reference could dangle
// after the first wait.
Routine Fail(std::string text, int frames) {
    Held held;
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    throw std::runtime_error(text);
}

TEST_F(RoutineTest, TheFirstStepRunsInsideTheCall) {
    EXPECT_FALSE(group.Start(Note("a")));
    EXPECT_EQ(events, "a");
    const RoutineHandle handle = group.Start(Note("b", 2));
    EXPECT_TRUE(handle);
    EXPECT_EQ(Frames(3), "| b| | ");
    EXPECT_FALSE(handle);
    EXPECT_FALSE(group.Start(Routine()));
    EXPECT_FALSE(RoutineHandle());
}

TEST_F(RoutineTest, EachKindOfWaitGoesOnInItsPass) {
    Time::timeScale = 0.5;
    const auto load = New<Download>();
    // Static because the lambda coroutine below must not capture: captures stay in the lambda
    // object, a temporary that is gone after the statement, while parameters such as load go into
    // the coroutine's frame.
    static bool isOpen;
    isOpen = false;
    const RoutineHandle handle = group.Start([](Ref<Download> load) -> Routine {
        co_await Seconds(0.1);
        events += "game";
        co_await RealSeconds(0.1);
        events += "real";
        co_await EndOfFrame();
        events += "end";
        co_await Ref<Download>();
        events += "next";
        co_await load;
        events += "load";
        co_await Until([&] { return isOpen; });
        events += "open";
        const Held held;
        const auto stillOpen = [held] { return isOpen; };
        co_await Until(stillOpen);
        events += "still";
    }(load));
    // Half speed turns 0.1 s a frame into 0.05 s of game time, so Seconds(0.1) ends in the second
    // frame and RealSeconds(0.1) one frame later. Waiting for an empty Ref takes until the next
    // frame, and so does Until, even for a condition that already holds.
    EXPECT_EQ(Frames(5), "| game| real|end next| | ");
    load->isDone = true;
    EXPECT_EQ(Frames(2), "load| | ");
    isOpen = true;
    EXPECT_EQ(Frames(3), "open| still| | ");
    EXPECT_FALSE(handle);
}

TEST_F(RoutineTest, APassGoesInOrderOfStartingAndLeavesOutWhoIsNew) {
    const auto startAnother = [](RoutineGroup* group) -> Routine {
        co_await NextFrame();
        events += 'a';
        // Runs its first part here, but its wait is not looked at in the pass under way; in the
        // next it comes last, as the youngest.
        group->Start(Note("new", 1));
        co_await Seconds(0);
        events += 'A';
    };
    group.Start(startAnother(&group));
    group.Start(Note("b", 1));
    group.Start(Note("c", 2));
    EXPECT_EQ(Frames(3), "ab| Acnew| | ");
}

TEST_F(RoutineTest, InnerRoutinesRunInPlace) {
    group.Start([]() -> Routine {
        co_await Note("a");
        Routine later = Note("b", 1);
        co_await later;
        co_await later; // is over
        events += 'c';
        // None of these waits, so they all end within one step. Were each to resume the outer
        // routine from inside its own call, the stack would grow with every round.
        for (int i = 0; i < 100'000; ++i) co_await Note("");
        co_await EndOfFrame();
    }());
    EXPECT_EQ(events, "a");
    EXPECT_EQ(Frames(2), "bc| | ");
}

TEST_F(RoutineTest, ErrorsReachWhoWaitsOrEndTheRoutine) {
    const auto text = [](const std::exception& error) { events += error.what() + std::string(" "); };
    const auto tryAll = [](void (*note)(const std::exception&)) -> Routine {
        for (int frames = 0; frames < 2; ++frames) {
            try {
                co_await Fail("inner", frames);
            } catch (const std::exception& error) {
                note(error);
            }
        }
        const auto load = Load("a text that would not fit into the string itself");
        load->error = "load";
        try {
            co_await load;
        } catch (const std::exception& error) {
            note(error);
        }
        // The condition itself throws here. Nothing catches that inside the routine, so it ends
        // before it can write its last word.
        co_await Until([&] { return load->KeepWaiting(); });
        events += "never";
    };
    const RoutineHandle handle = group.Start(tryAll(text));
    EXPECT_EQ(events, "inner ");
    EXPECT_EQ(Frames(3), "inner | load | | ");
    EXPECT_FALSE(handle) << "ended by its last error";

    EXPECT_FALSE(group.Start(Fail("first step", 0)));
    const RoutineHandle later = group.Start(Fail("later step", 1));
    group.Start(Note("others go on", 1));
    EXPECT_EQ(Frames(1), "others go on| ");
    EXPECT_FALSE(later);
}

// Each way to wait, all with locals and an argument in the statement.
Routine Hold(int kind) {
    const Held outer;
    switch (kind) {
    case 0: co_await NextFrame(); break;
    case 1: co_await Seconds(9); break;
    case 2: co_await RealSeconds(9); break;
    case 3: co_await EndOfFrame(); break;
    case 4: co_await Load("a text that would not fit into the string itself"); break;
    // Cannot come true while outer is alive, so this wait ends only by being stopped.
    case 5: co_await Until([&] { return Held::alive == 0; }); break;
    case 6: co_await Hold(4); break;
    case 7: co_await Hold(6); break;
    }
    events += "went on";
}
// Must match the cases of Hold, which the tests run through by number.
constexpr int kinds = 8;

TEST_F(RoutineTest, StoppingReleasesAllLocalsWhateverItWaitsFor) {
    for (int kind = 0; kind < kinds; ++kind) {
        const RoutineHandle handle = group.Start(Hold(kind));
        EXPECT_TRUE(handle && Held::alive > 0) << kind;
        handle.Stop();
        EXPECT_TRUE(!handle && Held::alive == 0) << kind;
        handle.Stop();
    }
    for (int kind = 0; kind < kinds; ++kind) group.Start(Hold(kind));
    group.StopAll();
    EXPECT_EQ(Held::alive, 0);
    EXPECT_EQ(Frames(2), "| | ");
}

TEST_F(RoutineTest, ARoutineThatStopsItselfEndsAtItsNextWait) {
    for (int kind = 0; kind < kinds; ++kind) {
        const RoutineHandle handle = group.Start([](RoutineGroup* group, int kind) -> Routine {
            const Held held;
            co_await NextFrame();
            // A routine cannot be torn down while its own code runs: it goes on to the next wait,
            // where it and its locals are released.
            group->StopAll();
            events += "stopped";
            co_await Hold(kind);
            events += "went on";
        }(&group, kind));
        EXPECT_EQ(Frames(2), "stopped| | ") << kind;
        EXPECT_TRUE(!handle && Held::alive == 0) << kind;
    }
}

TEST_F(RoutineTest, RoutinesMayStopEachOtherAndThemselvesWhereverTheirCodeRuns) {
    // Its end stops the others, and a new one takes its place.
    struct StopsAll {
        RoutineGroup& group;
        ~StopsAll() {
            group.StopAll();
            group.Start(Note("new", 1));
        }
    };
    group.Start([](RoutineGroup* group) -> Routine {
        // Destroyed when the routine ends in the first frame, before the other one has its turn:
        // "stopped" is not written, and "new", started from the destructor, comes a frame later.
        const StopsAll last{*group};
        co_await NextFrame();
    }(&group));
    group.Start(Note("stopped", 1));
    EXPECT_EQ(Frames(2), "| new| ");

    // Set by the time the condition is first asked, as that happens in a pass and not in Start.
    // Returning true does not let the routine go on once it is stopped.
    static RoutineHandle asking;
    asking = group.Start([]() -> Routine {
        const Held held;
        co_await Until([&] {
            asking.Stop();
            return true;
        });
        events += "went on";
    }());
    EXPECT_EQ(Frames(1), "| ");
    EXPECT_EQ(Held::alive, 0);
}

} // namespace
