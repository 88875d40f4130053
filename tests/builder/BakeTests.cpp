/*
 * Writes tiny projects as text and pictures, has the builder bake them, and compares the baked
 * lightmaps, navigation meshes, terrain, clusters, simpler meshes, atlases and noise with values
 * worked out by hand. A scene test writes its sources, calls Build(), then Open(), which fills the
 * fixture's roots and settings for the checks that follow. Tests of single assets skip Open() and
 * fetch the result with Load. Tests of wrong input expect Build() to fail and look into the text
 * in mistakes. The order matters, since Open() reads what the last Build() left in the output
 * folder.
 */
#include "builder/ProjectFolder.h"
#include "core/scene/GameLayers.h"
#include "engine/content/ContentScenes.h"
#include "engine/content/TextAsset.h"
#include "engine/data/Base64.h"
#include "engine/data/Lzma.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/Texture3D.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/navigation/NavMesh.h"
#include "engine/scene/Transform.h"
#include "render/atmosphere/weather/WeatherSetting.h"
#include "render/modules/clusters/SRPCluster.h"
#include "render/modules/lod/SRPSceneLOD.h"
#include "render/scene/PrefabLightmap.h"
#include "render/terrain/SRPTerrain.h"

using namespace Engine;
using SrpEngine::Modules::SRPSceneData;
using namespace std::string_view_literals;
using namespace SrpEngine::Cluster;
using namespace SrpEngine::LOD;
using SRPWeatherSystem::WeatherHeightMask, SRPWeatherSystem::WeatherSetting;

namespace {

// Fixture for bakes that need a whole scene. It keeps the opened root objects and the scene's
// settings alive for the length of a test, so that references taken from them in the test body
// stay usable.
struct BakeTest : ProjectFolder {
    std::vector<Ref<SceneObject>> roots;
    Ref<Object> settings;

    // Opened roots are ended here, after the test body. A test that ends them itself has to clear
    // the vector too, or they would be ended a second time.
    ~BakeTest() override {
        for (const Ref<SceneObject>& root : roots) Objects::End(*root);
    }

    // A wall on a floor of 10 x 10 units.
    void WriteField(const std::string& lightmaps, const std::string& wall = "") {
        // The wall spans x from -0.1 to 0.1, y from 0 to 2 and z from -3 to 3. Roof, Sail and
        // Barrel are planes as large as the floor, 9 units above it: if the bake took one of them
        // for a fixed thing, it would darken the floor, so the brightness checks also prove that
        // they are left out.
        Write("assets/field.scene", R"({ "settings": { "lightmaps": )" + lightmaps + R"( },
  "objects": [{ "name": "Main", "children": [{ "name": "Models", "children": [
    { "name": "Floor", "components": [{ "PrefabLightmap": {} }, { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] },
    { "name": "Wall", "components": [{ "Transform": { "localPosition": [0, 1, 0], "localScale": [0.2, 2, 6] } },
                                     { "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": {)" +
                                        wall + R"(} }] },
    { "name": "Roof", "active": false, "components": [{ "Transform": { "localPosition": [0, 9, 0] } },
                                     { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] },
    { "name": "Sail", "components": [{ "Transform": { "localPosition": [0, 9, 0] } }, { "Animation": {} },
                                     { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] },
    { "name": "Barrel", "components": [{ "Transform": { "localPosition": [0, 9, 0] } }, { "Rigidbody": {} },
                                       { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] } ] }] }] })");
    }
    // Loads only the bundle of the scene itself. A test whose scene draws on other bundles loads
    // those first. Call it after a successful Build(), and after ending the former roots if the
    // test opens a scene twice, because the assignment drops them without ending them.
    void Open() {
        AssetBundle::LoadFromFile(options.out / "server/scenes/map/field");
        auto content = ContentScenes().Open("field").make();
        roots = std::move(content.roots);
        settings = std::move(content.settings);
    }
    // What shaders read for a place in the mesh's lightmap.
    Color LightOn(const std::string& name, const Vector2& uv) const {
        // Find starts below the first root, so names are relative to Main and only direct children
        // of Models can be given. The result is dereferenced without a check: a misspelt name is
        // no failed expectation but a null access.
        const auto& renderer = *roots[0]->transform->Find("Models/" + name)->sceneObject->GetComponent<Renderer>();
        const Vector4& scaleOffset = renderer.lightmapScaleOffset;
        const auto& lightmaps = static_cast<RenderSettings&>(*settings).lightmaps;
        // The scale in x and y and the offset in z and w turn the mesh's own uv into a place in
        // the shared texture. The doubling at the end undoes the halved values that the texture
        // holds, so a full light of 1 is stored as 0.5. An index of -1, for a thing without a
        // lightmap, becomes a huge size_t, and at() throws.
        return lightmaps.at(static_cast<size_t>(renderer.lightmapIndex))
                   .lightmapColor->Sample(uv.x * scaleOffset.x + scaleOffset.z, uv.y * scaleOffset.y + scaleOffset.w) *
               2;
    }
};

TEST_F(BakeTest, LightmapsHoldSunAndSky) {
    // The sun shines red from the left, at 45 degrees; the sky is blue.
    WriteField(R"({ "bake": "Lightmaps", "lights": [{ "sun": [45, 90, 0], "color": "#FF0000", "sky": "#0000FF" }] })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    const auto& floor = *roots[0]->transform->Find("Models/Floor")->sceneObject;
    // The component on the floor keeps its own record of where the floor's light lies, and it has
    // to agree with what the renderer got.
    const auto& places = floor.GetComponent<Client::PrefabLightmap>()->dataList;
    ASSERT_EQ(places.size(), 1u) << "for copies of the floor";
    EXPECT_EQ(places[0].scaleOffset, floor.GetComponent<Renderer>()->lightmapScaleOffset);
    // The floor is 10 units wide, so u = 0.2 lies at x = -3, on the sunny side of the wall, and u
    // = 0.6 at x = 1. Light at 45 degrees over a wall 2 units high throws a shadow 2 units long,
    // from x = 0.1 to 2.1, which covers the second place. The third has the same x but lies 4.5
    // units from the middle in z, past the wall's end at 3.
    const Color lit = LightOn("Floor", {0.2f, 0.5f}), shaded = LightOn("Floor", {0.6f, 0.5f}), behind = LightOn("Floor", {0.6f, 0.95f});
    // The floor gets the sun's red times the cosine of 45 degrees, 0.707.
    EXPECT_NEAR(lit.r, 0.707f, 0.02f);
    EXPECT_GT(lit.b, 0.9f);
    // Exactly zero, not just near it: the only red is the direct sun, so red light thrown back
    // from the floor or the wall would break this.
    EXPECT_EQ(shaded.r, 0);
    EXPECT_LT(shaded.b, 0.8f) << "the wall hides a part of the sky";
    EXPECT_NEAR(behind.r, 0.707f, 0.02f) << "the wall does not reach that far";
    // -1 stands for no lightmap. Roof is inactive, Sail has an Animation and Barrel a Rigidbody,
    // so light baked for them would not fit where they are later.
    for (const char* name : {"Models/Roof", "Models/Sail", "Models/Barrel"}) // is off; two that move
        EXPECT_EQ(roots[0]->transform->Find(name)->sceneObject->GetComponent<Renderer>()->lightmapIndex, -1);
}

// The same field, but the wall's material uses a shader with a queue of its own. The sky is black,
// so red on the floor can only be sunlight, and the ratio of the two places tells how much of it
// passes the wall. With 0.7 in the open, the shadow must lie between 0.14 and 0.35, neither dark
// nor fully lit.
TEST_F(BakeTest, LeavesLetSomeLightThrough) {
    Write("assets/leaves.shader", "@shader Leaves\n@queue 2450\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nout vec4 color;\n"
                                  "void main() { color = vec4(1.0); }\n");
    Write("assets/leaves.material", R"({ "Material": { "shader": "leaves.shader" } })");
    WriteField(R"({ "bake": "Lightmaps", "lights": [{ "sun": [45, 90, 0], "color": "#FF0000", "sky": "#000000" }] })",
               R"("sharedMaterials": ["leaves.material"])");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    const float lit = LightOn("Floor", {0.2f, 0.5f}).r, shaded = LightOn("Floor", {0.6f, 0.5f}).r;
    EXPECT_GT(shaded, 0.2f * lit);
    EXPECT_LT(shaded, 0.5f * lit);
}

// Two hours are baked into one texture, the first in the left half and the second in the right.
// Both suns stand straight above, so the colour alone tells which hour was read.
TEST_F(BakeTest, HoursLieSideBySide) {
    WriteField(R"({ "bake": "Lightmaps", "lights": [{ "sun": [90, 0, 0], "color": "#FF0000", "sky": "#000000" },
                                                    { "sun": [90, 0, 0], "color": "#00FF00", "sky": "#000000" }] })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    // LightOn multiplies u by the scale, so half the texture's width has to be divided by it
    // first: (0.2 + 0.5 / scale) * scale + offset is 0.2 * scale + offset + 0.5. That is the same
    // spot of the floor, one hour later.
    const float half = 0.5f / roots[0]->transform->Find("Models/Floor")->sceneObject->GetComponent<Renderer>()->lightmapScaleOffset.x;
    const Color morning = LightOn("Floor", {0.2f, 0.5f}), evening = LightOn("Floor", {0.2f + half, 0.5f});
    // Nearly full light under a sun at the zenith also shows that the three planes above the floor
    // cast no shadow. The zeros show that the hours do not run into each other.
    EXPECT_TRUE(morning.r > 0.98f && morning.g == 0);
    EXPECT_TRUE(evening.g > 0.98f && evening.r == 0);
}

// What those who walk on a plane find near the middle of each square unit.
static std::string Picture(AI::NavMeshData& navMesh, int plane) {
    // The data is added for this picture only and removed at the end, so that two pictures in a
    // row do not see each other's ground.
    const AI::NavMeshDataInstance instance = AI::NavMesh::AddNavMeshData(navMesh);
    std::string picture;
    // Goes from the highest z down, so that the text has north at the top and its lines can be
    // compared with a map. Every line starts with a line break, which is why the expected texts
    // open with one.
    for (int z = 15; z >= 0; --z) {
        picture += '\n';
        for (int x = 0; x < 32; ++x) {
            AI::NavMeshHit hit;
            // Plane 0 is looked up at y = -10 and any other at y = 0. The place is 0.4 and not 0.5
            // into the unit, which keeps it off the middle and makes the two sides of an obstacle
            // differ: its low edge is 0.4 away, its high edge 0.6.
            const Vector3 place = {static_cast<float>(x) + 0.4f, plane ? 0.0f : -10, static_cast<float>(z) + 0.4f};
            AI::NavMesh::SamplePosition(place, hit, 0.01f, -1);
            // The mask has one bit for the area that was hit, and the number of zeros below it
            // picks the character: bit 2 gives '=', bit 3 '.', bit 4 '#'. There are characters for
            // areas 0 to 4 only, so a test with a higher area on its ground needs a longer string.
            picture += hit.hit ? "~?=.#"[std::countr_zero(static_cast<unsigned>(hit.mask))] : '-';
        }
    }
    AI::NavMesh::RemoveNavMeshData(instance);
    return picture;
}

// One collider for each rule of the bake, on a ground of 32 x 16 units that matches the size of
// Picture. Heights, layers and the extra components decide whether a thing becomes ground, blocks
// it, or is passed over.
TEST_F(BakeTest, WalkersFindGroundOnColliders) {
    Client::GameLayers::Name();
    Write("assets/field.scene", R"({ "settings": { "navMesh": { "bake": "NavMesh" } }, "objects": [
    { "name": "Ground", "layer": "Walkable", "components": [
        { "Transform": { "localPosition": [16, 0, 8], "localScale": [3.2, 1, 1.6] } }, { "MeshCollider": { "sharedMesh": "builtin/Plane" } }] },
    { "name": "Road", "layer": "Road", "components": [
        { "Transform": { "localPosition": [16, 0.05, 2], "localScale": [3.2, 1, 0.2] } }, { "MeshCollider": { "sharedMesh": "builtin/Plane" } }] },
    { "name": "Pond", "layer": "WaterSurface", "components": [
        { "Transform": { "localPosition": [27, 0.1, 11] } }, { "BoxCollider": { "size": [6, 0.2, 6] } }] },
    { "name": "House", "layer": "BigBuilding", "components": [
        { "Transform": { "localPosition": [5, 2, 10] } }, { "BoxCollider": { "size": [6, 4, 6] } }] },
    { "name": "Arch", "layer": "SmallBuilding", "components": [
        { "Transform": { "localPosition": [14, 3, 8] } }, { "BoxCollider": { "size": [4, 0.4, 16] } }] },
    { "name": "Bar", "components": [
        { "Transform": { "localPosition": [20, 0.1, 8] } }, { "BoxCollider": { "size": [0.5, 0.2, 8] } }, { "NavMeshBakeControl": {} }] },
    { "name": "Barrel", "layer": "SmallBuilding", "components": [
        { "Transform": { "localPosition": [28, 0.5, 5] } }, { "CapsuleCollider": { "height": 1 } }, { "Rigidbody": {} }] },
    { "name": "Ladder", "components": [
        { "Transform": { "localPosition": [5, 0, 6] } }, { "NavMeshLink": { "endPoint": [0, 4, 2], "area": 6 } }] }
    ] })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    auto& navMesh = static_cast<AI::NavMeshData&>(*static_cast<RenderSettings&>(*settings).navMesh);
    // The ground at y = -10. Borders lose places 0.4 from an edge but keep those 0.6 away: column
    // 0 is missing and column 31 is not. House covers x from 2 to 8 and blocks 2 to 8 inclusive,
    // as 8.4 is still too near. Road and Pond only change the area. One walks below Arch, whose
    // underside is at 2.8. Bar is as low as the pond and still blocks, and Barrel, which has a
    // Rigidbody, leaves no mark.
    EXPECT_EQ(Picture(navMesh, 0), R"(
-...............................
-...............................
-.-------...............~~~~~~..
-.-------..........--...~~~~~~..
-.-------..........--...~~~~~~..
-.-------..........--...~~~~~~..
-.-------..........--...~~~~~~..
-.-------..........--...~~~~~~..
-.-------..........--...........
-..................--...........
-..................--...........
-..................--...........
-...............................
-===============================
-===============================
--------------------------------)");
    // The tops of the buildings at y = 0. House and Arch are both found here although they end at
    // 4 and 3.2. The same margin applies: House from x = 2 to 8 leaves columns 3 to 7, and Arch
    // from 12 to 16 leaves 13 to 15.
    EXPECT_EQ(Picture(navMesh, 1), R"(
-------------###----------------
-------------###----------------
-------------###----------------
---#####-----###----------------
---#####-----###----------------
---#####-----###----------------
---#####-----###----------------
---#####-----###----------------
-------------###----------------
-------------###----------------
-------------###----------------
-------------###----------------
-------------###----------------
-------------###----------------
-------------###----------------
--------------------------------)");

    AI::NavMesh::AddNavMeshData(navMesh);
    const Ref<AI::NavMeshPath> path = New<AI::NavMeshPath>();
    // The start is on the ground and the goal on top of House, on the other plane. The ladder is
    // the only link between them: it begins at (5, 0, 6) and ends at (5, 4, 8), so a complete path
    // proves that both ends were moved along with their surfaces.
    EXPECT_TRUE(AI::NavMesh::CalculatePath({5, -10, 2}, {5, 0, 10}, -1, *path));
    EXPECT_EQ(path->status, AI::NavMeshPath::Complete) << "up the ladder";
    // The instance added for the path was not kept, so the navigation is emptied as a whole.
    // Otherwise its ground would still be there for the tests that follow.
    AI::NavMesh::Forget();
}

// Somebody who looks for things of the scene.
TEST_F(BakeTest, PicturesBecomeLandOnWhichOneWalksAndLightFalls) {
    Client::GameLayers::Name();
    const Pixel black = {0, 0, 0, 255}, grey = {85, 85, 85, 255}, white = {255, 255, 255, 255};
    WritePicture("art/hill.png", 3, {black, black, white, black, black, white, black, black, white}); // the east is a step up
    // Five pictures of a single pixel each: number 3 is white, number 1 grey, the others black.
    // Grey is a third of white, which gives the splat weights below round fractions.
    for (int i = 0; i < 5; ++i) WritePicture("art/" + std::to_string(i) + ".png", 1, {i == 3 ? white : i == 1 ? grey : black});
    Write("assets/Resources/tuft.prefab", R"({ "name": "Tuft" })");
    const Pixel hole = {255, 255, 255, 0};
    // Four by four pixels on 16 units make each one 4 units wide. The two holes lie in the first
    // column of the top and the bottom row, so the check near the corner holds whichever way up
    // the mask is read.
    WritePicture("assets/mask.png", 4,
                 {hole, white, white, white, white, white, white, white, white, white, white, white, hole, white, white, white});
    const std::string land = R"(
    "detailLayers": [{ "TerrainDetailLayer": { "layerPath": "Main/Land", "detailObjs": [
      { "bake": "Scatter", "picture": "../art/hill.png", "count": 50, "seed": 3, "prefab": "Resources/tuft.prefab" },
      { "bake": "Scatter", "picture": "../art/hill.png", "count": 20, "prefab": "Resources/tuft.prefab", "meshLod1": "builtin/Cube", "needNormal": true }] } }],
    "terrainSize": [16, 20, 16], "patchSize": [8, 8], "heightmap": { "bake": "Heights", "picture": "../art/hill.png" },
    "terrainLayers": [{ "TerrainLayer": { "drawDrivenType": "GPUDriven", "maskTexture": "mask.png",
      "splatControlTexture": { "bake": "Splats", "give": "control", "pictures": ["../art/0.png", "../art/1.png", "../art/3.png"] },
      "splatIdTexture": { "bake": "Splats", "give": "id", "pictures": ["../art/0.png", "../art/1.png", "../art/2.png", "../art/3.png", "../art/4.png"] } } }])";
    Write("assets/field.scene", R"({ "settings": { "navMesh": { "bake": "NavMesh" },
  "lightmaps": { "bake": "Lightmaps", "lights": [{ "sun": [90, 0, 0], "color": "#FFFFFF", "sky": "#000000" }] } },
  "objects": [{ "name": "Main", "children": [{ "name": "Models" }, { "name": "Land", "layer": "Walkable", "components": [
    { "Transform": { "localPosition": [100, 0, 0] } }, { "SRPTerrain": { "terrainData": { "SRPTerrainData": {)" +
                                    land + R"( } } } }] }] }] })");
    ASSERT_TRUE(Build()) << mistakes;
    // The tufts are a prefab under Resources, which is packed apart from the scene. Its bundle has
    // to be open before the scene refers to it.
    AssetBundle::LoadFromFile(options.out / "package/resources");
    Open();
    const auto& data = *roots[0]->transform->Find("Land")->GetComponent<SrpEngine::Terrain::SRPTerrain>()->terrainData;
    // The land is 16 units long and has a height at both ends of each unit, hence 17.
    EXPECT_EQ(data.heightmap.GetResolution(), 17);
    EXPECT_FLOAT_EQ(data.GetHeight(8, 5, true), 0);
    // The picture's three columns lie at x = 0, 8 and 16, with heights between them blended. At
    // 12, halfway from black to white, the land has half of its 20 units.
    EXPECT_FLOAT_EQ(data.GetHeight(12, 5, true), 10);
    // Land of 16 by 16 in patches of 8 by 8 gives 2 by 2. The first patch lies in the flat west.
    // The last is in the east, where the land climbs from 0 to 20, and these are the lowest and
    // highest points it keeps.
    ASSERT_EQ(data.patchBakeInfos.size(), 4u);
    EXPECT_EQ(data.patchBakeInfos[0].heightOS, (Vector2{0, 0}));
    EXPECT_EQ(data.patchBakeInfos[3].heightOS, (Vector2{0, 20}));

    const auto& kinds = data.detailLayers.at(0)->detailObjs;
    ASSERT_EQ(kinds.size(), 2u);
    EXPECT_EQ(kinds[0]->prefab->name, "Tuft");
    EXPECT_TRUE(kinds[1]->needNormal);
    EXPECT_TRUE(kinds[1]->meshLod1);
    for (const auto& [kind, count] : {std::pair(kinds[0], 50u), std::pair(kinds[1], 20u)}) {
        EXPECT_EQ(kind->positions.size(), count);
        EXPECT_EQ(kind->rotaionsOffsetY.size(), count);
        EXPECT_EQ(kind->scales.size(), count);
        // The picture also says where things may grow: it is black up to its middle column, which
        // lies at x = 8.
        for (const Vector3& position : kind->positions) EXPECT_GE(position.x, 8) << "where the picture is not black";
    }

    SrpEngine::Terrain::TerrainLayer& layer = *data.terrainLayers.at(0);
    // Copies the raw bytes of a texture into one Pixel without looking at the size. That fits
    // textures baked from pictures of one pixel; a larger one would write past the end.
    const auto texel = [](Texture2D& texture) {
        Pixel pixel;
        std::ranges::transform(texture.GetRawTextureData(), pixel.begin(), [](std::byte value) { return std::to_integer<uint8_t>(value); });
        return pixel;
    };
    // The weights 0, 85 and 255 add up to 340 and are divided by that sum: 85 / 340 is 0.25 or 64
    // of 255, and 255 / 340 is 0.75 or 191. There is no fourth picture, so the last channel stays
    // 0.
    EXPECT_EQ(texel(*layer.splatControlTexture), (Pixel{0, 64, 191, 0})) << "a quarter of the second, the rest of the third";
    // Only four of the five pictures fit into a pixel. White number 3 comes first, then grey
    // number 1. The black ones are equal, and the lower numbers 0 and 2 win over 4.
    EXPECT_EQ(texel(*layer.splatIdTexture), (Pixel{3, 1, 0, 2})) << "the strongest first";

    auto& scene = static_cast<RenderSettings&>(*settings);
    EXPECT_EQ(data.lightmapIndex, 0);
    // The land keeps its place in the lightmap in its own data and not in a Renderer, so LightOn
    // cannot be used and its arithmetic is repeated here, with the doubling in the check below.
    const Vector4 place = data.lightmapScaleOffset;
    const Color light = scene.lightmaps.at(0).lightmapColor->Sample(0.2f * place.x + place.z, 0.5f * place.y + place.w);
    EXPECT_NEAR(light.r * 2, 1, 0.02f) << "flat ground below the sun";
    auto& navMesh = static_cast<AI::NavMeshData&>(*scene.navMesh);
    const auto instance = AI::NavMesh::AddNavMeshData(navMesh);
    AI::NavMeshHit hit;
    // The land stands at x = 100, so these places are x = 3, 12 and 2 on it. East of 8 it climbs
    // 20 units over 8, about 68 degrees. The last place, (2, 2), falls into the mask's hole from 0
    // to 4.
    EXPECT_TRUE(AI::NavMesh::SamplePosition({103, -10, 8}, hit, 0.1f, -1));
    EXPECT_FALSE(AI::NavMesh::SamplePosition({112, -10, 8}, hit, 0.1f, -1)) << "too steep";
    EXPECT_FALSE(AI::NavMesh::SamplePosition({102, -10, 2}, hit, 0.1f, -1)) << "a hole";
    AI::NavMesh::RemoveNavMeshData(instance);

    // Sends the picture paths to a folder that does not exist. One failed build has to name the
    // missing pictures of the scatter, the heights and the splats together, so the bake may not
    // stop at the first mistake.
    Write("assets/field.scene", Replace(Files::Read(folder / "assets/field.scene"), "../art/", "../arts/"));
    EXPECT_FALSE(Build());
    for (const char* mistake :
         {"detailObjs[0].picture: there is no picture \"../arts/hill.png\"", "heightmap.picture: there is no picture \"../arts/hill.png\"",
          "splatIdTexture.pictures[0]: there is no picture \"../arts/0.png\""})
        EXPECT_NE(mistakes.find(mistake), std::string::npos) << mistakes;
    // Each line breaks one rule. 10 is not a multiple of 8; 12 is twice 6, which is no power of
    // two; 8 and 4 are not the same; and 16 units need 17 heights. The first three resolutions are
    // the size plus one, so that they are not at fault as well.
    for (const auto& [sizes, resolution, mistake] :
         {std::tuple(R"("terrainSize": [10, 20, 10], "patchSize": [8, 8])", 11, "`terrainSize` is no whole number of patches"),
          {R"("terrainSize": [24, 20, 24], "patchSize": [12, 12])", 25, "`patchSize` is not twice the same power of two"},
          {R"("terrainSize": [16, 20, 16], "patchSize": [8, 4])", 17, "`patchSize` is not twice the same power of two"},
          {R"("terrainSize": [16, 20, 16], "patchSize": [8, 8])", 16, "`resolution` is below the land's size + 1"}}) {
        Write("assets/field.scene",
              R"({ "objects": [{ "name": "Land", "components": [{ "SRPTerrain": { "terrainData": { "SRPTerrainData": {)" +
                  std::string(sizes) + R"(, "heightmap": { "bake": "Heights", "picture": "../art/hill.png", "resolution": )" +
                  std::to_string(resolution) + " } } } } }] }] }");
        EXPECT_FALSE(Build());
        EXPECT_NE(mistakes.find(mistake), std::string::npos) << mistakes;
    }
}

// A component of the test's own with two places for scene data, to find out whether two bakes of
// the same scene yield one object or two.
struct Seeker : Component {
    ENGINE_TYPE(Seeker, Component)
public:
    Ref<SRPSceneData> first, second;
};
// The names given here are the keys by which a scene's text fills the fields.
ENGINE_DESCRIBE(Seeker) { type.Field("first", &Seeker::first).Field("second", &Seeker::second); }

// The first round leaves the area to the bake, which takes it from the meshes; the second gives it
// by hand. The heights read back have to be the same in both, although the texture covers another
// area.
TEST_F(BakeTest, RainStopsAtTheHighestThing) {
    for (const std::string box : {"", R"(, "cameraPosHeight": [22, 5, 2, 5], "heightmapInfo": [8, 5])"}) {
        Write("assets/field.scene", R"({ "objects": [
    { "name": "Weather", "components": [{ "WeatherSetting": { "weatherConfig": { "WeatherConfig": {
        "heightMask": { "bake": "RainMask")" +
                                        box + R"( } } } } }] },
    { "name": "Main", "children": [{ "name": "Models", "children": [
        { "name": "Floor", "components": [{ "Transform": { "localPosition": [20, 1, 0] } },
                                          { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] },
        { "name": "Roof", "components": [{ "Transform": { "localPosition": [22, 4, 3], "localScale": [0.4, 1, 0.2] } },
                                         { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] }] }] }] })");
        ASSERT_TRUE(Build()) << mistakes;
        Open();
        const WeatherHeightMask& mask = *roots[0]->GetComponent<WeatherSetting>()->weatherConfig->heightMask;
        const Vector3 low = mask.GetMin(), size = mask.GetMax() - low;
        // By itself the area spans the floor, x from 15 to 25 and z from -5 to 5, and the heights
        // from the floor at 1 to the roof at 4. By hand it is 8 by 5 units around x = 22 and z =
        // 2, and reaches 5 units down from a height of 5.
        EXPECT_EQ(low, box.empty() ? (Vector3{15, 1, -5}) : (Vector3{18, 0, -0.5f}));
        EXPECT_EQ(size, box.empty() ? (Vector3{10, 3, 10}) : (Vector3{8, 5, 5}));
        // The texture holds heights as a fraction of the area's height. The roof at 4 is 1 in the
        // first round, 1 + 3 * 1, and 0.8 in the second, 0 + 5 * 0.8.
        const auto heightAt = [&](float x, float z) {
            return low.y + size.y * mask.terrainHeightMap->Sample((x - low.x) / size.x, (z - low.z) / size.z).r;
        };
        // The roof covers x from 20 to 24 and z from 2 to 4. The last two places lie 0.1 inside
        // and 0.1 outside its western edge, so a mask shifted by a little more than that fails.
        const std::tuple<float, float, float> heights[] = {{18.5f, 3, 1}, {22, 3, 4}, {22, 0, 1}, {20.1f, 2.1f, 4}, {19.9f, 2.1f, 1}};
        for (const auto& [x, z, height] : heights) EXPECT_NEAR(heightAt(x, z), height, 0.03f) << x << " " << z << box;
        // Makes room for the next round, which builds and opens a bundle of the same name. The
        // vector is cleared because the destructor would otherwise end the same roots again after
        // the last round.
        for (const Ref<SceneObject>& root : roots) Objects::End(*root);
        roots.clear();
        AssetBundle::UnloadAllAssetBundles(true);
    }
}

// Things are found by a key made of their group and their place in it, and also have a number that
// runs on through the groups. Empty has nothing to show and gets no place, while Door counts
// although it is inactive.
TEST_F(BakeTest, SceneDataNamesThingsByNumbers) {
    Write("assets/field.scene", R"({ "objects": [{ "name": "Main",
  "components": [{ "Seeker": { "first": { "bake": "SceneData" }, "second": { "bake": "SceneData" } } }],
  "children": [
    { "name": "Models", "children": [{ "name": "Empty" }, { "name": "House", "components": [{ "MeshRenderer": {} }], "children": [
        { "name": "Door", "active": false, "components": [{ "MeshRenderer": {} }] }] }] },
    { "name": "Animation", "children": [{ "name": "Flag", "components": [{ "Animator": {} }] }] },
    { "name": "Effects", "children": [{ "name": "Smoke" }, { "name": "Sparks", "children": [{ "name": "Glow" }] }] }] }] })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    const Transform& main = *roots[0]->transform;
    const auto* seeker = main.GetComponent<Seeker>();
    ASSERT_TRUE(seeker->first);
    EXPECT_EQ(seeker->first, seeker->second) << "shared";
    for (const auto& [path, group, place, number] : std::initializer_list<std::tuple<const char*, int, int, int>>{
             {"Models/House", 0, 0, 0}, {"Models/House/Door", 0, 1, 1}, {"Animation/Flag", 1, 0, 2}, {"Effects/Sparks", 2, 1, 4}}) {
        Transform* found = nullptr;
        Transform& root = *main.Find(std::string(path).substr(0, std::string(path).find('/')));
        // The key holds the group from bit 26 up and the place below it: Sparks, place 1 of group
        // 2, is 134217729. Its number is 4, as House, Door, Flag and Smoke come before it. The
        // search starts at the group's own root, so root must belong to the same group as the key.
        EXPECT_EQ(seeker->first->GetTransform((group << 26) + place, root, found), number);
        EXPECT_EQ(found, main.Find(path));
    }
}

TEST_F(BakeTest, HousesAreCutIntoClusters) {
    // Writes the town with room for one more thing at its end. The part has to start with its own
    // comma, because it is pasted right after the last object of the list.
    const auto writeTown = [this](const std::string& part) {
        Write(
            "assets/field.scene",
            R"({ "settings": { "lightmaps": { "bake": "Lightmaps", "lights": [{ "sun": [45, 90, 0], "color": "#FF0000", "sky": "#0000FF" }] } },
  "objects": [{ "name": "Main", "components": [{ "SRPCluster": { "clusterData": { "bake": "Clusters", "root": "Main/Models/Town" } } }],
  "children": [{ "name": "Models", "children": [{ "name": "Town", "children": [
    { "name": "House", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": { "sharedMaterials": ["wood.material"] } }] },
    { "name": "Mirrored", "components": [{ "Transform": { "localScale": [-1, 1, 1], "localPosition": [9, 0, 0] } },
        { "MeshFilter": { "sharedMesh": "builtin/Capsule" } }, { "MeshRenderer": { "sharedMaterials": ["wood.material"] } }] })" +
                part + "] }] }] }] }");
    };
    Write("assets/standard.shader", "@shader VukStandard\n@property _MainTex texture2D white\n@property _BumpMap texture2D bump\n@pass "
                                    "Forward\n@vertex\nvoid main() {}\n@fragment\n"
                                    "out vec4 color;\nvoid main() { color = vec4(1.0); }\n");
    // The cluster version of the shader. Its uniform block sets the order in which a material's
    // values are packed, so changing the order or the names here changes the list of numbers
    // expected below.
    Write("assets/shaders/culling/Standard_Cluster.shader",
          "@shader VukStandard_Cluster\nlayout(std140) uniform ClusterPerMaterial { // vectors first\n    vec4 _MainTex_ST, _Color;\n"
          "    float _MainTex_INDEX, _BumpMap_INDEX, _Cutoff;\n};\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nout vec4 "
          "color;\nvoid main() { color = _Color; }\n");
    Write("assets/wood.material", R"({ "Material": { "shader": "standard.shader", "keywords": ["ENABLE_ALPHA_TEST"],
        "values": { "_MainTex": "wood.png", "_MainTex_ST": [2, 3, 0, 0.5], "_Color": [1, 0.5, 0.25, 1], "_Cutoff": 0.75 } } })");
    WritePicture("assets/wood.png", 2, {{1, 2, 3, 255}, {1, 2, 3, 255}, {1, 2, 3, 255}, {1, 2, 3, 255}});
    writeTown("");
    ASSERT_TRUE(Build()) << mistakes;
    // The scene refers to the material and the cluster shader in other bundles, so these are
    // opened before Open() makes the objects.
    for (const char* bundle : {"main", "shaders_culling"}) AssetBundle::LoadFromFile(options.out / "server" / bundle);
    Open();
    const ClusterData& data = *roots[0]->GetComponent<SRPCluster>()->clusterData;
    EXPECT_TRUE(data.IsValid());
    // House and Mirrored share a material but not a batch: scaling by -1 along one axis turns the
    // triangles' winding around, so the two cannot be drawn with the same culling.
    ASSERT_EQ(data.clusterBatchList.size(), 2u);
    EXPECT_TRUE(data.clusterBatchList[1].oddNegativeScaling);
    EXPECT_EQ(data.lightmapAtlas.size(), 1u);
    const ClusterBatchItemData& batch = data.clusterBatchList[0];
    EXPECT_TRUE(batch.isLightmapOn);
    EXPECT_EQ(batch.shader->name, "VukStandard_Cluster");
    EXPECT_EQ(batch.keywords, std::vector<std::string>{"ENABLE_ALPHA_TEST"});
    // Eleven numbers in the order of the uniform block: four of _MainTex_ST, four of _Color, the
    // two texture indices, both 0, and _Cutoff. The indices are not in the material; the bake puts
    // them in.
    EXPECT_EQ(batch.materialProperties, (std::vector<float>{2, 3, 0, 0.5f, 1, 0.5f, 0.25f, 1, 0, 0, 0.75f}));
    EXPECT_EQ(batch.material, roots[0]->transform->Find("Models/Town/House")->GetComponent<Renderer>()->GetSharedMaterial());
    // The batch refers to the original material and also carries a second one with equal values,
    // which must be an object of its own.
    EXPECT_TRUE(batch.look != batch.material && batch.look->GetValues() == batch.material->GetValues());
    // A texture's position is a pair of indices: x picks the atlas and y the picture in it.
    // Texture 0 is _MainTex and 1 is _BumpMap, which the material leaves out, so the shader's
    // default "bump" stands there.
    const auto pictureOf = [&](size_t texture) {
        const Vector2& place = batch.texturePositions[texture];
        return data.clusterTextureAtlas[static_cast<size_t>(place.x)].subTextures[static_cast<size_t>(place.y)]->name;
    };
    EXPECT_EQ(pictureOf(0) + " " + pictureOf(1), "wood bump");

    // Clusters are fixed in place when they are baked. A thing with an Animation below their root
    // is therefore a mistake that stops the build, where the lightmaps just pass over it.
    writeTown(R"(, { "name": "Sail", "components": [{ "Animation": {} }, { "MeshFilter": { "sharedMesh": "builtin/Cube" } },
                                                   { "MeshRenderer": { "sharedMaterials": ["wood.material"] } }] })");
    EXPECT_FALSE(Build());
    EXPECT_NE(mistakes.find("Sail moves"), std::string::npos) << mistakes;
}

// Edges of the mesh without a triangle on their other side, where one would see through it.
int CountOpenEdges(const Mesh& mesh) {
    using Place = std::array<long, 3>;
    const std::vector<Vector3> positions = mesh.GetVertices();
    const std::vector<int> triangles = mesh.GetTriangles();
    // Corners are compared by place and not by index, because a mesh repeats a vertex where
    // normals or uv differ. Rounding to 1/10000 of a unit joins those that are apart by a rounding
    // error.
    const auto place = [&](size_t corner) {
        const Vector3& at = positions[static_cast<size_t>(triangles[corner])];
        return Place{std::lround(at.x * 1e4f), std::lround(at.y * 1e4f), std::lround(at.z * 1e4f)};
    };
    std::map<std::pair<Place, Place>, int> sides;
    for (size_t i = 0; i < triangles.size(); ++i) {
        // The third corner of a triangle leads back to its first: corner 5 goes to 3, while 3 goes
        // to 4 and 4 to 5.
        const Place from = place(i), to = place(i % 3 == 2 ? i - 2 : i + 1);
        // Two neighbours with the same winding run along their common side in opposite directions,
        // so +1 and -1 cancel out. What is left over marks an open side, or a triangle that faces
        // the wrong way. Sides whose ends fall on one place are skipped, as they have no
        // direction.
        if (from != to) sides[std::minmax(from, to)] += from < to ? 1 : -1;
    }
    return static_cast<int>(std::ranges::count_if(sides, [](const auto& side) { return side.second != 0; }));
}

TEST_F(BakeTest, ThingsHaveSimplerMeshesInABundleOfTheirOwn) {
    Write(
        "assets/field.scene",
        R"({ "settings": { "lightmaps": { "bake": "Lightmaps", "lights": [{ "sun": [45, 90, 0], "color": "#FF0000", "sky": "#0000FF" }] } },
  "objects": [{ "name": "Main", "components": [{ "SRPSceneLOD": { "lodCullingRoot": "@Main/Models",
                                                 "lodData": { "bake": "SceneLods" }, "srpSceneData": { "bake": "SceneData" } } }],
  "children": [{ "name": "Models", "children": [
    { "name": "Sail", "components": [{ "Animation": {} }, { "MeshFilter": { "sharedMesh": "builtin/Capsule" } }, { "MeshRenderer": {} }] },
    { "name": "Column", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Capsule" } }, { "MeshRenderer": { "sharedMaterials": ["wood.material"] } }] },
    { "name": "Box", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": { "sharedMaterials": ["wood.material"] } }] },
    { "name": "Other", "components": [{ "MeshFilter": { "sharedMesh": "builtin/Capsule" } }, { "MeshRenderer": { "sharedMaterials": ["wood.material"] } }] }] }] }] })");
    Write("assets/wood.material", R"({ "Material": {} })");
    ASSERT_TRUE(Build()) << mistakes;
    Open();
    const auto& levels = *roots[0]->GetComponent<SRPSceneLOD>();
    const SceneLODsData& data = *levels.lodData;
    // Says for each thing which mesh information it uses. Sail moves and is left out; Column and
    // Other share the capsule, number 0, and Box has the cube, number 1.
    EXPECT_EQ(data.indexMap, (std::vector{0, 1, 0}));
    ASSERT_EQ(data.meshInfos.size(), 2u);
    EXPECT_EQ(data.meshInfos[1].lodCount, 0) << "a cube cannot be simpler";
    Transform* found = nullptr;
    // The keys are in the same order as the index map, and the scene data turns the second one
    // back into the object itself.
    levels.srpSceneData->GetTransform(data.keyList[1], *levels.lodCullingRoot->transform, found);
    EXPECT_EQ(found->GetName(), "Box");

    const SceneMeshInfo& column = data.meshInfos[0];
    ASSERT_EQ(column.lodCount, 2);
    const Ref<Mesh> original = levels.lodCullingRoot->transform->Find("Column")->GetComponent<MeshFilter>()->GetSharedMesh();
    // This is the number of corners, three for each triangle. It is only compared with other such
    // numbers, so the factor does not matter.
    int triangles = static_cast<int>(original->GetTriangles().size());
    // Opened by hand, as the simpler meshes are not in the scene's bundle. The loop looks up both
    // levels among the open bundles, so level 2 has to be found there too.
    AssetBundle::LoadFromFile(options.out / "server" / column.lods[1].bundleName);
    for (const int level : {1, 2}) {
        const SceneLODInfo& lod = column.lods[static_cast<size_t>(level)];
        EXPECT_EQ(lod.subAssetName, "capsule_" + std::to_string(level));
        const auto parts = AssetBundle::FindOpen(lod.bundleName)->LoadAssetWithSubAssets(lod.assetName, Mesh::StaticType());
        const auto part = std::ranges::find(parts, lod.subAssetName, [](const Ref<Object>& one) { return one->name; });
        ASSERT_NE(part, parts.end());
        const auto& mesh = static_cast<Mesh&>(**part);
        // Each level must have less than two thirds of the one before: after 600 corners, fewer
        // than 400. The count is replaced at the end of the round, so level 2 is measured against
        // level 1 and not against the original.
        EXPECT_LT(mesh.GetTriangles().size() * 3, static_cast<size_t>(triangles) * 2);
        EXPECT_LT(mesh.GetVertexCount(), original->GetVertexCount());
        EXPECT_EQ(CountOpenEdges(mesh), 0) << "one sees through it";
        EXPECT_NEAR(mesh.GetBounds().extents.y, original->GetBounds().extents.y, 0.1f);
        EXPECT_NEAR(mesh.Get<Vector3>(VertexInput::Normal)[0].Magnitude(), 1, 1e-3f);
        triangles = static_cast<int>(mesh.GetTriangles().size());
        // The simpler meshes use the same lightmap as the original, so the light does not jump to
        // another texture when the level changes. Entry 0 belongs to Column, the first of the
        // things.
        const LightMapInfo& place = data.lightMapInfos[0].lightMapInfos[static_cast<size_t>(level)];
        EXPECT_EQ(place.lightMapIndex, levels.lodCullingRoot->transform->Find("Column")->GetComponent<Renderer>()->lightmapIndex);
    }
}

// The texts differ in how much they fix. Most look for the message alone; the third also wants the
// file, the line and the path of the field, which must be reported even though the field is
// missing.
TEST_F(BakeTest, MistakesAreReported) {
    for (const auto& [lightmaps, mistake] : std::initializer_list<std::pair<const char*, const char*>>{
             {R"({ "bake": "Lightmap" })", "this field takes the bake \"Lightmaps\""},
             {R"({ "bake": "Lightmaps", "lights": [] })", "expected the light of 1, 2 or 4 hours"},
             {R"({ "bake": "Lightmaps" })", "assets/field.scene:1: settings.lightmaps.lights: expected the light of 1, 2 or 4 hours"},
             {R"({ "bake": "Lightmaps", "lights": [{ "sun": [1, 2], "color": "#FFFFFF", "sky": "#FFFFFF" }] })", "expected 3 numbers"},
         }) {
        WriteField(lightmaps);
        EXPECT_FALSE(Build());
        EXPECT_NE(mistakes.find(mistake), std::string::npos) << mistakes;
    }
    // Both mistakes come from one build: the wrong slope does not keep the bake from noticing that
    // there are no colliders.
    Write("assets/field.scene", R"({ "settings": { "navMesh": { "bake": "NavMesh", "slope": "steep" } } })");
    EXPECT_FALSE(Build());
    for (const char* mistake : {"slope: expected a number", "no collider gives ground to walk on"})
        EXPECT_NE(mistakes.find(mistake), std::string::npos) << mistakes;
}

TEST_F(BakeTest, AnAtlasJoinsThePicturesOfAFolder) {
    const auto paint = [this](const std::string& name, int width, int height, const Pixel& color) {
        WritePicture("art/" + name + ".png", width, std::vector<Pixel>(static_cast<size_t>(width * height), color));
    };
    Write("assets/hero/parts.asset", R"({ "bake": "Atlas", "folder": "../../art" })");
    paint("arm", 30, 10, {255, 0, 0, 255});
    paint("head", 20, 20, {0, 255, 0, 255});
    ASSERT_TRUE(Build()) << mistakes;
    // Only the folder changes between the builds, not the asset's own text. The second build must
    // notice the new picture and not keep the atlas it has already made.
    paint("leg", 10, 50, {0, 0, 255, 255});
    ASSERT_TRUE(Build()) << mistakes;
    const Ref<SpriteAtlas> atlas = Load<SpriteAtlas>("hero", "parts");
    ASSERT_EQ(atlas->sprites.size(), 3u) << "the new picture belongs to it";
    for (const auto& [name, size, color] : std::initializer_list<std::tuple<const char*, Vector2, Color>>{
             {"arm", {30, 10}, Color::red}, {"head", {20, 20}, Color::green}, {"leg", {10, 50}, Color::blue}}) {
        const Sprite* sprite = atlas->GetSprite(name);
        ASSERT_TRUE(sprite) << name;
        EXPECT_EQ(sprite->rect.GetSize(), size);
        EXPECT_EQ(sprite->texture, atlas->sprites[0]->texture);
        const auto uv = sprite->GetUv();
        // Corners 0 and 2 lie opposite each other. Sampled right on the border, they must still
        // give the pure colour, so neighbours in the atlas may not bleed into one another.
        EXPECT_EQ(sprite->texture->Sample(uv[0].x, uv[0].y), color) << "up to its corners";
        EXPECT_EQ(sprite->texture->Sample(uv[2].x, uv[2].y), color);
    }
    // The texts are compared as a whole, so a second message after the first would fail too. The
    // folder \"..\" is assets itself, which exists but has no pictures directly in it.
    for (const auto& [text, mistake] : std::initializer_list<std::pair<const char*, const char*>>{
             {R"({ "bake": "Atlas", "folder": "nowhere" })", "assets/hero/parts.asset:1: folder: there is no folder \"nowhere\"\n"},
             {R"({ "bake": "Atlas", "folder": ".." })", "assets/hero/parts.asset:1: folder: there are no pictures in \"..\"\n"},
             {R"({ "bake": "Atlas" })", "assets/hero/parts.asset:1: folder: expected the path of a folder\n"},
             {R"({ "bake": "Atlass" })", "assets/hero/parts.asset:1: bake: there is no such bake for a whole asset\n"},
         }) {
        Write("assets/hero/parts.asset", text);
        EXPECT_FALSE(Build());
        EXPECT_EQ(mistakes, mistake);
    }
}

TEST_F(BakeTest, AGridIsAPictureOfGroundTypes) {
    const auto grey = [](uint8_t value) { return Pixel{value, value, value, 255}; };
    // Two rows of three, the upper one first: 1 1 4 above 0 0 10. The grey value itself is the
    // type of ground.
    WritePicture("art/ground.png", 3, {grey(1), grey(1), grey(4), grey(0), grey(0), grey(10)});
    Write("assets/field/ground.asset", R"({ "bake": "Grid", "picture": "../../art/ground.png" })");
    ASSERT_TRUE(Build()) << mistakes;
    std::istringstream text(Load<TextAsset>("field", "ground")->GetText());
    int width, height;
    std::string cells;
    text >> width >> height >> cells;
    EXPECT_EQ(std::pair(width, height), std::pair(3, 2));
    // The cells are packed with LZMA and written as Base64. The rows come out in the opposite
    // order to the picture, 0 0 10 and then 1 1 4. The literal needs its sv suffix, because a
    // plain C string would end at the first zero.
    EXPECT_EQ(Lzma::Decode(Base64::Decode(cells), 100), "\0\0\x0A\1\1\4"sv) << "from the lowest row up";
    Write("assets/field/ground.asset", R"({ "bake": "Grid", "picture": "nowhere.png" })");
    EXPECT_FALSE(Build());
    EXPECT_EQ(mistakes, "assets/field/ground.asset:1: picture: there is no picture \"nowhere.png\"\n");
    // This file exists but is no picture, so the message differs from the one for a missing path.
    Write("assets/field/ground.asset", R"({ "bake": "Grid", "picture": "../../project.json" })");
    EXPECT_FALSE(Build());
    EXPECT_TRUE(mistakes.starts_with("assets/field/ground.asset: project.json is neither a whole PNG nor a whole JPEG file")) << mistakes;
}

TEST_F(BakeTest, EmojiGetATableAndAnAtlas) {
    const auto paint = [this](const std::string& name, int width, int height, const Pixel& color) {
        WritePicture("art/" + name + ".png", width, std::vector<Pixel>(static_cast<size_t>(width * height), color));
    };
    Write("assets/chat/emoji.asset", R"({ "bake": "Emoji", "folder": "../../art" })");
    paint("angry", 16, 16, {255, 0, 0, 255});
    paint("big", 32, 32, {0, 255, 0, 255});
    paint("cheers", 48, 16, {0, 0, 255, 255});
    ASSERT_TRUE(Build()) << mistakes;
    // Places and sizes are fractions of an atlas 64 pixels wide: 16 pixels are 0.25. For cheers,
    // 48 by 16, the width is that of one of its three cells and not of the whole strip. The big
    // one is 32 by 32 and counts as a single cell.
    EXPECT_EQ(Load<TextAsset>("chat", "emoji")->GetText(), "number\tname\tcells\tx\ty\twidth\theight\tkind\n"
                                                           "1\tangry\t1\t0\t0.5\t0.25\t0.25\t1\n"
                                                           "2\tbig\t1\t0\t0\t0.5\t0.5\t2\n"
                                                           "3\tcheers\t3\t0.25\t0.5\t0.25\t0.25\t4\n");
    const Ref<Texture2D> atlas = Load<Texture2D>("chat", "emoji");
    EXPECT_EQ(atlas->width, 64);
    EXPECT_EQ(atlas->Sample(0.125f, 0.625f), Color::red);
    EXPECT_EQ(atlas->Sample(0.25f, 0.25f), Color::green);
    // Cheers begins at 0.25 and its three cells reach to 1, so 0.9 lies in the last one. The place
    // checked after it is right of the big emoji and below the strip, where nothing was drawn.
    EXPECT_EQ(atlas->Sample(0.9f, 0.625f), Color::blue);
    EXPECT_EQ(atlas->Sample(0.9f, 0.3f).a, 0);

    // 40 is not a multiple of 16, so the strip cannot be cut into whole cells.
    paint("cheers", 40, 16, {0, 0, 255, 255});
    EXPECT_FALSE(Build());
    EXPECT_EQ(mistakes, "assets/chat/emoji.asset: cheers has 40 x 16 pixels: emoji are 16 high and once or several times as wide, or twice "
                        "as large\n");
}

TEST_F(BakeTest, NoiseIsATextureThatRepeats) {
    Write("assets/sky/mist.asset", R"({ "bake": "Noise", "size": 32, "cells": 4, "octaves": 2, "seed": 7 })");
    Write("assets/sky/waves.asset", R"({ "bake": "Noise", "size": 32, "cells": 4, "normals": true })");
    Write("assets/sky/clouds.asset", R"({ "bake": "Noise", "size": 16, "depth": 8, "cells": 4 })");
    ASSERT_TRUE(Build()) << mistakes;
    const std::vector<Color> mist = Load<Texture2D>("sky", "mist")->GetPixels(), waves = Load<Texture2D>("sky", "waves")->GetPixels();
    const auto [lowest, highest] = std::ranges::minmax(mist, {}, &Color::r);
    EXPECT_GT(highest.r - lowest.r, 0.4f);
    // A texture repeats without a visible seam if the jump from its last column to its first is no
    // larger than those within it. The factor of 1.5 leaves room for chance, as the seam has far
    // fewer pairs than the inside. Only the columns are compared this way.
    float step = 0, seam = 0; // the largest ones between neighbours
    for (size_t y = 0; y < 32; ++y) {
        for (size_t x = 0; x < 31; ++x) step = std::max(step, std::abs(mist[32 * y + x].r - mist[32 * y + x + 1].r));
        seam = std::max(seam, std::abs(mist[32 * y].r - mist[32 * y + 31].r));
    }
    EXPECT_LE(seam, 1.5f * step);
    for (const Color& normal : waves) {
        // Normals run from -1 to 1 but are stored from 0 to 1, so a flat place is (0.5, 0.5, 1)
        // and becomes (0, 0, 1). The tolerance covers the rounding of the stored values.
        const Vector3 n = Vector3{normal.r, normal.g, normal.b} * 2 - Vector3::one;
        ASSERT_NEAR(n.Magnitude(), 1, 0.02f);
        ASSERT_GT(n.z, 0.2f);
    }
    // Giving a depth turns the result into a texture of another type, with the size used for width
    // and height only.
    const Ref<Texture3D> clouds = Load<Texture3D>("sky", "clouds");
    EXPECT_EQ(std::tuple(clouds->width, clouds->height, clouds->depth), std::tuple(16, 16, 8));

    Write("assets/sky/mist.asset", R"({ "bake": "Noise", "size": 0 })");
    EXPECT_FALSE(Build());
    EXPECT_EQ(mistakes, "assets/sky/mist.asset:1: size: expected a whole number from 1 to 2048\n");
}

} // namespace
