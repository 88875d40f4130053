/*
 * Checks the ways over a navigation mesh: searches, straight lines, places around a point, cell
 * types, and meshes, links and walls added at run time. NavMeshFindWay is used through static
 * calls that share one last way and whatever has been added, so the fixture draws the same meadow
 * for each test and clears up after it. It also collects the log messages, since some tests check
 * what is reported and how often.
 */
#include "world/navigation/NavMeshFindWay.h"

#include "core/scene/GameLayers.h"
#include "engine/navigation/NavigationTest.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/platform/Debug.h"

using namespace Client;

namespace {

using Ways = NavMeshFindWay;

// A meadow from 0 to 32 with a house from 12 to 20 along both axes, on whose flat roof one can stand, too.
struct WayTest : AI::NavigationTest {
    // Static, as the listener is a plain function without a fixture. It outlives a test and is
    // therefore emptied for each.
    static inline std::vector<std::string> errors;

    WayTest() {
        // Each plane keeps its own part: the one for buildings gets the roof inside the house, the
        // other the meadow around it, and the rest stays empty.
        Add(Draw(0, 0, 2, 2, [](int plane, const Vector2& point) {
            const bool isHouse = std::abs(point.x - 16) < 4 && std::abs(point.y - 16) < 4;
            return isHouse == (plane == Buildings) ? isHouse ? Roof : Meadow : None;
        }));
        // Emptied after the drawing and before listening, so that messages from either do not
        // count.
        errors.clear();
        Debug::messageReceived += &Listen;
    }
    ~WayTest() override {
        Debug::messageReceived -= &Listen;
        // Walls, links and meshes added by a test would otherwise reach the next one.
        Ways::ClearAll();
    }
    static void Listen(const std::string& text, const std::string&, LogType) { errors.push_back(text); }

    static std::vector<Vector2> Path() {
        std::vector<Vector2> points(Ways::GetPathLenth());
        for (int i = 0; i < Ways::GetPathLenth(); ++i) Ways::GetPathPoint(i, points[i].x, points[i].y);
        return points;
    }
    static void ExpectNear(const Vector2& point, const Vector2& place, float distance = 0.02f) {
        EXPECT_LT(Maths::Distance(point, place), distance) << Format("{0}", point);
    }
};

TEST_F(WayTest, LeadsRoundAHouse) {
    EXPECT_FALSE(Ways::IsWayLine(16, 5, 17, 27, 0));
    ASSERT_TRUE(Ways::FindWay(16, 5, 17, 27, 0, true));
    const std::vector<Vector2> path = Path();
    // Here the start is the first point of the path, unlike in the grid.
    ASSERT_EQ(path.size(), 4u);
    ExpectNear(path[0], {16, 5});
    // The goal lies a little to the right of the middle, so the way passes the right corners of
    // the house. How close it comes to them is left open within 0.3.
    ExpectNear(path[1], {20, 12}, 0.3f);
    ExpectNear(path[2], {20, 20}, 0.3f);
    ExpectNear(path[3], {17, 27});
    for (size_t i = 1; i < path.size(); ++i) EXPECT_TRUE(Ways::IsWayLine(path[i - 1].x, path[i - 1].y, path[i].x, path[i].y, 0));
    float x, z;
    EXPECT_THROW(Ways::GetPathPoint(4, x, z), std::out_of_range);

    EXPECT_TRUE(Ways::IsWayLine(13, 13, 19, 19, 1)) << "on the roof";
    EXPECT_TRUE(Ways::FindWay(16, 5, 11.6f, 16, 0, true));
    // This goal is 0.4 inside the wall at x 12. As a start the same point is refused below, and
    // the path stays as it was.
    EXPECT_TRUE(Ways::FindWay(16, 5, 12.4f, 16, 0, true)) << "an end may lie a little beside the ground";
    const size_t corners = Path().size();
    EXPECT_FALSE(Ways::FindWay(12.4f, 16, 16, 5, 0, true));
    EXPECT_TRUE(corners > 0 && Path().size() == corners) << "somebody may be on the last way";
}

TEST_F(WayTest, ASceneWithoutGroundIsToldOnce) {
    // Takes the mesh away, so that the queries find no ground at all.
    AI::NavMesh::Forget();
    SceneManager::GetActiveScene().SetName("Sea");
    float x, z;
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(Ways::FindWay(16, 5, 17, 5, 0, true));
        EXPECT_FALSE(Ways::GetWalkablePosByXZ(16, 5, 3, 0, x, z));
    }
    // Four failed queries have left a single message.
    EXPECT_EQ(errors, std::vector<std::string>{
                          R"([NavMesh]nobody can walk in the scene Sea, as its settings lack "navMesh": { "bake": "NavMesh" })"});
}

// What a stick does: as far as it is free, and before a wall along it.
Vector2 Push(const Vector2& from, const Vector2& way) {
    // Gives how far one can go from here along a part of the way, as a vector.
    const auto reach = [&](const Vector2& part) {
        Vector2 end;
        Ways::GetLineEndXY(from.x, from.y, from.x + part.x, from.y + part.y, 0, end.x, end.y);
        return end - from;
    };
    Vector2 free = reach(way);
    // If less than half of the way is free, each axis is tried alone and the longer result wins:
    // before a wall above, a push of (0.5, 1) becomes one to the right. A step is at most 0.1
    // long.
    if (free.Magnitude() < way.Magnitude() / 2)
        for (const Vector2& part : {Vector2{way.x, 0}, Vector2{0, way.y}})
            if (const Vector2 aside = reach(part); aside.Magnitude() > free.Magnitude()) free = aside;
    return from + Maths::ClampMagnitude(free, 0.1f);
}

TEST_F(WayTest, AStickSlidesAlongWalls) {
    Vector2 hero = {14, 5};
    bool hasSlid = false;
    for (int frame = 0; frame < 250; ++frame) {
        const Vector2 next = Push(hero, {0.5f, 1});
        ASSERT_TRUE(Ways::PrecisePointCheck(next.x, next.y, 0)) << Format("{0}", next);
        // A slide shows near the wall at y 12 as a step to the right at the same height.
        hasSlid |= hero.y > 11 && next.x > hero.x && std::abs(next.y - hero.y) < 0.001f;
        hero = next;
    }
    EXPECT_TRUE(hasSlid);
    // The house ends at y 20, so the hero must have left the wall at its corner and walked past
    // it.
    EXPECT_GT(hero.y, 20) << "round the corner and on";
}

TEST_F(WayTest, StraightWaysEndBeforeWalls) {
    Vector2 end;
    Ways::GetLineEndXY(16, 5, 16, 10, 0, end.x, end.y);
    ExpectNear(end, {16, 10});
    // The line ends 0.1 before the wall at y 12.
    Ways::GetLineEndXY(16, 5, 16, 27, 0, end.x, end.y);
    ExpectNear(end, {16, 11.9f});
    Ways::GetLineEndXY(16, 16, 16, 27, 0, end.x, end.y);
    ExpectNear(end, {16, 16}); // it starts in the house
    // The second query takes the target if one can stand there, whatever lies between; with the
    // target in the house it gives the start.
    Ways::GetLineEndXY2(16, 5, 16, 27, 0, end.x, end.y);
    ExpectNear(end, {16, 27});
    Ways::GetLineEndXY2(16, 5, 16, 16, 0, end.x, end.y);
    ExpectNear(end, {16, 5});

    float range;
    // Ends 3 before the target, at 15 - 3.
    Ways::GetTargetXY(5, 5, 5, 15, 3, 0, end.x, end.y, range);
    ExpectNear(end, {5, 12});
    EXPECT_EQ(range, 3);
    // Seen from the target at y 10, 3 back towards the start would be 13, inside the house. So it
    // ends before the wall at 11.9, and the range is the 1.9 that is left.
    Ways::GetTargetXY(16, 27, 16, 10, 3, 0, end.x, end.y, range); // the wall is nearer
    ExpectNear(end, {16, 11.9f});
    EXPECT_NEAR(range, 1.9f, 0.02f);

    // The place is random, so several draws are needed to show that it stays between the start and
    // the wall.
    for (int i = 0; i < 20; ++i) {
        Ways::GetRandomValidByRay(16, 5, 16, 27, 0, end.x, end.y);
        EXPECT_TRUE(end.x == 16 && end.y >= 5 && end.y < 12) << Format("{0}", end);
    }
}

TEST_F(WayTest, FindsPlacesAroundAPoint) {
    Vector2 place;
    // The edge of the house is 0.3 away, within the range of 0.5. From y 13 it is 1 away, and then
    // the point comes back unchanged.
    EXPECT_TRUE(Ways::GetWalkablePosByXZ(16, 12.3f, 0.5f, 0, place.x, place.y));
    ExpectNear(place, {16, 12});
    EXPECT_FALSE(Ways::GetWalkablePosByXZ(16, 13, 0.5f, 0, place.x, place.y));
    EXPECT_EQ(place, (Vector2{16, 13}));
    EXPECT_TRUE(Ways::GetWalkablePosAround(16, 13, 0, 5, 0, place.x, place.y));
    ExpectNear(place, {16, 12});
    // The walls are 4 away from the middle of the house, further than the 3 allowed.
    EXPECT_FALSE(Ways::GetWalkablePosAround(16, 16, 0, 3, 0, place.x, place.y));
    EXPECT_EQ(place, (Vector2{16, 16}));
    for (int i = 0; i < 20; ++i) {
        // The ring from 3 to 6 lies partly in the house, so places there must be passed over.
        EXPECT_TRUE(Ways::GetRandomPosAround(16, 16, 3, 6, 0, place.x, place.y));
        EXPECT_TRUE(Ways::PrecisePointCheck(place.x, place.y, 0));
    }
    // Finding no place is not an error and leaves no message.
    EXPECT_EQ(errors, std::vector<std::string>());

    // Equal limits are refused here, too, with the message about a larger minimum.
    EXPECT_FALSE(Ways::GetRandomPosAround(5, 5, 3, 3, 0, place.x, place.y));
    EXPECT_FALSE(Ways::GetRandomPosAround(5, 5, -1, 3, 0, place.x, place.y));
    EXPECT_FALSE(Ways::GetWalkablePosAround(5, 5, 1, -3, 0, place.x, place.y));
    // Here the limits are the wrong way round; that is reported, but a place at the distance of 3
    // is found all the same.
    EXPECT_TRUE(Ways::GetWalkablePosAround(5, 5, 3, 1, 0, place.x, place.y));
    ExpectNear(place, {5, 8});
    EXPECT_EQ(errors, (std::vector<std::string>{
                          "[NavMeshFindWay] GetRandomPosAround has a larger minDelta than maxDelta!",
                          "[NavMeshFindWay] GetRandomPosAround has a range less than 0!",
                          "[NavMeshFindWay] GetWalkablePosAround has a range less than 0!",
                          "[NavMeshFindWay] GetWalkablePosAround has a larger minDelta than maxDelta! Min = 3, Max = 1!",
                      }));
}

TEST_F(WayTest, FindsGroundOfATypeInRings) {
    const auto make = [](int layer, const Vector3& place, float size) {
        const Ref<SceneObject> object = SceneObject::Make("ground");
        object->transform->SetPosition(place);
        object->layer = layer;
        object->AddComponent<BoxCollider>()->SetSize({size, 1, size});
        return object;
    };
    make(GameLayers::Walkable, {0, 0, 0}, 50);
    // One water area is at a distance of 4 and the other at 8, on opposite sides, so the sign of x
    // tells which was found.
    for (const float x : {4.0f, -8.0f})
        make(GameLayers::NavAreaType, {x, 1, 0}, 1)->AddComponent<NavColliderType>()->cellType = GroundType::Water;
    // x is rounded, as a hit may lie anywhere on a box of width 1.
    const auto find = [](int type, int findType, int round) {
        Vector2 place;
        const bool isFound = Ways::GetAroundByCellType(0, 0, 1, type, findType, round, 0, place.x, place.y);
        return std::pair(isFound, std::lround(place.x));
    };
    constexpr int walkable = 1, water = 4;
    // Round 0 looks at the point itself, which is meadow and not water.
    EXPECT_EQ(find(walkable, 1, 0), std::pair(true, 0l));
    EXPECT_EQ(find(water, 1, 0), std::pair(false, 0l));
    EXPECT_EQ(find(water, 1, 1), std::pair(false, 0l));
    // Within four rounds both areas are in reach: findType 1 gives the nearer one, 2 the further
    // one.
    EXPECT_EQ(find(water, 1, 4), std::pair(true, 4l));
    EXPECT_EQ(find(water, 2, 4), std::pair(true, -8l));
}

TEST_F(WayTest, LooksNoFurtherThanThereIsGround) {
    constexpr int most = std::numeric_limits<int>::max();
    Vector2 place;
    // The meadow is 32 wide, so nothing on it is 100 away from x 16. The huge value and the one
    // that is no number must end quickly as well, though the range would allow billions of rings.
    for (const float x : {16.0f, 1e30f, std::numeric_limits<float>::quiet_NaN()}) {
        EXPECT_FALSE(Ways::GetWalkablePosAround(x, 16, 100, most, 0, place.x, place.y));
        EXPECT_FALSE(Ways::GetRandomPosAround(x, 16, 100, most, 0, place.x, place.y));
        EXPECT_FALSE(Ways::GetAroundByCellType(x, 16, 0.5f, static_cast<int>(GroundType::Water), 2, most, 0, place.x, place.y));
    }
    // From far outside the nearest place is the left edge of the meadow.
    EXPECT_TRUE(Ways::GetWalkablePosAround(-1000, 5, 0, most, 0, place.x, place.y));
    ExpectNear(place, {0, 5});
    EXPECT_TRUE(Ways::GetRandomPosAround(-1000, 5, 0, most, 0, place.x, place.y));
    EXPECT_TRUE(Ways::PrecisePointCheck(place.x, place.y, 0));

    const Ref<SceneObject> pond = SceneObject::Make("pond");
    pond->transform->SetPosition({300, 0, 0});
    pond->layer = GameLayers::NavAreaType;
    pond->AddComponent<BoxCollider>()->SetSize({20, 1, 20});
    pond->AddComponent<NavColliderType>()->cellType = GroundType::Water;
    // The pond reaches from x 290 to 310, so the nearest water is at its left edge and the
    // furthest at its right one.
    for (const auto& [findType, x] : {std::pair(1, 290.0f), std::pair(2, 310.0f)}) {
        EXPECT_TRUE(Ways::GetAroundByCellType(0, 0, 1, static_cast<int>(GroundType::Water), findType, most, 0, place.x, place.y));
        EXPECT_NEAR(place.x, x, 2);
    }
}

TEST_F(WayTest, WhatIsAddedGoesByItsHandleOrWithAll) {
    const auto isFree = [] { return Ways::IsWayLine(5, 5, 5, 25, 0); };
    // The wall covers x 0 to 8 and y 14 to 15 and so crosses the line at x 5. Its corners may come
    // in either order, as the one set further down shows.
    const auto wall = Ways::SetBlockWall(8, 15, 0, 14);
    EXPECT_FALSE(isFree());
    Ways::RemoveBlockWall(wall);
    EXPECT_TRUE(isFree());
    // Removing a handle twice does no harm; the same holds for links.
    Ways::RemoveBlockWall(wall);

    const Ref<AI::NavMeshData> island = Meadows(4, 0, 1, 1); // from 64 on
    const auto data = Ways::AddNavMeshData(*island);
    AI::NavMeshLinkData bridge;
    // The heights are far off the ground on purpose: the ends still find it below or above them.
    bridge.startPosition = {30, 99, 5}, bridge.endPosition = {66, -99, 5};
    const auto link = Ways::AddNavMeshLink(bridge);
    // The last point is checked as well, since a way that was found may end beside the goal.
    const auto isReached = [] { return Ways::FindWay(5, 5, 70, 5, 0, true) && std::abs(Path().back().x - 70) < 0.1f; };
    EXPECT_TRUE(isReached());
    Ways::RemoveMeshLink(link);
    Ways::RemoveMeshLink(link);
    EXPECT_FALSE(isReached());
    // This handle is dropped, so the link can go only with ClearAll.
    Ways::AddNavMeshLink(bridge);
    EXPECT_TRUE(isReached());

    Ways::SetBlockWall(0, 14, 8, 15);
    Ways::ClearAll();
    EXPECT_TRUE(isFree());
    EXPECT_FALSE(Ways::PrecisePointCheck(70, 5, 0));
    const auto next = Ways::AddNavMeshData(*island);
    // The old handle must not hit the mesh added after it, so handles may not be given out again.
    Ways::RemoveNavMeshData(data); // which is long gone
    EXPECT_TRUE(Ways::PrecisePointCheck(70, 5, 0));
    Ways::RemoveNavMeshData(next);
    EXPECT_FALSE(Ways::PrecisePointCheck(70, 5, 0));
}

} // namespace
