#pragma once

#include "core/log/Logger.h"

#include <memory>

namespace Kestrom {

// Switches for optional diagnostics. They log nothing by themselves.
enum class LogActType {
    PrefabReferenceCount,
    AssetBundleReferenceCount,
    LoadAsset,
    LoadIndependAssetBundle,
    LoadDependAssetBundel,
    UnloadAssetBundle,
    LoadAssetBundleFromCache,
    LoadAssetBundleComplete,
    AsyncLoadPrefab,
    AsyncLoadPrefabComplete,
};

// The loggers of all modules. They write to every appender, in order, or to the engine's log if there is none. Any thread may use it.
struct LogSystem {
    static const Logger& GetLogger(std::string_view moduleName);

    static void AddAppender(std::shared_ptr<ILogAppender> appender);
    static bool RemoveAppender(const std::shared_ptr<ILogAppender>& appender); // false if it was not there
    static void ClearAppenders();
    static void Append(const LogItem& item);

    static void SetLogAct(LogActType type, bool on);
    static bool IsLogAct(LogActType type);
    static void UnActAllLog();
};

} // namespace Kestrom
