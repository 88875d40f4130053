/*
 * Checks the engine's clocks frame by frame: scaled game time, unscaled time, the physics clock
 * and the live reading. With captureFramerate set, NextFrame advances by one over that rate, so
 * the expected numbers are exact. The clocks are static and run on between tests, hence the
 * comparisons of differences.
 */
#include "engine/platform/Time.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct TimeTests : testing::Test {
    ~TimeTests() override {
        Time::captureFramerate = 0;
        Time::timeScale = 1;
    }
    static int PhysicsSteps() {
        int steps = 0;
        while (Time::NextPhysicsStep()) ++steps;
        Time::EndPhysicsSteps();
        return steps;
    }
};

} // namespace

TEST_F(TimeTests, GameTimeIsScaledAndLimited) {
    Time::captureFramerate = 2;
    Time::timeScale = 0.5;
    const double game = Time::Game(), real = Time::Real();
    Time::NextFrame();
    EXPECT_NEAR(Time::Real() - real, 0.5, 1e-9);
    // The limit comes before the scale: 0.5 s is cut to 1/3 s, then halved. The other way round,
    // 0.25 s would pass uncut.
    EXPECT_NEAR(Time::Game() - game, 0.5 / 3, 1e-9); // not more than a third of a second counts
    EXPECT_FLOAT_EQ(Time::GetDeltaTime(), 0.5f / 3);
    EXPECT_FLOAT_EQ(Time::GetUnscaledDeltaTime(), 0.5f);
    EXPECT_EQ(Time::GetRealtimeSinceStartup(), Time::GetUnscaledTime());

    Time::timeScale = 0;
    Time::NextFrame();
    EXPECT_EQ(Time::GetDeltaTime(), 0);
    EXPECT_NEAR(Time::Real() - real, 1, 1e-9);
}

TEST_F(TimeTests, PhysicsStepsHaveTheirOwnClock) {
    Time::captureFramerate = 10;
    // Uses up the steps still owed, so that the count starts level: 100 frames of 0.1 s hold 500
    // steps of 0.02 s.
    PhysicsSteps();
    int steps = 0;
    for (int frame = 0; frame < 100; ++frame) {
        Time::NextFrame();
        steps += PhysicsSteps();
    }
    EXPECT_NEAR(steps, 500, 1);

    Time::NextFrame();
    const float game = Time::GetTime();
    ASSERT_TRUE(Time::NextPhysicsStep());
    EXPECT_EQ(Time::GetTime(), Time::GetFixedTime());
    EXPECT_FLOAT_EQ(Time::GetDeltaTime(), 0.02f);
    Time::EndPhysicsSteps();
    EXPECT_EQ(Time::GetTime(), game);
    Time::fixedDeltaTime = 0; // scripts may set it
    EXPECT_EQ(PhysicsSteps(), 0);
    Time::fixedDeltaTime = 0.02;
    Time::LevelLoaded();
    EXPECT_EQ(Time::GetTimeSinceLevelLoad(), 0);
}

TEST_F(TimeTests, RealTimeIsReadLive) {
    const float before = Time::GetRealtimeSinceStartup(), frame = Time::GetUnscaledTime();
    while (Time::GetRealtimeSinceStartup() <= before) {
    }
    EXPECT_EQ(Time::GetUnscaledTime(), frame);
}
