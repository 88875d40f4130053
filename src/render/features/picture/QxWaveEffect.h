#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"

namespace Client {

using namespace Engine;
using SrpEngine::AttributeFlag, SrpEngine::PipelineContext;

// Rings run over the picture of the camera beside it.
class QxWaveEffect : public ScriptBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(QxWaveEffect, ScriptBehaviour)

public:
    Ref<Shader> shader; // makes the material if there is none
    Ref<Material> material;
    float waveStrength = 0, totalFactor = 20, waveWith = 0.25f;

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    bool CanDraw(const PipelineContext& pipelineContext) const;

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*this); }
};

} // namespace Client
