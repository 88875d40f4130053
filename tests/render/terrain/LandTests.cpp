/*
 * Checks the terrain code mostly through its answers instead of its pictures: heights by position,
 * repair of damaged height data, the order in which renderers are called, and the choice of patch
 * meshes. Small subclasses record calls or open up members of the renderers. Messages that a test
 * provokes collect in `complaints`, and std::exchange empties that list while counting it, so that
 * each case starts afresh.
 */
#include "render/terrain/LandTest.h"

#include "engine/graphics/pipeline/QualitySettings.h"
#include "render/terrain/TerrainLayerRenderer.h"
#include "render/terrain/details/TerrainDetailRenderer.h"

namespace SrpEngine::Terrain {

TEST(TerrainHeightmap, AnswersByPlace) {
    const Ref<SRPTerrainData> data = ScriptableObject::CreateInstance<SRPTerrainData>();
    data->terrainSize = {2, 10, 2};
    data->patchSize = {2, 2};
    // Three rows of three samples with x running fastest, one unit apart and scaled by 10.
    data->heightmap.SetData({0, 0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 1}, 3);
    // Clamped to column 0 and row 2, the seventh sample.
    EXPECT_EQ(data->heightmap.GetHeightInPixels(-5, 2000), 0.6f) << "beside the land the nearest one";
    // 0.5 * 3 = 1.5 rounds to 2 on both axes, which gives the last sample, 1 * 10.
    EXPECT_FLOAT_EQ(data->GetHeightInUV(0.5f, 0.5f), 10) << "1.5 goes to the even neighbour";
    EXPECT_FLOAT_EQ(data->GetHeight(0.9f, 0, false), 1);
    // Cells are cut from (1, 1) to (2, 2): 4 and 10 units high, 5 beside and 7 above.
    EXPECT_FLOAT_EQ(data->GetHeight(1, 1, true), 4);
    EXPECT_FLOAT_EQ(data->GetHeight(2, 2, true), 10);
    // On the cut the height is (4 + 10) / 2 = 7. Cutting the cell the other way would give (5 + 7)
    // / 2 = 6, and blending all four corners 6.5.
    EXPECT_FLOAT_EQ(data->GetHeight(1.5f, 1.5f, true), 7);
    EXPECT_FLOAT_EQ(data->GetHeight(1.5f, 1, true), 4.5f);
    EXPECT_FLOAT_EQ(data->GetHeight(1, 1.5f, true), 5.5f);
}

TEST_F(LandTest, DamagedHeightsAreFlatAndLogged) {
    struct Case {
        std::vector<float> heights;
        int resolution, kept;
        size_t complaints;
    };
    // Empty heights are accepted silently, with 1025 standing in for resolution 0. Three values
    // for a 2 by 2 map, a height above 1 and a huge resolution each cost one complaint. The last
    // member is bound as `expected`, because `complaints` must mean the fixture's list in the
    // loop.
    for (const auto& [heights, resolution, kept, expected] : {Case{{}, 0, 1025, 0}, Case{{}, 3, 3, 0}, Case{{0, 1, 0}, 2, 2, 1},
                                                              Case{{0, 1, 2, 0}, 2, 2, 1}, Case{{0.5f}, 2000000000, 1025, 1}}) {
        TerrainHeightmap map;
        map.SetData(heights, resolution);
        EXPECT_EQ(map.GetResolution(), kept);
        // A vector built from a size alone holds zeros, so this demands a completely flat map.
        EXPECT_EQ(map.GetHeights(), std::vector<float>(static_cast<size_t>(kept) * static_cast<size_t>(kept)));
        EXPECT_EQ(std::exchange(complaints, {}).size(), expected);
    }
}

// Notes its calls.
template <class Base> struct Noting : Base {
    // Refers to the caller's string, which several renderers share to record their common order;
    // it must outlive them.
    std::string& log;

    template <class Of, class Data> Noting(std::string& log, Of& of, Data& data) : Base(of, data), log(log) {}
    void SetDirty() override { log += "dirty "; }
    void Prepare(PipelineContext&) override { log += "prepare "; }
    void PreDraw(PipelineContext&) override { log += "depth "; }
    // Base tells the two kinds apart, since only their drawing order is of interest.
    void Draw(PipelineContext&) override { log += std::is_same_v<Base, TerrainDetailRenderer> ? "details " : "ground "; }
    void Release(PipelineContext&) override { log += "release "; }
};
struct NotingDetails : Noting<TerrainDetailRenderer> {
    using Noting::Noting;
    using Noting::screenTriangles;
};

TEST_F(LandTest, TerrainsTakePartInThePicturesOfTheScene) {
    const Ref<SRPTerrainData> data = ScriptableObject::CreateInstance<SRPTerrainData>();
    const Ref<TerrainDetailObj> detail = New<TerrainDetailObj>();
    const Ref<TerrainLayer> layer = New<TerrainLayer>();
    std::string log;
    // The renderers are declared after the log, layer, detail and data they refer to, and so are
    // destroyed before them.
    Noting<TerrainLayerRenderer> ground(log, *layer, *data);
    NotingDetails first(log, *detail, *data), second(log, *detail, *data);
    first.screenTriangles = {1, 2, 3, 4, 5}, second.screenTriangles = {10};

    for (const char* tag : {"UICamera", "UISceneCamera"}) MakeCameraFor(tag, 0, {}, Vector3::forward);
    Frame::Run();
    // Cameras with UI tags alone trigger no terrain calls.
    EXPECT_EQ(log, "");
    MakeCameraFor("MainCamera", 0, {}, Vector3::forward);
    Frame::Run();
    // Drops the calls of the first frame, so that only those after MarkDirty are compared.
    log.clear();
    asset->MarkDirty();
    Terrains::Instance().BeginGatherTriangles(2);
    EXPECT_FALSE(Terrains::Instance().IsGatherCompleted());
    Frame::Run();
    // Each stage runs for all renderers before the next one starts. Details are drawn before the
    // ground, although the ground was constructed first.
    EXPECT_EQ(log, "dirty dirty dirty prepare prepare prepare depth depth depth details details ground release release release ");
    EXPECT_TRUE(Terrains::Instance().IsGatherCompleted());
    // Counts are added slot by slot, 1 + 10 = 11, and only four slots are kept: the 5 is dropped.
    EXPECT_EQ(Terrains::Instance().GetTriangles(), (std::vector{11, 2, 3, 4}));
}

TEST_F(LandTest, TheLogSaysWhereThereIsNone) {
    MakeLand(MakeData(64));
    Terrains::Instance().Step();
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    // Repeated steps without a pipeline asset must complain once, not every time.
    for (int i = 0; i < 3; ++i) Terrains::Instance().Step();
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

struct Levels : TerrainLayerRenderer {
    using TerrainLayerRenderer::meshLodCount;
    Levels(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}
    std::string Of(const PatchSetting& setting) {
        // Chooses the meshes anew from the setting; their names are then joined, each followed by
        // a space, as the expected strings are.
        UpdateMeshLod(setting);
        std::string names;
        for (const Ref<Mesh>& mesh : patchLodMeshs) names += mesh->name + " ";
        return names;
    }
};

TEST_F(LandTest, PatchesHaveThreeLevelsOfDetailOrOne) {
    const Ref<SRPTerrainData> data = ScriptableObject::CreateInstance<SRPTerrainData>();
    const Ref<TerrainLayer> layer = New<TerrainLayer>();
    Levels levels(*layer, *data);
    // The fallback still lists three meshes, but meshLodCount is then 1.
    const std::string off = "PatchMesh_32_16 PatchMesh_32_8 PatchMesh_32_4 ";
    struct Case {
        std::vector<PatchMeshLod> lods;
        std::string meshes;
        int count;
        size_t complaints;
    };
    // Each level halves the 32 cells: 0 gives 32, 1 gives 16, 2 gives 8. Level 6 would leave less
    // than one cell, so it is dropped with a complaint and two remain. Too few entries, a negative
    // level or equal second values (60 and 60) bring the fallback and a complaint; an empty list
    // brings it silently.
    for (const auto& [lods, meshes, count, expected] :
         {Case{{{0, 0, 1e9f}, {1, 60, 5}, {2, 120, 0}}, "PatchMesh_32_32 PatchMesh_32_16 PatchMesh_32_8 ", 3, 0},
          Case{{{0, 0, 0}, {2, 60, 0}, {6, 120, 0}}, "PatchMesh_32_32 PatchMesh_32_8 ", 2, 1}, Case{{}, off, 1, 0},
          Case{{{0, 0, 0}, {1, 60, 0}}, off, 1, 1}, Case{{{-1, 0, 0}, {1, 60, 0}, {2, 90, 0}}, off, 1, 1},
          Case{{{0, 0, 0}, {1, 60, 5}, {2, 90, 0}}, off, 1, 1}, Case{{{0, 0, 0}, {1, 60, 0}, {2, 60, 0}}, off, 1, 1}}) {
        EXPECT_EQ(levels.Of({.useMeshLod = true, .patchMeshLods = lods}), meshes);
        EXPECT_EQ(levels.meshLodCount, count);
        EXPECT_EQ(std::exchange(complaints, {}).size(), expected);
    }
    EXPECT_EQ(levels.Of({.patchMeshLods = {{0, 0, 0}}}), off) << "switched off";
    // Asking twice must return the same shared mesh.
    EXPECT_EQ(TerrainLayerRenderer::GetPatchMesh(32, 32, true), TerrainLayerRenderer::GetPatchMesh(32, 32, true));
    // 32 * 32 cells of two triangles need 32 * 32 * 6 = 6144 indices.
    EXPECT_EQ(TerrainLayerRenderer::GetPatchMesh(32, 32, true)->GetIndexCount(0), 6144u);
    // A size of zero still yields one cell with its four corners.
    EXPECT_EQ(TerrainLayerRenderer::GetPatchMesh(0, 0, false)->GetVertexCount(), 4);
}

} // namespace SrpEngine::Terrain
