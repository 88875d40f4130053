#pragma once

#include "engine/platform/Time.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

// Notes every callback as "name.OnFrame"; a test may make it react to some.
struct Recorder : Engine::Behaviour {
    ENGINE_TYPE(Recorder, Engine::Behaviour)

public:
    static inline std::vector<std::string> log;
    static inline std::function<void(Recorder&, const std::string& callback)> react;

    // What was noted since the last call, in one line.
    static std::string Take();

    int copied = 0;

private:
    void OnCreate() override { Note("OnCreate"); }
    void OnEnable() override { Note("OnEnable"); }
    void OnStart() override { Note("OnStart"); }
    void OnPhysicsStep() override { Note("OnPhysicsStep"); }
    void OnFrame() override { Note("OnFrame"); }
    void OnLateFrame() override { Note("OnLateFrame"); }
    void OnDisable() override { Note("OnDisable"); }
    void OnDestroy() override { Note("OnDestroy"); }
    void OnParentChanged() override { Note("OnParentChanged"); }
    void OnApplicationQuit() override { Note("OnApplicationQuit"); }

    void Note(const std::string& callback);
};

// Runs frames of 1/50 s, so that each has one physics step, and sees to it that nothing outlives a test.
struct SceneTest : testing::Test {
    SceneTest();
    ~SceneTest() override;

    static Recorder* MakeRecorder(const std::string& name, Engine::Transform* parent = nullptr) {
        return Engine::SceneObject::Make(name, parent)->AddComponent<Recorder>();
    }

private:
    size_t objectsBefore;
};
