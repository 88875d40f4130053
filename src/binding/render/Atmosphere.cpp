/*
 * Exposes the sky dome and the celestial object to scripts. Functions that work on one dome are
 * bound directly, while the static ones for the scene go through ByDome.
 */
#include "binding/Table.h"
#include "render/atmosphere/day/SunObject.h"
#include "render/atmosphere/sky/BackgroundDome.h"

namespace Client {

// Scripts call these on a dome, though they apply to its scene.
template <auto F> struct ByDome;
// Puts an unused dome in front of F's own parameters, so an F with two arguments becomes a Call
// with three. It matches only free or static functions that return void. For others the template
// above has no definition, and the binding doesn't compile.
template <class... A, void (*F)(A...)> struct ByDome<F> {
    static void Call(BackgroundDome&, A... arguments) { F(arguments...); }
};

static void Bind(ClassTable<BackgroundDome>& type) {
    using Picture = std::reference_wrapper<SrpEngine::PipelineContext>; // the one being drawn
    // Fields takes several member names in one string, separated by spaces. Draw receives the
    // context in a reference wrapper, so the dome draws with the caller's context and not with a
    // copy.
    type.Fields("Shader texture")
        .Function("Draw", [](BackgroundDome& dome, Picture picture) { dome.Draw(picture); })
        .Function("ResetSkyBox", &BackgroundDome::ResetSkyBox)
        .Function("CleanSkyBox", &BackgroundDome::CleanSkyBox)
        .Function("SetSkyBoxBlendRatio", &BackgroundDome::SetSkyBoxBlendRatio)
        .Function("SetHighFogColor", &ByDome<&BackgroundDome::SetHighFogColor>::Call)
        .Function("SetTerrainRainEnable", &ByDome<&BackgroundDome::SetTerrainRainEnable>::Call)
        .Function("SetTerrainMaterial", &ByDome<&BackgroundDome::SetTerrainMaterial>::Call)
        .Function("SetRadialLightEnabled", &ByDome<&BackgroundDome::SetRadialLightEnabled>::Call)
        .Function("SetSunLightColor", &ByDome<&BackgroundDome::SetSunLightColor>::Call)
        .Static("OnSkyBoxChangeEvent", &BackgroundDome::OnSkyBoxChangeEvent);
}
EXPOSE(ClassTable, BackgroundDome)

static void Bind(ClassTable<QxCelestialObject>& type) { type.Fields("ShaftMultiplier").ReadOnly("Light", &QxCelestialObject::shownLight); }
EXPOSE(ClassTable, QxCelestialObject)

} // namespace Client
