/*
 * Describes the two ways of finding paths to scripts: NavMeshFindWay as a library and GridFindWay
 * as a class that scripts construct. Many names occur in both tables, such as FindWay, IsWayLine
 * and GetLineEndXY, but their optional arguments differ. As in the other tables, entries that may
 * reach scripts are registered before Plain().
 */
#include "binding/Defaults.h"
#include "world/navigation/GridFindWay.h"
#include "world/navigation/Ground.h"
#include "world/navigation/NavMeshFindWay.h"

namespace Client {

// Wraps Ground::GetCellType so that scripts get a plain int, and gives WithDefaults below a
// function of its own to point at.
static int GetCellType(float x, float z, int walkableLevel) { return static_cast<int>(Ground::GetCellType(x, z, walkableLevel)); }

static void Bind(LibraryTable<NavMeshFindWay>& type) {
    using Ways = NavMeshFindWay;
    // Anything added above Plain() may log; a function that logs must not be moved below it,
    // because a listening script would then run from a call marked as plain.
    type.Function("GetRandomPosAround", &Ways::GetRandomPosAround) // these may write to the log, to which scripts listen
        .Function("GetWalkablePosAround", &Ways::GetWalkablePosAround)
        .Function("AddNavMeshData", &Ways::AddNavMeshData)
        .Function("RemoveNavMeshData", &Ways::RemoveNavMeshData)
        .Function("AddNavMeshLink", &Ways::AddNavMeshLink)
        .Function("RemoveMeshLink", &Ways::RemoveMeshLink)
        .Function("SetBlockWall", &Ways::SetBlockWall)
        .Function("RemoveBlockWall", &Ways::RemoveBlockWall)
        .Function("ClearAll", &Ways::ClearAll)
        .Plain();
    WithDefaults<&Ways::FindWay, true>::Add(type, "FindWay");
    // A script that calls GetCellType(3, 4) gets GetCellType(3, 4, -1), as the value fills
    // walkableLevel, the last parameter.
    WithDefaults<&GetCellType, -1>::Add(type, "GetCellType");
    // GetAroundByCellType is given its full signature to select one overload. Its last two
    // parameters are references, through which the method can hand back two floats besides its
    // bool.
    type.Function("GetWalkablePosByXZ", &Ways::GetWalkablePosByXZ)
        .Function("GetPathLenth", &Ways::GetPathLenth)
        .Function("GetPathPoint", &Ways::GetPathPoint)
        .Function("IsWayLine", &Ways::IsWayLine)
        .Function("GetLineEndXY", &Ways::GetLineEndXY)
        .Function("GetLineEndXY2", &Ways::GetLineEndXY2)
        .Function("GetTargetXY", &Ways::GetTargetXY)
        .Function("GetRandomValidByRay", &Ways::GetRandomValidByRay)
        .Function<bool(float, float, float, int, int, int, int, float&, float&)>("GetAroundByCellType", &Ways::GetAroundByCellType);
}
EXPOSE(LibraryTable, NavMeshFindWay, "NavMeshFindWay")

static void Bind(ClassTable<GridFindWay>& type) {
    using Grid = GridFindWay;
    type.Plain();
    // Two values mean two optional arguments: a script may give neither, the first alone, or both,
    // and what is missing becomes false. The five entries below follow the same pattern.
    WithDefaults<&Grid::FindWay, false, false>::Add(type, "FindWay");
    WithDefaults<&Grid::GenerateInflexPoints, false, false>::Add(type, "GenerateInflexPoints");
    WithDefaults<&Grid::IsBlock, false, false>::Add(type, "IsBlock");
    WithDefaults<&Grid::IsWayLine, false, false>::Add(type, "IsWayLine");
    WithDefaults<&Grid::GetLineEndXY, false, false>::Add(type, "GetLineEndXY");
    WithDefaults<&Grid::GetLineEndXY2, false, false>::Add(type, "GetLineEndXY2");
    type.Constructor<int, int>()
        .Function("LoadData", &Grid::LoadData)
        .Function("GetPathLenth", &Grid::GetPathLenth)
        .Function("GetPathPoint", &Grid::GetPathPoint)
        .Function("IsWaterWay", &Grid::IsWaterWay)
        .Function("IsWaterRipple", &Grid::IsWaterRipple)
        .Function("IsGrassArea", &Grid::IsGrassArea)
        .Function("GetGrassType", &Grid::GetGrassType)
        .Function("IsInSafeArea", &Grid::IsInSafeArea)
        .Function("IsHighArea", &Grid::IsHighArea)
        .Function("GetTargetXY", &Grid::GetTargetXY)
        .Function("FindNearestUnblocked", &Grid::FindNearestUnblocked)
        .Function("FindNearestValidPoint", &Grid::FindNearestValidPoint)
        .Function("SetBlock", &Grid::SetBlock)
        .Function("RevertBlock", &Grid::RevertBlock)
        .ReadOnly("Width", &Grid::GetWidth)
        .ReadOnly("Height", &Grid::GetHeight);
}
EXPOSE(ClassTable, GridFindWay)

} // namespace Client
