/*
 * Draws a command line with buttons below it, and passes what is sent to DeveloperGm. The view
 * edits its own `gmContent`, which is copied to DeveloperGm before keys are read or a line is
 * sent, and copied back after a handled key. Built-in QuickCommands fill the button area until the
 * scripts' own list has been read from the Lua state. The last part unpacks cached script bundles
 * into loose files.
 */
#include "tools/commands/RuntimeGmView.h"

#include "core/files/DataFolder.h"
#include "core/host/GameRoot.h"
#include "core/host/scripts/GameVersion.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/TextAsset.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/gui/Gui.h"
#include "engine/input/Input.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "script/Any.h"
#include "script/State.h"
#include "tools/commands/DeveloperGm.h"
#include "tools/gui/RuntimeGUIMgr.h"
#include "tools/gui/ServerFiles.h"

namespace Client {

void RuntimeGmView::OnReapintWindow() {
    {
        const Gui::Row row;
        const GameRoot* root = GameRoot::Instance();
        // The button comes first in the condition, so it is drawn even while there is no root.
        if (Gui::Button("重新登陆", {Gui::Height(40)}) && root) root->ExecuteGm("/cmd restart");
        Gui::Space(10);
        gmContent = Gui::TextField(gmContent, {Gui::MinWidth(1), Gui::Height(40)});
        // Follows the text field, so that Return sends what was typed in this same pass.
        ReadKeys();
        if (Gui::Button("发送命令", {Gui::Width(100), Gui::Height(40)})) Send();
    }
    Gui::Space(10);
    LookForItems();
    if (hasItems)
        DrawItems();
    else {
        const Gui::Scroll scroll(position);
        QuickCommands::Draw(QuickCommands::View, gmContent);
    }
    Gui::Space(10);
    const Gui::Row row;
    if (Gui::Button("跑新手资源")) RuntimeGUIMgr::Instance().ShowResourceRecorderWindow();
    if (Gui::Button("LuaProfiler")) gmContent = "/cmd luaprofiler";
}

void RuntimeGmView::Send() const {
    // This one command is handled here, so it neither enters the history nor reaches the scripts.
    if (gmContent == "/cmd luadebug") return ReadLuaAssetBundle();
    DeveloperGm::GmContent = gmContent;
    DeveloperGm::ExecuteGm();
}

void RuntimeGmView::ReadKeys() {
    // While no text input is open, the last answer stays in force.
    if (Input::IsTextInputOpen()) hasKeys = Gui::FocusedControl() != 0;
    // Copied before the key is read, because OnKeyUp sends this text on Return. An arrow key may
    // replace it, hence the copy back below.
    DeveloperGm::GmContent = gmContent;
    if (!hasKeys || !DeveloperGm::OnKeyUp()) return;
    gmContent = DeveloperGm::GmContent;
    Gui::SetFocusedControl(0);
}

// The scripts' buttons.

void RuntimeGmView::LookForItems() {
    const float now = Time::GetRealtimeSinceStartup();
    // Looks at most once a second until the list is there. A missing table just means another try:
    // a look at 10.0 s allows the next at 11.0 s. An exception sets `hasFailed` and ends the
    // tries.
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
    // While ConfigManager is still nil the global becomes nil as well, the lookup below finds no
    // table, and `hasItems` stays false.
    state.Run("gm_command_list_auto = ConfigManager and ConfigManager.Instance:GetAutoConfig('gm_command_list_auto')", "GmView");
    const Script::Table list = state.FindTable("gm_command_list_auto.gm_list");
    if (!list) return;
    // Filled apart from `items`, so that an entry which throws halfway leaves the member
    // untouched. Lua lists start at 1, hence the loop bounds.
    std::vector<GMItem> read;
    for (int i = 1; i <= list.Length(); ++i) {
        const auto entry = list.Get<Script::Table>(i);
        const auto textOf = [&](const char* key) {
            if (const auto text = entry.Get<std::optional<std::string>>(key)) return *text;
            throw std::runtime_error(Format("gm_list[{0}] has no {1}", i, key));
        };
        // Read as a value of no fixed type and compared as text; other than "1", the button merely
        // fills the command line.
        const bool isAuto = entry.Get<Script::Any>("auto_execute").ToString() == "1";
        read.push_back({textOf("btn_name"), {textOf("gm")}, isAuto});
    }
    items = std::move(read);
    hasItems = true;
}

void RuntimeGmView::DrawItems() {
    const float width = Screen::GetWidth() >= 680 ? 680 : GetWindowRect().width - 20;
    const float height = Screen::GetHeight() >= 220 ? 220 : GetWindowRect().height - 180;
    const Gui::Scroll scroll(position, {Gui::Width(width), Gui::Height(height)});
    // Four buttons share the width left after 60 for the gaps: a window 700 wide gives 640 / 4 =
    // 160.
    const float buttonWidth = std::trunc((GetWindowRect().width - 60) / 4);
    // Stops after 400 items, which is 100 rows. With 10 items the rows start at 0, 4 and 8, and
    // the inner bound cuts the last one to 2 buttons.
    for (size_t first = 0; first < std::min<size_t>(items.size(), 400); first += 4) {
        const Gui::Row row;
        for (size_t i = first; i < std::min(first + 4, items.size()); ++i)
            if (Gui::Button(items[i].btnName, {Gui::Width(buttonWidth), Gui::Height(30)})) items[i].Press(gmContent);
    }
}

// Script bundles.

static void WriteScripts(const std::string& bundlePath, const std::filesystem::path& target) {
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(bundlePath);
    // Caught by the loop in ReadLuaAssetBundle, which logs it with the bundle's name.
    if (!bundle) throw std::runtime_error("it does not open");
    for (const std::string& name : bundle->GetAllAssetNames()) {
        const Ref<TextAsset> script = bundle->LoadAsset<TextAsset>(name);
        std::string path = name;
        // Turns "assets/game/luabundle/a/b.lua.bytes" into "a/b.lua", which keeps the folders
        // below the target.
        for (const char* part : {".bytes", "assets/game/luabundle/"}) path = Replace(path, part, "");
        if (script) FileWriter::Write(InDataFolder(target / path), script->GetText());
    }
    bundle->Unload(true);
}

void RuntimeGmView::ReadLuaAssetBundle() {
    const std::string list = ServerFiles::CachePath("LuaAssetBundle/lua_md5_list.txt"),
                      target = Application::GetPersistentDataPath() + "/Lua";
    if (!std::filesystem::exists(list)) return Debug::LogError(Format("找不到Md5文件 {0}", list));
    const GameRoot* root = GameRoot::Instance();
    const bool isSigned = ScriptManifest::MustBeSigned();
    // Stays empty when signing is required but there is no root or Lua state; each bundle is then
    // refused below.
    const std::set<std::string> digests =
        isSigned && root && root->GetLuaState() ? GameVersion::FindSigned(*root->GetLuaState()) : std::set<std::string>();
    for (const auto& [name, md5] : ServerFiles::ReadList(list)) {
        if (!name.starts_with("lua/")) continue;
        const std::string file = name + "-" + md5;
        // The try block is inside the loop, so one bad bundle is logged and the rest are still
        // unpacked.
        try {
            const std::string path = ServerFiles::CachePath("LuaAssetBundle/" + file);
            // The check hashes the file as it is on disk, before anything is unpacked from it.
            if (isSigned && !digests.contains(Hex(Digest::Sha256(Files::Read(path))))) throw std::runtime_error("it is not signed");
            WriteScripts(path, target);
        } catch (const std::exception& error) {
            Debug::LogError(Format("[RuntimeGmView]{0}, {1}", file, error.what()));
        }
    }
    Debug::Log(Format("解析完成{0}", target));
}

} // namespace Client
