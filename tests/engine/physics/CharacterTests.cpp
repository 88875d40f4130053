/*
 * Checks where a character controller ends up when it is moved against floors, walls, stairs,
 * slopes and rising ground. The fixture makes the hero and a wide floor, the Make functions build
 * obstacles from turned boxes, and Walk moves the hero in equal small moves while gathering the
 * contacts that Move returns. The expected places follow from the hero's shape, a capsule 2 m high
 * with a radius of 0.5.
 */
#include "PhysicsTest.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CharacterController.h"

#include <ctime>

using namespace Engine;

namespace {

class CharacterTest : public PhysicsTest {
protected:
    CharacterController& hero = Make<CharacterController>({0, 1, 0}, "hero");

    // Puts the floor's upper side at y = 0, so the hero, whose middle is 1 m above its foot,
    // stands at y = 1.
    CharacterTest() { MakeBlock({0, -0.5f, 0}, {100, 1, 100}); }

    static void MakeBlock(const Vector3& position, const Vector3& size, const Vector3& angles = {}) {
        BoxCollider& block = Make<BoxCollider>(position, "block");
        block.SetSize(size);
        block.transform->SetEulerAngles(angles);
    }
    // Eight steps from x = 2 on, and a platform.
    static void MakeStairs(float z, float height, float depth) {
        for (float i = 1; i <= 9; ++i) {
            // The ninth block is the platform, as high as the eighth step. With height 0.25 and
            // depth 0.5 the third step reaches from x = 3 to 3.5 with its top at 0.75, and the
            // platform begins at x = 6.
            const float length = i < 9 ? depth : 20, top = height * std::min(i, 8.0f);
            MakeBlock({2 + depth * (i - 1) + length / 2, top / 2, z}, {length, top, 4});
        }
    }
    // Its upper side begins at x = 2, on the ground.
    static void MakeSlope(float z, float degrees) {
        // The vector leads from the block's upper left edge to its centre and is turned along with
        // it, which keeps that edge at x = 2 and y = 0 at any angle.
        MakeBlock(Vector3{2, 0, z} + Quaternion::Euler(0, 0, degrees) * Vector3{10, -5, 0}, {20, 10, 4}, {0, 0, degrees});
    }
    // So many metres, falling meanwhile. All contacts on the way.
    int Walk(const Vector3& direction, float way, float step = 0.08f) {
        int contacts = 0;
        // The count is cut to whole moves, so the last part of a way may be missing: 1 m in moves
        // of 0.08 gives 12 moves and 0.96 m. The 0.3 m downwards in each move keep the hero on the
        // ground.
        for (int i = 0; i < static_cast<int>(way / step); ++i) {
            Frame::Run();
            contacts |= hero.Move(direction * step + Vector3{0, -0.3f, 0});
        }
        return contacts;
    }
    Vector3 Position() const { return hero.transform->GetPosition(); }
};

TEST_F(CharacterTest, StandsExactlyOnTheGroundAndIsHeldByWalls) {
    hero.transform->SetPosition({0, 3, 0});
    EXPECT_EQ(hero.Move({0, -1, 0}), 0);
    EXPECT_EQ(hero.Move({0, -5, 0}), CharacterController::Below);
    EXPECT_NEAR(Position().y, 1, 1e-4f);
    EXPECT_EQ(Walk(Vector3::right, 1), CharacterController::Below);
    EXPECT_NEAR(hero.GetVelocity().x, 4, 1e-3f);
    EXPECT_NEAR(Position().x, 0.96f, 1e-3f);

    MakeBlock({4, 2, 0}, {1, 4, 20});
    // The wall's face is at 3.5, so the hero is held at 3.5 - 0.5 = 3. The share along z goes on,
    // 8 * 0.707 = 5.66 m.
    EXPECT_EQ(Walk((Vector3::right + Vector3::forward).Normalized(), 8), CharacterController::Below | CharacterController::Sides);
    EXPECT_NEAR(Position().x, 3, 1e-3f);
    EXPECT_GT(Position().z, 5) << "it slides along";
    EXPECT_NEAR(Position().y, 1, 1e-3f);

    // The block's lower side is 1.5 m above the hero's middle and its head 1 m, which leaves 0.5 m
    // to rise.
    MakeBlock(Position() + Vector3{0, 2, 0}, {1, 1, 1});
    EXPECT_EQ(hero.Move({0, 3, 0}), CharacterController::Above);
    EXPECT_NEAR(Position().y, 1.5f, 1e-3f);
}

TEST_F(CharacterTest, GetsAsFarWithManySmallMovesAsWithFewLongOnes) {
    const struct {
        const char* name;
        void (*build)(float z);
        float height, end; // 0: it gets past everything
    } cases[] = {
        {"stairs", [](float z) { MakeStairs(z, 0.25f, 0.5f); }, 2},
        {"steep stairs", [](float z) { MakeStairs(z, 0.3f, 0.35f); }, 2.4f},
        {"a step too high",
         [](float z) {
             // The top is at 0.32, just above the 0.3 that the steep stairs show to be passable.
             // The round foot meets the edge 0.18 below its centre, so it stops sqrt(0.25 -
             // 0.0324) = 0.467 before x = 2.
             MakeBlock({6, 0, z}, {8, 0.64f, 4});
         },
         0, 1.533f},
        {"a plank",
         [](float z) {
             MakeBlock({2, 0, z}, {0.04f, 0.4f, 4});
         },
         0},
        {"a step at a wall",
         [](float z) {
             // The wall at 2.2 stops the hero at 1.7, with its foot resting on the step's edge.
             // That edge is 0.3 m ahead, so the foot's centre is 0.4 above its 0.25, at 0.65
             // instead of 0.5: a rise of 0.15.
             MakeBlock({3, 0, z}, {2, 0.5f, 4}), MakeBlock({4, 2, z}, {3.6f, 4, 4});
         },
         0.15f, 1.7f},
        {"rungs at a wall",
         [](float z) {
             // The rungs are a passable step apart, but there is no room to stand on them, so the
             // hero must not climb them like a ladder.
             for (const float y : {0.25f, 0.5f, 0.75f}) MakeBlock({3, y, z}, {2, 0.05f, 4});
             MakeBlock({4, 2, z}, {3.8f, 4, 4});
         },
         0, 1.5f},
        {"a step below a low ceiling",
         [](float z) {
             // The ceiling's lower side is at 2.1. On the step of 0.25 the hero would need 2.25,
             // so it has to stay in front.
             MakeBlock({6, 0, z}, {8, 0.5f, 4}), MakeBlock({6, 2.6f, z}, {12, 1, 4});
         },
         0, 1.567f},
        {"a step below a shelf",
         [](float z) {
             MakeBlock({6, 0, z}, {8, 0.5f, 4}), MakeBlock({6.01f, 1.25f, z}, {8, 0.02f, 4});
         },
         0, 1.567f},
        {"a slope of 31 degrees",
         [](float z) {
             // The wall at 7 stops the hero at 6.5. There the slope has risen by 4.5 * tan(31) =
             // 2.704, and the round foot touches it sideways, which adds 0.5 / cos(31) - 0.5 =
             // 0.083.
             MakeSlope(z, 31), MakeBlock({9, 0, z}, {4, 20, 4});
         },
         2.787f, 6.5f},
        {"a slope of 46 degrees", [](float z) { MakeSlope(z, 46); }, 0, 1.788f},
        {"a kerb on a slope",
         [](float z) {
             MakeSlope(z, 40), MakeBlock({4, 0, z}, {0.4f, 3.4f, 4}), MakeBlock({8, 0, z}, {4, 20, 4});
         },
         3.09f, 5.5f},
    };
    float z = -45;
    for (const auto& [name, build, height, end] : cases) {
        build(z);
        // The length of a move stands for the frame rate, which must not decide what can be
        // climbed.
        for (const float step : {0.53f, 0.13f, 0.03f, 0.007f}) {
            SCOPED_TRACE(std::string(name) + ", " + std::to_string(step));
            hero.transform->SetPosition({0, 1, z});
            Walk(Vector3::right, 10, step);
            EXPECT_NEAR(Position().y, 1 + height, 0.01f);
            if (end > 0) {
                EXPECT_NEAR(Position().x, end, 0.01f);
            } else {
                EXPECT_GT(Position().x, 7);
            }
            Walk(Vector3::left, 10, step);
            EXPECT_NEAR(Position().y, 1, 0.001f) << "and back";
        }
        z += 8;
    }
}

TEST_F(CharacterTest, GoesAlongAWallHoweverTheGroundLeans) {
    MakeBlock({0, 25, 5}, {100, 50, 10});
    BoxCollider& hill = Make<BoxCollider>({0, 20, 0});
    hill.SetSize({60, 0.1f, 60});
    for (const float degrees : {10.0f, 40.0f})
        for (const float turn : {-45.0f, 0.0f, 20.0f, 60.0f}) {
            hill.transform->SetEulerAngles({0, turn, degrees});
            hero.transform->SetPosition({0, 23, -0.5f});
            hero.Move({0, -9, 0});
            // Moves of 0.08 along x make 4 m in 50 of them. The 0.3 along z presses against the
            // wall at z = 0 and must cost nothing of that way.
            Walk({1, 0, 0.3f}, 4);
            EXPECT_NEAR(Position().x, 4, 0.01f) << "uphill by " << degrees << " degrees, turned by " << turn;
        }
}

TEST_F(CharacterTest, StandsOnWhatRisesBelowIt) {
    BoxCollider& lift = Make<BoxCollider>({0, 0, 0});
    lift.SetSize({40, 1, 40});
    for (const float degrees : {0.0f, 30.0f})
        for (const float rise : {0.01f, 0.1f, 0.4f}) { // a move
            lift.transform->SetEulerAngles({0, 0, degrees});
            lift.transform->SetPosition({0, 20, 0});
            hero.transform->SetPosition({0, 22, 0});
            hero.Move({0, -2, 0});
            const float height = Position().y;
            for (int i = 0; i < 50; ++i) {
                // No frame runs here, so Move itself has to lift the hero out of the ground that
                // has risen into it, by up to 0.4 m at once.
                lift.transform->Translate({0, rise, 0}, Space::World);
                EXPECT_EQ(hero.Move({0, -0.1f, 0}), CharacterController::Below);
            }
            EXPECT_NEAR(Position().y, height + 50 * rise, 0.01f) << degrees << " degrees, " << rise;
        }
}

TEST_F(CharacterTest, StaysInCornersAndOnRoughPlaces) {
    MakeBlock({3, 2, 0}, {1, 4, 20}), MakeBlock({0, 2, 3}, {20, 4, 1}, {0, 10, 0});
    Walk((Vector3::right + Vector3::forward).Normalized(), 12);
    const Vector3 corner = Position();
    Walk((Vector3::right + Vector3::forward).Normalized(), 4);
    EXPECT_NEAR(Maths::Distance(Position(), corner), 0, 0.01f);
    EXPECT_LT(corner.x, 2.01f);

    hero.transform->SetPosition({0, 0.97f, -10}); // a little in the ground
    hero.Move({0, -0.1f, 0});
    EXPECT_NEAR(Position().y, 1, 1e-3f);

    Rigidbody& crate = *Make<BoxCollider>({0, 5, -10}).sceneObject->AddComponent<Rigidbody>();
    Run(3);
    EXPECT_NEAR(Position().y, 1, 1e-3f);
    // A crate that fell through the hero would lie at y = 0.5, only half a metre from its middle.
    EXPECT_GT(Maths::Distance(crate.GetPosition(), Position()), 0.9f) << "others meet it, too";
}

// A frame must end, however scripts change a figure.
TEST_F(CharacterTest, AThinGiantMovesAtOnce) {
    hero.SetRadius(0.001f);
    // The height is 1e10 times the radius, so work that grew with this ratio would not end within
    // the second allowed.
    hero.SetHeight(1e7f);
    const std::clock_t start = std::clock(); // of the processor, which others use, too
    hero.Move({1, 0, 0});
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
}

} // namespace
