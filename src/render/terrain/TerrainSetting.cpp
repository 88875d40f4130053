/*
 * Describes the terrain settings to the engine's type system by tying a name to each listed
 * member. The descriptions nest as the structs do: TerrainSetting holds the patch and detail
 * settings, and PatchSetting in turn holds the mesh levels and the analysis switches.
 */
#include "render/terrain/TerrainSetting.h"

namespace SrpEngine::Terrain {

void PatchMeshLod::Describe(TypeBuilder<PatchMeshLod>& type) {
    type.Field("level", &PatchMeshLod::level).Field("cameraDistance", &PatchMeshLod::cameraDistance).Field("height", &PatchMeshLod::height);
}

void PatchAnalyze::Describe(TypeBuilder<PatchAnalyze>& type) {
    type.Field("off", &PatchAnalyze::off)
        .Field("useDebguInfo", &PatchAnalyze::useDebguInfo)
        .Field("useBakeInfoInEdit", &PatchAnalyze::useBakeInfoInEdit);
}

// The list is kept by hand, so a new member stays unknown to the type system until it gets a line
// here.
void PatchSetting::Describe(TypeBuilder<PatchSetting>& type) {
    type.Field("shader", &PatchSetting::shader)
        .Field("cullingShader", &PatchSetting::cullingShader)
        .Field("useMeshLod", &PatchSetting::useMeshLod)
        .Field("patchMeshLods", &PatchSetting::patchMeshLods)
        .Field("useShaderLod", &PatchSetting::useShaderLod)
        .Field("useBakeInfoInMobile", &PatchSetting::useBakeInfoInMobile)
        .Field("analyze", &PatchSetting::analyze)
        .Field("useGPUDriven", &PatchSetting::useGPUDriven)
        .Field("usePreZPass", &PatchSetting::usePreZPass)
        .Field("cpuTerrainViewHalfWidth", &PatchSetting::cpuTerrainViewHalfWidth)
        .Field("cpuTerrainViewDistance", &PatchSetting::cpuTerrainViewDistance)
        .Field("cpuTerrainMaxPatch", &PatchSetting::cpuTerrainMaxPatch);
}

// isDirty is not described, as it is no setting but a mark that Terrains takes back once it has
// told the renderers.
ENGINE_DESCRIBE(TerrainSetting) { type.Field("patch", &TerrainSetting::patch).Field("detail", &TerrainSetting::detail); }

} // namespace SrpEngine::Terrain
