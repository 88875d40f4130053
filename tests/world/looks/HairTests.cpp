/*
 * Checks how a SwayChain swings a strand of five bones and hands them back. The fixture builds a
 * small skeleton, starts the chain on it and fixes the length of a frame, so that seconds turn
 * into a known number of frames. Tests move the figure, run frames and compare the end of the
 * strand in the figure's own space, where travel through the world cancels out. The rotations set
 * in the constructor serve as the animated pose that must return whenever the chain lets go.
 */
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "support/pictures/PictureTest.h"
#include "world/looks/SwayChain.h"

namespace Client {

// A man with one long strand at the back of his head, who stands somewhere in a large world.
struct HairTest : PictureTest {
    SceneObject& figure = *SceneObject::Make("figure");
    Transform &spine = Below(Below(Below(*figure.transform, "Bip001"), "Bip001 Pelvis"), "Bip001 Spine"), &head = Below(spine, "Head");
    Transform &left = Below(spine, "Bip001 L Thigh"), &right = Below(spine, "Bip001 R Thigh");
    std::vector<Transform*> bones;
    SwayChain* hair = nullptr;

    HairTest() {
        figure.transform->SetPosition({300, 20, -200});
        head.SetLocalPosition({0, 1.7f, 0});
        left.SetLocalPosition({-0.1f, 1, 0});
        right.SetLocalPosition({0.1f, 1, 0});
        for (const char* name : {"Bone107", "second", "third", "fourth", "fifth"}) {
            Transform& bone = Below(bones.empty() ? head : *bones.back(), name);
            // Each bone hangs 0.15 below the one before it, so the strand is 0.6 long from the
            // first joint to the last.
            bone.SetLocalPosition({0, bones.empty() ? 0 : -0.15f, 0});
            bones.push_back(&bone);
        }
        bones[0]->SetLocalEulerAngles({30, 0, 10});
        hair = figure.AddComponent<SwayChain>();
        Start();
        // A frame now counts as 1/60 s, however long it really takes. The destructor puts this and
        // the time scale back, as they are shared by all tests.
        Time::captureFramerate = 60;
    }
    ~HairTest() override {
        Time::timeScale = 1;
        Time::captureFramerate = 0;
    }

    static Transform& Below(Transform& parent, const std::string& name) { return *SceneObject::Make(name, &parent)->transform; }
    void Start() { hair->InitSwayChain(RoleType::Man, 60, 0.1f, 0.02f, 0.2f, 0.5f, 0.02f, 0, -0.003f, 0, 0, 0, 0.0005f); }
    static void Run(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(Time::captureFramerate)); ++i) Frame::Run();
    }
    // The end of the strand as the figure sees it.
    Vector3 End() const { return figure.transform->InverseTransformPoint(bones.back()->GetPosition()); }
    // True while two sampled bones have the rotations the constructor gave them, which means that
    // no swing is applied.
    bool IsAnimated() const {
        return bones[3]->GetLocalRotation() == Quaternion::identity && bones[0]->GetLocalRotation() == Quaternion::Euler(30, 0, 10);
    }
    // Runs 30 frames itself and gives the longest way the end went in one of them.
    float Trembles() const {
        float most = 0;
        for (int i = 0; i < 30; ++i) {
            const Vector3 before = End();
            Frame::Run();
            most = std::max(most, Maths::Distance(before, End()));
        }
        return most;
    }
};

TEST_F(HairTest, HangsStillWhoeverStandsStill) {
    Run(10);
    const Vector3 end = End();
    EXPECT_LT(Trembles(), 0.0005f);
    const auto expectSame = [&](const char* when) {
        EXPECT_LT(Trembles(), 0.0005f) << when;
        EXPECT_LT(Maths::Distance(End(), end), 0.005f) << when;
    };
    Time::captureFramerate = 15;
    Run(10);
    expectSame("at 15 frames a second");
    Time::captureFramerate = 144;
    Run(10);
    expectSame("at 144");
    Time::captureFramerate = 60;
    figure.transform->SetPosition({-100, 0, 700});
    Run(0.05f);
    EXPECT_GT(Maths::Distance(End(), end), 0.1f) << "flies";
    Run(10);
    expectSame("after a leap through the world");
    Time::timeScale = 0;
    // Moves the figure while no time passes. The strand must go along as it is, and must not catch
    // up on the leap once time goes on.
    figure.transform->SetPosition({0, 0, 0});
    Run(1);
    expectSame("while time stands still");
    Time::timeScale = 1;
    expectSame("when it goes on");
    // End is measured in the space of the figure, which is mirrored too, so the same numbers are
    // expected as before.
    figure.transform->SetLocalScale({-1, 1, 1});
    Start();
    Run(10);
    expectSame("mirrored");
}

TEST_F(HairTest, LagsBehindAndGivesTheBonesBack) {
    Run(5);
    const Vector3 end = End();
    for (int i = 0; i < 30; ++i) {
        figure.transform->Translate({0, 0, 0.1f});
        Frame::Run();
    }
    EXPECT_LT(End().z, end.z - 0.1f);
    for (size_t i = 1; i < bones.size(); ++i) EXPECT_NEAR(bones[i]->GetLocalPosition().y, -0.15f, 0.001f) << "turned, not stretched";

    EXPECT_FALSE(IsAnimated());
    hair->SetWeight(0);
    EXPECT_TRUE(IsAnimated());
    Run(1);
    EXPECT_TRUE(IsAnimated());
    hair->SetWeight(1);
    Frame::Run();
    EXPECT_LT(Maths::Distance(End(), end), 0.2f) << "begins where it was";
    // Starts again while the strand may be bent. Had this start stored the bones as they are now,
    // switching off would not bring back the animated pose.
    Start();
    hair->SetEnabled(false);
    EXPECT_TRUE(IsAnimated()) << "a second start does not take the swing for the pose";
}

TEST_F(HairTest, ACopyMadeWhileItSwingsHangsAsTheFirstOne) {
    figure.transform->Translate({0, 0, 1});
    Run(0.1f);
    // The original swings on, but the copy has to begin with the animated rotations; otherwise it
    // would take a moment of the swing for its pose.
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&figure));
    const Transform& strand = *copy->transform->Find("Bip001/Bip001 Pelvis/Bip001 Spine/Head/Bone107");
    EXPECT_EQ(strand.GetLocalRotation(), Quaternion::Euler(30, 0, 10));
    EXPECT_EQ(strand.Find("second/third")->GetLocalRotation(), Quaternion::identity);
    EXPECT_FALSE(IsAnimated());
}

TEST_F(HairTest, StreamsBehindARiderAtAnyFrameRate) {
    const auto ride = [&](int framerate) {
        Time::captureFramerate = framerate;
        for (int i = 0; i < 4 * framerate; ++i) {
            // 8 units a second for four seconds at any rate: 240 steps of 0.133 at 60 frames, 60
            // steps of 0.533 at 15.
            figure.transform->Translate({0, 0, 8 / static_cast<float>(framerate)});
            Frame::Run();
        }
        return End();
    };
    const Vector3 end = ride(60);
    EXPECT_LT(end.z, -0.3f);
    for (const int framerate : {144, 50, 25, 15}) EXPECT_LT(Maths::Distance(ride(framerate), end), 0.01f) << framerate;
}

// No display is exact.
TEST_F(HairTest, SwingsInEachOfSixtyFramesASecond) {
    figure.transform->Translate({0, 0, 0.5f});
    for (int i = 0; i < 20; ++i) {
        const Vector3 before = End();
        // The frames last 1/61 and 1/59 s in turn. A chain that waited for a full 1/60 s would
        // stand still in the short ones.
        Time::captureFramerate = i % 2 ? 59 : 61;
        Frame::Run();
        EXPECT_NE(End(), before) << i;
    }
}

TEST_F(HairTest, RestsWhileNobodySeesIt) {
    const Vector3 end = End(), place = figure.transform->GetPosition();
    MakeThing(PrimitiveType::Cube, place).transform->SetParent(figure.transform);
    Camera& camera = MakeCamera(place + Vector3::back * 10, place);
    Run(1);
    EXPECT_FALSE(IsAnimated());
    camera.transform->SetForward(Vector3::back);
    Run(1);
    EXPECT_TRUE(IsAnimated());
    MakeCamera(place + Vector3::back * 10, place);
    // That a camera sees the figure again takes effect one frame later.
    Frame::Run();
    EXPECT_TRUE(IsAnimated());
    Frame::Run();
    EXPECT_FALSE(IsAnimated());
    EXPECT_LT(Maths::Distance(End(), end), 0.02f) << "from there on";
}

TEST_F(HairTest, ForksKeepTheirTurnAndEndsSwing) {
    Transform& twin = Below(*bones[1], "twin");
    twin.SetLocalPosition({0.1f, -0.1f, 0});
    *static_cast<float*>(SwayChain::StaticType().FindField("m_EndLength")->In(hair)) = 1;
    Start();
    const auto walk = [&](const Vector3& way) {
        for (int i = 0; i < 20; ++i) {
            figure.transform->Translate(way);
            Frame::Run();
        }
    };
    walk({0, 0, 0.1f});
    // A joint with two children cannot point at both, so it keeps its rotation and the children
    // move instead, bones[2] at its old distance of 0.15.
    EXPECT_EQ(bones[1]->GetLocalRotation(), Quaternion::identity);
    EXPECT_LT(bones[2]->GetLocalPosition().z, -0.02f) << "goes alone";
    EXPECT_LT(twin.GetLocalPosition().z, -0.02f);
    EXPECT_NEAR(bones[2]->GetLocalPosition().Magnitude(), 0.15f, 0.001f);
    // The last bone has no child to turn towards; with the end length set above it swings all the
    // same.
    EXPECT_FALSE(bones.back()->GetLocalRotation() == Quaternion::identity);

    *static_cast<SwayChain::FreezeAxis*>(SwayChain::StaticType().FindField("m_FreezeAxis")->In(hair)) = SwayChain::FreezeAxis::X;
    Start();
    walk({0.1f, 0, 0});
    EXPECT_NEAR(bones[2]->GetLocalPosition().x, 0, 0.001f) << "never sideways";
}

TEST_F(HairTest, StaysOutOfLegsAndSurvivesLostBones) {
    Start();
    Start();
    EXPECT_EQ(hair->m_BoneRoots.size(), 1u);
    auto* collider = left.GetComponent<SwayChainCollider>();
    ASSERT_TRUE(collider);
    EXPECT_EQ(collider->radius, 0.18f);
    bones[0]->SetPosition(left.TransformPoint({-0.42f, 0.4f, 0.05f})); // hangs down onto the thigh
    Start();
    Run(5);
    for (const Transform* bone : bones) {
        // The distance is taken from a line along the thigh's local x, at y = -0.03 and z = 0.05.
        // The limit of 0.15 leaves a little room below the radius of 0.18.
        const Vector3 place = left.InverseTransformPoint(bone->GetPosition());
        EXPECT_GT(std::hypot(place.y + 0.03f, place.z - 0.05f), 0.15f);
    }
    // Destroying a bone takes those below it along, so bones[2] and the later ones must not be
    // used from here on.
    DestroyNow(bones[2]->sceneObject);
    Run(0.1f);
    DestroyNow(bones[0]->sceneObject);
    Run(0.1f);
    DestroyNow(hair);
    EXPECT_FALSE(left.GetComponent<SwayChainCollider>());
}

TEST_F(HairTest, CollidersKeepWhatIsNear) {
    auto& collider = *SceneObject::Make("collider")->AddComponent<SwayChainCollider>();
    const auto kept = [&](Vector3 point) {
        FourVectors points = point;
        collider.GetShape().Keep(points, Four{} + 0.1f);
        return Vector3{points.x[3], points.y[3], points.z[3]};
    };
    // The radius is 0.5 and the point has 0.1 of its own, so it is pushed out to 0.6. A point at
    // 0.7 is clear of that and stays.
    EXPECT_EQ(kept({0.3f, 0, 0}), (Vector3{0.6f, 0, 0}));
    EXPECT_EQ(kept({0, 0, 0.7f}), (Vector3{0, 0, 0.7f}));
    collider.transform->SetLocalScale({-2, -2, -2});
    // The scale counts by its size, not its sign: 0.5 * 2 + 0.1 = 1.1.
    EXPECT_EQ(kept({0, 0.1f, 0}), (Vector3{0, 1.1f, 0}));
    collider.height = 3;
    collider.direction = SwayChainCollider::Direction::Z;
    // A height of 3 * 2 = 6 with a radius of 1 leaves an axis from -2 to 2. At z = 1.5 the point
    // is pushed sideways to 1.1; at 2.5 it is past the axis and ends at 2 + 1.1 = 3.1.
    EXPECT_EQ(kept({0, 0.1f, 1.5f}), (Vector3{0, 1.1f, 1.5f})) << "along the axis";
    EXPECT_EQ(kept({0, 0, 2.5f}), (Vector3{0, 0, 3.1f})) << "at the cap";
    collider.bound = SwayChainCollider::Bound::Inside;
    // Inside, the same 1.1 is the upper limit: 5 is drawn back to it, and 1 may stay.
    EXPECT_EQ(kept({0, 5, 1.5f}), (Vector3{0, 1.1f, 1.5f}));
    EXPECT_EQ(kept({0, 1, 0}), (Vector3{0, 1, 0}));
}

} // namespace Client
