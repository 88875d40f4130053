/*
 * Draws the developers' windows for opening scenes and templates and for sending commands.
 * Everything is redrawn in each GUI pass, so the fields hold what was typed between passes, and a
 * button's action runs in the pass that reports the press. Loading goes through RuntimeGUIResMgr,
 * commands through GameRoot.
 */
#include "tools/scenes/SceneWindows.h"

#include "core/host/GameRoot.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Instantiate.h"
#include "tools/commands/QuickCommands.h"
#include "tools/gui/RuntimeGUIMgr.h"
#include "tools/gui/RuntimeGUIStyle.h"
#include "tools/scenes/RuntimeGUIResMgr.h"

namespace Client {

void RuntimeSceneView::OpenCallback() {
    // The flag is set before the call, so reopening the view doesn't request the lists again, even
    // after a failure. LoadAssetBundle makes up for that, as it calls Startup while there is no
    // manifest.
    if (!std::exchange(isInited, true)) RuntimeGUIResMgr::Instance().Startup();
}

void RuntimeSceneView::OnReapintWindow() {
    {
        const Gui::Row row;
        sceneName = Gui::TextField(sceneName);
        if (Gui::Button("进入场景")) {
            Close();
            RuntimeGUIResMgr::LoadScene(sceneName);
        }
    }
    const Gui::Row row;
    bundleName = Gui::TextField(bundleName);
    assetName = Gui::TextField(assetName);
    if (!Gui::Button("加载对象")) return;
    // A failed load needs no message here, as LoadPrefab has logged it.
    if (const Ref<SceneObject> prefab = RuntimeGUIResMgr::Instance().LoadPrefab(bundleName, assetName)) Instantiate(prefab);
}

static void DrawWindow(const char* title, const std::function<void()>& content) {
    // Centres a window of 700 by 300: on a screen 1920 wide, its left edge is at 610.
    const Rect rect = {(static_cast<float>(Screen::GetWidth()) - 700) / 2, (static_cast<float>(Screen::GetHeight()) - 300) / 2, 700, 300};
    Gui::LayoutWindow(0, rect, title, content);
}

void ConsoleRuntimeGUI::OnGUI() {
    const RuntimeGUIMgr& tools = RuntimeGUIMgr::Instance();
    {
        const Gui::Column column;
        Gui::Label(tools.GetCurUseSVNTime(), RuntimeGUIStyle::GreenLabel());
        // The second time appears only if it differs from the one in use.
        if (tools.GetNewSVNTime() != tools.GetCurUseSVNTime()) Gui::Label(tools.GetNewSVNTime(), RuntimeGUIStyle::RedLabel());
    }
    {
        const Gui::Area area({(static_cast<float>(Screen::GetWidth()) - 30) / 2, 30, 120, 23});
        isConsoleShow = Gui::Toggle(isConsoleShow, "显示控制台");
    }
    if (isConsoleShow) DrawWindow("控制台", [this] { ShowConsole(); });
}

void ConsoleRuntimeGUI::ShowConsole() {
    GameRoot* root = GameRoot::Instance();
    {
        const Gui::Row row;
        // The button stands before the check of root, so it is drawn without a client root too,
        // but then does nothing.
        if (Gui::Button("重新登陆", {Gui::Height(40)}) && root) root->StartOver();
        Gui::Space(10);
        GM = Gui::TextField(GM, {Gui::MinWidth(1), Gui::Height(40)});
        if (Gui::Button("发送命令", {Gui::Width(100), Gui::Height(40)}) && root) root->ExecuteGm(GM);
    }
    Gui::Space(10);
    QuickCommands::Draw(QuickCommands::Console, GM);
    Gui::Space(10);
    const Gui::Row row;
    if (Gui::Button("跑新手资源")) RuntimeGUIMgr::Instance().ShowResourceRecorderWindow();
    // Only fills in the command; it is sent with the button above.
    if (Gui::Button("LuaProfiler")) GM = "/cmd luaprofiler";
}

void SceneRuntimeGUI::ShowGUI() {
    if (!std::exchange(isInited, true)) RuntimeGUIResMgr::Instance().Startup();
    isShowScene = !isShowScene;
}

void SceneRuntimeGUI::OnGUI() {
    if (!isShowScene) return;
    DrawWindow("场景", [this] {
        Gui::Space(15);
        const Gui::Row row;
        sceneName = Gui::TextField(sceneName);
        if (Gui::Button("打开场景")) RuntimeGUIResMgr::LoadScene(sceneName);
    });
}

} // namespace Client
