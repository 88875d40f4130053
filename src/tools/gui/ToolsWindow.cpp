/*
 * Offers switches for measuring tools and applies them apart from the drawing. `OnDraw` changes
 * the static flags and handles the buttons, while `Step` passes the flags on in each frame, so the
 * tools keep working while the tab isn't drawn.
 */
#include "tools/gui/ToolsWindow.h"

#include "assets/loaders/AssetRecycleBin.h"
#include "core/SRPEngine.h"
#include "core/host/RootOverlay.h"
#include "engine/gui/Gui.h"
#include "engine/platform/Debug.h"
#include "engine/profiling/Profiler.h"
#include "render/pipeline/RendererProfilerMgr.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "tools/performance/HardwareTrackManager.h"
#include "tools/performance/Statistics.h"
#include "tools/scripts/EditedScripts.h"

namespace Client {

using SrpEngine::Analyze::RendererProfilerMgr;
using SrpEngine::Modules::AssetRecycleBin;

void ToolsWindow::OnDraw() {
    Gui::Space(10);
    showsTemperature = Gui::Toggle(showsTemperature, "温度");
    showsScriptMemory = Gui::Toggle(showsScriptMemory, "Lua内存");
    showsTriangles = Gui::Toggle(showsTriangles, "三角形数量");
    // A reference to the bin's own flag: the toggle changes the bin directly, and `Step` has
    // nothing to pass on.
    bool& showsBin = AssetRecycleBin::Instance().isDebugMode;
    showsBin = Gui::Toggle(showsBin, "资源回收站");
    if (!RuntimeReconnect::Instance().luaDir.empty() && Gui::Button("重载脚本", {Gui::MaxWidth(200)})) DeveloperHotupdate::StartHotupdate();
    if (!Profiler::GetSupported()) return;
    Gui::Space(10);
    const Gui::Row row;
    // The profiler is only touched when the toggle's result differs from its present state.
    if (const bool isOn = Gui::Toggle(Profiler::GetEnabled(), "Profiler", {Gui::Width(100)}); isOn != Profiler::GetEnabled())
        Profiler::SetEnabled(isOn);
    if (Gui::Button("输出Profiler报告", {Gui::MaxWidth(200)})) Debug::Log(Profiler::Report());
}

void ToolsWindow::Step() {
    const SrpEngine::VukRenderPipelineAsset* asset = SrpEngine::SRPEngine::GetPipelineAsset();
    RendererProfilerMgr& triangles = RendererProfilerMgr::Instance();
    // Either source is enough: the pipeline asset's setting keeps the tool on even if the toggle
    // is off.
    triangles.openScreenTile = showsTriangles || (asset && asset->analyzeSetting.rendererProfilerSetting.openProfiler);
    triangles.Update();
    static RootOverlay<QxAndroidHardwareTrackManager> temperature;
    static RootOverlay<Kestrom::Statistics> scriptMemory;
    temperature.Follow(showsTemperature);
    // Set again in each frame, so the display follows the current game and gets null when there is
    // none.
    if (Kestrom::Statistics* statistics = scriptMemory.Follow(showsScriptMemory))
        statistics->LuaState = GameRoot::Instance() ? GameRoot::Instance()->GetLuaState() : nullptr;
}

} // namespace Client
