#include "SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, CallbacksComeInTheOrderOfAnObjectsLife) {
    Recorder* a = MakeRecorder("a");
    Recorder* b = MakeRecorder("b", a->transform);
    EXPECT_EQ(Recorder::Take(), "a.OnCreate a.OnEnable b.OnCreate b.OnEnable");
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "a.OnStart b.OnStart a.OnPhysicsStep b.OnPhysicsStep a.OnFrame b.OnFrame a.OnLateFrame b.OnLateFrame");

    a->sceneObject->SetActive(false);
    EXPECT_EQ(Recorder::Take(), "a.OnDisable b.OnDisable");
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "");
    b->SetEnabled(false);
    a->sceneObject->SetActive(true);
    EXPECT_EQ(Recorder::Take(), "a.OnEnable");
    b->SetEnabled(true);
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "b.OnEnable a.OnPhysicsStep b.OnPhysicsStep a.OnFrame b.OnFrame a.OnLateFrame b.OnLateFrame");

    Destroy(a->sceneObject);
    EXPECT_EQ(Recorder::Take(), "");
    Frame::Run();
    EXPECT_EQ(Recorder::Take(), "a.OnPhysicsStep b.OnPhysicsStep a.OnFrame b.OnFrame a.OnLateFrame b.OnLateFrame "
                                "a.OnDisable b.OnDisable a.OnDestroy b.OnDestroy");
}
