#pragma once

#include "render/pipeline/passes/DepthMap.h"
#include "render/pipeline/passes/MainShadowmap.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// Draws what the camera sees: solid things, sky, transparent ones. Features run in between.
class DrawPass : public IExecute, public IBlit {
public:
    DrawPass(DepthMap& depthMap, MainShadowmap& shadows) : depthMap(depthMap), shadows(shadows) {}

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(const PipelineContext& pipelineContext) const;
    void BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) override;

private:
    DepthMap& depthMap;
    MainShadowmap& shadows;

    // One draw of what the camera's layers hold.
    struct Selection {
        RenderQueueRange queues;
        RenderingLayerMask mask;
        std::span<const int> tags;
        int sorting = SortingCriteria::Opaque;
        bool isDepthOnly = false;
        RenderStateBlock state = {};
    };
    static void Draw(const PipelineContext& pipelineContext, const Selection& selection);

    void DrawScene(PipelineContext& pipelineContext);
    static void PreDrawOpaque(const PipelineContext& pipelineContext);
    static void DrawOpaque(const PipelineContext& pipelineContext, RenderQueueRange queues, bool isAlphaTest);
    static void DrawSkybox(PipelineContext& pipelineContext);
    void DrawTransparent(PipelineContext& pipelineContext);
    static void DrawTransparentRenderers(const PipelineContext& pipelineContext);
    static void DrawTransparentInLowResolution(PipelineContext& pipelineContext);
    static bool IsApplyDiffMainTransparentResolution(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine
