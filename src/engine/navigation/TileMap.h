#pragma once

#include "engine/navigation/Tile.h"

#include <memory>
#include <unordered_map>

namespace Engine::AI {

// A place on the ground.
struct Spot {
    Tile* tile = nullptr;
    uint32_t strip = 0;
    Vector2 position;

    Strip& GetStrip() const { return tile->strips[strip]; }
    Vector3 InWorld() const { return {position.x, planeHeights[static_cast<size_t>(tile->place.plane)], position.y}; }
};

// How far a straight way leads.
struct Stretch {
    Spot end;
    float length = 0, cost = 0;
    bool isBlocked = false;
    Vector2 normal; // of what blocks it
};

// All tiles. Masks have a bit for the id of each area.
class TileMap {
public:
    // A place may have no tile: none yet, or something stands on all of it.
    void Expect(const TilePlace& place) { tiles.try_emplace(place); }
    void Set(const TilePlace& place, std::unique_ptr<Tile> tile);
    void Forget(const TilePlace& place) { tiles.erase(place); }
    template <class F> void ForEachPlace(int plane, const Vector2& low, const Vector2& high, F visit) const; // in a rectangle

    bool FindNearest(const Vector3& point, float radius, int mask, Spot& found) const; // in space
    static Stretch GoStraight(const Spot& from, const Vector2& to, int mask);

private:
    std::unordered_map<TilePlace, std::unique_ptr<Tile>> tiles;
};

template <class F> void TileMap::ForEachPlace(int plane, const Vector2& low, const Vector2& high, F visit) const {
    const TileRange range = TileRange::Of(low, high);
    if ((range.highX + 1.0 - range.lowX) * (range.highZ + 1.0 - range.lowZ) > static_cast<double>(tiles.size())) {
        for (const auto& [place, tile] : tiles)
            if (place.plane == plane && range.Holds(place)) visit(place, tile.get());
        return;
    }
    for (int z = range.lowZ; z <= range.highZ; ++z)
        for (int x = range.lowX; x <= range.highX; ++x)
            if (const auto found = tiles.find({plane, x, z}); found != tiles.end()) visit(found->first, found->second.get());
}

} // namespace Engine::AI
