#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/graphics/Image.h"

namespace Client {

struct RawImageExtensions {
    // Shows a picture from a file or the web instead of the texture so far, which is destroyed.
    static void LoadSprite(UI::RawImage& image, const std::string& path, const Sys::Action<>& complete);
    // Only says what to use instead.
    static void LoadSprite(UI::RawImage& image, const std::string& bundle, const std::string& asset, const Sys::Action<>& complete);
};

} // namespace Client
