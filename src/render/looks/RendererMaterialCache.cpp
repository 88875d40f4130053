#include "render/looks/RendererMaterialCache.h"

#include "engine/object/ForGood.h"

#include <map>

namespace Kestrom {

namespace {

struct CacheKey {
    int material = 0, renderQueue = -1; // the first is an id
    ShaderKeywords keywords;
    auto operator<=>(const CacheKey&) const = default;
};
auto& cache = ForGood<std::map<CacheKey, Material*>>();

} // namespace

// Removes itself from the cache when it is destroyed.
class MaterialVariant : public Material {
    ENGINE_TYPE(MaterialVariant, Material)

private:
    const CacheKey key;

    MaterialVariant() = default; // for copies by `Instantiate`, which are not in the cache
    MaterialVariant(const Material& source, const CacheKey& key) : Material(source), key(key) {
        if (key.renderQueue != -1) SetRenderQueue(key.renderQueue);
        for (const int keyword : key.keywords) EnableKeyword(ShaderKeywords::GetKeywordName(keyword));
    }
    void OnEnding() override {
        if (key.material) cache.erase(key);
    }
};
ENGINE_DESCRIBE(MaterialVariant) {}

Ref<Material> RendererMaterialCache::GetMaterial(const Material& source, int renderQueue, ShaderKeywords keywords) {
    const CacheKey key{source.GetInstanceID(), renderQueue, keywords};
    if (const auto known = cache.find(key); known != cache.end()) return known->second;
    const Ref<Material> made = New<MaterialVariant>(source, key);
    cache.emplace(key, made.Get());
    return made;
}

} // namespace Kestrom
