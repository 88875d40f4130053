#include "engine/physics/colliders/BoxCollider.h"
#include "render/terrain/details/SrpUnderWaterFeature.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Terrain {

TEST_F(PipelineTest, ThePictureChangesWhereTheCameraDives) {
    UseScreen(64, 64);
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 5, 0}, {0, 5, 10});
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = Color::white;
    const Ref<SceneObject> pond = SceneObject::Make("Pond");
    pond->SetActive(false);
    pond->transform->SetPosition({0, 2, 0});
    auto* water = pond->AddComponent<SrpUnderWaterFeature>();
    auto* reach = pond->AddComponent<BoxCollider>();
    reach->SetSize({4, 2, 4});
    reach->SetIsTrigger(true);
    water->triggerCollider = reach;
    water->material = New<Material>(*Shader::Find("terrain/UnderWater"));
    pond->SetActive(true);

    const auto isTinted = [&](const Vector3& eye) {
        camera.transform->SetPosition(eye);
        Frame::Run();
        return ScreenPixel(32, 32).r < 250;
    };
    EXPECT_FALSE(isTinted({0, 1, 0})) << "without an entry in the features' profile";
    LetRun(SrpUnderWaterFeature::StaticType());
    asset->MarkDirty();
    EXPECT_TRUE(isTinted({0, 1.99f, 0}));
    EXPECT_FALSE(isTinted({0, 2, 0})) << "at the surface";
    EXPECT_FALSE(isTinted({5, 1, 0})) << "beside the pond";
    EXPECT_TRUE(isTinted({0, -3, 0}));
    water->material = nullptr;
    EXPECT_FALSE(isTinted({0, 1, 0}));
}

} // namespace SrpEngine::Terrain
