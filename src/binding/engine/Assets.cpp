#include "binding/Table.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/content/Resources.h"
#include "engine/content/TextAsset.h"

namespace Client {

static std::vector<uint8_t> BytesOf(TextAsset& asset) { return {asset.GetText().begin(), asset.GetText().end()}; }

static void Bind(ClassTable<TextAsset>& type) {
    type.Function("ToString", &TextAsset::ToString)
        .Constructor<>()
        .Constructor([](const std::string& text) {
            auto asset = New<TextAsset>();
            asset->SetBytes(std::as_bytes(std::span(text)));
            return asset;
        })
        .ReadOnly("bytes", &BytesOf)
        .ReadOnly("text", &TextAsset::GetText);
}
EXPOSE(ClassTable, TextAsset)

static void Bind(ClassTable<AssetBundle>& type) {
    type.Function("LoadFromFileAsync", &AssetBundle::LoadFromFileAsync)
        .Function("LoadFromFile", &AssetBundle::LoadFromFile)
        .Function("Contains", &AssetBundle::Contains)
        .Function("LoadAsset", [](AssetBundle& bundle, std::string_view name) { return bundle.LoadAsset(name); })
        .Function<Ref<Object>(std::string_view, const Type&)>("LoadAsset", &AssetBundle::LoadAsset)
        .Function("LoadAssetAsync", [](AssetBundle& bundle, std::string_view name) { return bundle.LoadAssetAsync(name); })
        .Function("LoadAssetAsync", &AssetBundle::LoadAssetAsync)
        .Function("Unload", &AssetBundle::Unload)
        .Function("GetAllAssetNames", &AssetBundle::GetAllAssetNames);
}
EXPOSE(ClassTable, AssetBundle)

static void Bind(ClassTable<AssetBundleManifest>&) {}
EXPOSE(ClassTable, AssetBundleManifest)

static void Bind(ClassTable<AssetBundleCreateRequest>& type) {
    type.Constructor<>().ReadOnly("assetBundle", &AssetBundleCreateRequest::GetAssetBundle);
}
EXPOSE(ClassTable, AssetBundleCreateRequest)

static void Bind(ClassTable<ResourceRequest>& type) { type.Constructor<>().ReadOnly("asset", &ResourceRequest::GetAsset); }
EXPOSE(ClassTable, ResourceRequest)

static void Bind(ClassTable<AssetBundleRequest>& type) { type.Constructor<>().ReadOnly("asset", &AssetBundleRequest::GetAsset); }
EXPOSE(ClassTable, AssetBundleRequest)

static void Bind(LibraryTable<Resources>& type) {
    type.Function("FindObjectsOfTypeAll", &Resources::FindObjectsOfTypeAll)
        .Function("Load", [](std::string_view path) { return Resources::Load(path); })
        .Function<Ref<Object>(std::string_view, const Type&)>("Load", &Resources::Load)
        .Function("UnloadAsset", &Resources::UnloadAsset)
        .Function("UnloadUnusedAssets", &Resources::UnloadUnusedAssets);
}
EXPOSE(LibraryTable, Resources, "Engine.Resources")

} // namespace Client
