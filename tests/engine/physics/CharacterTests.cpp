#include "PhysicsTest.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CharacterController.h"

using namespace Engine;

namespace {

class CharacterTest : public PhysicsTest {
protected:
    CharacterController& hero = Make<CharacterController>({0, 1, 0}, "hero");

    CharacterTest() { MakeBlock({0, -0.5f, 0}, {100, 1, 100}); }

    static Transform& MakeBlock(const Vector3& position, const Vector3& size, const Vector3& angles = {}) {
        BoxCollider& block = Make<BoxCollider>(position, "block");
        block.SetSize(size);
        block.transform->SetEulerAngles(angles);
        return *block.transform;
    }
    // So many metres at 4 a second, falling meanwhile. All contacts on the way.
    int Walk(const Vector3& direction, float way) {
        int contacts = 0;
        for (int i = 0; i < static_cast<int>(way / 0.08f); ++i) {
            Frame::Run();
            contacts |= hero.Move(direction * 0.08f + Vector3{0, -0.1f, 0});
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
    EXPECT_EQ(Walk((Vector3::right + Vector3::forward).Normalized(), 8), CharacterController::Below | CharacterController::Sides);
    EXPECT_NEAR(Position().x, 3, 1e-3f);
    EXPECT_GT(Position().z, 5) << "it slides along";
    EXPECT_NEAR(Position().y, 1, 1e-3f);

    MakeBlock(Position() + Vector3{0, 2, 0}, {1, 1, 1});
    EXPECT_EQ(hero.Move({0, 3, 0}), CharacterController::Above);
    EXPECT_NEAR(Position().y, 1.5f, 1e-3f);
}

TEST_F(CharacterTest, ClimbsStairsAndSlopesThatAreNotTooSteep) {
    for (int i = 0; i < 8; ++i)
        MakeBlock({2.5f + 0.5f * static_cast<float>(i), 0.125f + 0.125f * static_cast<float>(i), 0},
                  {0.5f, 0.25f + 0.25f * static_cast<float>(i), 4});
    MakeBlock({8, 1, 0}, {4, 2, 4});
    Walk(Vector3::right, 7.5f);
    EXPECT_NEAR(Position().y, 3, 0.02f) << "eight steps of 0.25";
    Walk(Vector3::left, 8);
    EXPECT_NEAR(Position().y, 1, 1e-3f);

    for (const float degrees : {31.0f, 61.0f}) {
        hero.transform->SetPosition({0, 1, 20});
        Transform& slope = MakeBlock({12, 0, 20}, {20, 0.2f, 10}, {0, 0, degrees});
        slope.SetPosition({2 + 10 * std::cos(degrees * Maths::degreesToRadians), 10 * std::sin(degrees * Maths::degreesToRadians), 20});
        const int contacts = Walk(Vector3::right, 6);
        if (degrees < 45) {
            EXPECT_GT(Position().y, 2.5f);
        } else {
            EXPECT_LT(Position().y, 1.1f);
            EXPECT_TRUE(contacts & CharacterController::Sides);
        }
        DestroyNow(slope.sceneObject);
    }
    MakeBlock({2, 0, -20}, {1, 1, 4}); // too high by 0.2
    hero.transform->SetPosition({0, 1, -20});
    Walk(Vector3::right, 4);
    EXPECT_NEAR(Position().x, 1, 1e-3f);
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
    EXPECT_GT(Maths::Distance(crate.GetPosition(), Position()), 0.9f) << "others meet it, too";
}

} // namespace
