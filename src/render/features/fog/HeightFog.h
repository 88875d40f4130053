#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"

namespace Client {

using namespace Engine;
using SrpEngine::AttributeFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext, SrpEngine::ProcessStep;

// Fog by height that a material lays over the finished picture.
class SrpHightFog : public ScriptBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(SrpHightFog, ScriptBehaviour)

public:
    Ref<Material> material;
    PassEvent passEvent = PassEvent::AfterRenderingTransparents;

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }

private:
    void OnEnable() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*this); }
};

} // namespace Client

namespace SrpEngine {

// Fog by height and distance that the things of the scene lay over themselves, for the main camera alone.
class SrpMatHeightFog : public ScriptBehaviour, public IFeature {
    ENGINE_TYPE(SrpMatHeightFog, ScriptBehaviour)

public:
    Color heightColor = Color::clear;
    float fogDensity = 1, fogRate = 0.5f;                              // the most that it hides
    float heightStart = 212.5f, heightEnd = 360.9f, heightRate = 1.8f; // thick below the first, gone above the second
    float depthStart = 50, depthEnd = 473.13f, depthRate = 2.36f;

    using IFeature::Execute;
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    void OnEnable() override;
    void OnDisable() override { Features::Instance().RemoveFeature(*this); }
};

} // namespace SrpEngine

namespace Old::SRP {

using namespace Engine;

// Fog by height over the finished picture, without a component. For scenes that keep its material elsewhere.
class HightFog : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(HightFog, Sys::Object)

public:
    explicit HightFog(Ref<Material> material) : material(std::move(material)) {}

    Material* GetMaterial(); // from the first call on a copy, which may be changed

    void AddPasses(EffectPasses& passes, SrpEngine::PipelineContext& pipelineContext) override;
    SrpEngine::AttributeFlag GetAttributeFlag(SrpEngine::PipelineContext&) override { return SrpEngine::AttributeFlag::DepthMap; }

private:
    Ref<Material> material;
    bool isCopyMaterial = false;
};

} // namespace Old::SRP
