#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"

namespace Old::SRP {

using namespace Engine;

// Lays a material over the picture. The material needs the picture's depth.
class UnderWater : public Sys::Object, public SrpEngine::IFeature {
    ENGINE_TYPE(UnderWater, Sys::Object)

public:
    Ref<Material> material;

    void AddPasses(EffectPasses& passes, SrpEngine::PipelineContext& pipelineContext) override;
    SrpEngine::AttributeFlag GetAttributeFlag(SrpEngine::PipelineContext&) override { return SrpEngine::AttributeFlag::DepthMap; }
};

} // namespace Old::SRP

namespace Client {

using namespace Engine;

// A small bubble, which rises until it reaches the surface.
class QxSmallBubbleBehaviour : public ScriptBehaviour {
    ENGINE_TYPE(QxSmallBubbleBehaviour, ScriptBehaviour)

public:
    float averageUpdrift = 0; // units a second
    float waterLevel = 0;

private:
    float updriftFactor = 0;

    void OnStart() override;
    void OnFrame() override;
};

// A bubble that loses smaller ones on its way.
class QxBubbleBehaviour : public ScriptBehaviour {
    ENGINE_TYPE(QxBubbleBehaviour, ScriptBehaviour)

public:
    float averageUpdrift = 0, waterLevel = 0;
    Ref<SceneObject> smallBubble; // a template

private:
    int smallBubbleCount = 0;

    void OnFrame() override;
    void SpawnSmallBubble();
};

// Shows the world as seen by a diver, with bubbles around the object.
class UnderWaterStartup : public ScriptBehaviour {
    ENGINE_TYPE(UnderWaterStartup, ScriptBehaviour)

public:
    Ref<Material> material;
    int maximumBubbleCount = 10; // of those that come at once; the others take their time
    bool spawnBubbles = false;
    Ref<SceneObject> bubble; // a template
    float waterLevel = 0;

private:
    const Ref<Old::SRP::UnderWater> underWater = New<Old::SRP::UnderWater>();
    Ref<SceneObject> bubbleContainer;
    int bubbleCount = 0, maxBubbleCount = 0;
    float time = 0, bubbleSpawnTimer = 0; // since the first bubble; when the next one comes

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*underWater); }
    void SpawnBubble();
};

} // namespace Client
