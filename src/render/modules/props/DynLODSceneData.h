#pragma once

#include "engine/object/maths/Bounds.h"
#include "engine/scene/ScriptableObject.h"

namespace SrpEngine::DynLOD {

struct AvatarSceneInfo {
    int key = 0;
    std::string orginalGuid; // these two: of the template, for authors' tools
    int64_t orginalFileID = 0;
    float cullScreenSize = 0; // far things that look smaller are left out

    static void Describe(TypeBuilder<AvatarSceneInfo>& type);
};

// A scene's animated props. `PropLods` in the builder writes it.
class DynLODAnimatorSceneData : public ScriptableObject {
    ENGINE_TYPE(DynLODAnimatorSceneData, ScriptableObject)

public:
    std::vector<int> keyList; // see `SRPSceneData`; one a prop, as the next two
    std::vector<int> indexAvatarMap;
    std::vector<Bounds> bounds;
    std::vector<AvatarSceneInfo> avatarInfos;

    const AvatarSceneInfo& GetAvatarSceneInfo(size_t index) const { return avatarInfos.at(static_cast<size_t>(indexAvatarMap.at(index))); }
};

// A scene's effects. `EffectLods` in the builder writes it.
class DynLODEffectSceneData : public ScriptableObject {
    ENGINE_TYPE(DynLODEffectSceneData, ScriptableObject)

public:
    std::vector<int> keyList;
};

} // namespace SrpEngine::DynLOD
