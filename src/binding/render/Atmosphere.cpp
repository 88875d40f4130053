#include "binding/Table.h"
#include "render/atmosphere/BackgroundDome.h"
#include "render/atmosphere/SunObject.h"

namespace Client {

static void Bind(ClassTable<BackgroundDome>& type) {
    using Picture = std::reference_wrapper<SrpEngine::PipelineContext>; // that is being drawn
    type.Fields("Shader texture")
        .Function("Draw", [](BackgroundDome& dome, Picture picture) { dome.Draw(picture); })
        .Function("ResetSkyBox", &BackgroundDome::ResetSkyBox)
        .Function("CleanSkyBox", &BackgroundDome::CleanSkyBox)
        .Function("SetSkyBoxBlendRatio", &BackgroundDome::SetSkyBoxBlendRatio)
        .Function("SetHighFogColor", &BackgroundDome::SetHighFogColor)
        .Function("SetTerrainRainEnable", &BackgroundDome::SetTerrainRainEnable)
        .Function("SetTerrainMaterial", &BackgroundDome::SetTerrainMaterial)
        .Function("SetRadialLightEnabled", &BackgroundDome::SetRadialLightEnabled)
        .Function("SetSunLightColor", &BackgroundDome::SetSunLightColor)
        .Static("OnSkyBoxChangeEvent", &BackgroundDome::OnSkyBoxChangeEvent);
}
EXPOSE(ClassTable, BackgroundDome)

static void Bind(ClassTable<QxCelestialObject>& type) { type.Fields("ShaftMultiplier").ReadOnly("Light", &QxCelestialObject::shownLight); }
EXPOSE(ClassTable, QxCelestialObject)

} // namespace Client
