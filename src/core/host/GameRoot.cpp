#include "core/host/GameRoot.h"

#include "core/SRPEngine.h"
#include "core/Scheduler.h"
#include "core/files/DataFolder.h"
#include "core/host/DeveloperLayer.h"
#include "core/host/HostHooks.h"
#include "core/host/encryption/EncryptMgr.h"
#include "core/host/scripts/FixQuery.h"
#include "core/host/scripts/GameVersion.h"
#include "core/host/scripts/PrintFunctions.h"
#include "core/host/scripts/ScriptHost.h"
#include "core/host/scripts/ScriptLooper.h"
#include "core/host/services/ClientCache.h"
#include "core/log/LogConsole.h"
#include "core/log/LogSystem.h"
#include "engine/content/Resources.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/platform/CrashReporter.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"

namespace Client {

using Kestrom::LogConsole;
using Kestrom::LogSystem;
using Kestrom::Scheduler;
using SrpEngine::SRPEngine;

ENGINE_DESCRIBE(GameRoot) { type.OnePerObject().Field("loadingPrefab", &GameRoot::loadingPrefab); }

namespace {

void StartCrashReporter() {
    CrashReporter::Configure(HostHooks::getChannelID(), Application::GetVersion(), "");
    CrashReporter::Start(Settings::Get("crashServiceId", ""));
    CrashReporter::EnableExceptionHandler();
}

// Adds it once, however many roots there are.
void AddLogAppender() { [[maybe_unused]] static const bool isAdded = (LogSystem::AddAppender(std::make_shared<LogConsole>()), true); }

} // namespace

std::string GameRoot::GetProjCode() { return Settings::Get("projCode", ""); }

void GameRoot::UpdateLogEnable(bool isForceClose) {
    if (isForceClose)
        Debug::logEnabled = false;
    else
        Debug::filterLogType = Debug::IsDebugBuild() && HostHooks::getOutlog() ? LogType::Log : LogType::Error;
}

void GameRoot::OnCreate() {
    if (instance) { // a script has loaded the first scene like any other
        Debug::LogWarning("[GameRoot]the game keeps the root that it has; call GameRoot.Instance:Restart() to start again");
        return DestroyNow(sceneObject);
    }
    instance = this; // before the loading screen comes, which may bring another
    Screen::isHeld = false;
    Debug::Log("game root awake");
    if (run.isQuitting) run = {}; // the game begins again in the same process
    UpdateLogEnable(false);
    ShowLoadingScreen();
    StartCrashReporter();
    SurviveSceneLoads(*this);
    AddLogAppender();
    SceneManager::sceneLoaded += Bind<&GameRoot::OnSceneLoaded>(*this);
}

void GameRoot::ShowLoadingScreen() const {
    if (SceneObject::Find("Loading")) return;
    if (!loadingPrefab) return Debug::LogError("[GameRoot]there is no loading screen");
    const Ref<SceneObject> screen = Instantiate(loadingPrefab);
    if (!screen) return; // it had a root of its own, and was destroyed with it
    screen->name = loadingPrefab->name;
    SurviveSceneLoads(*screen);
}

void GameRoot::OnSceneLoaded(Scene scene, LoadSceneMode) { PrintFunctions::engineSceneName = scene.GetName(); }

void GameRoot::OnStart() {
    EncryptMgr::InitEncryptKey();
    CheckPackageVersion();
    DeveloperLayer* developer = DeveloperLayer::Forced();
    if (!developer) {
        if (DeveloperLayer::installed) DeveloperLayer::installed->DelAllCache();
        return EnterPlay();
    }
    Screen::SetFullScreen(false);
    developer->Init();
    const Script::Any isReconnecting = ClientCache::GetCacheData("is_quick_reconnect_ing");
    if (run.hasEnteredPlay || (isReconnecting.As<bool>() && *isReconnecting.As<bool>())) return EnterPlay();
    haveScriptsFailed = false; // they only wait
    developer->ShowLogin([root = WeakRef<GameRoot>(this)] { root->EnterPlay(); });
}

// Another version of the package has its own version of the game, which the downloaded lists would hide. What belongs to it may have to
// come first, so its first start needs a line. Bundles that have not changed stay.
void GameRoot::CheckPackageVersion() {
    constexpr const char* key = "GameRootPackageVersion";
    if (std::exchange(run.hasCheckedVersion, true)) return;
    const std::string version = Application::GetVersion(), product = Application::GetProductName(), old = PlayerPrefs::GetString(key);
    if (version.empty()) return Debug::LogError(Format("Application Version is null {0} {1}", product, Application::GetInstallerName()));
    if (old == version) return;

    const std::string data = Application::GetPersistentDataPath();
    bool isDeleted = false, hasFailed = false;
    for (const std::string& list : {GameVersion::DevelopersPath(), data + "/AssetCache/AssetBundle", data + "/AssetCache/version.txt"}) {
        try {
            isDeleted |= std::filesystem::remove(FilePlace(list));
        } catch (const std::exception& error) {
            hasFailed = true;
            Debug::LogError(Format("[CheckPackageVersion]删除lua缓存失败 Message:{0} OldVersion:{1} NewVersion:{2} ProductName:{3}",
                                   error.what(), old, version, product));
        }
    }
    if (hasFailed) return; // the next start tries again
    PlayerPrefs::SetString(key, version);
    PlayerPrefs::Save(); // else the lists go again at the next start, if the system ends this one soon
    if (isDeleted)
        Debug::LogError(
            Format("[CheckPackageVersion]换包了删除缓存重启 OldVersion:{0} NewVersion:{1} ProductName:{2}", old, version, product));
}

void GameRoot::EnterPlay() {
    run.hasEnteredPlay = true;
    Debug::Log("gameroot start game");
    framesToFixQuery = 30;        // however the scripts start, as a fix may be for them
    EncryptMgr::InitEncryptKey(); // again, as there may have been a login since
    scripts = std::make_shared<ScriptHost>();
    haveScriptsFailed = !scripts->Start(*this);
}

void GameRoot::OnFrame() {
    if (endedScripts) QueueNewBeginning(); // again, as scripts may have cleared the scheduler since
    if (framesToFixQuery && !--framesToFixQuery) FixQuery::Send();
    if (scripts) scripts->state.Collect();
    if (DeveloperLayer* developer = DeveloperLayer::Forced()) developer->Update();
}

void GameRoot::OnApplicationFocus(bool hasFocus) {
    if (scripts && scripts->gameFocus) scripts->gameFocus.Call(hasFocus);
}
void GameRoot::OnApplicationPause(bool isPaused) {
    if (scripts && scripts->gamePause) scripts->gamePause.Call(isPaused);
}

void GameRoot::OnApplicationQuit() {
    run.isQuitting = true;
    GameVersion::ForgetProcess();
}

void GameRoot::OnDestroy() {
    SceneManager::sceneLoaded -= Bind<&GameRoot::OnSceneLoaded>(*this);
    DestroyNow(GetComponent<ScriptLooper>()); // the scripts end with their root
    if (instance == this) SceneManager::EndKept();
}

void GameRoot::OnPrepareChangeScene() { SRPEngine::OnPrepareChangeScene(); }

void GameRoot::Restart() {
    SRPEngine::UnloadAllAssets();
    if (scripts) StopScripts();
    HostHooks::forget();
    if (DeveloperLayer* developer = DeveloperLayer::Forced()) developer->OnGameStop();
}

void GameRoot::StartOver() {
    const bool hadScripts = scripts != nullptr;
    Restart();
    if (hadScripts) return; // they have queued it
    SRPEngine::DisposeEngine();
    QueueNewBeginning();
}

// A script may have called this, so its state is closed later.
void GameRoot::StopScripts() {
    const Ref<ScriptLooper> looper = GetComponent<ScriptLooper>();              // scripts that tidy up may destroy this object
    if (const Script::Function gameStop = std::exchange(scripts->gameStop, {})) // once, even if it calls `Restart`
        Debug::Guard("GameRoot", "GameStop", [&] { gameStop.Call(); });
    Raise(StopEvent);
    DestroyNow(looper.Get()); // its late phase is still to come in this frame
    SRPEngine::DisposeEngine();
    if (!scripts) return;
    endedScripts = std::move(scripts);
    restartFrame = Time::GetFrameCount();
    QueueNewBeginning();
}

void GameRoot::QueueNewBeginning() {
    Screen::isHeld = true; // else players would see what is left of the old scene, without its assets
    Scheduler::Delay([root = Ref<GameRoot>(this), frame = restartFrame] { BeginAnew(root, frame); });
}

void GameRoot::BeginAnew(const Ref<GameRoot>& root, int restartFrame) {
    Scheduler::Clear(); // drops what scripts have delayed since the restart
    if (Time::GetFrameCount() == restartFrame) return Scheduler::Delay([=] { BeginAnew(root, restartFrame); });
    if (root) { // scripts may have destroyed it
        root->endedScripts = nullptr;
        DestroyNow(root->sceneObject);
    }
    HostHooks::forget(); // again, as the old scripts may have run on after `Restart`
    SceneManager::UnloadForNext();
    Resources::UnloadUnusedAssets(); // nobody holds any now, so the first scene finds them as authored
    SceneManager::LoadScene(0);
    SRPEngine::StartUpEngine();
}

Script::State* GameRoot::GetLuaState() const { return scripts ? &scripts->state : nullptr; }
LuaBundleLoader* GameRoot::GetLuaLoader() const { return scripts ? &scripts->loader : nullptr; }

template <class R, class... A> R GameRoot::Ask(Script::Function ScriptHost::*function, const A&... arguments) const {
    if (!scripts || !(*scripts.*function)) return R();
    return (*scripts.*function).template Call<R>(arguments...);
}

void GameRoot::ExecuteGm(const std::string& command) const { Ask(&ScriptHost::executeGm, command); }
void GameRoot::LuaConsoleGm(const std::string& text) const { Ask(&ScriptHost::sendInfoToLuaConsole, text); }
double GameRoot::Collectgarbage(const std::string& option) const { return Ask<double>(&ScriptHost::collectgarbage, option); }
int GameRoot::GetMainRoleLevel() const { return Ask<int>(&ScriptHost::getMainRoleLevel); }
std::vector<int> GameRoot::GetAllResources() const { return Ask<std::vector<int>>(&ScriptHost::getAllResources); }
std::vector<int> GameRoot::GetAllSceneObject() const { return Ask<std::vector<int>>(&ScriptHost::getAllSceneObject); }
std::string GameRoot::GetResTraceBack(int instanceID) const { return Ask<std::string>(&ScriptHost::getResLoaderTraceBack, instanceID); }
std::vector<std::string> GameRoot::GetAssetBundleLeak() const { return Ask<std::vector<std::string>>(&ScriptHost::getAssetBundleLeak); }

std::string GameRoot::GetDebugTrackback() const {
    if (!scripts || !scripts->getDebugTrackback) return {};
    return Format("{0}   {1}", Time::GetRealtimeSinceStartup(), Ask<std::string>(&ScriptHost::getDebugTrackback));
}

bool GameRoot::LuaClearCache() const {
    const bool isTheirs = scripts && scripts->gameClearCacheRestart;
    if (isTheirs) scripts->gameClearCacheRestart.Call();
    return isTheirs;
}

void GameRoot::LuaPlayAudio(const std::string& bundleName, const std::string& assetName) const {
    if (scripts && scripts->playAudio) scripts->playAudio.Call(bundleName, assetName);
}

} // namespace Client
