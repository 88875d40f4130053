#include "render/atmosphere/day/DayNightStartup.h"

#include "builder/Build.h"
#include "engine/content/ContentScenes.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Shader.h"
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
    day->dayNightTime = 1900;
    day->dayNightTimeSpeed = 50; // a second a frame
    Frame::Run();
    EXPECT_NEAR(day->dayNightTime, 101, 0.01f);
    Frame::Run();
    EXPECT_NEAR(day->dayNightProg, 102.0f / 1800, 0.0001f);
    day->timeLength = 0; // which is over at once
    Frame::Run();
    EXPECT_EQ(Global("_DayNightLightmapUVs"), (Vector4{0, 0, 0.5f, 0}));
    EXPECT_EQ(day->dayNightProg, 1);
}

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
    day->nfFog.colorKeys = {{Color::red, 0}};
    for (int round = 0; round < 2; ++round) {
        ShowAt(0.6f);
        EXPECT_EQ(settings.fogColor, Color::red);
        settings.isFogLent = true;
        settings.fogColor = Color::blue;
        ShowAt(0.6f);
        EXPECT_EQ(settings.fogColor, Color::blue);
        settings.isFogLent = false;
        for (const char* name : names) EXPECT_NE(Global(name), Vector4()) << name;
        day->SetEnabled(false);
        EXPECT_EQ(settings.fogColor, Color::green);
        for (const char* name : names) EXPECT_EQ(Global(name), Vector4()) << name;
        day->SetEnabled(true);
    }
}

TEST_F(DayNightTest, SteadyFramesAllocateNothing) {
    day->isUpdate = true;
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t before = CountAllocations();
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), before);
}

// A wall on a field. The sun shines from the left in the morning, from above at noon, from the right in the evening; at night the moon
// does, in blue.
struct BakedHoursTest : PipelineTest {
    const TemporaryFolder folder;
    ContentScenes scenes;
    DayNightStartup* day = nullptr;

    BakedHoursTest() {
        LetRun(DayNight::StaticType());
        FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"] })");
        FileWriter::Write(folder / "assets/field.scene", R"({ "settings": { "lightmaps": { "bake": "Lightmaps", "lights": [
    { "sun": [30, 90, 0], "color": "#FFB070", "sky": "#405070" }, { "sun": [90, 0, 0], "color": "#FFFFFF", "sky": "#607090" },
    { "sun": [30, 270, 0], "color": "#FF8050", "sky": "#403850" }, { "sun": [90, 0, 0], "color": "#203060", "sky": "#101828" }] } },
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
        for (MeshRenderer* renderer : FindObjectsOfType<MeshRenderer>()) renderer->SetSharedMaterial(white.Get());
        day = FindObjectsOfType<DayNightStartup>().at(0);
    }
    ~BakedHoursTest() override {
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

TEST_F(BakedHoursTest, ShadowsGoRoundWithTheSun) {
    const auto [morningLeft, morningRight] = DrawAt(0);
    const auto [noonLeft, noonRight] = DrawAt(0.25f);
    const auto [eveningLeft, eveningRight] = DrawAt(0.5f);
    const auto [nightLeft, nightRight] = DrawAt(0.75f);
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

} // namespace SrpEngine::Lightmap
