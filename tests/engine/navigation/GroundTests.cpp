/*
 * Checks which places count as ground once data, obstacles, links and scenes have come, moved or
 * gone. Tests draw tiles through NavigationTest, change something, and query again at once, so a
 * change has to show in the very next query. Missing turns the first tile into a set of barred
 * cells that can be compared with cells worked out by hand, and Hit turns a ray into text. The
 * last two tests feed in broken numbers and count allocations.
 */
#include "NavigationTest.h"

#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Routine.h"

#include "support/pictures/Allocations.h"

#include <set>

using namespace Engine;
using namespace Engine::AI;

namespace {

struct GroundTest : NavigationTest {
    // The cells of the first tile on which nobody stands.
    static std::set<std::pair<int, int>> Missing(int plane = Ground) {
        std::set<std::pair<int, int>> missing;
        // Asks at the middle of a cell, a quarter of a unit wide: 0.125, 0.375 and so on. IsGround
        // reaches only 0.001 far, so a neighbouring cell can't answer for a barred one.
        for (int z = 0; z < TileCells::side; ++z)
            for (int x = 0; x < TileCells::side; ++x)
                if (!IsGround(
                        {(static_cast<float>(x) + 0.5f) / 4, planeHeights[static_cast<size_t>(plane)], (static_cast<float>(z) + 0.5f) / 4}))
                    missing.emplace(x, z);
        return missing;
    }
    // Normal and distance appear only when the ray was stopped; otherwise the text is just the
    // place it reached.
    static std::string Hit(const Vector3& from, const Vector3& to, int mask = All) {
        NavMeshHit hit;
        const bool isStopped = NavMesh::Raycast(from, to, hit, mask);
        EXPECT_EQ(isStopped, hit.hit);
        return isStopped ? Format("{0} {1} {2:0.00}", hit.position, hit.normal, hit.distance) : Format("{0}", hit.position);
    }
};

TEST_F(GroundTest, AHundredPostsOnATileBarTheirOwnPlacesAndNoMore) {
    // Neighbours on all sides of the first tile, so that it is no edge of the world.
    Add(Meadows(-1, -1, 3, 3));
    RandomGenerator random(5);
    std::set<std::pair<int, int>> taken;
    std::vector<NavMeshObstacle*> posts;
    while (posts.size() < 100) {
        const int x = random.Range(0, TileCells::side), z = random.Range(0, TileCells::side);
        // A cell drawn twice is skipped, so the set and the posts stay equal in number.
        if (!taken.emplace(x, z).second) continue;
        const Ref<SceneObject> object = SceneObject::Make("post");
        // Off the middle, yet still inside the cell: in cells, a post reaches from 0.1 to 0.5 in x
        // and from 0.4 to 0.8 in z. Were it any wider, it could touch a neighbour and the sets
        // would differ.
        object->transform->SetPosition(OnGround((static_cast<float>(x) + 0.3f) / 4, (static_cast<float>(z) + 0.6f) / 4));
        posts.push_back(object->AddComponent<NavMeshObstacle>());
        posts.back()->shape = posts.size() % 2 ? NavMeshObstacleShape::Box : NavMeshObstacleShape::Capsule;
        posts.back()->size = {0.1f, 1, 0.1f}, posts.back()->radius = 0.05f;
        posts.back()->carving = true;
    }
    EXPECT_EQ(Missing(), taken);
    for (NavMeshObstacle* post : posts) post->SetEnabled(false);
    EXPECT_TRUE(Missing().empty());
}

TEST_F(GroundTest, ObstaclesTakeAwayWhatTheyTouchWhereverTheyAreNow) {
    Add(Draw(0, 0, 1, 1, [](int plane, const Vector2&) { return plane ? Roof : Meadow; }));
    // Its length runs along x from 2 to 5 and its thickness along z from 3.75 to 4.25. Times four,
    // that is cells 8 to 19 and 15 to 16, since an edge lying exactly on a border doesn't take the
    // next cell.
    NavMeshObstacle& box = MakeWall({2, 4}, {5, 4}, 0.5f);
    std::set<std::pair<int, int>> cells;
    const auto expect = [&](int lowX, int lowZ, int highX, int highZ) {
        cells.clear();
        for (int x = lowX; x <= highX; ++x)
            for (int z = lowZ; z <= highZ; ++z) cells.emplace(x, z);
        EXPECT_EQ(Missing(), cells);
    };
    expect(8, 15, 19, 16);
    EXPECT_TRUE(Missing(Buildings).empty()) << "it ends below them";
    // Only the middle moves and the length of 3 stays: x from 6.5 to 9.5 gives cells 26 to 37.
    box.transform->SetPosition(OnGround(8, 8));
    expect(26, 31, 37, 32);
    // The wall is turned, so its own z axis lies along the world's x: a length of 1 leaves cells
    // 30 to 33. A height of 40 now reaches the plane of buildings too.
    box.size.y = 40, box.size.z = 1;
    expect(30, 31, 33, 32);
    EXPECT_EQ(Missing(Buildings), cells);
    // The scale acts on the wall's own x axis, which lies along the world's z: 0.5 * 4 = 2 units,
    // from 7 to 9, hence cells 28 to 35.
    box.transform->SetLocalScale({4, 1, 1});
    expect(30, 28, 33, 35);
    box.carving = false;
    EXPECT_TRUE(Missing().empty());
    box.carving = true;
    // Carving is still on, so it is the inactive object alone that gives the ground back.
    box.sceneObject->SetActive(false);
    EXPECT_TRUE(Missing().empty());

    // As the outline of what slants and of what is round.
    box.sceneObject->SetActive(true);
    box.transform->SetLocalScale(Vector3::one);
    box.transform->SetRotation(Quaternion::Euler(0, 45, 0));
    box.size = {4, 1, 4};
    const size_t slanting = Missing().size();
    // A convex outline touches about as many cells as its area plus its extent in x and in z. The
    // square has 16 * 16 cells and its diagonal is 22.6 long, so about 256 + 2 * 22.6 = 301. The
    // 12 allows for where the outline happens to lie on the grid.
    EXPECT_NEAR(static_cast<double>(slanting), 16 * 16 + 4 * 8 * std::sqrt(2.0), 12);
    box.shape = NavMeshObstacleShape::Capsule;
    box.radius = 2;
    // The same count for a circle of radius 8 cells: 201 for the area and 16 for each of its two
    // extents, about 233.
    EXPECT_NEAR(static_cast<double>(Missing().size()), Maths::pi * 8 * 8 + 32, 12);
}

TEST_F(GroundTest, RaysStopAtTheFirstBorderOrAtAnAreaThatIsNotAllowed) {
    // Three tiles in a row, 48 by 16 units. Beyond x = 20 only the strip up to z = 8 is ground,
    // and beyond x = 40 that strip is road.
    Add(Draw(0, 0, 3, 1, [](int plane, const Vector2& point) {
        return plane || (point.x > 20 && point.y > 8) ? None : point.x > 40 ? Road : Meadow;
    }));
    // The normal points back at where the ray came from, and the distance is 20 - 5 = 15.
    EXPECT_EQ(Hit(OnGround(5, 10), OnGround(30, 10)), "(20.00, -10.00, 10.00) (-1.00, 0.00, 0.00) 15.00");
    EXPECT_EQ(Hit(OnGround(5, 5), OnGround(45, 5)), "(45.00, -10.00, 5.00)");
    // Without roads in the mask, the edge of the road stops the ray just as the end of the ground
    // would.
    EXPECT_EQ(Hit(OnGround(5, 5), OnGround(45, 5), ~MaskOf("Road")), "(40.00, -10.00, 5.00) (-1.00, 0.00, 0.00) 35.00");
    EXPECT_EQ(Hit(OnGround(5, 7), OnGround(5, 70)), "(5.00, -10.00, 16.00) (0.00, 0.00, -1.00) 9.00") << "the end of the world";
    EXPECT_EQ(Hit(OnGround(30, 8), OnGround(10, 8)), "(10.00, -10.00, 8.00)") << "along a border";
    // Ground ends at z = 8 here, so this start lies 0.9 beside it and the next one 1.1. The first
    // is moved onto the ground; the second finds none, and such a ray counts as not stopped and
    // reports its own end.
    EXPECT_EQ(Hit(OnGround(25, 8.9f), OnGround(25, 0)), "(25.00, -10.00, 0.00)") << "from the nearest ground";
    EXPECT_EQ(Hit(OnGround(25, 9.1f), OnGround(25, 12)), "(25.00, -10.00, 12.00)") << "there is none that near";
    EXPECT_EQ(Hit({5, 0, 10}, {30, 0, 10}), "(30.00, 0.00, 10.00)") << "at the height of buildings";
}

TEST_F(GroundTest, TheNearestPlaceIsMeasuredInSpace) {
    Add(Draw(0, 0, 2, 2, [](int plane, const Vector2& point) { return plane ? (point.x > 20 ? Roof : None) : Meadow; }));
    NavMeshHit hit;
    // The place lies 1 above the ground and 3 beside it, and the root of 1 + 9 is 3.16: a reach of
    // 3.2 finds it, 3.1 doesn't.
    EXPECT_TRUE(NavMesh::SamplePosition({10, -9, -3}, hit, 3.2f, All));
    EXPECT_EQ(Format("{0} {1} {2:0.00}", hit.position, hit.normal, hit.distance), "(10.00, -10.00, 0.00) (0.00, 1.00, 0.00) 3.16");
    EXPECT_EQ(hit.mask, MaskOf("Ground"));
    EXPECT_FALSE(NavMesh::SamplePosition({10, -9, -3}, hit, 3.1f, All));
    // The ground is 10 units straight below, while the nearest roof, at x = 20, is 11 units away
    // at the same height.
    EXPECT_TRUE(NavMesh::SamplePosition({9, 0, 5}, hit, 100, All));
    EXPECT_EQ(Format("{0}", hit.position), "(9.00, -10.00, 5.00)") << "below, not 11 units aside";
    // With only buildings in the mask the nearer ground no longer counts, and the reach may be
    // infinite.
    EXPECT_TRUE(NavMesh::SamplePosition({9, 0, 5}, hit, INFINITY, MaskOf("Building")));
    EXPECT_EQ(Format("{0}", hit.position), "(20.00, 0.00, 5.00)");
    EXPECT_EQ(NavMesh::GetAreaFromName("Lava"), -1);
}

TEST_F(GroundTest, DataMayBeMovedAndTurnedAndJoinsWhatItTouches) {
    Add(Meadows(0, 0, 1, 1));
    // Road on the half up to x = 8 and nothing on the rest, laid over the meadow that is already
    // there.
    const Ref<NavMeshData> island = Draw(0, 0, 1, 1, [](int plane, const Vector2& point) { return plane || point.x > 8 ? None : Road; });
    const NavMeshDataInstance instance = Add(island);
    EXPECT_TRUE(IsGround(OnGround(4, 4), MaskOf("Road"))) << "the last one counts";
    EXPECT_TRUE(IsGround(OnGround(12, 4), MaskOf("Ground"))) << "where it has an area";

    // The height of 300 plays no part. The place falls onto whole cells: 3.1 * 4 = 12.4 becomes
    // 12, so the island begins at z = 3, as the corner of the path below shows.
    island->position = {16, 300, 3.1f};
    EXPECT_TRUE(IsGround(OnGround(4, 4), MaskOf("Ground")));
    EXPECT_EQ(Path(OnGround(4, 1), OnGround(23, 3.2f)), "= (4.0, 1.0) (16.0, 3.0) (23.0, 3.2)");
    // The 8 units of road now reach from z = 3 down to -5 and the 16 units along z run from x = 16
    // to 32. Hence the straight way at z = 1, and no more ground at z = 4.
    island->rotation = Quaternion::Euler(0, 90, 0); // its x axis leads to -z now
    EXPECT_EQ(Path(OnGround(4, 1), OnGround(31, 1)), "= (4.0, 1.0) (31.0, 1.0)");
    EXPECT_FALSE(IsGround(OnGround(20, 4)));
    NavMesh::RemoveNavMeshData(instance);
    EXPECT_FALSE(IsGround(OnGround(20, 1)));
    EXPECT_FALSE(instance.IsValid());
    // Removing a second time is allowed and mustn't take away the meadow that was added first.
    NavMesh::RemoveNavMeshData(instance);
    EXPECT_TRUE(IsGround(OnGround(4, 4)));

    island->position = {};
    const NavMeshDataInstance again = Add(island);
    // Ending the data object, without removing the instance, must make the instance invalid as
    // well.
    Objects::End(*island);
    EXPECT_TRUE(IsGround(OnGround(4, 4), MaskOf("Ground")));
    EXPECT_FALSE(again.IsValid());
}

// With its links.
TEST_F(GroundTest, AScenesOwnDataComesAndGoesWithIt) {
    // Stands in for stored scenes: Open hands back a function that builds the settings with their
    // ground. That function keeps its own copy of the name, since Open only gets a reference.
    struct Source final : SceneManager::Source {
        std::string NameOf(int) override { return ""; }
        Ref<AsyncOperation> Prepare(const std::string&) override { return nullptr; }
        Read Open(const std::string& name) override {
            return {name, [name] {
                        const Ref<RenderSettings> settings = New<RenderSettings>();
                        const float x = name == "East" ? 160 : 0;
                        settings->navMesh = Meadows(static_cast<int>(x) / 16, 0, 1, 1);
                        // East begins at 160 and West ends at 16. The link leads from East to
                        // West, so the path below, from West to East, uses it backwards.
                        if (name == "East") static_cast<NavMeshData&>(*settings->navMesh).links = {{OnGround(x, 5), OnGround(16, 5)}};
                        return Content{{}, settings};
                    }};
        }
    } source;
    SceneManager::SetSource(&source);
    SceneManager::LoadScene("West", LoadSceneMode::Additive);
    EXPECT_TRUE(IsGround(OnGround(5, 5)));
    SceneManager::LoadScene("East", LoadSceneMode::Additive);
    EXPECT_EQ(Path(OnGround(5, 5), OnGround(170, 5)), "= (5.0, 5.0) (16.0, 5.0) (160.0, 5.0) (170.0, 5.0)");
    SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName("West"));
    // The unloading was only asked for above; it has to be carried out before the ground is
    // checked.
    SceneManager::UnloadWaiting();
    EXPECT_FALSE(IsGround(OnGround(5, 5)));
    EXPECT_TRUE(IsGround(OnGround(165, 5)));
    // The source is a local of this test, so the manager must not keep a pointer to it.
    SceneManager::SetSource(nullptr);
}

// Data is downloaded, and scripts may compute nonsense.
TEST_F(GroundTest, DamagedDataIsToldAndNothingElse) {
    // Static, so that the listener below needs no capture. It keeps its value between runs in one
    // process, hence the reset.
    static int errors;
    errors = 0;
    const auto count = [](const std::string&, const std::string&, LogType type) { errors += type == LogType::Error; };
    Debug::messageReceived += count;
    Add(Meadows(0, 0, 1, 1));
    // Adds broken data two tiles wide over one good tile. The good tile must stay, nothing of the
    // second tile may become ground, and the number of errors logged comes back.
    const auto damage = [&](void (*change)(NavMeshData&)) {
        const Ref<NavMeshData> data = Meadows(0, 0, 2, 1);
        change(*data);
        errors = 0;
        Add(data);
        EXPECT_TRUE(IsGround(OnGround(5, 5)));
        EXPECT_FALSE(IsGround(OnGround(20, 5)));
        return errors;
    };
    // Draw writes whole multiples of a tile's side, so a start at 1 lies on no tile border.
    EXPECT_EQ(damage([](NavMeshData& data) { data.x = 1; }), 1);
    // The product is 2 to the power of 60, too large for an int, so the size has to be refused
    // before anything is reserved for it.
    EXPECT_EQ(damage([](NavMeshData& data) { data.width = 1 << 30, data.height = 1 << 30; }), 1);
    EXPECT_EQ(damage([](NavMeshData& data) { data.height = -1; }), 1);
    // The lowest int is a multiple of 64 and so lies on a tile border; it has to be refused for
    // its range.
    EXPECT_EQ(damage([](NavMeshData& data) { data.x = -2147483648; }), 1);
    EXPECT_EQ(damage([](NavMeshData& data) { data.cells.pop_back(); }), 1);
    EXPECT_EQ(damage([](NavMeshData& data) { data.cells.push_back(0); }), 1);
    EXPECT_EQ(damage([](NavMeshData& data) { data.cells[0] = 200; }), 1);
    EXPECT_EQ(damage([](NavMeshData& data) { data.cells[2] = 1; }), 1) << "a cell too much";
    EXPECT_EQ(damage([](NavMeshData& data) { data.cells[4] = 8; }), 1) << "no such area";
    EXPECT_EQ(damage([](NavMeshData& data) { data.cells.clear(); }), 0) << "nothing yet";

    errors = 0;
    const float nothing = std::numeric_limits<float>::quiet_NaN();
    const Ref<NavMeshData> lost = Meadows(0, 0, 1, 1);
    lost->position = {nothing, 0, INFINITY}, lost->rotation = {nothing, 0, 0, 0};
    lost->links = {{{nothing, 0, 0}, {}}, {OnGround(1, 1), OnGround(INFINITY, 0)}, {OnGround(1, 1), OnGround(2, 2), INFINITY}};
    // Area 77 has no bit in an int mask.
    lost->links.push_back({OnGround(1, 1), OnGround(9, 9), 0, 0, true, 77});
    Add(lost);
    MakeWall({nothing, 0}, {3, 3});
    MakeWall({3, 3}, {INFINITY, 4});
    // Absurdly long but finite, so this wall counts: it takes the cells from z = 8.75 on, which is
    // why the path below ends at 8.8.
    MakeWall({-1e9f, 9}, {1e9f, 9});
    for (const float x : {nothing, INFINITY, -INFINITY, 1e30f, -3e9f}) {
        EXPECT_EQ(Path(OnGround(5, 5), OnGround(x, 5)), "-");
        NavMeshHit hit;
        EXPECT_FALSE(NavMesh::SamplePosition(OnGround(x, x), hit, 10, All));
        EXPECT_FALSE(NavMesh::SamplePosition({x, x, x}, hit, nothing, All));
        // The result isn't looked at; the ray only has to come back.
        NavMesh::Raycast(OnGround(5, 5), OnGround(x, 5), hit, All);
    }
    EXPECT_EQ(Path(OnGround(5, 5), OnGround(5, 12)), "~ (5.0, 5.0) (5.0, 8.8)");
    EXPECT_EQ(errors, 2) << "both walls that have no place";
    Debug::messageReceived -= count;
}

TEST_F(GroundTest, QueriesOfAQuietWorldAllocateNothing) {
    Add(Meadows(0, 0, 8, 8));
    // Walls start in turn at the lower edge and at the upper one, leaving a gap of 40 units at the
    // other end. A way across has to swing up and down, which gives it its many corners.
    for (int i = 1; i < 20; ++i)
        MakeWall({static_cast<float>(i) * 6, i % 2 ? 0.0f : 40}, {static_cast<float>(i) * 6 + 2, i % 2 ? 88.0f : 128});
    const Ref<NavMeshPath> path = New<NavMeshPath>();
    const auto ask = [&] {
        NavMeshHit hit;
        NavMesh::Step();
        NavMesh::SamplePosition(OnGround(50, 50), hit, 5, All);
        NavMesh::Raycast(OnGround(1, 1), OnGround(120, 90), hit, All);
        NavMesh::CalculatePath(OnGround(1, 80), OnGround(125, 80), All, *path);
    };
    // The first round may allocate, for instance to build up the path's corners. Only the rounds
    // after it are counted.
    ask();
    EXPECT_GT(path->corners.size(), 20u);
    const size_t before = CountAllocations();
    for (int i = 0; i < 10; ++i) ask();
    EXPECT_EQ(CountAllocations(), before);
}

} // namespace
