/*
 * Checks the diagnostics overlay twice over: as a whole inside a running game, by input and
 * pictures, and in parts, by calling its log, profilers and texture maker directly. The fixture
 * prepares a project whose first scene holds a game root and the diagnostics object, but leaves it
 * to the test to call Start. Press and Tap feed input through the engine and let frames pass, so
 * the overlay meets it as it would in play.
 */
#include "core/host/GameTest.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "support/pictures/PictureTest.h"
#include "tools/diagnostics/DiagnosticsSystem.h"
#include "tools/diagnostics/TextureMaker.h"

using namespace Engine;
using namespace Kestrom;

namespace {

struct DiagnosticsTest : GameTest {
    DiagnosticsTest() {
        std::filesystem::remove_all(folder / "content");
        std::filesystem::copy("content", folder / "content", std::filesystem::copy_options::recursive);
        settings = {"screen=[1280,720]", R"(sdk={"com.kestrom.channel.ChannelAgent":{"getChannelID":"test"}})"};
        // The scene has to be written before Start loads it. Its frame rate thresholds of 5 and 2
        // apply to the system in the scene, not to the profilers that tests construct themselves.
        Write("assets/Start.scene", R"({ "objects": [{ "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} },
                { "Camera": { "backgroundColor": "#405060" } }] },
            { "name": "Diagnostics", "components": [{ "DiagnosticsSystem": { "destroyOnRelease": false,
                "generic": { "hotspotTips": false }, "hotspot": { "hotKeys": ["F1"], "hotSpots": [[0.9, 0, 0.1, 0.1]] },
                "fpsProfiler": { "dockAnchor": "TopLeft", "sampleInterval": 0.2, "sampleWindowLength": 20, "warningFPSValue": 5, "criticalFPSValue": 2 },
                "log": { "memoryLimit": 0, "showWarning": false } } }] }] })");
    }
    // This also runs after tests that never called Start.
    ~DiagnosticsTest() override { End(); }

    void Press(KeyCode key) {
        // Down and up get a frame each, so code that looks at input once a frame sees both.
        for (const bool isDown : {true, false}) {
            Input::Key(key, isDown);
            Frames(1);
        }
    }
    void Tap(const Vector2& fromTopLeft) {
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            // Touches count y from the bottom: at a height of 720, a tap 100 below the top arrives
            // at 620. The height is asked for at each tap because a test may change the
            // resolution.
            Input::Touch(0, phase, {fromTopLeft.x, static_cast<float>(Screen::GetHeight()) - fromTopLeft.y});
            Frames(1);
        }
    }
};

TEST_F(DiagnosticsTest, TheBenchShowsWhatTheGameIsUpTo) {
    Start();
    Frames(30);
    DiagnosticsSystem& system = *DiagnosticsSystem::Instance();
    Press(KeyCode::F1);
    // The scene sets the limit to 0. With 3, the four messages below leave three shown.
    system.log.memoryLimit = 3;
    for (const char* text : {"one", "two", "three"}) Debug::Log(text);
    Debug::LogError("four");
    EXPECT_TRUE(system.log.HasError);
    EXPECT_EQ(system.log.GetShown().size(), 3u);
    Frames(4);
    EXPECT_FALSE(system.log.HasError) << "it is seen";
    // 500 comes last, so its tab is the one in both pictures.
    for (const float tab : {200, 800, 1100, 500}) {
        Tap({tab, 100});
        Frames(8);
    }
    PictureTest::ExpectPicture("Bench");
    Screen::SetResolution(720, 1280);
    Frames(8);
    PictureTest::ExpectPicture("BenchUpright");
    Client::GameRoot::Instance()->Restart();
    Frames(5);
    EXPECT_EQ(FindObjectsOfType<DiagnosticsSystem>().size(), 1u);
    // The system outlives the restart, so the reference taken before it is still good, and no
    // second system remains beside it.
    EXPECT_EQ(DiagnosticsSystem::Instance(), &system);
}

TEST_F(DiagnosticsTest, TheLogNamesWhatIsDestroyedWithASecondTool) {
    Start();
    const Ref<SceneObject> alone = SceneObject::Make("Tool"), eye = SceneObject::Make("Eye");
    eye->AddComponent<Camera>();
    for (const Ref<SceneObject>& object : {alone, eye}) object->AddComponent<DiagnosticsSystem>();
    Frames(1);
    // A second system takes its whole object with it, not just the component. Only "Eye" is
    // logged, because its Camera is lost as well; "Tool" held nothing else.
    EXPECT_FALSE(alone || eye);
    const auto log = Log("[DiagnosticsSystem]");
    ASSERT_EQ(log.size(), 1u);
    EXPECT_NE(log[0].find("\"Eye\""), std::string::npos) << log[0];
}

TEST_F(DiagnosticsTest, LogsAreFiltered) {
    DiagnosticsLog log;
    log.memoryLimit = 0;
    log.AddLog({LogType::Log, "lost", "", {}});
    log.AddLog({LogType::Log, "Plain", "", {}});
    // Even a limit of 0 keeps the latest message, so "Plain" replaces "lost".
    EXPECT_EQ(log.GetShown().size(), 1u);
    log.memoryLimit = 4;
    log.AddLog({LogType::Assert, "PLAIN assertion", "", {}});
    // An assertion does not raise the error flag, while the exception below does.
    EXPECT_FALSE(log.HasError);
    log.AddLog({LogType::Warning, "plain warning", "", {}});
    log.AddLog({LogType::Exception, "error", "", {}});
    EXPECT_TRUE(log.HasError);
    log.filter = "pLaIn";
    log.UpdateFilter();
    // Case is ignored, so "Plain", "PLAIN assertion" and "plain warning" match. The list is
    // rebuilt by UpdateFilter, which has to follow a change of the filter or of a switch.
    EXPECT_EQ(log.GetShown().size(), 3u);
    log.showInfo = false;
    log.UpdateFilter();
    // Assertions are hidden together with plain messages, which leaves the warning.
    ASSERT_EQ(log.GetShown().size(), 1u);
    EXPECT_EQ(log.GetShown()[0].message, "plain warning");
}

TEST_F(DiagnosticsTest, FiguresHaveTheirColours) {
    DiagnosticsFPSProfiler rate;
    rate.dockFPSMillisecond = false;
    rate.Initialize();
    for (int i = 0; i < 60; ++i) rate.Update(1 / 59.5f);
    // 59.5 frames a second is shown as 59: figures are cut, not rounded.
    EXPECT_EQ(rate.GetDockText(), "<size=12><color=#47FF6EFF><b>FPS: 59</b></color><color=#47FF6EFF><b>AVG: 59</b></color>\n"
                                  "<color=#47FF6EFF><b>MIN: 59</b></color> <color=#47FF6EFF><b>MAX: 59</b></color>\n</size>");
    EXPECT_STREQ(rate.GetFPSColor(50), FPSWarningColor);
    EXPECT_STREQ(rate.GetFPSColor(20), FPSCriticalColor);
    const DiagnosticsMemoryProfiler memory;
    EXPECT_STREQ(memory.GetMemoryColor(0.6f), FPSWarningColor);
    EXPECT_STREQ(memory.GetMemoryColor(0.85f), FPSCriticalColor);
    EXPECT_STREQ(DiagnosticsGeneric::GetShaderModeText(35), "unknown");
}

TEST_F(DiagnosticsTest, TexturesAreDrawnByRules) {
    const Color white = Color::white, none = Color::clear;
    struct Case {
        Ref<Texture2D> texture;
        int x, y;
        bool isDrawn;
    };
    const auto dot = TextureMaker::Dot(64, white, none), corner = TextureMaker::CornerTopLeft(16, white, none),
               small = TextureMaker::CornerBottomRight(5, white, none), cross = TextureMaker::Cross(22, 4, white, none);
    for (const auto& [texture, x, y, isDrawn] :
         {Case{dot, 32, 32, true}, Case{dot, 0, 32, false}, Case{dot, 1, 32, true}, Case{corner, 7, 9, true}, Case{corner, 7, 8, false},
          Case{corner, 8, 9, false}, Case{small, 3, 1, true}, Case{small, 2, 1, false}, Case{cross, 0, 21, true}, Case{cross, 11, 0, false},
          Case{cross, 0, 18, true}, Case{cross, 0, 17, false}})
        EXPECT_EQ(texture->GetPixels(x, y, 1, 1)[0], isDrawn ? white : none) << texture->width << ": " << x << ", " << y;
}

} // namespace
