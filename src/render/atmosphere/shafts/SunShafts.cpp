/*
 * Records draws that blur the light layer back and forth between two textures of the same reduced
 * size, so that the result ends in `_SunTex`.
 */
#include "render/atmosphere/shafts/SunShafts.h"

#include "engine/graphics/Material.h"

namespace SRPWeatherSystem {

void SunShafts::AddPasses(EffectPasses& passes) const {
    static const PropertyName sunTex("_SunTex"), sunTempTex("_SunTempTex"), blurRadius("_BlurRadius4");
    const RenderTextureDescriptor descriptor = DescribeReduced(size, RenderTextureFormat::R8);
    const Target shafts = passes.Texture(sunTex, descriptor, FilterMode::Bilinear);
    if (rounds <= 0) {
        // A later reader of `_SunTex` so finds no light, also for a negative number of rounds.
        passes.DrawInto(shafts, Color::clear);
        return;
    }
    const Target between = passes.Texture(sunTempTex, descriptor, FilterMode::Bilinear);
    float reach = 0;
    const auto blur = [&](const Target& from, const Target& to) {
        // With a radius of 0.01 and two rounds, the blurs reach 0.01, 0.02, 0.03 and 0.04.
        reach += radius;
        material.SetVector(blurRadius, {reach, reach, 0, 0});
        passes.Draw({.material = &material, .pass = 1, .source = from, .target = to});
    };
    for (int round = 0; round < rounds; ++round) {
        blur(round ? shafts : layer, between);
        blur(between, shafts);
    }
}

} // namespace SRPWeatherSystem
