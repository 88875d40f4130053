/*
 * Brings up the scripts: the state gets its globals and bindings, the loader learns where the
 * files lie, and then the start-up script runs. Afterwards the functions that the client calls are
 * looked up by name and put into the host's fields. If a script error stops these last steps,
 * `GameVersion` decides whether the game starts over.
 */
#include "core/host/scripts/ScriptHost.h"

#include "core/host/GameRoot.h"
#include "core/host/HostHooks.h"
#include "core/host/scripts/EventDispatcher.h"
#include "core/host/scripts/GameVersion.h"
#include "core/host/scripts/PrintFunctions.h"
#include "core/host/scripts/ScriptLooper.h"
#include "engine/platform/Debug.h"
#include "engine/profiling/MemoryFigures.h"

namespace Client {

namespace {

struct Entry {
    const char* name;
    Script::Function ScriptHost::*function;
};
// Each row ties a script function's name to the field that receives it. A new function needs both
// a field and a row here.
constexpr Entry entries[] = {
    {"GameStop", &ScriptHost::gameStop},
    {"GameFocus", &ScriptHost::gameFocus},
    {"GamePause", &ScriptHost::gamePause},
    {"ExecuteGm", &ScriptHost::executeGm},
    {"Collectgarbage", &ScriptHost::collectgarbage},
    {"GetMainRoleLevel", &ScriptHost::getMainRoleLevel},
    {"GetDebugTrackback", &ScriptHost::getDebugTrackback},
    {"SendInfoToLuaConsole", &ScriptHost::sendInfoToLuaConsole},
    {"GetAllResources", &ScriptHost::getAllResources},
    {"GetAllSceneObject", &ScriptHost::getAllSceneObject},
    {"GetResLoaderTraceBack", &ScriptHost::getResLoaderTraceBack},
    {"GetAssetBundleLeak", &ScriptHost::getAssetBundleLeak},
    {"GameClearCacheRestart", &ScriptHost::gameClearCacheRestart},
    {"PlayAudio", &ScriptHost::playAudio},
};

// Gives 0 while there is no state. The factor has 64 bits, so that 2097152 KB as an `int` become
// 2147483648 bytes without overflow.
int64_t ScriptHeap() { return Script::State::Main() ? Script::State::Main()->GetMemoryKB() * int64_t{1024} : 0; }

} // namespace

ScriptHost::ScriptHost() { MemoryFigures::collected = &ScriptHeap; }

bool ScriptHost::Start(GameRoot& root) {
    PrintFunctions::AddTo(state);
    routines = HostHooks::bindScripts(state, root);
    root.sceneObject->AddComponent<ScriptLooper>();
    state.SetGlobal("GAME_ASSETBUNDLE", true);
    state.SetGlobal("ENGINE_ANDROID", true);
    // Has to come before the start-up script, whose own file is found through the loader.
    loader.SetupLuaLoader(state);
    HostHooks::begin();

    try {
        state.Start();
        Debug::Log("lib/startup lua");
        state.RunFile("lib/startup.lua");
        // The start-up script has to run first, since it brings the functions that are looked up
        // here.
        for (const Entry& entry : entries) this->*entry.function = state.Find(entry.name);
        if (EventDispatcher* dispatcher = EventDispatcher::Instance()) dispatcher->FindFunctions(state);
        return true;
    } catch (const Script::ScriptError& error) {
        Debug::LogError(std::string("[ScriptHost]start-up, ") + error.what());
        if (GameVersion::GiveUp(loader.LacksBundle())) root.StartOver();
        return false;
    }
}

} // namespace Client
