#pragma once

#include "engine/scene/ScriptableObject.h"

namespace Engine {
class Transform;
}

namespace SrpEngine::Modules {

// The way down from a root: which child of each object, outermost first.
struct SrpTransformPath {
    std::vector<int> paths;

    static void Describe(TypeBuilder<SrpTransformPath>& type);
};

struct SrpTransformGroup {
    std::string rootName;
    int rootIndex = 0; // among `SRPSceneData::RootNames`
    int offset = 0;    // of its first path among those of all groups
    std::vector<SrpTransformPath> transformPaths;

    static void Describe(TypeBuilder<SrpTransformGroup>& type);
};

// Names things of a scene by numbers, so that other data need not refer to them: a key has the group from bit 26 on, below it the place of
// the path. `SceneData` in the builder writes it.
class SRPSceneData : public ScriptableObject {
    ENGINE_TYPE(SRPSceneData, ScriptableObject)

public:
    static constexpr std::array<std::string_view, 4> RootNames = {"Models", "Animations", "Effects", "Waters"};
    static constexpr int groupBit = 26, IndexMask = static_cast<int>(0x83FFFFFF);

    std::vector<SrpTransformGroup> transformGroups;

    SRPSceneData() { CleanUp(); }

    // Gives the thing's number in the whole scene, or -1 and a log line. `root` is the object that the group's paths begin at.
    int GetTransform(int key, Transform& root, Transform*& transform) const;
    static Transform* GetTransform(Transform& root, const SrpTransformPath& transformPath); // null if it leads nowhere

    void CleanUp(); // leaves an empty group for each root
};

} // namespace SrpEngine::Modules
