#include "sample/Play.h"

#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

TEST(Sample, ObjectsOfTheFirstSceneLiveInOrder) {
    // Each callback comes to all three, object before its children, roots in order.
    std::vector<std::string> expected;
    const auto expect = [&](std::initializer_list<const char*> callbacks) {
        for (const char* object : {"House", "Lamp", "Garden"})
            for (const char* callback : callbacks) expected.push_back("[LifeLog]" + std::string(callback) + ", " + object);
    };

    Play play;
    expect({"OnCreate", "OnEnable"});
    EXPECT_EQ(play.Log("[LifeLog]"), expected);

    play.Frames(1);
    expect({"OnStart"});
    expect({"OnPhysicsStep"});
    expect({"OnFrame"});
    expect({"OnLateFrame"});
    EXPECT_EQ(play.Log("[LifeLog]"), expected);
    EXPECT_TRUE(Engine::SceneObject::Find("House/Lamp"));

    play.Frames(119);
    play.End();
    expect({"OnApplicationQuit"});
    for (const auto& root : {std::vector{"House", "Lamp"}, std::vector{"Garden"}})
        for (const char* callback : {"OnDisable", "OnDestroy"})
            for (const char* object : root) expected.push_back("[LifeLog]" + std::string(callback) + ", " + object);
    EXPECT_EQ(play.Log("[LifeLog]"), expected);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
