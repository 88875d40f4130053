#pragma once

#include "core/Singleton.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Client {

// Knows which of the plain script files were edited since the scripts last heard of them. Modules are "ui/main/view".
class RuntimeReconnect : public Kestrom::Singleton<RuntimeReconnect> {
    ENGINE_TYPE(RuntimeReconnect, Kestrom::Singleton<RuntimeReconnect>)

public:
    std::string luaDir; // where scripts lie as plain files

    void CacheLuaLastWriteTime(std::string_view module);       // that is about to be read
    std::string GetHotupdateList();                            // "ui.main.view|game.hud|": those that were read and have changed since
    void GetNeedUpdateList(std::vector<std::string>& modules); // those of the whole folder, new ones too
    void Forget(const std::string& module);                    // it counts as edited again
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

// Tells the scripts which modules they should load anew.
struct DeveloperHotupdate {
    static void CacheAllFileModifyTime(); // only what is edited from now on counts
    static void StartHotupdate();         // one by one, by "ExecuteHotUpdate"
};
struct DeveloperQuickRestart {  // all at once: "ui.main.view|game.hud|"
    static void Restart();      // by "ExecuteQuickRestart"
    static void HotUpdateLua(); // by "ExecuteHotUpdateLua"
};

} // namespace Client
