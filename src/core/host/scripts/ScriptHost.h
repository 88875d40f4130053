#pragma once

#include "core/host/scripts/LuaBundleLoader.h"
#include "script/Routines.h"
#include "script/State.h"

namespace Client {

class GameRoot;

// The scripts of one run of the game: where their files come from, their state, and the functions of theirs that the client calls.
class ScriptHost {
public:
    using Function = Script::Function;

    ScriptHost();
    // Fills the state, runs the start-up script and finds the functions. An error of that script is logged; the client goes on without.
    void Start(GameRoot& root);
    bool hasFailed = false; // the start-up script

    LuaBundleLoader loader;
    std::unique_ptr<Script::RoutineHost> routines;
    Script::State state{loader};

    // Empty if the scripts lack them, which is logged when they are looked for.
    Function gameFocus, gamePause, playAudio, gameStop, executeGm, collectgarbage, getMainRoleLevel, getDebugTrackback,
        sendInfoToLuaConsole, getAllResources, getAllSceneObject, getResLoaderTraceBack, getAssetBundleLeak, gameClearCacheRestart;
};

} // namespace Client
