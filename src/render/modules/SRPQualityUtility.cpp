/*
 * Maps quality levels to the rendering layers still drawn at them, and tests or changes a
 * renderer's layers accordingly. Everything rests on the table `limits`: `GetLimitLayers` joins
 * its entries from the level on, and both tests and `Collect` build on that.
 */
#include "render/modules/SRPQualityUtility.h"

namespace SrpEngine::Modules {

using enum RenderingLayerMask;

static constexpr RenderingLayerMask limits[] = {DefaultLimitInPQ, DefaultLimitInGQ, DefaultLimitInNQ}; // each is drawn up to its index

RenderingLayerMask SRPQualityUtility::GetLimitLayers(int qualityLevel) {
    RenderingLayerMask layers{};
    // Level 1 gives the layers of indexes 1 and 2, level 3 or more none; a negative level counts
    // as 0.
    for (int i = std::max(qualityLevel, 0); i < 3; ++i) layers |= limits[i];
    return layers;
}

static uint32_t GetLimits(const Renderer& renderer) {
    return renderer.renderingLayerMask & static_cast<uint32_t>(SRPQualityUtility::GetLimitLayers(0));
}

bool SRPQualityUtility::IsTooMuch(const Renderer& renderer, int qualityLevel) {
    return GetLimits(renderer) & ~static_cast<uint32_t>(GetLimitLayers(qualityLevel));
}

bool SRPQualityUtility::RendererIsShowInQualityLevel(const Renderer& renderer, int qualityLevel) {
    const bool isUnlimited = static_cast<RenderingLayerMask>(renderer.renderingLayerMask) & (Default | DefaultMidLod);
    // Without an unlimited layer it needs at least one limit and none that the level rules out, so
    // a renderer in none of these layers counts as hidden.
    return isUnlimited || (GetLimits(renderer) && !IsTooMuch(renderer, qualityLevel));
}

void SRPQualityUtility::HideRenderer(Renderer& renderer, int qualityLevel) {
    renderer.renderingLayerMask &= ~static_cast<uint32_t>(Default | GetLimitLayers(0));
    // Level 2 sets `limits[1]`, which levels 0 and 1 draw and level 2 does not.
    if (qualityLevel >= 1 && qualityLevel <= 3) renderer.renderingLayerMask |= static_cast<uint32_t>(limits[qualityLevel - 1]);
}

void SRPQualityUtility::Collect(const SceneObject& effect, int qualityLevel, std::vector<Renderer*>& list, bool includeInactive,
                                bool areShown) {
    for (Renderer* renderer : effect.GetComponentsInChildren<Renderer>(includeInactive))
        if (RendererIsShowInQualityLevel(*renderer, qualityLevel) == areShown) list.push_back(renderer);
}

} // namespace SrpEngine::Modules
