#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/features/DistortMask.h"

namespace SrpEngine {

// Lets the picture waver where a mask says so.
class SceneDistort : public Sys::Object, public IFeature {
    ENGINE_TYPE(SceneDistort, Sys::Object)

public:
    Ref<Material> material;

    explicit SceneDistort(Ref<Material> material = nullptr) : material(std::move(material)) {}
    void SetRT(Texture* texture) { rt = texture; }

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent; }

private:
    Ref<Texture> rt; // the mask
};

} // namespace SrpEngine

namespace Client {

using namespace Engine;
using SrpEngine::AttributeFlag, SrpEngine::CameraTagFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext;

// Shows the scene's things that distort what lies behind them, such as hot air and shock waves.
class DistortCom : public ScriptBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(DistortCom, ScriptBehaviour)

public:
    Ref<Material> material;
    CameraTagFlag cameraTag = CameraTagFlag::MainCamera;

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override { return distort->GetAttributeFlag(pipelineContext); }

private:
    const Ref<SrpEngine::DistortMask> mask = New<SrpEngine::DistortMask>();
    const Ref<SrpEngine::SceneDistort> distort = New<SrpEngine::SceneDistort>();

    void OnEnable() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*this); }
};

} // namespace Client
