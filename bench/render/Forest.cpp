/*
 * Times frames of larger scenes, each with a feature of the pipeline on and off: terrain,
 * clusters, details, levels of detail, reflections, batches, the depth map and shadows. Forest
 * starts the engine, calls a planting function for the scene's content, then adds sun and camera,
 * and takes it all down when it is destroyed. Benchmarks that use a module's singleton initialize
 * it after the asset has its settings and dispose of it while the Forest still lives.
 * CompareFrames or Benchmark::Compare then switches one setting between frames, so that both sides
 * see the same scene.
 */
#include "Benchmark.h"
#include "Content.h"
#include "core/SRPEngine.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/features/mirrors/SRPScenePlanarReflections.h"
#include "render/modules/SRPScene.h"
#include "render/modules/clusters/Clusters.h"
#include "render/modules/lod/SRPSceneLOD.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/terrain/SRPTerrain.h"
#include "render/terrain/Terrains.h"
#include "support/BakedClusters.h"

#include <chrono>

using namespace SrpEngine;

namespace {

// 2,000 trees on a plain in the sun, drawn by the client's pipeline with the shaders that ship with it.
struct Forest {
    const Ref<VukRenderPipelineAsset> asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();

    // The planting function runs last but for SetUp, because it looks up shaders in the opened
    // content, and RaiseLand also needs the started engine's asset. It is a plain function
    // pointer, so only lambdas without captures fit.
    explicit Forest(void (*plant)() = &Plant) {
        OpenContent();
        asset->builtinResources = Resources::Bundle().LoadAsset<PipelineResources>("PipelineResources");
        asset->shadow.screenShadowShader = Shader::Find("pipeline/ScreenShadow");
        Screen::SetResolution(1280, 720);
        Device::Present(); // which takes the new size for the next frame
        GraphicsSettings::SetRenderPipelineAsset(asset.Get());
        SRPEngine::StartUpEngine();
        Frame::Clear();
        Graphics::AddFrameSteps();
        plant();
        SetUp();
    }
    ~Forest() {
        SRPEngine::DisposeEngine();
        GraphicsSettings::SetRenderPipelineAsset(nullptr);
        SceneManager::UnloadAll();
    }
    static void Draw() {
        Frame::Run();
        glFinish(); // or the next one would wait for it
    }

    // Every other place is a gap.
    static Ref<Texture2D> MakeLeaves() {
        constexpr int side = 64;
        std::vector<Color> pixels;
        // A chequerboard in alpha with squares of 8 pixels: pixel 0 gives 0, pixel 8 gives 1, and
        // pixel 512, at the start of row 8, gives (64 + 1) % 2 = 1.
        for (int i = 0; i < side * side; ++i) pixels.push_back({1, 1, 1, static_cast<float>((i / 8 + i / side / 8) % 2)});
        const Ref<Texture2D> texture = New<Texture2D>(side, side);
        texture->SetPixels(pixels);
        texture->Apply();
        return texture;
    }

    static void Plant() {
        const auto make = [](PrimitiveType type, const Vector3& place, const Vector3& size, const Ref<Material>& material) {
            const Ref<SceneObject> part = SceneObject::CreatePrimitive(type);
            part->transform->SetPosition(place);
            part->transform->SetLocalScale(size);
            part->GetComponent<Renderer>()->SetSharedMaterial(material.Get());
            part->GetComponent<Renderer>()->renderingLayerMask = 5;
        };
        const auto color = [](const Color& value) {
            const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
            material->SetColor(value);
            return material;
        };
        // Shared by all trees, so 4,000 cubes need only two materials.
        const Ref<Material> bark = color({0.4f, 0.3f, 0.2f, 1}), leaves = color({0.2f, 0.5f, 0.2f, 1});
        leaves->SetMainTexture(MakeLeaves().Get());
        leaves->EnableKeyword("ENABLE_ALPHA_TEST");
        leaves->SetFloat("_CullMode", 0);
        leaves->SetRenderQueue(2450);
        make(PrimitiveType::Plane, {0, 0, 50}, {20, 1, 20}, color({0.4f, 0.6f, 0.3f, 1}));
        for (int i = 0; i < 2000; ++i) {
            const Vector3 place = {Random::Range(-60.0f, 60.0f), 0, Random::Range(0.0f, 100.0f)};
            // Centres, not feet: a trunk 2 high round y 1 stands on the ground and reaches y 2,
            // where the crown begins, which ends at y 4.
            make(PrimitiveType::Cube, place + Vector3{0, 1, 0}, {0.2f, 2, 0.2f}, bark);
            make(PrimitiveType::Cube, place + Vector3{0, 3, 0}, {1.5f, 2, 1.5f}, leaves);
        }
    }
    static void SetUp() {
        Light& sun = *SceneObject::Make("Sun")->AddComponent<Light>();
        sun.transform->SetForward({1, -1, 0.5f});
        sun.shadows = LightShadows::Soft;
        Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
        // Several benchmarks find the camera by this tag to move it.
        camera.sceneObject->tag = "MainCamera";
        camera.transform->SetPosition({0, 6, -10});
        camera.transform->SetEulerAngles({10, 0, 0});
        camera.clearFlags = CameraClearFlags::SolidColor;
    }
};

// Brings the meshes that it has, at once.
class Nursery : public Modules::IAssetLoader {
    ENGINE_TYPE(Nursery, Modules::IAssetLoader)

public:
    // Holds the references that keep the meshes alive, so the map has to stay filled as long as
    // the levels use them.
    std::map<std::string, Ref<Mesh>> meshes;

private:
    int Load(const Wanted& wanted, Complete complete) override {
        // Answers before Load returns, so no frame is spent waiting. A name that is not in the map
        // throws, hence the names in PlantLevels must equal the keys given here.
        complete(meshes.at(wanted.subAssetName).Get());
        return 0;
    }
    // Nothing to do, as the map goes on owning the meshes.
    void ReleaseObject(Engine::Object*) override {}
};
ENGINE_DESCRIBE(Nursery) {}

// Frames with and without a setting, each after some in which its change takes effect.
void CompareFrames(Benchmark& benchmark, const std::function<void(bool isOn)>& set) {
    const auto frame = [&](bool isOn) {
        set(isOn);
        // Ten frames untimed, so that buffers, variants or levels that the switch calls for are
        // made before the clock starts.
        for (int i = 0; i < 10; ++i) Forest::Draw();
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < 10; ++i) Forest::Draw();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / 10;
    };
    // Index 0 is for off and 1 for on. The least time of five rounds is kept, since disturbance
    // only ever adds time.
    std::array<double, 2> best = {INFINITY, INFINITY}; // others share the machine
    for (int round = 0; round < 5; ++round)
        for (const bool isOn : {false, true}) best[isOn] = std::min(best[isOn], frame(isOn));
    // The frame with the setting comes first, the one without it second.
    benchmark.Report(best[1], best[0]);
}

// A trunk with a crown of so many parts.
Ref<Mesh> MakeTree(PrimitiveType type, int crown) {
    // The model is needed only for its mesh, which the reference keeps, and is destroyed once the
    // parts are combined.
    const Ref<SceneObject> model = SceneObject::CreatePrimitive(type);
    const Ref<Mesh> part = model->GetComponent<MeshFilter>()->GetSharedMesh();
    std::vector<Mesh::Part> parts = {{part, 0, Matrix4x4::TRS({0, 1, 0}, {}, {0.2f, 1, 0.2f})}};
    // Each further part of the crown is turned by another 30 degrees: three parts stand at 0, 30
    // and 60.
    for (int i = 0; i < crown; ++i)
        parts.push_back({part, 0, Matrix4x4::TRS({0, 3, 0}, Quaternion::Euler(0, 30.0f * static_cast<float>(i), 0), {1.5f, 1, 1.5f})});
    const Ref<Mesh> tree = New<Mesh>();
    tree->CombineMeshes(parts);
    DestroyNow(model.Get());
    return tree;
}

// The same wood with models of 1,700 triangles, and simpler ones of 48 and 24.
void PlantLevels() {
    const Ref<SceneObject> models = SceneObject::Make("Models");
    const Ref<Modules::SRPSceneData> sceneData = New<Modules::SRPSceneData>();
    const Ref<LOD::SceneLODsData> data = New<LOD::SceneLODsData>();
    const Ref<Mesh> tree = MakeTree(PrimitiveType::Capsule, 1);
    const Ref<Material> leaves = New<Material>(*Shader::Find("VukStandard"));
    leaves->SetColor({0.2f, 0.5f, 0.2f, 1});
    for (int i = 0; i < 2000; ++i) {
        const Ref<SceneObject> object = SceneObject::Make("Tree", models->transform);
        object->transform->SetPosition({Random::Range(-60.0f, 60.0f), 0, Random::Range(-60.0f, 60.0f)});
        object->AddComponent<MeshFilter>()->SetSharedMesh(tree.Get());
        object->AddComponent<MeshRenderer>()->SetSharedMaterial(leaves.Get());
        // The path is the tree's index among the children of Models. Key, mesh index and light map
        // entry are added in the same turn, so that entry i of each list belongs to tree i.
        sceneData->transformGroups[0].transformPaths.push_back({{i}});
        data->keyList.push_back(i);
        // Every tree points to the only entry of meshInfos.
        data->indexMap.push_back(0);
        data->lightMapInfos.emplace_back();
    }
    // The first level is left empty, as the tree's own mesh serves there. The two simpler ones
    // take over as the tree gets smaller on the screen, and Nursery loads them by name.
    data->meshInfos = {
        {.lodCount = 2,
         .lods = {{}, {.key = 1, .screenSize = 0.3f, .subAssetName = "near"}, {.key = 2, .screenSize = 0.1f, .subAssetName = "far"}}}};
    auto* levels = models->AddComponent<LOD::SRPSceneLOD>();
    levels->lodData = data;
    levels->srpSceneData = sceneData;
}

Ref<SceneObject> MakeTuft() {
    const Ref<SceneObject> tuft = SceneObject::CreatePrimitive(PrimitiveType::Cube);
    tuft->transform->SetLocalScale({0.3f, 1, 0.3f});
    return tuft;
}

// Positions, turns and scales are parallel lists with one entry for each thing. The places cover
// the 512 units of MakeHills and keep a height of 0, since the land supplies the real one.
Ref<Terrain::TerrainDetailObj> Scatter(int count, const Ref<SceneObject>& prefab) {
    const Ref<Terrain::TerrainDetailObj> things = New<Terrain::TerrainDetailObj>();
    things->prefab = prefab;
    things->needNormal = true;
    for (int i = 0; i < count; ++i) {
        things->positions.push_back({Random::Range(0.0f, 512.0f), 0, Random::Range(0.0f, 512.0f)});
        things->rotaionsOffsetY.push_back(Random::Range(0.0f, 360.0f));
        things->scales.push_back(Random::Range(0.8f, 1.2f));
    }
    return things;
}

// Hills of 512 x 512 units, up to 40 high.
Ref<Terrain::SRPTerrainData> MakeHills() {
    const Ref<Terrain::SRPTerrainData> data = ScriptableObject::CreateInstance<Terrain::SRPTerrainData>();
    data->terrainSize = {512, 40, 512};
    std::vector<float> heights;
    // Runs to 512 inclusive: 512 units need 513 samples a side to have one at both edges. Rows of
    // x follow each other along z.
    for (int z = 0; z <= 512; ++z)
        for (int x = 0; x <= 512; ++x)
            heights.push_back(0.5f + 0.5f * std::sin(static_cast<float>(x) / 40) * std::cos(static_cast<float>(z) / 30));
    // The samples lie between 0 and 1 and are fractions of the 40 units above: the first is 0.5, a
    // height of 20.
    data->heightmap.SetData(std::move(heights), 513);
    return data;
}

void RaiseLand() {
    SRPEngine::GetPipelineAsset()->terrainSetting = Resources::Bundle().LoadAsset<Terrain::TerrainSetting>("PipelineTerrain");
    const Ref<Terrain::SRPTerrainData> data = MakeHills();
    const Ref<Texture2D> grass = New<Texture2D>(4, 4);
    grass->Apply();
    data->terrainSplats.splatItemList = {{.splatTexture = grass}};
    const Ref<SceneObject> object = SceneObject::Make("Land");
    // Puts the middle of the land at the origin, over which the benchmarks place the camera.
    object->transform->SetPosition({-256, 0, -256});
    data->AddTerrainLayer(*object, Terrain::TerrainDrawDrivenType::GPUDriven);
    auto* land = object->AddComponent<Terrain::SRPTerrain>();
    land->terrainData = data;
    // Comes last, when the terrain has its data and layer.
    land->SetDirty(true);
}

// 150 houses of 1,700 triangles along streets.
void BuildTown() {
    const Ref<SceneObject> town = SceneObject::Make("Town");
    const auto partOf = [](PrimitiveType type) {
        const Ref<SceneObject> model = SceneObject::CreatePrimitive(type);
        // Taken before the model goes; the reference keeps the mesh alive after that.
        const Ref<Mesh> mesh = model->GetComponent<MeshFilter>()->GetSharedMesh();
        DestroyNow(model.Get());
        return mesh;
    };
    const Ref<Mesh> walls = partOf(PrimitiveType::Cube), tower = partOf(PrimitiveType::Capsule), house = New<Mesh>();
    // The walls are 8 wide and 6 high and stand on the ground; the towers are at two opposite
    // corners.
    house->CombineMeshes(std::array<Mesh::Part, 3>{{{walls, 0, Matrix4x4::TRS({0, 3, 0}, {}, {8, 6, 8})},
                                                    {tower, 0, Matrix4x4::TRS({4, 3, 4}, {}, {2, 4, 2})},
                                                    {tower, 0, Matrix4x4::TRS({-4, 3, -4}, {}, {2, 4, 2})}}});
    const Ref<Material> plaster = New<Material>(*Shader::Find("VukStandard"));
    plaster->SetColor({0.9f, 0.8f, 0.6f, 1});
    for (int i = 0; i < 150; ++i) {
        const Ref<SceneObject> object = SceneObject::Make("House", town->transform);
        // Ten houses to a row, 12 units apart, from x -54 to 54. The middle ones stand at -6 and 6
        // with walls 8 wide, which leaves a street from x -2 to 2 for the camera at x 0.
        object->transform->SetPosition({static_cast<float>(i % 10 - 5) * 12 + 6, 0, static_cast<float>(i / 10) * 12});
        object->AddComponent<MeshFilter>()->SetSharedMesh(house.Get());
        object->AddComponent<MeshRenderer>()->SetSharedMaterial(plaster.Get());
    }
}

void SowLand() {
    // Needs the terrain that RaiseLand makes; without one, at(0) throws.
    auto& land = *FindObjectsOfType<Terrain::SRPTerrain>().at(0);
    const Ref<SceneObject> tuft = MakeTuft(), templates = SceneObject::Make("Templates");
    // The tuft hangs under an inactive parent, so the template itself does not show up in the
    // picture.
    templates->SetActive(false);
    tuft->transform->SetParent(templates->transform);
    tuft->GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Shader::Find("Qx/QxStandardGrass")).Get());
    land.terrainData->AddTerrainDetailLayer(*land.sceneObject, Terrain::TerrainDrawDrivenType::GPUDriven);
    // Replaces the things of the layer that the line above has just added.
    land.terrainData->detailLayers[0]->detailObjs = {Scatter(60000, tuft)};
    land.SetDirty(true);
}

} // namespace

BENCHMARK("render/ground", "ms") { // a frame of 512 x 512 units of hills, culled and simpler far away, against all in full detail
    Forest forest(&RaiseLand);
    // A tiny picture keeps the work on pixels small, so that the triangles decide the time.
    Screen::SetResolution(64, 64);
    Device::Present();
    // Above the highest hill, which reaches 40.
    SceneObject::FindWithTag("MainCamera")->transform->SetPosition({0, 45, 0});
    forest.asset->cullingSetting = ScriptableObject::CreateInstance<Culling::CullingSetting>();
    Terrain::Terrains::Instance().Initialize();
    // A copy, taken before the first switch overwrites the asset's own list.
    const std::vector<Terrain::PatchMeshLod> authored = forest.asset->terrainSetting->patch.patchMeshLods;
    CompareFrames(benchmark, [&](bool isOn) {
        forest.asset->cullingSetting->useFrustum = isOn;
        // Without the setting, the second level would begin a billion units away, so the first one
        // holds for the whole land.
        forest.asset->terrainSetting->patch.patchMeshLods = isOn ? authored : std::vector<Terrain::PatchMeshLod>{{0}, {1, 1e9f}, {2, 2e9f}};
        forest.asset->MarkDirty();
    });
    // Runs before the Forest is destroyed, while engine and asset still exist.
    Terrain::Terrains::Instance().Dispose();
}

// A frame in a street of a town, as clusters without those that others hide, against a renderer for each house. The engine joins equal
// houses by itself, so the processor's own work is the same, and clusters save only work of the card, which is the software driver here.
// They draw a ninth of the triangles, but the card computes each corner of these anew, while the triangles of a mesh share vertices.
BENCHMARK("render/clusters", "ms") {
    Forest forest(&BuildTown);
    Screen::SetResolution(64, 64);
    Device::Present();
    Camera& camera = *Camera::Main();
    camera.transform->SetPosition({0, 2, -8});
    // Undoes the downward tilt from SetUp, so that the view runs level along the street and the
    // near houses hide those behind them.
    camera.transform->SetEulerAngles({});
    forest.asset->cullingSetting = Resources::Bundle().LoadAsset<Culling::CullingSetting>("PipelineCulling");
    forest.asset->clusterSetting = Resources::Bundle().LoadAsset<ClusterSetting>("PipelineClusters");
    Cluster::Clusters::Instance().Initialize();
    Frame::AddSceneSteps();
    // Follows Initialize, and needs the town that the Forest has built by then.
    BakeClusters(SceneObject::Find("Town"));
    CompareFrames(benchmark, [&](bool hasClusters) {
        forest.asset->cullingSetting->hiz.useHiz = hasClusters;
        forest.asset->clusterSetting->useCluster = hasClusters;
    });
    Cluster::Clusters::Instance().Dispose();
}

BENCHMARK("render/details", "ms") { // a frame of these hills with 60,000 tufts, culled and fewer far away, against all of them
    // SowLand looks for the terrain, so RaiseLand goes first.
    Forest forest([] {
        RaiseLand();
        SowLand();
    });
    Screen::SetResolution(64, 64);
    Device::Present();
    SceneObject::FindWithTag("MainCamera")->transform->SetPosition({0, 45, 0});
    forest.asset->cullingSetting = ScriptableObject::CreateInstance<Culling::CullingSetting>();
    Terrain::Terrains::Instance().Initialize();
    CompareFrames(benchmark, [&](bool isOn) {
        // Both savings are switched together, so the result is their joint effect.
        forest.asset->cullingSetting->useFrustum = isOn;
        forest.asset->terrainSetting->detail.gpuSetting.densityCulling.useDensityCulling = isOn;
    });
    Terrain::Terrains::Instance().Dispose();
}

BENCHMARK("render/sowing", "ms") { // 60,000 tilted tufts by tile, as matrices, against a map of lists and quaternions for each
    constexpr int tileSize = 4;
    const Ref<Terrain::SRPTerrainData> land = MakeHills();
    const Ref<Terrain::TerrainDetailObj> tufts = Scatter(60000, MakeTuft());
    const Ref<SceneObject> ground = SceneObject::Make("Land");
    // Done once before the comparison, as both sides then place the same spawned tufts on the same
    // land.
    tufts->Spawn(ground.Get(), true, *land);
    const Vector3 size = tufts->prefab->transform->GetLocalScale();
    benchmark.Compare([&] { tufts->FindPlaces(tileSize); },
                      [&] {
                          std::map<std::pair<int, int>, std::vector<size_t>> tiles;
                          for (size_t i = 0; i < tufts->positions.size(); ++i) {
                              const Vector3& place = tufts->positions[i];
                              // A place at x 10.5 falls into tile 10 / 4 = 2. Dropping the
                              // fraction always rounds down here, because Scatter makes no
                              // negative places.
                              tiles[{static_cast<int>(place.x) / tileSize, static_cast<int>(place.z) / tileSize}].push_back(i);
                          }
                          std::vector<Matrix4x4> matrices;
                          for (const auto& [tile, things] : tiles)
                              for (const size_t i : things) {
                                  Vector3 place = tufts->positions[i];
                                  place.y = land->GetHeight(place.x, place.z, true);
                                  // The slope from the heights one unit further along x and z.
                                  // Ground that rises by 1 along x gives (-1, 1, 0), which leans
                                  // downhill as a normal should.
                                  const Vector3 normal = {place.y - land->GetHeight(place.x + 1, place.z, false), 1,
                                                          place.y - land->GetHeight(place.x, place.z + 1, false)};
                                  // Read from the right: the tuft first turns about its own
                                  // upright axis, then is scaled, tilted to the ground and moved.
                                  // Turning it after the tilt would swing it off the normal.
                                  matrices.push_back(Matrix4x4::TRS(place, Quaternion::FromToRotation(Vector3::up, normal.Normalized()),
                                                                    size * tufts->scales[i]) *
                                                     Matrix4x4::Rotate(Quaternion::Euler(0, tufts->rotaionsOffsetY[i], 0)));
                              }
                      });
    tufts->DelSpawn();
}

BENCHMARK("render/levels", "ms") { // a frame amid 2,000 trees that show less detail far away, against all at full detail
    Forest forest(&PlantLevels);
    // In the middle of the wood at eye height, so that trees stand at all distances.
    SceneObject::FindWithTag("MainCamera")->transform->SetPosition({0, 2, 0});
    forest.asset->lodSetting = ScriptableObject::CreateInstance<LodSetting>();
    forest.asset->optimizeSetting = ScriptableObject::CreateInstance<PipelineOptimizeSetting>();
    forest.asset->optimizeSetting->useForwardMidLod = true; // as at the lower qualities
    forest.asset->lodSetting->cpuCullingSetting.minDistance = 15;
    forest.asset->lodSetting->cpuCullingSetting.updateSceneObjPerFrame = 0;
    const Ref<Nursery> nursery = New<Nursery>();
    // A cube has 12 triangles, so a trunk with three crown parts has 48 and one with a single part
    // 24.
    nursery->meshes = {{"near", MakeTree(PrimitiveType::Cube, 3)}, {"far", MakeTree(PrimitiveType::Cube, 1)}};
    Frame::AddSceneSteps();
    LOD::LODs::Instance().Initialize();
    // Set before the first frame is drawn, so that the simpler meshes can be fetched when the
    // levels first ask for them.
    LOD::LODs::Instance().SetAssetLoader(nursery.Get());
    // The switch is called off, hence the negation.
    CompareFrames(benchmark, [&](bool hasLevels) { forest.asset->lodSetting->analyze.off = !hasLevels; });
    LOD::LODs::Instance().Dispose();
}

BENCHMARK("render/ponds", "ms") { // a frame with ten ponds in view, of which two mirror the wood, against all ten
    Forest forest;
    Screen::SetResolution(64, 64);
    Device::Present();
    // Marks the wood as something to mirror. The ponds are made after this loop and so do not get
    // the flag.
    for (Renderer* renderer : FindObjectsOfType<Renderer>())
        renderer->renderingLayerMask |= static_cast<uint32_t>(RenderingLayerMask::Reflection);
    const auto setting = ScriptableObject::CreateInstance<Feature::SRPScenePlanarReflectionsSetting>();
    setting->typeFeatureFullName = Feature::SRPScenePlanarReflections::StaticType().fullName;
    setting->useReflectionTex = true;
    forest.asset->srpFeaturesSetting = ScriptableObject::CreateInstance<SrpFeaturesProfile>();
    forest.asset->srpFeaturesSetting->components.push_back(setting);
    auto& ponds = *SceneObject::Make("Ponds")->AddComponent<Feature::SRPScenePlanarReflections>();
    for (int i = 0; i < 10; ++i) {
        const Ref<SceneObject> pond = SceneObject::CreatePrimitive(PrimitiveType::Plane);
        // Two rows of five, at x -8 to 8 and z 0 and 8, slightly above the ground so that it does
        // not cover them.
        pond->transform->SetPosition({static_cast<float>(i % 5) * 4 - 8, 0.1f, static_cast<float>(i / 5) * 8});
        pond->transform->SetLocalScale({0.3f, 1, 0.3f});
        pond->GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Shader::Find("features/Water")).Get());
        ponds.AddPlanar(*pond, true);
    }
    const auto frame = [&](int mirroring) {
        // The only difference between the two sides; all ten ponds remain in view in both.
        setting->maxReflectNum = mirroring;
        Forest::Draw();
    };
    benchmark.Compare([&] { frame(2); }, [&] { frame(10); });
}

// The time that the main thread spends on 5,000 tufts in a frame: as one batch, against a renderer for each. The engine joins those
// renderers into the same draws by itself, so both ways contain the software driver's work on the vertices, which is nearly all that the
// batch takes. What a batch saves is finding and sorting the renderers and sending their places. `GALLIUM_NOOP=1 bench/run render/batches`
// shows that alone, a ratio of 0.02: the driver then does nothing (and sometimes crashes: try again).
BENCHMARK("render/batches", "us") {
    // No trees, only sun and camera, as the scene under test is built below.
    Forest forest([] {});
    Frame::AddSceneSteps();
    const Ref<SceneObject> tufts = SceneObject::Make("Tufts"), root = SceneObject::Make("Scene");
    const Ref<Material> grass = New<Material>(*Shader::Find("VukStandard"));
    Modules::InstancingDrawItem item = {.mesh = New<Mesh>(), .material = grass};
    item.mesh->SetVertices(std::array<Vector3, 3>{{{-1, 0, 0}, {0, 1, 0}, {1, 0, 0}}}); // or the driver's own work would hide ours
    item.mesh->SetTriangles(std::array{0, 1, 2});
    Screen::SetResolution(64, 64);
    Device::Present();
    for (int i = 0; i < 5000; ++i) {
        const Ref<SceneObject> tuft = SceneObject::Make("Tuft", tufts->transform);
        tuft->transform->SetPosition({Random::Range(-5.0f, 5.0f), 0, Random::Range(10.0f, 60.0f)});
        tuft->transform->SetLocalScale({0.3f, 0.2f, 0.3f});
        tuft->AddComponent<MeshFilter>()->SetSharedMesh(item.mesh.Get());
        tuft->AddComponent<MeshRenderer>()->SetSharedMaterial(grass.Get());
        // Read after place and scale are set, so that the batch draws each triangle exactly where
        // its renderer does.
        item.matrices.push_back(tuft->transform->LocalToWorld());
    }
    root->AddComponent<Modules::SRPScene>()->SetInstances({item});
    std::array<double, 3> best = {INFINITY, INFINITY, INFINITY}; // others share the machine
    for (int round = 0; round < 10; ++round)
        for (const size_t shown : {0, 1, 2}) { // nothing, renderers, a batch
            tufts->SetActive(shown == 1);
            root->SetActive(shown == 2);
            // Lets the change of scene take effect, and finishes the card's work on it, before the
            // clock starts.
            for (int i = 0; i < 3; ++i) Forest::Draw();
            const double start = Benchmark::MicrosecondsSpent();
            // Runs frames without glFinish, as the main thread's own time is wanted here.
            for (int i = 0; i < 10; ++i) Frame::Run();
            best[shown] = std::min(best[shown], (Benchmark::MicrosecondsSpent() - start) / 10);
        }
    // The frame with nothing shown is subtracted from both, which leaves the cost of the tufts
    // alone.
    benchmark.Report(best[2] - best[0], best[1] - best[0]);
}

BENCHMARK("render/depth", "ms") { // a frame whose effects read depth: a copy, against drawing all once more
    Forest forest;
    using enum VukRenderPipelineAsset::DepthMapOption;
    const auto frame = [&](VukRenderPipelineAsset::DepthMapOption option) {
        // Set before every frame, so both sides draw the same wood and differ only in how the
        // depth map comes about.
        forest.asset->depthmap = option;
        Forest::Draw();
    };
    benchmark.Compare([&] { frame(DelayBlit); }, [&] { frame(PerDraw); });
}

BENCHMARK("render/shadows", "ms") { // a frame with shadows: on the finished picture, against in the shaders of things
    Forest forest;
    // Shadows stay on for both sides, soft ones too; only the place where they are applied
    // changes.
    forest.asset->shadow.isSupportShadow = forest.asset->shadow.isSupportSoftShadow = true;
    const auto frame = [&](bool isOnScreen) {
        forest.asset->shadow.useScreenShadow = isOnScreen;
        Forest::Draw();
    };
    benchmark.Compare([&] { frame(true); }, [&] { frame(false); });
}
