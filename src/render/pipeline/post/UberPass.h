#pragma once

#include "engine/graphics/Material.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// One pass over the picture for all effects that join it. The last one of a frame also brings the picture to the screen.
class UberPass : public IBlit {
public:
    void Begin(PipelineContext& pipelineContext);
    // Switches on a part of the pass. The caller sets the values for it on the material, after it has added its own passes.
    Material& Join(PropertyName keyword);
    void Draw(PipelineContext& pipelineContext); // does nothing if nobody has joined

    void BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) override;

private:
    Material* material = nullptr; // the pipeline's one for this shader
};

} // namespace SrpEngine
