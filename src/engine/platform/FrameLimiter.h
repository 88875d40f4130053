#pragma once

namespace Engine {

struct FrameLimiter {
    // Waits until the next frame is due, by `Application::targetFrameRate`. The last step of a frame.
    static void Wait();
};

} // namespace Engine
