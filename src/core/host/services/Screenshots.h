#pragma once

#include "engine/graphics/Texture2D.h"

#include <functional>

namespace Client {

// Pictures of the screen for players, enlarged `size` times.
struct Screenshots {
    // Captures this frame after it is drawn. With `convertJPG` the picture shows the losses of JPEG; it is null if the conversion fails.
    static void Capture(std::function<void(Texture2D*)> take, int size, bool convertJPG);
    // Writes a PNG in the data folder. The answer has its relative path or, if there is no file within a second, a text for the player.
    static void Capture(const std::string& path, std::function<void(bool, const std::string&)> answer, int size);
    // Writes a JPEG in the data folder, with the frame around it. Returns false if that fails.
    static bool SaveScreenshot(Texture2D& source, const std::string& path, Texture2D* frame);
    // Returns a copy, 10 pixels larger on each side, behind a frame with corners of 100 x 100 pixels. Without a frame, returns the source.
    static Ref<Texture2D> PhotoAddFrame(Texture2D& source, Texture2D* frame);
};

} // namespace Client
