#pragma once

#include "core/scene/GameLayers.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/SceneView.h"

namespace Client {

using SrpEngine::AttributeFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext;

// Draws the transparent things of some layers through a lens of their own, over the finished scene. Both settings are read at each draw.
class QxFovHack : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(QxFovHack, Sys::Object)

public:
    QxFovHack(const LayerMask& cullMask, const float& fieldOfView) : cullMask(cullMask), fieldOfView(fieldOfView) {}

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    const LayerMask& cullMask;
    const float& fieldOfView;
};

// Keeps figures on a layer of their own from looking distorted by the wide lens of the scene's camera.
class NpcModelFovHack : public ScriptBehaviour {
    ENGINE_TYPE(NpcModelFovHack, ScriptBehaviour)

public:
    float fieldOfView = 30;
    LayerMask cullMask{LayerMask::Bit(GameLayers::NpcModel)};

private:
    const Ref<QxFovHack> feature = New<QxFovHack>(cullMask, fieldOfView);

    void OnEnable() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*feature); }
};

} // namespace Client
