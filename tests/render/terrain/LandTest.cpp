/*
 * Builds the land and the camera that the terrain tests share. MakeData produces repeatable
 * heights and two plain splats, MakeLand puts them in the scene, and Look renders a frame that
 * CountBackground can then examine.
 */
#include "render/terrain/LandTest.h"

#include "engine/content/Resources.h"
#include "engine/object/maths/Random.h"
#include "engine/scene/Instantiate.h"

namespace SrpEngine::Terrain {

void LandTest::SetUpTestSuite() {
    PipelineTest::SetUpTestSuite();
    static bool isFilled = false;
    // Runs once for each suite that inherits it, but the module may be added only once per
    // process.
    if (!std::exchange(isFilled, true)) SRPEngine::AddModule<Terrains>();
}

LandTest::LandTest() {
    const Ref<TerrainSetting> shipped = Resources::Bundle().LoadAsset<TerrainSetting>("PipelineTerrain");
    // Tests change these settings freely, so they work on a copy of the loaded asset.
    asset->terrainSetting = static_cast<TerrainSetting*>(Instantiate(shipped.Get()).Get());
}

static Ref<Texture2D> Plain(const Color& color) {
    const Ref<Texture2D> texture = New<Texture2D>(4, 4);
    texture->SetPixels(std::vector<Color>(16, color));
    texture->Apply();
    return texture;
}

Ref<SRPTerrainData> LandTest::MakeData(int size, int seed) {
    const Ref<SRPTerrainData> data = ScriptableObject::CreateInstance<SRPTerrainData>();
    const auto side = static_cast<float>(size);
    data->terrainSize = {side, 20, side};
    std::vector<float> heights;
    for (int z = 0; z <= size; ++z)
        for (int x = 0; x <= size; ++x) {
            const auto u = static_cast<float>(x), v = static_cast<float>(z), phase = static_cast<float>(seed);
            // A repeatable pattern from 0 to 10/11. For x = 3, z = 2 and seed 1 it is 53 % 11 = 9,
            // which adds 0.1 * 9/11 * 20, or about 1.6 units.
            const float rough = static_cast<float>((x * 7 + z * 13 + x * z * seed) % 11) / 11;
            heights.push_back(0.5f + 0.25f * std::sin(u / 17 + phase) * std::cos(v / 23) + 0.1f * rough);
        }
    // One sample per unit plus the closing edge: size 64 needs 65 * 65 heights, row by row with x
    // running fastest.
    data->heightmap.SetData(std::move(heights), size + 1);
    data->terrainSplats.splatItemList = {{.splatTexture = Plain({0.3f, 0.5f, 0.1f, 1}), .splatUV = {1, 1, 0, 0}},
                                         {.splatTexture = Plain({0.5f, 0.35f, 0.2f, 1}), .splatUV = {1, 1, 0, 0}}};
    const Ref<TerrainLayer> layer = New<TerrainLayer>();
    layer->layerPath = "Land";
    layer->drawDrivenType = TerrainDrawDrivenType::GPUDriven;
    layer->splatControlTexture = New<Texture2D>(2, 1);
    // The first texel selects the green splat, the second the brown one.
    layer->splatControlTexture->SetPixels(std::vector<Color>{{1, 0, 0, 0}, {0, 1, 0, 0}});
    layer->splatControlTexture->Apply();
    data->terrainLayers = {layer};
    return data;
}

SRPTerrain& LandTest::MakeLand(const Ref<SRPTerrainData>& data, const Vector3& position) {
    const Ref<SceneObject> object = SceneObject::Make("Land");
    object->transform->SetPosition(position);
    auto& land = *object->AddComponent<SRPTerrain>();
    land.terrainData = data;
    land.SetDirty(true);
    return land;
}

GroundTest::GroundTest() {
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = {1, 0, 1, 1};
    // Must exceed the diagonal of the largest land, about 724 units for size 512.
    camera.farClipPlane = 1000;
    MakeSun({-1, -2, 1});
}

void GroundTest::Look(const Vector3& position, const Vector3& target, const Vector3& up) {
    camera.transform->SetPosition(position);
    camera.transform->LookAt(target, up);
    Frame::Run();
}

int GroundTest::CountBackground(int side) {
    int count = 0;
    // The screen must be at least `side` pixels both ways. Only exact matches count, so a blended
    // pixel passes for land.
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) count += ScreenPixel(x, y) == background;
    return count;
}

} // namespace SrpEngine::Terrain
