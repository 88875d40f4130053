#include "binding/Table.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/content/Resources.h"
#include "engine/content/TextAsset.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "script/State.h"

#include <set>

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

// Scripts may try whether something is there, so this is only a warning, once for each name.
static Ref<Object> LoadResource(std::string_view path, const Type& type) {
    Ref<Object> found = Resources::Load(path, type);
    static std::set<std::string, std::less<>> told;
    if (found || !told.emplace(path).second) return found;
    const Script::Caller caller = Script::State::Main()->Where(1);
    Debug::LogWarning(Format("[Resources]{0}:{1}: {2}", caller.source, caller.line, Resources::WhyMissing(path, type)));
    return found;
}

static void Bind(LibraryTable<Resources>& type) {
    type.Function("FindObjectsOfTypeAll", &Resources::FindObjectsOfTypeAll)
        .Function("Load", [](std::string_view path) { return LoadResource(path, Object::StaticType()); })
        .Function<Ref<Object>(std::string_view, const Type&)>("Load", &LoadResource)
        .Function("UnloadAsset", &Resources::UnloadAsset)
        .Function("UnloadUnusedAssets", &Resources::UnloadUnusedAssets);
}
EXPOSE(LibraryTable, Resources, "Engine.Resources")

} // namespace Client
