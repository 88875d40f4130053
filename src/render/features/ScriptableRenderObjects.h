#pragma once

#include "render/features/BaseScriptableRender.h"
#include "render/pipeline/RenderPipelineUtil.h"

namespace SrpEngine {

// Draws some of the things once more: with other materials, or into a texture of their own.
class ScriptableRenderObjects : public BaseScriptableRender {
    ENGINE_TYPE(ScriptableRenderObjects, BaseScriptableRender)

public:
    LayerMask layer{1};
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::Default;
    bool isDrawkybox = false; // between solid and transparent things
    Ref<Material> overrideOpaqueMaterial, overrideTransparentMaterial;
    std::string overrideOpaquePassName = "Forward", overrideTransparentPassName = "Forward"; // also the tags of what is drawn
    std::string cmdName = "ScriptableRenderObjects";
    bool isOffPerObjectData = false;
    bool isRenderToRT = false; // else into the picture
    std::string renderTextureName = "ScriptableRenderFeatureRT";
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::RGB565;

    using BaseScriptableRender::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    std::vector<int> shaderTagIdList;
    int renderTexture = 0; // its name id

    void Refresh();
    void Draw(PipelineContext& pipelineContext) const;
    void Draw(const PipelineContext& pipelineContext, RenderQueueRange queues, int sorting, Material* material,
              const std::string& passName) const;
};

} // namespace SrpEngine
