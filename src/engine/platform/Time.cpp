/*
 * Drives a real, a game and a physics clock from one measurement per frame. `NextFrame` moves the
 * first two, then repeated calls of `NextPhysicsStep` let the third catch up in equal steps until
 * it returns false.
 */
#include "engine/platform/Time.h"

#include "engine/object/text/DateTime.h"

#include <algorithm>
#include <chrono>

namespace Engine {

namespace {

using Clock = std::chrono::steady_clock;

double game = 0, gameStep = 0;
double real = 0, realStep = 0;
double physics = 0;
double levelStart = 0;
int frames = 0;
bool isInPhysicsStep = false;
Clock::time_point frameStart = Clock::now();

double SinceFrameStart(Clock::time_point now) { return std::chrono::duration<double>(now - frameStart).count(); }

} // namespace

void Time::NextFrame() {
    const auto now = Clock::now();
    // The first frame has none before it to measure, so it counts as 0.02 s.
    realStep = captureFramerate > 0 ? 1.0 / captureFramerate : frames == 0 ? 0.02 : SinceFrameStart(now);
    frameStart = now;
    ++frames;
    real += realStep;
    // Limited before it is scaled: after a stall of 2 s, the game moves by 1/3 s at normal speed,
    // which is about 17 physics steps instead of 100.
    gameStep = std::min(realStep, maximumDeltaTime) * timeScale;
    game += gameStep;
}

bool Time::NextPhysicsStep() {
    // With physics at 0.98 and game at 1.03, steps lead to 1.00 and 1.02, and the remaining 0.01
    // waits for the next frame. A step length of 0 gives no steps instead of endless ones.
    isInPhysicsStep = fixedDeltaTime > 0 && physics + fixedDeltaTime <= game;
    if (isInPhysicsStep) physics += fixedDeltaTime;
    return isInPhysicsStep;
}

void Time::EndPhysicsSteps() { isInPhysicsStep = false; }
void Time::LevelLoaded() { levelStart = game; }

double Time::Game() { return isInPhysicsStep ? physics : game; }
double Time::Real() { return real; }

float Time::GetTime() { return static_cast<float>(Game()); }
float Time::GetDeltaTime() { return static_cast<float>(isInPhysicsStep ? fixedDeltaTime : gameStep); }
float Time::GetUnscaledTime() { return static_cast<float>(real); }
float Time::GetUnscaledDeltaTime() { return static_cast<float>(realStep); }
float Time::GetFixedTime() { return static_cast<float>(physics); }
float Time::GetTimeSinceLevelLoad() { return static_cast<float>(Game() - levelStart); }
int Time::GetFrameCount() { return frames; }

float Time::GetRealtimeSinceStartup() { return static_cast<float>(captureFramerate > 0 ? real : real + SinceFrameStart(Clock::now())); }

DateTime DateTime::Now() {
    if (Time::captureFramerate > 0) return DateTime(Parts{2025, 1, 1, 12}, true).AddSeconds(Time::Real());
    using namespace std::chrono;
    // Ticks are 100 ns long, hence the division by 100.
    const auto sinceEpoch = duration_cast<nanoseconds>(system_clock::now().time_since_epoch());
    return DateTime(DateTime(Parts{1970}).GetTicks() + sinceEpoch.count() / 100).ToLocalTime();
}

} // namespace Engine
