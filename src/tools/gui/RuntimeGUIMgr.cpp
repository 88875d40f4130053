#include "tools/gui/RuntimeGUIMgr.h"

#include "core/host/GameRoot.h"
#include "core/host/scripts/ScriptManifest.h"
#include "engine/input/Input.h"
#include "engine/platform/Application.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "render/pipeline/RendererProfilerMgr.h"
#include "tools/gui/DeveloperHost.h"
#include "tools/gui/ToolsWindow.h"
#include "tools/scripts/EditedScripts.h"
#include "tools/scripts/LuaMonitor.h"

namespace Client {

ENGINE_DESCRIBE(RuntimeGUIMgr) {}

static constexpr const char* forcedKey = "is_local_windows_debug_check";

void RuntimeGUIMgr::Install() {
    RuntimeGUIMgr& tools = Instance();
    tools.isForceOpenGui = PlayerPrefs::GetInt(forcedKey) == 1 && !ScriptManifest::MustBeSigned(); // this also allows loose scripts
    if (Settings::Get("developer", false)) tools.ForceOpenGUI();
    if (!installed) installed = &tools;
}

void RuntimeGUIMgr::Init() {
    if (!isForceOpenGui) return; // a script has called this
    debugGUI.Init();
    if (GameRoot* root = GameRoot::Instance()) root->sceneObject->GetOrAddComponent<DeveloperHost>();
}

void RuntimeGUIMgr::ShowLogin(std::function<void()> play) {
    loginView.playGameCallBack = std::move(play);
    RuntimeViewMgr::Instance().OpenView(RuntimeViewName::LOGIN);
}

void RuntimeGUIMgr::DelAllCache() {
    for (const char* key :
         {"is_local_windows_debug_exe_quick_login", "is_local_windows_debug_exe_lua", "local_windows_debug_exe_net_speed",
          "local_windows_debug_exe_query_url", "local_windows_debug_exe_agent_id", "is_local_windows_debug_exe_lua_ab", forcedKey})
        PlayerPrefs::DeleteKey(key);
}

void RuntimeGUIMgr::Update() {
    if (!isForceOpenGui) return;
    loginView.Update();
    debugGUI.Update();
    ReadHotKeys();
    ToolsWindow::Step();
    LuaMonitor::FollowSwitch();
}

// With the left Alt key held, 1 pauses the game, and 2 and 3 open or close windows.
void RuntimeGUIMgr::ReadHotKeys() {
    if (!Input::GetKey(KeyCode::LeftAlt)) return;
    if (Input::GetKeyUp(KeyCode::Alpha1))
        Time::timeScale = Time::timeScale == 0 ? 1 : 0;
    else if (Input::GetKeyUp(KeyCode::Alpha2))
        RuntimeViewMgr::Instance().SwitchView(RuntimeViewName::TOOL);
    else if (Input::GetKeyUp(KeyCode::Alpha3))
        RuntimeViewMgr::Instance().SwitchView(RuntimeViewName::GM);
}

void RuntimeGUIMgr::OnGUI() {
    if (!isForceOpenGui) return;
    SrpEngine::Analyze::RendererProfilerMgr::Instance().OnGUI();
    debugGUI.OnGUI();
    recorder.OnGUI();
    RuntimeViewMgr::Instance().OnGUI();
}

void RuntimeGUIMgr::OnGameStop() {
    LuaMonitor::OnGameStop();
    debugGUI.Destroy();
    RuntimeViewMgr::Instance().OnGameStop();
}

void RuntimeGUIMgr::OnApplicationQuit() {
    RuntimeViewMgr::Instance().OnApplicationQuit();
    debugGUI.OnApplicationQuit();
}

std::string RuntimeGUIMgr::ScriptFolder(std::string_view script) {
    if (!loginView.IsDebugLuaAB() && !loginView.IsUseLocalLuaFile()) return "";
    std::string folder = loginView.IsDebugLuaAB() ? Application::GetPersistentDataPath() + "/Lua" : GetDataPath() + "/Game/Lua";
    RuntimeReconnect& edited = RuntimeReconnect::Instance();
    if (std::exchange(edited.luaDir, folder) != folder) DeveloperHotupdate::CacheAllFileModifyTime();
    edited.CacheLuaLastWriteTime(script);
    return folder;
}

std::string RuntimeGUIMgr::GetDataPath() {
    const std::string& project = Application::GetDataPath();
    return project.empty() ? Application::GetPersistentDataPath() : project;
}

void RuntimeGUIMgr::OnLoadObject(const std::string& bundleName, const std::string& assetName, Engine::Object* asset) const {
    if (loadAssetCallback) loadAssetCallback(bundleName, assetName, asset);
}

void RuntimeGUIMgr::HideLoadingView() {
    if (const Ref<SceneObject> loading = SceneObject::Find("Loading")) loading->SetActive(false);
}

} // namespace Client
