/*
 * Steps a BoxCulling by hand and compares the owners it calls, in order, with those expected.
 * Without workers, a job started in one step has its results ready for the next, so a change is
 * heard one step after the walk that handed its box over. Numbers of removed boxes are used again,
 * which two of the tests rely on.
 */
#include "render/modules/BoxCulling.h"

#include <gtest/gtest.h>

using namespace SrpEngine::Modules;

namespace {

// Boxes are numbers here, and active from 0 up.
struct BoxCullingTest : testing::Test {
    BoxCulling<int, std::string> boxes;
    std::string log;
    // Must hold something callable, as Step calls it for each owner and an empty std::function
    // throws.
    std::function<void(const std::string&)> react = [](const std::string&) {};
    int testCost = 0;

    BoxCullingTest() { Engine::Jobs::SetWorkers(0); } // each job is done when the step ends
    ~BoxCullingTest() override { Engine::Jobs::SetWorkers(2); }

    std::string Step(int budget = 100) {
        log.clear();
        boxes.Step(
            budget,
            [&](const std::string& owner, bool isActive) {
                log += owner + (isActive ? "+ " : "- ");
                react(owner);
                return testCost;
            },
            [] { return [](int box) { return box >= 0; }; });
        return log;
    }
};

TEST_F(BoxCullingTest, OwnersHearOfChangesAndNewOnesAtOnce) {
    const int a = boxes.Add(1, "a", true, true);
    boxes.Add(-1, "b", true, true);
    boxes.Add(1, "c", false, false);
    EXPECT_EQ(Step(), "c- ");
    EXPECT_EQ(Step(), "b- c+ ");
    EXPECT_EQ(Step(), "");
    boxes.Update(a, -5);
    EXPECT_EQ(Step(), ""); // the job that sees it
    EXPECT_EQ(Step(), "a- ");
}

TEST_F(BoxCullingTest, ABudgetSpreadsTheWalkOverFrames) {
    for (int i = 0; i < 5; ++i) boxes.Add(-1, std::to_string(i), true, true);
    // Five boxes at 2 a step need three silent steps before the results, which then come as 2, 2
    // and 1.
    for (const char* heard : {"", "", "", "0- 1- ", "2- 3- ", "4- "}) EXPECT_EQ(Step(2), heard);
    boxes.Add(1, "new", false, false);
    testCost = 10;
    for (int i = 0; i < 5; ++i) boxes.Update(i, 1);
    // A call now costs 10, more than the whole budget of 5, so no step reaches a second owner.
    for (const char* heard : {"", "new- ", "0+ ", "1+ "}) EXPECT_EQ(Step(5), heard); // what owners do counts, too
}

TEST_F(BoxCullingTest, WhoCalledMayAddAndRemoveBoxes) {
    const int a = boxes.Add(-1, "a", true, true);
    boxes.Add(-1, "b", true, true);
    Step();
    react = [&](const std::string& owner) {
        if (owner != "a") return;
        boxes.Remove(a);
        boxes.Remove(a);
        // Fifty additions during the walk can make the storage grow under it; one takes the freed
        // number, which the walk has passed, and so waits for the next step.
        for (int i = 0; i < 50; ++i) boxes.Add(1, "new", true, false);
    };
    EXPECT_TRUE(Step().starts_with("a- b- new+ "));
    react = [](const std::string&) {};
    EXPECT_EQ(Step(), "new+ "); // the one that took the place of the first
    EXPECT_EQ(Step(), "");
}

TEST_F(BoxCullingTest, ResultsForBoxesThatAreGoneCountForNobody) {
    boxes.Remove(boxes.Add(-1, "old", true, true));
    const int box = boxes.Add(-1, "old", true, true);
    Step();
    boxes.Remove(box);
    EXPECT_EQ(boxes.Add(1, "new", true, true), box);
    // The job judged the old box inactive; told to the new owner of the same number, that would
    // read "new- ".
    EXPECT_EQ(Step(), "");
    EXPECT_EQ(Step(), "");
}

TEST_F(BoxCullingTest, AfterAStopAllGoOn) {
    boxes.Add(-1, "a", true, true);
    boxes.Add(-1, "b", true, true);
    Step(1);
    boxes.Stop(); // half-way through the walk
    Step();
    boxes.Stop(); // while the job's results wait
    Step();
    EXPECT_EQ(Step(), "a- b- ");
}

} // namespace
