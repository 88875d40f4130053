#pragma once

#include "tools/gui/RuntimeBaseView.h"

namespace Client {

// Opens scenes and templates of the content server.
class RuntimeSceneView : public RuntimeBaseView {
public:
    RuntimeSceneView() : RuntimeBaseView(RuntimeViewName::SCENE_EDIT) {}

private:
    std::string sceneName, bundleName, assetName;
    bool isInited = false;

    void OpenCallback() override;
    void OnReapintWindow() override;
};

// The next two are independent, for tools that draw them in each GUI pass.
class ConsoleRuntimeGUI {
public:
    void OnGUI();
    void SetGMbarStr(const std::string& text) { GM = text; }
    void ZhuanZhi() { GM = "/gm zhuanzhi:"; }

private:
    bool isConsoleShow = false;
    std::string GM;

    void ShowConsole();
};

class SceneRuntimeGUI {
public:
    void ShowGUI(); // or hides it
    void OnGUI();

private:
    std::string sceneName;
    bool isShowScene = false, isInited = false;
};

} // namespace Client
