#include "binding/Table.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/object/Actions.h"

template <> struct Script::Conversion<Engine::AI::NavMeshHit> {
    static constexpr Parameter parameter{Kind::Table};
    static Engine::AI::NavMeshHit Read(lua_State*, int, const Parameter&) { throw std::logic_error("a hit comes from native code only"); }
    static int Push(lua_State* state, const Engine::AI::NavMeshHit& hit, const Parameter&) {
        return PlainTable(state)
            .Set("position", hit.position)
            .Set("normal", hit.normal)
            .Set("distance", hit.distance)
            .Set("mask", hit.mask)
            .Set("hit", hit.hit)
            .Count();
    }
};

namespace Client {

using namespace Engine::AI;

static void Bind(LibraryTable<NavMesh>& type) {
    type.Function("Raycast", &NavMesh::Raycast)
        .Function("AddNavMeshData", &NavMesh::AddNavMeshData)
        .Function("RemoveNavMeshData", &NavMesh::RemoveNavMeshData);
}
EXPOSE(LibraryTable, NavMesh, "Engine.AI.NavMesh")

static void Bind(ClassTable<NavMeshData>& type) { type.Constructor<>().Fields("position rotation"); }
EXPOSE(ClassTable, NavMeshData)

static void Bind(ClassTable<NavMeshLinkData>& type) {
    type.Constructor<>()
        .Variable("startPosition", &NavMeshLinkData::startPosition)
        .Variable("endPosition", &NavMeshLinkData::endPosition)
        .Variable("costModifier", &NavMeshLinkData::costModifier)
        .Variable("bidirectional", &NavMeshLinkData::bidirectional)
        .Variable("width", &NavMeshLinkData::width)
        .Variable("area", &NavMeshLinkData::area);
}
EXPOSE(ClassTable, NavMeshLinkData, "Engine.AI.NavMeshLinkData")

static void Bind(ClassTable<NavMeshObstacle>& type) { type.NoConstructor().Fields("height radius velocity carving shape center size"); }
EXPOSE(ClassTable, NavMeshObstacle)

EXPOSE_ENUM("Engine.AI.NavMeshObstacleShape", NavMeshObstacleShape)

// Exists only as a type: nothing raises it.
ENGINE_DELEGATE_FAMILY(OnNavMeshPreUpdate, void);
EXPOSE_DELEGATE("Engine.AI.NavMesh.OnNavMeshPreUpdate", OnNavMeshPreUpdate)

} // namespace Client
