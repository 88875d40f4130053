#pragma once

#include "render/terrain/SRPTerrain.h"
#include "render/terrain/TerrainSetting.h"
#include "render/terrain/Terrains.h"
#include "support/pictures/PipelineTest.h"

namespace SrpEngine::Terrain {

// Land in pictures of the client's pipeline, with the settings that ship with it.
struct LandTest : PipelineTest {
    static void SetUpTestSuite();
    LandTest();

    TerrainSetting& setting() { return *asset->terrainSetting; }

    // A square of rough land, green and brown. Heights rise up to 20 units; `size` and the samples fit.
    static Ref<SRPTerrainData> MakeData(int size, int seed = 1);
    static SRPTerrain& MakeLand(const Ref<SRPTerrainData>& data, const Vector3& position = {});
};

// With a sun, and a camera before a glaring background.
struct GroundTest : LandTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {}, Vector3::forward);
    static constexpr Color32 background = {255, 0, 255, 255};

    GroundTest();

    void Look(const Vector3& position, const Vector3& target, const Vector3& up = Vector3::up);
    static int CountBackground(int side);
};

} // namespace SrpEngine::Terrain
