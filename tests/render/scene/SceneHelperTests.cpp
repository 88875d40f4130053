/*
 * Checks small scene components frame by frame: obstacles that bend grass, objects fitted to the
 * screen's size, layers that slide with the device's tilt, and a renderer with named sets of
 * materials. The tests change an input, run frames and read the transforms, global shader
 * properties or materials that result. Copies are made of objects already adapted, to see that a
 * change is not applied twice.
 */
#include "support/pictures/PictureTest.h"

#include "engine/object/EngineEvent.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "render/scene/GravitySensor.h"
#include "render/scene/MaterialSwitcher.h"
#include "render/scene/QxGrass.h"
#include "render/scene/ScreenSize.h"

namespace Client {

struct SceneHelperTest : PictureTest {
    // The acceleration is shared by the whole process, so a tilt left behind would reach later
    // tests.
    ~SceneHelperTest() override { DeviceState::acceleration = {}; }
};

TEST_F(SceneHelperTest, AllWhoWalkThroughGrassBendIt) {
    // The global properties are written during a frame, so one has to run before the number of
    // obstacles is read.
    const auto count = [] {
        Frame::Run();
        return GlobalProperties::Get().GetInt("_PositionArray");
    };
    std::vector<Ref<SceneObject>> walkers;
    for (int i = 0; i < 12; ++i) {
        walkers.push_back(SceneObject::Make());
        walkers[static_cast<size_t>(i)]->transform->SetPosition({static_cast<float>(i), 0, 0});
        walkers[static_cast<size_t>(i)]->AddComponent(*Type::Find(i % 2 ? "QxGrass" : "QxGrassPos")); // scenes name either
    }
    // Twelve walk, but ten is the most that is handed to the shader.
    EXPECT_EQ(count(), 10);
    MakeCamera({11, 0, 0}, {}).sceneObject->tag = "MainCamera";
    count();
    const auto places = GlobalProperties::Get().GetNumbers("_ObstaclePositions");
    // Four numbers make up a place, so 4 * i is its x. Seen from x = 11 the nearest ten stand at 2
    // to 11, and 0 and 1 are left out.
    for (size_t i = 0; i < 10; ++i) EXPECT_GE(places[4 * i], 2) << "the nearest ones";
    for (int i = 0; i < 10; ++i) DestroyNow(walkers[static_cast<size_t>(i)].Get());
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(GlobalProperties::Get().GetNumbers("_ObstaclePositions")[4], 11);
    for (int i = 10; i < 12; ++i) DestroyNow(walkers[static_cast<size_t>(i)].Get());
    // The last one to leave must still bring the number down to 0.
    EXPECT_EQ(count(), 0);
}

TEST_F(SceneHelperTest, ThingsFollowTheScreensSize) {
    UseScreen(400, 200);
    Camera& camera = MakeCamera({0, 0, -10}, {});
    camera.sceneObject->tag = "MainCamera";
    // The argument is a null pointer that carries nothing but the type to make.
    const auto make = [](auto* type) {
        auto& made = *SceneObject::Make()->AddComponent<std::remove_pointer_t<decltype(type)>>();
        made.baseScreenWidth = 400, made.baseScreenHeight = 200;
        return &made;
    };
    auto* picture = make(static_cast<ScreenSizeAdaptor*>(nullptr));
    auto* left = make(static_cast<ScreenSizeAnchor*>(nullptr));
    auto* right = make(static_cast<ScreenSizeAnchor*>(nullptr));
    left->anchorToLeft = true;
    left->transform->SetPosition(camera.ScreenToWorldPoint({50, 100, 10}));
    // On a screen 400 wide this is 50 from the right edge, as the other anchor is 50 from the
    // left.
    right->transform->SetPosition(camera.ScreenToWorldPoint({350, 100, 10}));
    Frame::Run();
    EXPECT_EQ(picture->transform->GetLocalScale(), Vector3::one);
    UseScreen(800, 200);
    Frame::Run();
    // From 400 by 200 to 800 by 200 the aspect doubles from 2 to 4, and so does the width.
    EXPECT_EQ(picture->transform->GetLocalScale(), Vector3(2, 1, 1));
    EXPECT_NEAR(camera.WorldToScreenPoint(left->transform->GetPosition()).x, 50, 0.1);
    // Still 50 from the right edge: 800 - 50.
    EXPECT_NEAR(camera.WorldToScreenPoint(right->transform->GetPosition()).x, 750, 0.1);
    const Ref<SceneObject> wide = Instantiate(Ref<SceneObject>(picture->sceneObject)),
                           edge = Instantiate(Ref<SceneObject>(left->sceneObject));
    Frame::Run();
    // The copy was taken at a scale of 2 and must not be stretched again to 4.
    EXPECT_EQ(wide->transform->GetLocalScale(), Vector3(2, 1, 1)) << "copies are as wide";
    EXPECT_NEAR(camera.WorldToScreenPoint(edge->transform->GetPosition()).x, 50, 0.1);
    UseScreen(200, 200);
    Frame::Run();
    // The aspect is now half the base one, so the height doubles and the width returns to 1.
    EXPECT_EQ(picture->transform->GetLocalScale(), Vector3(1, 2, 1));
    EXPECT_EQ(wide->transform->GetLocalScale(), Vector3(1, 2, 1));
    EXPECT_EQ(edge->transform->GetPosition(), left->transform->GetPosition());
}

TEST_F(SceneHelperTest, LayersSlideAsThePhoneTilts) {
    SceneObject& layer = *SceneObject::Make("Layer");
    layer.transform->SetLocalPosition({10, 20, 30});
    auto& sensor = *layer.AddComponent<GravitySensor>();
    sensor.nodeList.push_back({.rect = layer.transform, .range = {4, 2}});
    const auto expect = [&](const Vector3& acceleration, const Vector3& place) {
        DeviceState::acceleration = acceleration;
        // The layer glides to its place over many frames.
        for (int i = 0; i < 400; ++i) Frame::Run();
        EXPECT_LT(Maths::Distance(layer.transform->GetLocalPosition(), place), 0.01f);
    };
    // The tilt times the range is added to the place at rest: 10 + 0.5 * 4 = 12 and 20 - 1 * 2 =
    // 18.
    expect({0.5f, -1, 0}, {12, 18, 30});
    // A tilt of -3 counts as -1, which gives 10 - 4 = 6.
    expect({-3, 0, 0}, {6, 20, 30});
    // Copied while displaced, the copy must not take 6 for its place at rest and slide on from
    // there.
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&layer));
    Frame::Run();
    Frame::Run();
    EXPECT_LT(Maths::Distance(copy->transform->GetLocalPosition(), {6, 20, 30}), 0.01f);
    // Tilts this small count as none; otherwise x would end at 10.2.
    expect({0.05f, 0.05f, -1}, {10, 20, 30}); // on a table
}

TEST_F(SceneHelperTest, ARendererHasSeveralSetsOfMaterials) {
    SceneObject& thing = MakeThing(PrimitiveType::Cube, {});
    auto& switcher = *thing.AddComponent<MaterialSwitcher>();
    const Ref<Material> day = New<Material>(), night = New<Material>();
    switcher.renderer = thing.GetComponent<Renderer>();
    switcher.materials = {{"day", {day}}, {"night", {night}}};
    switcher.Switch("night");
    EXPECT_EQ(switcher.renderer->GetSharedMaterial(), night);
    // 0 selects day. The indices -1 and 2 and the unknown name after them change nothing.
    for (const int index : {0, -1, 2}) switcher.Switch(index);
    switcher.Switch("dusk");
    EXPECT_EQ(switcher.renderer->GetSharedMaterial(), day);

    EngineEvent<> evening;
    // The event names the method and a fixed text, so the call has to find the Switch that takes a
    // name, not the one that takes an index.
    evening.authored = {{&switcher, "Switch", AuthoredListener::Mode::FixedArgument, "night"}};
    evening.Invoke();
    EXPECT_EQ(switcher.renderer->GetSharedMaterial(), night);
}

} // namespace Client
