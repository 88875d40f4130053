#pragma once

#include "engine/graphics/pipeline/EffectPasses.h"
#include "render/atmosphere/DownSample.h"

namespace SRPWeatherSystem {

// Blurs the light of a layer along the way to the sun, which makes shafts of it. Each round blurs twice, and each blur reaches a radius
// farther than the one before.
struct SunShafts {
    Material& material; // its second pass blurs
    Target layer;
    DownSample size;
    float radius; // of the picture
    int rounds;   // 0: no shafts

    void AddPasses(EffectPasses& passes) const; // leaves them in the texture `_SunTex`
};

} // namespace SRPWeatherSystem
