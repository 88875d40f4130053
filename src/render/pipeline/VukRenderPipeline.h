#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"
#include "render/pipeline/ForwardRender.h"

namespace SrpEngine {

// The client's pipeline. The screen is black while the engine does not run.
class VukRenderPipeline : public RenderPipeline {
public:
    explicit VukRenderPipeline(VukRenderPipelineAsset& asset) : asset(&asset) {}

    void Render(RenderContext& renderContext, std::span<Camera* const> cameras) override;
    void Dispose(bool disposing) override;

private:
    const Ref<VukRenderPipelineAsset> asset;
    std::unique_ptr<ForwardRender> forwardRender; // from the first frame on in which the engine runs
    bool isDrawing = false;

    bool TryInitialize();
    void Render(RenderContext& renderContext, Camera& camera);
};

} // namespace SrpEngine
