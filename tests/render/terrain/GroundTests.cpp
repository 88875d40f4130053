/*
 * Renders generated land through the pipeline and judges each frame by named pictures, single
 * pixels, triangle counts or the number of pixels that still show the clear colour. Most tests
 * make height data, place it in the scene and call Look, which renders one frame whose pixels are
 * then read. A changed setting is therefore seen only after another Look, and several tests mark
 * the land dirty in between. Two tests build the CPU renderer directly instead of a terrain
 * component.
 */
#include "engine/content/Resources.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Instantiate.h"
#include "render/pipeline/settings/CullingSetting.h"
#include "render/terrain/LandTest.h"
#include "render/terrain/TerrainDebug.h"
#include "render/terrain/TerrainLayerRendererCPU.h"
#include "support/pictures/Allocations.h"

namespace SrpEngine::Terrain {

TEST_F(GroundTest, RoughLandHasNoHoles) {
    UseScreen(64, 64);
    SRPTerrain& land = MakeLand(MakeData(512), {-256, 0, -256});
    int sky = 0;
    for (const bool hasKernels : {true, false}) {
        setting().patch.useGPUDriven = hasKernels;
        land.SetDirty(true);
        Look({-250, 60, -250}, {0, 0, 0});
        // The first round sets the reference, so the check below holds trivially then. It matters
        // in the second round, which may differ by at most 8 pixels.
        if (hasKernels) sky = CountBackground(64);
        EXPECT_NEAR(CountBackground(64), sky, 8) << "it goes as far without them";
        for (const float height : {30.0f, 90.0f, 150.0f})
            for (int i = 0; i < 24; ++i) {
                // x runs from -125 to 125 and z from -105 to 105, inside land that spans -256 to
                // 256. For i = 8, x is (2 - 3) * 50 + 25 = -25 and z is (1 - 2) * 70 + 35 = -35.
                const float x = static_cast<float>(i % 6 - 3) * 50 + 25, z = static_cast<float>(i / 6 - 2) * 70 + 35;
                // The view runs straight down, parallel to the default up vector, so another one
                // is needed to fix the camera's roll.
                Look({x, 20 + height, z}, {x, 0, z}, Vector3::forward);
                EXPECT_EQ(CountBackground(64), 0) << height << " above " << x << ", " << z << (hasKernels ? "" : " without kernels");
            }
    }
}

// One named picture is expected three times: with the settings as loaded, with a depth pass first,
// and without kernels. The depth pass stays on for the last one.
TEST_F(GroundTest, WithAndWithoutKernelsItIsTheSamePicture) {
    UseScreen(256, 144);
    Ref<SRPTerrainData> data = MakeData(256);
    SRPTerrain& land = MakeLand(data, {-128, 0, -128});
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
    setting().patch.usePreZPass = true;
    setting().MarkDirty();
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
    // A single zero texel masks out the whole layer, wherever it is sampled.
    data->terrainLayers[0]->maskTexture = New<Texture2D>(1, 1);
    data->terrainLayers[0]->maskTexture->SetPixels(std::vector<Color>{{0, 0, 0, 0}});
    data->terrainLayers[0]->maskTexture->Apply();
    Look({0, 22, -60}, {0, 8, 0});
    // CountBackground takes a square from pixel (0, 0), so this covers the first 144 of 256
    // columns.
    EXPECT_EQ(CountBackground(144), 144 * 144) << "one hole";
    data->terrainLayers[0]->maskTexture = nullptr;
    setting().patch.useGPUDriven = false;
    land.SetDirty(true);
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
}

TEST_F(GroundTest, LampsShadowsAndBakedLightLieOnIt) {
    UseScreen(256, 144);
    asset->shadow.isSupportShadow = true;
    const Ref<SRPTerrainData> data = MakeData(64);
    SRPTerrain& land = MakeLand(data, {-32, 0, 0});
    // Runs before the lamp exists, so the lamp keeps its default shadows.
    for (Light* sun : FindObjectsOfType<Light>()) sun->shadows = LightShadows::Hard;
    // Floats above the land, which peaks below 17 units, so that its shadow falls on the ground.
    SceneObject& roof = MakeThing(PrimitiveType::Cube, {4, 20, 20});
    roof.transform->SetLocalScale({6, 1, 6});
    roof.GetComponent<Renderer>()->renderingLayerMask = 5;
    Light& lamp = *SceneObject::Make("Lamp")->AddComponent<Light>();
    lamp.type = LightType::Point;
    lamp.transform->SetPosition({-10, 19, 20});
    lamp.color = {1, 0.2f, 0.2f, 1};
    lamp.range = 12, lamp.intensity = 6;
    const Ref<Texture2D> baked = New<Texture2D>(2, 1);
    baked->SetPixels(std::vector<Color>{{0.2f, 0.2f, 0.2f, 1}, {0.5f, 0.5f, 0.5f, 1}});
    baked->Apply();
    // Both ways of drawing must give the same two pictures, one for each lightmap index.
    for (const bool hasKernels : {true, false}) {
        setting().patch.useGPUDriven = hasKernels;
        for (const int lightmap : {-1, 0}) {
            // The list is filled in both cases, so the index alone decides: -1 leaves the baked
            // light out, 0 takes the first lightmap.
            RenderSettings::Active().lightmaps = {{baked}};
            data->lightmapIndex = lightmap;
            data->lightmapScaleOffset = {1, 1, 0, 0};
            land.SetDirty(true);
            Look({0, 32, -10}, {0, 12, 20});
            ExpectPicture(lightmap < 0 ? "Lit" : "Baked");
        }
    }
}

TEST_F(GroundTest, MirrorsAProbeOnlyWhereItsBoxLies) {
    const Ref<SRPTerrainData> data = MakeData(64);
    // Metallic and smooth, so that reflections dominate the colour of the land.
    for (TerrainSplatItem& item : data->terrainSplats.splatItemList) item.metallic = 1, item.roughness = 0.1f;
    MakeLand(data, {-32, 0, 0});
    const auto getSides = [&] {
        Look({0, 60, 20}, {0, 0, 20}, Vector3::forward);
        return std::pair{ScreenPixel(16, 32), ScreenPixel(48, 32)};
    };
    const auto [left, right] = getSides();
    ReflectionProbe& probe = *SceneObject::Make("Probe")->AddComponent<ReflectionProbe>();
    probe.transform->SetPosition({25, 10, 20});
    // Centred on x = 25 and 50 wide, the box covers x from 0 to 50. That is one half of the land,
    // which runs from -32 to 32, and nothing of the other.
    probe.size = {50, 40, 50};
    probe.texture = New<Cubemap>();
    probe.texture->width = probe.texture->height = 1;
    // Six faces of one texel with four bytes each make 24 bytes, all at full value.
    probe.texture->SetRawTextureData(std::vector<std::byte>(24, std::byte{255}));
    const auto [farSide, nearSide] = getSides();
    EXPECT_EQ(farSide, left);
    // Blue is the weakest channel in both splat colours, so a white reflection shows clearly
    // there.
    EXPECT_GT(nearSide.b, right.b + 20);
}

TEST_F(GroundTest, AJobFindsThePatchesThatKernelsFind) {
    UseScreen(256, 144);
    const Ref<SRPTerrainData> data = MakeData(256);
    const Ref<SceneObject> object = SceneObject::Make("Land");
    object->transform->SetPosition({-128, 0, -128});
    data->SetTerrainObject(*object);
    // Constructing the renderer is enough for it to take part in the frames below; no terrain
    // component is involved.
    auto renderer = std::make_unique<TerrainLayerRendererCPU>(*data->terrainLayers[0], *data);
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
    UseScreen(64, 64);
    for (int i = 0; i < 8; ++i) {
        const float x = static_cast<float>(i) * 15 - 50;
        Look({x, 110, x}, {x, 0, x}, Vector3::forward);
        EXPECT_EQ(CountBackground(64), 0) << x;
    }

    std::vector<std::string> log;
    const Ref<Listener> listener = New<Listener>("end", log);
    listener->act = [&](PassEvent, PipelineContext& pipelineContext) {
        // The callback can run again in the second frame, when the renderer is already gone.
        if (renderer) renderer->Prepare(pipelineContext);
        renderer.reset(); // while its job runs
    };
    Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingTransparents,
                                    {.ignoreQualityCheck = true});
    Frame::Run();
    // The first frame prepares and drops the renderer; after the second no land may be left on the
    // screen.
    Frame::Run();
    EXPECT_EQ(CountBackground(64), 64 * 64);
}

TEST_F(GroundTest, LandSmallerThanAPatchIsNotDrawn) {
    const Ref<SRPTerrainData> data = MakeData(12);
    const Ref<SceneObject> object = SceneObject::Make("Land");
    data->SetTerrainObject(*object);
    const TerrainLayerRendererCPU renderer(*data->terrainLayers[0], *data);
    // Looks at the middle of the 12 by 12 land, where a drawn patch would show.
    Look({6, 40, 6}, {6, 0, 6}, Vector3::forward);
    EXPECT_EQ(CountBackground(64), 64 * 64);
}

// Compares the physics ray, GetHeight and the drawn surface at 20 places. The land sits at the
// origin, so world positions can go to GetHeight unchanged.
TEST_F(GroundTest, FeetStandOnWhatIsDrawn) {
    UseScreen(9, 9);
    const Ref<SRPTerrainData> data = MakeData(64);
    MakeLand(data);
    // A narrow view from one unit away magnifies the ground, so that the tiny sole can fill the
    // middle pixel, (4, 4) of 9 by 9.
    camera.fieldOfView = 1;
    SceneObject& sole = MakePlate(0, {}, {0.004f, 0.0001f, 0.004f}, Color::blue);
    for (int i = 0; i < 20; ++i) {
        // Uneven steps land inside cells instead of on samples. x ends at 54.86 and z at 6.33, so
        // both stay within the 64 units.
        const float x = 3.37f + 2.71f * static_cast<float>(i), z = 60.1f - 2.83f * static_cast<float>(i);
        RaycastHit hit;
        ASSERT_TRUE(Physics::Raycast({{x, 100, z}, Vector3::down}, hit));
        EXPECT_NEAR(data->GetHeight(x, z, true), hit.point.y, 0.001f);
        for (const float lift : {0.02f, -0.02f}) {
            sole.transform->SetPosition(hit.point + Vector3::up * lift);
            Look(hit.point + Vector3::up, hit.point, Vector3::forward);
            const Color32 middle = ScreenPixel(4, 4);
            // The land has more green than blue. Raised by 0.02 the sole must show, sunk by 0.02
            // the land must cover it, so a drawn surface further off than that fails one of the
            // two.
            EXPECT_EQ(middle.b > middle.g, lift > 0) << x << ", " << z;
        }
    }
}

TEST_F(GroundTest, ComesAndGoesWithoutATrace) {
    UseScreen(64, 64);
    Ref<SRPTerrainData> hills = MakeData(128), others = MakeData(64, 2);
    const Ref<VukRenderPipelineAsset> other = Instantiate(asset); // another quality
    const auto look = [&] { Look({64, 40, 0}, {64, 0, 64}); };
    // The comma operator renders two frames before the bytes are read.
    const auto count = [&] { return look(), look(), Graphics::AllocatedBytes(); };
    for (const bool hasKernels : {true, false}) {
        setting().patch.useGPUDriven = hasKernels;
        count();
        SRPTerrain* land = &MakeLand(hills);
        count();
        land->SetEnabled(false);
        for (int i = 0; i < 10; ++i) look(); // pooled textures go
        // Measured after the land was drawn once, so that whatever stays allocated after first use
        // belongs to the baseline and the last check can ask for equality.
        const size_t without = count();
        EXPECT_EQ(CountBackground(64), 64 * 64);
        land->SetEnabled(true);
        const size_t with = count();
        const int open = CountBackground(64);
        EXPECT_LT(open, 64 * 64);
        for (int i = 0; i < 5; ++i) {
            // Each round swaps the data and the pipeline asset with frames in between, then turns
            // the land off and on with none, and ends in the state it began with.
            land->terrainData = others;
            look();
            land->terrainData = hills;
            look();
            GraphicsSettings::SetRenderPipelineAsset(other.Get());
            look();
            GraphicsSettings::SetRenderPipelineAsset(asset.Get());
            land->SetEnabled(false);
            land->SetEnabled(true);
            for (int frame = 0; frame < 10; ++frame) look();
            EXPECT_EQ(count(), with);
            EXPECT_EQ(CountBackground(64), open);
        }
        const size_t before = CountAllocations();
        look();
        EXPECT_EQ(CountAllocations(), before) << "a steady frame";
        // Memory must fall back to the level of the switched-off land, and the next round makes
        // its own.
        DestroyNow(land->sceneObject);
        for (int i = 0; i < 10; ++i) look();
        EXPECT_EQ(count(), without);
    }
}

TEST_F(GroundTest, WhatAWallHidesIsNotDrawn) {
    UseScreen(64, 64);
    // A copy, because useHiz is changed below and the bundled asset should keep its value.
    asset->cullingSetting = Instantiate(Resources::Bundle().LoadAsset<Culling::CullingSetting>("PipelineCulling"));
    setting().patch.analyze.useDebguInfo = true;
    const Ref<SRPTerrainData> data = MakeData(256);
    data->patchSize = {8, 8}; // what fills the view is never taken for hidden
    MakeLand(data, {-128, 0, 0});
    SceneObject& wall = MakeThing(PrimitiveType::Cube, {0, 20, 34}, Color::blue);
    // Stands 4 units in front of the camera and spans x from -20 to 20 and y from 0 to 40.
    wall.transform->SetLocalScale({40, 40, 0.1f});
    const auto count = [&](bool useHiz) {
        asset->cullingSetting->hiz.useHiz = useHiz;
        // Repeats the view so that the count is not taken from the first frame after a change.
        for (int i = 0; i < 3; ++i) Look({0, 25, 30}, {0, 24, 60});
        return TerrainDebug::terrainTriangleCount;
    };
    const int all = count(false);
    // If 1000 triangles are drawn without Hi-Z, fewer than 500 may remain behind the wall. With
    // the wall gone and Hi-Z still on, more than 900 must return.
    EXPECT_LT(count(true), all / 2);
    wall.SetActive(false);
    EXPECT_GT(count(true), all * 9 / 10) << "all but what hills hide";
}

TEST_F(GroundTest, EndsWithItsScene) {
    for (int i = 0; i < 5; ++i) {
        const Ref<SRPTerrainData> data = MakeData(64);
        SRPTerrain& land = MakeLand(data, {-32, 0, 0});
        Look({0, 40, -10}, {0, 0, 32});
        const int open = CountBackground(64);
        SRPEngine::OnPrepareChangeScene(); // ends the data while the old scene is still there
        // The Ref is still held here, yet it tests false once the data has been ended.
        EXPECT_FALSE(data);
        Look({0, 40, -10}, {0, 0, 32});
        EXPECT_GT(CountBackground(64), open);
        // The component outlives its data, so it is removed before the next round.
        DestroyNow(land.sceneObject);
    }
}

} // namespace SrpEngine::Terrain
