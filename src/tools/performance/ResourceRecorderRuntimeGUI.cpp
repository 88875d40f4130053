/*
 * Records which asset bundles the game loads, how often and when first. `Start` installs
 * `LoadAction` as the load callback and `Stop` removes it; in between, each load updates the
 * bundle's entry in `recordings` and adds a snapshot to `lastResources`. `OnGUI` controls this and
 * shows the snapshots, and `Save` exports the entries. Stopping keeps the entries, so a later
 * start continues the counts.
 */
#include "tools/performance/ResourceRecorderRuntimeGUI.h"

#include "core/host/GameRoot.h"
#include "engine/data/FileWriter.h"
#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Time.h"
#include "tools/gui/RuntimeGUIMgr.h"

#include <algorithm>
#include <ranges>

namespace Client {

void ResourceRecorderRuntimeGUI::Start() {
    if (isRecording || !GameRoot::Instance()) return;
    isRecording = true;
    RuntimeGUIMgr::Instance().SetLoadObjectCallback(&LoadAction);
}

void ResourceRecorderRuntimeGUI::Stop() {
    isRecording = false;
    RuntimeGUIMgr::Instance().SetLoadObjectCallback({});
}

void ResourceRecorderRuntimeGUI::LoadAction(const std::string& bundleName, const std::string& assetName, Engine::Object*) {
    if (bundleName.empty() || assetName.empty()) return;
    // Entries are kept per bundle, not per asset: `useCount` covers all assets of a bundle, and
    // `assetName` is merely the latest.
    auto info = std::ranges::find(recordings, bundleName, &Info::bundleName);
    if (info == recordings.end()) {
        const GameRoot* root = GameRoot::Instance();
        const int seconds = static_cast<int>(Time::GetRealtimeSinceStartup());
        // `info` is the end here, so this appends, and entries stay in the order of first use.
        // `insert` returns the new entry, which the lines below need.
        info = recordings.insert(info, {bundleName, root ? root->GetMainRoleLevel() : 0, seconds, 0, {}});
    }
    ++info->useCount;
    info->assetName = assetName;
    // A copy, so three loads of one bundle show as 1, 2 and 3 instead of the same total.
    lastResources.push_back(*info);
    if (lastResources.size() > 15) lastResources.pop_front();
}

void ResourceRecorderRuntimeGUI::Save() {
    // The literal is split because a hexadecimal escape takes in all hex digits that follow: the
    // "B" of "BundleName" would otherwise become part of "\xBF".
    std::string text = "\xEF\xBB\xBF"
                       "BundleName,Level,FirstUseTimeStamp,UseCount\n";
    for (const Info& info : recordings)
        text += Format("{0},{1},{2},{3},\n", info.bundleName, info.level, info.firstUseTimeStamp, info.useCount);
    FileWriter::Write(RuntimeGUIMgr::GetDataPath() + "/Resource Recordings.csv", text);
}

void ResourceRecorderRuntimeGUI::OnGUI() {
    if (!isShow) return;
    {
        const Gui::Row row;
        if (Gui::Button(isRecording ? "Stop" : "Start")) isRecording ? Stop() : Start();
        if (Gui::Button("Clean")) recordings.clear();
    }
    {
        const Gui::Row row;
        if (Gui::Button("Close")) isShow = false;
        if (Gui::Button("Save")) Save();
    }
    if (!isRecording) return;
    {
        const Gui::Row row;
        hasDetails = Gui::Toggle(hasDetails, "详细", {Gui::MaxWidth(60)});
        Gui::Label(Format("记录时间:{0}", static_cast<int>(Time::GetRealtimeSinceStartup())));
    }
    if (!hasDetails || lastResources.empty()) return;
    const auto write = [](const std::string& bundle, const std::string& asset, const std::string& count) {
        const Gui::Row row;
        for (const std::string& text : {bundle, asset, count}) Gui::Label(text);
    };
    write("BundleName", "AssetName", "UseCount");
    // Newest first, as new snapshots are added at the back.
    for (const Info& info : lastResources | std::views::reverse) write(info.bundleName, info.assetName, ToText(info.useCount));
}

} // namespace Client
