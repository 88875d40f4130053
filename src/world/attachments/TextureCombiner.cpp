/*
 * Packs textures into one atlas and returns their places in it, in the order asked for. The cache
 * key is the sorted list of distinct instance ids, so the same set in another order or with
 * repeats finds the same atlas.
 */
#include "world/attachments/TextureCombiner.h"

#include "engine/graphics/BuiltinAssets.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(TextureCombiner) {}

TextureCombiner::Sheet TextureCombiner::Combine(std::span<Texture* const> textures) {
    constexpr int largest = 4096;
    if (textures.empty()) return {};
    const Ref<Object> white = BuiltinAssets::Find("builtin/white");
    std::vector<Texture2D*> asked, sorted;
    for (Texture* texture : textures) {
        auto* picture = Cast<Texture2D>(texture);
        asked.push_back(picture ? picture : Cast<Texture2D>(white.Get()));
    }
    sorted = asked;
    std::ranges::sort(sorted, {}, &Texture2D::GetInstanceID);
    const auto repeated = std::ranges::unique(sorted);
    sorted.erase(repeated.begin(), repeated.end());
    std::vector<int> key;
    for (const Texture2D* texture : sorted) key.push_back(texture->GetInstanceID());

    // The cache doesn't keep atlases alive. Entries whose atlas is gone must go first, or the
    // lookup would find their key and return a null sheet.
    std::erase_if(cache, [](const auto& entry) { return !entry.second.atlas; });
    const auto [known, isNew] = cache.try_emplace(key);
    Sheet sheet{isNew ? New<Texture2D>(1, 1, sorted[0]->format, sorted[0]->mipmaps) : known->second.atlas.Get()};
    if (isNew) {
        sheet.atlas->name = "Combined Atlas";
        known->second = {sheet.atlas, sheet.atlas->PackTextures(sorted, 0, largest)};
        sheet.atlas->Apply(true, true);
    }
    // Turns the sorted order back into the one asked for: a request for A, B, A gets three places,
    // the first and third equal.
    for (Texture2D* texture : asked)
        sheet.places.push_back(known->second.places[static_cast<size_t>(std::ranges::find(sorted, texture) - sorted.begin())]);
    return sheet;
}

} // namespace Kestrom
