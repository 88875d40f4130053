#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Shadows of the main light, for the first camera of a target. One texture has several parts, the cascades, for near and far things.
// Shaders read it when they draw, or one pass darkens the picture.
class MainShadowmap : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    void ResolveScreenSpaceShadow(PipelineContext& pipelineContext) const; // onto the picture of solid things

private:
    struct Cascade {
        Matrix4x4 view, projection;
        ShadowSplit split;
        Rect area; // of the texture
        bool hasCasters;
    };

    std::array<Cascade, 4> cascades;
    int cascadeCount = 0;
    int width = 0, height = 0; // of the texture
    bool isOnScreen = false;   // for this camera; its picture must still be darkened

    bool FindCascades(PipelineContext& pipelineContext);
    void DrawCascades(PipelineContext& pipelineContext) const;
    void SetReceiverValues(const PipelineContext& pipelineContext) const;
};

} // namespace SrpEngine
