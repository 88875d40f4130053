#pragma once

#include "engine/graphics/Material.h"
#include "engine/object/maths/Gradient.h"
#include "engine/scene/ScriptableObject.h"
#include "render/pipeline/Lack.h"

namespace SrpEngine::SrpFeatures {

// Fog that light shines into. Its colour and density follow the height of the scene's sun.
class SrpFogProfile : public ScriptableObject {
    ENGINE_TYPE(SrpFogProfile, ScriptableObject)

public:
    Gradient fogGradientColor; // from the sun right below to right above; also the next one, of which only alpha counts
    Gradient fogDensityGradient;
    float fogDensity = 0; // 0 to 1
    float fogFactorMultiplier = 1;
    float maxFogFactor = 1;
    float fogLightAbsorption = 1; // less swallows more light, more scatters it
    float fogCloudShadowStrength = 1;

    virtual void UpdateMaterialProperties(Material& material, const Color& fogColor, float fogStartDepth, float fogEndDepth);
    float GetFogScatterReduction() const { return scatterReduction; } // as it was set last

private:
    float scatterReduction = 1;
    Lack sun;
};

// The same fog, with shafts of sunlight.
class SrpFullScreenFogProfile : public SrpFogProfile {
    ENGINE_TYPE(SrpFullScreenFogProfile, SrpFogProfile)

public:
    float fogHeight = 0;         // a note for authors
    int sunShaftSampleCount = 0; // 0: no shafts
    float sunShaftSpread = 0.65f;
    float sunShaftBrightness = 0.075f;
    float sunShaftStepMultiplier = 21; // light of a sample
    float sunShaftDecay = 0.97f;       // from sample to sample
    float sunShaftDither = 0.4f;
    Color sunShaftTintColor = Color::white; // alpha: how much

    void UpdateMaterialProperties(Material& material, const Color& fogColor, float fogStartDepth, float fogEndDepth) override;
};

} // namespace SrpEngine::SrpFeatures

namespace Client {

class QxFogProfile : public SrpEngine::SrpFeatures::SrpFogProfile {
    ENGINE_TYPE(QxFogProfile, SrpEngine::SrpFeatures::SrpFogProfile)
};

class QxFullScreenFogProfile : public SrpEngine::SrpFeatures::SrpFullScreenFogProfile {
    ENGINE_TYPE(QxFullScreenFogProfile, SrpEngine::SrpFeatures::SrpFullScreenFogProfile)
};

} // namespace Client
