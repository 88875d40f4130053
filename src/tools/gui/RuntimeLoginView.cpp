#include "tools/gui/RuntimeLoginView.h"

#include "core/extensions/PlayerPrefHelper.h"
#include "core/host/GameRoot.h"
#include "core/host/scripts/ScriptManifest.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/PackagedFiles.h"
#include "engine/gui/Gui.h"
#include "engine/object/maths/Random.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "tools/commands/DeveloperGm.h"
#include "tools/gui/ServerFiles.h"
#include "tools/scenes/RuntimeGUIResMgr.h"

namespace Client {

namespace fs = std::filesystem;
using Networking::WebRequest;

const RuntimeLoginView::Switch RuntimeLoginView::switches[] = {
    {&RuntimeLoginView::isUseLocalLuaFile, "is_local_windows_debug_exe_lua"},
    {&RuntimeLoginView::isDebugLuaAB, "is_local_windows_debug_exe_lua_ab"},
    {&RuntimeLoginView::isOpenCheck, "is_local_windows_debug_check"},
    {&RuntimeLoginView::isLuaProfiler, "is_local_windows_debug_exe_lua_profiler"},
};

namespace {

constexpr const char *queryKey = "local_windows_debug_exe_query_url", *agentKey = "local_windows_debug_exe_agent_id",
                     *speedKey = "local_windows_debug_exe_net_speed", *cdnKey = "local_windows_custom_cdn_url";
constexpr int patience = 30; // seconds
const std::string scriptFolder = "LuaAssetBundle/", scriptList = scriptFolder + "lua_md5_list.txt";

Routine Fetch(Ref<WebRequest> request, std::function<void(const WebRequest&)> answer) {
    request->timeout = patience;
    co_await request->SendWebRequest();
    answer(*request);
}

bool IsGood(const WebRequest& request) { return request.GetResult() == WebRequest::Result::Success; }

bool HasBundle(const std::string& file, const std::string& md5) {
    const std::string path = scriptFolder + file;
    return PackagedFiles::Exists("AssetBundle/" + path) || ServerFiles::IsWhole(ServerFiles::CachePath(path), md5);
}

} // namespace

RuntimeLoginView::RuntimeLoginView() : RuntimeBaseView(RuntimeViewName::LOGIN) { isHadCloseBtn = false; }

void RuntimeLoginView::OpenCallback() {
    scene = SceneManager::GetActiveScene();
    if (!loadingScreen) loadingScreen = SceneObject::Find("Loading");
    if (loadingScreen) loadingScreen->SetActive(false);
    for (const Switch& one : switches) this->*one.value = PlayerPrefs::GetInt(one.key) == 1;
    gameSpeed = static_cast<GameSpeed>(std::clamp(PlayerPrefs::GetInt(speedKey), 0, 2));
    queryUrl = PlayerPrefs::GetString(queryKey, Settings::Get("developerQueryUrl", ""));
    agentId = PlayerPrefs::GetString(agentKey, agentId);
    customCdnUrl = PlayerPrefs::GetString(cdnKey, customCdnUrl);
    userName = DeveloperQuickLogin::GetUserName();
    serverId = DeveloperQuickLogin::GetServerId();
    if (userName.empty()) userName = Format("n{0}", Random::Range(1, 100'000'000));
    Query();
}

// Requests to the servers.

void RuntimeLoginView::Ask(const std::string& address, std::function<void(const WebRequest&)> answer) const {
    GameRoot* root = GameRoot::Instance();
    if (!root) return;
    root->StartRoutine(Fetch(WebRequest::Get(address), [this, number = query, answer = std::move(answer)](const WebRequest& request) {
        if (number == query) answer(request);
    }));
}

void RuntimeLoginView::Query() {
    ++query;
    isReady = false;
    waiting.clear();
    underWay = wanted = 0;
    nextBuildQuestion = 0;
    const std::string address = Format("{0}?os=windows&plat={1}", queryUrl, agentId);
    Debug::Log(Format("request query url, {0}", address));
    Ask(address, [this, address](const WebRequest& request) {
        if (IsGood(request)) return TakeReply(request.downloadHandler->GetText());
        Debug::LogError(Format("request query url fail {0}", address));
        isReady = true;
    });
}

void RuntimeLoginView::TakeReply(const std::string& reply) {
    const auto json = Json::Parse(reply);
    const Json::Value answer = json && json->is_object() ? *json : Json::Value::object();
    updateUrl = customCdnUrl.empty() ? Json::Get(answer, "update_url", "") : customCdnUrl;
    version = Json::Get(answer, "lua_version", "");
    if (const auto number = Json::Get(answer, "lua_version", 0.0); number != 0) version = ToText(number);
    if (version.empty()) version = ToText(Random::Range(0, 10'000'000));
    if (updateUrl.empty()) {
        isReady = true;
        return Debug::LogError(Format("解析query.php失败, {0}, {1}", updateUrl, version));
    }
    Debug::Log(Format("解析query.php成功, {0}, {1}", updateUrl, version));
    RuntimeGUIResMgr::Instance().SetUpdateUrl(updateUrl);
    DownloadLists();
    AskForBuild();
}

std::string RuntimeLoginView::UrlOf(const std::string& file) const { return Format("{0}/{1}?version={2}", updateUrl, file, version); }

void RuntimeLoginView::DownloadLists() {
    for (const fs::path path : {"AssetBundle.lua", "LuaAssetBundle/LuaAssetBundle.lua"}) {
        const std::string name = path.filename(), url = UrlOf(path);
        Debug::Log(Format("start download {0}, {1}", name, url));
        Download(url, path, "", [name, url](bool isGood) { Debug::Log(Format("download {0} complete, {1} {2}", name, url, isGood)); });
    }
    const std::string url = UrlOf(scriptList);
    Debug::Log(Format("download md5 list file, {0}", url));
    Download(url, scriptList, "", [this](bool isGood) {
        Debug::Log(Format("download md5 list file finish, {0}", isGood));
        if (!isGood) --underWay; // an older one will do
        TakeList();
    });
}

// A failed download stays under way, so that nobody can log in before a new query.
void RuntimeLoginView::Download(const std::string& url, const std::string& path, const std::string& md5, std::function<void(bool)> answer) {
    ++underWay;
    Ask(url, [this, url, path, md5, answer = std::move(answer)](const WebRequest& request) {
        const std::string failure = ServerFiles::Keep(request, ServerFiles::CachePath(path), md5);
        if (failure.empty())
            --underWay;
        else
            Debug::LogError(Format("[RuntimeLoginView]download {0}, {1}", url, failure));
        answer(failure.empty());
        if (IsFinished()) Debug::Log("all download finish!");
    });
}

void RuntimeLoginView::TakeList() {
    isReady = true;
    for (const auto& [name, md5] : ServerFiles::ReadList(ServerFiles::CachePath(scriptList))) {
        const std::string file = name + "-" + md5;
        if (!name.starts_with("luajit/") && !HasBundle(file, md5)) waiting.emplace_back(name, md5);
    }
    wanted = underWay + static_cast<int>(waiting.size());
}

// Starts one download a frame.
void RuntimeLoginView::DownloadNext() {
    if (waiting.empty()) return;
    const auto [name, md5] = waiting.front();
    waiting.pop_front();
    const std::string url = UrlOf(scriptFolder + name);
    Download(url, scriptFolder + name + "-" + md5, md5, [url](bool isGood) {
        if (isGood) Debug::Log(Format("update lua, {0}", url));
    });
}

void RuntimeLoginView::AskForBuild() {
    nextBuildQuestion = Time::GetRealtimeSinceStartup() + patience + 10; // in case a restart ends the request without an answer
    Ask(updateUrl + "/auto_build_time.txt", [this](const WebRequest& request) {
        nextBuildQuestion = Time::GetRealtimeSinceStartup() + 10;
        const std::string text = IsGood(request) ? request.downloadHandler->GetText() : "";
        const std::string build(Trim(Split(text, ',')[0]));
        if (build.empty()) return;
        if (usedBuild.empty()) usedBuild = build;
        newestBuild = build;
    });
}

void RuntimeLoginView::Update() {
    if (nextBuildQuestion > 0 && Time::GetRealtimeSinceStartup() > nextBuildQuestion) AskForBuild();
    // Opens this again after another window had replaced it, unless that window has led to another scene.
    if (playGameCallBack && scene.IsValid() && !RuntimeViewMgr::Instance().IsAnyOpen()) Open();
    if (IsOpening()) DownloadNext();
}

// The window.

Rect RuntimeLoginView::GetWindowRect() { return Center(700, isOpenDeveloperSwitch ? 400 : 280); }

void RuntimeLoginView::OnReapintWindow() {
    Gui::Space(15);
    {
        const Gui::Row row;
        userName = Gui::TextField(userName);
        serverId = Gui::TextField(serverId);
    }
    Gui::Space(15);
    Gui::Label(Format("{0}?plat={1}&version={2}", queryUrl, agentId, version));
    {
        const Gui::Row row;
        Gui::Label("update_url: " + updateUrl);
        DrawProgress();
    }
    Gui::Space(15);
    {
        const Gui::Row row;
        if (Gui::Button("清理缓存")) ClearCaches();
        if (Gui::Button("正常登陆")) Login(false);
        if (Gui::Button("快速登陆")) Login(true);
    }
    Gui::Space(15);
    isOpenDeveloperSwitch = Gui::Toggle(isOpenDeveloperSwitch, "开发者模式(研发人员专用)");
    if (isOpenDeveloperSwitch)
        DrawDeveloperSwitches();
    else
        isUseLocalLuaFile = isSwitchQueryUrl = isOpenCheck = isDebugLuaAB = isLuaProfiler = false;
    Gui::Space(15);
    DrawSpeeds();
}

void RuntimeLoginView::DrawProgress() const {
    const int done = wanted - underWay - static_cast<int>(waiting.size());
    Gui::Label(wanted > 0 && done < wanted ? Format("正在更新Lua...[{0}/{1}]", done, wanted) : "");
}

void RuntimeLoginView::DrawDeveloperSwitches() {
    const auto toggle = [](bool& value, const char* text) { value = Gui::Toggle(value, text); };
    toggle(isUseLocalLuaFile, "使用本地Lua(研发人员专用)");
    toggle(isOpenCheck, "开启检查");
    toggle(isLuaProfiler, "开启LuaProfiler(性能调试专用)");
    toggle(isSwitchQueryUrl, "设置QueryUrl");
    if (isSwitchQueryUrl) {
        const Gui::Row row;
        queryUrl = Gui::TextField(queryUrl);
        agentId = Gui::TextField(agentId);
        if (Gui::Button("应用") && IsFinished()) Query();
    }
    {
        const Gui::Row row;
        toggle(isDebugLuaAB, "开启外网Lua调试(外网查Bug专用)");
        const std::string folder = Application::GetPersistentDataPath() + "/Lua";
        if (isDebugLuaAB) Gui::Label(fs::exists(folder) ? folder : "找不到调试代码");
    }
    const Gui::Row row;
    customCdnUrl = Gui::TextField(customCdnUrl);
    if (Gui::Button("设置资源url", {Gui::Width(100)})) Query();
    if (!Gui::Button("恢复默认", {Gui::Width(80)})) return;
    customCdnUrl.clear();
    PlayerPrefs::DeleteKey(cdnKey);
    Query();
}

void RuntimeLoginView::DrawSpeeds() {
    const Gui::Row row;
    Gui::Label("游戏速度:", {Gui::Width(70)});
    for (const auto& [speed, name] : {std::pair(GameSpeed::HIGH, "高速"), {GameSpeed::MIN, "中速"}, {GameSpeed::LOW, "低速"}})
        if (Gui::Toggle(gameSpeed == speed, name, {Gui::Width(60)})) gameSpeed = speed;
}

void RuntimeLoginView::ClearCaches() {
    const std::string folder = ScriptManifest::CacheFolder();
    if (fs::exists(folder)) Files::DeleteFolder(folder);
    PlayerPrefs::DeleteAll();
}

void RuntimeLoginView::SaveValue() const {
    PlayerPrefs::SetString(queryKey, queryUrl);
    PlayerPrefs::SetString(agentKey, agentId);
    PlayerPrefs::SetInt(speedKey, GetGameSpeed());
    for (const Switch& one : switches) PlayerPrefHelper::SetBool(one.key, this->*one.value);
    PlayerPrefs::SetString(cdnKey, customCdnUrl);
}

void RuntimeLoginView::Login(bool isQuick) {
    if (!IsFinished()) return;
    SaveValue();
    PlayerPrefs::SetString("is_quick_login", isQuick ? "1" : "0");
    Close();
    if (loadingScreen) loadingScreen->SetActive(true);
    if (const auto play = std::exchange(playGameCallBack, {})) play();
}

} // namespace Client
