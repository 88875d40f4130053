#include "SceneTest.h"

#include "engine/scene/SceneManager.h"

using namespace Engine;

ENGINE_DESCRIBE(Recorder) { type.Field("copied", &Recorder::copied); }

std::string Recorder::Take() {
    std::string line;
    for (const std::string& entry : std::exchange(log, {})) line += (line.empty() ? "" : " ") + entry;
    return line;
}

void Recorder::Note(const std::string& callback) {
    log.push_back(GetName() + "." + callback);
    if (react) react(*this, callback);
}

// Half a step between the two clocks, whatever tests did before: no rounding can move a physics step to another frame.
static void SetClocks() {
    Time::fixedDeltaTime = 0.0001;
    while (Time::NextPhysicsStep()) {
    }
    Time::EndPhysicsSteps();
    Time::fixedDeltaTime = 0.02;
    Time::captureFramerate = 100;
    Time::NextFrame();
    Time::captureFramerate = 50;
}

SceneTest::SceneTest() : objectsBefore(Objects::Count()) {
    SetClocks();
    Frame::Clear();
    Frame::AddSceneSteps();
    Recorder::Take();
}

SceneTest::~SceneTest() {
    Recorder::react = nullptr;
    SceneManager::UnloadAll();
    Frame::Run();
    EXPECT_EQ(Objects::Count(), objectsBefore);
}
