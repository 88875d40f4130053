/*
 * Searches ways through a large painted grid with two path finders, on the same start and goal
 * cells. The pairs are drawn at random, but kept only if the grid finds a way.
 */
#include "Benchmark.h"
#include "world/navigation/PaintedGrid.h"

using namespace Client;

BENCHMARK("world/grid", "ms") { // a way through rooms on 1,000 x 1,000 cells, against a sorted list of open cells
    constexpr int side = 1000;
    PaintedGrid painted = PaintedGrid::WithRooms(side, 50, 1);
    const Ref<GridFindWay> grid = painted.Load();
    RandomGenerator random(2);
    std::vector<std::pair<int, int>> ways;
    while (ways.size() < 3) {
        // A cell is one number, y * side + x: 2,005 is x = 5, y = 2.
        const int start = random.Range(0, side * side), goal = random.Range(0, side * side);
        if (grid->FindWay(start % side, start / side, goal % side, goal / side)) ways.emplace_back(start, goal);
    }
    benchmark.Compare(
        [&] {
            for (const auto& [start, goal] : ways) grid->FindWay(start % side, start / side, goal % side, goal / side);
        },
        [&] {
            for (const auto& [start, goal] : ways) painted.FindWay(start, goal);
        },
        static_cast<double>(ways.size()));
}
