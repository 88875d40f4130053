#pragma once

#include "render/pipeline/RenderPipelineUtil.h"

namespace SrpEngine {

// The depth of a camera's picture. Until the camera ends, shaders read it as `_CameraDepthTexture` (solid things) and
// `_CameraDepthTexture2` (with transparent things, too).
class DepthMap : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

    void CalcDepthDrawMode(const PipelineContext& pipelineContext);    // for the context's camera, whose needs are known
    void CopyDepthMap(PipelineContext& pipelineContext) const;         // once solid things are drawn
    void DrawTransparentDepth(PipelineContext& pipelineContext) const; // once the others are

    static Target GetDepthmapIdentifier(); // the one of solid things; it names no texture if the camera has none

private:
    enum class DrawMode { None, PreDraw, DelayBlit };

    DrawMode drawMode = DrawMode::None;

    static void PreDrawDepthMap(PipelineContext& pipelineContext);
};

} // namespace SrpEngine
