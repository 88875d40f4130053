#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/object/Listeners.h"
#include "render/looks/RenderEffect.h"
#include "render/looks/ShaderKeywords.h"

#include <map>
#include <optional>

namespace Kestrom {

// Adds keywords and values to all that is drawn through a `KestromRenderer`, by the effects that apply to it. Constructing it is enough.
class RenderEffectManager {
public:
    using Effects = Listeners<RenderEffect*>;

    RenderEffectManager();
    virtual ~RenderEffectManager() { node.Remove(); }

    // Called before each draw. It may make, replace or remove the block.
    void SetupRenderer(KestromRenderer& renderer, ShaderKeywords& keywords, std::optional<PropertyBlock>& propertyBlock);
    static void SetupAll(KestromRenderer& renderer, ShaderKeywords& keywords, std::optional<PropertyBlock>& propertyBlock);

    Effects::Handle AddStaticEffect(RenderEffect& effect) { return staticEffects.Add(&effect); }
    Effects::Handle AddDynamicEffect(RenderEffect& effect) { return dynamicEffects.Add(&effect); }

    // Called when a renderer or an effect is destroyed.
    static void Forget(const KestromRenderer& renderer);
    void Forget(const RenderEffect& effect);

protected:
    virtual void SetupRendererStart(KestromRenderer&, ShaderKeywords&, std::optional<PropertyBlock>&) {}
    virtual void SetupRendererEffect(KestromRenderer&, RenderEffect&, ShaderKeywords&, std::optional<PropertyBlock>&) {}
    virtual void SetupRendererEnd(KestromRenderer&, ShaderKeywords&, std::optional<PropertyBlock>&) {}

private:
    using Managers = Listeners<RenderEffectManager*>;
    using EffectList = std::shared_ptr<std::vector<RenderEffect*>>; // shared, as the cache may change during a loop over it

    static inline Managers managers;
    Managers::Handle node;
    Effects staticEffects, dynamicEffects;
    std::map<int, EffectList> staticCache; // of static renderers, by their ids

    EffectList FindStaticEffects(const KestromRenderer& renderer);
};

} // namespace Kestrom
