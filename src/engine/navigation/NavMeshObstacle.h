#pragma once

#include "engine/scene/Component.h"

#include <tuple>

namespace Engine::AI {

enum class NavMeshObstacleShape { Capsule = 0, Box = 1 };
ENGINE_ENUM(NavMeshObstacleShape, Capsule, Box)

struct Cut;

// Stands in the way: while it carves, the ground lacks all cells that it touches.
class NavMeshObstacle final : public Behaviour {
    ENGINE_TYPE(NavMeshObstacle, Behaviour)

public:
    NavMeshObstacleShape shape = NavMeshObstacleShape::Box;
    Vector3 center, size = Vector3::one;
    float radius = 0.5f, height = 2; // of a capsule, which is upright; its round ends belong to the height
    bool carving = false;
    Vector3 velocity; // only stored

    // For this folder.
    Cut GetCut() const;
    auto GetForm() const { return std::tuple(carving, shape, center, size, radius, height); } // what the cut depends on besides the place

private:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine::AI
