/*
 * Exposes asset names, bundle file information, the texture pool and the instantiate queue to
 * scripts. AssetID is the key with which scripts ask the pool for a texture, and the texture
 * arrives through a callback. The pool is one shared object, however a script gets hold of it.
 */
#include "assets/bundles/AssetBundleFileInfo.h"
#include "assets/pools/InstantiateQueue.h"
#include "assets/pools/TexturePool.h"
#include "binding/Table.h"
#include "engine/object/Actions.h"

namespace Client {

using Kestrom::AssetBundleFileInfo;
using Kestrom::AssetID;
using Kestrom::InstantiateQueue;
using Kestrom::Singleton;
using Kestrom::TexturePool;

static void Bind(ClassTable<AssetID>& type) {
    // Equals wraps the native comparison operator, which has no name to bind. Empty builds a new
    // AssetID at each read, so a script that writes to the fields of one result does not change
    // what the next read gives.
    type.Function("ToString", &AssetID::ToString)
        .Function("Equals", [](AssetID& id, const AssetID& other) { return id == other; })
        .Function("GetHashCode", &AssetID::GetHashCode)
        .Constructor<>()
        .Constructor([](std::string bundleName, std::string assetName) { return AssetID(std::move(bundleName), std::move(assetName)); })
        .Variable("BundleName", &AssetID::bundleName)
        .Variable("AssetName", &AssetID::assetName)
        .ReadOnly("IsEmpty", &AssetID::IsEmpty)
        .Static("Empty", [] { return AssetID(); });
}
EXPOSE(ClassTable, AssetID, "Kestrom.AssetID")

static void Bind(ClassTable<AssetBundleFileInfo>& type) { type.Function("GetSize", &AssetBundleFileInfo::GetSize).Constructor<>(); }
EXPOSE(ClassTable, AssetBundleFileInfo)

static void Load(TexturePool& pool, const AssetID& id, const Sys::Action<Texture*>& complete, bool isSync) {
    // A function with the full argument list, which can be bound as it is; the shorter script form
    // calls it with isSync false.
    pool.Load(id, complete, isSync);
}

static void Bind(ClassTable<TexturePool>& type) {
    // The short form of Free leaves destroy to the native default, so a script that cares must
    // pass it.
    type.Function("Free", [](TexturePool& pool, Texture* texture) { pool.Free(texture); })
        .Function("Free", [](TexturePool& pool, Texture* texture, bool destroy) { pool.Free(texture, destroy); })
        .Function("Clear", [](TexturePool& pool) { pool.Clear(); })
        .Function("Load",
                  [](TexturePool& pool, const AssetID& id, const Sys::Action<Texture*>& complete) { Load(pool, id, complete, false); })
        .Function("Load", &Load)
        .Constructor([] { return Ref<TexturePool>(&TexturePool::Instance()); }); // there is one
}
EXPOSE(ClassTable, TexturePool)

static void Bind(ClassTable<Singleton<TexturePool>>& type) {
    // The base class has its own table for scripts that reach the pool through it. Its constructor
    // and Instance lead to the same pool as TexturePool does.
    type.Constructor([] { return Ref<TexturePool>(&TexturePool::Instance()); }).Static("Instance", &TexturePool::Instance);
}
EXPOSE(ClassTable, Singleton<TexturePool>)

static void Bind(ClassTable<InstantiateQueue>& type) { type.Constructor<>(); }
EXPOSE(ClassTable, InstantiateQueue)

} // namespace Client
