/*
 * Checks a terrain's grass, from the matrices worked out for it to the pixels it leaves, when
 * drawn by kernels, by a job or as objects. A test plants tufts into the fixture's one detail
 * object, makes a land from the shared data and looks at it, then counts red pixels or compares
 * pictures. Most tests repeat this for several ways of drawing and expect the same of each. After
 * switching the way on an existing land they call SetDirty, so that the grass is set up anew.
 */
#include "engine/content/Resources.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/scene/Instantiate.h"
#include "render/pipeline/settings/CullingSetting.h"
#include "render/terrain/LandTest.h"
#include "render/terrain/details/TerrainEffects.h"
#include "support/pictures/Allocations.h"

#include <cmath>
#include <numeric>

namespace SrpEngine::Terrain {

struct GrassTest : GroundTest {
    Ref<SRPTerrainData> data = MakeData(64);
    const Ref<TerrainDetailObj> grass = New<TerrainDetailObj>();

    GrassTest() {
        Use(ways[0]);
        // Strong red with little green and blue, so that CountRed can tell it from the ground.
        grass->prefab = MakeTuft({0.9f, 0.1f, 0.05f, 1}).Get();
        const Ref<TerrainDetailLayer> layer = New<TerrainDetailLayer>();
        layer->layerPath = "Land";
        layer->layerDrivenType = TerrainDrawDrivenType::GPUDriven;
        layer->detailObjs = {grass};
        data->detailLayers = {layer};
    }

    struct Way {
        const char* name;
        bool useGPUDriven;
        int instaningThresoldCount;
    };
    // The last number decides between job and objects once kernels are off. With 0 any amount goes
    // to the job, while 100000 is far more than a test plants, so objects are used.
    static constexpr std::array<Way, 3> ways = {{{"by kernels", true, 0}, {"by a job", false, 0}, {"as objects", false, 100000}}};
    void Use(const Way& way) {
        setting().detail.useGPUDriven = way.useGPUDriven;
        // No lower limit, so that even a single tuft is drawn by kernels.
        setting().detail.gpuDrivenThresholdCount = 0;
        setting().detail.instaningThresoldCount = way.instaningThresoldCount;
    }

    static Ref<Mesh> MakeBlade(float height) {
        const Ref<Mesh> mesh = New<Mesh>();
        // The foot is at a height of 0, so the mesh grows upwards from the planted place and
        // scaling leaves the root where it is.
        mesh->SetVertices(std::vector<Vector3>{{-0.3f, 0, 0}, {0.3f, 0, 0}, {0.3f, height, 0}, {-0.3f, height, 0}});
        mesh->SetTriangles(std::vector{0, 2, 1, 0, 3, 2});
        mesh->RecalculateBounds();
        return mesh;
    }
    // Upright, of one unit's height, and to be seen from both sides.
    static Ref<SceneObject> MakeTuft(const Color& color) {
        const Ref<SceneObject> tuft = SceneObject::Make("Tuft"), templates = SceneObject::Make("Templates");
        // Under an inactive parent the template is not drawn itself, though its own active flag
        // stays set for the copies.
        templates->SetActive(false);
        tuft->transform->SetParent(templates->transform);
        tuft->AddComponent<MeshFilter>()->SetSharedMesh(MakeBlade(1).Get());
        const Ref<Material> material = New<Material>(*Shader::Find("Qx/QxStandardGrass"));
        material->SetColor(color);
        material->SetFloat("_CullMode", 0);
        tuft->AddComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
        return tuft;
    }
    // The three lists belong together by index and have to stay equally long.
    void Plant(const Vector3& place, float yaw = 0, float scale = 1) {
        grass->positions.push_back(place);
        grass->rotaionsOffsetY.push_back(yaw);
        grass->scales.push_back(scale);
    }
    void PlantMany(int count) {
        // Steps wrapped at the land's side of 64 give the same places in every run, which the
        // compared pictures rely on. Tuft 2 stands at 96.62 - 64 = 32.62 and 72.94 - 64 = 8.94,
        // turned by 274 degrees.
        for (int i = 0; i < count; ++i) { // spread evenly, in no order
            const auto at = static_cast<float>(i);
            Plant({std::fmod(at * 48.31f, 64.0f), 0, std::fmod(at * 36.47f, 64.0f)}, std::fmod(at * 137, 360.0f));
        }
    }
    static int CountRed(int side) {
        int count = 0;
        // Red has to be more than three times green, which rules out grey and white, and blue has
        // to be low.
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) count += ScreenPixel(x, y).r > 3 * ScreenPixel(x, y).g && ScreenPixel(x, y).b < 60;
        return count;
    }
};

TEST_F(GrassTest, StandsOnTheGroundTileByTile) {
    Plant({1, 0, 1}), Plant({9, 5, 1}, 90, 2), Plant({2, 0, 2}), Plant({-1, 0, 1});
    grass->prefab->transform->SetLocalScale({1, 3, 1});
    MakeLand(data, {100, 7, 0});
    const TerrainDetailObj::Places places = grass->FindPlaces(4);
    ASSERT_EQ(places.matrices.size(), 4u);
    EXPECT_EQ(places.tiles.size(), 3u) << "rounded down: -1 is in a tile of its own";
    // Tiles are 4 wide, so the one that holds -1 reaches from -4 to 0. Its middle at -2 plus the
    // land's 100 gives 98.
    EXPECT_EQ(places.tiles[0].x, 98);
    // The second tile holds the tufts at 1 and 2, and w is their number.
    EXPECT_EQ(places.tiles[1].w, 2);
    // The matrices are in the order of the tiles: -1, then 1 and 2, then 9. The height is that of
    // the land plus that of its ground.
    EXPECT_EQ(places.matrices[2].GetPosition(), Vector3(102, 7 + data->GetHeight(2, 2, true), 2));
    // The tuft at 9 has a scale of 2 on a prefab of {1, 3, 1}, so {1, 1, 0} becomes {2, 6, 0}. The
    // turn by 90 degrees takes x to -z, which gives {0, 6, -2}.
    EXPECT_LT((places.matrices[3].MultiplyVector({1, 1, 0}) - Vector3{0, 6, -2}).Magnitude(), 1e-4f);

    grass->needNormal = true;
    // The scales 1, 2, 1 and 1 stay from above, so the lists still match.
    grass->positions = {{1, 0, 1}, {9.3f, 0, 1.5f}, {2.9f, 0, 2}, {50.5f, 0, 60.8f}};
    grass->rotaionsOffsetY = {0, 30, 60, 90};
    // Three different scales, because a tilt applied in the wrong order would then skew the tuft.
    grass->prefab->transform->SetLocalScale({1, 3, 2});
    std::vector<float> slope;
    // 65 samples a side, rows along x, rising from 0 to 1. With a height of 32 the ground climbs
    // 32 over 64, one up for two along, so its normal points along {-1, 2, 0}.
    for (int z = 0; z <= 64; ++z)
        for (int x = 0; x <= 64; ++x) slope.push_back(static_cast<float>(x) / 64);
    data->heightmap.SetData(std::move(slope), 65);
    data->terrainSize.y = 32; // as high as half the way
    for (const Matrix4x4& tilted : grass->FindPlaces(4).matrices) {
        const Vector3 right = tilted.MultiplyVector(Vector3::right), up = tilted.MultiplyVector(Vector3::up);
        EXPECT_LT((up.Normalized() - Vector3{-1, 2, 0}.Normalized()).Magnitude(), 1e-3f) << "at " << tilted.GetPosition().x;
        // Three times as high as wide, whatever the tuft's own scale, as the prefab has it.
        EXPECT_NEAR(up.Magnitude() / right.Magnitude(), 3, 1e-3f);
        EXPECT_NEAR(Maths::Dot(right, tilted.MultiplyVector(Vector3::forward)), 0, 1e-3f) << "not askew";
    }
}

TEST_F(GrassTest, DamagedListsAreLoggedAndLeftOut) {
    PlantMany(4);
    grass->positions[1].y = std::nanf("");
    grass->positions[2].x = 1e30f;
    grass->scales.pop_back();
    MakeLand(data);
    // Tuft 1 has no valid height, tuft 2 is out of all bounds and tuft 3 has lost its scale, so
    // the first one remains. The three faults together make one complaint.
    EXPECT_EQ(grass->positions.size(), 1u);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    Look({32, 30, 0}, {32, 0, 32});
}

TEST_F(GrassTest, NoneIsMissingAfterASuddenTurnHoweverItIsDrawn) {
    UseScreen(256, 144);
    PlantMany(1500);
    SRPTerrain& land = MakeLand(data, {-32, 0, -32});
    const auto look = [&] { Look({0, 18, -20}, {0, 10, 0}); };
    for (const Way& way : ways)
        for (const bool usePreZPass : {false, true}) {
            SCOPED_TRACE(way.name);
            Use(way);
            setting().detail.usePreZPass = usePreZPass;
            land.SetDirty(true);
            look();
            ExpectPicture("Grass");
            // Long enough out of view for the grass to be culled. The look back must show all of
            // it at once.
            for (int i = 0; i < 5; ++i) Look({0, 18, -20}, {0, 25, -40});
            look();
            ExpectPicture("Grass");
            // The second camera takes the view that the main one had. What is culled for the main
            // camera must still be drawn for this one.
            Camera& other = MakeCameraFor("", 0, {0, 18, -20}, {0, 10, 0}); // and the main one is far away
            other.clearFlags = CameraClearFlags::SolidColor;
            other.backgroundColor = camera.backgroundColor;
            Look({0, 18, -260}, {0, 25, -290});
            ExpectPicture("Grass");
            DestroyNow(other.sceneObject);
        }
}

TEST_F(GrassTest, RisesWithItsGround) {
    UseScreen(64, 64);
    PlantMany(500);
    SRPTerrain& land = MakeLand(data);
    for (const Way& way : ways) {
        SCOPED_TRACE(way.name);
        Use(way);
        land.SetDirty(true);
        // Eye and ground rise together, so the picture must stay the same to the pixel. The land
        // is not marked dirty: moving its transform has to be enough.
        const auto look = [&](float height) {
            land.transform->SetPosition({0, height, 0});
            Look({32, 20 + height, 0}, {32, 8 + height, 32});
            return CountRed(64);
        };
        const int red = look(0);
        EXPECT_GT(red, 100);
        // The last height is 0 again, to see that the way down works too.
        for (const float height : {8.0f, 16.0f, 0.0f}) EXPECT_EQ(look(height), red) << height;
    }
}

TEST_F(GrassTest, AnyShaderWillDo) {
    UseScreen(64, 64);
    PlantMany(1500);
    const Ref<Material> plain = New<Material>(*Shader::Find("VukStandard")); // knows nothing of kernels
    plain->SetColor({0.9f, 0.05f, 0.05f, 1});
    // The shared material is replaced, so the drawing has to cope with a shader that was not
    // written for it.
    grass->prefab->GetComponent<Renderer>()->SetSharedMaterial(plain.Get());
    SRPTerrain& land = MakeLand(data);
    for (const Way& way : ways) {
        Use(way);
        land.SetDirty(true);
        Look({32, 30, 0}, {32, 8, 32});
        EXPECT_GT(CountRed(64), 100) << way.name;
    }
}

TEST_F(GrassTest, GroundShowsThroughTransparentThings) {
    UseScreen(64, 64);
    PlantMany(1500);
    const Ref<Shader> glass = New<Shader>(R"(@shader Glass
@queue 3000
@pass Forward
@state blend 5 10 zwrite 0 cull 0
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
out vec4 color;
void main() { color = vec4(1.0, 0.0, 0.0, 0.9); })");
    grass->prefab->GetComponent<Renderer>()->GetSharedMaterial()->SetShader(glass.Get());
    SRPTerrain& land = MakeLand(data);
    for (const Way& way : ways) {
        Use(way);
        land.SetDirty(true);
        Look({32, 60, 0}, {32, 8, 32}); // no sky behind them
        EXPECT_GT(CountRed(64), 100) << way.name;
    }
}

// A shader may have other passes at each level, and more of them.
TEST_F(GrassTest, StaysWhenTheQualityOfShadersChanges) {
    UseScreen(64, 64);
    PlantMany(1500);
    const std::string& text = Shader::Find("Qx/QxStandardGrass")->text;
    const size_t passes = text.find("@pass");
    // The passes are put in twice, under two levels, and the first level gets an extra pass in
    // front. The same pass then has another index at each level, so an index remembered across a
    // change would draw the wrong one.
    const Ref<Shader> shader =
        New<Shader>(text.substr(0, passes) + "@subshader 300\n@pass Other\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n" +
                    text.substr(passes) + "@subshader 100\n" + text.substr(passes));
    grass->prefab->GetComponent<Renderer>()->GetSharedMaterial()->SetShader(shader.Get());
    SRPTerrain& land = MakeLand(data);
    for (const Way& way : ways) {
        Use(way);
        land.SetDirty(true);
        // There and back again, without marking the land dirty in between.
        for (const ShaderQuality quality : {ShaderQuality::Low, ShaderQuality::Default, ShaderQuality::Low}) {
            asset->quality.shaderQuality = quality;
            Look({32, 30, 0}, {32, 8, 32});
            EXPECT_GT(CountRed(64), 100) << way.name;
        }
    }
}

TEST_F(GrassTest, ShowsLessDetailFarAwayAndAllAtOnceNearby) {
    UseScreen(64, 64);
    Plant({32, 0, 32}, 0, 4);
    // Far away the tuft shrinks to a tenth of its height, so the number of red pixels tells which
    // mesh is drawn.
    grass->meshLod1 = grass->meshLod2 = MakeBlade(0.1f); // nearly nothing
    for (const MinMaxFloat distances = {20, 30}; const bool hasKernels : {true, false}) {
        // Kernels and the job have settings of their own for this, so both are given the same
        // distances.
        Use(ways[hasKernels ? 0 : 1]);
        setting().detail.gpuSetting.detailLod = {true, distances};
        setting().detail.cpuSetting.meshLod = {true, distances, {0, 0}};
        SRPTerrain& land = MakeLand(data);
        const Vector3 root = {32, data->GetHeight(32, 32, true), 32};
        const auto count = [&](float away) { return Look(root + Vector3{0, 2, -away}, root + Vector3{0, 2, 0}), CountRed(64); };
        // 25 lies between the two distances, where the small mesh is expected.
        for (int i = 0; i < 5; ++i) EXPECT_LT(count(25), 4);
        // A jump from 25 to 15, so the full mesh must be there without any frames in between to
        // fade it in.
        const int all = count(15);
        EXPECT_GT(all, 20) << "in the first picture";
        for (float away = 22; away > 19; away -= 0.25f) count(away);
        // From 15 to 18.9 the area shrinks to about 0.63 of what it was, so a third is well within
        // reach of the full mesh but not of the small one.
        EXPECT_GT(count(18.9f), all / 3);
        // The next round makes its own land from the same data, so this one must not stand there
        // as well.
        DestroyNow(land.sceneObject);
    }
}

TEST_F(GrassTest, LowQualityShowsAPartOfIt) {
    UseScreen(64, 64);
    PlantMany(2000);
    MakeLand(data);
    // Looking straight down, the view is parallel to the usual up, so another one is given.
    const auto count = [&] { return Look({32, 60, 32}, {32, 0, 32}, Vector3::forward), CountRed(64); };
    const int all = count();
    asset->terrainSetting = Instantiate(Resources::Bundle().LoadAsset<TerrainSetting>("PipelineTerrainLow"));
    asset->MarkDirty();
    const int part = count();
    EXPECT_GT(part, all / 8);
    EXPECT_LT(part, all * 3 / 4);
    grass->prefab->GetComponent<MeshRenderer>()->renderingLayerMask = static_cast<uint32_t>(RenderingLayerMask::DefaultLimitInGQ);
    // The mask alone does not hide the grass. It goes when the quality level becomes Normal, and
    // no land has to be marked dirty for it.
    EXPECT_GT(count(), 0) << "for good qualities";
    asset->quality.qualityLevel = SRPQualityLevel::Normal;
    EXPECT_EQ(count(), 0);
}

TEST_F(GrassTest, GrowsOnModels) {
    TerrainDetailLayer& layer = *data->detailLayers[0];
    // The layer path names an object of the scene here, not the land, and that object's collider
    // gives the slope.
    layer.layerDrivenType = TerrainDrawDrivenType::CPUDriven;
    layer.layerPath = "Rock";
    grass->needNormal = true;
    Plant({0, 3, 0}), Plant({50, 3, 0});
    SRPTerrain& land = MakeLand(data);
    SceneObject& rock = *SceneObject::Make("Rock");
    land.SetDirty(true);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 2u) << "no rock; no mesh of its own";

    rock.transform->SetEulerAngles({0, 0, 45});
    rock.AddComponent<BoxCollider>()->SetSize({20, 0.1f, 20});
    rock.AddComponent<MeshRenderer>();
    // It hangs right above the rock, so a search for the ground from far up would meet it first.
    SceneObject::Make("Roof")->AddComponent<BoxCollider>()->SetCenter({0, 50, 0});
    land.SetDirty(true);
    const TerrainDetailObj::Places places = grass->FindPlaces(4);
    // On models the planted height of 3 is kept; the collider just gives the tilt.
    EXPECT_EQ(places.matrices[0].GetPosition(), Vector3(0, 3, 0));
    EXPECT_GT(places.matrices[0].MultiplyVector(Vector3::up).x, 0.5f) << "tilted, and not as the roof is";
    EXPECT_EQ(places.matrices[1].MultiplyVector(Vector3::up), Vector3::up) << "beside the rock";
}

TEST_F(GrassTest, TrianglesAreCountedByPartsOfTheScreen) {
    PlantMany(100);
    // An uneven spread makes the parts of the screen differ, so parts swapped by one way of
    // drawing would show.
    Plant({1, 0, 1}), Plant({2, 0, 1}); // more of them on the lower left
    SRPTerrain& land = MakeLand(data);
    Terrains& terrains = Terrains::Instance();
    std::vector<int> counted;
    for (const Way& way : {ways[0], ways[1]})
        for (const bool usePreZPass : {false, true}) {
            SCOPED_TRACE(way.name);
            Use(way);
            setting().detail.usePreZPass = usePreZPass;
            land.SetDirty(true);
            Look({32, 100, 32}, {32, 0, 32}, Vector3::forward);
            terrains.BeginGatherTriangles(2);
            // The numbers arrive some frames after they were asked for, so the wait is bounded in
            // case they do not come.
            for (int i = 0; i < 10 && !terrains.IsGatherCompleted(); ++i) Frame::Run();
            const std::vector<int>& triangles = terrains.GetTriangles();
            // Two parts each way make four.
            ASSERT_EQ(triangles.size(), 4u);
            // 102 tufts of two triangles each. A pass for depth beforehand must not count them
            // again.
            EXPECT_EQ(std::accumulate(triangles.begin(), triangles.end(), 0), 204);
            EXPECT_GT(std::ranges::min(triangles), 20);
            if (counted.empty()) counted = triangles;
            // The first round sets the numbers that the other three have to match.
            EXPECT_EQ(triangles, counted);
        }
}

TEST_F(GrassTest, TopsAreInViewWhereTheRootIsNot) {
    UseScreen(64, 64.0f);
    Plant({32, 0, 32}, 0, 6);
    MakeLand(data);
    const Vector3 root = {32, data->GetHeight(32, 32, true), 32};
    // The top is at 6, so from a height of 15 and 10 away it lies 42 degrees below the line of
    // sight, out of the picture.
    Look(root + Vector3{0, 15, -10}, root + Vector3{0, 15, 0});
    EXPECT_EQ(CountRed(64), 0);
    // From 9 the root is at those 42 degrees, but the top at 17 is in view. Culling by the root
    // alone would lose the tuft.
    Look(root + Vector3{0, 9, -10}, root + Vector3{0, 9, 0});
    EXPECT_GT(CountRed(64), 5);
}

TEST_F(GrassTest, TopsShowAboveALowWall) {
    UseScreen(64, 64);
    // A copy, so that switching useHiz on does not change the loaded asset.
    asset->cullingSetting = Instantiate(Resources::Bundle().LoadAsset<Culling::CullingSetting>("PipelineCulling"));
    asset->cullingSetting->hiz.useHiz = true;
    Plant({32, 0, 32}, 0, 4);
    MakeLand(data);
    const Vector3 root = {32, data->GetHeight(32, 32, true), 32};
    SceneObject& wall = MakeThing(PrimitiveType::Cube, root + Vector3{0, 0, -2}, Color::blue);
    // The wall's middle is at the root, so it reaches 2.5 above it and the tuft of 4 looks over
    // it.
    wall.transform->SetLocalScale({20, 5, 0.2f});
    const auto look = [&] {
        // Several pictures, so that depth from an earlier one can take part in the culling.
        for (int i = 0; i < 4; ++i) Look(root + Vector3{0, 3, -8}, root + Vector3{0, 3, 0});
        return CountRed(64);
    };
    EXPECT_GT(look(), 5);
    // Now the wall reaches 6 above the root. From an eye at 3 and 6 away it hides what is lower
    // than 7 at the tuft.
    wall.transform->SetLocalScale({20, 12, 0.2f});
    EXPECT_EQ(look(), 0);
}

TEST_F(GrassTest, BendsAwayFromTouchesAndRises) {
    UseScreen(64, 64.0f);
    Plant({32, 0, 32}, 0, 2);
    MakeLand(data);
    const Vector3 root = {32, data->GetHeight(32, 32, true), 32};
    const auto look = [&] { return Look(root + Vector3{0, 1, -5}, root + Vector3{0, 1, 0}), CountRed(64); };
    const int upright = look();
    EXPECT_GT(upright, 100);
    TerrainDetailTouchEffect touch;
    TerrainEffects::AddEffect(touch);
    // An effect without any triggers must leave the grass as it was.
    EXPECT_EQ(look(), upright);
    const Ref<SceneObject> far = SceneObject::Make("Far"), foot = SceneObject::Make("Foot");
    foot->transform->SetPosition(root + Vector3{0, 1.5f, -0.3f});
    // It stays at the origin, some 45 units from the tuft, and must not bend it.
    touch.AddTrigger(*far->transform);
    EXPECT_EQ(look(), upright);
    touch.AddTrigger(*foot->transform);
    EXPECT_LT(look(), upright - 10);
    // The object goes without being taken out of the effect first, and the grass has to rise all
    // the same.
    DestroyNow(foot.Get());
    EXPECT_EQ(look(), upright);
    // The effect is a local variable, so it has to be taken out before the test returns.
    TerrainEffects::RemoveEffect(touch);
}

TEST_F(GrassTest, ComesAndGoesWithoutATrace) {
    UseScreen(64, 64);
    PlantMany(500);
    const auto look = [&] {
        // Ten pictures, so that buffers handed back late are gone and those made late are there
        // before the bytes are read.
        for (int i = 0; i < 10; ++i) Look({32, 20, 0}, {32, 8, 32});
        return Graphics::AllocatedBytes();
    };
    SRPTerrain& land = MakeLand(data);
    for (const Way& way : ways) {
        SCOPED_TRACE(way.name);
        Use(way);
        land.SetDirty(true);
        look();
        land.SetEnabled(false);
        // The first turn off and on gives the two amounts that the later rounds have to meet to
        // the byte. A buffer forgotten once a round would add up.
        const size_t without = look();
        land.SetEnabled(true);
        const size_t with = look();
        const int red = CountRed(64);
        EXPECT_GT(red, 0);
        for (int i = 0; i < 5; ++i) {
            land.SetEnabled(false);
            EXPECT_EQ(look(), without);
            land.SetEnabled(true);
            setting().MarkDirty();
            EXPECT_EQ(look(), with);
            EXPECT_EQ(CountRed(64), red);
        }
        // Taken once the pictures have settled, so that the first-time setup does not count. The
        // frame after it may not allocate at all.
        const size_t before = CountAllocations();
        Frame::Run();
        EXPECT_EQ(CountAllocations(), before) << "a steady frame";
    }
}

TEST_F(GrassTest, EndsAtAnyTime) {
    UseScreen(64, 64);
    PlantMany(500);
    TerrainDetailLayer& layer = *data->detailLayers[0];
    for (const Way& way : ways)
        for (int i = 0; i < 5; ++i) {
            SCOPED_TRACE(way.name);
            Use(way);
            SRPTerrain& land = MakeLand(data);
            Look({32, 20, 0}, {32, 8, 32});
            EXPECT_GT(CountRed(64), 0);
            layer.DeleteDetailObject(grass->prefab.Get()); // while a job runs or the card is due to answer
            Frame::Run();                                  // at whose end objects go
            Frame::Run();
            EXPECT_EQ(CountRed(64), 0);
            // The fixture still holds the detail object, so it can be put back after the layer has
            // dropped it. The land takes notice through SetDirty.
            layer.detailObjs = {grass};
            land.SetDirty(true);
            Frame::Run();
            EXPECT_GT(CountRed(64), 0);
            // The land goes just one frame after the grass is back, while its drawing may still be
            // under way.
            DestroyNow(land.sceneObject);
            Frame::Run();
            EXPECT_EQ(CountRed(64), 0);
        }
}

} // namespace SrpEngine::Terrain
