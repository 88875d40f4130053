#pragma once

#include "core/Singleton.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Client {

// Finds the plain script files that were edited since they were last reported to the scripts. Modules are named like "ui/main/view".
class RuntimeReconnect : public Kestrom::Singleton<RuntimeReconnect> {
    ENGINE_TYPE(RuntimeReconnect, Kestrom::Singleton<RuntimeReconnect>)

public:
    std::string luaDir; // where scripts lie as plain files

    void CacheLuaLastWriteTime(std::string_view module);       // call it before the module is read
    std::string GetHotupdateList();                            // "ui.main.view|game.hud|": modules that have changed since they were read
    void GetNeedUpdateList(std::vector<std::string>& modules); // changed and new modules in the whole folder
    void Forget(const std::string& module);                    // makes it count as edited again
    static void Reconnect();

private:
    struct File {
        std::filesystem::file_time_type time;
        size_t number; // in the order of reading
    };
    std::map<std::string, File> files; // by path

    std::string GetLuaFilePath(std::string_view module) const;
    std::string GetModule(const std::string& path) const;
    bool Take(const std::string& path); // whether it has changed
};

// Asks the scripts to reload modules.
struct DeveloperHotupdate {
    static void CacheAllFileModifyTime(); // only what is edited from now on counts
    static void StartHotupdate();         // one by one, by "ExecuteHotUpdate"
};
struct DeveloperQuickRestart {  // reports all at once: "ui.main.view|game.hud|"
    static void Restart();      // by "ExecuteQuickRestart"
    static void HotUpdateLua(); // by "ExecuteHotUpdateLua"
};

} // namespace Client
