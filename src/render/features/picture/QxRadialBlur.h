#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"

namespace Old::SRP {

using namespace Engine;

// Blurs the picture from its middle outwards.
class QxRadialBlur : public ScriptBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(QxRadialBlur, ScriptBehaviour)

public:
    Ref<Material> material; // drawn by a copy
    float intensity = 0, sampleDistance = 0, fadeRadius = 0;

    void AddPasses(EffectPasses& passes, SrpEngine::PipelineContext& pipelineContext) override;
    SrpEngine::AttributeFlag GetAttributeFlag(SrpEngine::PipelineContext& pipelineContext) override;

private:
    WeakRef<Material> copied; // whose copy it is
    Ref<Material> copy;

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*this); }
};

} // namespace Old::SRP
