#pragma once

#include "tools/gui/RuntimeBaseView.h"

namespace Client {

// Opens the windows that have no button of their own.
class RuntimeToolView : public RuntimeBaseView {
public:
    RuntimeToolView() : RuntimeBaseView(RuntimeViewName::TOOL) {}

private:
    void OnReapintWindow() override;
};

// The stored switch for the scripts' profiler. It takes effect at the next start of a game.
class RuntimeLuaProfilerView : public RuntimeBaseView {
public:
    RuntimeLuaProfilerView() : RuntimeBaseView(RuntimeViewName::LUA_PROFILER) {}

private:
    void OnReapintWindow() override;
};

} // namespace Client
