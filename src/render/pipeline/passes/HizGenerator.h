#pragma once

#include "render/pipeline/RenderPipelineUtil.h"

namespace SrpEngine::Culling {

struct HizSetting;

// Reduces the main camera's depth to a map whose texels hold the farthest depth that they cover.
// The culling kernels of the next frame use it.
class HizGenerator : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    void TryGenHizMipmap(PipelineContext& pipelineContext); // once the camera's depth is known

private:
    Ref<RenderTexture> hizMipmap;
    Ref<RenderTexture> hizMipmapPingPong; // without kernels a level cannot be read while the next one is drawn
    bool isNew = false;                   // made in this frame

    void Release(PipelineContext& pipelineContext);
    void GenHizMipmapInGPU(PipelineContext& pipelineContext, ComputeShader& shader);
    void GenHizMipmapInCPU(PipelineContext& pipelineContext, Material& material);
};

} // namespace SrpEngine::Culling
