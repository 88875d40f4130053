/*
 * Passes a renderer that is about to be drawn through the registered managers, whose effects may
 * change its keywords and property block. `SetupAll` calls each manager, which runs its start
 * hook, its static effects, its dynamic ones and then its end hook. Which static effects apply to
 * a static renderer is found once and kept by instance id until a `Forget` drops it.
 */
#include "render/looks/RenderEffectManager.h"

#include "render/looks/KestromRenderer.h"

namespace Kestrom {

RenderEffectManager::RenderEffectManager() : node(managers.Add(this)) {}

void RenderEffectManager::SetupAll(KestromRenderer& renderer, ShaderKeywords& keywords, std::optional<PropertyBlock>& propertyBlock) {
    managers.ForEach([&](RenderEffectManager* manager) { manager->SetupRenderer(renderer, keywords, propertyBlock); });
}

void RenderEffectManager::SetupRenderer(KestromRenderer& renderer, ShaderKeywords& keywords, std::optional<PropertyBlock>& propertyBlock) {
    const auto apply = [&](RenderEffect* effect) {
        // Effects from the cache are asked again here at each draw, so the cache only rules
        // effects out.
        if (effect->IsTakeEffect(renderer)) SetupRendererEffect(renderer, *effect, keywords, propertyBlock);
    };
    SetupRendererStart(renderer, keywords, propertyBlock);
    if (renderer.isStatic) {
        const EffectList effects = FindStaticEffects(renderer);
        // A `Forget` during the loop may shrink this list or erase its cache entry. So the size is
        // read afresh each time, and `effects` keeps the list alive.
        for (size_t i = 0; i < effects->size(); ++i)
            if ((*effects)[i]->IsRegistered()) apply((*effects)[i]);
    } else
        staticEffects.ForEach(apply);
    dynamicEffects.ForEach(apply);
    SetupRendererEnd(renderer, keywords, propertyBlock);
}

RenderEffectManager::EffectList RenderEffectManager::FindStaticEffects(const KestromRenderer& renderer) {
    const auto known = staticCache.find(renderer.GetInstanceID());
    if (known != staticCache.end()) return known->second;
    const auto effects = std::make_shared<std::vector<RenderEffect*>>();
    staticEffects.ForEach([&](RenderEffect* effect) {
        if (effect->IsTakeEffect(renderer)) effects->push_back(effect);
    });
    staticCache.emplace(renderer.GetInstanceID(), effects);
    return effects;
}

void RenderEffectManager::Forget(const KestromRenderer& renderer) {
    managers.ForEach([&](RenderEffectManager* manager) { manager->staticCache.erase(renderer.GetInstanceID()); });
}

void RenderEffectManager::Forget(const RenderEffect& effect) {
    for (const auto& [renderer, effects] : staticCache) std::erase(*effects, &effect);
}

} // namespace Kestrom
