#pragma once

#include "engine/navigation/NavMesh.h"
#include "engine/scene/SceneObject.h"
#include "world/navigation/NavColliderType.h"

namespace Client {

// Answers what scripts ask about ways on the `AI::NavMesh`, in x and z, for an actor on a walkable level of `Ground`. It keeps only the
// last path found, also if an end of the next one lies off the ground.
struct NavMeshFindWay {
    static bool PrecisePointCheck(float x, float z, int level); // can one stand there?
    static bool CellPointCheck(float x, float z, int level, Vector3& position);
    // Returns the nearest place within the range where one can stand. If there is none, returns the point itself and false.
    static bool GetWalkablePosByXZ(float x, float z, float range, int level, float& posX, float& posZ);

    static bool FindWay(float startX, float startZ, float endX, float endZ, int level, bool allowJump);
    static int GetPathLenth();
    static void GetPathPoint(int index, float& x, float& z);

    // Straight ways: whether one is free, how far one gets on it, how near to its end one can stand, and the same at a range.
    static bool IsWayLine(float startX, float startZ, float endX, float endZ, int level);
    static void GetLineEndXY(float startX, float startZ, float endX, float endZ, int level, float& x, float& z);
    static void GetLineEndXY2(float startX, float startZ, float endX, float endZ, int level, float& posX, float& posZ);
    static void GetTargetXY(float startX, float startZ, float endX, float endZ, float range, int level, float& posX, float& posZ,
                            float& targetRange);
    static void GetRandomValidByRay(float startX, float startZ, float endX, float endZ, int level, float& posX, float& posZ);

    // Find a place around a point, between two distances along the axes: any, or the nearest. If there is none, the point itself and false.
    static bool GetRandomPosAround(float x, float z, int min, int max, int level, float& posX, float& posZ);
    static bool GetWalkablePosAround(float x, float z, int min, int max, int level, float& posX, float& posZ);

    // Find ground of a type in rings around the point, from the nearest one if `findType` is 1, else from the farthest.
    static bool GetAroundByCellType(float x, float z, float radius, int cellType, int findType, int round, int walkableLevel, float& posX,
                                    float& posZ);
    static bool GetAroundByCellType(const Vector3& center, float radius, float angle, GroundType type, int depth, int level,
                                    Vector3& target);

    // Everything that scripts add stays until they remove it, at the latest when the game ends. Old handles do nothing.
    using NavMeshDataHandle = AI::NavMeshDataInstance;
    using NavLinkHandle = AI::NavMeshLinkInstance;
    struct NavObstacleHandle {
        WeakRef<SceneObject> wall;
    };
    static NavMeshDataHandle AddNavMeshData(AI::NavMeshData& meshData);
    static void RemoveNavMeshData(NavMeshDataHandle handle);
    static NavLinkHandle AddNavMeshLink(const AI::NavMeshLinkData& linkData); // moves its ends to the ground
    static void RemoveMeshLink(NavLinkHandle handle);
    static NavObstacleHandle SetBlockWall(float minX, float minZ, float maxX, float maxZ);
    static void RemoveBlockWall(const NavObstacleHandle& handle);
    static void RemoveAllNavMeshData();
    static void RemoveAllMeshLink();
    static void RemoveAllBlockWall();
    static void ClearAll();
};

} // namespace Client
