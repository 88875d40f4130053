#pragma once

#include "engine/object/Actions.h"

namespace Kestrom {

// Lets the player choose a picture. Gives its path, and that of a smaller copy.
struct ImagePicker {
    using Complete = Sys::Action<std::string, std::string>;

    static void PickFromCamera(int pickSize, int scaleSize, const Complete& complete);
    static void PickFromPhoto(int pickSize, int scaleSize, const Complete& complete);
};

// The photo library: the right to use it, and adding to it. Each answer comes once, to the call that asked for it.
struct ImageTool {
    using Complete = Sys::Action<bool, std::string>; // success; details as JSON

    static bool IsPhotoPurview(); // whether the right is there
    static void RequestPhotoPurview(const Complete& complete);
    static void AddToPhoto(const std::string& filePath, const Complete& complete);
};

} // namespace Kestrom
