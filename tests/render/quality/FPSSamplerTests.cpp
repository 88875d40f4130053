/*
 * Runs frames at a fixed rate and checks when the sampler reports and which rate it tells, first
 * after its long opening period and then after a short one.
 */
#include "render/quality/FPSSampler.h"

#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"

#include "support/pictures/Allocations.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::FPSSampler;

namespace {

TEST(FPSSampler, TellsHowFastFramesCome) {
    // Static, as the callback is a plain function pointer and can capture nothing.
    static int told;
    static FPSSampler* sampler;
    Frame::Clear();
    Frame::AddSceneSteps();
    const auto framesToNext = [] {
        told = 0;
        int frames = 0;
        while (!told && frames < 10000) Frame::Run(), ++frames;
        return frames;
    };
    struct Case {
        int fps;
        float threshold;
        int expected;
    };
    // At 4 frames a second a frame takes 0.25 seconds. A threshold of 0.1 cuts it to 0.1, which
    // tells 10 and makes the period last 600 frames; a threshold of 0.5 lets it through.
    for (const auto& [fps, threshold, expected] : {Case{15, 0.1f, 15}, Case{60, 0.1f, 60}, Case{4, 0.1f, 10}, Case{4, 0.5f, 4}}) {
        Time::captureFramerate = fps;
        sampler = SceneObject::Make("Sampler")->AddComponent<FPSSampler>();
        sampler->FPSEvent = +[](int frames) {
            told = frames;
            sampler->samplePeriod = 2; // the first period was a longer one
        };
        sampler->thresholdDeltaTime = threshold;
        EXPECT_NEAR(framesToNext(), 60 * expected, 1);
        EXPECT_EQ(told, expected);
        EXPECT_NEAR(framesToNext(), 2 * expected, 1);
        EXPECT_EQ(told, expected);
        const size_t before = CountAllocations();
        Frame::Run();
        EXPECT_EQ(CountAllocations(), before);
        SceneManager::UnloadAll();
        Objects::Sweep();
    }
    Time::captureFramerate = 0;
    Frame::Clear();
}

} // namespace
