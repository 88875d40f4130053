/*
 * Compares pictures of a street drawn through baked clusters with the same street drawn house by
 * house, byte for byte. The fixture builds forty houses and gives the asset its own copies of the
 * cluster and culling settings; tests bake the town with BakeClusters, run some frames and look.
 * Difference tells whether the picture is right, and CountThings which way it was made, since
 * houses that clusters stand in for no longer count as drawn by themselves. The last test spoils
 * the baked data in many ways and expects an error each time.
 */
#include "engine/content/Resources.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/Instantiate.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/clusters/Clusters.h"
#include "support/BakedClusters.h"

namespace SrpEngine::Cluster {

// A street of houses, as things and as clusters.
struct ClusterTest : Modules::ModuleTest {
    const Ref<SceneObject> town = SceneObject::Make("Town");
    // Instantiated, so that what the tests switch does not stay in the bundle's assets for later
    // tests.
    const Ref<ClusterSetting> setting = Instantiate(Resources::Bundle().LoadAsset<ClusterSetting>("PipelineClusters"));
    const Ref<Culling::CullingSetting> culling = Instantiate(Resources::Bundle().LoadAsset<Culling::CullingSetting>("PipelineCulling"));
    std::vector<Ref<Material>> materials;
    const Ref<Texture2D> flat = New<Texture2D>(1, 1, TextureFormat::RGBAHalf); // exactly so

    ClusterTest() {
        UseScreen(320, 200);
        setting->useCluster = true;
        asset->clusterSetting = setting;
        asset->cullingSetting = culling;
        camera.transform->SetPosition({0, 3, 0});
        MakeSun({0.4f, -1, 0.7f});
        flat->SetPixels(std::array{Color{0.5f, 0.5f, 1, 1}});
        flat->Apply();
        for (int i = 0; i < 3; ++i) {
            const Ref<Texture2D> texture = New<Texture2D>(16, 16);
            std::vector<Color> pixels;
            for (int at = 0; at < 256; ++at) pixels.push_back({at / 16 % 4 / 3.0f, at % 16 / 15.0f, static_cast<float>(i) / 2, 1});
            texture->SetPixels(pixels);
            texture->Apply();
            materials.push_back(New<Material>(*Shader::Find("VukStandard")));
            // The third material goes without a main texture, so that case is in the street too.
            materials.back()->SetMainTexture(i == 2 ? nullptr : texture.Get());
            materials.back()->SetTexture("_BumpMap", flat.Get());
            materials.back()->SetColor({1, 1 - static_cast<float>(i) / 4, 1, 1});
        }
        materials[1]->SetFloat("_CullMode", 0);
        for (int i = 0; i < 40; ++i) {
            SceneObject& house = MakeThing(PrimitiveType::Cube, {i % 2 ? 6.0f : -6, 2, 6 + static_cast<float>(i) * 3});
            house.transform->SetParent(town->transform);
            // A negative scale mirrors the house and reverses the winding of its triangles, as in
            // houses 1, 5, 9 and so on.
            house.transform->SetLocalScale({i % 4 == 1 ? -3.0f : 3, 4, 4});
            house.transform->SetLocalEulerAngles({0, static_cast<float>(i) * 17, 0});
            house.GetComponent<Renderer>()->SetSharedMaterial(materials[static_cast<size_t>(i) % 3].Get());
        }
    }
    ~ClusterTest() override { RenderSettings::Active().lightmaps.clear(); }

    // That the main camera has drawn as what they are.
    size_t CountThings() const {
        return static_cast<size_t>(
            std::ranges::count_if(town->transform->GetComponentsInChildren<Renderer>(true), [this](const Renderer* one) {
                // Both conditions count, as a renderer may be off altogether or merely taken from
                // the Default layer; the tests read 0 as clusters standing in for the whole
                // street.
                return one->GetEnabled() && LayersOf(*one) & static_cast<uint32_t>(RenderingLayerMask::Default);
            }));
    }
    std::string Look() {
        After(4);
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return {reinterpret_cast<const char*>(pixels.data()), pixels.size()};
    }
    static size_t Difference(const std::string& a, const std::string& b) {
        // Another size counts as one difference, so 0 means equal in length and in each byte.
        size_t count = a.size() != b.size();
        for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) count += a[i] != b[i];
        return count;
    }
};

TEST_F(ClusterTest, AtRestTheyGiveThePlainPicture) {
    const Ref<Texture2D> light = New<Texture2D>(8, 8);
    std::vector<Color> pixels;
    for (int i = 0; i < 64; ++i) pixels.push_back({static_cast<float>(i % 8) / 14, 0.5f, static_cast<float>(i) / 128, 1});
    light->SetPixels(pixels);
    light->Apply();
    RenderSettings::Active().lightmaps = {{light}};
    int number = 0;
    // Houses 5, 10, 15 and so on, counted from 1, get a quarter of the lightmap; for number 10 the
    // last offset is 0.125 * 2 = 0.25. The comma puts both assignments under the if.
    for (Renderer* house : town->transform->GetComponentsInChildren<Renderer>(true))
        if (++number % 5 == 0)
            house->lightmapIndex = 0, house->lightmapScaleOffset = {0.5f, 0.5f, 0.25f, 0.125f * static_cast<float>(number % 4)};
    materials[0]->SetColor("_MainColor", {1, 0.5f, 0.5f, 1});
    materials[1]->EnableKeyword("ENABLE_POST_EFFECT");
    materials[1]->SetFloat("_PostEffectType", 2); // grey
    materials[2]->EnableKeyword("ENABLE_RIM");
    materials[2]->SetFloat("_RimIntensity", 0.5f);
    materials[2]->SetFloat("_RimFresnel", 2);
    culling->hiz.useHiz = false;
    const std::string plain = Look();
    BakeClusters(town);
    // The switches add up: "by triangles" still has hiz and depth first on, and the last case
    // turns off just the latter.
    for (const auto& [name, change] : std::initializer_list<std::pair<const char*, std::function<void()>>>{
             {"by clusters", [] {}},
             {"and what hides them", [&] { culling->hiz.useHiz = true; }},
             {"depth first", [&] { setting->earlyZ.useEarlyZ = true; }},
             {"by triangles", [&] { setting->useTriangleCulling = true; }},
             {"without depth first", [&] { setting->earlyZ.useEarlyZ = false; }},
         }) {
        change();
        EXPECT_EQ(Difference(Look(), plain), 0u) << name;
        EXPECT_EQ(CountThings(), 0u) << name;
    }
}

TEST_F(ClusterTest, HousesAreLeftOutExactlyWhileTheirClustersAreDrawn) {
    const std::string plain = Look();
    // Measured after a first look, when what plain drawing needs is already allocated; at the end
    // the clusters must have given back what they took.
    const size_t memory = Graphics::AllocatedBytes(), count = town->Children().size();
    SRPCluster& clusters = BakeClusters(town);
    // The picture shows that there is no hole, and the count that it is all or nothing: a house
    // drawn both ways could look right but would be counted.
    const auto expectClusters = [&](bool areDrawn, const char* when) {
        EXPECT_EQ(Difference(Look(), plain), 0u) << when;
        EXPECT_EQ(CountThings(), areDrawn ? 0 : count) << when;
    };
    setting->useCluster = false;
    expectClusters(false, "not wanted");
    setting->useCluster = true;
    expectClusters(true, "wanted");
    clusters.SetEnabled(false);
    expectClusters(false, "off");
    clusters.SetEnabled(true);
    expectClusters(true, "on again");
    const auto other = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    other->builtinResources = asset->builtinResources;
    GraphicsSettings::SetRenderPipelineAsset(other.Get());
    expectClusters(false, "another quality level");
    GraphicsSettings::SetRenderPipelineAsset(asset.Get());
    expectClusters(true, "and back");
    DestroyNow(clusters.sceneObject);
    expectClusters(false, "gone");
    EXPECT_LE(Graphics::AllocatedBytes(), memory);
}

TEST_F(ClusterTest, WhatScriptsDoToHousesShows) {
    BakeClusters(town);
    After(1);
    // Kept from the start, so the numbers stay the same houses after one is destroyed.
    const auto houses = town->Children();
    const Ref<Material> paint = New<Material>(*materials[0]);
    paint->SetColor(Color::red);
    PropertyBlock fading;
    fading.SetColor("_MainColor", {0.5f, 0.5f, 0.5f, 1});
    const auto house = [&](int number) -> Renderer& { return *houses[static_cast<size_t>(number)]->GetComponent<Renderer>(); };
    // Made after the bake, so no cluster holds it, and it has to be drawn as a thing.
    const Ref<SceneObject> copy = Instantiate(houses[0]);
    copy->transform->SetPosition({0, 2, 20});
    // Changes pile up from case to case, and each is judged against the same street drawn without
    // clusters at that moment, not against an earlier picture.
    for (const auto& [name, change] : std::initializer_list<std::pair<const char*, std::function<void()>>>{
             {"a copy", [] {}},
             {"moved",
              [&] {
                  houses[1]->transform->SetPosition({2, 2, 30});
              }},
             {"painted", [&] { house(2).SetSharedMaterial(paint.Get()); }},
             {"fading", [&] { house(5).SetPropertyBlock(&fading); }},
             {"only for the best quality", [&] { house(6).renderingLayerMask = 32, asset->quality.qualityLevel = SRPQualityLevel::Low; }},
             {"in a layer that the camera leaves out", [&] { houses[7]->layer = 5; }},
             {"in another light", [&] { house(8).lightmapIndex = 0, RenderSettings::Active().lightmaps = {{flat}}; }},
             {"all painted", [&] { materials[1]->SetColor(Color::blue); }},
             {"glass",
              [&] {
                  // Changes a material that baked houses share: about a third of the street turns
                  // transparent at once, apart from house 2, which was painted above.
                  materials[2]->SetRenderQueue(RenderQueue::transparent);
                  materials[2]->SetColor("_MainColor", {1, 1, 1, 0.5f});
                  materials[2]->SetFloat("_SrcBlend", 5);
                  materials[2]->SetFloat("_DstBlend", 10);
              }},
             {"switched off", [&] { houses[3]->SetActive(false); }},
             {"gone", [&] { DestroyNow(houses[4].Get()); }},
             {"all off", [&] { town->SetActive(false); }},
             {"all back", [&] { town->SetActive(true); }},
         }) {
        change();
        // Set anew, as the round before ended with it off.
        setting->useCluster = true;
        const std::string byClusters = Look();
        setting->useCluster = false;
        EXPECT_EQ(Difference(byClusters, Look()), 0u) << name;
    }
}

// As after a way there and back, or where another processor has baked them.
TEST_F(ClusterTest, TheyLieExactlyWhereRoundingPutsTheHouses) {
    SRPCluster& clusters = BakeClusters(town);
    After(1);
    // Too small a shift to count as a move: the clusters stay in use, yet must land on the same
    // pixels as the houses at their new place, not where they were baked.
    for (const Ref<SceneObject>& house : town->Children()) house->transform->Translate({0.0005f, 0.0005f, 0.0005f});
    const std::string byClusters = Look();
    EXPECT_EQ(CountThings(), 0u);
    clusters.SetEnabled(false);
    EXPECT_EQ(Difference(Look(), byClusters), 0u);
}

TEST_F(ClusterTest, OtherCamerasSeeTheHouses) {
    const Ref<RenderTexture> photo = New<RenderTexture>(RenderTextureDescriptor{.width = 320, .height = 200, .depthBufferBits = 24});
    Camera& second = MakeCameraFor("Untagged", 0, {2, 3, 0}, {0, 3, 10});
    second.clearFlags = camera.clearFlags;
    second.SetTargetTexture(photo.Get());
    const auto look = [&] {
        After(4);
        const auto pixels = photo->OnCard().Read(0, {.width = 320, .height = 200});
        return std::string(reinterpret_cast<const char*>(pixels.data()), pixels.size() * sizeof(pixels[0]));
    };
    const std::string plain = look();
    BakeClusters(town);
    EXPECT_EQ(Difference(look(), plain), 0u);
    // The count goes by the main camera: that one leaves the houses out, while the second camera's
    // picture must still be complete.
    EXPECT_EQ(CountThings(), 0u);
}

TEST_F(ClusterTest, TheirDataMayComeLater) {
    SRPCluster& clusters = BakeClusters(town);
    // Taken out before the first frame, so the component runs for two frames with null data and
    // has to pick them up when they appear.
    const Ref<ClusterData> data = std::exchange(clusters.clusterData, nullptr);
    After(2);
    clusters.clusterData = data;
    After(2);
    EXPECT_EQ(CountThings(), 0u);
}

TEST_F(ClusterTest, SteadyFramesAllocateNothing) {
    BakeClusters(town);
    After(20);
    const size_t before = CountAllocations();
    After(20);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(ClusterTest, OnlyTheLastOneMayWithdraw) {
    SRPCluster& old = BakeClusters(town);
    After(1);
    // Both stand for the same houses now, and the newer takes over; when the older goes, it must
    // not put the houses back, or they would be drawn twice.
    SRPCluster& now = BakeClusters(town); // the next scene, before the old one has gone
    After(2);
    EXPECT_EQ(CountThings(), 0u);
    DestroyNow(old.sceneObject);
    After(2);
    EXPECT_EQ(CountThings(), 0u);
    DestroyNow(now.sceneObject);
    After(1);
    EXPECT_EQ(CountThings(), town->Children().size());
}

TEST_F(ClusterTest, DamagedDataAreAnErrorAndNothingIsDrawn) {
    SRPCluster& clusters = BakeClusters(town);
    const Ref<ClusterData> whole = clusters.clusterData;
    ASSERT_TRUE(whole->IsValid());
    const std::string file = whole->textAsset->GetText();
    const auto expectError = [&](const char* what, auto&& spoil) {
        // The lists belong to this copy and the bytes to a fresh TextAsset, so a spoiled case
        // leaves the whole data as they were for the next.
        const Ref<ClusterData> data = Instantiate(whole);
        data->textAsset = New<TextAsset>();
        std::string bytes = file;
        // Runs before the bytes are handed over, as it may change either them or the lists.
        spoil(*data, bytes);
        data->textAsset->SetBytes(std::as_bytes(std::span(bytes)));
        EXPECT_THROW(data->UnSerialize(), std::runtime_error) << what;
        EXPECT_FALSE(data->IsValid()) << what;
    };
    const auto write = [](std::string& bytes, size_t at, int value) { std::memcpy(&bytes[at], &value, sizeof(value)); };
    // The last count fills bytes 16 to 19: 19 bytes cut it short, 20 leave nothing after it, and
    // the last case lacks a single byte.
    for (const size_t size : {size_t{0}, size_t{19}, size_t{20}, file.size() - 1})
        expectError("cut off", [&](ClusterData&, std::string& bytes) { bytes.resize(size); });
    // 1 << 30 is a positive int, yet times 4 it is 2^32, which a 32-bit product turns into 0.
    for (const size_t at : {12, 16})
        for (const int value : {-1, INT32_MIN, INT32_MAX, 1 << 30})
            expectError("counts", [&](ClusterData&, std::string& bytes) { write(bytes, at, value); });
    expectError("vertices", [&](ClusterData&, std::string& bytes) { write(bytes, 0, INT32_MAX); });
    for (const int value : {-1, INT32_MAX}) {
        expectError("a corner", [&](ClusterData&, std::string& bytes) { write(bytes, 20, value); });
        expectError("an object", [&](ClusterData& data, std::string&) { data.clusterDataCSList[0].objectIndex = value; });
        expectError("a batch", [&](ClusterData& data, std::string&) { data.clusterDataCSList[0].batchIndex = value; });
        expectError("a slot", [&](ClusterData& data, std::string&) { data.clusterDataCSList[0].batchSlot = value; });
        expectError("a batch's place", [&](ClusterData& data, std::string&) { data.clusterBatchList[0].batchIndex = value; });
        expectError("a batch's size", [&](ClusterData& data, std::string&) { data.clusterBatchList[0].batchClusterCount = value; });
        // INT32_MAX becomes 2^31 as a float, one more than an int holds, so the range has to be
        // checked before converting back.
        expectError("an atlas",
                    [&](ClusterData& data, std::string&) { data.clusterBatchList[0].texturePositions[0].x = static_cast<float>(value); });
    }
    expectError("objects", [](ClusterData& data, std::string&) { data.clusterPerObjectDataCSList.pop_back(); });

    const Ref<ClusterData> damaged = New<ClusterData>();
    damaged->textAsset = New<TextAsset>();
    // Unlike UnSerialize, this must not throw: the error goes to the log and the scene runs on.
    damaged->Enable();
    EXPECT_EQ(complaints.size(), 1u) << "which is logged";
    complaints.clear();
    clusters.clusterData = damaged;
    After(3);
    EXPECT_EQ(CountThings(), town->Children().size());
}

} // namespace SrpEngine::Cluster
