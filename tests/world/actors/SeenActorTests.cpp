/*
 * Checks what a culling element is told about its actor while the actor moves in front of the
 * camera and behind it. An element joins an actor through SetCullingRoot, and from then on the
 * actor passes on whether it is seen. The culling module is started before the camera and the
 * actor are placed, and disposed of before the base fixture is taken down.
 */
#include "support/pictures/PipelineTest.h"
#include "world/actors/MoveableObjCullingElement.h"

namespace Client {

using namespace SrpEngine;

// What does less while nobody sees its actor.
struct Watcher : MoveableObjCullingElement {
    ENGINE_TYPE(Watcher, MoveableObjCullingElement)

public:
    std::string log;
    void OnVisibleChanged(bool isVisible) override { log += isVisible ? "seen " : "unseen "; }
};
ENGINE_DESCRIBE(Watcher) {}

// An actor behind the camera.
struct SeenActorTest : PipelineTest {
    MoveableObject& actor = *SceneObject::Make("actor")->AddComponent<MoveableObject>();
    Watcher& watcher = *SceneObject::Make("watcher")->AddComponent<Watcher>();

    SeenActorTest() {
        Jobs::SetWorkers(0);
        Modules::SceneObjBoundsCullings::Instance().Initialize();
        // The camera looks along z, so an actor at z = -10 is behind it and one at z = 10 in view.
        MakeCameraFor("MainCamera", 0, {}, {0, 0, 1});
        actor.transform->SetPosition({0, 0, -10});
        watcher.SetCullingRoot(&actor);
    }
    ~SeenActorTest() override {
        Modules::SceneObjBoundsCullings::Instance().Dispose();
        Jobs::SetWorkers(2);
    }
    std::string Told() {
        // Three frames give the culling time to reach its verdict and pass it on.
        for (int i = 0; i < 3; ++i) Frame::Run();
        return std::exchange(watcher.log, {});
    }
};

TEST_F(SeenActorTest, ElementsHearWhetherTheCameraSeesTheirActor) {
    // While culling is off the actor counts as seen, even behind the camera.
    EXPECT_EQ(Told(), "seen ");
    actor.SetEnableCulling(true);
    EXPECT_EQ(Told(), "unseen ");
    Watcher& late = *SceneObject::Make("late")->AddComponent<Watcher>();
    late.SetCullingRoot(&actor);
    // No frame has run since it joined: a newcomer learns the present state at once instead of
    // waiting for the next change.
    EXPECT_EQ(late.log, "unseen ");
    actor.transform->SetPosition({0, 0, 10});
    EXPECT_EQ(Told(), "seen ");
    actor.transform->SetPosition({0, 0, -10});
    EXPECT_EQ(Told(), "unseen ");
    actor.SetEnableCulling(false);
    EXPECT_EQ(Told(), "seen ");
    // A disabled actor counts as seen. Culling was off before this, yet once enabled again the
    // actor is found unseen.
    actor.SetEnabled(false); // which switches it on for the next time
    EXPECT_EQ(Told(), "seen ");
    actor.SetEnabled(true);
    EXPECT_EQ(Told(), "unseen ");
    watcher.SetCullingRoot(nullptr);
    EXPECT_EQ(Told(), "");
}

TEST_F(SeenActorTest, BothMayGoFirst) {
    actor.SetEnableCulling(true);
    Watcher& second = *SceneObject::Make("second")->AddComponent<Watcher>();
    second.SetCullingRoot(&actor);
    // Destroyed while still joined to the actor, which must then tell only the watcher that is
    // left.
    DestroyNow(second.sceneObject);
    Objects::Sweep();
    EXPECT_EQ(Told(), "seen unseen ");
    actor.Reset(); // forgets whom it tells
    // The actor's list is empty after Reset, so joining again is no double entry and brings no
    // complaint.
    watcher.SetCullingRoot(&actor);
    EXPECT_TRUE(complaints.empty());
    DestroyNow(actor.sceneObject);
    Objects::Sweep();
    EXPECT_EQ(Told(), "seen seen ");
    // The watcher must not keep hold of an actor that has been destroyed.
    EXPECT_EQ(watcher.GetCullingRoot(), nullptr);
}

TEST_F(SeenActorTest, WrongOrdersAreTold) {
    // The constructor has already joined the watcher to this actor, so adding it again is one time
    // too many. Clearing the root then takes it out, and the removal after that finds nothing.
    actor.AddCullingObj(watcher);
    watcher.SetCullingRoot(nullptr);
    actor.RemoveCullingObj(watcher);
    EXPECT_EQ(std::exchange(complaints, {}),
              (std::vector<std::string>{"[MoveableObject] AddCullingObj 重复插入", "[MoveableObject] RemoveCullingObj 移除失败"}));
}

} // namespace Client
