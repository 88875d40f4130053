#pragma once

#include "engine/scene/SceneManager.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Script {
class Function;
class State;
} // namespace Script

namespace Client {

class LuaBundleLoader;
class ScriptHost;

// The client's start-up component. It lies in the first scene, survives scene loads, starts the scripts and carries them through frames,
// focus and pause. A restart replaces it, with the scripts' state.
class GameRoot : public ScriptBehaviour {
    ENGINE_TYPE(GameRoot, ScriptBehaviour)

public:
    Ref<SceneObject> loadingPrefab; // the loading screen, unless there is an object "Loading"
    Delegate<void()> StopEvent;     // called in a restart, right after the scripts' `GameStop`

    static constexpr const char* ForkId = "cn";
    static std::string GetProjCode(); // the setting `projCode`

    static GameRoot* Instance() { return instance.Get(); }
    static bool HaveScriptsFailed() { return instance && instance->haveScriptsFailed; } // to start; the client then goes on without them
    static bool IsAppQuit() { return run.isQuitting; } // true if the whole program ends, not just an object
    static constexpr bool IsAndroid64() { return sizeof(void*) == 8; }
    static void UpdateLogEnable(bool isForceClose); // developers get all messages, players only errors; with `isForceClose` nobody gets any

    // Ends the scripts and all that they have loaded. The next frame starts again with the first scene. Scripts may call it themselves.
    void Restart();
    void StartOver(); // does the same, even if no scripts run: `Restart` then only cleans up
    void OnPrepareChangeScene();

    Script::State* GetLuaState() const; // this and the next one are null before play and during a restart
    LuaBundleLoader* GetLuaLoader() const;

    // Calls into the scripts. If they lack the function, nothing happens and the answer is 0, empty or false.
    void ExecuteGm(const std::string& command) const;
    void LuaConsoleGm(const std::string& text) const;
    double Collectgarbage(const std::string& option) const;
    int GetMainRoleLevel() const;
    std::string GetDebugTrackback() const; // with the time before it
    std::vector<int> GetAllResources() const;
    std::vector<int> GetAllSceneObject() const;
    std::string GetResTraceBack(int instanceID) const;
    std::vector<std::string> GetAssetBundleLeak() const;
    bool LuaClearCache() const; // whether the scripts do it; they then restart the client
    void LuaPlayAudio(const std::string& bundleName, const std::string& assetName) const;

private:
    // State that survives a restart.
    struct Run {
        bool isQuitting, hasCheckedVersion, hasEnteredPlay;
    };
    static inline Run run = {};
    static inline WeakRef<GameRoot> instance;

    std::shared_ptr<ScriptHost> scripts, endedScripts; // `endedScripts` is set from a restart until the next frame
    bool haveScriptsFailed = true;                     // until they run
    int restartFrame = 0;                              // the new start comes in a later one
    int framesToFixQuery = 0;                          // 0: no query is due

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnApplicationFocus(bool hasFocus) override;
    void OnApplicationPause(bool isPaused) override;
    void OnApplicationQuit() override;
    void OnDestroy() override;

    void ShowLoadingScreen() const;
    void OnSceneLoaded(Scene scene, LoadSceneMode mode);
    static void CheckPackageVersion();
    void EnterPlay();
    void StopScripts();
    void QueueNewBeginning();
    static void BeginAnew(const Ref<GameRoot>& root, int restartFrame);
    template <class R = void, class... A> R Ask(Script::Function ScriptHost::*function, const A&... arguments) const;
};

} // namespace Client
