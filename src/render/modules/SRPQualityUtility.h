#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine::Modules {

// Layers for renderers that are only drawn in good qualities. Levels are those of `SRPQualityLevel`, of which 0 is the best.
struct SRPQualityUtility {
    static RenderingLayerMask GetLimitLayers(int qualityLevel);        // that are drawn at this level
    static bool IsTooMuch(const Renderer& renderer, int qualityLevel); // it has one that is not
    static bool RendererIsShowInQualityLevel(const Renderer& renderer, int qualityLevel);
    static void HideRenderer(Renderer& renderer, int qualityLevel); // from this level on; 0: in all

    // Adds the renderers at and below an object that show at this level.
    static void GetShowRenderersInQualityLevel(const SceneObject& effect, int qualityLevel, std::vector<Renderer*>& list,
                                               bool includeInactive) {
        Collect(effect, qualityLevel, list, includeInactive, true);
    }
    static void GetHideRenderersInQualityLevel(const SceneObject& effect, int qualityLevel, std::vector<Renderer*>& list,
                                               bool includeInactive) {
        Collect(effect, qualityLevel, list, includeInactive, false);
    }

private:
    static void Collect(const SceneObject& effect, int qualityLevel, std::vector<Renderer*>& list, bool includeInactive, bool areShown);
};

} // namespace SrpEngine::Modules
