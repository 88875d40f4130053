/*
 * Builds a small world of box colliders and checks which heights, levels, points and cell types
 * Ground reads from it. The layer of a box decides how it counts, and the level passed to a query
 * decides which layers it looks at. The last test needs no colliders: it compares the navigation
 * area masks and heights that belong to each level.
 */
#include "world/navigation/Ground.h"

#include "core/scene/GameLayers.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/physics/colliders/BoxCollider.h"

using namespace Client;

namespace {

// What a height query gives where it finds no ground.
constexpr float none = -std::numeric_limits<float>::infinity();

// A meadow, a house with a flat roof, a safe square that hovers, and the sea without any ground.
struct GroundTest : PhysicsTest {
    // The size is the full one, so the top lies at middle.y + size.y / 2: the house at y 2 with a
    // height of 4 ends at 4.
    static BoxCollider& MakeBox(int layer, const Vector3& middle, const Vector3& size) {
        BoxCollider& box = Make<BoxCollider>(middle);
        box.sceneObject->layer = layer;
        box.SetSize(size);
        return box;
    }
    GroundTest() {
        MakeBox(GameLayers::Walkable, {0, -1, 0}, {40, 2, 40});
        MakeBox(GameLayers::BigBuilding, {10, 2, 0}, {6, 4, 6});
        // It stands at x 29 to 31, beyond the meadow that ends at 20, so there is a roof here but
        // no ground below it.
        MakeBox(GameLayers::SmallBuilding, {30, 2, 0}, {2, 4, 2});
        MakeBox(GameLayers::Safety, {0, 8, 10}, {2, 2, 2});
    }
};

TEST_F(GroundTest, LevelsChooseWhatCounts) {
    // At x 10 the house stands on the meadow: level 0 gives the ground, 1 the roof and -1 the
    // higher of the two. Level 5 gives the ground again, and 3 finds the safe square with its top
    // at 9.
    EXPECT_EQ(Ground::GetWalkableHeight(10, 0, 0), 0);
    EXPECT_EQ(Ground::GetWalkableHeight(10, 0, 1), 4);
    EXPECT_EQ(Ground::GetWalkableHeight(10, 0, -1), 4);
    EXPECT_EQ(Ground::GetWalkableHeight(10, 0, 5), 0);
    EXPECT_EQ(Ground::GetWalkableHeight(0, 10, 3), 9);
    EXPECT_EQ(Ground::GetWalkableHeight(100, 0, -1), none);

    float walkable = 0, building = 0;
    Ground::GetHeightByLevel(10, 0, walkable, building);
    EXPECT_EQ((std::pair{walkable, building}), std::pair(0.0f, 4.0f));
    Ground::GetHeightByLevel(0, 0, walkable, building);
    EXPECT_EQ((std::pair{walkable, building}), std::pair(0.0f, none));

    EXPECT_EQ(Ground::GetWalkableLevel(10, 0), 1);
    EXPECT_EQ(Ground::GetWalkableLevel(0, 0), 0);
    // Without any ground the level is 0, the same as on the meadow.
    EXPECT_EQ(Ground::GetWalkableLevel(100, 0), 0);
}

TEST_F(GroundTest, PointsComeToTheGroundWhereThereIsOne) {
    EXPECT_EQ(Ground::GetGroundPoint({10, 7, 0}, 0), (Vector3{10, 0, 0}));
    // Level 0 does not take the roof for ground, so the point keeps its height.
    EXPECT_EQ(Ground::GetGroundPoint({30, 7, 0}, 0), (Vector3{30, 7, 0}));
    EXPECT_EQ(Ground::GetGroundPoint({30, 7, 0}, -2), (Vector3{30, 4, 0})); // a roof is better than nothing
    EXPECT_EQ(Ground::GetGroundPoint({10, 7, 0}, -2), (Vector3{10, 0, 0}));
}

TEST_F(GroundTest, StepsBelowABridgeStayOnTheGround) {
    // The top of the bridge is at 3 and its underside at 2.8; the rock is solid from 0 to 2. Both
    // begin at x -8, so steps between -7.9 and -8.1 cross their edge.
    MakeBox(GameLayers::Road, {-10, 2.9f, 0}, {4, 0.2f, 10}); // a bridge
    MakeBox(GameLayers::Walkable, {-10, 1, 10}, {4, 2, 6});   // a rock
    // The target takes the height of the start, so the result shows what GetNextPoint makes of it.
    const auto step = [](const Vector3& from, float x, float z) { return Ground::GetNextPoint(from, {x, from.y, z}, 0).y; };
    EXPECT_EQ(step({-7.9f, 0, 0}, -8.1f, 0), 0);
    EXPECT_EQ(step({-8.1f, 3, 0}, -8.2f, 0), 3) << "on the bridge";
    EXPECT_EQ(step({-8.1f, 3, 0}, -7.9f, 0), 0) << "off it";
    EXPECT_EQ(step({-7.9f, 0, 10}, -8.1f, 10), 2) << "nobody walks inside a rock";
    EXPECT_EQ(step({-100, 5, 0}, -100.1f, 0), 5) << "there is no ground";
}

TEST_F(GroundTest, CollidersTellWhatTheGroundIs) {
    EXPECT_EQ(Ground::GetCellType(0, 0, -1), GroundType::Walkable);
    // A place without a collider counts as a wall.
    EXPECT_EQ(Ground::GetCellType(100, 0, -1), GroundType::Block);
    BoxCollider& pond = MakeBox(GameLayers::NavAreaType, {0, 1, 0}, {2, 1, 2});
    pond.sceneObject->AddComponent<NavColliderType>()->cellType = GroundType::Water;
    EXPECT_EQ(Ground::GetCellType(0, 0, -1), GroundType::Water);
    // The pond reaches up to 1.5, but its layer only tells the type and does not raise the ground.
    EXPECT_EQ(Ground::GetWalkableHeight(0, 0, -1), 0);
}

TEST(WalkableLevels, HaveTheirAreasOfTheWays) {
    using Nav = NavMeshLayer;
    // Sets one bit for each area number.
    const auto mask = [](auto... areas) { return ((1 << areas) | ...); };
    const int ground = mask(Nav::walkable, Nav::water, Nav::road);
    EXPECT_EQ(Ground::GetNavByWalkableLevel(0, false), ground | mask(Nav::walkableJump));
    EXPECT_EQ(Ground::GetNavByWalkableLevel(1, false), mask(Nav::building, Nav::buildingJump));
    EXPECT_EQ(Ground::GetNavByWalkableLevel(-1, true), ground | mask(Nav::building));
    EXPECT_EQ(Ground::GetNavByWalkableLevel(-3, true), ground);
    EXPECT_EQ(Ground::GetNavHeightByLevel(-1), 0);
    EXPECT_EQ(Ground::GetNavHeightByLevel(2), -10);
}

} // namespace
