#pragma once

#include "engine/graphics/Texture2D.h"

namespace Engine {

// Pictures of what the player sees.
struct ScreenCapture {
    // The last finished one; for who waits for the frame's end, this frame's. Enlarged `scale` times.
    static Ref<Texture2D> CaptureAsTexture(int scale = 1);
    // The next finished one, as PNG below the persistent folder.
    static void CaptureToFile(std::string path, int scale = 1);

    static void EndFrame(); // once all is drawn
};

} // namespace Engine
