#pragma once

#include "engine/object/maths/Color.h"

#include <functional>
#include <string>

// A short video as common encoders write it: Ogg with Theora pictures and Vorbis sound, their pages in turn.
struct EncodedVideo {
    int width = 64, height = 48;
    int frameRate = 25, frameCount = 25;
    int keyFrames = 8; // one in so many
    int frequency = 48000;
    std::function<Engine::Color32(int frame, int x, int y)> paint; // x to the right, y up
    std::function<float(float seconds)> hear;                      // none: no sound
    float soundSeconds = 1;

    std::string Encode() const;
};
