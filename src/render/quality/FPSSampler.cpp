/*
 * Adds up frames and their capped, unscaled time until the period is used up, then raises the
 * rounded average and starts again.
 */
#include "render/quality/FPSSampler.h"

#include "engine/platform/Time.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(FPSSampler) {
    type.Field("samplePeriod", &FPSSampler::samplePeriod).Field("thresholdDeltaTime", &FPSSampler::thresholdDeltaTime);
}

void FPSSampler::Begin() {
    timeLeft = samplePeriod;
    time = 0, frames = 0;
}

void FPSSampler::OnFrame() {
    const float passed = std::min(Time::GetUnscaledDeltaTime(), thresholdDeltaTime);
    timeLeft -= passed, time += passed;
    ++frames;
    if (timeLeft > 0) return;
    // 300 frames in 5 seconds are reported as 60.
    Raise(FPSEvent, Maths::RoundToInt(static_cast<float>(frames) / time));
    Begin(); // with the period that a listener may have chosen
}

} // namespace Client
