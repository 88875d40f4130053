#pragma once

#include "core/host/DeveloperLayer.h"
#include "tools/commands/RuntimeGmView.h"
#include "tools/gui/DebugRuntimeGUI.h"
#include "tools/gui/RuntimeLoginView.h"
#include "tools/gui/RuntimeToolViews.h"
#include "tools/performance/ResourceRecorderRuntimeGUI.h"
#include "tools/scenes/SceneWindows.h"

namespace Client {

// The developer windows. They are in every build, but only active with the setting `developer`. If scripts aren't signed, a preference
// stored at an earlier login is enough.
class RuntimeGUIMgr : public Kestrom::Singleton<RuntimeGUIMgr>, public DeveloperLayer {
    ENGINE_TYPE(RuntimeGUIMgr, Kestrom::Singleton<RuntimeGUIMgr>)

public:
    using LoadCallback = std::function<void(const std::string& bundleName, const std::string& assetName, Engine::Object* asset)>;

    static void Install(); // when the program starts, unless there are other tools already
    void ForceOpenGUI() { isForceOpenGui = true; }
    bool IsGUIOpening() const { return isForceOpenGui; }

    bool IsForced() override { return isForceOpenGui; }
    void Init() override;
    void ShowLogin(std::function<void()> play) override;
    void DelAllCache() override;
    void Update() override;
    void OnGameStop() override;
    std::string ScriptFolder(std::string_view script) override;
    void OnGUI(); // called by `DeveloperHost`, as the next one
    void OnApplicationQuit();

    int GetGameSpeed() const { return loginView.GetGameSpeed(); }
    const std::string& GetCurUseSVNTime() const { return loginView.GetCurUseSVNTime(); }
    const std::string& GetNewSVNTime() const { return loginView.GetNewSVNTime(); }
    static std::string GetDataPath(); // the project's folder, or that of the client's own data

    void OnLoadObject(const std::string& bundleName, const std::string& assetName,
                      Engine::Object* asset) const; // for scripts, to report what they load
    void SetLoadObjectCallback(LoadCallback callback) { loadAssetCallback = std::move(callback); }
    void ShowResourceRecorderWindow() { recorder.ShowGUI(); }
    static void HideLoadingView();
    DebugRuntimeGUI& GetDebugGUI() { return debugGUI; }

private:
    bool isForceOpenGui = false;
    RuntimeLoginView loginView;
    RuntimeToolView toolView;
    RuntimeGmView gmView;
    RuntimeSceneView sceneView;
    RuntimeLuaProfilerView luaProfilerView;
    ResourceRecorderRuntimeGUI recorder;
    DebugRuntimeGUI debugGUI;
    LoadCallback loadAssetCallback;

    static void ReadHotKeys();
};

} // namespace Client
