#pragma once

#include "engine/object/maths/LayerMask.h"
#include "render/pipeline/Features.h"

namespace Client {

using SrpEngine::AttributeFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext;

// Draws things by passes that the pipeline itself leaves out: "Forward" with a number, one over the other.
class QxRenderObj : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(QxRenderObj, Sys::Object)

public:
    QxRenderObj(const LayerMask& cullingMask, int firstPass, int lastPass); // the mask is read at each draw

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    const LayerMask& cullingMask;
    std::vector<int> shaderTagIdList;
};

// Draws things by the passes "Forward1" to "Forward12".
class QxFur : public QxRenderObj {
    ENGINE_TYPE(QxFur, QxRenderObj)

public:
    explicit QxFur(const LayerMask& cullingMask) : QxRenderObj(cullingMask, 1, 12) {}
};

} // namespace Client
