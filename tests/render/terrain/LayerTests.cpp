/*
 * Builds small lands and checks which renderer their terrain layers get, where there is ground to
 * stand on and what ends up on the screen. A test usually prepares data and settings, makes the
 * land from them, runs frames and then looks in two ways: a ray straight down finds colliders, and
 * one pixel shows what was drawn. Reports gather in complaints, which tests empty as they check
 * them, so that the next check counts from zero.
 */
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/scene/Instantiate.h"
#include "render/atmosphere/sky/BackgroundDome.h"
#include "render/terrain/LandTest.h"
#include "render/terrain/TerrainDebug.h"
#include "render/terrain/TerrainLayerMeshRendererCPU.h"
#include "render/terrain/TerrainLayerRendererCPUInstance.h"
#include "render/terrain/TerrainLayerRendererGPU.h"
#include "support/AddedScene.h"

namespace SrpEngine::Terrain {

using enum TerrainDrawDrivenType;

// gtest makes a new fixture for each test, so data starts fresh. The land is left to the tests,
// because some must change the data before MakeLand.
struct LayerTest : LandTest {
    const Ref<SRPTerrainData> data = MakeData(32);
    Camera& camera = MakeCameraFor("MainCamera", 0, {16, 30, -20}, {16, 12, 16});

    // Magenta reads back as {255, 0, 255, 255}, the colour by which tests know that nothing covers
    // a pixel.
    LayerTest() { camera.clearFlags = CameraClearFlags::SolidColor, camera.backgroundColor = {1, 0, 1, 1}; }
    // False for a missing layer and for a layer without a renderer alike, as dynamic_cast of null
    // gives null.
    template <class T> static bool IsDrawnBy(const TerrainLayer* layer) { return layer && dynamic_cast<T*>(layer->GetRenderer()); }
    static bool HasGround(float x) {
        RaycastHit hit;
        // The ray starts at height 100 and hits whatever has a collider, not just land, so other
        // objects must be out of its way.
        return Physics::Raycast({{x, 100, 16}, Vector3::down}, hit);
    }
};

TEST_F(LayerTest, ComeAndGoWithTheirRenderers) {
    SRPTerrain& land = MakeLand(data);
    SceneObject& object = *land.sceneObject;
    EXPECT_TRUE(IsDrawnBy<TerrainLayerRendererGPU>(data->GetTerrainLayer(object)));
    EXPECT_TRUE(HasGround(16)) << "before anything is drawn";

    const TerrainLayer* first = data->GetGPUTerrainLayer();
    // Adding a layer for an object that has one must keep the first, hence the comparison of
    // pointers.
    data->AddTerrainLayer(object, GPUDriven);
    EXPECT_EQ(data->GetTerrainLayer(object), first);
    // The switch comes before the two mode changes: None drops the renderer, and going back to
    // GPUDriven chooses a new one, which now has to be the CPU one.
    setting().patch.useGPUDriven = false;
    data->SetTerrainDrawDriven(None);
    EXPECT_FALSE(data->GetTerrainLayer(object)->GetRenderer());
    EXPECT_FALSE(data->GetTerrainDetailLayer(object));
    data->SetTerrainDrawDriven(GPUDriven);
    EXPECT_TRUE(IsDrawnBy<TerrainLayerRendererCPUInstance>(data->GetTerrainLayer(object)));
    // The detail layer keeps the mode that was asked for, although the ground itself is drawn by
    // the CPU renderer.
    EXPECT_EQ(data->GetTerrainDetailLayer(object)->layerDrivenType, GPUDriven);
    data->RemoveAllTerrainDetailLayers();
    data->RemoveTerrainLayer(*data->GetTerrainLayer(object));
    EXPECT_TRUE(data->terrainLayers.empty());

    // The other way to lose the GPU: it is allowed, but there is no shader to cull with. The
    // choice must come out the same.
    setting().patch.useGPUDriven = true, setting().patch.cullingShader = nullptr;
    data->AddTerrainLayer(object, GPUDriven);
    EXPECT_TRUE(IsDrawnBy<TerrainLayerRendererCPUInstance>(data->GetTerrainLayer(object))) << "else there would be no ground";
    EXPECT_EQ(TerrainLayerObjectProxy::SearchLayerObject(object.GetScene(), "Land"), &object);
}

TEST_F(LayerTest, StaysAtAQualityLevelWithoutKernels) {
    MakeLand(data);
    // weak is a copy, so that taking its shader away leaves strong whole for the third round.
    const Ref<TerrainSetting> strong = asset->terrainSetting, weak = static_cast<TerrainSetting*>(Instantiate(strong.Get()).Get());
    weak->patch.cullingShader = nullptr;
    // Down and up again: the last round shows that the GPU renderer comes back and is not lost for
    // good.
    for (const auto& [level, hasKernels] : {std::pair(strong, true), {weak, false}, {strong, true}}) {
        asset->terrainSetting = level;
        Terrains::Instance().Step();
        Frame::Run();
        EXPECT_NE(ScreenPixel(32, 32), (Color32{255, 0, 255, 255})) << hasKernels;
        EXPECT_EQ(IsDrawnBy<TerrainLayerRendererGPU>(data->GetGPUTerrainLayer()), hasKernels);
    }
}

// Beside land of the same name in the scene that it follows.
TEST_F(LayerTest, LandIsInItsOwnScene) {
    struct Next {
        // object must stay above land, since members are initialised in this order and land is a
        // component of it.
        Ref<SceneObject> object = New<SceneObject>("Land");
        SRPTerrain& land = *object->AddComponent<SRPTerrain>();
    };
    const auto groundAt = [](float x) {
        RaycastHit hit;
        // A miss gives 0, so 0 means no ground in the checks below.
        return Physics::Raycast({{x, 100, 16}, Vector3::down}, hit) ? hit.point.y : 0;
    };
    SRPTerrain& first = MakeLand(data);
    const float ground = groundAt(16);
    // First the second land has data of its own, then it shares that of the first.
    for (const Ref<SRPTerrainData>& itsData : {MakeData(32, 3), data}) {
        const Next next;
        // Shifted by 100 and raised by 50: x = 116 is 16 on this land, so its ground is expected
        // at 50 plus the height there.
        next.object->transform->SetLocalPosition({100, 50, 0});
        next.land.terrainData = itsData;
        const Scene scene = AddScene("Next", {next.object});
        Frame::Run();
        EXPECT_EQ(itsData->terrainObject, next.object.Get());
        EXPECT_NEAR(groundAt(116), 50 + itsData->GetHeight(16, 16, true), 0.001f);
        // Data serves one land at a time. When shared, it goes over to the newcomer and the first
        // land has no ground; otherwise the first keeps its own.
        EXPECT_EQ(groundAt(16), itsData == data ? 0 : ground);
        SceneManager::UnloadSceneAsync(scene);
        Frame::Run();
        Frame::Run();
        EXPECT_FALSE(HasGround(116));
        // Unloading must give the data back to the land that is left, along with its collider and
        // renderer.
        EXPECT_EQ(data->terrainObject, first.sceneObject) << "also where both have the same data";
        EXPECT_EQ(groundAt(16), ground);
        EXPECT_TRUE(data->terrainLayers[0]->GetRenderer());
    }
}

TEST_F(LayerTest, WhatIsNotSeenBearsNobody) {
    const Ref<Texture2D> mask = New<Texture2D>(4, 1);
    // Four texels over 32 units make 8 units each, so the second one, with alpha 0, covers 8 to
    // 16.
    mask->SetPixels(std::vector<Color>{{1, 1, 1, 1}, {1, 1, 1, 0}, {1, 1, 1, 1}, {1, 1, 1, 1}}); // a ditch from 8 to 16
    data->terrainLayers[0]->maskTexture = mask;
    SRPTerrain& land = MakeLand(data);
    // Without this step in the frame the box would hang in the air and the test would prove
    // nothing.
    Frame::At(Phase::Physics, "physics", &Physics::Step);
    SceneObject& box = *SceneObject::CreatePrimitive(PrimitiveType::Cube);
    box.transform->SetPosition({12, 30, 16});
    box.AddComponent<Rigidbody>();
    for (int i = 0; i < 200; ++i) Frame::Run();
    EXPECT_LT(box.transform->GetPosition().y, 0);
    // Left alive, its collider could answer the ray at x = 12.5.
    DestroyNow(&box);
    // Off and on again, as the collider has to come and go with the component.
    for (const bool isOn : {true, false, true}) {
        land.SetEnabled(isOn);
        // 4.5, 12.5 and 20.5 lie in the first, second and third texel of the mask.
        for (const auto& [x, isThere] : {std::pair(4.5f, true), {12.5f, false}, {20.5f, true}}) {
            EXPECT_EQ(HasGround(x), isOn && isThere) << x;
            // The box is centred on the height in the data, which the ditch has too, so only the
            // missing collider makes this false.
            EXPECT_EQ(Physics::CheckBox({x, data->GetHeight(x, 16, true), 16}, Vector3::one), isOn && isThere) << x;
        }
    }
}

TEST_F(LayerTest, AMeshIsDrawnAsGroundAndThenAsBefore) {
    SceneObject& rock = MakeThing(PrimitiveType::Plane, {16, 12, 16}, Color::red);
    rock.name = "Rock";
    MakeSun({0, -1, 0.2f});
    Frame::Run();
    // Little green means the rock's own red, more than 50 means the ground material.
    EXPECT_LT(ScreenPixel(32, 32).g, 50);
    data->AddTerrainLayer(rock, CPUDriven);
    EXPECT_TRUE(rock.GetComponent<MeshCollider>());
    Frame::Run();
    EXPECT_GT(ScreenPixel(32, 32).g, 50) << "of the land's first material";
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&rock));
    // One unit above the rock, so that the copy hides it from the camera.
    copy->transform->SetPosition({16, 13, 16});
    Frame::Run();
    EXPECT_LT(ScreenPixel(32, 32).g, 50) << "a copy is what it is";
    DestroyNow(copy.Get());
    data->RemoveTerrainLayer(*data->GetTerrainLayer(rock));
    Frame::Run();
    EXPECT_LT(ScreenPixel(32, 32).g, 50);
}

TEST_F(LayerTest, ScriptsChangeHowLandLooks) {
    using Client::BackgroundDome;
    BackgroundDome::SetTerrainRainEnable(true, true); // nothing happens without land
    const Ref<SceneObject> main = SceneObject::Make("Main");
    SRPTerrain& land = MakeLand(data);
    land.sceneObject->transform->SetParent(main->transform, true);
    // The land gets the same names and the same parent as the one in the second scene below, so
    // that only the scene tells them apart.
    land.sceneObject->name = "SRPTerrain";
    MakeSun({0, -1, 0.2f});
    Frame::Run();
    const Color32 before = ScreenPixel(32, 32);
    const Ref<Material> red = New<Material>(*Shader::Find("terrain/Ground"));
    red->SetColor("_MainColor", Color::red);
    BackgroundDome::SetTerrainMaterial(red.Get());
    Frame::Run();
    // The colour is multiplied in: red stays as it was, green and blue become 0.
    EXPECT_EQ(ScreenPixel(32, 32), (Color32{before.r, 0, 0, 255}));
    BackgroundDome::SetTerrainMaterial(nullptr);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(32, 32), before);

    const Ref<Texture2D> wet = New<Texture2D>(1, 1);
    wet->SetPixels(std::vector{Color::white});
    wet->Apply();
    data->terrainLayers[0]->maskTexture = wet;
    Frame::Run();
    // While rain is off the mask must not show. The pixel may change only with the call below.
    EXPECT_EQ(ScreenPixel(32, 32), before);
    BackgroundDome::SetTerrainRainEnable(true, false);
    Frame::Run();
    EXPECT_NE(ScreenPixel(32, 32), before);

    const Ref<SceneObject> nextMain = New<SceneObject>("Main"), nextLand = New<SceneObject>("SRPTerrain");
    nextLand->transform->SetParent(nextMain->transform);
    const Ref<SRPTerrainData> nextData = nextLand->AddComponent<SRPTerrain>()->terrainData = MakeData(32);
    SceneManager::SetActiveScene(AddScene("Next", {nextMain}));
    // Off first, so that the true below comes from the second call and not from an earlier state.
    BackgroundDome::SetTerrainRainEnable(false, false);
    BackgroundDome::SetTerrainRainEnable(true, false);
    EXPECT_TRUE(nextData->enableRain) << "the active scene's, while the last one is still there";
}

TEST_F(LayerTest, AMaterialThatIsNotForLandIsLeftOut) {
    // Takes the land's size from terrain_TerrainSize, lifts the mesh by half its height and paints
    // it blue, so a blue pixel proves that this shader drew.
    const Ref<Shader> byDraw = New<Shader>(R"(@shader Test/Land
@keywords ENABLE_TERRAIN_CBUFFER
@pass Forward
@vertex
uniform vec4 terrain_TerrainSize;
void main() { gl_Position = ToClip(ToWorld(Position) + vec3(0.0, 0.5 * terrain_TerrainSize.y, 0.0)); }
@fragment
out vec4 color;
void main() { color = vec4(0.0, 0.0, 1.0, 1.0); }
)");
    const Ref<Material> plain = New<Material>(*Shader::Find("effects/Effect")), simple = New<Material>(*byDraw);
    const Ref<SRPTerrainData> ofManyPatches = MakeData(65);
    // One patch for each cell, thus thousands of them instead of the single patch that data has.
    ofManyPatches->patchSize = {1, 1};
    setting().patch.useMeshLod = false; // which small patches can't have
    for (const bool hasKernels : {true, false}) {
        setting().patch.useGPUDriven = hasKernels;
        Ref<SceneObject> land = MakeLand(data).sceneObject;
        // land is captured by reference, so the same lambda serves the second land, which is
        // assigned later.
        const auto colorWith = [&](Material* material) {
            land->GetComponent<SRPTerrain>()->terrainData->SetMaterial(material);
            Frame::Run();
            Frame::Run();
            return ScreenPixel(32, 32);
        };
        const Color32 own = colorWith(nullptr);
        EXPECT_EQ(colorWith(plain.Get()), own);
        // Two frames have run with this material, yet there is one complaint.
        EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "told once";
        EXPECT_EQ(colorWith(nullptr), own);
        EXPECT_EQ(colorWith(simple.Get()), (Color32{0, 0, 255, 255}));
        EXPECT_EQ(colorWith(nullptr), own);
        DestroyNow(land.Get());

        land = MakeLand(ofManyPatches).sceneObject;
        const Color32 ofMany = colorWith(nullptr);
        EXPECT_NE(ofMany, (Color32{255, 0, 255, 255}));
        EXPECT_EQ(colorWith(simple.Get()), ofMany) << "that shader has no room for so many patches";
        EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
        // This data is used again in the next round, so the material is taken off before the land
        // goes.
        colorWith(nullptr);
        DestroyNow(land.Get());
    }
}

TEST_F(LayerTest, ToolsPaintAndCount) {
    TerrainLayer& layer = *data->terrainLayers[0];
    Texture2D& control = *layer.splatControlTexture;
    RenderTexture& target = layer.splatControlRT.GetTarget(control);
    EXPECT_EQ(&layer.splatControlRT.GetTarget(control), &target);
    // Before any painting the target holds what the control texture has: full weight in red.
    EXPECT_EQ(Pixel(target, 0, 0), (Color32{255, 0, 0, 0}));
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("paint");
    buffer->SetTarget(Target::Of(target));
    buffer->ClearTarget(false, true, {0, 0, 1, 0});
    buffer->Execute();
    CommandBuffer::Release(buffer);
    // The whole target is blue now, but just the pixel at x = 1 is taken over, so the one at 0
    // keeps its red.
    layer.splatControlRT.TakeOver(control, 1, 0, 1, 1);
    EXPECT_EQ(control.GetPixels(), (std::vector<Color>{{1, 0, 0, 0}, {0, 0, 1, 0}}));

    MakeLand(data);
    setting().patch.analyze.useDebguInfo = true;
    Frame::Run();
    // 32 x 32 cells of two triangles each.
    EXPECT_EQ(TerrainDebug::terrainTriangleCount, 2048) << "one patch of 32 x 32 cells";

    // atomicAdd returns the count before adding, so each invocation writes to a slot of its own.
    // Two groups of one invocation leave two values.
    const Ref<ComputeShader> shader = New<ComputeShader>(R"(@compute Test/Debug
@kernel Main
layout(local_size_x = 1) in;
layout(std430, binding = 0) buffer terrain_DebugInfo { uint count; uint reserved[3]; float values[]; };
void main() { values[atomicAdd(count, 1u)] = 1.5; }
)");
    TerrainDebug::PrintCSDebugInfo(); // nothing yet
    const Ref<CommandBuffer> run = CommandBuffer::Get("run");
    // Must be recorded before the dispatch, which writes to the buffer.
    TerrainDebug::AddCSDebug(*run, *shader, 0);
    run->Dispatch(*shader, 0, 2, 1, 1);
    run->Execute();
    CommandBuffer::Release(run);
    TerrainDebug::PrintCSDebugInfo();
    // A single entry also shows that the first print, before there was anything, said nothing.
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"1.5    ,1.5    ,"});
}

TEST_F(LayerTest, LandOfADamagedSizeIsLeftOut) {
    struct Case {
        Vector3 size;
        int patch = 32;
    };
    // No width, a size beyond all bounds, not a number, a patch of 0, a huge patch, and 16384 x
    // 16384 patches, which is over 268 million.
    for (const auto& [size, patch] : {Case{{0, 20, 32}}, Case{{32, 20, 1e30f}}, Case{{NAN, 20, 32}}, Case{{32, 20, 32}, 0},
                                      Case{{32, 20, 32}, 1 << 30}, Case{{16384, 20, 16384}, 1}}) {
        const Ref<SRPTerrainData> damaged = New<SRPTerrainData>();
        damaged->terrainSize = size;
        damaged->patchSize = {patch, patch};
        // Layers of healthy data, so that the size is the one thing wrong.
        damaged->terrainLayers = data->terrainLayers;
        damaged->Enable();
        EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
        for (const bool hasKernels : {true, false}) {
            setting().patch.useGPUDriven = hasKernels;
            SRPTerrain& land = MakeLand(damaged);
            Frame::Run();
            EXPECT_FALSE(HasGround(16));
            DestroyNow(land.sceneObject);
            complaints.clear(); // of the collider
        }
    }
}

TEST_F(LayerTest, PicturesOfAnotherSizeAreLeftOut) {
    const Ref<Texture2D> large = New<Texture2D>(8, 8);
    data->terrainSplats.splatItemList.push_back({.splatTexture = large});
    // large is refused twice, as splat and as mask, but reported once.
    data->terrainSplats.splatItemList.push_back({.normalMap = data->terrainSplats.splatItemList[0].splatTexture, .maskMap = large});
    MakeLand(data);
    Frame::Run();
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    const std::vector<Vector4>& infos = data->terrainSplats.GetSplatInfos();
    // ASSERT, because the lines below would read past the end of a shorter list.
    ASSERT_EQ(infos.size(), 48u);
    EXPECT_EQ(infos[1], (Vector4{1, 0, 0, 1}));
    EXPECT_EQ(infos[9], (Vector4{0, 0, 1, 1}));
}

} // namespace SrpEngine::Terrain
