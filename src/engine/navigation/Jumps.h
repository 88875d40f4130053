#pragma once

#include "engine/navigation/NavMeshData.h"
#include "engine/navigation/TileMap.h"

namespace Engine::AI {

// A way that leads over no ground.
struct Jump {
    Spot from, to;
    float cost;
    int area;
};

// All jumps, by the strip in which they start.
class Jumps {
public:
    void Clear() { jumps.clear(); }
    void Add(const NavMeshLinkData& link, const TileMap& ground); // if its ends find ground
    void Sort();
    std::span<const Jump> From(const Spot& spot) const;

private:
    std::vector<Jump> jumps;
};

} // namespace Engine::AI
