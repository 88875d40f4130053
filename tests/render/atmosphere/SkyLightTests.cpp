/*
 * Tests the light that shines past trees and the volume clouds, mostly by drawing the same scene
 * twice with one thing changed and comparing the bytes. The fixture gives a sky, a camera and a
 * ground; MakeLight and MakeClouds add the component under test and enable it once it is filled
 * in. The clouds choose their quality from the length of their first frames, so the number of
 * frames drawn before a check matters.
 */
#include "render/atmosphere/shafts/RadialLightSetting.h"
#include "render/atmosphere/sky/VolumeCloudSetting.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Time.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

#include <cmath>

namespace SRPWeatherSystem {

struct SkyLightTest : SrpEngine::PipelineTest {
    Camera* camera = nullptr;

    SkyLightTest() {
        UseScreen(160, 120);
        LetRun(RadialLightSetting::StaticType());
        LetRun(VolumeCloudSetting::StaticType());
        UseSky();
        camera = &MakeCameraFor("MainCamera", 0, {0, 1.7f, -9}, {0, 3.5f, 0});
        camera->clearFlags = CameraClearFlags::Skybox;
        MakeThing(PrimitiveType::Plane, {}, {0.3f, 0.45f, 0.25f, 1}).transform->SetLocalScale({20, 1, 20});
    }

    static void ExpectSteadyFramesToAllocateNothing() {
        // Seventy frames are more than the 60 after which the clouds settle on a quality, so a
        // late change of level isn't counted among the steady frames.
        for (int i = 0; i < 70; ++i) Frame::Run();
        const size_t before = CountAllocations();
        for (int i = 0; i < 10; ++i) Frame::Run();
        EXPECT_EQ(CountAllocations(), before);
    }

    RadialLightSetting& MakeLight() {
        for (int i = 0; i < 7; ++i)
            MakeThing(PrimitiveType::Cube, {static_cast<float>(i) * 1.6f - 5, 3, static_cast<float>(i * 5 % 7)}, {0.35f, 0.25f, 0.2f, 1})
                .transform->SetLocalScale({0.4f, 6, 0.4f});
        SceneObject& object = *SceneObject::Make("Light");
        object.SetActive(false);
        auto& light = *object.AddComponent<RadialLightSetting>();
        light.sun = &MakeSun({-0.12f, -0.45f, -1}, 0.8f);
        light.blitMaterial = New<Material>(*Shader::Find("atmosphere/RadialLight"));
        light.sunColor = {1, 0.9f, 0.7f, 1}, light.sunRadialColor = {1, 0.8f, 0.5f, 1};
        light.mainLightIntensity = 1;
        object.SetActive(true);
        return light;
    }

    // Smooth random heaps that repeat.
    static Ref<Texture3D> MakeNoise(int waves) {
        constexpr int side = 32;
        const Ref<Texture3D> noise = New<Texture3D>();
        noise->width = noise->height = noise->depth = side, noise->mipmaps = false, noise->linear = true;
        std::vector<uint32_t> pixels;
        // A whole number of waves fits the side of 32. At x = 32 the angle is 2 pi times the
        // waves, which equals that at 0, so the edges meet when the noise repeats.
        const float turn = 6.2831853f / side * static_cast<float>(waves);
        for (int i = 0; i < side * side * side; ++i) {
            // x runs fastest, then y, then z: 1058 is 1024 + 32 + 2 and gives 2, 1, 1.
            const Vector3 at =
                Vector3{static_cast<float>(i % side), static_cast<float>(i / side % side), static_cast<float>(i / side / side)} * turn;
            const float value = std::sin(at.x + std::sin(at.z)) * std::cos(at.y) + std::sin(2 * at.z + at.y) * std::cos(at.x) * 0.5f;
            // The waves sum to at most 1.5 either way, which could give -0.1 to 1.1 and so needs
            // the clamp. The multiplication copies the byte into all four channels: a value of 0
            // gives 128, or 0x80808080.
            pixels.push_back(0x01010101u * static_cast<uint32_t>(std::lround(Maths::Clamp01(0.5f + 0.4f * value) * 255)));
        }
        noise->SetRawTextureData(std::as_bytes(std::span(pixels)));
        return noise;
    }
    VolumeCloudSetting& MakeClouds() {
        SceneObject& object = *SceneObject::Make("Clouds");
        object.SetActive(false);
        object.transform->SetPosition({0, 60, 150});
        object.transform->SetLocalScale({300, 60, 150});
        auto& clouds = *object.AddComponent<VolumeCloudSetting>();
        clouds.cloudMaterial = New<Material>(*Shader::Find("atmosphere/VolumeClouds"));
        clouds.shapeNoiseTex = MakeNoise(1), clouds.detailNoiseTex = MakeNoise(3);
        clouds.shapeNoiseScale = {0.05f, 0.08f, 0.05f, 0};
        clouds.vLightDir = {0.5f, 1, -0.3f};
        clouds.botColor = {0.5f, 0.6f, 0.75f, 1};
        object.SetActive(true);
        return clouds;
    }
};

TEST_F(SkyLightTest, ShinesPastTrees) {
    RadialLightSetting& light = MakeLight();
    Draw();
    ExpectPicture("RadialLight");
    ExpectSteadyFramesToAllocateNothing();
    const auto all = Draw();
    // The shafts go first and then the disc, so the pictures tell the two apart. What is left must
    // equal the picture without the component.
    light.radialCount = 0;
    const auto disc = Draw();
    EXPECT_NE(disc, all);
    light.sunColor = Color::black;
    const auto none = Draw();
    EXPECT_NE(none, disc);
    light.SetEnabled(false);
    EXPECT_EQ(Draw(), none) << "without rounds there are no shafts";
}

TEST_F(SkyLightTest, IsSeenOnlyTowardsTheSun) {
    RadialLightSetting& light = MakeLight();
    SrpEngine::PipelineContext context(*asset);
    context.camera = camera;
    // The sun stands about 7 degrees to the right of straight ahead. A turn of -50 leaves it 57
    // degrees off, while a turn of 120 leaves it 113 degrees off and behind the camera.
    const std::pair<float, bool> directions[] = {{0, true}, {50, true}, {-50, true}, {120, false}, {180, false}, {-120, false}};
    for (const auto& [angle, isSeen] : directions) {
        light.SetEnabled(false);
        camera->transform->SetRotation(Quaternion::Euler(-10, angle, 0));
        const auto clear = Draw();
        light.SetEnabled(true);
        // Asked while the light is enabled and the camera already turned. A light out of view must
        // not ask for a depth map that it won't use.
        const bool needsDepth = light.GetAttributeFlag(context) & AttributeFlag::DepthMap;
        EXPECT_EQ(needsDepth, isSeen) << angle;
        EXPECT_EQ(Draw() != clear, isSeen) << angle;
    }
}

TEST_F(SkyLightTest, CloudsHaveDepth) {
    MakeThing(PrimitiveType::Cube, {-3, 3, 3}).transform->SetLocalScale({1, 9, 1});
    const VolumeCloudSetting& clouds = MakeClouds();
    Draw(3);
    ExpectPicture("VolumeClouds");
    EXPECT_FALSE(clouds.GetCurrentQuality() == 0);
    ExpectSteadyFramesToAllocateNothing();
}

TEST_F(SkyLightTest, CloudsLeaveNoRimsOnWhatStandsBeforeThem) {
    for (const float x : {-4.0f, -2.3f, 0.0f, 2.1f, 4.2f})
        MakeThing(PrimitiveType::Cube, {x, 6, 3}, Color::black).transform->SetLocalScale({0.1f + 0.1f * std::abs(x), 12, 0.1f});
    const auto clear = Draw(2);
    // One entry serves whatever level the frame times choose, so the coarseness stays fixed during
    // the comparison.
    MakeClouds().qualityConfig = {{DownSample::Down_8, false}};
    const auto cloudy = Draw(3);
    EXPECT_GT(CountDifferences(clear, cloudy), 3000u);
    for (size_t i = 0; i < clear.size(); i += 4) {
        // A pixel has four bytes and the first one decides here. For i = 1000 the message names
        // pixel 250 as column 90 of row 1.
        const bool isBlack = std::to_integer<int>(clear[i]) < 5;
        ASSERT_TRUE(!isBlack || cloudy[i] == clear[i]) << i / 4 % 160 << " " << i / 4 / 160;
    }
}

// On quick devices the sky is blurred towards a point.
TEST_F(SkyLightTest, CloudsBlurNothingThatIsSolid) {
    for (const float x : {-4.0f, -2.3f, 0.0f, 2.1f, 4.2f})
        MakeThing(PrimitiveType::Cube, {x, 6, 3}, Color::black).transform->SetLocalScale({0.2f, 12, 0.1f});
    VolumeCloudSetting& clouds = MakeClouds();
    const auto drawWith = [&](bool isBlurred) {
        clouds.qualityConfig = {{DownSample::Down_8, isBlurred}};
        return Draw(3);
    };
    const auto sharp = drawWith(false), blurred = drawWith(true);
    // The blur must change something, or the two checks below would pass without it.
    EXPECT_NE(sharp, blurred);
    EXPECT_EQ(CountDifferences(sharp, blurred, 24), 0u) << "a hundredth of the way, with no black from the poles";
    for (size_t i = 0; i < sharp.size(); i += 4) ASSERT_TRUE(sharp[i] != std::byte() || blurred[i] == std::byte()) << i / 4;
}

TEST_F(SkyLightTest, CloudsThinOutBeforeThings) {
    VolumeCloudSetting& clouds = MakeClouds();
    clouds.qualityConfig = {{DownSample::Down_0, false}};
    // The wall stands at the centre of the cloud volume, so there is cloud before it as well as
    // behind. More softness thins the cloud close before it and lets more of its black through.
    MakeThing(PrimitiveType::Cube, {0, 60, 150}, Color::black).transform->SetLocalScale({400, 100, 1});
    const auto brightness = [&](float softness) {
        clouds.softLayerCloud = softness;
        int sum = 0;
        for (const std::byte value : Draw(3)) sum += std::to_integer<int>(value);
        return sum;
    };
    EXPECT_GT(brightness(0), brightness(60) + 10000);
}

TEST_F(SkyLightTest, CloudsAreAsFineAsTheirFirstFramesAllow) {
    VolumeCloudSetting& clouds = MakeClouds();
    const auto levelAfter = [&](int frames, int framesASecond) {
        // Fixes the length of a frame whatever the machine does: 20 makes it 0.05 seconds.
        Time::captureFramerate = framesASecond;
        Draw(frames);
        return clouds.GetCurrentQuality();
    };
    // Enabling starts the judgement afresh; otherwise the frames of earlier calls would still
    // count.
    const auto again = [&] { clouds.SetEnabled(false), clouds.SetEnabled(true); };
    EXPECT_EQ(levelAfter(1, 60), 3);
    again();
    EXPECT_EQ(levelAfter(10, 30), 2);
    EXPECT_EQ(levelAfter(1, 20), 1);
    // 10 + 1 + 49 makes 60 frames. The same 20 gave level 1 after 11 frames and gives 0 here, so
    // the newest frame alone doesn't decide.
    EXPECT_EQ(levelAfter(49, 20), 0);
    EXPECT_EQ(levelAfter(5, 60), 0) << "60 frames have passed";
    clouds.qualityConfig = {{DownSample::Down_32, false}}; // fewer than there are levels
    again();
    EXPECT_EQ(levelAfter(1, 60), 3);
    clouds.cloudMaterial = nullptr;
    Draw(3);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"请放入云材质"});
}

} // namespace SRPWeatherSystem
