/*
 * Answers which bundles exist, what their hashes are and what they need, from one list sorted by
 * name. The list is checked when it is restored, and the binary search in `Find` relies on its
 * order. Code that fills `bundles` by itself must keep it sorted too.
 */
#include "engine/content/AssetBundleManifest.h"

#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <set>

namespace Engine {

Hash128 Hash128::Parse(std::string_view digits) {
    Hash128 hash;
    const std::string bytes = FromHex(digits);
    // Any other length leaves the hash all zero, which `IsValid` reports as none.
    if (bytes.size() == hash.bytes.size()) std::copy(bytes.begin(), bytes.end(), hash.bytes.begin());
    return hash;
}

std::string Hash128::ToString() const { return Hex(std::as_bytes(std::span(bytes))); }

int Hash128::GetHashCode() const {
    int code;
    // The first four bytes do as a code, because equal hashes have equal bytes.
    std::memcpy(&code, bytes.data(), sizeof(code));
    return code;
}

void AssetBundleManifest::Bundle::Describe(TypeBuilder<Bundle>& type) {
    type.Field("name", &Bundle::name).Field("hash", &Bundle::hash).Field("dependencies", &Bundle::dependencies);
}

ENGINE_DESCRIBE(AssetBundleManifest) {
    type.Field("bundles", &AssetBundleManifest::bundles).AfterRestore<&AssetBundleManifest::CheckStored>();
}

void AssetBundleManifest::CheckStored() const {
    const bool isSound = std::ranges::all_of(bundles, [](const Bundle& bundle) {
        return !bundle.name.empty() && Files::IsSafeName(bundle.name) && Hash128::Parse(bundle.hash).IsValid();
    });
    // Looks for a neighbour that is not strictly greater, so "a", "b", "b" is refused as well as a
    // wrong order. An empty list passes.
    const bool isOrdered = std::ranges::adjacent_find(bundles, std::ranges::greater_equal(), &Bundle::name) == bundles.end();
    if (!isSound || !isOrdered) throw std::runtime_error("damaged list of bundles");
}

const AssetBundleManifest::Bundle* AssetBundleManifest::Find(std::string_view name) const {
    const auto found =
        std::lower_bound(bundles.begin(), bundles.end(), name, [](const Bundle& a, std::string_view b) { return a.name < b; });
    // The search stops at the first name not less than the wanted one: with "audio" and "ui",
    // "music" lands on "ui" and gives null.
    return found != bundles.end() && found->name == name ? &*found : nullptr;
}

std::vector<std::string> AssetBundleManifest::GetAllAssetBundles() const {
    std::vector<std::string> names;
    for (const Bundle& bundle : bundles) names.push_back(bundle.name);
    return names;
}

Hash128 AssetBundleManifest::GetAssetBundleHash(std::string_view name) const {
    const Bundle* bundle = Find(name);
    return bundle ? Hash128::Parse(bundle->hash) : Hash128();
}

std::vector<std::string> AssetBundleManifest::GetAllDependencies(std::string_view name) const {
    constexpr size_t mostBundles = 1000, mostLinks = 10'000; // far more than can be open; a forged list could keep the client busy for hours
    size_t links = 0;
    // Holds all names met so far, the start included, so a circle ends. If a needs b and c, and b
    // needs a, the result is b and c.
    std::set<std::string_view> found = {name};
    std::vector<std::string_view> open = {name};
    while (!open.empty()) {
        const Bundle* bundle = Find(open.back());
        open.pop_back();
        // A name that is not in the list stays in the result, but leads no further.
        if (!bundle) continue;
        links += bundle->dependencies.size();
        if (found.size() > mostBundles || links > mostLinks) {
            Debug::LogError("[AssetBundleManifest]" + std::string(name) + " needs too many bundles: it opens without them");
            return {};
        }
        for (const std::string& next : bundle->dependencies)
            if (found.insert(next).second) open.push_back(next);
    }
    found.erase(name);
    return {found.begin(), found.end()};
}

} // namespace Engine
