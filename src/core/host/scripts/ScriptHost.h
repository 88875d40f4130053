#pragma once

#include "core/host/scripts/LuaBundleLoader.h"
#include "script/Routines.h"
#include "script/State.h"

namespace Client {

class GameRoot;

// The scripts of one run of the game: the source of their files, their state, and the script functions that the client calls.
class ScriptHost {
public:
    using Function = Script::Function;

    ScriptHost();
    // Fills the state, runs the start-up script and finds the functions. If the script fails, this is logged and the result is false.
    bool Start(GameRoot& root);

    LuaBundleLoader loader;
    std::unique_ptr<Script::RoutineHost> routines;
    Script::State state{loader};

    // Empty if the scripts lack them. This is logged when they are looked up.
    Function gameFocus, gamePause, playAudio, gameStop, executeGm, collectgarbage, getMainRoleLevel, getDebugTrackback,
        sendInfoToLuaConsole, getAllResources, getAllSceneObject, getResLoaderTraceBack, getAssetBundleLeak, gameClearCacheRestart;
};

} // namespace Client
