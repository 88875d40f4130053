#pragma once

#include "engine/scene/ScriptableObject.h"
#include "engine/scene/Transform.h"

#include <map>

namespace Engine {
class Renderer;
}

namespace SrpEngine::Modules {

// The way from a root down to an object: the index of the child at each step, outermost first.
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

// Names things of a scene by numbers, so that other data need not refer to them. A key holds the group from bit 26 on and the index of the
// path below. `SceneData` in the builder writes it.
class SRPSceneData : public ScriptableObject {
    ENGINE_TYPE(SRPSceneData, ScriptableObject)

public:
    static constexpr std::array<std::string_view, 4> RootNames = {"Models", "Animations", "Effects", "Waters"};
    static constexpr int groupBit = 26, IndexMask = static_cast<int>(0x83FFFFFF);

    std::vector<SrpTransformGroup> transformGroups;

    SRPSceneData() { CleanUp(); }

    // Returns the thing's number in the whole scene, or logs an error and returns -1. The group's paths begin at `root`.
    int GetTransform(int key, Transform& root, Transform*& transform) const;
    static Transform* GetTransform(Transform& root, const SrpTransformPath& transformPath); // null if it leads nowhere

    void CleanUp(); // leaves an empty group for each root
};

// Remembers to which things below a root the keys led first. Keys count children, which may be added and removed later.
class SceneThings {
public:
    SceneThings() = default;
    SceneThings(const SRPSceneData* data, Transform* root) : data(data), root(root) {}

    bool HasData() const { return static_cast<bool>(data); }
    bool IsOf(const SRPSceneData* otherData, const Transform* otherRoot) const { return data == otherData && root == otherRoot; }
    int GetTransform(int key, Transform*& transform);                        // as in `SRPSceneData`; null for a thing destroyed since
    const Matrix4x4& GetPlace(int key) const { return known.at(key).place; } // where it stood at first, as the data know it
    bool IsWall(int key) const { return known.at(key).isWall; }              // it was there, solid and large enough to hide others
    static bool IsSolid(const Renderer& renderer); // not cut out, transparent or open to the view, not even a part

private:
    struct Thing {
        int sceneIndex;
        WeakRef<Transform> transform = {};
        Matrix4x4 place = {};
        bool isWall = false;
    };
    Ref<const SRPSceneData> data;
    WeakRef<Transform> root;
    std::map<int, Thing> known; // by key

    Thing Find(int key) const;
    static bool IsWall(const Transform& thing);
};

} // namespace SrpEngine::Modules
