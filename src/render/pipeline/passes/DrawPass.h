#pragma once

#include "render/pipeline/passes/DepthMap.h"
#include "render/pipeline/passes/HizGenerator.h"
#include "render/pipeline/passes/MainShadowmap.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// Draws what the camera sees: solid things, sky, transparent ones. Features run in between.
class DrawPass : public IExecute, public IBlit {
    // Shader passes by their tags: the pipeline's own, then those that were added.
    struct ShaderTagItem {
        std::vector<int> tagIdList, uiTagIdList;
        size_t originalTagCount = tagIdList.size();

        void UpdateExtraShaderTag();
    };

public:
    DrawPass(DepthMap& depthMap, MainShadowmap& shadows, Culling::HizGenerator& hiz) : depthMap(depthMap), shadows(shadows), hiz(hiz) {}

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    void BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) override;

private:
    DepthMap& depthMap;
    MainShadowmap& shadows;
    Culling::HizGenerator& hiz;
    int extraShaderTagSession = -1;
    ShaderTagItem forwardTags{{ShaderTagIds::Forward, ShaderTagIds::SRPDefaultUnlit}}, midTags{{ShaderTagIds::Forward_Mid}},
        depthTags{{ShaderTagIds::DepthOnly}}, midDepthTags{{ShaderTagIds::DepthOnly_Mid}};

    // One draw of what the camera's layers hold.
    struct Selection {
        RenderQueueRange queues;
        RenderingLayerMask mask;
        const ShaderTagItem& tags;
        int sorting = SortingCriteria::Opaque;
        bool isDepthOnly = false;
        RenderStateBlock state = {};
    };
    static void Draw(const PipelineContext& pipelineContext, const Selection& selection);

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
