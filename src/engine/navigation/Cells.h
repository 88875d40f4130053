#pragma once

#include "engine/object/maths/Vectors.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string_view>

namespace Engine::AI {

// Kinds of ground, by id. Paths accept a detour of up to twice the length to avoid ground that costs 2.
struct Area {
    std::string_view name;
    float cost; // 0: nobody can walk there
};
inline constexpr std::array<Area, 7> areas = {{
    {"Walkable", 2}, // shallow water, ground to avoid
    {"Not Walkable", 0},
    {"Road", 1},
    {"Ground", 1},
    {"Building", 1},
    {"GroundJump", 1},
    {"BuildingJump", 1},
}};
constexpr bool IsWalkable(int area) {
    return area >= 0 && static_cast<size_t>(area) < areas.size() && areas[static_cast<size_t>(area)].cost > 0;
}

// There are two planes to walk on, one for the ground and one for buildings. Their heights only tell them apart.
inline constexpr std::array<float, 2> planeHeights = {-10, 0};

constexpr float Cross(const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; } // above 0: b leads further to the left

// A square of the world on one plane, as cells seen from above: each has the id of its area + 1, or 0 where nobody can walk.
struct TileCells : std::array<uint8_t, 64 * 64> {
    static constexpr int side = 64;
    static constexpr float cellSize = 0.25f, tileSize = side * cellSize;

    uint8_t& At(int x, int z) { return (*this)[static_cast<size_t>(z * side + x)]; }
    uint8_t At(int x, int z) const { return (*this)[static_cast<size_t>(z * side + x)]; }
};

struct TilePlace {
    int plane, x, z; // in tiles

    Vector2 Corner() const { return Vector2{static_cast<float>(x), static_cast<float>(z)} * TileCells::tileSize; }
    bool operator==(const TilePlace&) const = default;
};

struct TileRange {
    int lowX, lowZ, highX, highZ; // all belong to it

    static TileRange Of(const Vector2& low, const Vector2& high) { // what a rectangle of the world lies on
        // No ground can lie beyond these numbers.
        const auto number = [](float position) {
            return Maths::ToInt(std::floor(std::clamp(position / TileCells::tileSize, -1e6f, 1e6f)));
        };
        return {number(low.x), number(low.y), number(high.x), number(high.y)};
    }
    bool Meets(const TileRange& other) const {
        return lowX <= other.highX && other.lowX <= highX && lowZ <= other.highZ && other.lowZ <= highZ;
    }
    bool Holds(const TilePlace& place) const { return Meets({place.x, place.z, place.x, place.z}); }
};

} // namespace Engine::AI

template <> struct std::hash<Engine::AI::TilePlace> {
    size_t operator()(const Engine::AI::TilePlace& place) const {
        return size_t{static_cast<uint32_t>(place.x)} << 33 ^ size_t { static_cast<uint32_t>(place.z) } << 1 ^
               static_cast<size_t>(place.plane);
    }
};
