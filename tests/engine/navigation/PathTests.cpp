/*
 * Checks the ways that NavMesh finds, first on small drawn grounds with corners known by hand,
 * then on random ones. Wilderness draws random ground and measures distances over its cells with a
 * plain search, which tells whether a path has to exist and how long it may be. The same cells are
 * handed to Draw, so both searches see the same ground. The seeds are fixed, so a failure comes
 * back on the next run.
 */
#include "NavigationTest.h"

#include "engine/object/maths/Random.h"

#include <queue>

using namespace Engine;
using namespace Engine::AI;

namespace {

using PathTest = NavigationTest;

TEST_F(PathTest, LeadsRoundAWallOfTwentyTilesAndThroughItOnceItIsGone) {
    // The ground reaches from -176 to 176 in x and the wall from -160 to 160, which leaves 16
    // units to pass at either end.
    Add(Meadows(-11, -2, 22, 4));
    const Vector3 start = OnGround(3, -5), end = OnGround(3, 5);
    EXPECT_EQ(Path(start, end), "= (3.0, -5.0) (3.0, 5.0)");
    NavMeshObstacle& wall = MakeWall({-160, 0}, {160, 0});
    // From x = 3 the right end is 157 away and the left one 163. The wall is 0.15 thick to either
    // side but takes whole cells, up to 0.25, which the text rounds to 0.3.
    EXPECT_EQ(Path(start, end), "= (3.0, -5.0) (160.0, -0.3) (160.0, 0.3) (3.0, 5.0)");
    DestroyNow(wall.sceneObject);
    EXPECT_EQ(Path(start, end), "= (3.0, -5.0) (3.0, 5.0)");
}

// A pond costs twice its length: one wades through where going round would be longer still.
TEST_F(PathTest, AvoidsWhatCostsMoreAndNeverUsesWhatIsNotAllowed) {
    const auto isPond = [](const Vector2& point) { return point.x > 10 && point.x < 40 && point.y > 10 && point.y < 12; };
    Add(Draw(0, 0, 4, 2, [&](int plane, const Vector2& point) { return plane ? None : isPond(point) ? Water : Meadow; }));
    // Straight through costs 1 + 2 * 2 + 1 = 6, far less than walking 15 units to the pond's end
    // and back.
    EXPECT_EQ(Path(OnGround(25, 9), OnGround(25, 13)), "= (25.0, 9.0) (25.0, 13.0)");
    // Only 1 unit from the end, the way round is 1.41 + 2 + 1.41 = 4.83 long and beats the 6 of
    // wading.
    EXPECT_EQ(Path(OnGround(11, 9), OnGround(11, 13)), "= (11.0, 9.0) (10.0, 10.0) (10.0, 12.0) (11.0, 13.0)");
    // Leaving out this area bars the pond. From x = 24 its left end is 14 away and its right end
    // 16.
    EXPECT_EQ(Path(OnGround(24, 9), OnGround(24, 13), ~MaskOf("Walkable")), "= (24.0, 9.0) (10.0, 10.0) (10.0, 12.0) (24.0, 13.0)");
    EXPECT_EQ(Path(OnGround(25, 11), OnGround(25, 13), ~MaskOf("Walkable")), "= (25.0, 12.0) (25.0, 13.0)") << "it begins beside the pond";
}

TEST_F(PathTest, LeadsAsNearAsOneCanGet) {
    Add(Draw(0, 0, 2, 2, [&](int plane, const Vector2& point) { return plane || (point.x > 14 && point.x < 18) ? None : Meadow; }));
    // The far side can't be reached, so the path ends at the place on this side that is nearest to
    // the target.
    EXPECT_EQ(Path(OnGround(2, 5), OnGround(25, 9)), "~ (2.0, 5.0) (14.0, 9.0)");
    // The target is 0.9 from the ground and moves onto it. In the next line it is 2 from either
    // side, which is too far.
    EXPECT_EQ(Path(OnGround(2, 5), OnGround(14.9f, 5)), "= (2.0, 5.0) (14.0, 5.0)") << "the nearest ground counts";
    EXPECT_EQ(Path(OnGround(2, 5), OnGround(16, 5)), "-") << "there is none";
    EXPECT_EQ(Path({2, 0, 5}, OnGround(5, 5)), "-") << "at the height of buildings";
    // A path from a place to itself has a single corner.
    EXPECT_EQ(Path(OnGround(2, 5), OnGround(2, 5)), "= (2.0, 5.0)");
}

TEST_F(PathTest, JumpsOverGapsWhereALinkCarriesIt) {
    const auto isGap = [](const Vector2& point) { return point.x > 10 && point.x < 60; };
    Add(Draw(0, 0, 5, 1, [&](int plane, const Vector2& point) { return plane || isGap(point) ? None : Meadow; }));
    const Vector3 start = OnGround(5, 2), end = OnGround(65, 2);
    // It starts half a unit before the gap and lands half a unit behind it, so both ends lie on
    // ground.
    NavMeshLinkData link = {OnGround(9.5f, 8), OnGround(60.5f, 8)};
    link.area = NavMesh::GetAreaFromName("GroundJump");
    EXPECT_EQ(Path(start, end), "~ (5.0, 2.0) (10.0, 2.0)");

    const NavMeshLinkInstance jump = NavMesh::AddLink(link);
    EXPECT_EQ(Path(start, end), "= (5.0, 2.0) (9.5, 8.0) (60.5, 8.0) (65.0, 2.0)");
    EXPECT_EQ(Path(end, start), "= (65.0, 2.0) (60.5, 8.0) (9.5, 8.0) (5.0, 2.0)");
    // A link has an area like a cell, so a mask without it closes the link.
    EXPECT_EQ(Path(start, end, ~MaskOf("GroundJump")), "~ (5.0, 2.0) (10.0, 2.0)");
    // Covers x from 7 to 12 and z from 6.5 to 9.5, and with that the ground around one end of the
    // link.
    NavMeshObstacle& wall = MakeWall({7, 8}, {12, 8}, 3);
    EXPECT_EQ(Path(start, end), "~ (5.0, 2.0) (10.0, 2.0)") << "there is no ground to start from";
    DestroyNow(wall.sceneObject);

    // The width lies across the link, so one may leave anywhere from z = 3 to 13. Coming from z =
    // 2, the edge at 3 is nearest.
    link.width = 10, link.bidirectional = false;
    const NavMeshLinkInstance bridge = NavMesh::AddLink(link);
    EXPECT_EQ(Path(start, end), "= (5.0, 2.0) (9.5, 3.0) (60.5, 3.0) (65.0, 2.0)") << "it is as wide as that";
    // The new link leads one way only, so the way back still takes the narrow one at z = 8.
    EXPECT_EQ(Path(end, start), "= (65.0, 2.0) (60.5, 8.0) (9.5, 8.0) (5.0, 2.0)");
    NavMesh::RemoveLink(jump);
    EXPECT_EQ(Path(end, start), "~ (65.0, 2.0) (60.0, 2.0)");
    EXPECT_FALSE(jump.IsValid());
    // Its link is already gone; a second removal must not hit the other one.
    NavMesh::RemoveLink(jump);
    EXPECT_TRUE(bridge.IsValid());
}

// Ground full of pits and slanting walls, as a plain search over its cells sees it.
struct Wilderness {
    static constexpr int side = 3 * TileCells::side;
    std::vector<uint8_t> cells;

    explicit Wilderness(uint64_t seed) : cells(size_t{side} * side, NavigationTest::Meadow) {
        RandomGenerator random(seed);
        // Paints a disc, in cells: a cell belongs to it when its middle is nearer than the radius.
        const auto draw = [&](const Vector2& at, float radius, uint8_t value) {
            for (int z = 0; z < side; ++z)
                for (int x = 0; x < side; ++x)
                    if (Maths::Distance(at, {static_cast<float>(x) + 0.5f, static_cast<float>(z) + 0.5f}) < radius)
                        cells[Index(x, z)] = value;
        };
        const auto anywhere = [&] { return Vector2{random.Range(0.0f, float{side}), random.Range(0.0f, float{side})}; };
        // The order matters: pits and walls are painted after the roads, so no road covers them
        // again.
        for (int i = 0; i < 8; ++i) draw(anywhere(), random.Range(4.0f, 20.0f), NavigationTest::Road);
        for (int i = 0; i < 40; ++i) draw(anywhere(), random.Range(0.6f, 9.0f), NavigationTest::None);
        for (int i = 0; i < 25; ++i) {
            const Vector2 from = anywhere(), to = anywhere();
            // The wall is a row of small discs that runs half the way to the second point.
            for (float t = 0; t < 0.5f; t += 0.01f) draw(Maths::Lerp(from, to, t), 0.8f, NavigationTest::None);
        }
    }
    static size_t Index(int x, int z) { return static_cast<size_t>(z * side + x); }
    static Vector3 MiddleOf(size_t index) {
        return NavigationTest::OnGround((static_cast<float>(index % side) + 0.5f) / 4, (static_cast<float>(index / side) + 0.5f) / 4);
    }

    // How far it is to each cell, in eight directions and round all corners.
    std::vector<float> DistancesFrom(size_t start) const {
        std::vector<float> distances(cells.size(), INFINITY);
        // The shortest distance comes out first. A cell may wait in the queue several times;
        // entries that a shorter way has overtaken are skipped when they come out.
        std::priority_queue<std::pair<float, size_t>, std::vector<std::pair<float, size_t>>, std::greater<>> open;
        distances[start] = 0;
        open.emplace(0.0f, start);
        while (!open.empty()) {
            const auto [distance, index] = open.top();
            open.pop();
            if (distance > distances[index]) continue;
            const int x = static_cast<int>(index) % side, z = static_cast<int>(index) / side;
            const auto isFree = [&](int toX, int toZ) {
                return toX >= 0 && toZ >= 0 && toX < side && toZ < side && cells[Index(toX, toZ)];
            };
            for (int stepZ = -1; stepZ <= 1; ++stepZ)
                for (int stepX = -1; stepX <= 1; ++stepX) {
                    // A slanting step needs both cells beside it free, so the search can't slip
                    // between two pits that touch at a corner. Standing still passes too, but adds
                    // 0 and is never an improvement.
                    if (!isFree(x + stepX, z + stepZ) || !isFree(x + stepX, z) || !isFree(x, z + stepZ)) continue;
                    const size_t next = Index(x + stepX, z + stepZ);
                    // Cells are a quarter of a unit wide, so a straight step counts 0.25 and a
                    // slanting one 0.354. Roads count like meadows here.
                    const float total = distance + std::hypot(static_cast<float>(stepX), static_cast<float>(stepZ)) / 4;
                    if (total < distances[next]) distances[next] = total, open.emplace(total, next);
                }
        }
        return distances;
    }
};

TEST_F(PathTest, IsFoundWhereverCellsLeadToEachOtherAndHardlyLongerThanNeeded) {
    double length = 0, byCells = 0;
    for (uint64_t seed = 0; seed < 12; ++seed) {
        const Wilderness wilderness(seed);
        const NavMeshDataInstance instance = Add(Draw(0, 0, 3, 3, [&](int plane, const Vector2& point) {
            // The point is the middle of a cell, so times four it cuts down to the cell's own
            // number: 0.125 * 4 = 0.5 gives 0.
            return plane ? None : Value{wilderness.cells[Wilderness::Index(static_cast<int>(point.x * 4), static_cast<int>(point.y * 4))]};
        }));
        RandomGenerator random(seed);
        const auto anywhere = [&] { return static_cast<size_t>(random.Range(0, static_cast<int>(wilderness.cells.size()))); };
        size_t from = anywhere();
        while (!wilderness.cells[from]) from = anywhere();
        const std::vector<float> distances = wilderness.DistancesFrom(from);
        for (int i = 0; i < 100; ++i) {
            const size_t to = anywhere();
            const Vector3 start = Wilderness::MiddleOf(from), end = Wilderness::MiddleOf(to);
            SCOPED_TRACE(Format("{0}: {1} -> {2}", seed, start, end));
            // The target may be a pit. Then only this is checked, and the loop goes on with the
            // next one.
            EXPECT_EQ(IsGround(end), wilderness.cells[to] != None);
            if (!wilderness.cells[to]) continue;
            const Ref<NavMeshPath> path = New<NavMeshPath>();
            ASSERT_TRUE(NavMesh::CalculatePath(start, end, All, *path));
            // A partial path also counts as found, so the status has to tell whether the cells
            // lead there at all.
            EXPECT_EQ(path->status, distances[to] < INFINITY ? NavMeshPath::Complete : NavMeshPath::Partial);
            float sum = 0;
            for (size_t corner = 1; corner < path->corners.size(); ++corner) {
                NavMeshHit hit;
                // Between two corners the way has to be clear, or the path would cut through a
                // pit.
                EXPECT_FALSE(NavMesh::Raycast(path->corners[corner - 1], path->corners[corner], hit, All)) << corner;
                sum += Maths::Distance(path->corners[corner - 1], path->corners[corner]);
            }
            // A partial path ends somewhere else, so its length can't be compared with the
            // distance to the target.
            if (path->status == NavMeshPath::Partial) continue;
            EXPECT_LE(sum, distances[to] * 1.2f);
            length += sum, byCells += distances[to];
        }
        // Has to go before the next seed: where new data has no area, the old ground would show
        // through.
        NavMesh::RemoveNavMeshData(instance);
    }
    // In eight directions a way at 22.5 degrees is 1.082 times as long as the straight one, and
    // 1.055 times on average over all directions. 1 / 1.055 is 0.948, so the limit leaves less
    // than one percent to spare.
    EXPECT_LT(length, byCells * 0.955) << "the best way is some 5 % shorter than one in eight directions";
}

// The last stretch of some of these ways grazes a corner.
TEST_F(PathTest, NeverLeadsThroughHouses) {
    Add(Meadows(0, 0, 3, 3));
    for (uint64_t seed = 0; seed < 24; ++seed) {
        RandomGenerator random(seed);
        const auto anywhere = [&] { return Vector2{random.Range(0.0f, 48.0f), random.Range(0.0f, 48.0f)}; };
        std::vector<Ref<SceneObject>> houses;
        for (int i = 0; i < 25; ++i) {
            const Vector2 from = anywhere(), way = {random.Range(-5.0f, 5.0f), random.Range(-5.0f, 5.0f)};
            // The objects are kept so that this seed's houses can be taken away at the end of the
            // round.
            houses.push_back(MakeWall(from, from + way, random.Range(2.0f, 5.0f)).sceneObject);
        }
        for (int i = 0; i < 2500; ++i) {
            const Vector2 from = anywhere(), to = anywhere();
            const Ref<NavMeshPath> path = New<NavMeshPath>();
            // A place deep inside a house may have no ground near it, and then there is no path to
            // check.
            if (!NavMesh::CalculatePath(OnGround(from.x, from.y), OnGround(to.x, to.y), All, *path)) continue;
            for (size_t corner = 1; corner < path->corners.size(); ++corner) {
                const Vector3 &start = path->corners[corner - 1], &end = path->corners[corner];
                NavMeshHit hit;
                // A stopped ray alone is no failure, since it may only graze a corner. The stretch
                // is then followed in hundredths, and it fails only where no ground lies within
                // 0.05, a fifth of a cell.
                if (!NavMesh::Raycast(start, end, hit, All)) continue;
                for (float part = 0; part < 1; part += 0.01f)
                    if (!NavMesh::SamplePosition(Maths::Lerp(start, end, part), hit, 0.05f, All)) {
                        ADD_FAILURE() << Format("{0} {1}: {2} -> {3}", seed, i, start, end);
                        break;
                    }
            }
        }
        // Gone at once, so that the next seed starts on open ground.
        for (const auto& house : houses) DestroyNow(house.Get());
    }
}

} // namespace
