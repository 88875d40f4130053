/*
 * Tests the weather from its clockwork up to whole pictures. WeatherSystemTest and HourTest drive
 * a WeatherSystem by hand, with a config of a few weathers, and look at the order of changes and
 * at blended values. WeatherTest builds a small scene with a house, a sun and a WeatherSetting,
 * lets the pipeline run, and compares screens or counts pixels. The config is shared by the
 * settings of a test and is often changed while one runs, so the order of changing it, enabling a
 * setting and drawing matters. The end covers helpers, walking by keys, and lightning.
 */
#include "render/atmosphere/weather/WeatherSetting.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Time.h"
#include "render/atmosphere/day/DayNightStartup.h"
#include "render/atmosphere/weather/CharacterControllerDemo.h"
#include "render/atmosphere/weather/WeatherUtil.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

#include <cmath>

namespace SRPWeatherSystem {

// Global because the listener is a plain function without captures; the fixture empties it when a
// test ends.
static std::vector<std::string> changes;
static void ListenForChanges(const std::string& text, const std::string&, LogType) {
    // Keeps what follows the colon and its space, which is the name of the weather that begins.
    if (text.starts_with("更换天气 : ")) changes.push_back(text.substr(text.find(':') + 2));
}

static WeatherInfo MakeWeather(int id, WeatherType type, float timeLength) {
    WeatherInfo weather;
    weather.weatherID = id;
    weather.weatherType = type;
    weather.timeLength = timeLength;
    weather.gradientTime = 1;
    return weather;
}

struct WeatherSystemTest : testing::Test {
    const Ref<WeatherConfig> config = ScriptableObject::CreateInstance<WeatherConfig>();

    WeatherSystemTest() {
        // The message event outlives the fixture, so the destructor has to take the listener off
        // again, or later tests would go on filling the list.
        Debug::messageReceived += &ListenForChanges;
        config->weatherInfos = {MakeWeather(1, WeatherType::sunny, 1.01f), MakeWeather(2, WeatherType::rain, 2.03f),
                                MakeWeather(3, WeatherType::rainStorm, 1.5f), MakeWeather(7, WeatherType::Blizzard, 3)};
        config->weatherQueues = {{{1, 2, 3}}, {{7}}};
        config->dayNight = AnimationCurve::Constant(0, 1, 1);
    }
    ~WeatherSystemTest() override {
        Debug::messageReceived -= &ListenForChanges;
        changes.clear();
    }

    // Each call starts a new system at time zero, so two results can be compared. `forced` is
    // asked for before the first step, and the second ask, for weather 1, must not replace it.
    std::string Play(float seconds, int framesASecond, int forced = 0) const {
        changes.clear();
        WeatherSystem system;
        EXPECT_TRUE(system.InitWeatherCycle(config, 0));
        if (forced) system.SetNextWeather(forced), system.SetNextWeather(1);
        for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(framesASecond)); ++i)
            system.Update({}, 1 / static_cast<float>(framesASecond));
        std::string text;
        for (const std::string& change : changes) text += change + " ";
        return text;
    }
};

TEST_F(WeatherSystemTest, SameWeathersComeAtAnyFrameRate) {
    // The queue starts by blending weather 1 into 2, so rain plays first. Changes then come at
    // 2.03, 3.53, 6.53, 7.54 and 9.57 seconds; the next would be at 11.07, just too late.
    EXPECT_EQ(Play(11, 60), "rainStorm Blizzard sunny rain rainStorm ");
    // Rain for 2.03 seconds and the asked-for Blizzard for 3 fill 5.03 seconds in silence. The
    // second queue's Blizzard follows at 5.03 and sunny at 8.03; the rest of the first queue is
    // dropped, and rain at 9.04 falls outside the run.
    EXPECT_EQ(Play(4, 60, 7), "") << "what was asked for comes without a word,";
    EXPECT_EQ(Play(9, 60, 7), "Blizzard sunny ") << "and then the next queue";
    // The lengths do not fall on whole frames. If the overshoot of a change were lost, up to 1/15
    // of a second each time would add up over hundreds of changes and the two runs would drift
    // apart.
    EXPECT_EQ(Play(600, 60), Play(600, 15));
    // A round of both queues takes 7.54 seconds and brings four changes, so 600 seconds hold about
    // 318.
    EXPECT_GT(changes.size(), 300u);
}

// A day of 100 seconds, black at its end. The weathers force nothing, but the rain its fog.
struct HourTest : WeatherSystemTest {
    WeatherSystem system;

    HourTest() {
        config->dayLength = 100;
        config->fogColor = config->heightFog = config->grassColor = {{{Color::white, 0}, {Color::black, 1}}, {}};
        config->mainLightIntensity = config->mainLightShadowIntensity = AnimationCurve::Linear(0, 1, 1, 0);
        config->weatherInfos = {MakeWeather(1, WeatherType::sunny, 20), MakeWeather(2, WeatherType::rain, 20)};
        for (WeatherInfo& weather : config->weatherInfos) weather.gradientTime = 4;
        WeatherInfo& rain = config->weatherInfos[1];
        rain.forceFog = true, rain.fogColor = rain.heightFog = {{{Color::red, 0}}, {}};
        rain.rainIntensity = {1, 1, 1, 1}, rain.rainColor = Color::blue;
        // Rain comes first, so the system begins in it and blends into sunny during the first 4
        // seconds.
        config->weatherQueues = {{{2, 1}}};
        system.InitWeatherCycle(config, 0);
    }
    // Time only goes forward, so callers ask for rising seconds. The 0.01 allows for the rounding
    // of summed steps of 0.1, which could otherwise cost a step too many.
    void PlayTo(float second) {
        while (system.weatherSystemTime < second - 0.01f) system.Update({}, 0.1f);
    }
};

TEST_F(HourTest, WhatNoWeatherForcesIsAsTheHourSays) {
    for (const float second : {0.1f, 10.0f, 19.0f}) {
        PlayTo(second);
        const float left = 1 - second / 100;
        EXPECT_NEAR(system.mainLightIntensity, left, 0.002f);
        EXPECT_NEAR(system.mainLightShadowIntensity, left, 0.002f);
        EXPECT_NEAR(system.grassColor.r, left, 0.002f);
        EXPECT_EQ(system.starIntensity, 1);
        // Red fog has no green, so green shows how much of the hour's white has come through. At
        // 0.1 seconds that is 0.1 / 4 = 0.025, within the tolerance.
        EXPECT_NEAR(system.fogColor.g, second > 4 ? left : 0, 0.03f) << "the rain's fog goes with it";
    }
}

TEST_F(HourTest, ItsOwnLightGoesWithAWeather) {
    // Set after InitWeatherCycle has run, and it still counts. Halfway through the blend, at 2
    // seconds, the light is 0.5 * 0.5 + 0.5 * 0.98 = 0.74, where 0.98 is the hour's own.
    config->weatherInfos[1].mainLightIntensity = AnimationCurve::Constant(0, 1, 0.5f);
    for (const auto& [second, light] : {std::pair(0.1f, 0.5f), {2.0f, 0.74f}, {4.0f, 0.96f}}) {
        PlayTo(second);
        EXPECT_NEAR(system.mainLightIntensity, light, 0.02f);
    }
}

TEST_F(HourTest, RainEndsSlowly) {
    // The strength falls in a line over the 4 seconds of the blend: 1 - 3.9 / 4 = 0.025. The
    // colour is not blended, so even the last drops stay blue.
    for (const auto& [second, strength] : {std::pair(1.0f, 0.75f), {3.0f, 0.25f}, {3.9f, 0.025f}}) {
        PlayTo(second);
        EXPECT_TRUE(system.enableRain) << second;
        EXPECT_NEAR(system.rainIntensity.x, strength, 0.01f);
        EXPECT_EQ(system.rainColor, Color::blue);
    }
    PlayTo(4.2f);
    EXPECT_FALSE(system.enableRain);
}

// One way to spoil a good config, with the single complaint it must cause.
struct WrongEntry {
    const char* complaint;
    void (*make)(WeatherConfig& config);
};
// The order matters for the last entry: the test that walks this table puts back the weathers and
// queues between entries, but not `rainTex`.
static const WrongEntry wrongEntries[] = {
    {"包含了天气: rain", [](WeatherConfig& config) { config.weatherInfos.push_back(MakeWeather(1, WeatherType::rain, 1)); }},
    {"[WeatherSystem] Weather queue 0 names the unknown weather 9",
     [](WeatherConfig& config) { config.weatherQueues[0].weatherQueueID[1] = 9; }},
    {"[WeatherSystem] Weather queue 1 is empty", [](WeatherConfig& config) { config.weatherQueues[1] = {}; }},
    {"[WeatherSystem] Weather queue 0 needs two weathers: the first one blends into the second",
     [](WeatherConfig& config) { config.weatherQueues[0] = {{1}}; }},
    {"[WeatherSystem] Weather queue 0 names the unknown weather 9", [](WeatherConfig& config) { config.weatherQueues = {{{9}}}; }},
    {"[WeatherSystem] There is no weather queue", [](WeatherConfig& config) { config.weatherQueues.clear(); }},
    {"[WeatherSystem] Its rain cannot be seen without the config's `rainTex`, a picture of drops",
     [](WeatherConfig& config) { config.rainTex = nullptr; }},
};

// The scene for the picture tests. Its screen is 160 by 120 with y going up, and the pixel ranges
// in the tests depend on that size and on where the camera and the house stand.
struct WeatherTest : SrpEngine::PipelineTest {
    static constexpr int side = 64;
    const Ref<WeatherConfig> config = ScriptableObject::CreateInstance<WeatherConfig>();
    Light* sun = nullptr;
    WeatherSetting* weather = nullptr;

    WeatherTest() {
        UseScreen(160, 120);
        LetRun(WeatherSetting::StaticType());
        UseSky();
        RenderSettings::Active().fog = true;
        RenderSettings::Active().fogEndDistance = 80;
        MakeCameraFor("MainCamera", 0, {0, 1.7f, -9}, {0, 2.4f, 0}).clearFlags = CameraClearFlags::Skybox;
        MakeThing(PrimitiveType::Plane, {}, {0.3f, 0.45f, 0.25f, 1}).transform->SetLocalScale({20, 1, 20});
        MakeBox({-2.5f, 1.2f, 3}, {4, 2.4f, 3}, {0.6f, 0.5f, 0.4f, 1});
        MakeBox({-2.5f, 2.6f, 3}, {5.4f, 0.4f, 4.4f}, {0.5f, 0.2f, 0.15f, 1});
        sun = &MakeSun({0.2f, -0.3f, -1});
        FillConfig();
    }

    static void MakeBox(const Vector3& position, const Vector3& size, const Color& color) {
        MakeThing(PrimitiveType::Cube, position, color).transform->SetLocalScale(size);
    }
    // Makes a grey picture from a function of the pixel. SetPixels wants the rows one after the
    // other, so y has to be the outer loop.
    template <class F> static Ref<Texture2D> MakeTexture(F&& valueAt) {
        const Ref<Texture2D> texture = New<Texture2D>(side, side, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const float value = valueAt(x, y);
                pixels.push_back({value, value, value, 1});
            }
        texture->SetPixels(pixels);
        texture->Apply();
        return texture;
    }
    static Ref<Texture2D> MakeWaves(int count) {
        return MakeTexture([&](int x, int y) {
            // `count` whole waves fit into one side, so the picture repeats without a seam. The
            // two terms add at most 0.4 to the middle of 0.5, which keeps values between 0.1 and
            // 0.9.
            const float a = 6.2831853f / side * static_cast<float>(count);
            return 0.5f + 0.2f * std::sin(a * static_cast<float>(x)) * std::cos(a * static_cast<float>(y)) +
                   0.2f * std::sin(2 * a * static_cast<float>(x + y)) * std::sin(a * static_cast<float>(3 * y));
        });
    }
    static Ref<Texture2D> MakeDrops() {
        RandomGenerator random(3);
        std::array<int, side> starts;
        // A column is thought of as 256 pixels long with one drop of 21, but only 64 of them are
        // drawn. So about a third of the columns, 84 of 256 starts, show any of a drop. The fixed
        // seed keeps the pictures the same from run to run.
        for (int& start : starts) start = random.Range(0, 4 * side);
        return MakeTexture([&](int x, int y) { return (y + starts[static_cast<size_t>(x)]) % (4 * side) < side / 3 ? 1.0f : 0.0f; });
    }
    void FillConfig() const {
        const auto plain = [](const Color& color) { return Gradient{{{color, 0}}, {}}; };
        const auto flat = [](float value) { return AnimationCurve::Constant(0, 1, value); };
        config->dayNight = flat(1);
        config->dayLength = 1000;
        config->mainLightIntensity = config->mainLightShadowIntensity = flat(1);
        config->sunColor = plain({1, 0.8f, 0.5f, 1});
        config->fogColor = plain({0.8f, 0.85f, 0.9f, 1});
        config->sunShaftBlurRadius = 40;
        config->cloudShap = MakeWaves(2), config->cloudNoise = MakeWaves(3);
        config->cloudNormal1 = config->cloudNormal2 = MakeWaves(5);
        config->rainTex = MakeDrops();
        for (const auto& [id, type] : {std::pair(1, WeatherType::sunny), {2, WeatherType::rain}, {3, WeatherType::rainStorm}}) {
            WeatherInfo info = MakeWeather(id, type, 100);
            // Light, sky, clouds and fog are all scaled by this, so tests can tell the weathers
            // apart by the sun: 1, 0.5 and 0.2. Weather `id` sits at index `id - 1`, which the
            // tests use to change it.
            const float light = id == 1 ? 1 : id == 2 ? 0.5f : 0.2f;
            info.forceMainLightIntensity = info.forceFog = true;
            info.mainLightIntensity = flat(light);
            info.cloudThickness = flat(id == 1 ? 0.8f : 6), info.cloudSpeed = flat(1);
            info.skyColorGradient = plain(Color{0.3f, 0.55f, 0.9f, 1} * light);
            info.cloudColor = plain(Color{0.95f, 0.95f, 0.95f, 1} * light),
            info.cloudBottomColor = plain(Color{0.6f, 0.65f, 0.7f, 1} * light);
            info.fogColor = info.heightFog = plain(Color{0.8f, 0.85f, 0.9f, 1} * light);
            info.rainColor = {0.8f, 0.85f, 0.9f, 0.6f};
            if (id > 1) info.rainIntensity = {0.8f, 0.8f, 0.8f, 0.8f};
            info.stormIntensity = id == 3 ? 1.5f : 0;
            config->weatherInfos.push_back(info);
        }
    }
    // Named twice because a queue needs two weathers; blending one into itself gives a steady
    // picture.
    void PlayAlways(int id) const { config->weatherQueues = {{{id, id}}}; }

    // Two cones with one base, whose tips are above and below the camera.
    static Ref<Mesh> MakeDoubleCone() {
        // Vertices 0 and 1 are the tips and the ring follows from 2; the remainder joins the last
        // corner to the first. The lower cone lists its corners the other way round, so that both
        // cones face the same side.
        constexpr int corners = 24;
        std::vector<Vector3> vertices = {{0, 8, 0}, {0, -8, 0}};
        std::vector<int> triangles;
        for (int i = 0; i < corners; ++i) {
            const float angle = 6.2831853f * static_cast<float>(i) / corners;
            vertices.push_back({2 * std::cos(angle), 0, 2 * std::sin(angle)});
            const int now = 2 + i, next = 2 + (i + 1) % corners;
            triangles.insert(triangles.end(), {0, now, next, 1, next, now});
        }
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(vertices);
        mesh->SetTriangles(triangles);
        return mesh;
    }
    WeatherSetting& MakeWeatherSetting() {
        SceneObject &rain = *SceneObject::Make("Rain"), &object = *SceneObject::Make("Weather");
        rain.AddComponent<MeshFilter>()->SetSharedMesh(MakeDoubleCone().Get());
        auto* renderer = rain.AddComponent<MeshRenderer>();
        renderer->SetSharedMaterial(New<Material>(*Shader::Find("atmosphere/Rain")).Get());
        // Inactive while the fields are filled in, as a component added to an active object would
        // be enabled before it had its config and sun. Activating the object afterwards starts the
        // weather with everything in place.
        object.SetActive(false);
        // The member points to the newest setting, so a test with two of them keeps its own
        // references.
        weather = object.AddComponent<WeatherSetting>();
        weather->sun = sun;
        weather->blitMaterial = New<Material>(*Shader::Find("atmosphere/Weather"));
        weather->weatherConfig = config;
        weather->rainMeshRenderer = renderer;
        object.SetActive(true);
        return *weather;
    }
};

TEST_F(WeatherTest, HasSunRainAndStorm) {
    for (const auto& [id, name] : {std::pair(1, "Fair"), {2, "Rain"}, {3, "Storm"}}) {
        // Seeded for each weather, so a picture does not depend on how many random numbers the one
        // before it used.
        Random::Seed(4);
        PlayAlways(id);
        MakeWeatherSetting();
        Draw(120);
        ExpectPicture(name);
        DestroyNow(weather->sceneObject);
        DestroyNow(SceneObject::Find("Rain"));
    }
}

TEST_F(WeatherTest, RainFallsNeitherThroughHousesNorUnderRoofs) {
    PlayAlways(2);
    WeatherInfo& rain = config->weatherInfos[1];
    rain.rainColor = Color::red;
    rain.rainDepth = {0.9f, 0.9f, 0.9f, 0.9f}; // behind the house
    // A red plate wholly hidden by the house. Red on the wall would mean that something behind it
    // was drawn over it, be it the plate or the rain.
    MakePlate(0, {-2.5f, 1.2f, 8}, {3, 2, 0.1f}, Color::red);
    MakeWeatherSetting();
    const auto countRed = [](int fromX, int toX, int fromY, int toY) {
        int count = 0;
        for (int y = fromY; y < toY; ++y)
            for (int x = fromX; x < toX; ++x) {
                const Color32 pixel = ScreenPixel(x, y);
                // The margin keeps pixels with only a slight red tint out of the count.
                count += pixel.r > pixel.g + 60;
            }
        return count;
    };
    // At 40 percent, transparent things are drawn smaller and then laid over the picture, so the
    // wall must hide them at that size too.
    for (const auto size : {SrpEngine::RtDimensionSize::Full, SrpEngine::RtDimensionSize::Percent40}) {
        asset->quality.mainCameraTransparentResolution = size;
        asset->MarkDirty();
        Draw(3);
        EXPECT_EQ(countRed(40, 72, 38, 54), 0) << "on the wall";
        EXPECT_GT(countRed(0, 160, 66, 120), 500);
    }

    // A roof over all that lies to the left.
    config->heightMask = ScriptableObject::CreateInstance<WeatherHeightMask>();
    config->heightMask->cameraPosHeight = {0, 90, 0, 90};
    config->heightMask->heightmapInfo = {100, 100, 0, 0};
    // High ground in the left half of the map and none in the right. The counts leave out the
    // columns 76 to 83, where the edge between the two lies.
    config->heightMask->terrainHeightMap = MakeTexture([](int x, int) { return x < side / 2 ? 1.0f : 0.0f; });
    Draw(2);
    EXPECT_EQ(countRed(0, 76, 66, 120), 0);
    EXPECT_GT(countRed(84, 160, 66, 120), 250);
}

TEST_F(WeatherTest, LeavesNothingBehindHoweverItEnds) {
    const auto clear = Draw(2);
    PlayAlways(3);
    MakeWeatherSetting();
    // First the weather must be seen, or the clear picture after it would prove nothing. Then one
    // frame after turning it off must match the picture from before there was any weather, and
    // turning it on again prepares the next way of ending.
    const auto expectEnd = [&](const char* what, auto&& turn) {
        EXPECT_NE(Draw(3), clear) << what;
        turn(false);
        EXPECT_EQ(Draw(), clear) << what;
        turn(true);
    };
    expectEnd("component", [&](bool isOn) { weather->SetEnabled(isOn); });
    expectEnd("quality", [&](bool isOn) { asset->srpFeaturesSetting->components[0]->active = isOn; });
    expectEnd("sun", [&](bool isOn) { weather->sun = isOn ? sun : nullptr; });
    expectEnd("restart", [&](bool isOn) {
        if (isOn) return weather->SetEnabled(false), weather->SetEnabled(true);
        SrpEngine::SRPEngine::DisposeEngine();
        SrpEngine::SRPEngine::StartUpEngine();
    });
    DestroyNow(config.Get());
    EXPECT_EQ(Draw(), clear);
    EXPECT_EQ(sun->intensity, 1);
    // The one complaint comes from the step that took the sun away; the other endings must stay
    // silent.
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"请放入太阳"});
}

TEST_F(WeatherTest, OfTwoOnlyOneRuns) {
    const auto clear = Draw(2);
    PlayAlways(2);
    WeatherSetting& rain = MakeWeatherSetting();
    // The config is shared, but the first setting already started with rain, so this queue is for
    // the second one.
    PlayAlways(3);
    WeatherSetting& storm = MakeWeatherSetting();
    Draw(3);
    // The waiting setting has a system, but its time must not run until the first one is gone.
    EXPECT_EQ(storm.GetWeatherSystem()->weatherSystemTime, 0);
    rain.SetEnabled(false);
    Draw(3);
    EXPECT_GT(storm.GetWeatherSystem()->weatherSystemTime, 0);
    storm.SetEnabled(false);
    EXPECT_EQ(Draw(), clear);
    // The second must hand back the sun's first intensity, not the 0.5 it would have found had the
    // rain left its own behind.
    EXPECT_EQ(sun->intensity, 1);
}

// Both light the sun and colour the fog.
TEST_F(WeatherTest, GoesBeforeTheHourOfTheDay) {
    LetRun(SrpEngine::Lightmap::DayNight::StaticType());
    const auto clear = Draw(2);
    auto& day = *SceneObject::Make("Day")->AddComponent<SrpEngine::Lightmap::DayNightStartup>();
    // Holds the hour where the test puts it, so that pictures can be compared exactly.
    day.isUpdate = false;
    day.dayNightProg = 0.5f;
    day.sunLight = sun;
    day.mainLightIntensity = AnimationCurve::Constant(0, 1, 0.7f);
    day.nfFog = {{{{0.9f, 0.6f, 0.4f, 1}, 0}}, {}};
    const auto evening = Draw(3);
    EXPECT_NE(evening, clear);
    PlayAlways(2);
    const auto inRain = (MakeWeatherSetting(), Draw(3));
    day.nfFog = {{{{0, 0, 1, 1}, 0}}, {}};
    // Starts the weather afresh, so its clouds and rain stand where they stood in `inRain` after
    // three frames. Without that the pictures would differ by the time passed.
    const auto drawAgain = [&] {
        weather->SetEnabled(false), weather->SetEnabled(true);
        return Draw(3);
    };
    EXPECT_EQ(drawAgain(), inRain) << "the fog is the weather's";
    RenderSettings& settings = RenderSettings::Active();
    // Keeps the old colour in `ownFogColor` and puts red in its place; a filled `ownFogColor`
    // marks the fog as a cut-scene's. The reverse exchange afterwards restores the colour and
    // empties the mark.
    settings.ownFogColor = std::exchange(settings.fogColor, Color::red);
    EXPECT_NE(drawAgain(), inRain) << "but for that of a cut-scene";
    settings.fogColor = *std::exchange(settings.ownFogColor, {});
    EXPECT_EQ(drawAgain(), inRain);

    day.nfFog = {{{{0.9f, 0.6f, 0.4f, 1}, 0}}, {}};
    // Begun while the rain has hold of the light and fog, the day must not take those for its own:
    // with the weather gone, the first evening has to come back.
    day.SetEnabled(false), day.SetEnabled(true); // begins again in the rain
    Draw(3);
    weather->SetEnabled(false);
    EXPECT_EQ(Draw(), evening);
    day.SetEnabled(false);
    // The sun's light is put back by hand, so the last comparison looks at what else the day might
    // have left.
    sun->intensity = 1;
    sun->color = Color::white;
    EXPECT_EQ(Draw(), clear);
}

TEST_F(WeatherTest, NightsAreDarkInTheRain) {
    LetRun(SrpEngine::Lightmap::DayNight::StaticType());
    auto& day = *SceneObject::Make("Day")->AddComponent<SrpEngine::Lightmap::DayNightStartup>();
    day.isUpdate = false;
    day.sunLight = sun;
    // The arguments go time, value, time, value: the light falls from 1 at hour 0 to 0.1 at hour
    // 0.5.
    day.mainLightIntensity = AnimationCurve::Linear(0, 1, 0.5f, 0.1f);
    day.skyColor = {{{Color::white, 0}, {{0.3f, 0.3f, 0.3f, 1}, 0.5f}}, {}};
    PlayAlways(2);
    config->weatherInfos[1].rainIntensity = {}; // only the sky behind it counts
    MakeWeatherSetting();
    struct Look {
        int sky, horizon, ground;
    };
    const auto lookAt = [&](float hour) {
        day.dayNightProg = hour;
        Draw(3);
        return Look{ScreenPixel(80, 118).g, ScreenPixel(150, 50).g, ScreenPixel(80, 2).g};
    };
    const Look noon = lookAt(0), night = lookAt(0.5f);
    // The day's sky colour falls to 0.3 at this hour. A noon of 100 should give 30; dimmed by both
    // the day and the weather it would give 9.
    EXPECT_NEAR(night.sky, 0.3f * static_cast<float>(noon.sky), 4) << "dimmed once";
    EXPECT_NEAR(night.horizon, 0.3f * static_cast<float>(noon.horizon), 8);
    EXPECT_LT(night.ground, noon.ground - 10);
    // The rain's config forces 0.5, but the day's 0.1 must win at night.
    EXPECT_NEAR(sun->intensity, 0.1f, 0.001f) << "as the day has it";

    RenderSettings& settings = RenderSettings::Active();
    settings.ownFogColor = std::exchange(settings.fogColor, Color::green);
    EXPECT_GT(lookAt(0.5f).horizon, 200) << "a cut-scene's fog keeps its colour";
    settings.fogColor = *std::exchange(settings.ownFogColor, {});

    // This curve goes below zero late in the weather's own day, which marks the config as having
    // nights. The day then must not dim the sky, so hour 0.5 looks like noon.
    config->dayNight = AnimationCurve::Linear(0, 1, 1, -1);
    EXPECT_NEAR(lookAt(0.5f).sky, noon.sky, 4) << "a config with nights of its own has colours for them";
}

TEST_F(WeatherTest, EveryWrongEntryIsToldOnceAndTheRestPlays) {
    PlayAlways(1);
    // So short that the weather changes several times within the five frames; a complaint repeated
    // at each change would be noticed.
    config->weatherInfos[0].timeLength = 0.01f;
    const WeatherConfig& good = *config;
    for (const WrongEntry& entry : wrongEntries) {
        const auto infos = good.weatherInfos;
        // Good queues again before each entry, with a second one for the entries that spoil it.
        config->weatherQueues = {{{1, 2, 3}}, {{1, 1}}};
        entry.make(*config);
        MakeWeatherSetting();
        Draw(5);
        EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{entry.complaint});
        // A wrong entry must not stop the system from starting with what is left.
        ASSERT_TRUE(weather->GetWeatherSystem());
        weather->GetWeatherSystem()->SetNextWeather(77);
        EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[WeatherSystem] There is no weather 77"});
        DestroyNow(weather->sceneObject);
        config->weatherInfos = infos;
    }
    config->weatherInfos.clear();
    MakeWeatherSetting();
    Draw(2);
    EXPECT_FALSE(weather->GetWeatherSystem()) << "without a table there is no weather";
}

TEST_F(WeatherTest, AHutHasAWeatherOfItsOwn) {
    PlayAlways(1);
    SceneObject& hut = *SceneObject::Make("Hut");
    hut.transform->SetPosition({100, 1.7f, -9});
    hut.SetActive(false);
    auto& agent = *hut.AddComponent<WeatherSpecialAreaAgent>();
    // Weather 2 belongs to the ring between 50 and 30 units from the hut, and weather 3 to all
    // that is nearer than 30.
    agent.weatherSpecialArea.gradientWeatherID = 2, agent.weatherSpecialArea.loopWeatherID = 3;
    agent.weatherSpecialArea.rangeRadius = 50, agent.weatherSpecialArea.rangeLoop = 30;
    MakeWeatherSetting().weatherSpecialAreaAgents = {&agent};
    // The setting was already running when it got its list of areas, so it is started again to
    // take them in.
    weather->SetEnabled(false);
    weather->SetEnabled(true);
    const auto lightAt = [&](float away) {
        // The hut stands at x = 100, so `away` is the distance to it, and 100 puts the camera at
        // the world's origin.
        Camera::Main()->transform->SetPosition({100 - away, 1.7f, -9});
        Frame::Run();
        return weather->GetWeatherSystem()->mainLightIntensity;
    };
    const auto expectLights = [&](std::initializer_list<std::pair<float, float>> lights) {
        for (const auto& [away, light] : lights) EXPECT_NEAR(lightAt(away), light, 0.001f) << away;
    };
    expectLights({{0, 1}, {100, 1}}); // also at the world's origin
    hut.SetActive(true);
    // The light goes in straight lines from 1 at 50 to the ring's 0.5 at its middle, 40, and on to
    // the inner 0.2 at 30. So 45 gives 0.75 and 35 gives 0.35.
    expectLights({{50, 1}, {45, 0.75f}, {40, 0.5f}, {35, 0.35f}, {30, 0.2f}, {0, 0.2f}, {60, 1}});
    // The comma moves the camera and runs a frame before the flag is read.
    EXPECT_TRUE((lightAt(10), weather->GetWeatherSystem()->enableRainStorm));
    EXPECT_FALSE((lightAt(60), weather->GetWeatherSystem()->enableRain));

    WeatherInfo &ring = config->weatherInfos[1], &inside = config->weatherInfos[2];
    inside.mainLightIntensity = AnimationCurve::Linear(0, 1, 1, 0.2f);
    // Inside, the curve is read at its end, 0.2, and not at the progress of the weather outside,
    // which would give nearly 1.
    expectLights({{10, 0.2f}}); // though the weather outside has just begun
    ring.forceMainLightIntensity = inside.forceMainLightIntensity = ring.forceFog = false;
    // An empty curve that forces nothing falls back to the config's 0.7, so 45 gives (1 + 0.7) / 2
    // = 0.85 and 35 gives (0.7 + 0.3) / 2 = 0.5.
    ring.mainLightIntensity = {}, inside.mainLightIntensity = AnimationCurve::Constant(0, 1, 0.3f);
    config->mainLightIntensity = AnimationCurve::Constant(0, 1, 0.7f);
    config->fogColor = {{{Color::black, 0}}, {}};
    expectLights({{50, 1}, {45, 0.85f}, {40, 0.7f}, {35, 0.5f}, {30, 0.3f}, {0, 0.3f}, {60, 1}});
    EXPECT_EQ((lightAt(40), weather->GetWeatherSystem()->fogColor), Color::black);
    hut.SetActive(false);
    expectLights({{0, 1}, {100, 1}});
}

TEST_F(WeatherTest, CloudsDoNotRaceWhenTheWindChanges) {
    // The second weather becomes a copy of the first, so that id and wind are the only things that
    // differ between them.
    WeatherInfo &calm = config->weatherInfos[0], &windy = config->weatherInfos[1] = calm;
    windy.weatherID = 2;
    calm.timeLength = 600, windy.cloudSpeed = AnimationCurve::Constant(0, 1, 3);
    config->weatherQueues = {{{1, 1, 2}}};
    MakeWeatherSetting();
    // Brings the calm weather to one second before its end. Were the clouds' place reckoned as
    // time times speed, going from 1 to 3 now would throw them from 600 to 1800 within the blend
    // of one second.
    for (int second = 0; second < 599; ++second) weather->GetWeatherSystem()->Update({}, 1);
    auto last = Draw();
    const auto measureChange = [&] { // of the picture, in three frames
        const auto before = std::exchange(last, Draw(3));
        double sum = 0;
        for (size_t i = 0; i < last.size(); ++i) sum += std::abs(std::to_integer<int>(last[i]) - std::to_integer<int>(before[i]));
        return sum;
    };
    const double calmly = measureChange();
    EXPECT_GT(calmly, 0);
    // The wind is three times as strong, so a change up to five times the calm one is allowed; a
    // leap of the clouds would go far beyond that.
    for (int i = 0; i < 40; ++i) EXPECT_LT(measureChange(), 5 * calmly) << i;
}

TEST_F(WeatherTest, SteadyFramesAllocateNothing) {
    PlayAlways(3);
    MakeWeatherSetting();
    // Buffers and lists may grow during these first frames; the 200 after them must manage with
    // what is there.
    for (int i = 0; i < 60; ++i) Frame::Run();
    const size_t before = CountAllocations();
    for (int i = 0; i < 200; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), before);
}

TEST(WeatherUtilTest, AddsToListsAndTakesAway) {
    const std::vector<int> list = {1, 2, 3};
    // The last argument is the index of the new element; the list's length, 3, puts it at the end.
    // ArrayRemove takes an index as well, not a value.
    EXPECT_EQ(WeatherUtil::ArrayAdd(list, 9, 1), (std::vector<int>{1, 9, 2, 3}));
    EXPECT_EQ(WeatherUtil::ArrayAdd(list, 9, 3), (std::vector<int>{1, 2, 3, 9}));
    EXPECT_EQ(WeatherUtil::ArrayRemove(list, 0), (std::vector<int>{2, 3}));
    EXPECT_TRUE(WeatherUtil::CeateWeatherConfig()->weatherInfos.empty());
}

TEST_F(WeatherTest, KeysWalkAndLookRound) {
    WindowEvents::Start();
    Frame::At(Phase::Input, "events", &WindowEvents::Read);
    const Transform& walker = *SceneObject::Make("Walker")->AddComponent<CharacterControllerDemo>()->transform;
    // Presses the keys, runs 50 frames, then lets go and runs one more, so that the release is
    // read before the next keys come.
    const auto hold = [](std::initializer_list<KeyCode> keys) { // for a second
        for (const KeyCode key : keys) Input::Key(key, true);
        for (int i = 0; i < 50; ++i) Frame::Run();
        for (const KeyCode key : keys) Input::Key(key, false);
        Frame::Run();
    };
    const auto expectPlace = [&](const Vector3& place) { EXPECT_LT(Maths::Distance(walker.GetPosition(), place), 0.1f); };
    hold({KeyCode::W});
    expectPlace({0, 0, 2});
    // Of W and S together S wins and brings z from 2 back to 0. D adds its full 2 units to the
    // side, so a slanting walk is not slowed.
    hold({KeyCode::W, KeyCode::S, KeyCode::D});
    expectPlace({2, 0, 0});
    hold({KeyCode::K, KeyCode::I});
    hold({KeyCode::J, KeyCode::L});
    // Here too one key of each pair wins, and a second turns the view by 50 degrees.
    EXPECT_LT(Maths::Distance(walker.GetEulerAngles(), {50, 50, 0}), 3);
    WindowEvents::Stop();
}

TEST(WeatherRainStormTest, FlashesWithinItsTime) {
    Random::Seed(1);
    WeatherRainStorm storm;
    storm.Init(20);
    float strongest = 0, nearEnd = 0;
    for (int i = 0; i < 20 * 50; ++i) {
        storm.Update(0.02f);
        // The first 940 steps, 18.8 seconds, go into `strongest` and the last 1.2 into `nearEnd`.
        // A full flash must come in the first part, while no light may be above about 0.6 when the
        // storm is nearly over.
        for (const float brightness : storm.GetStormBrightnessArrary()) {
            EXPECT_GE(brightness, 0);
            EXPECT_LE(brightness, 1);
            (i < 18 * 50 + 40 ? strongest : nearEnd) = std::max(i < 18 * 50 + 40 ? strongest : nearEnd, brightness);
        }
    }
    EXPECT_GT(strongest, 0.9f);
    EXPECT_LT(nearEnd, 0.6f + 0.01f);
    for (const Vector4& place : storm.GetStormPosArrary()) EXPECT_TRUE(place.w >= 4000 && place.w <= 20000);
}

} // namespace SRPWeatherSystem
