#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"

namespace SrpEngine {

// An edge of light runs away from the object over the whole scene, or back to it. Where it has been the scene has other colours.
class SceneEffectGradientSetting : public ScriptBehaviour, public IFeature {
    ENGINE_TYPE(SceneEffectGradientSetting, ScriptBehaviour)

public:
    float grayScale = 1; // how far the colours change
    Color sceneColor = {0.5f, 0.5f, 0.5f, 1}, edgeColor = Color::white;
    float edgePow = 2, edgeWidth = 10, edgeMoveSpeed = 1;
    bool isReverse = false; // back to the object, beginning at `reverseDistance`
    float reverseSpeed = 1, reverseDistance = 2000;

    using IFeature::Execute;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }

private:
    float edgeMoveDistance = 0, startTime = 0, lastTime = 0;
    bool lastDir = false;

    void OnEnable() override;
    void OnDisable() override { Features::Instance().RemoveFeature(*this); }
    void MoveEdge();
};

} // namespace SrpEngine
