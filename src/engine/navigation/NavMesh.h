#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Engine::AI {

struct NavMeshHit {
    Vector3 position, normal;
    float distance = 0;
    int mask = 0; // the bit of the area there
    bool hit = false;
};

struct NavMeshPath final : Sys::Object {
    ENGINE_TYPE(NavMeshPath, Sys::Object)
public:
    enum Status { Complete, Partial, Invalid }; // the second leads as near as one can get
    Status status = Invalid;
    std::vector<Vector3> corners; // with start and end
};

// Identifies what was added. 0 stands for nothing.
struct NavMeshDataInstance {
    int number = 0;

    bool IsValid() const; // until it is removed
    bool operator==(const NavMeshDataInstance&) const = default;
};
struct NavMeshLinkInstance {
    int number = 0;

    bool IsValid() const;
    bool operator==(const NavMeshLinkInstance&) const = default;
};

// Where one can walk, and how to get there. Only x and z of the world count: callers must pass the height -10 for the ground, and 0 for
// buildings. Masks have a bit for each area that may be used. Each query sees everything as it is now.
struct NavMesh {
    static int GetAreaFromName(std::string_view name); // -1: there is none

    static bool SamplePosition(const Vector3& point, NavMeshHit& hit, float radius, int mask); // the nearest place, if it is that near
    // The box around all places at this height, seen from above; false if there are none.
    static bool FindExtent(float height, int mask, Vector2& low, Vector2& high);
    // Whether the straight way is blocked. It begins at the nearest ground within 1 unit; if there is none, it counts as free.
    static bool Raycast(const Vector3& from, const Vector3& to, NavMeshHit& hit, int mask);
    // Both ends may be up to 1 unit off the ground. Else there is no path, and the answer is false.
    static bool CalculatePath(const Vector3& from, const Vector3& to, int mask, NavMeshPath& path);

    static NavMeshDataInstance AddNavMeshData(NavMeshData& data);
    static void RemoveNavMeshData(NavMeshDataInstance instance);
    static NavMeshLinkInstance AddLink(const NavMeshLinkData& link);
    static void RemoveLink(NavMeshLinkInstance instance);

    // Only the program itself calls these.
    static void Step();   // begins to build what has changed
    static void Forget(); // all that was added
};

} // namespace Engine::AI
