/*
 * Ties the names of fields to the members that hold them, for the links and for the asset that
 * contains them.
 */
#include "engine/navigation/NavMeshData.h"

namespace Engine::AI {

void NavMeshLinkData::Describe(TypeBuilder<NavMeshLinkData>& type) {
    type.Field("startPosition", &NavMeshLinkData::startPosition)
        .Field("endPosition", &NavMeshLinkData::endPosition)
        .Field("width", &NavMeshLinkData::width)
        .Field("costModifier", &NavMeshLinkData::costModifier)
        .Field("bidirectional", &NavMeshLinkData::bidirectional)
        .Field("area", &NavMeshLinkData::area);
}

// `x` and `z` count cells and must be multiples of 64, while `width` and `height` count tiles.
// `AreaMap` refuses data whose `cells` do not match them.
ENGINE_DESCRIBE(NavMeshData) {
    type.Field("position", &NavMeshData::position)
        .Field("rotation", &NavMeshData::rotation)
        .Field("x", &NavMeshData::x)
        .Field("z", &NavMeshData::z)
        .Field("width", &NavMeshData::width)
        .Field("height", &NavMeshData::height)
        .Field("cells", &NavMeshData::cells)
        .Field("links", &NavMeshData::links);
}

} // namespace Engine::AI
