/*
 * Plays the sample at chosen hours and checks what a player would see and hear: pictures, average
 * colours, lanterns and sounds. SetTime gives the hour to the Lua sky module, and the next few
 * frames carry it into the scene, so checks of the hour come after play.Frames. A day lasts 480
 * seconds here, so 480 is the same hour as 0, and 720 the same as 240. The tests that judge
 * pictures or pixels first go through Enter, which also hides the interface.
 */
#include "sample/Play.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "render/atmosphere/day/DayNightStartup.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

using namespace Engine;

static void Enter(Play& play) {
    ASSERT_TRUE(play.Until([] { return !Play::Log("[field]entered").empty() && !SceneObject::Find("Loading"); }));
    SceneObject::Find("GameRoot/UILayer")->SetActive(false);
}

static void SetTime(float seconds) { Play::Run("require('game.sky').SetTime(" + std::to_string(seconds) + ")"); }

TEST(Sample, ItRainsInTheAfternoonAndLanternsBurnAtNight) {
    Play play;
    Enter(play);
    play.HoldStill();
    // At four frames to the second of game time, the 36 frames below are nine seconds, whatever
    // the speed of the machine.
    Time::captureFramerate = 4;
    for (const auto& [name, seconds] : {std::pair{"rain", 30}, {"night", 240}}) {
        SetTime(seconds);
        play.Frames(36); // rain begins slowly
        PictureTest::ExpectPicture(name);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, AllSeeTheSameHourEvenAfterASleep) {
    Play play;
    play.Frames(1);
    // Whole days of 480 seconds fall away, so the hour left is 240. The script's clock is replaced
    // before the field is entered, as the hour is taken from it.
    Play::Run("function os.time() return 480 * 3e6 + 240 end");
    Enter(play);
    const auto expect = [&](float hour, bool isNight) {
        play.Frames(2);
        const auto days = FindObjectsOfType<SrpEngine::Lightmap::DayNightStartup>();
        ASSERT_EQ(days.size(), 1u);
        EXPECT_NEAR(days[0]->dayNightTime, hour, 6);
        EXPECT_EQ(SceneObject::Find("Main/Lanterns") != nullptr, isNight);
    };
    expect(240, true);
    // The clock leaps 297 seconds in one step, from 240 to 480 + 57, as after a sleep: the hour
    // must become 57 and not run on slowly from 240.
    Play::Run("function os.time() return 480 * 3e6 + 480 + 57 end");
    expect(57, false);
    Play::Run("function os.time() return 480 * 3e6 + 960 + 239 end");
    expect(239, true);
    SetTime(120);
    expect(120, true);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

static Vector3 AverageOf(const std::vector<Color>& pixels) {
    Vector3 sum;
    for (const Color& pixel : pixels) sum += Vector3{pixel.r, pixel.g, pixel.b};
    return sum / static_cast<float>(pixels.size());
}

// The average colour of the sky and of the ground.
static std::array<Vector3, 2> LookUpAndDown() {
    const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
    const int width = picture->width, height = picture->height;
    // Row 0 is the lowest: of 90 rows the sky is 81 to 89 and the ground 0 to 29.
    return {AverageOf(picture->GetPixels(0, height * 9 / 10, width, height / 10)), AverageOf(picture->GetPixels(0, 0, width, height / 3))};
}

TEST(Sample, RainBeginsAndEndsSlowlyAndDarkensTheLand) {
    Play play;
    Enter(play);
    Screen::SetResolution(160, 90);
    Time::captureFramerate = 5;
    for (const int level : {0, 3}) {
        Play::Run("require('game.quality').SetLevel(" + std::to_string(level) + ")");
        SetTime(0);
        // Ten frames at five to the second are the first two seconds, which is why the loop goes
        // on with second 3.
        play.Frames(10);
        const auto dry = LookUpAndDown();
        auto last = dry;
        for (int second = 3; second < 85; ++second) {
            play.Frames(5);
            const auto now = LookUpAndDown();
            for (const size_t part : {0, 1}) EXPECT_LT(Maths::Distance(now[part], last[part]), 0.1f) << level << " " << second;
            last = now;
            if (second != 40) continue;
            EXPECT_LT(now[0].z, 0.7f * dry[0].z) << "no blue sky";
            EXPECT_LT(now[1].y, 0.85f * dry[1].y) << "no sunshine";
        }
        EXPECT_LT(Maths::Distance(last[1], dry[1]), 0.1f);
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, ThePondIsNeverBrighterThanByDay) {
    Play play;
    Enter(play);
    Screen::SetResolution(160, 90);
    const Vector3 pond = SceneObject::Find("Main/Waters/Pond")->GetComponent<Renderer>()->GetBounds().center;
    Transform& eye = *Camera::Main()->transform;
    eye.SetPosition(pond + Vector3(-7, 3.5f, -9));
    eye.LookAt(pond);
    float noon = 0;
    for (float seconds = 480; seconds < 960; seconds += 20) {
        SetTime(seconds);
        play.Frames(3);
        // The eye looks at the middle of the pond, so these 10 by 4 pixels around the middle of
        // the 160 by 90 picture show water.
        const Vector3 colour = AverageOf(ScreenCapture::CaptureAsTexture()->GetPixels(75, 43, 10, 4));
        const float light = colour.x + colour.y + colour.z;
        if (seconds == 480) noon = light;
        EXPECT_LT(light, 1.1f * noon) << seconds;
    }
}

TEST(Sample, EachHourHasItsLightsAndItsVoices) {
    Play play;
    Enter(play);
    const auto sound = [](const char* name) -> AudioSource& { return *SceneObject::Find(name)->GetComponent<AudioSource>(); };
    struct Hour {
        float seconds;
        bool isLit, hasBirds, hasCrickets;
    };
    // These are the hours 0, 105 and 240 of the day; at 105 birds and crickets sound together.
    for (const auto& [seconds, isLit, hasBirds, hasCrickets] : {Hour{480, false, true, false}, {585, false, true, true}, {720, true, false, true}}) {
        SetTime(seconds);
        play.Frames(2);
        EXPECT_EQ(SceneObject::Find("Main/Lanterns") != nullptr, isLit) << seconds;
        EXPECT_EQ(sound("Main/Sounds/Birds/Finch").GetVolume() > 0, hasBirds) << seconds;
        EXPECT_EQ(sound("Main/Sounds/Crickets/Meadow").GetVolume() > 0, hasCrickets) << seconds;
    }
    // The bell's moment lies just ahead: two frames must not reach it, five more must.
    SetTime(839.9f);
    play.Frames(2);
    EXPECT_FALSE(sound("Main/Sounds/Bell").IsPlaying());
    play.Frames(5); // the sun rises
    EXPECT_TRUE(sound("Main/Sounds/Bell").IsPlaying());
    Play::Run("local geese = require 'game.geese' geese.Frighten(geese.flock[1].transform, Vector3.zero)");
    EXPECT_TRUE(sound("Main/Geese/Goose 1").IsPlaying());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
