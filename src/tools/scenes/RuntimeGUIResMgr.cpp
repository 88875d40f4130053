/*
 * Fetches bundles and their two lists from the update address, blocking the caller while each
 * request runs. Startup fills the manifest, which names what a bundle depends on, and md5Dic,
 * which gives its version. From name and version GetAssetPath finds the file, and OpenBundle
 * checks, downloads and opens it, then keeps it in bundleDic. LoadPrefab and LoadScene both go
 * through LoadAssetBundle. The update address must be set before the first load, since Startup
 * gives up without it.
 */
#include "tools/scenes/RuntimeGUIResMgr.h"

#include "core/Scheduler.h"
#include "core/host/scripts/ScriptManifest.h"
#include "engine/data/PackagedFiles.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"
#include "tools/gui/ServerFiles.h"
#include "tools/scenes/RuntimeSceneDriver.h"

namespace Client {

namespace fs = std::filesystem;
using Networking::WebRequest;

ENGINE_DESCRIBE(RuntimeGUIResMgr) {}

// Waits up to 30 seconds. An empty failure text means success, so callers get a bare yes or no and
// the reason goes to the log. The two lists are requested with an empty md5, as no sum for them is
// at hand beforehand.
bool RuntimeGUIResMgr::Fetch(const std::string& address, const std::string& path, const std::string& md5) const {
    const Ref<WebRequest> request = WebRequest::Get(updateUrl + "/" + address);
    request->timeout = 30;
    request->SendWebRequest();
    request->Wait(30);
    const std::string failure = request->IsDone() ? ServerFiles::Keep(*request, path, md5) : "it takes too long";
    if (!failure.empty()) Debug::LogError(Format("[RuntimeGUIResMgr] {0}, {1}", request->url, failure));
    return failure.empty();
}

void RuntimeGUIResMgr::Startup() {
    if (updateUrl.empty()) return Debug::LogError("[RuntimeGUIResMgr] startup 失败，没有指定UpdateUrl");
    const std::string manifestPath = ServerFiles::CachePath("AssetBundle"), listPath = ServerFiles::CachePath("md5_list.txt");
    Debug::Log(Format("[RuntimeGUIResMgr] RequestManifest, {0}", updateUrl + "/AssetBundle"));
    Fetch("AssetBundle", manifestPath, "");
    // The result of Fetch is not looked at: what counts is whether a manifest file lies in the
    // cache, so one from an earlier run can serve after a failed download.
    const Ref<AssetBundle> bundle = fs::exists(manifestPath) ? AssetBundle::LoadFromFile(manifestPath) : nullptr;
    manifest = bundle ? bundle->LoadAsset<AssetBundleManifest>("AssetBundleManifest") : nullptr;
    // The manifest is used long after this, hence false, which leaves loaded objects alive.
    if (bundle) bundle->Unload(false);

    Debug::Log(Format("[RuntimeGUIResMgr] RequestMd5, {0}", updateUrl + "/md5_list.txt"));
    Fetch("md5_list.txt", listPath, "");
    for (const auto& [name, md5] : ServerFiles::ReadList(listPath)) md5Dic[name] = md5;
}

std::string RuntimeGUIResMgr::GetAssetVersion(const std::string& bundleName) const {
    const auto found = md5Dic.find(bundleName);
    return found == md5Dic.end() ? "" : found->second;
}

std::string RuntimeGUIResMgr::GetAssetPath(const std::string& bundleName) const {
    const std::string version = GetAssetVersion(bundleName);
    if (version.empty()) {
        Debug::LogError(Format("[RuntimeResMgr]不存在资源的版本号, {0}", bundleName));
        return "";
    }
    // With the MD5 "ab12", "misc/projector_prefab" becomes
    // "AssetBundle/misc/projector_prefab-ab12". A changed bundle thus gets a new file name, and an
    // older copy is not taken for it.
    const std::string file = bundleName + "-" + version, packaged = "AssetBundle/" + file;
    return PackagedFiles::Exists(packaged) ? Application::GetStreamingAssetsPath() + "/" + packaged : ServerFiles::CachePath(file);
}

Ref<AssetBundle> RuntimeGUIResMgr::OpenBundle(const std::string& bundleName) {
    // The reference points into the map, so the assignment below also stores the bundle. After a
    // failure the entry stays null, and the next call tries again.
    Ref<AssetBundle>& bundle = bundleDic[bundleName];
    if (bundle) return bundle;
    const std::string path = GetAssetPath(bundleName), md5 = GetAssetVersion(bundleName);
    if (path.empty()) return nullptr;
    // Packaged files are opened as they are; checks and downloads concern the cache.
    const bool isCached = path.starts_with(ScriptManifest::CacheFolder());
    if (isCached && !ServerFiles::IsWhole(path, md5)) {
        Debug::Log(Format("[RuntimeGUIResMgr] TryDownloadBundle, {0}/{1}", updateUrl, bundleName));
        if (!Fetch(bundleName, path, md5)) return nullptr;
    }
    bundle = AssetBundle::LoadFromFile(path);
    // A cached file that can't be opened is deleted, so that the next call downloads it anew.
    if (!bundle && isCached) fs::remove(path);
    return bundle;
}

Ref<AssetBundle> RuntimeGUIResMgr::LoadAssetBundle(const std::string& bundleName) {
    if (!manifest) Startup();
    if (GetAssetPath(bundleName).empty()) {
        Debug::LogError(Format("[RuntimeResMgr] LoadAssetBundle 不存在资源, {0}", bundleName));
        return nullptr;
    }
    // Dependencies are opened first. If one fails, the bundle is still opened; without a manifest
    // it is opened alone.
    if (manifest)
        for (const std::string& needed : manifest->GetAllDependencies(bundleName)) OpenBundle(needed);
    return OpenBundle(bundleName);
}

Ref<SceneObject> RuntimeGUIResMgr::LoadPrefab(const std::string& bundleName, const std::string& assetName) {
    const Ref<AssetBundle> bundle = LoadAssetBundle(bundleName);
    if (!bundle) {
        Debug::LogError(Format("[RuntimeGUIResMgr] LoadSceneObject 失败，不存在Bundle, {0}, {1}", bundleName, assetName));
        return nullptr;
    }
    Ref<SceneObject> prefab = bundle->LoadAsset<SceneObject>(assetName);
    if (!prefab) Debug::LogError(Format("[RuntimeGUIResMgr] LoadSceneObject 失败，不存在资源, {0}, {1}", bundleName, assetName));
    return prefab;
}

void RuntimeGUIResMgr::LoadScene(const std::string& sceneName) {
    Instance().LoadAssetBundle("scenes/map/" + ToLower(sceneName)); // the package's own scenes need none
    SceneManager::LoadScene(sceneName);
    // Copies the name, since it runs half a second after this method has returned.
    const auto look = [sceneName] {
        const Scene scene = SceneManager::GetSceneByName(sceneName);
        if (!scene.IsValid()) return Debug::Log(Format("加载场景失败, {0}", sceneName));
        Debug::Log(Format("加载场景成功 {0} {1}", sceneName, scene.GetRootSceneObjects().size()));
        if (const Ref<SceneObject> main = SceneObject::Find("Main")) main->GetOrAddComponent<RuntimeSceneDriver>();
    };
    Kestrom::Scheduler::Delay(look, 0.5f);
}

} // namespace Client
