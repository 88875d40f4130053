/*
 * Registers the fields of the scene tables and of their shared records under fixed names.
 */
#include "render/modules/props/DynLODSceneData.h"

namespace SrpEngine::DynLOD {

void AvatarSceneInfo::Describe(TypeBuilder<AvatarSceneInfo>& type) {
    type.Field("key", &AvatarSceneInfo::key)
        .Field("orginalGuid", &AvatarSceneInfo::orginalGuid)
        .Field("orginalFileID", &AvatarSceneInfo::orginalFileID)
        .Field("cullScreenSize", &AvatarSceneInfo::cullScreenSize);
}

// Props share records through `indexAvatarMap`: with {0, 0, 1}, props 0 and 1 both use
// `avatarInfos[0]`, and prop 2 uses `avatarInfos[1]`.
ENGINE_DESCRIBE(DynLODAnimatorSceneData) {
    type.Field("keyList", &DynLODAnimatorSceneData::keyList)
        .Field("indexAvatarMap", &DynLODAnimatorSceneData::indexAvatarMap)
        .Field("bounds", &DynLODAnimatorSceneData::bounds)
        .Field("avatarInfos", &DynLODAnimatorSceneData::avatarInfos);
}

ENGINE_DESCRIBE(DynLODEffectSceneData) { type.Field("keyList", &DynLODEffectSceneData::keyList); }

} // namespace SrpEngine::DynLOD
