/*
 * Draws two small developer windows: one has a button for each of two other windows and opens them
 * by name, the other stores the profiler switch and then restarts the running game.
 */
#include "tools/gui/RuntimeToolViews.h"

#include "core/extensions/PlayerPrefHelper.h"
#include "core/host/GameRoot.h"
#include "engine/gui/Gui.h"

namespace Client {

void RuntimeToolView::OnReapintWindow() {
    Gui::Space(10);
    const Gui::Row row;
    for (const char* name : {RuntimeViewName::SCENE_EDIT, RuntimeViewName::LUA_PROFILER})
        if (Gui::Button(name == RuntimeViewName::SCENE_EDIT ? name : "LuaProfiler")) RuntimeViewMgr::Instance().OpenView(name);
}

void RuntimeLuaProfilerView::OnReapintWindow() {
    const auto restart = [](bool isOn) {
        PlayerPrefHelper::SetBool("is_local_windows_debug_exe_lua_profiler", isOn);
        // With no game running, only the stored value changes.
        if (GameRoot* root = GameRoot::Instance()) root->StartOver();
    };
    const Gui::Row row;
    if (Gui::Button("开始调试(须重启)")) restart(true);
    if (Gui::Button("停止调试(须重启)")) restart(false);
}

} // namespace Client
