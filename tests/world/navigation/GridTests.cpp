/*
 * Checks the grid search on small maps: ways, straight lines, cell types, nearest free cells and
 * loading. Maps are painted as text or drawn from a seed, turned into type bytes and loaded into a
 * GridFindWay; the helpers then write its way as text like "1,0 1,4 4,4 ", which is easy to
 * compare. Two tests set it against a plain reference, a search over a sorted list and a line
 * walked cell by cell. A grid keeps its last way and its blocks between calls, so the order of the
 * calls within a test matters.
 */
#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"
#include "world/navigation/PaintedGrid.h"

#include <gtest/gtest.h>

using namespace Client;

namespace {

// A character a cell, the top row first: "#" a wall, "." free ground, "^" a high area, "~" water, "s" safe, "," grass, "|" a border.
PaintedGrid Paint(std::initializer_list<std::string_view> rows) {
    std::string types;
    // The rows are read from the last to the first, as row 0 of the grid is the bottom one: in a
    // painting of five rows the top one gets y = 4.
    for (auto row = rows.end(); row != rows.begin();)
        for (const char c : *--row)
            types += static_cast<char>(c == '#' ? 0 : c == '^' ? 10 : c == '~' ? 4 : c == 's' ? 2 : c == ',' ? 12 : c == '|' ? 9 : 1);
    // The width is taken from the first row, so the rows have to be of the same length and there
    // must be at least one.
    return {static_cast<int>(rows.begin()->size()), static_cast<int>(rows.size()), types};
}

std::string Path(const GridFindWay& grid) {
    std::string text;
    for (int i = 0; i < grid.GetPathLenth(); ++i) {
        int x, y;
        grid.GetPathPoint(i, x, y);
        text += std::to_string(x) + "," + std::to_string(y) + " ";
    }
    return text;
}

// Searches and then thins the way out to its corners. If the search fails it returns before the
// thinning, so the grid still holds the way it had.
std::string FindWay(GridFindWay& grid, int x, int y, int toX, int toY, bool ignoreHighArea = false, bool ignoreBlock = false) {
    if (!grid.FindWay(x, y, toX, toY, ignoreHighArea, ignoreBlock)) return "none";
    grid.GenerateInflexPoints(ignoreHighArea, ignoreBlock);
    return Path(grid);
}

TEST(Grid, LeadsRoundAHouse) {
    const Ref<GridFindWay> grid = Paint({
                                            ".........",
                                            "..#####..",
                                            "..#####..",
                                            "..#####..",
                                            ".........",
                                        })
                                      .Load();
    // The house covers x 2 to 6 and y 1 to 3, so the way turns at (1,0) and (1,4). The start
    // itself is not part of the path.
    EXPECT_EQ(FindWay(*grid, 4, 0, 4, 4), "1,0 1,4 4,4 ");
    EXPECT_EQ(FindWay(*grid, 0, 0, 1, 0), "1,0 ");
    EXPECT_EQ(FindWay(*grid, 0, 0, 8, 0), "8,0 ");
    // No way comes back for a goal that is the start, lies in the wall or lies beside the grid,
    // where x ends at 8.
    EXPECT_EQ(FindWay(*grid, 0, 0, 0, 0), "none");
    EXPECT_EQ(FindWay(*grid, 0, 0, 4, 2), "none");
    EXPECT_EQ(FindWay(*grid, 0, 0, 9, 0), "none");
    EXPECT_EQ(Path(*grid), "8,0 ") << "somebody may be on the last way";
    // With ignoreBlock the painted walls no longer count, and the straight line remains.
    EXPECT_EQ(FindWay(*grid, 4, 0, 4, 4, false, true), "4,4 ");

    // This closes the gap to the left of the house, so the way has to take the right side.
    for (int x = 0; x < 2; ++x) grid->SetBlock(x, 2);
    EXPECT_EQ(FindWay(*grid, 4, 0, 4, 4), "7,0 7,4 4,4 ");
    // Now the whole row between start and goal is barred. Blocks set by SetBlock hold even with
    // ignoreBlock, unlike painted walls.
    for (int x = 0; x < 9; ++x) grid->SetBlock(x, 2);
    EXPECT_EQ(FindWay(*grid, 4, 0, 4, 4), "none");
    EXPECT_EQ(FindWay(*grid, 4, 0, 4, 4, false, true), "none") << "what scripts block stays barred";
    EXPECT_EQ(Path(*grid), "7,0 7,4 4,4 ");
    for (int x = 0; x < 9; ++x) grid->RevertBlock(x, 2);
    // Thinning once more must change nothing: had the failed searches overwritten parents or
    // points, the old way would come out differently here.
    grid->GenerateInflexPoints();
    EXPECT_EQ(Path(*grid), "7,0 7,4 4,4 ") << "the search that failed has left nothing in it";
    int x, y;
    // The path has three points, 0 to 2, so 3 is the first index beyond it.
    EXPECT_THROW(grid->GetPathPoint(3, x, y), std::out_of_range);
}

TEST(Grid, GivesTheSameWaysAsASortedList) {
    int found = 0;
    for (uint64_t seed = 1; seed <= 40; ++seed) {
        PaintedGrid painted = PaintedGrid::WithWalls(40, 60, 12, seed);
        const Ref<GridFindWay> grid = painted.Load();
        // A generator of its own for the pairs, so that they do not repeat the numbers that drew
        // the walls.
        RandomGenerator random(seed + 1000);
        for (int i = 0; i < 25; ++i) {
            // Cells are numbered x + y * 40, so % 40 gives the column and / 40 the row: cell 85 is
            // (5, 2).
            const int start = random.Range(0, 1600), goal = random.Range(0, 1600);
            const std::vector<int> way = painted.FindWay(start, goal);
            ASSERT_EQ(grid->FindWay(start % 40, start / 40, goal % 40, goal / 40), !way.empty());
            if (way.empty()) continue;
            ++found;
            std::string path;
            // Thins the reference way out greedily: a cell is dropped as long as the last kept one
            // sees the cell after it; otherwise it is kept and becomes the new origin. The goal
            // has no next cell, so it stays.
            for (size_t k = 0, from = static_cast<size_t>(start); k < way.size(); ++k) {
                const int cell = way[k], next = k + 1 < way.size() ? way[k + 1] : -1, origin = static_cast<int>(from);
                if (next >= 0 && grid->IsWayLine(origin % 40, origin / 40, next % 40, next / 40)) continue;
                path += std::to_string(cell % 40) + "," + std::to_string(cell / 40) + " ";
                from = static_cast<size_t>(cell);
            }
            grid->GenerateInflexPoints();
            // The texts must match exactly, so among ways of the same length both searches have to
            // choose the same one.
            ASSERT_EQ(Path(*grid), path) << "seed " << seed << " from " << start << " to " << goal;
        }
    }
    // Of the 1000 pairs more than half must have a way, or the comparison above would say little.
    EXPECT_GT(found, 500);
}

TEST(Grid, LinesEndWhereSomethingBarsThem) {
    const Ref<GridFindWay> grid = Paint({
                                            "......",
                                            "..^##.",
                                            "......",
                                        })
                                      .Load();
    EXPECT_TRUE(grid->IsWayLine(0, 0, 2, 2));
    // The line meets the walls at x 3 and 4; the next check passes them with ignoreBlock.
    EXPECT_FALSE(grid->IsWayLine(0, 1, 5, 1));
    EXPECT_TRUE(grid->IsWayLine(0, 1, 5, 1, false, true));
    // For lines the flag set to true makes the high area at (2,1) a bar; without it they cross it.
    EXPECT_FALSE(grid->IsWayLine(0, 1, 2, 1, true));
    // Takes the query as a pointer to a member, so that both kinds of line ends go through the
    // same call.
    const auto lineEnd = [&](auto query, int x, int y, int toX, int toY, bool ignoreHighArea) {
        int endX, endY;
        (grid.Get()->*query)(x, y, toX, toY, endX, endY, ignoreHighArea, false);
        return std::pair(endX, endY);
    };
    // It stops at the last cell before the wall at x 3; with the flag it stops before the high
    // area, and on the way out of the grid at the edge.
    EXPECT_EQ(lineEnd(&GridFindWay::GetLineEndXY, 0, 1, 5, 1, false), std::pair(2, 1));
    EXPECT_EQ(lineEnd(&GridFindWay::GetLineEndXY, 0, 1, 5, 1, true), std::pair(1, 1));
    EXPECT_EQ(lineEnd(&GridFindWay::GetLineEndXY, 0, 1, -3, 1, true), std::pair(0, 1));
    // This query looks from the target back to the start: (4,1) and (3,1) are walls, so (2,1) is
    // the first that will do. In the next line the target itself is free, and the walls between do
    // not matter.
    EXPECT_EQ(lineEnd(&GridFindWay::GetLineEndXY2, 0, 1, 4, 1, false), std::pair(2, 1));
    EXPECT_EQ(lineEnd(&GridFindWay::GetLineEndXY2, 0, 1, 5, 1, false), std::pair(5, 1));
    int x, y, range;
    grid->GetTargetXY(0, 1, 4, 1, x, y, range);
    // The range is what is left from the end to the target: from x 2 to x 4.
    EXPECT_EQ((std::array{x, y, range}), (std::array{2, 1, 2}));
}

TEST(Grid, LinesFromBesideItMeetTheSameCellsAsStepByStep) {
    const Ref<GridFindWay> grid = PaintedGrid::WithWalls(40, 60, 12, 1).Load();
    RandomGenerator random(2);
    for (int round = 0; round < 20'000; ++round) {
        const int toX = random.Range(-60, 100), toY = random.Range(-60, 100), fromX = random.Range(-900, 900),
                  fromY = random.Range(-900, 900);
        // The walk takes one step along one axis at a time, so it needs as many steps as both
        // distances together.
        const int wayX = toX - fromX, wayY = toY - fromY, count = std::abs(wayX) + std::abs(wayY);
        const auto part = [count](int way) { return std::abs(static_cast<float>(way) / static_cast<float>(count)); };
        int x = fromX, y = fromY;
        float sumX = 0.5f, sumY = 0.5f;
        // Each step adds the share of either axis, and the axis with the larger sum moves and pays
        // 1; a tie goes to y. A way of (2, 1) has shares of 2/3 and 1/3 and goes x, y, x. Cells
        // beside the grid count as blocked, so the walk goes on until it enters the grid at a free
        // cell.
        for (int i = 0; i < count && grid->IsBlock(x, y); ++i) {
            sumX += part(wayX), sumY += part(wayY);
            if (sumX > sumY)
                x += wayX > 0 ? 1 : -1, --sumX;
            else
                y += wayY > 0 ? 1 : -1, --sumY;
        }
        // Nothing free was met up to the start, so the target is the answer.
        if (grid->IsBlock(x, y)) x = fromX, y = fromY;
        int foundX, foundY;
        grid->GetLineEndXY2(toX, toY, fromX, fromY, foundX, foundY);
        ASSERT_EQ(std::pair(foundX, foundY), std::pair(x, y)) << fromX << "," << fromY << " to " << toX << "," << toY;
    }
}

TEST(Grid, AnswersAboutPlacesAtTheEndOfTheWorldAtOnce) {
    const Ref<GridFindWay> open = PaintedGrid(40, 30, std::string(1200, 1)).Load(), full = PaintedGrid(40, 30, std::string(1200, 0)).Load();
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    int x, y, range;
    // Lines of billions of cells, a hundred times over: a query that walked them cell by cell
    // would not come to an end in a reasonable time.
    for (int round = 0; round < 100; ++round) {
        open->GetTargetXY(5, 7, most, 7, x, y, range);
        ASSERT_EQ((std::array{x, y, range}), (std::array{39, 7, most - 39}));
        open->GetTargetXY(5, 7, 5, least, x, y, range);
        // From y 0 down to the least int it is one more than an int can hold, so the range stops
        // at the largest.
        ASSERT_EQ((std::array{x, y, range}), (std::array{5, 0, most}));
        open->GetTargetXY(least, least, most, most, x, y, range);
        ASSERT_TRUE(open->InBoundary(x, y)) << x << "," << y;
        // At the columns of the grid this line is about half way from y 7 to y 100, well above the
        // top row 29, so it meets no cell and the target comes back with nothing left.
        open->GetTargetXY(least, 7, most, 100, x, y, range);
        ASSERT_EQ((std::array{x, y, range}), (std::array{most, 100, 0})) << "it leads past the grid";
        open->GetLineEndXY(5, 7, least, most, x, y);
        ASSERT_TRUE(open->InBoundary(x, y) && (x == 0 || y == 29)) << x << "," << y;
        ASSERT_FALSE(open->IsWayLine(least, 7, most, 7) || full->FindNearestUnblocked(5, 7, most, x, y));
        ASSERT_TRUE(open->FindNearestUnblocked(most, 7, most, x, y));
        ASSERT_EQ(std::pair(x, y), std::pair(39, 7));
        // No cell will do in a grid full of walls, so the point that was asked for comes back,
        // even from far outside.
        full->FindNearestValidPoint(least, most, most, x, y);
        ASSERT_EQ(std::pair(x, y), std::pair(least, most));
    }
}

TEST(Grid, TellsWhatACellIs) {
    const Ref<GridFindWay> grid = Paint({"#^~s,|."}).Load();
    // Asks for x from -1 to 7, one place beyond the seven cells on either side, so the first and
    // the last digit tell what holds outside the grid: blocked, safe and high, but not water,
    // grass or border.
    const auto list = [&](auto question) {
        std::string cells;
        for (int x = -1; x < 8; ++x) cells += question(x) ? '1' : '0';
        return cells;
    };
    EXPECT_EQ(list([&](int x) { return grid->IsBlock(x, 0); }), "111000101");
    // For IsBlock the flag set to true lets the high area at x 1 pass.
    EXPECT_EQ(list([&](int x) { return grid->IsBlock(x, 0, true); }), "110000101");
    EXPECT_EQ(list([&](int x) { return grid->IsWaterWay(x, 0); }), "000100000");
    EXPECT_EQ(list([&](int x) { return grid->IsGrassArea(x, 0); }), "000001000");
    EXPECT_EQ(list([&](int x) { return grid->IsBorder(x, 0); }), "000000100");
    EXPECT_EQ(list([&](int x) { return grid->IsInSafeArea(x, 0); }), "100010001");
    EXPECT_EQ(list([&](int x) { return grid->IsHighArea(x, 0); }), "101000001");
    EXPECT_EQ(grid->GetGrassType(4, 0), 12);
    // A block lies over the painted type: the cell reads as Block but is still safe, and
    // RevertBlock brings the old type back.
    grid->SetBlock(3, 0);
    EXPECT_EQ(grid->GetCellType(3, 0), GroundType::Block);
    EXPECT_TRUE(grid->IsInSafeArea(3, 0));
    // With the last flag IsBlock passes over what SetBlock has barred, too.
    EXPECT_FALSE(grid->IsBlock(3, 0, false, true));
    grid->RevertBlock(3, 0);
    EXPECT_EQ(grid->GetCellType(3, 0), GroundType::Safety);
}

TEST(Grid, FindsTheNearestFreeCell) {
    const Ref<GridFindWay> grid = Paint({
                                            "####.",
                                            "###^#",
                                            "#####",
                                        })
                                      .Load();
    int x, y;
    // The free cell is two columns and one row away. A range of 3 reaches it, one of 2 does not,
    // and the point asked for comes back then.
    EXPECT_TRUE(grid->FindNearestUnblocked(2, 1, 3, x, y));
    EXPECT_EQ(std::pair(x, y), std::pair(4, 2));
    EXPECT_FALSE(grid->FindNearestUnblocked(2, 1, 2, x, y));
    EXPECT_EQ(std::pair(x, y), std::pair(2, 1));
    grid->FindNearestValidPoint(2, 1, 3, x, y);
    EXPECT_EQ(std::pair(x, y), std::pair(3, 1)) << "high areas will do";
    EXPECT_FALSE(grid->FindNearestUnblocked(2, 1, 0, x, y));
}

TEST(Grid, KeepsWhatItHasIfTheNextTextIsDamaged) {
    // Before any data is loaded each check finds a cell that is blocked and safe, though its type
    // reads as Walkable.
    const Ref<GridFindWay> grid = New<GridFindWay>(3, 2);
    EXPECT_TRUE(grid->IsBlock(0, 0) && grid->IsInSafeArea(0, 0) && !grid->FindWay(0, 0, 1, 0));
    EXPECT_EQ(grid->GetCellType(0, 0), GroundType::Walkable);
    grid->SetBlock(1, 0);
    const auto text = [](size_t cells) { return Base64::Encode(Lzma::Encode(std::string(cells, 1))); };
    grid->LoadData(3, 2, text(6));
    // The block set before the first data is gone after it.
    EXPECT_FALSE(grid->IsBlock(1, 0));
    grid->SetBlock(1, 0);
    grid->SetBlock(3, 0); // beside the grid, not in the next row
    // In a flat array (3, 0) would have the number 3 + 0 * 3, the same as (0, 1).
    EXPECT_FALSE(grid->IsBlock(0, 1));
    std::string damaged = text(6);
    // In Base64 this letter stands for 63, so the first packed byte becomes 252 or more.
    damaged[0] = '/';
    // Among them are five cells where 3 x 2 needs six, and a text cut off after 12 letters.
    for (const std::string& wrong : {std::string("?"), std::string("AAAA"), text(5), damaged, text(6).substr(0, 12)})
        EXPECT_THROW(grid->LoadData(3, 2, wrong), FormatError) << wrong;
    // The product of -3 and -2 is 6 as well, so counting the cells would not be enough to refuse
    // it.
    EXPECT_THROW(grid->LoadData(-3, -2, text(6)), FormatError);
    // Ten thousand million cells are more than a 32-bit int can count.
    EXPECT_THROW(grid->LoadData(100'000, 100'000, text(6)), FormatError);
    // None of the refused texts has touched the block.
    EXPECT_TRUE(grid->IsBlock(1, 0));
    grid->LoadData(3, 2, text(1'000'000)); // only the first cells count
    EXPECT_TRUE(grid->IsBlock(1, 0)) << "of the same size";
    // Again six cells, but in another shape, and with it the block goes.
    grid->LoadData(2, 3, text(6));
    EXPECT_FALSE(grid->IsBlock(1, 0));
    EXPECT_EQ(std::pair(grid->GetWidth(), grid->GetHeight()), std::pair(2, 3));
}

} // namespace
