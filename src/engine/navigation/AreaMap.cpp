/*
 * Unpacks byte-packed tiles of area values and lays them, moved and turned, onto the tiles of the
 * world. The constructor checks all bytes once and notes where each tile's runs start, so later
 * reads go without bounds checks. Copies of a map share these tiles, which stay constant, and
 * differ in `position` and `right` alone. `Follow` updates that place, `TilesBelow` tells which
 * world tiles it concerns, and `AddTo` fills one of them.
 */
#include "engine/navigation/AreaMap.h"

#include "engine/navigation/NavMeshData.h"
#include "engine/platform/Debug.h"

#include <map>

namespace Engine::AI {

namespace {

constexpr int side = TileCells::side;
constexpr int farthest = 4096; // in tiles: beyond, the numbers of the world are too rough for cells

// Low byte first, as `Append` writes it: the bytes 0 and 16 give 4096, a run that fills a whole
// tile. The caller makes sure that both bytes exist.
uint16_t ReadNumber(const std::vector<uint8_t>& cells, size_t at) { return static_cast<uint16_t>(cells[at] | cells[at + 1] << 8); }
void Append(std::vector<uint8_t>& cells, size_t number) {
    cells.push_back(static_cast<uint8_t>(number));
    cells.push_back(static_cast<uint8_t>(number >> 8));
}

} // namespace

AreaMap::AreaMap(const NavMeshData& data) {
    if (data.cells.empty()) return;
    // The division drops a remainder, so the next line tests for one. The bytes are copied, which
    // lets jobs read them without the asset.
    const auto read = std::make_shared<Tiles>(data.x / side, data.z / side, data.width, data.height, data.cells);
    if (data.x % side || data.z % side || !read->Read())
        Debug::LogError("[NavMeshData]" + data.name + " is damaged", &data);
    else
        tiles = read;
    Follow(data);
}

// Finds where each tile starts. False if anything is not as it should be.
bool AreaMap::Tiles::Read() {
    // With both counts below 4096, the tiles of two planes number less than 2^25, so their indices
    // fit an int.
    const auto fits = [](int first, int count) { return first > -farthest && count > 0 && count < farthest && first + count < farthest; };
    if (!fits(x, width) || !fits(z, height)) return false;
    size_t at = 0;
    for (int64_t tile = 0; tile < int64_t{2} * width * height; ++tile) {
        if (at + 2 > cells.size()) return false;
        const size_t first = at + 2, end = first + size_t{3} * ReadNumber(cells, at);
        if (end > cells.size()) return false;
        size_t count = 0;
        bool hasGround = false;
        for (at = first; at < end; at += 3) {
            count += ReadNumber(cells, at);
            // Values are area ids + 1. 0 passes as no ground, but 2 means area 1, which costs 0,
            // and is refused.
            if (cells[at + 2] && !IsWalkable(cells[at + 2] - 1)) return false;
            hasGround |= cells[at + 2] > 0;
        }
        // The runs must fill exactly 4096 cells, or `Unpack` would write past the end of its tile.
        if (count != TileCells().size()) return false;
        // Runs start at byte 2 or later, behind their number, which leaves 0 free to mark a tile
        // without ground.
        runs.push_back(hasGround ? first : 0);
    }
    return at == cells.size();
}

void AreaMap::Tiles::Unpack(size_t tile, TileCells& to) const {
    size_t at = runs[tile];
    if (!at) return to.fill(0);
    for (auto cell = to.begin(); cell != to.end(); at += 3) cell = std::fill_n(cell, ReadNumber(cells, at), cells[at + 2]);
}

// The number of runs is known only at the end, so two bytes are held for it and filled in last.
// `start` is an index because the vector may move its storage as it grows.
void AreaMap::Pack(const TileCells& cells, std::vector<uint8_t>& to) {
    const size_t start = to.size();
    Append(to, 0);
    size_t runs = 0;
    for (auto cell = cells.begin(); cell != cells.end(); ++runs) {
        const auto end = std::find_if(cell, cells.end(), [value = *cell](uint8_t other) { return other != value; });
        Append(to, static_cast<size_t>(end - cell));
        to.push_back(*cell);
        cell = end;
    }
    to[start] = static_cast<uint8_t>(runs), to[start + 1] = static_cast<uint8_t>(runs >> 8);
}

bool AreaMap::Follow(const NavMeshData& data) {
    const Vector3 axis = data.rotation * Vector3::right;
    Vector2 newPosition = {data.position.x, data.position.z}, newRight = Vector2{axis.x, axis.z}.Normalized();
    // The test is negated so that NaN, which fails each comparison, also leads to the fallback:
    // the origin, unturned. The limit is 4096 * 16 = 65536 units.
    if (!(newPosition.Magnitude() < farthest * TileCells::tileSize && newRight.SqrMagnitude() > 0)) newPosition = {}, newRight = {1, 0};
    if (position == newPosition && right == newRight) return false;
    position = newPosition, right = newRight;
    return true;
}

std::vector<TilePlace> AreaMap::TilesBelow() const {
    std::vector<TilePlace> below;
    for (size_t i = 0; tiles && i < tiles->runs.size(); ++i) {
        if (!tiles->runs[i]) continue;
        const int column = static_cast<int>(i) % tiles->width, row = static_cast<int>(i) / tiles->width;
        // Rows count on through both planes. With width 3 and height 2, tile 10 is in column 1 of
        // row 3, which is plane 1, second row.
        const TilePlace own = {row / tiles->height, tiles->x + column, tiles->z + row % tiles->height};
        const Vector2 half = right * (TileCells::tileSize / 2), toCorner = half + Vector2{-half.y, half.x};
        const Vector2 middle = ToWorld(own.Corner() + Vector2::one * (TileCells::tileSize / 2));
        // The tile may reach this far, however it is turned. Cells are looked up by their middles.
        const float reach = std::max(std::abs(toCorner.x), std::abs(toCorner.y)) - TileCells::cellSize * 0.49f;
        // An unturned tile reaches 8 - 0.1225 = 7.8775 from its middle and so finds itself alone.
        // With the full 8 it would also take in its neighbours on the high side.
        const TileRange range = TileRange::Of(middle - Vector2::one * reach, middle + Vector2::one * reach);
        for (int z = range.lowZ; z <= range.highZ; ++z)
            for (int x = range.lowX; x <= range.highX; ++x) below.push_back({own.plane, x, z});
    }
    return below;
}

// Goes through the cells of a world tile and looks up the map's cell under the middle of each.
// Cells without ground on this map keep what they had, so several maps can be added to one tile,
// and the later wins where they overlap.
void AreaMap::AddTo(TileCells& cells, const TilePlace& place) const {
    if (!tiles) return;
    // Places on the map in cells, as fixed-point numbers with this many bits after the point.
    constexpr int bits = 16;
    const auto whole = [](double number) { return Maths::Saturate<int64_t>(number * (1 << bits)); };
    const Vector2 start = ToMap(place.Corner() + Vector2::one * (TileCells::cellSize / 2)) / TileCells::cellSize;
    const int64_t startX = whole(double{start.x} - tiles->x * side), startZ = whole(double{start.y} - tiles->z * side);
    const int64_t along = whole(right.x), across = whole(right.y);
    const int64_t width = int64_t{tiles->width} * side, height = int64_t{tiles->height} * side;

    std::map<int64_t, TileCells> unpacked;
    const TileCells* part = nullptr;
    int64_t number = -1;
    for (int z = 0; z < side; ++z)
        for (int x = 0; x < side; ++x) {
            // A step in x or z adds the same whole numbers each time, the turn of `ToMap` in fixed
            // point. The shift rounds down, so a place just outside the low edge becomes -1 and is
            // skipped, not taken for cell 0.
            const int64_t ownX = (startX + x * along + z * across) >> bits, ownZ = (startZ + z * along - x * across) >> bits;
            if (ownX < 0 || ownZ < 0 || ownX >= width || ownZ >= height) continue;
            const int64_t tile = (place.plane * tiles->height + ownZ / side) * tiles->width + ownX / side;
            // Neighbouring cells mostly share a tile, so the lookup is repeated only when the tile
            // changes. A turned row may come back to an earlier tile, which is then already
            // unpacked. `part` stays valid, as a std::map does not move its entries.
            if (tile != number) {
                number = tile;
                const auto [entry, isNew] = unpacked.try_emplace(tile);
                part = &entry->second;
                if (isNew) tiles->Unpack(static_cast<size_t>(tile), entry->second);
            }
            const uint8_t value = part->At(static_cast<int>(ownX % side), static_cast<int>(ownZ % side));
            if (value) cells.At(x, z) = value;
        }
}

} // namespace Engine::AI
