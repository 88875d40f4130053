#pragma once

#include "engine/graphics/Texture2D.h"

namespace Engine {

// Pictures of what the player sees.
struct ScreenCapture {
    // Returns the last finished picture, enlarged `scale` times. Callers that have waited for the end of the frame get this frame's.
    static Ref<Texture2D> CaptureAsTexture(int scale = 1);
    // Writes the next finished picture as PNG below the persistent folder.
    static void CaptureToFile(std::string path, int scale = 1);

    static void EndFrame(); // once all is drawn
};

} // namespace Engine
