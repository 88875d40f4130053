#pragma once

#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"
#include "tools/gui/RuntimeBaseView.h"

#include <deque>
#include <functional>

namespace Engine::Networking {
class WebRequest;
}

namespace Client {

enum class GameSpeed { HIGH = 0, MIN = 1, LOW = 2 };

// The developers' login, before play begins. It fetches the newest scripts and lets developers choose which scripts to run.
class RuntimeLoginView : public RuntimeBaseView {
public:
    RuntimeLoginView();

    std::function<void()> playGameCallBack;
    void Update(); // in each frame

    bool IsUseLocalLuaFile() const { return isUseLocalLuaFile; } // those of the project's folder
    bool IsDebugLuaAB() const { return isDebugLuaAB; }           // those that were unpacked into the data folder
    const std::string& GetCurUseSVNTime() const { return usedBuild; }
    const std::string& GetNewSVNTime() const { return newestBuild; } // the content server is asked every 10 s
    int GetGameSpeed() const { return static_cast<int>(gameSpeed); }
    bool IsFinished() const { return isReady && waiting.empty() && underWay == 0; } // all scripts are there

private:
    struct Switch {
        bool RuntimeLoginView::*value;
        const char* key;
    };
    static const Switch switches[];

    bool isOpenDeveloperSwitch = false;
    bool isUseLocalLuaFile = false, isSwitchQueryUrl = false, isOpenCheck = false, isDebugLuaAB = false, isLuaProfiler = false;
    std::string userName, serverId = "1", customCdnUrl, queryUrl, agentId = "dev";
    std::string updateUrl, version; // from the last query
    GameSpeed gameSpeed = GameSpeed::HIGH;
    std::string usedBuild, newestBuild;
    float nextBuildQuestion = 0; // 0: none is planned
    WeakRef<SceneObject> loadingScreen;
    Scene scene; // below the window

    // These belong to the newest query. Answers to older ones are ignored.
    int query = 0;
    bool isReady = true;                                     // answered or failed: then the scripts that are there count
    std::deque<std::pair<std::string, std::string>> waiting; // script bundles to download: name and MD5
    int underWay = 0, wanted = 0;                            // downloads

    Rect GetWindowRect() override;
    void OnReapintWindow() override;
    void OpenCallback() override;

    void Ask(const std::string& address, std::function<void(const Networking::WebRequest&)> answer) const;
    void Query();
    void TakeReply(const std::string& reply);
    std::string UrlOf(const std::string& file) const;
    void DownloadLists();
    void Download(const std::string& url, const std::string& path, const std::string& md5, std::function<void(bool isGood)> answer);
    void TakeList();
    void DownloadNext();
    void AskForBuild();

    void Login(bool isQuick);
    void SaveValue() const;
    static void ClearCaches();
    void DrawProgress() const;
    void DrawDeveloperSwitches();
    void DrawSpeeds();
};

} // namespace Client
