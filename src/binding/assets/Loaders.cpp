/*
 * Exposes two asset loaders and the single Loaders object to scripts. Both loaders have delegates
 * as variables, which scripts can read and assign, and the delegate types are exposed along with
 * them. Requests for an object go through one shared template, so both loaders offer LoadObject
 * with the same arguments.
 */
#include "assets/loaders/Loaders.h"

#include "assets/loaders/AssetABDelegateLoader.h"
#include "assets/loaders/AssetDelegateLoader.h"
#include "binding/Table.h"
#include "engine/object/Actions.h"

namespace Client {

using SrpEngine::Modules::AssetABDelegateLoader;
using SrpEngine::Modules::AssetDelegateLoader;
using SrpEngine::Modules::Loaders;

// Shared by all loaders.
template <class Loader>
static int LoadObject(Loader& loader, const std::string& bundleName, const std::string& assetName, const std::string& subAssetName,
                      const Type& type, const Sys::Action<Object*>& complete) {
    // Taking the loader as first parameter lets this free function be bound like a method, once
    // for each loader type. The number that the loader returns reaches the script unchanged.
    return loader.LoadObject(bundleName, assetName, subAssetName, type, complete);
}

static void Bind(ClassTable<AssetABDelegateLoader>& type) {
    // The names given to Constructs are the last parts of the full names in EXPOSE_DELEGATE below:
    // LoadAssetBundleDelegate here belongs to
    // SrpEngine.Modules.AssetABDelegateLoader.LoadAssetBundleDelegate there. Change both together.
    // The variables use these same delegate types.
    type.Function("OnBundleLoaded", &AssetABDelegateLoader::OnBundleLoaded)
        .Function("ReleaseBundle", &AssetABDelegateLoader::ReleaseBundle)
        .Function("LoadObject", &LoadObject<AssetABDelegateLoader>)
        .Function("OnObjectLoaded", &AssetABDelegateLoader::OnObjectLoaded)
        .Function("ReleaseObject", &AssetABDelegateLoader::ReleaseObject)
        .Function("StopLoad", &AssetABDelegateLoader::StopLoad)
        .Function("Update", &AssetABDelegateLoader::Update)
        .Function("Dispose", &AssetABDelegateLoader::Dispose)
        .Constructor<>()
        .Variable("loadAssetBundleDel", &AssetABDelegateLoader::loadAssetBundleDel)
        .Variable("releaseAssetBundleDel", &AssetABDelegateLoader::releaseAssetBundleDel)
        .Constructs<AssetABDelegateLoader::ReleaseAssetBundleDelegate>("ReleaseAssetBundleDelegate")
        .Constructs<AssetABDelegateLoader::LoadAssetBundleDelegate>("LoadAssetBundleDelegate");
}
EXPOSE(ClassTable, AssetABDelegateLoader)
EXPOSE_DELEGATE("SrpEngine.Modules.AssetABDelegateLoader.LoadAssetBundleDelegate", AssetABDelegateLoader::LoadAssetBundleDelegate)
EXPOSE_DELEGATE("SrpEngine.Modules.AssetABDelegateLoader.ReleaseAssetBundleDelegate", AssetABDelegateLoader::ReleaseAssetBundleDelegate)

static void Bind(ClassTable<AssetDelegateLoader>& type) {
    // Follows the pattern of the loader above, but offers no bundle functions and no Update. Its
    // delegates deal with objects, and their names must match the EXPOSE_DELEGATE lines below in
    // the same way.
    type.Function("LoadObject", &LoadObject<AssetDelegateLoader>)
        .Function("OnObjectLoaded", &AssetDelegateLoader::OnObjectLoaded)
        .Function("ReleaseObject", &AssetDelegateLoader::ReleaseObject)
        .Function("StopLoad", &AssetDelegateLoader::StopLoad)
        .Function("Dispose", &AssetDelegateLoader::Dispose)
        .Constructor<>()
        .Variable("loadObjectDel", &AssetDelegateLoader::loadObjectDel)
        .Variable("releaseObjectDel", &AssetDelegateLoader::releaseObjectDel)
        .Constructs<AssetDelegateLoader::ReleaseObjectDelegate>("ReleaseObjectDelegate")
        .Constructs<AssetDelegateLoader::LoadObjectDelegate>("LoadObjectDelegate");
}
EXPOSE(ClassTable, AssetDelegateLoader)
EXPOSE_DELEGATE("SrpEngine.Modules.AssetDelegateLoader.LoadObjectDelegate", AssetDelegateLoader::LoadObjectDelegate)
EXPOSE_DELEGATE("SrpEngine.Modules.AssetDelegateLoader.ReleaseObjectDelegate", AssetDelegateLoader::ReleaseObjectDelegate)

static void Bind(ClassTable<Loaders>& type) {
    // Constructing Loaders from a script makes nothing new: it returns the same object as the
    // static Instance. Whatever a script sets or disposes through one of them therefore holds for
    // the other, and for native code that uses the instance.
    type.Function("Initialize", &Loaders::Initialize)
        .Function("Dispose", &Loaders::Dispose)
        .Function("SetABLoader", &Loaders::SetABLoader)
        .Function("SetLodLoader", &Loaders::SetLodLoader)
        .Constructor([] { return Ref<Loaders>(&Loaders::Instance()); }) // there is one
        .Static("Instance", &Loaders::Instance);
}
EXPOSE(ClassTable, Loaders)

} // namespace Client
