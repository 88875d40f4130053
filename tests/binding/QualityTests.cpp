/*
 * Checks the quality settings from Lua: listeners to the chosen level, a budget that switches
 * payloads on and off, and a sampler that reports the frame rate. Scripts reach the level through
 * static members of QualityConfig, so the fixture clears these after each test.
 */
#include "binding/LuaBinder.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/quality/QualityConfig.h"
#include "script/ScriptTest.h"

using namespace Engine;
using Kestrom::QualityConfig;

namespace {

struct QualityScriptTest : ScriptTest {
    QualityScriptTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
    }
    ~QualityScriptTest() override {
        QualityConfig::ClearInstance();
        QualityConfig::OnGameStop();
        SceneManager::UnloadAll();
        Objects::Sweep();
    }
};

TEST_F(QualityScriptTest, ScriptsChooseTheLevel) {
    const auto config = ScriptableObject::CreateInstance<QualityConfig>();
    config->levels = {{.name = "Best"}, {.name = "Low"}};
    // The second listener is gone before the level changes and the first before it changes back,
    // so only "1" is heard. It also shows that the new level is already readable inside the call.
    // Removing a listener twice must do no harm.
    Run(R"(
        heard = ""
        first = QualityConfig.ListenQualityChanged(function() heard = heard .. QualityConfig.QualityLevel end)
        local second = QualityConfig.ListenQualityChanged(function() heard = heard .. "x" end)
        QualityConfig.UnlistenQualtiy(second)
        QualityConfig.QualityLevel = 1
        QualityConfig.UnlistenQualtiy(first)
        QualityConfig.UnlistenQualtiy(first)
        QualityConfig.QualityLevel = 0)");
    EXPECT_EQ(Get<std::string>("heard"), "1");
    EXPECT_TRUE(Get<bool>("QualityConfig.Instance:GetLevel('Low') ~= nil and QualityConfig.Instance:GetLevel(1) ~= nil"));
    EXPECT_TRUE(Get<bool>("QualityConfig.Instance:GetLevel('Lowest') == nil"));
    // GetLevel takes a name or a number, and a boolean fits neither.
    EXPECT_NE(ErrorOf("QualityConfig.Instance:GetLevel(true)").find("invalid arguments to method: Kestrom.QualityConfig.GetLevel"),
              std::string::npos);
}

TEST_F(QualityScriptTest, ScriptsShareABudget) {
    // Two costs of 6 exceed the budget of 10, so only one payload can be on, and the higher
    // priority number wins.
    Run(R"(
        on = {}
        budget = QualityBudget.New(10)
        local function add(name, priority, cost)
            return budget:AddPayload(priority, cost, function() on[name] = true end, function() on[name] = false end)
        end
        fog, grass = add("fog", 1, 6), add("grass", 2, 6))");
    EXPECT_TRUE(Get<bool>("on.grass and not on.fog"));
    Run("budget:RemovePayload(grass) budget:RemovePayload(grass) budget:SetBudget(11)");
    EXPECT_TRUE(Get<bool>("on.fog"));
}

TEST_F(QualityScriptTest, ScriptsHearHowFastFramesCome) {
    Frame::Clear();
    Frame::AddSceneSteps();
    Time::captureFramerate = 20;
    Run(R"(
        sampler = Engine.SceneObject.New("Root"):AddComponent(typeof(FPSSampler))
        sampler.ThresholdDeltaTime = 1
        sampler.FPSEvent = sampler.FPSEvent + function(fps) told = fps end)");
    // At 20 frames a second the period of 60 seconds takes 1200 frames; one more makes sure that
    // the report has come.
    for (int frame = 0; frame < 1201; ++frame) Frame::Run();
    EXPECT_EQ(Get<int>("told"), 20);
    EXPECT_EQ(Get<float>("sampler.SamplePeriod"), 60);
    // The fixture leaves time and frame steps alone, so the test that changed them puts them back.
    Time::captureFramerate = 0;
    Frame::Clear();
}

} // namespace
