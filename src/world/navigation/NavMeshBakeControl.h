#pragma once

#include "engine/scene/Component.h"

namespace Client {

enum class NavMeshAreaType { BlockGround = 0, BlockAll = 1, RoadGround = 2, LowWeight = 3, Ground = 4, Building = 5, Ignore = 6 };
ENGINE_ENUM(NavMeshAreaType, BlockGround, BlockAll, RoadGround, LowWeight, Ground, Building, Ignore)

// Sets the kind of ground that the builder bakes for the colliders at and below its object, whatever their layers.
class NavMeshBakeControl final : public Behaviour {
    ENGINE_TYPE(NavMeshBakeControl, Behaviour)

public:
    NavMeshAreaType areaType = NavMeshAreaType::BlockAll;
};

} // namespace Client
