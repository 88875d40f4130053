#pragma once

#include "engine/graphics/Material.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/scene/SceneObject.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine::Terrain {

// Water with its surface at the height of its object. While the main camera is in it, the material is drawn over the picture.
class SrpUnderWaterFeature final : public Behaviour, public IFeature, public IFeatureTrigger {
    ENGINE_TYPE(SrpUnderWaterFeature, Behaviour)

public:
    Ref<Material> material;
    Ref<Collider> triggerCollider; // how far the water reaches

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent; }
    bool OnCheckTrigger(PipelineContext& pipelineContext) override;

private:
    void OnEnable() override;
    void OnDisable() override { Features::Instance().RemoveFeature(*this); }
};

class SrpUnderWaterSetting : public Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(SrpUnderWaterSetting, Components::Control::SrpFeaturesComponent)
};

} // namespace SrpEngine::Terrain
