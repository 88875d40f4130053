#pragma once

#include "engine/graphics/Texture2D.h"

#include <functional>

namespace Client {

// Pictures of the screen for players, enlarged `size` times.
struct Screenshots {
    // Of this frame, once it is drawn. As JPEG: the way it looks after being compressed; none if that fails.
    static void Capture(std::function<void(Texture2D*)> take, int size, bool convertJPG);
    // A PNG in the data folder. Answers with the path from there or, if no file comes within a second, with what to tell the player.
    static void Capture(const std::string& path, std::function<void(bool, const std::string&)> answer, int size);
    // As JPEG in the data folder, with the frame around it; false if it cannot be written.
    static bool SaveScreenshot(Texture2D& source, const std::string& path, Texture2D* frame);
    // A copy that is 10 pixels larger on each side, behind a frame whose corners have 100 x 100 pixels. Without one, the source itself.
    static Ref<Texture2D> PhotoAddFrame(Texture2D& source, Texture2D* frame);
};

} // namespace Client
