/*
 * Checks the tint of the picture while the camera is under water. A trigger box tells where the
 * pond lies and the pond's own height where its surface is. The sky is white, so a tint shows as a
 * drop in red. The effect also needs an entry in the features' profile, which LetRun provides, and
 * a material.
 */
#include "engine/physics/colliders/BoxCollider.h"
#include "render/terrain/details/SrpUnderWaterFeature.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Terrain {

// A pond under a white sky.
struct DivingTest : PipelineTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 5, 0}, {0, 5, 10});
    SrpUnderWaterFeature* water = nullptr;

    DivingTest() {
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = Color::white;
        SceneObject& pond = *SceneObject::Make("Pond");
        // Inactive until collider and material are set, so that the component wakes up complete.
        pond.SetActive(false);
        pond.transform->SetPosition({0, 2, 0});
        water = pond.AddComponent<SrpUnderWaterFeature>();
        auto* reach = pond.AddComponent<BoxCollider>();
        reach->SetSize({4, 2, 4});
        reach->SetIsTrigger(true);
        water->triggerCollider = reach;
        water->material = New<Material>(*Shader::Find("terrain/UnderWater"));
        pond.SetActive(true);
    }
};

TEST_F(DivingTest, ThePictureChangesWhereTheCameraDives) {
    const auto isTinted = [&](const Vector3& eye) {
        camera.transform->SetPosition(eye);
        Frame::Run();
        return ScreenPixel(32, 32).r < 250;
    };
    EXPECT_FALSE(isTinted({0, 1, 0})) << "without an entry in the features' profile";
    LetRun(SrpUnderWaterFeature::StaticType());
    asset->MarkDirty();
    // The surface is the pond's height of 2, although the box reaches from 1 to 3.
    EXPECT_TRUE(isTinted({0, 1.99f, 0}));
    EXPECT_FALSE(isTinted({0, 2, 0})) << "at the surface";
    EXPECT_FALSE(isTinted({5, 1, 0})) << "beside the pond";
    // Below the box it is still water: sideways the box is the limit, downwards it is not.
    EXPECT_TRUE(isTinted({0, -3, 0}));
    water->material = nullptr;
    EXPECT_FALSE(isTinted({0, 1, 0}));
}

TEST_F(DivingTest, NoPaleLineRunsAlongTheGround) {
    UseScreen(320, 240);
    LetRun(SrpUnderWaterFeature::StaticType());
    camera.transform->SetPosition({0, 1, 0});
    // The block's top is at -1 + 2 = 1, exactly at eye level, so its edge runs across the middle
    // of the picture.
    MakeThing(PrimitiveType::Cube, {0, -1, 4}, Color::black).transform->SetLocalScale({90, 4, 1});
    Draw(2);
    const int sky = ScreenPixel(160, 230).r;
    EXPECT_GT(sky, ScreenPixel(160, 10).r);
    // A pale line would be brighter than the sky. It would run sideways, so every row is looked at
    // but just each eighth column.
    for (int y = 0; y < 240; ++y)
        for (int x = 0; x < 320; x += 8) ASSERT_LE(ScreenPixel(x, y).r, sky + 1) << x << " " << y;
}

} // namespace SrpEngine::Terrain
