/*
 * Exposes the developer tools to scripts: the runtime GUI, the frame rate display, the hardware
 * trackers and the two Lua profilers. RuntimeGUIMgr and its Singleton base share one constructor
 * function and so give scripts the same object. The hardware trackers have empty tables.
 * LuaMemProflier is bound as a library, so its functions are called without an object.
 */
#include "binding/Table.h"
#include "tools/gui/RuntimeGUIMgr.h"
#include "tools/performance/HardwareTrackManager.h"
#include "tools/performance/ShowFPS.h"
#include "tools/scripts/LuaMemProflier.h"
#include "tools/scripts/WebGLEmbedLuaProfile.h"

namespace Client {

// Used as a constructor, this returns the existing manager, so scripts can't create a second one.
static Ref<RuntimeGUIMgr> TheRuntimeGUIMgr() { return &RuntimeGUIMgr::Instance(); }

static void Bind(ClassTable<RuntimeGUIMgr>& type) {
    type.Function("IsGUIOpening", &RuntimeGUIMgr::IsGUIOpening)
        .Function("Init", &RuntimeGUIMgr::Init)
        .Function("OnGameStop", &RuntimeGUIMgr::OnGameStop)
        .Function("GetGameSpeed", &RuntimeGUIMgr::GetGameSpeed)
        .Function("OnLoadObject", &RuntimeGUIMgr::OnLoadObject)
        .Function("Update", &RuntimeGUIMgr::Update)
        .Constructor(&TheRuntimeGUIMgr);
}
EXPOSE(ClassTable, RuntimeGUIMgr)

static void Bind(ClassTable<Kestrom::Singleton<RuntimeGUIMgr>>& type) {
    type.Constructor(&TheRuntimeGUIMgr).Static("Instance", &RuntimeGUIMgr::Instance);
}
EXPOSE(ClassTable, Kestrom::Singleton<RuntimeGUIMgr>)

static void Bind(ClassTable<ShowFPS>& type) {
    // Clipboard looks like a static variable to scripts, but reading and assigning it call
    // GetClipboard and SetClipboard.
    type.Function("SetSwitch", &ShowFPS::SetSwitch).Static("Clipboard", &ShowFPS::GetClipboard, &ShowFPS::SetClipboard);
}
EXPOSE(ClassTable, ShowFPS)

static void Bind(ClassTable<QxHardwareTrackManager>&) {}
EXPOSE(ClassTable, QxHardwareTrackManager)

static void Bind(ClassTable<QxAndroidHardwareTrackManager>&) {}
EXPOSE(ClassTable, QxAndroidHardwareTrackManager)

using SrpEngine::Analyze::LuaMemProflier;
static void Bind(LibraryTable<LuaMemProflier>& type) {
    type.Function("Begin", &LuaMemProflier::Begin).Function("End", &LuaMemProflier::End).Static("Open", &LuaMemProflier::Open);
}
EXPOSE(LibraryTable, LuaMemProflier, "SrpEngine.Analyze.LuaMemProflier")

static void Bind(ClassTable<WebGLEmbedLuaProfile>& type) {
    type.Function("Profile", &WebGLEmbedLuaProfile::Profile)
        .Function("Report", &WebGLEmbedLuaProfile::Report)
        .Function("GetCacheSize", &WebGLEmbedLuaProfile::GetCacheSize)
        .Constructor<>();
    // The three names are bound to functions that take a string and do nothing, so scripts that
    // call them keep running without getting a report from here.
    for (const char* name : {"ReportAssetInfo", "ReportSceneObjectInfo", "ReportBundleInfo"}) // other systems report these
        type.Function(name, [](const std::string&) {});
}
EXPOSE(ClassTable, WebGLEmbedLuaProfile)

} // namespace Client
