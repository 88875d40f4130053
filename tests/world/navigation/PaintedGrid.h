/*
 * Offers maps for the grid tests and a reference search that is simple enough to trust by reading
 * it. A map is painted by hand or drawn from a seed; Load hands it to a real GridFindWay in packed
 * form, while FindWay searches the same types here. FindWay and OpenAround share cells, visited
 * and open, which each search sets up anew.
 */
#pragma once

#include "engine/data/Base64.h"
#include "engine/data/Lzma.h"
#include "engine/object/maths/Random.h"
#include "world/navigation/GridFindWay.h"

namespace Client {

// Ground types as a person would paint them, row 0 first, and the plainest way to search them: all open cells in one list, which stays in
// order from the largest sum to the smallest.
struct PaintedGrid {
    // The cell it was reached from, the steps from the start, and these steps plus the distance to
    // the goal along both axes.
    struct Cell {
        int parent, steps, sum;
    };
    // Barred holds for walls and the start. Closed cells have left the list, but their older
    // entries may still be in it.
    enum Visit : uint8_t { No, Open, Barred, Closed };
    int width, height;
    std::string types;
    std::vector<Cell> cells;
    std::vector<Visit> visited;
    std::vector<int> open;

    PaintedGrid(int width, int height, std::string types) : width(width), height(height), types(std::move(types)) {}

    // Of thin walls along both axes.
    static PaintedGrid WithWalls(int side, int walls, int longest, uint64_t seed) {
        RandomGenerator random(seed);
        std::string types(static_cast<size_t>(side) * side, 1);
        for (int i = 0; i < walls; ++i) {
            // Odd walls run along x and even ones along y. The remainder keeps them in the grid:
            // with a side of 40, a wall along x from cell 39 goes on at cell 40, the start of the
            // next row.
            const int step = i % 2 ? 1 : side, at = random.Range(0, side * side), length = random.Range(1, longest);
            for (int k = 0; k < length; ++k) types[static_cast<size_t>((at + k * step) % (side * side))] = 0;
        }
        return {side, side, std::move(types)};
    }

    // Of rooms, each with a door to the left and one to those below it.
    static PaintedGrid WithRooms(int side, int room, uint64_t seed) {
        RandomGenerator random(seed);
        std::string types(static_cast<size_t>(side) * side, 1);
        // Walls lie where x or y is a multiple of room.
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) types[static_cast<size_t>(x + y * side)] = x % room && y % room;
        // The side has to be a multiple of room, or the doors of the last rooms could lie beyond
        // the grid. They are drawn after the walls, which would otherwise close them again.
        for (int y = 0; y < side; y += room)
            for (int x = 0; x < side; x += room) {
                types[static_cast<size_t>(x + (y + random.Range(1, room)) * side)] = 1;
                types[static_cast<size_t>(x + random.Range(1, room) + y * side)] = 1;
            }
        return {side, side, std::move(types)};
    }

    Ref<GridFindWay> Load() const {
        const Ref<GridFindWay> grid = New<GridFindWay>(width, height);
        grid->LoadData(width, height, Base64::Encode(Lzma::Encode(types)));
        return grid;
    }

    // Each set bit bars the type of its number, here 0, 3, 7 and 9: shifted by 9 the mask leaves
    // 1, shifted by 4 it ends in 0.
    bool IsFree(int cell) const { return !(0x289 >> types[static_cast<size_t>(cell)] & 1); }

    // The cells behind the start.
    std::vector<int> FindWay(int start, int goal) {
        // Old values may stay in cells, as visited tells which of them count.
        cells.resize(types.size());
        visited.assign(types.size(), No);
        open.clear();
        if (start == goal || !IsFree(start) || !IsFree(goal)) return {};
        cells[start].steps = 0;
        // Nothing enters the start again, so it needs no parent, and the way back from the goal
        // ends there.
        visited[start] = Barred;
        for (int cell = start; !OpenAround(cell, goal);) {
            // A cell that was reached again by a shorter way is in the list twice; the entry that
            // is left over is skipped once the cell is closed.
            do {
                if (open.empty()) return {};
                cell = open.back();
                open.pop_back();
            } while (visited[cell] == Closed);
            visited[cell] = Closed;
        }
        std::vector<int> way;
        for (int cell = goal; cell != start; cell = cells[cell].parent) way.insert(way.begin(), cell);
        return way;
    }

private:
    // Opens the four neighbours and ends the search as soon as one of them is the goal. Their
    // order matters, as it helps to choose among equally long ways.
    bool OpenAround(int cell, int goal) {
        constexpr int steps[4][2] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
        for (const auto& [stepX, stepY] : steps) {
            // The number means nothing until x and y are checked: beyond the left edge it would be
            // a cell of the row below.
            const int x = cell % width + stepX, y = cell / width + stepY, next = x + y * width;
            if (x < 0 || x >= width || y < 0 || y >= height) continue;
            if (next == goal) {
                cells[goal].parent = cell;
                return true;
            }
            const int count = cells[cell].steps + 1;
            if (visited[next] == No && !IsFree(next)) visited[next] = Barred;
            if (visited[next] == Barred || (visited[next] != No && count >= cells[next].steps)) continue;
            const int sum = count + std::abs(goal % width - x) + std::abs(goal / width - y);
            visited[next] = Open;
            cells[next] = {cell, count, sum};
            open.push_back(next);
            // Moves the new entry forward past smaller sums, but not past equal ones, so of equal
            // cells the latest is taken first. With sums 9, 7, 5 a new 7 lands between the old 7
            // and the 5.
            for (size_t i = open.size() - 1; i && cells[open[i - 1]].sum < sum; --i) std::swap(open[i - 1], open[i]);
        }
        return false;
    }
};

} // namespace Client
