/*
 * Checks what scene helpers do to light and maps: switching a scene between two lightings, giving
 * one camera its own ambient light, handing light maps to renderers and converting places to map
 * coordinates. The results are read from the active render settings, from the renderers or from a
 * pixel of the drawn picture. Two tests also destroy objects midway, to see that the remaining
 * ones are still served.
 */
#include "render/scene/CameraEnvLighting.h"
#include "render/scene/MinimapCamera.h"
#include "render/scene/PrefabLightmap.h"
#include "render/scene/SceneLightSwitch.h"
#include "support/pictures/PictureTest.h"

using namespace Engine;

namespace {

struct LightingTest : PictureTest {
    RenderSettings& settings = RenderSettings::Active();
};

TEST_F(LightingTest, ASceneHasTwoLights) {
    auto& lights = *SceneObject::Make("Lights")->AddComponent<Client::SceneLightSwitch>();
    lights.warm.lightGroup = SceneObject::Make("Lamps");
    lights.ActiveWarm();
    EXPECT_EQ(settings.ambientMode, Rendering::AmbientMode::Skybox) << "no colour is named";
    lights.warm.ambientSkyColor = Color::red;
    lights.cool.ambientMode = Rendering::AmbientMode::Flat;
    lights.cool.ambientLight = Color::blue;
    lights.cool.fog = true;
    // Called by name through the type's methods, so ActiveCool has to stay registered there.
    lights.GetType().FindMethod("ActiveCool")->Call(lights);
    EXPECT_FALSE(lights.warm.lightGroup->IsActiveSelf());
    // The flat ambientLight arrives in the settings as the sky colour.
    EXPECT_EQ(settings.ambientSkyColor, Color::blue);
    EXPECT_EQ(settings.ambientIntensity, 1) << "unless it says otherwise";
    EXPECT_TRUE(settings.fog);
    lights.ActiveWarm();
    EXPECT_TRUE(lights.warm.lightGroup->IsActiveSelf());
    EXPECT_EQ(settings.ambientMode, Rendering::AmbientMode::Trilight);
    EXPECT_EQ(settings.ambientSkyColor, Color::red);
    // Warm asks for no fog, so what cool switched on must not linger.
    EXPECT_FALSE(settings.fog);
}

TEST_F(LightingTest, ACameraSeesTheSceneInALightOfItsOwn) {
    settings.ambientMode = Rendering::AmbientMode::Flat;
    settings.ambientSkyColor = Color::red;
    settings.ambientIntensity = 1;
    Camera& camera = MakeCamera({0, 0, -2}, {});
    MakeThing(PrimitiveType::Cube, {});
    Frame::Run();
    const Color32 before = ScreenPixel(32, 32);
    auto& lighting = *camera.sceneObject->AddComponent<Kestrom::CameraEnvLighting>();
    lighting.ambientMode = Rendering::AmbientMode::Flat;
    lighting.ambientLight = Color::blue;
    lighting.ambientIntensity = 1;
    Frame::Run();
    const Color32 after = ScreenPixel(32, 32);
    EXPECT_TRUE(before.r > before.b && after.b > after.r);
    // The blue light holds for this camera's picture, and the shared settings still read red after
    // the frame.
    EXPECT_EQ(settings.ambientSkyColor, Color::red) << "for others all is as it was";
}

TEST_F(LightingTest, CopiesOfATemplateFindTheirLightMaps) {
    Renderer &wall = *MakeThing(PrimitiveType::Cube, {}).GetComponent<Renderer>(),
             &gone = *MakeThing(PrimitiveType::Cube, {}).GetComponent<Renderer>();
    auto& places = *wall.sceneObject->AddComponent<Client::PrefabLightmap>();
    places.dataList = {{&gone, 1, {}}, {&wall, 2, {0.5f, 0.5f, 0, 0.5f}}};
    // Destroyed before the first frame, so the list starts with a dead renderer. It has to be
    // skipped without keeping the wall behind it from getting its entry.
    DestroyNow(gone.sceneObject);
    Frame::Run();
    EXPECT_EQ(wall.lightmapIndex, 2);
    EXPECT_EQ(wall.lightmapScaleOffset, Vector4(0.5f, 0.5f, 0, 0.5f));
}

TEST_F(LightingTest, PlacesOnTheMapAreThoseOfThePicture) {
    using Kestrom::MinimapCamera;
    const auto make = [](float turn) -> MinimapCamera& {
        Camera& camera = *SceneObject::Make("Map")->AddComponent<Camera>();
        camera.orthographic = true;
        camera.orthographicSize = 50;
        camera.transform->SetPosition({100, 80, -20});
        camera.transform->SetEulerAngles({90, turn, 0});
        return *camera.sceneObject->AddComponent<MinimapCamera>();
    };
    MinimapCamera& map = make(90);
    // Adding the component switches the camera off; its placement is still used for the
    // conversion.
    EXPECT_FALSE(map.GetComponent<Camera>()->GetEnabled());
    EXPECT_EQ(map.TransformWorldToUV({100, 5, -20}), Vector2::zero);
    // What lies to the right of the middle in the picture, the camera sees there, too.
    Camera& camera = *map.GetComponent<Camera>();
    camera.SetAspect(1);
    // The picture is 100 units high and wide, so the first place, 20 units from the middle, lies
    // 0.2 away from it. Map coordinates are zero in the middle where the viewport has 0.5, hence
    // the subtraction. Both places have a height of 0, which the way back has to return.
    for (const Vector3& place : {Vector3{120, 0, -20}, Vector3{90, 0, 10}}) {
        const Vector2 uv = map.TransformWorldToUV(place);
        const Vector3 seen = camera.WorldToViewportPoint(place);
        EXPECT_NEAR(uv.x, seen.x - 0.5f, 1e-4f);
        EXPECT_NEAR(uv.y, seen.y - 0.5f, 1e-4f);
        EXPECT_LT(Maths::Distance(map.TransformUVToWorld(uv), place), 1e-3f);
    }
    const MinimapCamera& next = make(0);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "there are two";
    // The newer map has become the instance, so the older one must not clear it when it goes.
    DestroyNow(map.sceneObject);
    EXPECT_EQ(MinimapCamera::Instance(), &next) << "the older one takes nothing along";
    DestroyNow(next.sceneObject);
    EXPECT_FALSE(MinimapCamera::Instance());
}

} // namespace
