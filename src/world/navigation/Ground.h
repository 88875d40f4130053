#pragma once

#include "engine/navigation/NavMesh.h"
#include "world/navigation/NavColliderType.h"

namespace Engine {
class Collider;
}

namespace Client {

// The areas of `AI::NavMesh`, by their meaning in the game.
struct NavMeshLayer {
    static inline const int road = AI::NavMesh::GetAreaFromName("Road"), walkable = AI::NavMesh::GetAreaFromName("Ground"),
                            building = AI::NavMesh::GetAreaFromName("Building"), water = AI::NavMesh::GetAreaFromName("Walkable"),
                            notWalkable = AI::NavMesh::GetAreaFromName("Not Walkable"),
                            walkableJump = AI::NavMesh::GetAreaFromName("GroundJump"),
                            buildingJump = AI::NavMesh::GetAreaFromName("BuildingJump");
};

// Finds the ground below a point of the world. A walkable level selects it: 0 is the ground, 1 buildings, 2 everything that one may land
// on, 3 safe zones, -1 ground and buildings. Any other level counts as 0.
struct Ground {
    static int GetMaskByWalkableLevel(int level);             // of layers
    static int GetNavByWalkableLevel(int level, bool noJump); // of areas
    static float GetNavHeightByLevel(int level);              // at which paths are asked for

    // Returns the height of the highest surface, or -infinity if there is none.
    static float GetHeightByLayerMask(float x, float z, int layerMask);
    static float GetWalkableHeight(float x, float z, int level) { return GetHeightByLayerMask(x, z, GetMaskByWalkableLevel(level)); }
    static void GetHeightByLevel(float x, float z, float& walkable, float& building);

    // Returns the point on the surface, or `position` if there is none. From level -2 down any surface counts where there is no ground.
    static Vector3 GetGroundPoint(const Vector3& position, int groundLevel);

    // Returns where a step leads. An actor that passes below a bridge stays on the ground.
    static Vector3 GetNextPoint(const Vector3& from, const Vector3& to, int groundLevel);

    static int GetWalkableLevel(float x, float z); // 1 on top of buildings, else 0
    static GroundType GetCellType(float x, float z, int walkableLevel);
    static GroundType GetCellTypeBySphere(float x, float z, float radius, int walkableLevel); // what a sphere from above meets first
    static GroundType GetCellTypeByCollider(const Collider& collider);
};

} // namespace Client
