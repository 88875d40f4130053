#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// The type of ground of a cell or a collider.
enum class GroundType {
    Block = 0,
    Walkable = 1,
    Safety = 2,
    ObstacleWay = 3,
    Water = 4,
    Road = 5,
    WaterRipple = 6,
    ClientBlock = 7,
    Tunnel = 8,
    Border = 9,
    HighArea = 10,
    Grass1 = 11,
    Grass2 = 12,
    Grass3 = 13,
    Grass4 = 14,
    Grass5 = 15,
    Story = 16,
};
ENGINE_ENUM(GroundType, Block, Walkable, Safety, ObstacleWay, Water, Road, WaterRipple, ClientBlock, Tunnel, Border, HighArea, Grass1,
            Grass2, Grass3, Grass4, Grass5, Story)

// Sets the type of the collider beside it. A collider without this component is `Walkable`.
class NavColliderType final : public ScriptBehaviour {
    ENGINE_TYPE(NavColliderType, ScriptBehaviour)

public:
    GroundType cellType = GroundType::Block;
};

} // namespace Client
