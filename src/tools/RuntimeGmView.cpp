/*
 * Draws a developer window for typing, choosing and sending game commands, and can unpack cached
 * script bundles into readable files. Each repaint handles the input field first, then looks for a
 * button list in the Lua configuration, and draws either that list or a built-in one. The text of
 * the field is the shared state: buttons fill it, keys may replace it and sending reads it.
 * Buttons marked for automatic execution also run their commands at once.
 */
#include "tools/RuntimeGmView.h"

#include "core/files/DataFolder.h"
#include "core/host/GameRoot.h"
#include "core/host/encryption/EncryptMgr.h"
#include "core/host/scripts/ScriptManifest.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/TextAsset.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/Time.h"
#include "script/Any.h"
#include "script/State.h"
#include "tools/DeveloperGm.h"
#include "tools/RuntimeGUIMgr.h"

#include <sstream>

namespace Client {

// Does nothing while there is no game root.
static void Execute(const std::string& command) {
    if (const GameRoot* root = GameRoot::Instance()) root->ExecuteGm(command);
}

void RuntimeGmView::OnReapintWindow() {
    {
        const Gui::Row row;
        if (Gui::Button("重新登陆", {Gui::Height(40)})) Execute("/cmd restart");
        Gui::Space(10);
        gmContent = Gui::TextField(gmContent, {Gui::MinWidth(1), Gui::Height(40)});
        // Comes after the field, so that the key handling sees the text as just edited.
        ReadKeys();
        if (Gui::Button("发送命令", {Gui::Width(100), Gui::Height(40)})) Send();
    }
    Gui::Space(10);
    // Runs before the choice below, so a list found now is drawn in this same pass.
    LookForItems();
    hasItems ? DrawItems() : DrawUsualItems();
    Gui::Space(10);
    const Gui::Row row;
    if (Gui::Button("跑新手资源")) RuntimeGUIMgr::Instance().ShowResourceRecorderWindow();
    if (Gui::Button("LuaProfiler")) gmContent = "/cmd luaprofiler";
}

// One command is handled here, and only on an exact match. The rest go through the static text of
// DeveloperGm, which must be set before ExecuteGm is called.
void RuntimeGmView::Send() const {
    if (gmContent == "/cmd luadebug") return ReadLuaAssetBundle();
    DeveloperGm::GmContent = gmContent;
    DeveloperGm::ExecuteGm();
}

// Lends the field's text to DeveloperGm, whose key handling may exchange it. The result is taken
// back only if OnKeyUp reports true.
void RuntimeGmView::ReadKeys() {
    DeveloperGm::GmContent = gmContent;
    if (!DeveloperGm::OnKeyUp()) return;
    gmContent = DeveloperGm::GmContent;
    Gui::SetFocusedControl(0);
}

// Needs at least one command in the item, which both button lists provide. Without autoExecute the
// command just waits in the field, where it can be completed and sent. With it the field shows the
// first command while all of them run, as with the six additem commands below.
void RuntimeGmView::Press(const GMItem& item) {
    gmContent = item.gmList.front();
    if (!item.autoExecute) return;
    for (const std::string& command : item.gmList) Execute(command);
}

// The scripts' buttons.

void RuntimeGmView::LookForItems() {
    const float now = Time::GetRealtimeSinceStartup();
    // Repaints come often, so the scripts are asked at most once a second. A list that is not
    // there yet is no failure and the search goes on; an exception ends it for good, which also
    // keeps the same error from filling the log.
    if (hasItems || hasFailed || now < nextLook || !GameRoot::Instance() || !GameRoot::Instance()->GetLuaState()) return;
    nextLook = now + 1;
    try {
        ReadItems();
    } catch (const std::exception& error) {
        Debug::LogError(std::string("[RuntimeGmView]") + error.what());
        hasFailed = true;
    }
}

void RuntimeGmView::ReadItems() {
    Script::State& state = *GameRoot::Instance()->GetLuaState();
    // The "and" yields nil while ConfigManager does not exist, so an early try finds no table
    // instead of raising an error.
    state.Run("gm_command_list_auto = ConfigManager and ConfigManager.Instance:GetAutoConfig('gm_command_list_auto')", "GmView");
    const Script::Table list = state.FindTable("gm_command_list_auto.gm_list");
    if (!list) return;
    // Filled apart and moved over only when complete, so an exception halfway leaves the items as
    // they were.
    std::vector<GMItem> read;
    for (int i = 1; i <= list.Length(); ++i) {
        const auto entry = list.Get<Script::Table>(i);
        const bool isAuto = entry.Get<Script::Any>("auto_execute").ToString() == "1";
        read.push_back({entry.Get<std::string>("btn_name"), {entry.Get<std::string>("gm")}, isAuto});
    }
    items = std::move(read);
    hasItems = true;
}

void RuntimeGmView::DrawItems() {
    const float width = Screen::GetWidth() >= 680 ? 680 : GetWindowRect().width - 20;
    const float height = Screen::GetHeight() >= 220 ? 220 : GetWindowRect().height - 180;
    const Gui::Scroll scroll(position, {Gui::Width(width), Gui::Height(height)});
    // Four buttons share a row: a window 700 wide gives (700 - 60) / 4 = 160 each.
    const float buttonWidth = std::trunc((GetWindowRect().width - 60) / 4);
    // Draws at most 400 items, that is 100 rows. The last row may be shorter: 10 items make rows
    // of 4, 4 and 2.
    for (size_t first = 0; first < std::min<size_t>(items.size(), 400); first += 4) {
        const Gui::Row row;
        for (size_t i = first; i < std::min(first + 4, items.size()); ++i)
            if (Gui::Button(items[i].btnName, {Gui::Width(buttonWidth), Gui::Height(30)})) Press(items[i]);
    }
}

// As long as the scripts offer none.
void RuntimeGmView::DrawUsualItems() {
    // Built once, at the first call. Each inner list is one row of buttons, and a third value in
    // an entry is its autoExecute.
    static const std::vector<std::vector<GMItem>> rows = {
        {{"Gmlist", {"/cmd gmlist 4"}},
         {"GmAdditem", {"/gm additem:101 1 0"}},
         {"GmActiveNextState", {"/gm activitynextstate:5"}},
         {"GM获得", {"/cmd quickitem"}},
         {"关闭自动挂机", {"/cmd guaji off"}, true}},
        {{"清空货币", {"/gm decmoney:9999999999"}},
         {"设置VIP", {"/gm setvip:12"}},
         {"充值", {"/gm addchongzhi:9999999999"}},
         {"清空背包", {"/gm clearbag:"}},
         {"增加攻击力", {"/gm changegongji:9999999999"}}},
        {{"传送", {"/gm move:3201 0 400 400"}}, {"转职", {"/gm zhuanzhi:"}}, {"热执行代码", {"/cmd InsertLua "}}},
        {{"加等级", {"/gm setrolelevel:300"}},
         {"加科技点", {"/gm xingchen:1 1000"}},
         {"加科技币", {"/gm xingchen:2 1000"}},
         {"resetdaycount", {"/gm resetdaycount:"}},
         {"addday", {"/gm addday:"}},
         {"服务器热更新", {"/gm hotupdate:"}}},
        {{"一键获取本职业15阶装备", {"/cmd fifteenthqeuip"}},
         {"跳任务", {"/gm jumptotrunk:1880"}},
         {"添加6件神兽装备",
          {"/gm additem:22544 1 0", "/gm additem:22550 1 0", "/gm additem:22556 1 0", "/gm additem:22562 1 0", "/gm additem:22568 1 0",
           "/gm additem:23626 1 0"},
          true}},
    };
    for (const auto& usual : rows) {
        const Gui::Row row;
        for (const GMItem& item : usual)
            if (Gui::Button(item.btnName)) Press(item);
    }
}

// Script bundles.

static void WriteScripts(const std::string& bundlePath, const std::filesystem::path& target) {
    // A bundle that does not open throws, and the caller logs it with the bundle's name.
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(bundlePath);
    if (!bundle) throw std::runtime_error("it does not open");
    for (const std::string& name : bundle->GetAllAssetNames()) {
        const Ref<TextAsset> script = bundle->LoadAsset<TextAsset>(name);
        std::string path = name;
        // Leaves the path within the script tree: "assets/game/luabundle/a/b.lua.bytes" becomes
        // "a/b.lua", which is then placed below the target folder.
        for (const char* part : {".bytes", "assets/game/luabundle/"}) path = Replace(path, part, "");
        // Assets that do not load as text are passed over.
        if (script) FileWriter::Write(InDataFolder(target / path), script->GetText());
    }
    bundle->Unload(true);
}

// Goes through the cached list of bundles and writes out the scripts of each. The names on disk
// come from GetEncryptPath, so every path is built from the plain name first.
void RuntimeGmView::ReadLuaAssetBundle() {
    const std::string folder = ScriptManifest::CacheFolder() + "/", data = Application::GetPersistentDataPath();
    const std::string list = folder + EncryptMgr::GetEncryptPath("LuaAssetBundle/lua_md5_list.txt");
    if (!std::filesystem::exists(list)) return Debug::LogError(Format("找不到Md5文件 {0}", list));
    const GameRoot* root = GameRoot::Instance();
    const bool isSigned = !Settings::Get("scriptKey", "").empty();
    // If signing is on but there is no Lua state to load the manifest with, the set stays empty
    // and each bundle is refused below.
    const std::set<std::string> digests =
        isSigned && root && root->GetLuaState() ? ScriptManifest::Load(*root->GetLuaState()).digests : std::set<std::string>();
    std::istringstream lines(Files::Read(list));
    for (std::string line; std::getline(lines, line);) {
        const size_t blank = line.find(' ');
        // Takes only lines with one blank, between a name under lua/ and its suffix: "lua/main
        // 1f2e" leads to the file "lua/main-1f2e".
        if (!line.starts_with("lua/") || blank == line.npos || line.find(' ', blank + 1) != line.npos) continue;
        const std::string name = line.substr(0, blank), file = name + "-" + line.substr(blank + 1);
        // Caught for each bundle, so one that is missing or damaged does not stop the others.
        try {
            const std::string path = folder + EncryptMgr::GetEncryptPath("LuaAssetBundle/" + file);
            // Must come before WriteScripts, so that a bundle whose digest is not in the manifest
            // is neither opened nor written out.
            if (isSigned && !digests.contains(Hex(Digest::Sha256(Files::Read(path))))) throw std::runtime_error("it is not signed");
            WriteScripts(path, data + "/Lua");
        } catch (const std::exception& error) {
            Debug::LogError(Format("[RuntimeGmView]{0}, {1}", file, error.what()));
        }
    }
    Debug::Log(Format("解析完成{0}", data + "/Lua"));
}

} // namespace Client
