/*
 * Exposes the game's root object, version handling, encryption, streamed files and the profiler to
 * scripts. The GameRoot table is also a front for other parts: some of its functions ignore the
 * root and pass the call on to the bundle loader, the crash reporter or the print functions. Calls
 * to the bundle loader go through Loader, which checks at each call that there is one.
 */
#include "core/host/GameRoot.h"

#include "binding/Table.h"
#include "core/files/StreamingAssets.h"
#include "core/host/encryption/EncryptMgr.h"
#include "core/host/scripts/FixQuery.h"
#include "core/host/scripts/GameVersion.h"
#include "core/host/scripts/LuaBundleLoader.h"
#include "core/host/scripts/PrintFunctions.h"
#include "engine/platform/CrashReporter.h"
#include "engine/profiling/Profiler.h"
#include "render/quality/FPSSampler.h"

namespace Client {

// Raises an error during a restart, in case a script goes on after it has asked for one.
static LuaBundleLoader& Loader() {
    // Covers both gaps, a missing root and a root without a loader, so callers get a reference and
    // need no null check of their own.
    LuaBundleLoader* loader = GameRoot::Instance() ? GameRoot::Instance()->GetLuaLoader() : nullptr;
    // A throw may stand as one branch of a conditional; the result is still a reference to the
    // loader, not a copy.
    return loader ? *loader : throw MissingObject("the client is restarting");
}

static void Bind(ClassTable<GameRoot>& type) {
    // Lambdas that begin with a GameRoot& are called on an object, even where they do not use it;
    // those without one, such as IsLuaFileExist, get the script's arguments alone. GetAliasResPath
    // returns the path as it came. GetFPSSampler adds the component if the root's scene object has
    // none yet, so later calls find the same one.
    type.Function("Restart", &GameRoot::Restart)
        .Function("PruneLuaBundles", [](GameRoot&) { Loader().PruneLuaBundles(); })
        .Function("SetCrashReportUserID", [](GameRoot&, const std::string& userID) { CrashReporter::SetUserId(userID); })
        .Function("OnPrepareChangeScene", &GameRoot::OnPrepareChangeScene)
        .Function("GetFixQueryUrl", &FixQuery::GetFixQueryUrl)
        .Function("IsLuaFileExist", [](const std::string& path) { return Loader().IsLuaFileExist(path); })
        .Function("GetAliasResPath", [](const std::string& path) { return path; })
        .Function("IsAndroid64", &GameRoot::IsAndroid64)
        .Function("AddLuaWarning", [](const std::string&) {}) // kept for scripts that still call it
        .Function("AddLuaWarning", [](const std::string&, const std::string&) {})
        .Function("GetFPSSampler", [](GameRoot& root) { return root.sceneObject->GetOrAddComponent<FPSSampler>(); })
        .Function("GetDebugTrackback", &GameRoot::GetDebugTrackback)
        .Function("OverrideLuaBundle",
                  [](GameRoot&, const std::string& fileName, const std::string& bundle) { Loader().OverrideLuaBundle(fileName, bundle); })
        .Function("SetLogicSceneName",
                  [](GameRoot&, const std::string& name, int id) {
                      // Printing and crash reporting each have to be told of the scene, so set
                      // them together. Printing gets name and id, the crash reporter the id only.
                      PrintFunctions::logicSceneName = name;
                      PrintFunctions::logicSceneID = id;
                      CrashReporter::SetScene(id);
                  })
        .Static("ProjCode", &GameRoot::GetProjCode)
        .Static("ForkId", [] { return std::string(GameRoot::ForkId); })
        .Static("Instance", &GameRoot::Instance);
}
EXPOSE(ClassTable, GameRoot)

static void Bind(LibraryTable<GameVersion>& type) {
    // A library table without a constructor: scripts call these functions on GameVersion itself
    // and never hold an object of it.
    type.Function("GetPlayed", &GameVersion::GetPlayed)
        .Function("GetKept", &GameVersion::GetKept)
        .Function("GetContent", &GameVersion::GetContent)
        .Function("IsWanted", &GameVersion::IsWanted)
        .Function("Take", &GameVersion::Take)
        .Function("IsChosen", &GameVersion::IsChosen)
        .Function("BeginToWait", &GameVersion::BeginToWait)
        .Function("Choose", &GameVersion::Choose)
        .Function("EnterWorld", &GameVersion::EnterWorld)
        .Function("GiveWay", &GameVersion::GiveWay);
}
EXPOSE(LibraryTable, GameVersion, "GameVersion")

static void Bind(ClassTable<EncryptMgr>& type) {
    // Unlike GameVersion, this is a class which scripts construct themselves, without arguments.
    type.Function("InitEncryptKey", &EncryptMgr::InitEncryptKey)
        .Function("IsEncryptAsset", &EncryptMgr::IsEncryptAsset)
        .Function("GetEncryptPath", &EncryptMgr::GetEncryptPath)
        .Function("ReadEncryptFile", &EncryptMgr::ReadEncryptFile)
        .Function("DecryptAssetBundle", &EncryptMgr::DecryptAssetBundle)
        .Function("DecryptAgentAssets", &EncryptMgr::DecryptAgentAssets)
        .Constructor<>();
}
EXPOSE(ClassTable, EncryptMgr, "EncryptMgr")

using Kestrom::StreamingAssets;
static void Bind(LibraryTable<StreamingAssets>& type) { type.Function("ReadAllText", &StreamingAssets::ReadAllText); }
EXPOSE(LibraryTable, StreamingAssets, "Kestrom.StreamingAssets")

static void Bind(ClassTable<Profiler>& type) {
    // Without a setter, supported can only be read; enabled has one, so a script can switch it.
    type.Static("supported", &Profiler::GetSupported).Static("enabled", &Profiler::GetEnabled, &Profiler::SetEnabled);
}
EXPOSE(ClassTable, Profiler, "Engine.Profiling.Profiler")

} // namespace Client
