/*
 * Draws trees before a low sun through the volume light feature, then compares frames, stored
 * pictures and the numbers left in the fog material. The fixture builds the scene, and MakeStartup
 * adds a sun, a fog object and a startup, either in the engine's types or in the client's. They
 * share the fixture's one profile and one material, so a test changes a field, draws, and reads
 * the result back. The numbers are those of the last frame drawn, hence a Draw before each look at
 * them.
 */
#include "render/atmosphere/fog/VolumeLightStartup.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "render/atmosphere/day/DayNightCycleProfile.h"
#include "render/features/QxFeaturesSettings.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::SrpFeatures {

using Client::SceneOptimizeMgr;

// Trees before a low sun, in the fog of the morning.
struct LitFogTest : PipelineTest {
    Ref<Client::QxFeaturesSettings> settings = ScriptableObject::CreateInstance<Client::QxFeaturesSettings>();
    Ref<SrpFullScreenFogProfile> profile = ScriptableObject::CreateInstance<SrpFullScreenFogProfile>();
    Ref<Material> fog = New<Material>(*Shader::Find("atmosphere/VolumeFog"));
    Light* light = nullptr;

    LitFogTest() {
        UseScreen(160, 120);
        asset->featuresSetting = settings;
        settings->volumeLight.enable = true;
        LetRun(Sun::StaticType());
        const auto entry = ScriptableObject::CreateInstance<VolumeLightSetting>();
        entry->typeFeatureFullName = VolumLight::StaticType().fullName;
        asset->srpFeaturesSetting->components.push_back(entry);
        profile->fogDensity = 0.3f;
        profile->sunShaftSampleCount = 20;
        profile->sunShaftBrightness = 0.45f;

        UseSky();
        MakeCameraFor("MainCamera", 0, {0, 1.5f, -8}, {0, 3, 0}).clearFlags = CameraClearFlags::Skybox;
        MakeThing(PrimitiveType::Plane, {}, {0.3f, 0.45f, 0.25f, 1}).transform->SetLocalScale({20, 1, 20});
        for (int i = 0; i < 7; ++i) {
            // The centre lies at half the height of 6, so the trunks stand on the ground. The
            // depths i * 5 % 7 run 0, 5, 3, 1, 6, 4, 2, which scatters the trees with no two in
            // one row.
            SceneObject& tree = MakeThing(PrimitiveType::Cube, {static_cast<float>(i) * 1.6f - 5, 3, static_cast<float>(i * 5 % 7)},
                                          {0.35f, 0.25f, 0.2f, 1});
            tree.transform->SetLocalScale({0.4f, 6, 0.4f});
        }
        // The light travels towards the camera at z = -8, so the sun stands behind the trees and
        // shafts can fall between them.
        light = &MakeSun({-0.12f, -0.35f, -1}, 0.8f);
        light->color = {1, 0.85f, 0.6f, 1};
    }
    // The switch behind SetHeightFogEnable is reached through static calls and not through the
    // fixture, so it is cleared here before the next test.
    ~LitFogTest() override { SceneOptimizeMgr::Forget(); }

    // Builds the same scene from either family of types, which lets their pictures be compared
    // byte for byte. The sun component goes on the fixture's light and the rest on a new object,
    // so destroying the startup's object leaves the sun component behind.
    template <class Startup, class SunClass, class Fog> Startup& MakeStartup() {
        auto* sun = light->sceneObject->AddComponent<SunClass>();
        sun->dayNightProfile = ScriptableObject::CreateInstance<SrpDayNightCycleProfile>();
        sun->isAuto = false;
        sun->material = New<Material>(*Shader::Find("atmosphere/Sun"));
        SceneObject& holder = *SceneObject::Make("Fog");
        // Components of an inactive object aren't enabled yet. Switching it on after the fields
        // are set lets the startup find its sun and its fog object; lacking them, it complains, as
        // TellsWhatASceneLacks shows.
        holder.SetActive(false);
        auto* object = holder.AddComponent<Fog>();
        object->materialFog = fog;
        object->materialBlur = New<Material>(*Shader::Find("atmosphere/FogBlur"));
        object->fogProfile = profile;
        object->fogColor = {0.45f, 0.5f, 0.55f, 1};
        object->vLLevel = 0;
        auto* startup = holder.AddComponent<Startup>();
        startup->sunObject = sun;
        startup->volumLightObject = object;
        holder.SetActive(true);
        return *startup;
    }
    SrpVolumeLightStartup& MakeEngines() { return MakeStartup<SrpVolumeLightStartup, SrpSunObject, SrpVolumLightObject>(); }
    Client::VolumeLightStartup& MakeClients() {
        return MakeStartup<Client::VolumeLightStartup, Client::QxSunObject, Client::QxVolumLightObject>();
    }

    static auto Draw() { return PictureTest::Draw(2); }
    // Views the flat array of floats as vectors of four, so 64 floats give 16 slots, one for each
    // light.
    std::span<const Vector4> Slots(const char* name) const {
        const auto numbers = fog->GetNumbers(name);
        return {reinterpret_cast<const Vector4*>(numbers.data()), numbers.size() / 4};
    }
};

TEST_F(LitFogTest, ShowsSunAndShaftsAlikeByBothRoads) {
    const auto clear = Draw();
    SrpVolumeLightStartup& engines = MakeEngines();
    const auto drawn = Draw();
    ExpectPicture("LitFog");
    DestroyNow(engines.sceneObject);
    DestroyNow(light->GetComponent<SrpSunObject>());
    EXPECT_EQ(Draw(), clear);
    Client::VolumeLightStartup& clients = MakeClients();
    EXPECT_EQ(Draw(), drawn);
    clients.volumLightObject->vLLevel = 1; // the same fog, not softened
    const auto sharp = Draw();
    size_t difference = 0;
    for (size_t i = 0; i < sharp.size(); ++i)
        difference += static_cast<size_t>(std::abs(std::to_integer<int>(sharp[i]) - std::to_integer<int>(drawn[i])));
    EXPECT_GT(difference, 0u);
    // The limit is a mean of 3 steps a byte: 160 by 120 pixels of four bytes are 76800 bytes, so
    // the sum stays below 230400.
    EXPECT_LT(difference, 3 * sharp.size());
}

TEST_F(LitFogTest, FollowsItsSwitches) {
    const auto clear = Draw();
    Client::VolumeLightStartup& startup = MakeClients();
    const auto drawn = Draw();
    EXPECT_NE(drawn, clear);
    // Turns one switch off and on again while the others stay on, so a clear picture can be laid
    // to that switch alone. The fog must then come back unchanged to the byte.
    const auto expectSwitch = [&](auto&& turn) {
        turn(false);
        EXPECT_EQ(Draw(), clear);
        turn(true);
        EXPECT_EQ(Draw(), drawn);
    };
    expectSwitch([](bool isOn) { SceneOptimizeMgr::SetHeightFogEnable(isOn); });
    expectSwitch([&](bool isOn) { startup.SetEnabled(isOn); });
    expectSwitch([&](bool isOn) { settings->volumeLight.enable = isOn; });
    SceneOptimizeMgr::SetHeightFogEnable(true); // once more, which registers nothing twice
    // While the startup is disabled, turning the height fog off and on must not bring its fog
    // back.
    startup.SetEnabled(false);
    SceneOptimizeMgr::SetHeightFogEnable(false);
    SceneOptimizeMgr::SetHeightFogEnable(true);
    EXPECT_EQ(Draw(), clear);
}

TEST_F(LitFogTest, TheLastSceneThatShinesHasTheSun) {
    SrpVolumeLightStartup &first = MakeEngines(), &second = MakeEngines();
    const Ref<SrpSunObject> firstSun = first.sunObject, secondSun = SceneObject::Make("Next sun")->AddComponent<SrpSunObject>();
    second.SetEnabled(false);
    // The sun is swapped while the startup is off, since enabling is what puts it in ofScene.
    second.sunObject = secondSun;
    second.SetEnabled(true);
    EXPECT_EQ(SrpSunObject::ofScene, secondSun.Get());
    second.SetEnabled(false);
    EXPECT_EQ(SrpSunObject::ofScene, firstSun.Get());
    second.SetEnabled(true);
    DestroyNow(second.sceneObject);
    EXPECT_EQ(SrpSunObject::ofScene, firstSun.Get());
}

TEST_F(LitFogTest, SteadyFramesAllocateNothing) {
    MakeEngines();
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t before = CountAllocations();
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(LitFogTest, KnowsItsLights) {
    light->transform->SetForward(Vector3::down);
    light->color = {1, 0.5f, 0.25f, 1}, light->intensity = 2, light->shadowStrength = 0.5f;
    Light& low = MakeSun({1, 0, 0}, 2);
    MakeEngines();
    auto* celestial = low.sceneObject->AddComponent<Client::QxCelestialObject>();
    celestial->horizonMultiplier = {2, 3, 1};
    celestial->shaftMultiplier = 5;
    Draw();
    // Slot 0 belongs to the fixture's light. Its position is the direction turned round, so down
    // becomes {0, 1, 0}, and its colour carries the intensity of 2 in w.
    const Vector4 expected[] = {{0, 1, 0, -1}, {1, 0.5f, 0.25f, 2}, {8, 1, 0.5f, 1}, {0, 0, 1, 2}};
    const char* names[] = {"_VendrelDirLightPosition", "_VendrelDirLightColor", "_VendrelDirLightPower", "_VendrelDirLightVar1"};
    for (size_t i = 0; i < 4; ++i) EXPECT_LT(Maths::Distance(Slots(names[i])[0], expected[i]), 1e-5f) << names[i];
    EXPECT_EQ(Slots("_VendrelDirLightVar1")[1], (Vector4{0, 0, 5, 4}));

    // One that went leaves no light behind.
    low.SetEnabled(false);
    Draw();
    EXPECT_EQ(Slots("_VendrelDirLightColor")[1], Vector4());
    DestroyNow(low.sceneObject);
    DestroyNow(light->sceneObject);
    Draw();
    Draw();
    EXPECT_EQ(Slots("_VendrelDirLightColor")[0], Vector4());
    EXPECT_EQ(std::exchange(complaints, {}), (std::vector<std::string>{"sun == null", "没有灯光，请检查"}));
}

TEST_F(LitFogTest, TakesSixteenLights) {
    for (int i = 0; i < 20; ++i) MakeSun(Vector3::down, 0.01f);
    MakeEngines();
    Draw();
    EXPECT_EQ(Slots("_VendrelDirLightColor").size(), 16u);
}

TEST_F(LitFogTest, IsAsDenseAsTheSunSays) {
    light->transform->SetForward(Vector3::down);
    profile->fogDensity = 0.8f;
    profile->fogDensityGradient.alphaKeys = {{0, 0.5f}, {0.5f, 1}};
    profile->sunShaftSampleCount = 10, profile->sunShaftBrightness = 0.075f;
    profile->sunShaftTintColor = {1, 0.5f, 0, 0.5f};
    SrpVolumeLightStartup& startup = MakeEngines();
    Draw();
    const auto expect = [&](const char* name, const Vector4& value) {
        EXPECT_LT(Maths::Distance(fog->GetVector(name), value), 1e-4f) << name;
    };
    // The profile's 0.8 is halved by the gradient's alpha of 0.5 for this sun.
    expect("_VendrelFogDensity", {0.4f, 0, 0, 0});
    expect("_VendrelFogLinearFogFactor", {0.04f, 0, 0, 0});
    expect("_VendrelFogDensityScatter", {0.9f, 0, 0, 0});
    expect("_VendrelFogEndDepth", {5000, 0, 0, 0});
    // The last number is one over the sample count, 1 / 10. With a count of 0 it is 0 further
    // down, not infinity.
    expect("_VendrelFogSunShaftsParam1", {0.065f, 10, 0.075f, 0.1f});
    expect("_VendrelFogSunShaftsTintColor", {0.5f, 0.25f, 0, 0.5f});
    startup.volumLightObject->fogStartDepth = 100, startup.volumLightObject->fogEndDepth = 50;
    profile->sunShaftSampleCount = 0;
    Draw();
    // An end of 50 lies before the start of 100, so it gives way to the start plus 5000.
    expect("_VendrelFogEndDepth", {5100, 0, 0, 0});
    expect("_VendrelFogSunShaftsParam1", {0, 0, 0.075f, 0});
}

TEST_F(LitFogTest, ShinesAsItsSunSays) {
    SrpSunObject& sun = *MakeEngines().sunObject;
    sun.material = nullptr;
    const auto brightness = [] {
        int sum = 0;
        for (const std::byte value : Draw()) sum += std::to_integer<int>(value);
        return sum;
    };
    const int usual = brightness();
    // Puts the old value back after drawing, so the changes don't add up and each one is measured
    // against the usual brightness.
    const auto expectMore = [&](auto& value, const auto& more) {
        const auto before = std::exchange(value, more);
        EXPECT_GT(brightness(), usual + 10000);
        value = before;
    };
    expectMore(sun.shaftMultiplier, 4.0f);
    expectMore(sun.lightMultiplier, 4.0f);
    expectMore(sun.lightPower, 1.0f);
    expectMore(sun.horizonMultiplier, Vector3{4, 2, 1});
    EXPECT_EQ(brightness(), usual);
}

TEST_F(LitFogTest, ASunWithoutAMeshHasNoDisc) {
    const Ref<SrpSunObject> sun = MakeEngines().sunObject;
    Draw();
    DestroyNow(sun->GetMeshFilter());
    Draw();
    EXPECT_TRUE(sun->IsActiveAndEnabled());
}

TEST_F(LitFogTest, TellsWhatASceneLacks) {
    // Both fields are still empty when the component is enabled. Two frames bring one complaint
    // for each, with the name of the object.
    SceneObject::Make("Main")->AddComponent<Client::VolumeLightStartup>();
    Draw();
    EXPECT_EQ(std::exchange(complaints, {}), (std::vector<std::string>{"[VolumeLightStartup] No sunObject found at Main",
                                                                       "[VolumeLightStartup] No volumLightObject found at Main"}));
}

} // namespace SrpEngine::SrpFeatures
