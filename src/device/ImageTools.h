#pragma once

#include "engine/object/Actions.h"

#include <optional>

namespace Kestrom {

// Lets the player choose a picture. Returns its path and that of a smaller copy, if there are any.
struct ImagePicker {
    using Path = std::optional<std::string>;
    using Complete = Sys::Action<Path, Path>;

    static void PickFromCamera(int pickSize, int scaleSize, const Complete& complete);
    static void PickFromPhoto(int pickSize, int scaleSize, const Complete& complete);
};

// Asks for the right to use the photo library, and adds pictures to it. Each call gets its own answer, once.
struct ImageTool {
    using Complete = Sys::Action<bool, std::string>; // success; details as JSON

    static bool IsPhotoPurview(); // whether there is the right
    static void RequestPhotoPurview(const Complete& complete);
    static void AddToPhoto(const std::string& filePath, const Complete& complete);
};

} // namespace Kestrom
