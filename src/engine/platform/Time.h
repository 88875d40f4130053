#pragma once

#include <cstdint>

namespace Engine {

// The clocks. Constant within a frame, except `GetRealtimeSinceStartup`.
struct Time {
    static inline double timeScale = 1;
    static inline double maximumDeltaTime = 1.0 / 3;
    static inline double fixedDeltaTime = 0.02;
    static inline int captureFramerate = 0; // n > 0: every clock moves by exactly 1/n a frame and nobody waits, so runs repeat exactly

    static float GetTime(); // game time; in a physics step the fixed clock
    static float GetDeltaTime();
    static float GetUnscaledTime();
    static float GetUnscaledDeltaTime();
    static float GetFixedTime();
    static float GetRealtimeSinceStartup(); // read live
    static float GetTimeSinceLevelLoad();
    static int GetFrameCount(); // 1 in the first frame

    // The same clocks in double precision, for sums and comparisons over hours.
    static double Game();
    static double Real();

    // Only the frame calls these.
    static void NextFrame();
    static bool NextPhysicsStep(); // moves the fixed clock if a step is due; until `EndPhysicsSteps` it is also the game clock
    static void EndPhysicsSteps();
    static void LevelLoaded();
};

} // namespace Engine
