/*
 * Checks the components that keep labels with objects of the scene: placed over them on the
 * screen, sized by their distance, or attached to them in the world. Targets walk and the camera
 * turns within a frame, and the tests read the labels after Frame::Run, so a label that is placed
 * before its target or camera has moved would be a frame behind. The fixture supplies the main
 * camera and a fixed time step.
 */
#include "support/pictures/UiTest.h"

#include "engine/platform/Time.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "support/pictures/Allocations.h"
#include "ui/motion/UIFollowDistance.h"
#include "ui/motion/UIFollowTarget.h"

using namespace Engine;
using Client::UIFollowDistance;

namespace {

struct Walker : Behaviour {
    ENGINE_TYPE(Walker, Behaviour)
public:
    void OnFrame() override { transform->Translate({0.1f, 0, 0.05f}); }
};
ENGINE_DESCRIBE(Walker) {}

struct TurningCamera : Behaviour {
    ENGINE_TYPE(TurningCamera, Behaviour)
public:
    // Gives the camera its place in the order of late steps. Followers have to come after it, or
    // they would use the view from before the turn.
    static constexpr int lateTurn = Client::LateTurn::Cameras;
    void OnLateFrame() override { transform->Rotate(0, 7, 0); }
};
ENGINE_DESCRIBE(TurningCamera) {}

struct FollowerTest : UiTest {
    Camera& camera = MakeCamera({0, 1, 0}, {0, 1, 10});

    FollowerTest() {
        UseScreen(400, 300);
        // The tests hand no camera to the followers, so this tag is how they come by one.
        camera.sceneObject->tag = "MainCamera";
        Time::captureFramerate = 10;
    }
    ~FollowerTest() override { Time::captureFramerate = 0; }
};

TEST_F(FollowerTest, NamesStandOverTheirHeadsInTheVeryFrame) {
    camera.sceneObject->AddComponent<TurningCamera>();
    Canvas &overlay = MakeCanvas(), &before = MakeCanvas(RenderMode::ScreenSpaceCamera);
    before.worldCamera = &camera;
    std::vector<Client::ScreenFollower*> names;
    // Steps of 0.1 radians put 200 walkers on a circle of radius 8, a little over three times
    // round, so some are in view wherever the camera looks. The remainders of i by 2 and by 4 pair
    // both canvases with both follower classes.
    for (int i = 0; i < 200; ++i) {
        SceneObject& walker = *SceneObject::Make("Walker");
        const float angle = static_cast<float>(i) * 0.1f;
        walker.transform->SetPosition({std::sin(angle) * 8, 1, std::cos(angle) * 8});
        walker.AddComponent<Walker>();
        SceneObject& name = *MakeImage(i % 2 ? overlay : before, {0, 0, 20, 10}).sceneObject;
        names.push_back(i % 4 < 2 ? static_cast<Client::ScreenFollower*>(name.AddComponent<Client::UIFollowTarget>())
                                  : name.AddComponent<Kestrom::UIFollowTarget>());
        names.back()->target = walker.transform;
        names.back()->canvas = i % 2 ? &overlay : &before;
    }
    for (int frame = 0; frame < 30; ++frame) {
        Frame::Run();
        int seen = 0;
        for (const auto* name : names) {
            const Vector3 head = camera.WorldToScreenPoint(name->target->GetPosition());
            const Vector3 place = RectTransformUtility::WorldToScreenPoint(name->canvas->GetCamera(), name->transform->GetPosition());
            // A head behind the camera can still project to a point on the screen, so depth is
            // tested too. Names of heads that are out of view must lie beyond the left or right
            // edge.
            if (head.z > 0 && head.x > 0 && head.x < 400) {
                ++seen;
                ASSERT_NEAR(place.x, head.x, 0.1f) << frame;
                ASSERT_NEAR(place.y, head.y, 0.1f) << frame;
            } else
                ASSERT_TRUE(place.x < 0 || place.x > 400) << frame;
        }
        // Without this the loop could pass with hardly a name in view.
        EXPECT_GT(seen, 20);
    }
    // Counted after 30 frames, when lists and buffers have had time to grow; from then on a frame
    // must not allocate at all.
    const size_t allocations = CountAllocations();
    Frame::Run();
    EXPECT_EQ(CountAllocations(), allocations);
}

TEST_F(FollowerTest, TheyNeedATargetACanvasAndACamera) {
    Canvas& canvas = MakeCanvas();
    SceneObject& head = *SceneObject::Make("Head");
    head.transform->SetPosition({0, 1, 5});
    auto& name = *MakeImage(canvas, {10, 10, 20, 10}).sceneObject->AddComponent<Client::UIFollowTarget>();
    name.target = head.transform;
    Frame::Run();
    // Without a canvas the name stays at its own centre, 10 + 20 / 2 = 20 and 10 + 10 / 2 = 15.
    EXPECT_EQ(name.transform->GetPosition(), (Vector3{20, 15, 0}));
    name.canvas = &canvas;
    name.Offset = {0, 1, 0};
    Frame::Run();
    const Vector3 above = camera.WorldToScreenPoint({0, 2, 5});
    EXPECT_NEAR(name.transform->GetPosition().y, above.y, 0.01f);
    // With its target gone the name keeps the last place it had.
    DestroyNow(&head);
    Frame::Run();
    EXPECT_NEAR(name.transform->GetPosition().y, above.y, 0.01f);
}

TEST_F(FollowerTest, SizesFollowTheDistance) {
    Canvas& canvas = MakeCanvas();
    canvas.sortingOrder = 7;
    SceneObject& head = *SceneObject::Make("Head");
    SceneObject& mark = *MakeImage(canvas, {0, 0, 20, 10}).sceneObject;
    const Canvas& own = *mark.AddComponent<Canvas>();
    auto& follower = *mark.AddComponent<UIFollowDistance>();
    follower.SetMinDistance(10);
    follower.SetMaxDistance(30);
    // Puts the head in front of the camera at this distance, or behind it if negative, and returns
    // the scale after the given number of frames.
    const auto scaleAt = [&](float distance, int frames = 1) {
        head.transform->SetPosition({0, 1, distance});
        for (int i = 0; i < frames; ++i) Frame::Run();
        return mark.transform->GetLocalScale().x;
    };
    EXPECT_EQ(scaleAt(50), 1) << "without a target";
    follower.SetTargetTransform(head.transform);
    EXPECT_EQ(mark.transform->GetLocalScale().x, 0);
    // The scale falls evenly from 1 at distance 10 to 0 at 30: (30 - 20) / (30 - 10) = 0.5.
    EXPECT_EQ(scaleAt(20), 0.5f) << "at once, as nothing was seen of it";
    EXPECT_EQ(own.GetOrder(), 507);
    // The goal is now (30 - 15) / 20 = 0.75, but the change fades in, so one frame of 0.1 seconds
    // ends somewhere between the two sizes.
    const float fading = scaleAt(15);
    EXPECT_TRUE(fading > 0.5f && fading < 0.75f) << fading;
    EXPECT_EQ(scaleAt(15, 5), 0.75f);
    EXPECT_EQ(scaleAt(5), 1);
    EXPECT_EQ(scaleAt(-5), 0) << "behind the camera";
    camera.transform->Rotate(0, 180, 0);
    EXPECT_EQ(scaleAt(-5), 1) << "which has turned round";
    follower.fadeTime = 0;
    EXPECT_EQ(scaleAt(-20), 0.5f);
    EXPECT_EQ(scaleAt(-25), 0.25f);
    // With both limits at 10 there is no range left to divide by: 25 is too far and gives 0
    // without a frame, and exactly 10 still gives 1.
    follower.SetMaxDistance(10);
    EXPECT_EQ(mark.transform->GetLocalScale().x, 0);
    EXPECT_EQ(scaleAt(-10), 1);
}

TEST_F(FollowerTest, AttachedNamesGoWithTheirTargets) {
    SceneObject &head = *SceneObject::Make("Head"), &body = *SceneObject::Make("Body"), &name = *SceneObject::Make("Name");
    head.transform->SetPosition({1, 2, 3});
    body.transform->SetLocalScale({2, 2, 2});
    auto& attached = *name.AddComponent<Client::UIAttachName>();
    attached.target = head.transform;
    attached.parent = body.transform;
    Frame::Run();
    EXPECT_EQ(name.transform->GetPosition(), (Vector3{1, 2, 3}));
    EXPECT_EQ(name.transform->GetLocalScale(), (Vector3{2, 2, 2}));
    // A target that is switched off hides the name by a scale of zero. The name itself stays
    // active, so it can notice when the target comes back.
    head.SetActive(false);
    Frame::Run();
    EXPECT_EQ(name.transform->GetLocalScale(), Vector3());
    head.SetActive(true);
    Frame::Run();
    EXPECT_EQ(name.transform->GetLocalScale(), (Vector3{2, 2, 2}));
}

} // namespace
