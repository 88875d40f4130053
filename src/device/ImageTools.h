#pragma once

#include "engine/object/Actions.h"

#include <optional>

namespace Kestrom {

// Lets the player choose a picture. Gives its path, and that of a smaller copy, if there are any.
struct ImagePicker {
    using Path = std::optional<std::string>;
    using Complete = Sys::Action<Path, Path>;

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
