/*
 * Finds Lua files edited since the last look and hands their modules to script functions that
 * reload them. RuntimeReconnect remembers a write time for each path; Take compares and updates
 * it, so asking for edits also uses them up. HandOver therefore marks modules again that scripts
 * didn't accept. CacheAllFileModifyTime should run before the first edit, or the first scan
 * reports every file as new.
 */
#include "tools/scripts/EditedScripts.h"

#include "core/host/GameRoot.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "script/State.h"

#include <algorithm>

namespace Client {

namespace fs = std::filesystem;

ENGINE_DESCRIBE(RuntimeReconnect) {}

static std::string Dotted(std::string_view module) { return Replace(module, "/", "."); }

static std::string Join(const std::vector<std::string>& modules) {
    std::string text;
    // Each name is followed by a bar, the last one too: "ui/main" and "ui/bag" give
    // "ui.main|ui.bag|".
    for (const std::string& module : modules) text += Dotted(module) + "|";
    return text;
}

static Script::State* Scripts() { return GameRoot::Instance() ? GameRoot::Instance()->GetLuaState() : nullptr; }

std::string RuntimeReconnect::GetLuaFilePath(std::string_view module) const {
    if (luaDir.empty()) return "";
    // With the folder "/work/lua", both "ui/main" and "ui/main.lua" give "/work/lua/ui/main.lua".
    // Normal form matters, because the text is the key in files.
    return (fs::path(luaDir) / module).lexically_normal().generic_string() + (module.ends_with(".lua") ? "" : ".lua");
}

std::string RuntimeReconnect::GetModule(const std::string& path) const {
    // The way back: "/work/lua/ui/main.lua" becomes "ui/main".
    return fs::path(path).lexically_relative(fs::path(luaDir).lexically_normal()).replace_extension().generic_string();
}

bool RuntimeReconnect::Take(const std::string& path) {
    std::error_code missing;
    const fs::file_time_type time = fs::last_write_time(path, missing); // the earliest time if the file is gone
    // The number is the count of files before the insertion, so it keeps the order in which they
    // were first seen. A known file keeps its entry.
    const auto [file, isNew] = files.try_emplace(path, time, files.size());
    // True for a new file or another time, even an earlier one. A second call without an edit
    // returns false.
    return std::exchange(file->second.time, time) != time || isNew;
}

void RuntimeReconnect::CacheLuaLastWriteTime(std::string_view module) {
    if (const std::string path = GetLuaFilePath(module); fs::exists(path)) Take(path);
}

std::string RuntimeReconnect::GetHotupdateList() {
    std::vector<std::pair<size_t, std::string>> edited;
    for (const auto& [path, file] : files)
        if (Take(path)) edited.emplace_back(file.number, GetModule(path));
    std::ranges::sort(edited);
    std::string text;
    for (const auto& [number, module] : edited) text += Dotted(module) + "|";
    return text;
}

void RuntimeReconnect::GetNeedUpdateList(std::vector<std::string>& modules) {
    std::error_code missing;
    // With the error code, a folder that can't be opened yields an empty loop instead of an
    // exception.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(fs::path(luaDir).lexically_normal(), missing))
        if (entry.path().extension() == ".lua" && entry.is_regular_file())
            if (const std::string path = entry.path().generic_string(); Take(path)) modules.push_back(GetModule(path));
}

// Resets the time, so the next Take sees a difference and reports the module again.
void RuntimeReconnect::Forget(const std::string& module) { files[GetLuaFilePath(module)].time = {}; }

void RuntimeReconnect::Reconnect() {
    Script::State* scripts = Scripts();
    if (const Script::Function reconnect = scripts ? scripts->Find("ExecuteQuickReconnect") : Script::Function()) reconnect.Call();
}

// Passes the modules to a script function, one or more in each text. Modules that scripts don't accept stay marked as edited.
static void HandOver(const std::string& start, const std::string& name, const char* functionName, bool isOneByOne) {
    Script::State* scripts = Scripts();
    // Returns before the scan, so edits stay pending until scripts run.
    if (!scripts) return;
    Debug::Log("Start " + start);
    RuntimeReconnect& edited = RuntimeReconnect::Instance();
    std::vector<std::string> modules;
    edited.GetNeedUpdateList(modules);
    size_t taken = 0;
    const auto forgetOthers = [&] {
        // taken counts the accepted modules. If the third of five throws, taken is 2 and the last
        // three are marked again; with a joined text it stays 0, so a failure marks them all.
        for (size_t i = taken; i < modules.size(); ++i) edited.Forget(modules[i]);
    };
    const Script::Function function = scripts->Find(functionName);
    // One by one, an empty list counts as a failure; the joined call is made even with an empty
    // text.
    if (!function || (isOneByOne && modules.empty())) {
        forgetOthers();
        return Debug::Log(name + " Fail");
    }
    try {
        if (!isOneByOne) function.Call(Join(modules));
        for (; isOneByOne && taken < modules.size(); ++taken) function.Call(Dotted(modules[taken]));
    } catch (...) {
        forgetOthers();
        Debug::Log(name + " Error");
        throw;
    }
    Debug::Log(name + " Succ");
}

void DeveloperHotupdate::CacheAllFileModifyTime() {
    const float start = Time::GetRealtimeSinceStartup();
    std::vector<std::string> modules;
    // The list is thrown away: the scan itself matters, as it makes the present write times the
    // starting point.
    RuntimeReconnect::Instance().GetNeedUpdateList(modules);
    Debug::Log(Format("[CacheAllFileModifyTime] cost time:{0}", static_cast<int>(Time::GetRealtimeSinceStartup() - start)));
}

void DeveloperHotupdate::StartHotupdate() { HandOver("Hotupdate", "Hotupdate", "ExecuteHotUpdate", true); }
void DeveloperQuickRestart::Restart() { HandOver("Hotupdate", "QuickRestart", "ExecuteQuickRestart", false); }
void DeveloperQuickRestart::HotUpdateLua() { HandOver("HotUpdateLua", "HotUpdateLua", "ExecuteHotUpdateLua", false); }

} // namespace Client
