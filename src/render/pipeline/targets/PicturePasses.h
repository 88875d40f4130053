#pragma once

#include "engine/graphics/pipeline/EffectPasses.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// Effect passes on the picture in the camera's targets.
class PicturePasses : public EffectPasses {
public:
    // Gathers the passes and runs them together, or none if `add` fails.
    template <class F> static void Draw(PipelineContext& pipelineContext, std::string_view name, F&& add) {
        pipelineContext.Record(name, [&](CommandBuffer& buffer) {
            PicturePasses passes(buffer, pipelineContext);
            add(passes);
            passes.End();
        });
    }

private:
    PipelineContext& pipelineContext;

    PicturePasses(CommandBuffer& buffer, PipelineContext& pipelineContext)
        : EffectPasses(buffer, RenderTarget::Instance().GetActiveColorRT(), RenderTarget::Instance().GetActiveDepthRT()),
          pipelineContext(pipelineContext) {}

    Target GoOn() override {
        const Target before = color;
        color = Target::Of(RenderTarget::Instance().NextIntermediateColorRT(pipelineContext));
        return before;
    }
};

} // namespace SrpEngine
