#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/graphics/Image.h"

namespace Client {

namespace ImageExtensions {
// Shows a sprite by its asset's name. If there are several calls for one image, the last wins. Calls back once the sprite is seen.
void LoadSprite(UI::Image& image, const std::string& bundleName, const std::string& spriteName, const Sys::Action<>& complete);
} // namespace ImageExtensions

namespace RawImageExtensions {
// Shows a picture from a file or the web, and calls back then. If several paths are given for one image, the last wins, and the others
// don't call back. A path that is given again waits for the picture that is on its way.
void LoadSprite(UI::RawImage& image, const std::string& path, const Sys::Action<>& complete);
// Shows nothing: it only logs what to use instead.
void LoadSprite(UI::RawImage& image, const std::string& bundle, const std::string& asset, const Sys::Action<>& complete);
} // namespace RawImageExtensions

} // namespace Client
