#pragma once

#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <functional>

namespace Client {

// Small services of the client for its own code; scripts see some of them.
struct UtilClient {
    // Set the layer of the object and all active objects below it, or only of those with a renderer. The object may be null.
    static void SetLayer(SceneObject* object, int layer);
    static void SetRendererLayer(SceneObject* object, int layer);

    static int IsFileInfoLimit(const std::filesystem::path& path, int length); // 1: there is no file, 2: it has more bytes, 0: neither
    static int GetFileInfoLength(const std::filesystem::path& path);           // in whole kilobytes; -1: there is no file

    // Returns the milliseconds that the action took. They are logged from `log_time` on.
    static float WatchFunRunTime(const std::function<void()>& action, float log_time, const std::string& format);
};

} // namespace Client
