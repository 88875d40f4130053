/*
 * Checks poses in trees of transforms, the notes taken of changes, and the order of children.
 * Small trees are compared with values worked out by hand; long random runs are compared with a
 * slow, plain model, a product of matrices or a vector, that gets the same changes. The random
 * tests set their seed first, so a failure comes again at the same step.
 */
#include "SceneTest.h"

#include "engine/object/maths/Random.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"

using namespace Engine;

static void ExpectNear(const Vector3& a, const Vector3& b, float tolerance = 1e-4f) {
    EXPECT_LT(Maths::Distance(a, b), tolerance) << a.x << ' ' << a.y << ' ' << a.z << " / " << b.x << ' ' << b.y << ' ' << b.z;
}

struct TransformTest : SceneTest {
    static Transform* Make(Transform* parent = nullptr) { return SceneObject::Make("t", parent)->transform; }
};

TEST_F(TransformTest, WhatTurnsForHoursKeepsItsShape) {
    Transform* wheel = Make();
    // Rounding adds up over so many small turns. If the rotation's length drifted, the matrix
    // would begin to scale, and a unit vector would not come out with length 1.
    for (int frame = 0; frame < 500'000; ++frame) wheel->Rotate(0, 0.3f, 0);
    const Matrix4x4& world = wheel->LocalToWorld();
    EXPECT_NEAR(world.MultiplyVector(Vector3::right).Magnitude(), 1, 1e-5);
}

TEST_F(TransformTest, PosesFollowThoseAboveThem) {
    Transform *a = Make(), *b = Make(a), *c = Make(b);
    a->SetPosition({10, 0, 0});
    a->SetEulerAngles({0, 90, 0});
    a->SetLocalScale({2, 2, 2});
    b->SetLocalPosition({0, 0, 1});
    c->SetLocalPosition({0, 3, 0});
    // One step forward in a is doubled by its scale and turned by 90 degrees from z to x: 10 + 2 =
    // 12. The 3 upwards for c become 6 in the same way.
    ExpectNear(b->GetPosition(), {12, 0, 0});
    ExpectNear(c->GetPosition(), {12, 6, 0});
    ExpectNear(c->GetForward(), Vector3::right);
    ExpectNear(c->GetLossyScale(), {2, 2, 2});
    // The point lies 2 along world z from c. The turned x axis points to -z, and the scale halves
    // the way, which leaves -1 on x.
    ExpectNear(c->InverseTransformPoint({12, 6, 2}), {-1, 0, 0});
    ExpectNear(c->TransformDirection(Vector3::forward), Vector3::right);

    c->SetPosition({1, 2, 3});
    ExpectNear(c->GetPosition(), {1, 2, 3});
    c->SetRotation(Quaternion::identity);
    ExpectNear(c->GetUp(), Vector3::up);
    c->LookAt({1, 2, -5});
    ExpectNear(c->GetForward(), Vector3::back);
    // c looked to -z, so a quarter turn makes it look to -x. The step then goes along its own axes
    // and is 1 long in the world, not 2 as the parents' scale would make it.
    c->Rotate({0, 90, 0});
    c->Translate({0, 0, 1});
    ExpectNear(c->GetPosition(), {0, 2, 3});

    a->SetLocalScale(Vector3::zero);
    // Below a scale of 0 no local position leads to (5, 5, 5); the result has to be 0 instead of a
    // division by it.
    c->SetPosition({5, 5, 5});
    ExpectNear(c->GetLocalPosition(), Vector3::zero);
}

TEST_F(TransformTest, ANewParentKeepsThePoseIfAsked) {
    Transform *a = Make(), *b = Make(), *c = Make(b);
    a->SetPosition({1, 2, 3});
    a->SetEulerAngles({30, 40, 50});
    a->SetLocalScale({3, 3, 3});
    b->SetPosition({-7, 0, 2});
    b->SetEulerAngles({0, 70, 0});
    c->SetLocalPosition({1, 1, 1});
    const Vector3 position = c->GetPosition(), up = c->GetUp();
    // Without a second argument the world pose stays and the local one is computed anew; false
    // keeps the local values.
    c->SetParent(a);
    ExpectNear(c->GetPosition(), position);
    ExpectNear(c->GetUp(), up);
    c->SetParent(b);
    ExpectNear(c->GetLocalPosition(), {1, 1, 1});
    ExpectNear(c->GetLocalScale(), {1, 1, 1});
    c->SetParent(a, false);
    ExpectNear(c->GetLocalPosition(), {1, 1, 1});

    a->SetParent(c);
    EXPECT_EQ(a->GetParent(), nullptr) << "it would stand below itself";
    EXPECT_THROW(a->GetChild(1), std::out_of_range);
}

TEST_F(TransformTest, WhatComesIntoAWindowWithoutSizeOrLeavesItKeepsItsOwn) {
    for (const Vector3& size : {Vector3::zero, Vector3{1, 0, 1}}) {
        Transform *window = Make(), *icon = Make();
        window->SetPosition({7, 8, 9});
        window->SetLocalScale(size);
        icon->SetLocalPosition({100, 0, 0});
        icon->SetLocalScale({2, 2, 2});
        // A world pose can't be expressed where an axis has size 0, so the icon keeps its local
        // values. A copy made with true has to do the same.
        icon->SetParent(window);
        const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(icon->sceneObject), window, true);
        for (const Transform* one : {icon, copy->transform}) {
            ExpectNear(one->GetLocalPosition(), {100, 0, 0});
            ExpectNear(one->GetLocalScale(), {2, 2, 2});
        }
        const Vector3 position = icon->GetPosition();
        // The place on the way out is the one seen last: (7, 8, 9) from the window without size,
        // (107, 8, 9) from the flat one. The scale stays 2, as taking over the flattened one would
        // leave the icon without size.
        icon->SetParent(nullptr);
        ExpectNear(icon->GetPosition(), position);
        ExpectNear(icon->GetLocalScale(), {2, 2, 2});
    }
}

// A way divided by a distance of 0, an endless speed, a time that has not begun: each comes for a frame, and must not last.
TEST_F(TransformTest, NonsenseIsRefusedAndToldOnce) {
    static int errors;
    // Static, so that the lambda can count without a capture; set back because it would outlast a
    // repeated run of the test.
    errors = 0;
    const auto count = [](const std::string&, const std::string&, LogType type) { errors += type == LogType::Error; };
    Debug::messageReceived += count;
    Transform *parent = Make(), *lost = Make(parent);
    lost->SetLocalPosition({1, 2, 3});
    lost->SetLocalEulerAngles({0, 90, 0});
    for (const float odd : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e30f}) {
        lost->SetLocalPosition({0, odd, 0});
        lost->SetPosition({odd, 0, 0});
        lost->Translate({0, 0, odd});
        lost->SetLocalScale({1, odd, 1});
        lost->SetRotation({odd, 0, 0, 1});
        lost->LookAt({odd, 0, 0});
        // 1e30 is finite, and an angle of that size is not expected to be refused, unlike a
        // position or scale.
        if (!std::isfinite(odd)) lost->SetLocalEulerAngles({odd, 0, 0});
    }
    ExpectNear(lost->GetPosition(), {1, 2, 3});
    ExpectNear(lost->GetForward(), Vector3::right);
    ExpectNear(lost->GetLossyScale(), Vector3::one);
    // Twenty calls with odd values, but one message for this transform. The parent's own mistake
    // below is counted apart.
    EXPECT_EQ(errors, 1);
    parent->SetLocalScale({0, 0, 0}); // which is sound: windows open from it
    lost->SetPosition({5, 5, 5});
    EXPECT_EQ(errors, 1);
    parent->SetPosition({0, std::numeric_limits<float>::quiet_NaN(), 0});
    EXPECT_EQ(errors, 2) << "another thing";
    Debug::messageReceived -= count;
}

// Against the plain way: the product of all matrices on the way up.
TEST_F(TransformTest, MarkedPosesAreComputedOnWhateverWayTheyAreAskedFor) {
    Random::Seed(7);
    std::vector<Transform*> all;
    for (int i = 0; i < 60; ++i) all.push_back(Make(i ? all[static_cast<size_t>(Random::Range(0, i))] : nullptr));
    const auto any = [&] { return all[static_cast<size_t>(Random::Range(0, 60))]; };
    // The model climbs from t to its root and multiplies each parent from the left, without using
    // what transforms have stored.
    const auto plain = [](const Transform* t) {
        Matrix4x4 world;
        for (; t; t = t->GetParent()) world = Matrix4x4::TRS(t->GetLocalPosition(), t->GetLocalRotation(), t->GetLocalScale()) * world;
        return world;
    };
    std::vector<uint32_t> versions(all.size());
    std::vector<Vector3> seen(all.size());
    for (int round = 0; round < 500; ++round) {
        // Changes one transform and below reads just three, so marks from several rounds pile up
        // on some branches while others are up to date.
        Transform* moved = any();
        if (round % 5 == 0)
            moved->SetParent(any(), round % 2); // some would stand below themselves
        else if (round % 3 == 0)
            moved->SetLocalRotation(Quaternion::Euler(0, Random::Range(0.0f, 360.0f), 0));
        else
            moved->SetLocalPosition({Random::Value(), Random::Value(), Random::Value()});
        for (int i = 0; i < 3; ++i) {
            const Transform* read = any();
            ExpectNear(read->GetPosition(), plain(read).GetPosition(), 1e-2f);
        }
        if (round % 10) continue;
        for (size_t i = 0; i < all.size(); ++i) {
            // The promise under test: as long as the version is the same, the world pose is, too.
            // A new version with an old pose would be allowed.
            const bool isSame = all[i]->WorldVersion() == versions[i];
            versions[i] = all[i]->WorldVersion();
            const Vector3 now = plain(all[i]).GetPosition();
            if (isSame) ExpectNear(now, seen[i], 1e-2f);
            seen[i] = now;
        }
    }
}

TEST_F(TransformTest, ChangesAreNotedOnceForEachTimeOfAsking) {
    Transform *a = Make(), *b = Make(a), *c = Make();
    b->Watch(true);
    EXPECT_TRUE(b->GetHasChanged());
    b->SetHasChanged(false);
    EXPECT_TRUE(Transform::TakeMoved().empty());
    for (int round = 0; round < 3; ++round) {
        // Two moves of the parent before anyone asks make one note for b. c moves as well but is
        // not watched, so it must not be listed.
        a->SetPosition({1, 0, 0});
        a->SetPosition({2, 0, 0});
        c->SetPosition({2, 0, 0});
        EXPECT_TRUE(b->GetHasChanged());
        b->SetHasChanged(false);
        // Taking the list empties it and lets b be noted again next round. Clearing the flag just
        // before did not remove the note.
        const auto moved = Transform::TakeMoved();
        ASSERT_EQ(moved.size(), 1u);
        EXPECT_EQ(Transform::Of(moved[0]), b);
    }
    a->SetPosition({3, 0, 0});
    // Ends the watch while a note is waiting, which has to drop that note as well.
    b->Watch(false);
    EXPECT_TRUE(Transform::TakeMoved().empty());
}

TEST_F(TransformTest, ARigIsWrittenInOneGo) {
    Transform *a = Make(), *b = Make(a), *c = Make(b);
    const uint32_t slots[] = {a->Slot(), ~0u, b->Slot()};
    // Values lie by component: the x of the three slots, then y, then z, and for rotations w. So a
    // gets (1, 0, 1) and b (2, 0, 1), which add up to (3, 0, 2); the 50 belongs to the slot ~0u
    // and is skipped.
    const float values[] = {0, 0,  0, 0, 0, 0, 0, 0, 0, 1, 1, 1, // rotations
                            1, 50, 2, 0, 0, 0, 1, 1, 1,          // positions
                            1, 1,  1, 1, 1, 1, 1, 1, 1};         // scales
    // Has c compute its pose once, so that Write must mark it as out of date.
    c->GetPosition();
    Transform::Write(slots, values);
    ExpectNear(c->GetPosition(), {3, 0, 2});
}

TEST_F(TransformTest, SiblingsKeepTheirOrder) {
    Transform* parent = Make();
    std::vector<Transform*> children;
    for (int i = 0; i < 4; ++i) (children.emplace_back(Make(parent)))->SetName(std::to_string(i));
    const auto order = [&] {
        std::string names;
        for (const auto& child : parent->Children()) names += child->name;
        return names;
    };
    // The index is the place after the move: 0 to place 2 turns "0123" into "1203". Those beyond
    // either end are clamped, and the last move changes nothing.
    const struct {
        size_t child;
        int index;
        const char* order;
    } moves[] = {{0, 2, "1203"}, {3, 0, "3120"}, {1, 99, "3201"}, {2, -5, "2301"}, {2, 0, "2301"}};
    for (const auto& move : moves) {
        children[move.child]->SetSiblingIndex(move.index);
        EXPECT_EQ(order(), move.order);
    }
    EXPECT_EQ(children[1]->GetSiblingIndex(), 3);
    EXPECT_EQ(children[0]->transform->GetRoot(), parent);
}

// Against a plain list, read by chance.
TEST_F(TransformTest, ChildrenMayComeMoveAndGoInAnyOrder) {
    Random::Seed(3);
    Transform *parent = Make(), *other = Make();
    std::vector<Transform*> plain;
    const auto take = [&](auto entry) {
        // Read before erasing, as the iterator is not valid afterwards.
        Transform* child = *entry;
        plain.erase(entry);
        return child;
    };
    for (int step = 0; step < 20'000; ++step) {
        const int count = static_cast<int>(plain.size());
        const auto any = plain.begin() + Random::Range(0, std::max(count, 1)); // the end if there is none
        // Adds in 7 of 20 steps, while about 4 of 20 take a child away, so the list gets long.
        // With fewer than two there is nothing to move.
        if (count < 2 || Random::Range(0, 20) < 7) {
            plain.push_back(Make(parent));
        } else if (const int index = Random::Range(0, 3) ? Random::Range(0, 2) * (count - 1) : Random::Range(0, count); step % 3) {
            // Two times in three the index is the first or last place. It counts without the child
            // taken out, so count - 1 means the end.
            Transform* child = take(any);
            child->SetSiblingIndex(index);
            plain.insert(plain.begin() + index, child);
        } else if (step % 2) {
            DestroyNow(take(any)->sceneObject);
        } else {
            take(any)->SetParent(other);
        }
        ASSERT_EQ(parent->GetChildCount(), static_cast<int>(plain.size()));
        // About half of the draws lie beyond the list and read nothing, so several changes can
        // gather before the order is asked for.
        const int read = Random::Range(0, 2 * static_cast<int>(plain.size()));
        if (read >= parent->GetChildCount()) continue;
        ASSERT_EQ(parent->GetChild(read), plain[static_cast<size_t>(read)]) << "step " << step;
        ASSERT_EQ(plain[static_cast<size_t>(read)]->GetSiblingIndex(), read) << "step " << step;
    }
    const auto all = parent->Children();
    EXPECT_TRUE(std::ranges::equal(all, plain, {}, [](const auto& child) { return child->transform; }));
}
