/*
 * Exposes download buffers, the bundle download handler, the writing of downloaded data and an
 * authoring-time loader to scripts. Each Bind lists what one table offers, under the exact names
 * by which scripts call it. A name that is registered twice has forms with different numbers of
 * arguments.
 */
#include "assets/downloads/DownloadBufferMgr.h"
#include "assets/downloads/DownloadHandlerBundle.h"
#include "assets/downloads/RuntimeAssetHelper.h"
#include "binding/ScriptRoutines.h"
#include "binding/Table.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"

namespace Client {

using Networking::WebRequest;

static void Bind(LibraryTable<DownloadBufferMgr>& type) {
    // A member pointer does not carry C++ default arguments, so each shorter form needs a lambda
    // that makes the call and lets the defaults apply. DestoryBuffer(1024), for instance, goes
    // through the lambda, while the longer call goes straight to the member. The spelling of the
    // names is part of what scripts rely on.
    type.Function("CreateBuffer", &DownloadBufferMgr::CreateBuffer)
        .Function("OnGameStop", &DownloadBufferMgr::OnGameStop)
        .Function("DestoryAllBuffer", [] { DownloadBufferMgr::DestoryAllBuffer(); })
        .Function("DestoryAllBuffer", &DownloadBufferMgr::DestoryAllBuffer)
        .Function("DestoryBuffer", [](int size) { DownloadBufferMgr::DestoryBuffer(size); })
        .Function("DestoryBuffer", &DownloadBufferMgr::DestoryBuffer)
        .Function("Update", &DownloadBufferMgr::Update)
        .Static("MinWriteSize", &DownloadBufferMgr::MinWriteSize)
        .Static("WriteCD", &DownloadBufferMgr::WriteCD)
        .Static("IsDebug", &DownloadBufferMgr::IsDebug);
}
EXPOSE(LibraryTable, DownloadBufferMgr, "DownloadBufferMgr")

static void Bind(ClassTable<DownloadHandlerBundle>& type) {
    // The two constructors differ only in one more int at the end.
    type.Function("OnDestroy", &DownloadHandlerBundle::OnDestroy)
        .Function("SetPriority", &DownloadHandlerBundle::SetPriority)
        .Constructor<std::string, int, DownloadBuffer::Callback, int>()
        .Constructor<std::string, int, DownloadBuffer::Callback, int, int>();
}
EXPOSE(ClassTable, DownloadHandlerBundle)

using WriteHandle = RuntimeAssetHelper::WriteHandle;

static void Bind(LibraryTable<RuntimeAssetHelper>& type) {
    type.Function("TryWriteWebRequestData", &RuntimeAssetHelper::TryWriteWebRequestData)
        .Function("TryWriteWebRequestDataByStream",
                  [](const std::string& path, const Ref<WebRequest>& request, const Sys::Action<bool>& answer) {
                      // Leaves what follows the callback to the native defaults; the direct
                      // binding below takes the full list.
                      return RuntimeAssetHelper::TryWriteWebRequestDataByStream(path, request, answer);
                  })
        .Function("TryWriteWebRequestDataByStream", &RuntimeAssetHelper::TryWriteWebRequestDataByStream)
        .Function("DeleteDirectory", &RuntimeAssetHelper::DeleteDirectory);
}
EXPOSE(LibraryTable, RuntimeAssetHelper, "RuntimeAssetHelper")

static void Bind(ClassTable<WriteHandle>& type) {
    // A script holds a StartedRoutine, not a native handle. This constructor takes the handle out
    // of it, so that native code can be given a WriteHandle for a routine which a script has
    // started.
    type.Function("Stop", &WriteHandle::Stop).Constructor<>().Constructor([](const StartedRoutine& routine) {
        return New<WriteHandle>(routine.handle);
    });
}
EXPOSE(ClassTable, WriteHandle)

// Loads from the sources of content, which only authoring tools have. Players have none.
struct EditorResourceMgr;
// The type is declared but needs no definition, since it only tells this table apart from others
// and no lambda touches an object of it.
static void Bind(LibraryTable<EditorResourceMgr>& type) {
    using Text = const std::string&;
    // The answers keep scripts on their path for players: no asset exists, and loads return null
    // or false. Only IsCanLoadAssetInSceneObj says true, so this check does not hold a script
    // back.
    type.Function("IsExistsAsset", [](Text, Text) { return false; })
        .Function("LoadObject", [](Text, Text, const Type&) { return Ref<Engine::Object>(); })
        .Function("LoadLevelSync", [](Text, Text, LoadSceneMode) { return false; })
        .Function("LoadLevelAsync", [](Text, Text, LoadSceneMode) { return Ref<AsyncOperation>(); })
        .Function("CacheOrginalInstanceMapping", [](const SceneObject*, const SceneObject*) {})
        .Function("SweepOriginalInstanceIdMap", [] {})
        .Function("IsCanLoadAssetInSceneObj", [](const SceneObject*, Text, Text) { return true; });
}
EXPOSE(LibraryTable, EditorResourceMgr, "EditorResourceMgr")

} // namespace Client
