#pragma once

#include "engine/graphics/renderers/Projector.h"
#include "render/pipeline/Features.h"

namespace Old::SRP {

using namespace Engine;
using SrpEngine::IFeature;

using SrpEngine::AttributeFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext;

// Throws the picture of a projector's material onto what it reaches.
class ProjectorEx : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(ProjectorEx, Sys::Object)

public:
    WeakRef<Projector> projector;
    bool isTransparent = false; // falls on transparent things instead of solid ones

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate; }
};

} // namespace Old::SRP
