/*
 * Checks that distant meshes are swapped for reduced ones, hidden, or left to cast only a shadow,
 * first with the choice made on the processor and then on the graphics card. A fake loader records
 * requests and returns and delivers meshes on command. The base fixture builds a row of cubes with
 * matching level data, copies the scene as a load would, and reads the outcome from recorded
 * choices and layer masks. Tests run frames, deliver meshes, run more frames and compare short
 * texts. The second fixture also waits for the card after each frame.
 */
#include "engine/content/Resources.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/SRPScene.h"
#include "render/modules/lod/SRPSceneLOD.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

namespace SrpEngine::LOD {

using Modules::SRPSceneData;

// Brings meshes when the test says so.
class Carrier : public Modules::IAssetLoader {
    ENGINE_TYPE(Carrier, Modules::IAssetLoader)

public:
    std::string log;                          // "+" asked for, "-" given back
    Ref<Mesh> model;                          // of which all are copies
    std::function<void()> whenCalled = [] {}; // once

    // Answers the open requests with a copy of the model, an empty mesh or, if isThere is false,
    // null. The list is emptied before the first answer, so a request made meanwhile waits for the
    // next call. The requested name is set after copying, because Look() tells meshes apart by
    // name.
    void Bring(bool isThere = true) {
        for (const auto& [session, name] : std::exchange(asked, {})) {
            const Ref<Mesh> mesh = isThere ? (model ? New<Mesh>(*model) : New<Mesh>()) : nullptr;
            if (mesh) mesh->name = name;
            // Answer returns false when nobody waits for the session any more, for instance after
            // the scene's end.
            if (!Answer(session, mesh.Get())) log += "late ";
        }
    }
    std::string Log() { return std::exchange(log, ""); }

private:
    std::vector<std::pair<int, std::string>> asked;

    void ReleaseObject(Engine::Object* object) override {
        log += "-" + object->name + " ";
        // The callback is swapped for an empty one before it runs, so it runs once even if it
        // destroys the scene and more meshes come back during the call.
        std::exchange(whenCalled, [] {})();
    }
    int Load(const Wanted& wanted, Complete complete) override {
        log += "+" + wanted.subAssetName + " ";
        // The request is registered and listed before the callback runs, since that may destroy
        // the asking scene. A later Bring() can then still answer this session.
        const int session = Await(std::move(complete));
        asked.emplace_back(session, wanted.subAssetName);
        std::exchange(whenCalled, [] {})();
        return session;
    }
};
ENGINE_DESCRIBE(Carrier) {}

// Cubes before the camera, with two reduced levels.
struct LevelTest : Modules::ModuleTest {
    const Ref<Carrier> loader = New<Carrier>();
    // Load() replaces this by a copy, so pointers into the first scene are dead afterwards.
    Ref<SceneObject> root = SceneObject::Make("Root");
    const Ref<SRPSceneData> sceneData = New<SRPSceneData>();
    const Ref<SceneLODsData> data = New<SceneLODsData>();
    std::vector<MeshRenderer*> things;
    SRPSceneLOD* levels = nullptr;

    LevelTest() {
        asset->lodSetting = ScriptableObject::CreateInstance<LodSetting>();
        asset->lodSetting->cpuCullingSetting.sync = true;
        // All cubes share this entry with levels 0 to 2. In the expected texts a cube at 10 keeps
        // full detail, one at 60 gets Cube_1 and one at 100 gets Cube_2.
        SceneMeshInfo info{.key = 7, .lodCount = 2, .cullScreenSize = 0.005f};
        for (int level = 0; level < 3; ++level)
            info.lods.push_back({10 + level, level, level == 1 ? 0.05f : 0.012f, "lods", "field.lods", "Cube_" + std::to_string(level)});
        data->meshInfos.push_back(info);
        for (const float distance : {10.0f, 60.0f, 100.0f}) Add(distance);
    }
    // The LODs instance is shared by all tests, while the loader goes with the fixture, so it must
    // be unset here.
    ~LevelTest() override { LODs::Instance().SetAssetLoader(nullptr); }

    // Keeps the lists parallel: cube n has the child path {n}, the key n, index 0 for the one mesh
    // entry, and light map values for its levels. Call it before Load(), which copies the root and
    // finds the cubes again by their child index.
    void Add(float distance) {
        SceneObject& thing = MakeThing(PrimitiveType::Cube, {0, 0, distance});
        thing.transform->SetParent(root->transform);
        sceneData->transformGroups[0].transformPaths.push_back({{static_cast<int>(things.size())}});
        things.push_back(thing.GetComponent<MeshRenderer>());
        things.back()->renderingLayerMask = 5;
        data->keyList.push_back(static_cast<int>(data->keyList.size()));
        data->indexMap.push_back(0);
        data->lightMapInfos.push_back({{{}, {1, 3, {2, 2, 0, 0}}, {2, -1, {}}}});
    }
    // As scenes come: all are new, and the things wake last.
    void Load() {
        LODs::Instance().SetAssetLoader(loader.Get());
        // The root sleeps while the component is added and filled, so nothing wakes with half its
        // data.
        root->SetActive(false);
        levels = root->AddComponent<SRPSceneLOD>();
        levels->lodData = data;
        levels->srpSceneData = sceneData;
        // Instantiate runs before exchange stores its result, so the original is destroyed after
        // it has been copied.
        DestroyNow(std::exchange(root, Instantiate(root)).Get());
        levels = root->GetComponent<SRPSceneLOD>();
        // The old renderers went with the original. Children keep the order in which Add()
        // attached them, so index i finds the same cube.
        for (size_t i = 0; i < things.size(); ++i) things[i] = root->transform->GetChild(static_cast<int>(i))->GetComponent<MeshRenderer>();
        root->SetActive(true);
    }
    // After three frames the requests are out, but no mesh arrives before Bring().
    void Begin() {
        Load();
        After(3);
    }
    // From where the camera stands at first, walls hide the second thing.
    static void AddWalls() {
        auto& walls = *SceneObject::Make("Walls")->AddComponent<PVS::SRPSceneOcclusionCulling>();
        walls.data = New<PVS::PVSData>();
        walls.data->cellSize = Vector3::one * 10;
        walls.data->cells = {{.extents = Vector3::one * 10, .pvsInfoIndex = 0}};
        // One entry for each of the three cubes; the 0 hides the second.
        walls.data->infos = {{{1, 0, 1}}};
    }
    // The mesh of each in the main camera's last picture, and an x after those that were left out.
    std::string Look() const {
        std::string text;
        for (const MeshRenderer* thing : things) {
            const ViewChoice* choice = decisions->choices.Find(*thing);
            // Without a chosen mesh the renderer's own counts, so a thing that was left alone
            // reads "cube".
            const Mesh* mesh = choice && choice->mesh ? choice->mesh.Get() : thing->GetComponent<MeshFilter>()->GetSharedMesh();
            // The x stands for an empty mask. A thing that still casts its shadow has bits left
            // and gets none.
            text += mesh->name + (LayersOf(*thing) ? " " : "x ");
        }
        return text;
    }
    const ViewChoice& ChoiceOf(size_t thing) const {
        // Stands in for a missing entry, so that checks for a null mesh or material work there
        // too. It is static because a reference to it is returned.
        static const ViewChoice none;
        const ViewChoice* choice = decisions->choices.Find(*things[thing]);
        return choice ? *choice : none;
    }
};

TEST_F(LevelTest, ThingsHaveFullDetailUntilTheirLevelHasCome) {
    Begin();
    // Level 0 is not asked for: the cubes already carry their full mesh.
    EXPECT_EQ(loader->Log(), "+Cube_1 +Cube_2 ");
    EXPECT_EQ(Look(), "cube cube cube ");
    loader->Bring();
    After(1);
    EXPECT_EQ(Look(), "cube Cube_1 Cube_2 ");
    EXPECT_EQ(ChoiceOf(1).lightmapIndex, 3);
    EXPECT_EQ(ChoiceOf(2).lightmapIndex, -1);
    // Seen from z = 50 the cubes are at -40, 10 and 50: the first is behind, the second is near
    // enough for full detail, and the third goes from Cube_2 to Cube_1.
    camera.transform->SetPosition({0, 0, 50});
    After(1);
    EXPECT_EQ(Look(), "cube cube Cube_1 ") << "what lies behind stays as it was";
    EXPECT_EQ(loader->Log(), "") << "each is loaded once";
}

TEST_F(LevelTest, WithoutALineTheyAreAskedForAgain) {
    // Each frame now counts as one second. Nothing is asked for within 25 frames of the failure,
    // but it is within 35, so the pause before a new attempt ends in between. The value is static
    // and has to be reset at the end.
    Time::captureFramerate = 1;
    Begin();
    loader->Log();
    loader->Bring(false);
    After(25);
    EXPECT_EQ(loader->Log(), "");
    EXPECT_EQ(Look(), "cube cube cube ");
    After(10);
    EXPECT_EQ(loader->Log(), "+Cube_1 +Cube_2 ");
    loader->Bring();
    After(1);
    EXPECT_EQ(Look(), "cube Cube_1 Cube_2 ");
    Time::captureFramerate = 0;
}

TEST_F(LevelTest, TheMainCameraSeesAllAsItIsWhileNobodyDecides) {
    const Ref<Material> original = things[2]->GetSharedMaterial(), mid = New<Material>(*original), low = New<Material>(*original);
    for (MeshRenderer* thing : things) thing->SetSharedMaterial(original.Get());
    data->materialInfos = {{original, {mid, low}}};
    CpuCullingSetting& setting = asset->lodSetting->cpuCullingSetting;
    setting.materialSetting = {
        .openLowMaterial = true, .minDistance = 50, .maxMidDistance = 500, .midScreenSize = 0.03f, .lowScreenSize = 0.001f};
    asset->optimizeSetting->useForwardMidLod = true;
    // When changed, the second cube has the mid material and mask 12: bit 8 has replaced bit 1,
    // and the shadow bit 4 stays. The third is hidden altogether. Otherwise the choices must be
    // gone and the mask back at 5.
    const auto expectChanged = [&](bool isChanged, const char* when) {
        EXPECT_EQ(Look(), isChanged ? "cube Cube_1 Cube_2x " : "cube cube cube ") << when;
        EXPECT_EQ(ChoiceOf(1).material.Get(), isChanged ? mid.Get() : nullptr) << when;
        EXPECT_EQ(LayersOf(*things[1]), isChanged ? 12u : 5u) << when;
    };
    const auto change = [&] {
        After(3);
        loader->Bring();
        // The third cube must first be in view to take over Cube_2, hence the large distance; then
        // 80 lets it be hidden at 100. From the second call on cullScreenSize is already 0.012, so
        // without this step it could be hidden while still a full cube.
        setting.minCullDistance = 500;
        After(2);
        setting.minCullDistance = 80;
        data->meshInfos[0].cullScreenSize = 0.012f;
        After(1);
    };
    Begin();
    change();
    expectChanged(true, "far away");
    // Each round takes away something the levels depend on and gives it back. One frame must be
    // enough to undo everything, while change() is needed to bring it about again.
    levels->SetEnabled(false);
    After(1);
    expectChanged(false, "off");
    levels->SetEnabled(true);
    change();
    expectChanged(true, "on again");
    asset->lodSetting->analyze.off = true;
    After(1);
    expectChanged(false, "switched off by the quality");
    asset->lodSetting->analyze.off = false;
    change();
    expectChanged(true, "another quality");
    levels->lodData = nullptr;
    After(1);
    expectChanged(false, "without data");
    levels->lodData = data;
    change();
    LODs::Instance().SetAssetLoader(nullptr);
    After(1);
    expectChanged(false, "without a loader");
    EXPECT_FALSE(levels->GetCulling()) << "the scene's materials may be on their way out";
}

TEST_F(LevelTest, WhatIsMovedOrChangedOrCopiedIsDrawnAsWhatItIs) {
    data->meshInfos[0].cullScreenSize = 0.02f; // which hides the last one
    // At 60 the second cube is nearer than this and stays, while the third at 100 goes.
    asset->lodSetting->cpuCullingSetting.minCullDistance = 80;
    Begin();
    loader->Bring();
    After(1);
    ASSERT_EQ(Look(), "cube Cube_1 cubex ");
    // The copy is made from a hidden cube but has no place in the level data, so it must not
    // inherit the hiding. The original, once moved, no longer matches its data either and is drawn
    // again.
    things.push_back(Instantiate(Ref<SceneObject>(things[2]->sceneObject))->GetComponent<MeshRenderer>());
    things[2]->transform->SetPosition({9, 0, 99});
    After(1);
    EXPECT_EQ(Look(), "cube Cube_1 cube cube ");
    // A mesh set by a script replaces the one that the levels were made for, so the chosen Cube_1
    // must go.
    things[1]->GetComponent<MeshFilter>()->SetSharedMesh(New<Mesh>(*things[1]->GetComponent<MeshFilter>()->GetSharedMesh()).Get());
    things[2]->transform->SetPosition({0, 0, 100});
    After(1);
    EXPECT_FALSE(ChoiceOf(1).mesh);
    EXPECT_NE(Look().find("cubex"), std::string::npos) << "it is back in its place";
}

TEST_F(LevelTest, WhatWallsHideKeepsItsShadow) {
    Begin();
    AddWalls();
    // Mask 5 is the camera's bit 1 plus the shadow's bit 4. Hiding takes away the 1 and leaves 4.
    const auto masks = [&] {
        After(2);
        return Format("{0} {1} {2}", LayersOf(*things[0]), LayersOf(*things[1]), LayersOf(*things[2]));
    };
    EXPECT_EQ(masks(), "5 4 5");
    // One step back leaves the place for which the walls were worked out, so nothing may be hidden
    // by them.
    camera.transform->SetPosition({0, 0, -1});
    EXPECT_EQ(masks(), "5 5 5");
    camera.transform->SetPosition({});
    EXPECT_EQ(masks(), "5 4 5");
    levels->SetEnabled(false);
    EXPECT_EQ(masks(), "5 5 5");
}

TEST_F(LevelTest, OneSeesWhatIsBehindMissingOrSeeThroughWalls) {
    Add(110);
    // These become slabs 12 wide and high. Only the first, at 10, stands between the camera and
    // the second cube at 60, so the changes below are made to that one.
    for (const size_t i : {0u, 2u, 3u}) things[i]->transform->SetLocalScale({12, 12, 1});
    MaterialOf(*things[2]->sceneObject).SetRenderQueue(RenderQueue::alphaTest); // leaves have never hidden anything,
    things[3]->SetEnabled(false);                                               // nor has this
    AddWalls();
    Begin();
    MeshRenderer& wall = *things[0];
    const auto expectSeen = [&](bool isSeen, const char* when) {
        After(2);
        EXPECT_EQ(LayersOf(*things[1]), isSeen ? 5u : 4u) << when;
    };
    expectSeen(false, "at first");
    // GetMaterial() gives the wall a material of its own. Neither that nor a new colour makes it
    // see-through, so the hiding must hold.
    wall.GetMaterial()->SetColor(Color::red);
    expectSeen(false, "tinted");
    wall.GetMaterial()->SetRenderQueue(RenderQueue::transparent);
    expectSeen(true, "see-through");
    // The value -1 returns the choice of queue to the shader.
    wall.GetMaterial()->SetRenderQueue(-1);
    expectSeen(false, "solid again");
    wall.sceneObject->layer = 7;
    expectSeen(true, "in a layer that the camera leaves out");
    wall.sceneObject->layer = 0;
    wall.forceRenderingOff = true;
    expectSeen(true, "not drawn");
    wall.forceRenderingOff = false;
    expectSeen(false, "all back");
    // From here on wall and things[0] are dangling; expectSeen looks at things[1] alone.
    DestroyNow(wall.sceneObject);
    expectSeen(true, "gone");
    // The data are read anew without the wall, which must not bring the hiding back.
    levels->SetDirty(true);
    expectSeen(true, "gone for good");
}

TEST_F(LevelTest, OthersKeepTheirLevelsWhenSomeThingGoes) {
    Begin();
    loader->Bring();
    DestroyNow(things[0]->sceneObject);
    // Drops the dead pointer, so index 0 is now the cube at 60 and index 1 the one at 100, while
    // the level data still count three cubes.
    things.erase(things.begin());
    levels->SetEnabled(false);
    After(1);
    EXPECT_EQ(Look(), "cube cube ");
    // No Bring() follows, so the levels must return with the meshes already delivered.
    levels->SetEnabled(true);
    After(3);
    EXPECT_EQ(Look(), "Cube_1 Cube_2 ");
}

// As when a script changes a scene that has just been loaded.
TEST_F(LevelTest, SomeThingMayGoBeforeTheFirstFrame) {
    Load();
    // No frame has run since Load(), so the data name a cube that is gone before they are first
    // used.
    DestroyNow(things[0]->sceneObject);
    things.erase(things.begin());
    After(3);
    loader->Bring();
    After(1);
    EXPECT_EQ(Look(), "Cube_1 Cube_2 ");
}

TEST_F(LevelTest, NothingStaysOfAScene) {
    Begin();
    loader->Bring();
    data->meshInfos[0].key = 8, data->meshInfos[0].lods[1].key = 20; // another mesh, which is still on its way
    levels->SetDirty(true);
    After(2);
    // Drops what was logged so far. What remains to be checked is the scene's end: two loaded
    // meshes are given back, and the two still on their way find nobody waiting.
    loader->Log();
    DestroyNow(root.Get());
    After(1);
    EXPECT_EQ(loader->Log(), "-Cube_1 -Cube_2 ");
    loader->Bring();
    EXPECT_EQ(loader->Log(), "late late ") << "the loader releases it";
    After(2);
}

TEST_F(LevelTest, ScriptsMayEndTheSceneAsTheyAreAskedForItsMeshes) {
    // Runs inside the first Load call. Cube_2 must then not be asked for, and the answer for
    // Cube_1 comes late.
    loader->whenCalled = [&] { DestroyNow(root.Get()); };
    Begin();
    loader->Bring();
    EXPECT_EQ(loader->Log(), "+Cube_1 late ");
}

TEST_F(LevelTest, ScriptsGetAllMeshesBackAndMayEndTheSceneThen) {
    Begin();
    loader->Bring();
    levels->SetEnabled(false);
    // Runs as the first mesh is given back. The second must still follow, and neither may come
    // twice.
    loader->whenCalled = [&] { DestroyNow(root.Get()); };
    LODs::Instance().SetAssetLoader(nullptr);
    After(1);
    EXPECT_EQ(loader->Log(), "+Cube_1 +Cube_2 -Cube_1 -Cube_2 ");
}

TEST_F(LevelTest, ScenesMayEndWhileMeshesAreOnTheirWay) {
    const auto count = [] {
        // Objects without owners are swept first, so the sum holds just what something still keeps
        // alive.
        Objects::Sweep();
        return Mesh::StaticType().objects.size() + Material::StaticType().objects.size();
    };
    size_t before = 0;
    for (int i = 0; i < 4; ++i) {
        Begin(); // and the last one's meshes come now
        loader->Bring();
        After(2);
        EXPECT_EQ(Look(), "cube Cube_1 Cube_2 ");
        levels->SetDirty(true);
        // New keys make these other meshes, requested while those of the old keys are in use. The
        // component is destroyed a frame later, before they arrive.
        data->meshInfos[0].key += 1, data->meshInfos[0].lods[1].key += 10;
        levels->SetDirty(true);
        After(1);
        DestroyNow(levels);
        After(1);
        EXPECT_EQ(Look(), "cube cube cube ");
        // Taken after the first round, so that whatever is created once and kept does not count as
        // a leak. Three more rounds must add nothing.
        if (i == 0) before = count();
    }
    EXPECT_EQ(count(), before);
}

TEST_F(LevelTest, EachQualityHasItsPictureAgain) {
    // Switches the quality, runs frames so that meshes are asked for, delivers them, runs more
    // frames so that they are drawn, and returns the raw pixels as a string to compare.
    const auto look = [&](VukRenderPipelineAsset& quality) {
        GraphicsSettings::SetRenderPipelineAsset(&quality);
        After(4);
        loader->Bring();
        After(4);
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return std::string(reinterpret_cast<const char*>(pixels.data()), pixels.size());
    };
    // The reduced meshes are cubes three times as large, so that a level in use changes the
    // pixels.
    loader->model = New<Mesh>(*things[0]->GetComponent<MeshFilter>()->GetSharedMesh());
    std::vector<Vector3> vertices = loader->model->GetVertices();
    for (Vector3& vertex : vertices) vertex *= 3;
    loader->model->SetVertices(vertices);
    asset->optimizeSetting->useForwardMidLod = true;
    asset->lodSetting->cpuCullingSetting.shaderMidSize = 1;
    things[0]->transform->SetPosition({3, 0, 10});
    MakeSun({0, -1, 1});
    Begin();

    // The second quality has its levels switched off. Going back and forth twice shows whether one
    // leaves traces in the other's picture.
    const auto plain = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    plain->builtinResources = asset->builtinResources;
    plain->lodSetting = ScriptableObject::CreateInstance<LodSetting>();
    plain->lodSetting->analyze.off = true;
    const std::string first = look(*asset), other = look(*plain);
    EXPECT_NE(first, other);
    EXPECT_EQ(look(*asset), first);
    EXPECT_EQ(look(*plain), other);
    EXPECT_EQ(look(*asset), first);
    GraphicsSettings::SetRenderPipelineAsset(asset.Get());
}

TEST_F(LevelTest, MistakesInTheDataLeaveTheSceneAlone) {
    // The damage adds up, and each new mistake is met before the older ones: the bad key 9 is in
    // the fourth place, the missing light maps concern the third cube, the missing filter the
    // second, and the missing scene data come before any cube. So the last complaint is the new
    // one.
    for (const auto& [spoil, message] : std::initializer_list<std::pair<std::function<void()>, std::string>>{
             {[&] { data->keyList.push_back(9); }, "Transform结点数量对不上！请点击构建数据！ 9"},
             {[&] { data->keyList.back() = 2, data->lightMapInfos.pop_back(); }, "LightMapInfos数量对不上！请点击构建数据！ 2"},
             {[&] { DestroyNow(things[1]->GetComponent<MeshFilter>()); }, "MeshFilter组件丢失！请点击构建数据！ 1"},
             {[&] { levels->srpSceneData = nullptr; }, "SRPSceneData丢失"},
         }) {
        // Loads once, before the first mistake is made. The lambdas capture by reference and so
        // find the loaded scene.
        if (!levels) Begin();
        spoil();
        complaints.clear();
        levels->SetDirty(true);
        ASSERT_FALSE(complaints.empty()) << message;
        EXPECT_TRUE(complaints.back().ends_with(" [SceneLOD] " + message)) << complaints.back();
        After(1);
    }
    complaints.clear();
}

TEST_F(LevelTest, SteadyFramesAllocateNothing) {
    // With the three from the fixture this makes 103 cubes, so that an allocation per thing would
    // show. Counting starts after the meshes have been taken over.
    for (int i = 0; i < 100; ++i) Add(static_cast<float>(i));
    Begin();
    loader->Bring();
    After(3);
    EXPECT_EQ(CountAllocationsOf(LODs::Instance(), ProcessStep::CameraRenderBegin), 0u);
}

TEST_F(LevelTest, ReducedLightMapsStandBehindThoseOfTheScene) {
    const auto textures = [](size_t count) {
        LightMapTexture level;
        for (size_t i = 0; i < count; ++i) level.lightmapColors.push_back(New<Texture2D>(1, 1));
        return level;
    };
    std::vector<LightmapData>& all = RenderSettings::Active().lightmaps;
    // Five of the scene's own and 2 + 3 reduced ones make 10. The index 3 in the data counts from
    // the first reduced one, so it becomes 5 + 3 = 8.
    all.resize(5);
    data->lightMapTextures = {textures(2), textures(3)};
    Begin();
    loader->Bring();
    After(1);
    EXPECT_EQ(all.size(), 10u);
    EXPECT_EQ(ChoiceOf(1).lightmapIndex, 5 + 3);
    levels->SetEnabled(false);
    levels->SetEnabled(true);
    After(3);
    EXPECT_EQ(all.size(), 10u) << "they are there already";
    // These settings outlive the fixture, so later tests would find the light maps.
    all.clear();
}

// By the card.
struct CardLevelTest : LevelTest {
    const Ref<ComputeShader> kernels = Resources::Bundle().LoadAsset<LodSetting>("PipelineLevels")->gpuCullingSetting.cullingShader;
    // A copy, so that the tests can change it without touching the bundle's asset.
    const Ref<Culling::CullingSetting> culling = Instantiate(Resources::Bundle().LoadAsset<Culling::CullingSetting>("PipelineCulling"));

    CardLevelTest() {
        UseScreen(1024, 512); // for limits in whole pixels
        asset->lodSetting->gpuCullingSetting.cullingShader = kernels;
        asset->cullingSetting = culling;
        culling->hiz.useHiz = false;
    }
    // Hides the After of the base for the tests below, but Begin() belongs to LevelTest and still
    // calls that one, which does not wait here. Being static, it can be called from lambdas
    // without a capture.
    static void After(int frames) {
        for (int i = 0; i < frames; ++i) {
            Frame::Run();
            ScreenPixel(0, 0); // waits for the card, whose answers come when it is done
        }
    }
    // Whether the camera draws it, its shadow is cast, or neither.
    char LookOf(const MeshRenderer& thing) const { return LayersOf(thing) & 9 ? 'X' : LayersOf(thing) & 4 ? 's' : '-'; }
    std::string Seen() const {
        std::string text;
        for (const MeshRenderer* thing : things) text += LookOf(*thing);
        return text;
    }
};

TEST_F(CardLevelTest, TheCardDecidesAsTheProcessorDoes) {
    for (const float distance : {27.0f, 40.0f, 65.0f, 80.0f, 120.0f, 150.0f, 180.0f, 300.0f}) {
        Add(distance);
        // Off the axis, so that directions other than straight ahead are compared too: 40 becomes
        // (10, -8, 40).
        things.back()->transform->SetPosition({distance / 4, -distance / 5, distance});
    }
    asset->optimizeSetting->useForwardMidLod = true;
    // The two ways have separate settings, which must be made to agree: the processor takes a
    // size, here 0.005 * 1.5 = 0.0075, and the card takes the factor 1.5.
    CpuCullingSetting& byProcessor = asset->lodSetting->cpuCullingSetting;
    byProcessor.minCullDistance = 25;
    byProcessor.minShaderMidDistance = asset->lodSetting->gpuCullingSetting.shaderMidLodDistance;
    byProcessor.shaderMidSize = data->meshInfos[0].cullScreenSize * 1.5f;
    asset->lodSetting->gpuCullingSetting.shaderMidLodScreenSizeMulFactor = 1.5f;
    const auto look = [&](bool isByCard) {
        asset->lodSetting->useGPUDriven = isByCard;
        After(6);
        loader->Bring();
        After(6);
        // Makes sure that the intended way was used; otherwise equal texts would prove nothing.
        EXPECT_EQ(dynamic_cast<SceneLODCullingCPU*>(levels->GetCulling()) == nullptr, isByCard);
        return Look() + Seen();
    };
    Begin();
    const std::string expected = look(false);
    EXPECT_EQ(expected, "cube Cube_1 Cube_2 Cube_1 Cube_1 Cube_1 Cube_2 Cube_2 Cube_2 cubex cubex XXXXXXXXX--");
    EXPECT_EQ(look(true), expected);
    UseScreen(512, 256);
    EXPECT_EQ(look(true), expected) << "limits are pixels of the picture that they were made for";
    asset->lodSetting->gpuCullingSetting.cullingShader = nullptr;
    After(1);
    EXPECT_TRUE(dynamic_cast<SceneLODCullingCPU*>(levels->GetCulling())) << "without kernels";
    levels->SetEnabled(false);
    After(1);
    EXPECT_EQ(Seen(), std::string(things.size(), 'X'));
}

TEST_F(CardLevelTest, NothingVanishesBeforeTheFirstAnswer) {
    Begin();
    for (int i = 0; i < 20; ++i) {
        // Makes the levels start anew midway, so there is a second stretch without an answer.
        if (i == 10) asset->lodSetting->MarkDirty();
        After(1);
        EXPECT_EQ(Seen(), "XXX") << i;
    }
}

TEST_F(CardLevelTest, WhatWallsHideIsNotDrawnButCastsItsShadow) {
    SceneObject& wall = MakeThing(PrimitiveType::Cube, {0, 0, 30});
    wall.transform->SetLocalScale({12, 12, 1});
    things[2]->renderingLayerMask = 1; // without a shadow
    Add(60);
    // The wall reaches 6 to each side at a distance of 30, which covers about 12 at 60. At 20 this
    // cube stands clear of it.
    things[3]->transform->SetPosition({20, 0, 60});
    asset->shadow.isSupportShadow = true;
    culling->hiz.useHiz = true;
    Begin();
    for (const bool isByKernels : {true, false}) {
        culling->hiz.isGPUDriven = isByKernels;
        for (const auto resolution : {Culling::HizSetting::HizResolution::SIZE_512_256, Culling::HizSetting::HizResolution::SIZE_256_128}) {
            culling->hiz.hizResolution = resolution;
            After(8);
            EXPECT_EQ(Seen(), "Xs-X") << isByKernels;
        }
        // From a height of 30 the line to a cube at 60 passes the wall at 15, well above its top
        // at 6.
        camera.transform->SetPosition({0, 30, 0});
        After(5);
        EXPECT_EQ(Seen(), "XXXX") << "in view again";
        camera.transform->SetPosition({});
    }
    After(8);
    EXPECT_EQ(Seen(), "Xs-X");
    culling->hiz.useHiz = false;
    After(8);
    EXPECT_EQ(Seen(), "XXXX");
}

TEST_F(CardLevelTest, WhatWallsHideCastsItsShadowAlsoByAProxy) {
    SceneObject& wall = MakeThing(PrimitiveType::Cube, {0, 0, 30});
    wall.transform->SetLocalScale({12, 12, 1});
    asset->shadow.isSupportShadow = true;
    Modules::SceneSetting& setting = asset->modulesSetting->sceneSetting;
    setting.useRendererProxy = true;
    setting.shadowCasterShader = Shader::Find("VukStandard");
    // The root sleeps until modelsRoot is set, so the component wakes with it.
    root->SetActive(false);
    root->AddComponent<Modules::SRPScene>()->modelsRoot = root;
    root->SetActive(true);
    culling->hiz.useHiz = true;
    Begin();
    After(8);
    // The hidden cubes have no shadow bit themselves, unlike in the test above; the proxies carry
    // it with mask 4.
    EXPECT_EQ(Seen(), "X--");
    for (const MeshRenderer* proxy : root->transform->Find("ShadowRenderers")->GetComponentsInChildren<MeshRenderer>())
        EXPECT_EQ(LayersOf(*proxy), 4u);
}

TEST_F(CardLevelTest, FarThingsStandBeforeAHillAlsoWhereDepthIsCoarse) {
    data->meshInfos[0].cullScreenSize = 0;
    // The hill's front is at 289.5 and the nearest cube's back at 289, so half a unit must be told
    // apart at that distance. No cube is behind the hill, so none may be hidden.
    SceneObject& hill = MakeThing(PrimitiveType::Cube, {0, 0, 290});
    hill.transform->SetLocalScale({600, 400, 1});
    for (size_t i = 0; i < things.size(); ++i)
        things[i]->transform->SetPosition({static_cast<float>(i) * 20, 0, 288.5f - static_cast<float>(i) * 20});
    culling->hiz.useHiz = true;
    asset->quality.copyDepthBit = DepthBit::Depth16;
    Begin();
    for (const bool isByKernels : {true, false}) {
        culling->hiz.isGPUDriven = isByKernels;
        After(8);
        EXPECT_EQ(Seen(), "XXX") << isByKernels;
    }
}

TEST_F(CardLevelTest, AFrameTakesOverAsMuchAsItMay) {
    // One mesh exceeds the whole budget. Even so one must be taken over at a time, or the levels
    // would never come.
    asset->lodSetting->gpuCullingSetting.budgetPerFrame = 50; // a mesh costs 100
    Begin();
    After(5);
    loader->Bring();
    int changes = 0;
    for (std::string before = Look(); changes < 2; ++changes, before = Look()) {
        for (int i = 0; i < 10 && Look() == before; ++i) After(1);
        // Only reduced meshes have a capital C in their names, so this counts them: one after the
        // first change, two after the second.
        EXPECT_EQ(std::ranges::count(Look(), 'C'), changes + 1);
    }
}

TEST_F(CardLevelTest, AScenesEndLeavesNoQuestionOpen) {
    Begin();
    for (int i = 0; i < 6; ++i) {
        levels->SetDirty(true);
        // Leaves 0, 1 or 2 frames between changes, so questions to the card are dropped at
        // different ages. There is no expectation: the test passes if the frames after the end run
        // without trouble.
        After(i % 3);
    }
    DestroyNow(root.Get());
    After(5);
}

TEST_F(CardLevelTest, SteadyFramesAllocateNothing) {
    // Counts over 20 frames after 20 for settling. Reading the pixel in After() may allocate too,
    // so the same count with the levels off serves as the measure.
    const auto count = [] {
        After(20);
        const size_t before = CountAllocations();
        After(20);
        return CountAllocations() - before;
    };
    Begin();
    After(5);
    loader->Bring();
    const size_t withLevels = count();
    levels->SetEnabled(false);
    EXPECT_EQ(withLevels, count()) << "but for the test's own";
}

} // namespace SrpEngine::LOD
