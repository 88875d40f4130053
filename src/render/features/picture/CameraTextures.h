#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/features/Grab.h"

namespace Client {

using namespace Engine;

// Provides the picture of all solid things as `_GrabTexture`, for things that refract.
class GrabCom : public ScriptBehaviour {
    ENGINE_TYPE(GrabCom, ScriptBehaviour)

    const Ref<SrpEngine::Grab> grab = New<SrpEngine::Grab>();

    void OnEnable() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*grab); }
};

} // namespace Client

namespace Old::SRP {

// Draws nothing. It only makes the camera provide the depth of solid things.
class DepthMapFeature : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(DepthMapFeature, Sys::Object)

public:
    SrpEngine::AttributeFlag GetAttributeFlag(SrpEngine::PipelineContext&) override { return SrpEngine::AttributeFlag::DepthMap; }
};

} // namespace Old::SRP

namespace SrpEngine::Feature {

// Marks what the baked visibility hides, for authors.
class PVSEditorViewFeature : public Sys::Object, public IFeature {
    ENGINE_TYPE(PVSEditorViewFeature, Sys::Object)

public:
    Ref<Material> material;

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent; }
};

} // namespace SrpEngine::Feature
