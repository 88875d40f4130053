/*
 * Ties the names of the link's fields to its members; both ends stay relative to the object.
 */
#include "engine/navigation/NavMeshLink.h"

namespace Engine::AI {

ENGINE_DESCRIBE(NavMeshLink) {
    type.Field("startPoint", &NavMeshLink::startPoint)
        .Field("endPoint", &NavMeshLink::endPoint)
        .Field("width", &NavMeshLink::width)
        .Field("area", &NavMeshLink::area)
        .Field("bidirectional", &NavMeshLink::bidirectional);
}

} // namespace Engine::AI
