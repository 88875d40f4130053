/*
 * Declares the feature that draws the sun's sphere, and an empty settings component beside it.
 */
#pragma once

#include "render/atmosphere/day/SunObject.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine::SrpFeatures {

// Paints the sun's disc on the sky.
class Sun : public Sys::Object, public IFeature {
    ENGINE_TYPE(Sun, Sys::Object)

public:
    // Its light, material, mesh and transform are read anew for each drawing; if it is empty,
    // nothing is drawn.
    Ref<SrpSunObject> sunObject;

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }
};

class SunSetting : public Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(SunSetting, Components::Control::SrpFeaturesComponent)
};

} // namespace SrpEngine::SrpFeatures
