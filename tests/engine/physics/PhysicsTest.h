/*
 * Gives physics tests a frame loop of their own and clears the scene, the loop and the frame rate
 * afterwards, so that nothing reaches the next test.
 */
#pragma once

#include "engine/physics/Physics.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

namespace Engine {

// Runs frames with all steps of the simulation.
class PhysicsTest : public testing::Test {
protected:
    PhysicsTest() {
        // One frame is one step of 0.02 s, so tests can count steps by frames.
        Time::captureFramerate = 50;
        Frame::Clear();
        Frame::At(Phase::Frame, "bodies", &Physics::ShowBetweenSteps);
        Frame::AddSceneSteps();
        Frame::At(Phase::Physics, "physics", &Physics::Step);
    }
    ~PhysicsTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
        Frame::Clear();
        Time::captureFramerate = 0;
    }

    template <class T> static T& Make(const Vector3& position, const std::string& name = "thing") {
        const Ref<SceneObject> object = SceneObject::Make(name);
        object->transform->SetPosition(position);
        // The reference is good only until the object is destroyed, at the latest by the
        // destructor.
        return *object->AddComponent<T>();
    }
    static void Run(float seconds) {
        for (const float end = Time::GetTime() + seconds; Time::GetTime() < end;) Frame::Run();
    }
};

} // namespace Engine
