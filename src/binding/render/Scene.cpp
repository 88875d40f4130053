/*
 * Exposes the camera lighting, the minimap camera, the scene optimisation and the height fog to
 * scripts. CameraEnvLighting and SrpMatHeightFog have empty tables: scripts know the types but get
 * no members from here.
 */
#include "binding/Table.h"
#include "render/features/fog/HeightFog.h"
#include "render/scene/CameraEnvLighting.h"
#include "render/scene/MinimapCamera.h"
#include "render/scene/SceneOptimizeMgr.h"

namespace Client {

using Kestrom::CameraEnvLighting;
using Kestrom::MinimapCamera;
using SrpEngine::SrpMatHeightFog;

static void Bind(ClassTable<CameraEnvLighting>&) {}
EXPOSE(ClassTable, CameraEnvLighting)

static void Bind(ClassTable<MinimapCamera>& type) {
    // The two Transform functions convert between world and map coordinates in opposite
    // directions. MapTexture can be read and replaced.
    type.Plain()
        .Function("TransformWorldToUV", &MinimapCamera::TransformWorldToUV)
        .Function("TransformUVToWorld", &MinimapCamera::TransformUVToWorld)
        .Variable("MapTexture", &MinimapCamera::mapTexture)
        .Static("Instance", &MinimapCamera::Instance);
}
EXPOSE(ClassTable, MinimapCamera)

static void Bind(ClassTable<SceneOptimizeMgr>& type) {
    // SetCullEnable is bound twice. The direct binding takes its full parameter list, and the
    // lambda takes just the switch and leaves the rest to the C++ defaults. The lambda needs no
    // object, since the function is static.
    type.Constructor<>()
        .Function("TrySetVolumeProfile", &SceneOptimizeMgr::TrySetVolumeProfile)
        .Function("SetMaterialQuality", &SceneOptimizeMgr::SetMaterialQuality)
        .Function("SetHeightFogEnable", &SceneOptimizeMgr::SetHeightFogEnable)
        .Function("SetCenterPoint", &SceneOptimizeMgr::SetCenterPoint)
        .Function("SetCullEnable", &SceneOptimizeMgr::SetCullEnable)
        .Function("SetCullEnable", [](bool enable) { SceneOptimizeMgr::SetCullEnable(enable); })
        .Function("UpdatePlanarReflectionShow", &SceneOptimizeMgr::UpdatePlanarReflectionShow);
}
EXPOSE(ClassTable, SceneOptimizeMgr)

static void Bind(ClassTable<SrpMatHeightFog>&) {}
EXPOSE(ClassTable, SrpMatHeightFog)

} // namespace Client
