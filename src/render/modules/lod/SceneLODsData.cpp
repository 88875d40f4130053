/*
 * Describes the LOD asset's fields to the type system, and tells whether a thing's indices lead to
 * a usable mesh and which level a screen size calls for. The level search reads `lods` without a
 * check of its own, so it counts on HasMeshInfo, which gathering asks before a thing joins the
 * list.
 */
#include "render/modules/lod/SceneLODsData.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"

namespace SrpEngine::LOD {

void SceneLODInfo::Describe(TypeBuilder<SceneLODInfo>& type) {
    type.Field("key", &SceneLODInfo::key)
        .Field("level", &SceneLODInfo::level)
        .Field("screenSize", &SceneLODInfo::screenSize)
        .Field("bundleName", &SceneLODInfo::bundleName)
        .Field("assetName", &SceneLODInfo::assetName)
        .Field("subAssetName", &SceneLODInfo::subAssetName);
}

void SceneMeshInfo::Describe(TypeBuilder<SceneMeshInfo>& type) {
    type.Field("key", &SceneMeshInfo::key)
        .Field("orginalGuid", &SceneMeshInfo::orginalGuid)
        .Field("orginalFileID", &SceneMeshInfo::orginalFileID)
        .Field("lodCount", &SceneMeshInfo::lodCount)
        .Field("cullScreenSize", &SceneMeshInfo::cullScreenSize)
        .Field("lods", &SceneMeshInfo::lods);
}

void LightMapInfo::Describe(TypeBuilder<LightMapInfo>& type) {
    type.Field("level", &LightMapInfo::level)
        .Field("lightMapIndex", &LightMapInfo::lightMapIndex)
        .Field("lightmapScaleOffset", &LightMapInfo::lightmapScaleOffset);
}

void SceneLightMapInfo::Describe(TypeBuilder<SceneLightMapInfo>& type) { type.Field("lightMapInfos", &SceneLightMapInfo::lightMapInfos); }

void LightMapTexture::Describe(TypeBuilder<LightMapTexture>& type) { type.Field("lightmapColors", &LightMapTexture::lightmapColors); }

void MaterialInfo::Describe(TypeBuilder<MaterialInfo>& type) {
    type.Field("originalMaterial", &MaterialInfo::originalMaterial).Field("lowMaterials", &MaterialInfo::lowMaterials);
}

ENGINE_DESCRIBE(SceneLODsData) {
    type.Field("keyList", &SceneLODsData::keyList)
        .Field("meshInfos", &SceneLODsData::meshInfos)
        .Field("indexMap", &SceneLODsData::indexMap)
        .Field("lightMapInfos", &SceneLODsData::lightMapInfos)
        .Field("lightMapTextures", &SceneLODsData::lightMapTextures)
        .Field("materialInfos", &SceneLODsData::materialInfos);
}

bool SceneLODsData::HasMeshInfo(int index) const {
    const auto place = static_cast<size_t>(index);
    // A negative number becomes huge in the cast, so one comparison rejects both ends, for the
    // index and for the entry it leads to.
    if (place >= indexMap.size() || static_cast<size_t>(indexMap[place]) >= meshInfos.size()) return false;
    const SceneMeshInfo& info = meshInfos[static_cast<size_t>(indexMap[place])];
    // `lods` also has an entry for level 0, so two reduced levels need three entries; without
    // reduced levels it may be empty.
    return info.lodCount <= 0 || static_cast<size_t>(info.lodCount) < info.lods.size();
}

// With limits 0.5 and 0.2 for levels 1 and 2, a size of 0.3 gives level 1, 0.1 gives 2 and exactly
// 0.5 stays at 0. The walk ends at the first limit that is not undercut, so limits must fall from
// level to level.
int SceneMeshInfo::CalculateLodLevel(float screenSize) const {
    int level = 0;
    while (level < lodCount && screenSize < lods[static_cast<size_t>(level) + 1].screenSize) ++level;
    return level;
}

} // namespace SrpEngine::LOD
