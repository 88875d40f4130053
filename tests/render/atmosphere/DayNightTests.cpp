/*
 * Checks how the time of day reaches the picture: through shader globals, the sun, fog colours and
 * blended lightmaps. DayNightTest makes a day whose clock stands still, so that a test picks an
 * hour with ShowAt and reads the result after one frame. The airs table feeds one test that
 * measures the light of fog, mist and clouds by day and by night. BakedHoursTest goes the whole
 * way: it builds a project from text, loads the scene from its bundle and reads pixels beside a
 * wall.
 */
#include "render/atmosphere/day/DayNightStartup.h"

#include "builder/Build.h"
#include "engine/content/ContentScenes.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/LoadedScene.h"
#include "render/atmosphere/day/SkySphere.h"
#include "render/atmosphere/sky/VolumeCloudSetting.h"
#include "render/features/fog/HeightFog.h"
#include "support/AddedScene.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Lightmap {

struct DayNightTest : PipelineTest {
    DayNightStartup* day = nullptr;

    DayNightTest() {
        LetRun(DayNight::StaticType());
        MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
        day = SceneObject::Make("Day")->AddComponent<DayNightStartup>();
        day->sunLight = &MakeSun(Vector3::forward);
        // With the clock stopped, a progress set by hand lasts until the frame has drawn it.
        day->isUpdate = false;
        day->dayNightTexCount = 4;
        day->lightmapLerp = AnimationCurve::Linear(0, 0, 1, 1);
    }
    static Vector4 Global(const char* name) { return Shader::Globals().GetVector(name); }
    void ShowAt(float progress) {
        day->dayNightProg = progress;
        Frame::Run();
    }
};

// With four hours the progress times 4 gives the hour and the share of the next: 0.3 * 4 = 1.2 is
// hour 1 with a share of 0.2. places holds the corner of the hour in x and y and that of the next
// in z and w, on a 2 by 2 sheet: hour 1 at (0.5, 0), hour 2 at (0, 0.5). Hour 3 blends into hour
// 0, and a progress of 1 counts as 0. Two hours blend straight by the progress, so 0.75 stays
// 0.75; three give zeros.
TEST_F(DayNightTest, GoesFromHourToHour) {
    struct Case {
        int count;
        float progress;
        Vector4 places;
        float share;
    };
    const Case cases[] = {
        {4, 0, {0, 0, 0.5f, 0}, 0},
        {4, 0.3f, {0.5f, 0, 0, 0.5f}, 0.2f},
        {4, 0.6f, {0, 0.5f, 0.5f, 0.5f}, 0.4f},
        {4, 0.9f, {0.5f, 0.5f, 0, 0}, 0.6f},
        {4, 1, {0, 0, 0.5f, 0}, 0},
        {2, 0.75f, {0, 0, 0.5f, 0}, 0.75f},
        {3, 0.75f, {}, 0},
    };
    for (const Case& one : cases) {
        day->dayNightTexCount = one.count;
        ShowAt(one.progress);
        EXPECT_EQ(Global("_DayNightLightmapUVs"), one.places) << one.count << " " << one.progress;
        EXPECT_NEAR(Global("_DayNightTime").x, one.share, 1e-4f) << one.count << " " << one.progress;
    }
}

TEST_F(DayNightTest, TimeRunsRoundTheDay) {
    day->isUpdate = true;
    // One step leads to 1901, which is past the day's 1800 and goes on at 101; the next frame
    // makes it 102.
    day->dayNightTime = 1900;
    day->dayNightTimeSpeed = 50; // a second a frame
    Frame::Run();
    EXPECT_NEAR(day->dayNightTime, 101, 0.01f);
    Frame::Run();
    EXPECT_NEAR(day->dayNightProg, 102.0f / 1800, 0.0001f);
    // With no length to divide by, the progress ends at 1, which has the same places as 0.
    day->timeLength = 0; // which is over at once
    Frame::Run();
    EXPECT_EQ(Global("_DayNightLightmapUVs"), (Vector4{0, 0, 0.5f, 0}));
    EXPECT_EQ(day->dayNightProg, 1);
}

// At 0.25 the colour is a quarter of the way from red to blue, the intensity 4 * 0.25 = 1 and the
// shadow strength 1 - 0.25 = 0.75. The angle curve is constant; its 1.25 comes out as a pitch of
// 45 degrees.
TEST_F(DayNightTest, TurnsAndColoursTheSun) {
    day->sunMove = true;
    day->mainLightAngle = AnimationCurve::Constant(0, 1, 1.25f);
    day->mainLightAngleY = 90;
    day->mainLightColor.colorKeys = {{Color::red, 0}, {Color::blue, 1}};
    day->mainLightIntensity = AnimationCurve::Linear(0, 0, 1, 4);
    day->mainLightStrength = AnimationCurve::Linear(0, 1, 1, 0);
    ShowAt(0.25f);
    const Light& sun = *day->sunLight;
    EXPECT_LT(Maths::Distance(sun.transform->GetEulerAngles(), {45, 90, 0}), 0.01f);
    EXPECT_EQ(sun.color, (Color{0.75f, 0, 0.25f, 1}));
    EXPECT_FLOAT_EQ(sun.intensity, 1);
    EXPECT_FLOAT_EQ(sun.shadowStrength, 0.75f);
}

TEST_F(DayNightTest, LeavesNothingBehind) {
    const char* names[] = {"_DayNightTime",          "_DayNightColor",        "_DayNightGrassColor",
                           "_DayNightHeightFogNear", "_DayNightHeightFogFar", "_DayNightLightmapUVs"};
    RenderSettings& settings = RenderSettings::Active();
    settings.fogColor = Color::green;
    // A single key gives red at any progress, unlike the green that has to come back.
    day->nfFog.colorKeys = day->heightFogNear.colorKeys = day->heightFogFar.colorKeys = {{Color::red, 0}};
    for (int round = 0; round < 2; ++round) {
        ShowAt(0.6f);
        EXPECT_EQ(settings.fogColor, Color::red);
        for (const char* name : names) EXPECT_NE(Global(name), Vector4()) << name;
        day->SetEnabled(false);
        EXPECT_EQ(settings.fogColor, Color::green);
        for (const char* name : names) EXPECT_EQ(Global(name), Vector4()) << name;
        day->SetEnabled(true);
    }
}

// Half way from white to black the sky is 0.5, which darkens the cutscene's green to (0, 0.5, 0).
// Disabling has to bring the full green back, or the second round would halve the 0.5 again to
// 0.25.
TEST_F(DayNightTest, GoesOnBehindTheFogOfACutscene) {
    RenderSettings& settings = RenderSettings::Active();
    settings.ownFogColor = Color::green;
    settings.fogColor = Color::blue;
    day->skyColor.colorKeys = {{Color::white, 0}, {Color::black, 1}};
    for (int round = 0; round < 2; ++round) {
        ShowAt(0.5f);
        EXPECT_EQ(settings.ownFogColor, Color(0, 0.5f, 0, 1));
        day->SetEnabled(false);
        EXPECT_EQ(settings.ownFogColor, Color::green) << "not that of an hour";
        EXPECT_EQ(settings.fogColor, Color::blue);
        day->SetEnabled(true);
    }
}

TEST_F(DayNightTest, SteadyFramesAllocateNothing) {
    day->isUpdate = true;
    // The first ten frames may still fill buffers and caches; the five after them are counted.
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t before = CountAllocations();
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), before);
}

// What fills the air before a wall and above it, in colours of its own.
struct Air {
    const char* name;
    void (*fill)(SceneObject& object);
};
// The lambdas capture nothing, so they convert to the plain function pointer of fill. They get an
// object that is still inactive, so a component has its fields and material before it becomes
// active.
static const Air airs[] = {
    {"fog", [](SceneObject&) { RenderSettings::Active().fog = true; }},
    {"mist",
     [](SceneObject& object) {
         auto& mist = *object.AddComponent<SrpMatHeightFog>();
         mist.heightColor = {0.5f, 0.6f, 0.7f, 1};
         mist.depthStart = 0, mist.depthEnd = 50;
     }},
    {"mist on the picture",
     [](SceneObject& object) {
         object.AddComponent<Client::SrpHightFog>()->material = New<Material>(*Shader::Find("features/HeightFog"));
     }},
    {"clouds with depth",
     [](SceneObject& object) {
         object.transform->SetPosition({0, 90, 200}), object.transform->SetLocalScale({900, 60, 900});
         auto& clouds = *object.AddComponent<SRPWeatherSystem::VolumeCloudSetting>();
         clouds.cloudMaterial = New<Material>(*Shader::Find("atmosphere/VolumeClouds"));
         clouds.heightWeight = 1, clouds.baseShapeOffset = -20, clouds.detailWeights = 0;
     }},
    {"clouds on a dome",
     [](SceneObject& object) {
         object.transform->SetLocalScale({500, 500, 500});
         object.AddComponent<MeshFilter>()->SetSharedMesh(SrpFeatures::SkySphere::Create("", 1, SrpFeatures::UVMode::Sphere).Get());
         object.AddComponent<MeshRenderer>()->SetSharedMaterial(New<Material>(*Shader::Find("atmosphere/Cloud")).Get());
     }},
};

// Wall and background are black, so the light that is added comes from the air. By day the sky is
// white and must not change the air's own picture at all. At night it is (0.1, 0.1, 0.2), and less
// than a third of the added light may remain: with sums of 1000 without the air and 4000 with it,
// the night may reach 1999.
TEST_F(DayNightTest, NothingInTheAirGlowsAtNight) {
    for (const Type* feature :
         {&SrpMatHeightFog::StaticType(), &Client::SrpHightFog::StaticType(), &SRPWeatherSystem::VolumeCloudSetting::StaticType()})
        LetRun(*feature);
    Camera& camera = *Camera::Main();
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = Color::black;
    camera.transform->LookAt({0, 1, 0});
    // The wall's front is 44.5 units from the camera, short of the 50 where fog and mist end.
    MakeThing(PrimitiveType::Cube, {0, 0, 40}, Color::black).transform->SetLocalScale({60, 20, 1});
    RenderSettings& settings = RenderSettings::Active();
    settings.fogColor = {0.5f, 0.6f, 0.7f, 1}, settings.fogEndDistance = 50;
    day->mainLightIntensity = AnimationCurve::Constant(0, 1, 1);
    day->skyColor.colorKeys = {{Color::white, 0}, {{0.1f, 0.1f, 0.2f, 1}, 0.5f}};
    const auto measure = [] {
        int sum = 0;
        for (const std::byte value : Draw(3)) sum += std::to_integer<int>(value);
        return sum;
    };
    for (const Air& air : airs) {
        SCOPED_TRACE(air.name);
        SceneObject& object = *SceneObject::Make("Air");
        object.SetActive(false);
        day->SetEnabled(false);
        const int without = measure();
        air.fill(object);
        object.SetActive(true);
        const int own = measure();
        EXPECT_GT(own, without);
        day->SetEnabled(true);
        day->dayNightProg = 0;
        EXPECT_EQ(measure(), own);
        day->dayNightProg = 0.5f;
        EXPECT_LT(measure() - without, (own - without) / 3);
        DestroyNow(&object);
        // The fog entry switches on a shared setting that does not go with the object, and the
        // next air must start without it.
        settings.fog = false;
    }
}

// A wall on a field.
struct BakedHoursTest : PipelineTest {
    const TemporaryFolder folder;
    ContentScenes scenes;
    DayNightStartup* day = nullptr;

    // lights is the inside of a JSON list, one entry for each baked hour. The scene comes from the
    // bundle that the build makes, and a frame runs before the source is taken away and the
    // objects are looked up. A test has to call this before DrawAt, which needs day.
    void Bake(const std::string& lights) {
        LetRun(DayNight::StaticType());
        FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"] })");
        FileWriter::Write(folder / "assets/field.scene",
                          R"({ "settings": { "lightmaps": { "bake": "Lightmaps", "lights": [)" + lights + R"(] } },
  "objects": [{ "name": "Main", "children": [{ "name": "Models", "children": [
    { "name": "Floor", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] },
    { "name": "Wall", "components": [{ "Transform": { "localPosition": [0, 1, 0], "localScale": [0.4, 2, 6] } },
                                     { "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": {} }] }] }] },
    { "name": "Eye", "tag": "MainCamera", "components": [{ "Transform": { "localPosition": [0, 9, 0], "localRotation": [90, 0, 0] } },
                                                         { "Camera": {} }] },
    { "name": "Day", "components": [{ "DayNightStartup": { "isUpdate": false, "dayNightTexCount": 4,
                                                           "lightmapLerp": { "linear": [[0, 0], [1, 1]] } } }] }] })");
        Builder::Build build({.project = folder.path, .out = folder / "out"});
        EXPECT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
        bundle = AssetBundle::LoadFromFile(folder / "out/server/scenes/map/field");
        SceneManager::SetSource(&scenes);
        SceneManager::LoadScene("field");
        Frame::Run();
        SceneManager::SetSource(nullptr);
        const Ref<Material> white = New<Material>(*Shader::Find("VukStandard"));
        // With one white material on floor and wall, the baked light alone makes the pixels
        // differ.
        for (MeshRenderer* renderer : FindObjectsOfType<MeshRenderer>()) renderer->SetSharedMaterial(white.Get());
        day = FindObjectsOfType<DayNightStartup>().at(0);
    }
    ~BakedHoursTest() override {
        // The scenes go first, since Unload(true) also destroys loaded assets that they use.
        SceneManager::UnloadAll();
        bundle->Unload(true);
    }

    // On the field to the left and to the right of the wall.
    std::pair<Color32, Color32> DrawAt(float progress) {
        day->dayNightProg = progress;
        Frame::Run();
        return {ScreenPixel(24, 32), ScreenPixel(40, 32)};
    }

private:
    Ref<AssetBundle> bundle;
};

// The sun shines from the left in the morning, from above at noon, from the right in the evening; at night the moon does, in blue.
TEST_F(BakedHoursTest, ShadowsGoRoundWithTheSun) {
    // A yaw of 90 sends the light towards +x, and at a pitch of 30 the wall, 2 high, throws a
    // shadow 2 / tan 30 = 3.5 long to the right. A yaw of 270 turns this round.
    Bake(R"({ "sun": [30, 90, 0], "color": "#FFB070", "sky": "#405070" }, { "sun": [90, 0, 0], "color": "#FFFFFF", "sky": "#607090" },
            { "sun": [30, 270, 0], "color": "#FF8050", "sky": "#403850" }, { "sun": [90, 0, 0], "color": "#203060", "sky": "#101828" })");
    const auto [morningLeft, morningRight] = DrawAt(0);
    const auto [noonLeft, noonRight] = DrawAt(0.25f);
    const auto [eveningLeft, eveningRight] = DrawAt(0.5f);
    const auto [nightLeft, nightRight] = DrawAt(0.75f);
    // 0.125 * 4 = 0.5 is half way from morning to noon, so the right side must come out between
    // the morning's shadow and the full light of noon.
    const auto [betweenLeft, betweenRight] = DrawAt(0.125f);
    EXPECT_GT(morningLeft.r, morningRight.r + 60);
    EXPECT_NEAR(noonLeft.r, noonRight.r, 10);
    EXPECT_GT(noonLeft.r, morningLeft.r);
    EXPECT_GT(eveningRight.r, eveningLeft.r + 60);
    EXPECT_GT(nightLeft.b, nightLeft.r + 20);
    EXPECT_LT(nightLeft.r, morningRight.r);
    EXPECT_GT(betweenRight.r, morningRight.r + 30);
    EXPECT_LT(betweenRight.r, noonRight.r - 10);
}

TEST_F(BakedHoursTest, ASingleLightGetsDarkWithTheSky) {
    Bake(R"({ "sun": [90, 0, 0], "color": "#C0C0C0", "sky": "#405070" })");
    // There is one baked light for the whole day, so the difference has to come from the sky's
    // colour: the night is darker and bluer, but not black.
    day->skyColor.colorKeys = {{Color::white, 0}, {{0.2f, 0.2f, 0.4f, 1}, 0.5f}};
    const Color32 noon = DrawAt(0).first, night = DrawAt(0.5f).first;
    EXPECT_GT(noon.r, 150);
    EXPECT_LT(night.r, noon.r * 2 / 3);
    EXPECT_GT(night.b, night.r);
    EXPECT_GT(night.r, 30);

    const Scene start = AddScene("Start", {});
    SceneManager::SetActiveScene(start);
    // The day moves to the new active scene while the field stays in its own, and the pixel must
    // not change.
    LoadedScene::Find(start)->TakeOver(*day->sceneObject);
    EXPECT_EQ(DrawAt(0.5f).first, night) << "the day stands in a scene beside it";
}

} // namespace SrpEngine::Lightmap
