#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"
#include "render/terrain/LandTest.h"
#include "render/terrain/TerrainLayerRendererCPU.h"
#include "support/pictures/Allocations.h"

namespace SrpEngine::Terrain {

struct GroundTest : LandTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {}, Vector3::forward);
    static constexpr Color32 background = {255, 0, 255, 255};

    GroundTest() {
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = {1, 0, 1, 1};
        camera.farClipPlane = 1000;
        MakeSun({-1, -2, 1});
    }

    void Look(const Vector3& position, const Vector3& target, const Vector3& up = Vector3::up) {
        camera.transform->SetPosition(position);
        camera.transform->LookAt(target, up);
        Frame::Run();
    }
    static int CountBackground(int side) {
        int count = 0;
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) count += ScreenPixel(x, y) == background;
        return count;
    }
};

TEST_F(GroundTest, RoughLandHasNoHoles) {
    UseScreen(64, 64);
    MakeLand(MakeData(512), {-256, 0, -256});
    setting().patch.cpuTerrainViewHalfWidth = setting().patch.cpuTerrainViewDistance = 512;
    for (const float height : {30.0f, 90.0f, 150.0f})
        for (int i = 0; i < 24; ++i) {
            const float x = static_cast<float>(i % 6 - 3) * 50 + 25, z = static_cast<float>(i / 6 - 2) * 70 + 35;
            Look({x, 20 + height, z}, {x, 0, z}, Vector3::forward);
            EXPECT_EQ(CountBackground(64), 0) << height << " above " << x << ", " << z;
        }
}

TEST_F(GroundTest, WithAndWithoutKernelsItIsTheSamePicture) {
    UseScreen(256, 144);
    Ref<SRPTerrainData> data = MakeData(256);
    SRPTerrain& land = MakeLand(data, {-128, 0, -128});
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
    setting().patch.useGPUDriven = false;
    land.SetDirty(true);
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
}

TEST_F(GroundTest, AJobFindsThePatchesThatKernelsFind) {
    UseScreen(256, 144);
    const Ref<SRPTerrainData> data = MakeData(256);
    const Ref<SceneObject> object = SceneObject::Make("Land");
    object->transform->SetPosition({-128, 0, -128});
    const auto renderer = std::make_unique<TerrainLayerRendererCPU>(*data->terrainLayers[0], *data);
    Look({0, 22, -60}, {0, 8, 0});
    ExpectPicture("Land");
    UseScreen(64, 64);
    for (int i = 0; i < 8; ++i) {
        const float x = static_cast<float>(i) * 15 - 50;
        Look({x, 110, x}, {x, 0, x}, Vector3::forward);
        EXPECT_EQ(CountBackground(64), 0) << x;
    }
}

TEST_F(GroundTest, FeetStandOnWhatIsDrawn) {
    UseScreen(9, 9);
    const Ref<SRPTerrainData> data = MakeData(64);
    MakeLand(data);
    camera.fieldOfView = 1;
    SceneObject& sole = MakePlate(0, {}, {0.004f, 0.0001f, 0.004f}, Color::blue);
    for (int i = 0; i < 20; ++i) {
        const float x = 3.37f + 2.71f * static_cast<float>(i), z = 60.1f - 2.83f * static_cast<float>(i);
        RaycastHit hit;
        ASSERT_TRUE(Physics::Raycast({{x, 100, z}, Vector3::down}, hit));
        EXPECT_NEAR(data->GetHeight(x, z, true), hit.point.y, 0.001f);
        for (const float lift : {0.02f, -0.02f}) {
            sole.transform->SetPosition(hit.point + Vector3::up * lift);
            Look(hit.point + Vector3::up, hit.point, Vector3::forward);
            const Color32 middle = ScreenPixel(4, 4);
            EXPECT_EQ(middle.b > middle.g, lift > 0) << x << ", " << z;
        }
    }
}

TEST_F(GroundTest, ComesAndGoesWithoutATrace) {
    UseScreen(64, 64);
    Ref<SRPTerrainData> hills = MakeData(128), others = MakeData(64, 2);
    const auto look = [&] { Look({64, 40, 0}, {64, 0, 64}); };
    const auto count = [&] { return look(), look(), Graphics::AllocatedBytes(); };
    for (const bool hasKernels : {true, false}) {
        setting().patch.useGPUDriven = hasKernels;
        count();
        SRPTerrain* land = &MakeLand(hills);
        count();
        land->SetEnabled(false);
        for (int i = 0; i < 10; ++i) look(); // pooled textures go
        const size_t without = count();
        EXPECT_EQ(CountBackground(64), 64 * 64);
        land->SetEnabled(true);
        const size_t with = count();
        const int open = CountBackground(64);
        EXPECT_LT(open, 64 * 64);
        for (int i = 0; i < 5; ++i) {
            land->terrainData = others;
            look();
            land->terrainData = hills;
            look();
            asset->MarkDirty();
            land->SetEnabled(false);
            land->SetEnabled(true);
            for (int frame = 0; frame < 10; ++frame) look();
            EXPECT_EQ(count(), with);
            EXPECT_EQ(CountBackground(64), open);
        }
        const size_t before = CountAllocations();
        look();
        EXPECT_EQ(CountAllocations(), before) << "a steady frame";
        DestroyNow(land->sceneObject);
        for (int i = 0; i < 10; ++i) look();
        EXPECT_EQ(count(), without);
    }
}

} // namespace SrpEngine::Terrain
