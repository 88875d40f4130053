#pragma once

#include "engine/object/Type.h"

namespace Engine::AI {

// A way where there is no ground: over a gap, onto a roof. Each end joins the ground within 1 unit. If there is none, the way is not used.
struct NavMeshLinkData {
    Vector3 startPosition, endPosition;
    float width = 0;         // it is taken at the place that is nearest
    float costModifier = -1; // cost of a unit of its length; below 0: that of its area
    bool bidirectional = true;
    int area = 0;

    static void Describe(TypeBuilder<NavMeshLinkData>& type);
};

// Where one can walk, as a picture of areas; the builder makes it. It may be moved, and turned about the y axis.
class NavMeshData final : public Object {
    ENGINE_TYPE(NavMeshData, Object)

public:
    Vector3 position;
    Quaternion rotation;

    int x = 0, z = 0, width = 0, height = 0; // the first cell, on the corner of a tile; size in tiles
    std::vector<uint8_t> cells;              // see `AreaMap`
    std::vector<NavMeshLinkData> links;
};

} // namespace Engine::AI
