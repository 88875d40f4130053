#pragma once

#include "engine/graphics/Material.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// One pass over the picture for all effects that join in. The last one of a frame brings the picture to the screen besides.
class UberPass : public IBlit {
public:
    void Begin(PipelineContext& pipelineContext);
    // Switches a part of the pass on. The caller gives the material the values that it reads, once its own passes are told.
    Material& Join(PropertyName keyword);
    void Draw(PipelineContext& pipelineContext); // nothing if nobody joined in

    void BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) override;

private:
    Material* material = nullptr; // the pipeline's one for this shader
};

} // namespace SrpEngine
