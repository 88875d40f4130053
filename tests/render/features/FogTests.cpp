/*
 * Draws a small valley frame by frame and checks what fog does to single pixels, to stored
 * pictures and to the values that components pass on. One fixture covers height fog and the scene
 * optimiser under the render pipeline, the other the fog band that a camera carries and the areas
 * that change it. A test sets fields, runs a frame and then reads, because a reading tells of the
 * last frame drawn. The optimiser keeps static state that outlives a scene, so the first fixture
 * clears it when a test ends.
 */
#include "render/features/Valley.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/LODGroup.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CharacterController.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/Canvas.h"
#include "render/features/fog/VerticalFog.h"
#include "render/scene/SceneOptimize.h"
#include "support/AddedScene.h"
#include "support/pictures/Allocations.h"

namespace SrpEngine {

using Client::AreaAtmosphere, Client::SceneOptimize, Client::SceneOptimizeMgr, Client::SrpHightFog;
using Kestrom::VerticalFog;

struct FogTest : Valley<PipelineTest> {
    // Declared before models, whose initialiser takes its transform as the parent.
    SceneObject& main = *SceneObject::Make("Main");
    SceneObject& models = *SceneObject::Make("Models", main.transform);

    FogTest() {
        SceneObject::Make("Hero light", main.transform)->AddComponent<Light>()->intensity = 0;
        LetRun(SrpMatHeightFog::StaticType());
        LetRun(SrpHightFog::StaticType());
        LetRun(Old::SRP::HightFog::StaticType());
        // A static hook, not a member of some component: it would stay set for later tests if the
        // destructor didn't clear it.
        SceneOptimize::findFollowCamera = &Camera::Main;
    }
    ~FogTest() override {
        SceneOptimize::findFollowCamera = nullptr;
        SceneOptimizeMgr::Forget();
    }
    // The fog covers heights 0 to 20 and depths 4 to 70. The caller ends it by destroying the
    // sceneObject of the returned component.
    static SrpMatHeightFog& MakeMist() {
        auto& mist = *SceneObject::Make("Mist")->AddComponent<SrpMatHeightFog>();
        mist.heightColor = {0.85f, 0.88f, 0.92f, 1};
        mist.fogRate = 0.9f;
        mist.heightStart = 0, mist.heightEnd = 20, mist.heightRate = 1;
        mist.depthStart = 4, mist.depthEnd = 70, mist.depthRate = 0.8f;
        return mist;
    }
    // One fixed pixel, so that readings from different frames can be compared for equality. It
    // shows the last frame, hence a Frame::Run before each new reading.
    static Color32 FarHouse() { return ScreenPixel(110, 66); }
};

TEST_F(FogTest, MistFollowsTheSwitchInTheNextFrame) {
    Frame::Run();
    const Color32 clear = FarHouse();
    SrpMatHeightFog& mist = MakeMist();
    // Comes after the mist is there. The far plane must reach the camera within the next frame,
    // which the check for 500 below relies on.
    main.AddComponent<SceneOptimize>()->cameraFarPlane = 500;
    Frame::Run();
    const Color32 misty = FarHouse();
    ExpectPicture("mist");
    EXPECT_EQ(camera->farClipPlane, 500);
    EXPECT_NE(misty, clear);
    // Ten frames let caches and pools fill up. The five after them must leave the allocation count
    // exactly where it was.
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t allocations = CountAllocations();
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), allocations);
    // The switch is static and leaves the mist component alone, so turning it on again must give
    // the very same colour as before.
    SceneOptimizeMgr::SetHeightFogEnable(false);
    Frame::Run();
    EXPECT_EQ(FarHouse(), clear);
    SceneOptimizeMgr::SetHeightFogEnable(true);
    Frame::Run();
    EXPECT_EQ(FarHouse(), misty);
    // The switch is on at this point, so a clear pixel can only come from the mist being gone.
    DestroyNow(mist.sceneObject);
    Frame::Run();
    EXPECT_EQ(FarHouse(), clear);
}

TEST_F(FogTest, ThickFogHidesMarksAndGhosts) {
    RenderSettings& settings = RenderSettings::Active();
    // Fog that starts at 0 and is full at distance 1 swallows whatever stands farther from the
    // camera than one unit.
    settings.fogStartDistance = 0, settings.fogEndDistance = 1;
    for (const char* shader : {"effects/Decal", "effects/Ghost", "effects/Effect"})
        for (const bool isFoggy : {false, true}) {
            settings.fog = isFoggy;
            // Taken anew for each fog state, since the fog itself changes the valley behind the
            // thing.
            const auto without = Draw();
            SceneObject& thing = MakeThing(PrimitiveType::Cube, {0, 4, 0});
            MaterialOf(thing).SetShader(Shader::Find(shader));
            // One line for two expectations: in clear air the thing must change the picture, so
            // the comparison has to be false; in full fog it must not, so it has to be true.
            EXPECT_EQ(Draw() == without, isFoggy) << shader;
            DestroyNow(&thing);
        }
}

TEST_F(FogTest, FogStaysOutOfWindows) {
    RenderSettings& settings = RenderSettings::Active();
    settings.fogStartDistance = 0, settings.fogEndDistance = 50;
    // Draws the same view without and with fog and tells whether they differ. It leaves the fog
    // switched on.
    const auto isFoggy = [&] {
        settings.fog = false;
        const auto clear = Draw();
        settings.fog = true;
        return Draw() != clear;
    };
    const Ref<SceneObject> window = SceneObject::Make("Window");
    window->AddComponent<Canvas>();
    // The same rules must hold with the pipeline asset and with none set.
    for (RenderPipelineAsset* pipeline : std::initializer_list<RenderPipelineAsset*>{asset.Get(), nullptr}) {
        GraphicsSettings::SetRenderPipelineAsset(pipeline);
        EXPECT_TRUE(isFoggy());
        // Hanging below an object with a Canvas is enough to keep fog away, whatever the tag says.
        // The next step tries the tag alone, with the camera detached again.
        camera->transform->SetParent(window->transform);
        EXPECT_FALSE(isFoggy());
        camera->transform->SetParent(nullptr);
        camera->sceneObject->tag = "UICamera";
        EXPECT_FALSE(isFoggy());
        // Puts the tag back, or the second round would begin with a camera that gets no fog.
        camera->sceneObject->tag = "MainCamera";
    }
}

// Once by a component of the scene, once by the optimiser's own material.
TEST_F(FogTest, FogLiesOverTheWholePicture) {
    // Both halves of the test share this material, so the optimiser has to reproduce the exact
    // pixel that the component gave.
    const Ref<Material> material = New<Material>(*Shader::Find("features/HeightFog"));
    Frame::Run();
    const Color32 clear = FarHouse();
    auto& fog = *SceneObject::Make("Fog")->AddComponent<SrpHightFog>();
    Frame::Run();
    EXPECT_EQ(FarHouse(), clear) << "without a material";
    fog.material = material;
    Frame::Run();
    const Color32 foggy = FarHouse();
    EXPECT_NE(foggy, clear);
    // Goes before the optimiser comes, or fog would be laid over the picture by both.
    DestroyNow(fog.sceneObject);

    auto& optimizer = *main.AddComponent<SceneOptimize>();
    optimizer.hightFogMaterial = material;
    Frame::Run();
    EXPECT_EQ(FarHouse(), foggy);
    ExpectPicture("height_fog");
    SceneOptimizeMgr::SetHeightFogEnable(true); // once more, which changes nothing
    // Density 0 on the optimiser's material clears the picture while the material handed in keeps
    // its 1, which shows that the optimiser works on a copy.
    optimizer.GetHeightFogMaterial()->SetFloat("_FogDensity", 0);
    Frame::Run();
    EXPECT_EQ(FarHouse(), clear);
    EXPECT_EQ(material->GetFloat("_FogDensity"), 1);
    // Back to full density, so that the clear pixel after the optimiser's end is owed to its going
    // and not to a density of 0.
    optimizer.GetHeightFogMaterial()->SetFloat("_FogDensity", 1);
    DestroyNow(&optimizer);
    Frame::Run();
    EXPECT_EQ(FarHouse(), clear);
}

// It is there before the last one goes.
TEST_F(FogTest, TheNextSceneSaysWhatCounts) {
    const Ref<SceneObject> nextMain = New<SceneObject>("Main"), light = New<SceneObject>("Hero light"),
                           nextModels = New<SceneObject>("Models");
    for (SceneObject* child : {light.Get(), nextModels.Get()}) child->transform->SetParent(nextMain->transform);
    light->AddComponent<Light>();
    auto& optimizer = *nextMain->AddComponent<SceneOptimize>();
    // The two optimisers differ in sampleSH, 0.5 here and 0.25 in the old scene, so the global
    // number tells which one counts. Both values are exact as floats and can be compared directly.
    optimizer.sampleSH = 0.5f;
    optimizer.cameraFarPlane = 200;
    main.AddComponent<SceneOptimize>()->sampleSH = 0.25f;
    Frame::Run();
    const Scene next = AddScene("Next", {nextMain});
    Frame::Run();
    // Tests the single bit of the UIScene layer: joining the running scenes must take it out of
    // the light's mask.
    EXPECT_FALSE(light->GetComponent<Light>()->cullingMask & LayerMask::Bit(Client::GameLayers::UIScene));

    SceneManager::SetActiveScene(next);
    // A value that neither optimiser asks for, so 200 can only have been written by the call that
    // follows.
    camera->farClipPlane = 1;
    SceneOptimizeMgr::TrySetVolumeProfile();
    EXPECT_EQ(camera->farClipPlane, 200);
    optimizer.SetEnabled(false);
    EXPECT_EQ(GlobalProperties::Get().GetNumbers("_SampleSH")[0], 0.25f) << "as long as the last one is away";
    optimizer.SetEnabled(true);
    // The old optimiser goes while the new one is in force. Its end must not write over the 0.5.
    DestroyNow(&main);
    EXPECT_EQ(GlobalProperties::Get().GetNumbers("_SampleSH")[0], 0.5f);
}

TEST_F(FogTest, ThingsAreWorthDrawingAsFarAsTheyAreLarge) {
    struct Case {
        Vector3 size;
        int layer, distance;
    };
    // The longest side alone doesn't decide: {2, 2, 9} gets the same 2 as {2, 2, 2}, while {2, 2,
    // 5} gets 3. The layer counts as well, as the same small cube rises from 2 to 4 on
    // ImportantCulling2.
    static constexpr Case cases[] = {
        {{2, 2, 2}, 0, 2},        {{2, 2, 9}, 0, 2},    {{2, 2, 5}, 0, 1 + 2},
        {{16, 16, 16}, 0, 2},     {{60, 60, 60}, 0, 8}, {{2, 2, 2}, Client::GameLayers::ImportantCulling2, 4},
        {{200, 200, 200}, 0, 10},
    };
    for (const auto& [size, layer, distance] : cases) {
        SceneObject& thing = MakeThing(PrimitiveType::Cube, {1, 2, 3});
        thing.transform->SetParent(models.transform);
        thing.transform->SetLocalScale(size);
        thing.layer = layer;
    }
    // Has nothing to draw and must not appear in the list.
    SceneObject::Make("Empty", models.transform);
    const auto items = SceneOptimize::GetAllObjects();
    // Stops the test on a mismatch, because the loop below uses one index for both lists and
    // expects the order in which the things were made.
    ASSERT_EQ(items.size(), std::size(cases));
    for (size_t i = 0; i < items.size(); ++i) EXPECT_EQ(items[i].cullingDisType, cases[i].distance) << i;
}

// Of a scene whose far things somebody hides.
TEST_F(FogTest, HiddenThingsComeBackAndCoarseOnesTakeTheBakedLight) {
    auto& optimizer = *main.AddComponent<SceneOptimize>();
    SceneObject &fine = MakeThing(PrimitiveType::Cube, {}), &coarse = MakeThing(PrimitiveType::Cube, {});
    auto& group = *SceneObject::Make("Tree", models.transform)->AddComponent<LODGroup>();
    for (SceneObject* level : {&fine, &coarse}) {
        level->transform->SetParent(group.transform);
        // The order of the levels matters: the fine one comes first, and its lightmap index 3 is
        // what the coarse one must take over.
        group.levels.push_back({.renderers = {level->GetComponent<Renderer>()}});
    }
    fine.GetComponent<Renderer>()->lightmapIndex = 3;
    optimizer.SyncLODLightMap();
    EXPECT_EQ(coarse.GetComponent<Renderer>()->lightmapIndex, 3);

    optimizer.cullingList = SceneOptimize::GetAllObjects();
    // Two renderers below one LODGroup make a single entry.
    ASSERT_EQ(optimizer.cullingList.size(), 1u);
    // Hidden by hand, as a stand-by for culling. Only a call with true as its second argument may
    // bring it back, and not before distances were set; the calls below try these conditions one
    // after the other.
    group.sceneObject->SetActive(false);
    SceneOptimizeMgr::SetCullEnable(false, true);
    EXPECT_FALSE(group.sceneObject->IsActiveSelf()) << "no camera has told its distances";
    SceneOptimizeMgr::SetCullDistances(std::vector<float>(32));
    SceneOptimizeMgr::SetCullEnable(false);
    EXPECT_FALSE(group.sceneObject->IsActiveSelf());
    SceneOptimizeMgr::SetCullEnable(false, true);
    EXPECT_TRUE(group.sceneObject->IsActiveSelf());
}

struct VerticalFogTest : Valley<PictureTest> {
    // Initialised after the base, which supplies the camera it is added to.
    VerticalFog& fog = *camera->sceneObject->AddComponent<VerticalFog>();

    VerticalFogTest() {
        // Makes physics a part of each frame, so that colliders entering or leaving an area are
        // noticed while a test waits.
        Frame::At(Phase::Physics, "physics", &Physics::Step);
        fog.top = 5, fog.bottom = 0;
        fog.density = 0.8f;
    }
    // Builds a red band from 1 to 9 against the camera's own from 0 to 5, so that fog.top alone
    // shows how far a blend has come. A transmitTime of 0 makes the change immediate.
    static AreaAtmosphere& MakeArea(const Vector3& position, float transmitTime) {
        SceneObject& object = *SceneObject::Make("Area");
        object.transform->SetPosition(position);
        object.AddComponent<BoxCollider>()->SetIsTrigger(true);
        auto& area = *object.AddComponent<AreaAtmosphere>();
        area.color = Color::red;
        area.density = 1, area.top = 9, area.bottom = 1;
        area.transmitTime = transmitTime;
        return area;
    }
    void Wait(float seconds) const {
        // The millisecond taken off absorbs rounding in the summed frame times. Half a second at
        // 60 frames a second is 30 frames; a sum that falls a hair short would otherwise cost a
        // 31st.
        for (const float end = Time::GetTime() + seconds - 0.001f; Time::GetTime() < end;) Frame::Run();
    }
};

TEST_F(VerticalFogTest, LiesInTheValley) {
    Frame::Run();
    ExpectPicture("vertical_fog");
    camera->sceneObject->tag = "Untagged";
    fog.SetEnabled(false);
    Frame::Run();
    ExpectPicture("no_vertical_fog");
}

TEST_F(VerticalFogTest, AnotherCameraShowsTheSame) {
    camera->rect = {0, 0, 0.5f, 1};
    Camera& other = MakeCamera(camera->transform->GetPosition(), {0, 3, 20});
    other.rect = {0.5f, 0, 0.5f, 1};
    // The comma runs the frame before the pixels are read. On a picture 192 wide, columns 48 and
    // 144 are the same place in the left and the right half.
    const auto isSame = [] { return Frame::Run(), ScreenPixel(48, 10) == ScreenPixel(144, 10); };
    EXPECT_FALSE(isSame());
    other.sceneObject->AddComponent<Kestrom::VerticalFogAttach>();
    EXPECT_TRUE(isSame());

    // Neither object has a camera. Each component must complain once and the frame must still run.
    SceneObject::Make()->AddComponent<VerticalFog>();
    SceneObject::Make()->AddComponent<Kestrom::VerticalFogAttach>();
    Frame::Run();
    EXPECT_EQ(std::exchange(complaints, {}).size(), 2u) << "one for each fog";
}

// However many frames that takes.
TEST_F(VerticalFogTest, BlendsToThatOfAnAreaAndBack) {
    // A low and a high frame rate must reach the same values after the same time.
    for (const int rate : {60, 15}) {
        Time::captureFramerate = rate;
        AreaAtmosphere& area = MakeArea({100, 0, 0}, 1);
        Frame::Run();
        fog.AddAreaAtmosphere(area);
        Wait(0.5f);
        // Half of a one-second blend from 5 to 9 is 7. At 15 frames a second one frame moves the
        // top by 4 / 15, about 0.27, so the tolerance covers one frame more or less.
        EXPECT_NEAR(fog.top, 7, 0.4f) << rate;
        Wait(0.6f);
        EXPECT_EQ(fog.top, 9);
        fog.RemoveAreaAtmosphere(area);
        Wait(0.5f);
        fog.AddAreaAtmosphere(area); // half-way back
        Wait(1.1f);
        // Destroyed without a call to RemoveAreaAtmosphere: the fog must find its way back by
        // itself.
        DestroyNow(area.sceneObject);
        Wait(1.1f);
        EXPECT_EQ(fog.top, 5);
        EXPECT_EQ(fog.color, Kestrom::FogBand().color);
    }
}

TEST_F(VerticalFogTest, AnAreaThatGoesTakesItsFogAlong) {
    AreaAtmosphere& area = MakeArea({100, 0, 0}, 0);
    SceneObject& visitor = *SceneObject::Make("Visitor");
    visitor.transform->SetPosition({100, 0, 0});
    visitor.AddComponent<CharacterController>();
    Wait(0.1f);
    EXPECT_EQ(fog.top, 9);
    // The visitor doesn't move, so no collider leaves by itself. Switching the area off has to end
    // its influence.
    area.SetEnabled(false);
    Wait(0.1f);
    EXPECT_EQ(fog.top, 5);
    area.SetEnabled(true);
    Wait(0.1f);
    EXPECT_EQ(fog.top, 9) << "he is still there";
    area.SetEnabled(false);
    // He leaves while the area is off. When it comes on again it must not count him from memory,
    // so the top stays at 5 until he really returns.
    visitor.transform->SetPosition({0, 50, 0}); // a late exit
    Wait(0.1f);
    area.SetEnabled(true);
    Wait(0.1f);
    EXPECT_EQ(fog.top, 5);
    visitor.transform->SetPosition({100, 0, 0});
    Wait(0.1f);
    EXPECT_EQ(fog.top, 9);
}

} // namespace SrpEngine
