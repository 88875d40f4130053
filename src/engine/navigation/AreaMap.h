#pragma once

#include "engine/navigation/Cells.h"

#include <memory>
#include <vector>

namespace Engine::AI {

class NavMeshData;

// The cells of a `NavMeshData`, as they lie in the world. Jobs may read it.
class AreaMap {
public:
    explicit AreaMap(const NavMeshData& data); // without ground if the data is damaged, which is logged

    bool Follow(const NavMeshData& data); // to where that lies now; false if it has not moved
    Vector2 ToWorld(const Vector2& point) const { return position + right * point.x + Vector2{-right.y, right.x} * point.y; }
    std::vector<TilePlace> TilesBelow() const; // of the world, some more than once
    void AddTo(TileCells& cells, const TilePlace& place) const;

    // Appends a tile to the cells of a `NavMeshData`, which has its tiles row by row, all those of the ground first. A tile begins with the
    // number of its runs in two bytes. Each run has the number of its cells in two bytes, and their value in one.
    static void Pack(const TileCells& cells, std::vector<uint8_t>& to);

private:
    struct Tiles {
        int x, z, width, height; // in tiles
        std::vector<uint8_t> cells;
        std::vector<size_t> runs; // of each tile, where they start; 0: it has no ground

        bool Read();
        void Unpack(size_t tile, TileCells& to) const;
    };
    std::shared_ptr<const Tiles> tiles; // null: no ground
    Vector2 position, right = {1, 0};   // where its corner lies and its x axis leads

    Vector2 ToMap(const Vector2& point) const {
        const Vector2 way = point - position;
        return {Maths::Dot(way, right), way.y * right.x - way.x * right.y};
    }
};

} // namespace Engine::AI
