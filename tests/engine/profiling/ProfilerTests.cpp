/*
 * Checks how begun and ended sections become the samples of a frame: EndFrame publishes them with
 * their depth and times, and the next frame starts empty.
 */
#include "engine/profiling/Profiler.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

std::string Sections() {
    std::string text;
    for (const Sample& sample : Profiler::LastFrame()) text += std::string(sample.depth, '-') + std::string(sample.name) + " ";
    return text;
}

TEST(Profiler, RecordsNestedSectionsOfTheLastFrame) {
    Profiler::SetEnabled(true);
    EXPECT_EQ(Profiler::GetEnabled(), Profiler::GetSupported());
    if (!Profiler::GetSupported()) GTEST_SKIP() << "this build does not record";
    const Sampler outer("outer"), inner("inner");
    outer.Begin();
    inner.Begin();
    inner.Begin();
    inner.End();
    inner.End();
    Profiler::BeginSample("own" + std::to_string(1));
    Profiler::EndSample();
    // Ending outer closes this one too, so the End after it finds no open inner and leaves the
    // record as it is.
    inner.Begin(); // left open
    outer.End();
    inner.End(); // not open any more
    outer.Begin();
    Profiler::EndFrame();
    EXPECT_EQ(Sections(), "outer -inner --inner -own1 -inner outer ");
    const Sample& first = Profiler::LastFrame()[0];
    // The four samples inside the first outer; the sixth is the outer begun after it ended.
    for (const Sample& sample : Profiler::LastFrame().subspan(1, 4)) {
        EXPECT_GE(sample.start, first.start);
        EXPECT_LE(sample.start + sample.length, first.start + first.length);
    }
    EXPECT_NE(Profiler::Report().find("inner: 3 calls, "), std::string::npos);

    Profiler::EndFrame();
    EXPECT_EQ(Sections(), "");
    Profiler::SetEnabled(false);
    outer.Begin();
    Profiler::EndFrame();
    EXPECT_EQ(Sections(), "");
}

} // namespace
