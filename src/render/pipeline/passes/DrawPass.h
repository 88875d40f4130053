/*
 * Declares the pass that draws a camera's picture and calls the depth, shadow and hiz passes at
 * set points between its own draws. Execute refreshes the tag lists first, and the draws that
 * follow describe themselves by a Selection which Draw carries out.
 */
#pragma once

#include "render/pipeline/passes/DepthMap.h"
#include "render/pipeline/passes/HizGenerator.h"
#include "render/pipeline/passes/MainShadowmap.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// Draws what the camera sees: solid things, sky, transparent ones. Features run in between.
class DrawPass : public IExecute, public IBlit {
public:
    DrawPass(DepthMap& depthMap, MainShadowmap& shadows, Culling::HizGenerator& hiz) : depthMap(depthMap), shadows(shadows), hiz(hiz) {}

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    void BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) override;

private:
    // These three are borrowed, so their owner must keep them alive for as long as this pass.
    DepthMap& depthMap;
    MainShadowmap& shadows;
    Culling::HizGenerator& hiz;
    // Session for which the two lists below were built; another one makes them stale.
    int extraShaderTagSession = -1;
    std::vector<int> tagIdList, uiTagIdList; // the usual ones, then those that were added

    // One draw of what the camera sees.
    struct Selection {
        // Callers fill this by position, so a new or moved field changes what their braces mean.
        RenderQueueRange queues;
        RenderingLayerMask mask;
        // A view only: the array behind it must outlive the call to Draw. Empty means no
        // preference.
        std::span<const int> preferredTags = {};
        int sorting = SortingCriteria::Opaque;
        bool isForDepth = false;
        RenderStateBlock state = {};
    };
    void Draw(const PipelineContext& pipelineContext, const Selection& selection) const;

    void UpdateExtraShaderTag();
    void DrawScene(PipelineContext& pipelineContext);
    void PreDrawOpaque(const PipelineContext& pipelineContext) const;
    void DrawOpaque(const PipelineContext& pipelineContext, RenderQueueRange queues, bool isAlphaTest) const;
    static void DrawSkybox(PipelineContext& pipelineContext);
    void DrawTransparent(PipelineContext& pipelineContext);
    void DrawTransparentRenderers(const PipelineContext& pipelineContext) const;
    void DrawTransparentInLowResolution(PipelineContext& pipelineContext) const;
    static bool IsApplyDiffMainTransparentResolution(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine
