/*
 * Looks assets up in the one bundle that `Open` puts into `ownBundle`. Until then `Load` and
 * `LoadNamed` give null. Freeing is split in two: `UnloadUnusedAssets` only sets a flag, and the
 * next `Sweep` does the work and clears it.
 */
#include "engine/content/Resources.h"

#include "engine/graphics/Shader.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Suggestion.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"

#include <set>

namespace Engine {

static Ref<AssetBundle> ownBundle;
static bool isUnloadWanted = false;

bool Resources::Open(const std::string& path) {
    ownBundle = AssetBundle::LoadFromFile(path);
    if (ownBundle) ownBundle->isBuiltIn = true;
    // Set even if the bundle failed to load, as `LoadNamed` then answers null.
    Shader::loadBuiltIn = &LoadNamed;
    return static_cast<bool>(ownBundle);
}

AssetBundle& Resources::Bundle() { return *ownBundle; }

// Warns once for each path.
static void WarnOfNamesakes(std::string_view path, std::string_view taken, std::string_view other) {
    static std::set<std::string, std::less<>> told;
    if (!told.emplace(path).second) return;
    Debug::LogWarning(Format("[Resources]\"{0}\" is {1}, but {2} has that name, too: load it with the type that you mean, or rename one",
                             path, taken, other));
}

static constexpr std::string_view folder = "assets/resources/";

Ref<Object> Resources::Load(std::string_view path, const Type& type) {
    if (!ownBundle) return nullptr;
    const BundleFile& file = *ownBundle->file;
    const std::vector<uint32_t> found = file.FindAssets(folder, path, type);
    if (found.empty()) return nullptr;
    // Several files may differ only in extension or type. The first one found wins, and its full
    // path goes to the bundle.
    const std::string_view first = file.Text(file.assets[found[0]].path);
    if (found.size() > 1) WarnOfNamesakes(path, first, file.Text(file.assets[found[1]].path));
    return ownBundle->LoadAsset(first, type);
}

std::string Resources::WhyMissing(std::string_view path, const Type& type) {
    const std::string name = "\"" + std::string(path) + "\"";
    if (!ownBundle) return "nothing can be loaded yet, nor can " + name;
    const BundleFile& file = *ownBundle->file;
    // Asks again for any type: a find now means that only the type was wrong.
    if (!file.FindAssets(folder, path, Object::StaticType()).empty()) return name + " holds no " + std::string(type.name);
    std::vector<std::string_view> known;
    // Suggestions go without folder and extension: in "assets/resources/ui/loading.png" the dot is
    // at 27, so 27 - 17 = 10 characters remain, "ui/loading". Without a dot the count is huge and
    // `substr` stops at the end.
    for (const auto& asset : file.assets)
        if (const std::string_view place = file.Text(asset.path); place.starts_with(folder))
            known.push_back(place.substr(folder.size(), place.rfind('.') - folder.size()));
    return "the folder Resources holds no " + name + Suggest(path.substr(0, path.rfind('.')), known);
}

// Goes through the objects in their order and takes the first with exactly this name and a fitting
// type, without a warning about others.
Ref<Object> Resources::LoadNamed(std::string_view name, const Type& type) {
    if (!ownBundle) return nullptr;
    const BundleFile& file = *ownBundle->file;
    for (uint32_t object = 0; object < file.objects.size(); ++object)
        if (file.Text(file.objects[object].name) == name && file.IsOf(object, type)) return ownBundle->Load({object}).front();
    return nullptr;
}

std::vector<Object*> Resources::FindObjectsOfTypeAll(const Type& type) { return type.AllObjects(); }

// A scene object is an asset only if it is a template and has no parent.
static bool IsAsset(Object& object) {
    const auto* whole = Cast<SceneObject>(&object);
    return whole ? !whole->transform->GetParent() && !whole->GetScene().IsValid() : !Cast<Component>(&object);
}

void Resources::UnloadAsset(Object* asset) {
    if (!asset) return;
    if (IsAsset(*asset))
        Objects::End(*asset);
    else
        Debug::LogError("[Resources]UnloadAsset, this is no asset", asset);
}

Ref<AsyncOperation> Resources::UnloadUnusedAssets() {
    isUnloadWanted = true;
    Ref<AsyncOperation> operation = New<AsyncOperation>();
    // Done at once, though nothing is freed before the next `Sweep`.
    operation->isDone = true;
    operation->progress = 1;
    return operation;
}

void Resources::Sweep() {
    // Reading the request also clears it, so several requests between two sweeps cost one run.
    if (!std::exchange(isUnloadWanted, false)) return;
    // What `DropUnused` lets go may have held further objects, so both repeat until it has nothing
    // more to drop.
    do Objects::Sweep();
    while (AssetBundle::DropUnused());
}

} // namespace Engine
