/*
 * Compares pictures to show that SRPScene changes how things are drawn but not how they look. One
 * half gives it batches through SetInstances() and holds them against the same things drawn one by
 * one; the other lets it cast shadows through renderers of its own. The usual path is to take a
 * picture of the plain things, call Begin(), which adds the component, and take it again. The
 * scene pointer is null before Begin().
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/Instantiate.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/SRPScene.h"

#include <set>

namespace SrpEngine::Modules {

// Models hangs below Main, so hiding, moving or destroying Main takes the things along with the
// SRPScene on it.
struct SRPSceneTest : ModuleTest {
    const Ref<SceneObject> main = SceneObject::Make("Main"), models = SceneObject::Make("Models", main->transform);
    SRPScene* scene = nullptr;

    SRPSceneTest() {
        camera.transform->SetPosition({0, 6, -6});
        camera.transform->LookAt(Vector3{0, 0, 2});
        camera.backgroundColor = Color::black;
        camera.clearFlags = CameraClearFlags::SolidColor;
        MakeSun({1, -1, 1});
    }

    MeshRenderer& Add(PrimitiveType type, const Vector3& position, const Vector3& scale, const Color& color = Color::white) const {
        SceneObject& thing = MakeThing(type, position, color);
        thing.transform->SetParent(models->transform);
        thing.transform->SetLocalScale(scale);
        return *thing.GetComponent<MeshRenderer>();
    }
    void Begin() {
        scene = main->AddComponent<SRPScene>();
        After(2);
    }
    // The raw bytes are put in a string so that pictures can be compared with == and kept in a
    // set.
    std::string Look(int frames = 2) {
        After(frames);
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return {reinterpret_cast<const char*>(pixels.data()), pixels.size()};
    }
    // Counts bytes, not pixels, and lets a difference of 1 pass as rounding. The casts come before
    // the subtraction because char may be signed: 127 and 128 would then be 255 apart instead of
    // 1. Both pictures must have the same size.
    static int CountDifferent(const std::string& a, const std::string& b) {
        int count = 0;
        for (size_t i = 0; i < a.size(); ++i) count += std::abs(static_cast<uint8_t>(a[i]) - static_cast<uint8_t>(b[i])) > 1;
        return count;
    }
};

TEST_F(SRPSceneTest, BatchesLookLikeTheThingsThatTheyStandFor) {
    RenderSettings& settings = RenderSettings::Active();
    // Left half red, right half green, without blending between them, so a wrong place in the
    // lightmap shows as a wrong colour.
    const Ref<Texture2D> page = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    page->SetPixels(std::vector<Color>{{0.5f, 0, 0, 1}, {0, 0.5f, 0, 1}});
    page->filterMode = FilterMode::Point;
    page->Apply();
    std::vector<MeshRenderer*> things;
    std::vector<InstancingDrawItem> items(4);
    for (int i = 0; i < 240; ++i) {
        const int kind = i % 4; // plain, mirrored, mirrored and two-sided, with baked light
        // Twelve rows of twenty. Thing 47 is in row 2 at x = 7 / 2 - 5 = -1.5 and z = 2 / 2 - 2 =
        // -1; it is of kind 3 and, as 47 % 8 = 7, uses the right half of the page.
        const float x = static_cast<float>(i % 20) / 2 - 5, z = static_cast<float>(i / 20) / 2 - 2;
        // For planes the side serves just to mark the item as mirrored; their scale comes from
        // size.
        const float side = kind == 1 || kind == 2 ? -0.3f : 0.3f, size = kind == 2 ? 0.05f : 0.3f;
        MeshRenderer& thing =
            Add(kind == 2 ? PrimitiveType::Plane : PrimitiveType::Cube, {x, 0, z}, {kind == 2 ? -size : side, size, size});
        thing.transform->SetEulerAngles({kind == 2 ? 120.0f : 0, static_cast<float>(i) * 20, 0});
        InstancingDrawItem& item = items[static_cast<size_t>(kind)];
        // The first thing of a kind gives its mesh and material to the item, and the later ones
        // take that material over, so that one batch can stand for them.
        if (!item.mesh) {
            item = {thing.GetComponent<MeshFilter>()->GetSharedMesh(), thing.GetSharedMaterial(), side < 0, {}, kind == 3 ? 0 : -1, {}};
            item.material->SetFloat("_CullMode", kind == 2 ? 0 : 2);
        }
        thing.SetSharedMaterial(item.material.Get());
        thing.lightmapIndex = item.lightmapIndex;
        thing.lightmapScaleOffset = {0.5f, 1, i % 8 < 4 ? 0.0f : 0.5f, 0};
        item.matrices.push_back(thing.transform->LocalToWorld());
        item.lightmapScaleOffsets.push_back(thing.lightmapScaleOffset);
        things.push_back(&thing);
    }
    const std::string plain = Look();
    settings.lightmaps = {{page}};
    const std::string baked = Look();
    // Makes sure that the lightmap can be seen at all, or the comparisons below would prove
    // nothing.
    EXPECT_GT(CountDifferent(plain, baked), 100);
    settings.ambientSkyColor = Color::red;
    settings.ambientMode = Rendering::AmbientMode::Trilight;
    const std::string red = Look();

    // From here on the batches alone may fill the picture.
    for (MeshRenderer* thing : things) thing->SetEnabled(false);
    const std::string empty = Look();
    Begin();
    scene->SetInstances(items);
    EXPECT_LT(CountDifferent(Look(), red), 20);
    // Stands where the main camera stands while that one turns away. Batches left out for the main
    // camera must still be drawn for this one, and in the very next frame.
    Camera& other = MakeCameraFor("", 0, camera.transform->GetPosition(), {0, 0, 2});
    other.clearFlags = CameraClearFlags::SolidColor;
    other.backgroundColor = Color::black;
    camera.transform->Rotate(Vector3::up, 180);
    EXPECT_LT(CountDifferent(Look(1), red), 20) << "as another camera sees them";
    camera.transform->Rotate(Vector3::up, -180);
    DestroyNow(other.sceneObject);
    // The first frames may still make room; the ten after them are counted.
    const auto countAllocations = [this] {
        After(20);
        const size_t before = CountAllocations();
        After(10);
        return CountAllocations() - before;
    };
    const size_t allocations = countAllocations();
    scene->SetEnabled(false);
    // A steady frame with batches must allocate no more than one without.
    EXPECT_EQ(countAllocations(), allocations);
    scene->SetEnabled(true);
    // SetInstances() is not called again: batches that are already there must follow new light,
    // new lightmaps and the hiding of their scene.
    settings.ambientMode = Rendering::AmbientMode::Skybox;
    EXPECT_LT(CountDifferent(Look(), baked), 20) << "another light from above";
    settings.lightmaps.clear();
    EXPECT_LT(CountDifferent(Look(), plain), 20) << "other lightmaps";
    main->SetActive(false);
    EXPECT_EQ(Look(), empty);
    main->SetActive(true);
    EXPECT_LT(CountDifferent(Look(), plain), 20);
    scene->SetInstances({});
    EXPECT_EQ(Look(), empty);
}

TEST_F(SRPSceneTest, TheLogSaysWhereBatchesAreMissing) {
    Begin();
    // One item without mesh or material.
    scene->SetInstances({{}});
    GPUInstances::Instance().Step();
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    for (int i = 0; i < 3; ++i) GPUInstances::Instance().Step();
    // Four steps, one complaint: it must not come back with each step.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

// A row of posts, each below a lamp of its own: more lamps than single things have room for.
TEST_F(SRPSceneTest, BatchesAreLitAndLeftOutAsThings) {
    InstancingDrawItem item;
    std::vector<MeshRenderer*> posts;
    for (int i = 0; i < 12; ++i) {
        // The posts run from -4.4 to 4.4. Lamps reach 1.5 and stand 0.8 apart, so the light of
        // neighbours mixes, and a lamp missing from the batch changes the picture.
        const float x = static_cast<float>(i) * 0.8f - 4.4f;
        MeshRenderer& post = *posts.emplace_back(&Add(PrimitiveType::Cube, {x, 0, 0}, {0.4f, 1, 0.4f}));
        if (!item.mesh) item.mesh = post.GetComponent<MeshFilter>()->GetSharedMesh(), item.material = post.GetSharedMaterial();
        post.SetSharedMaterial(item.material.Get());
        item.matrices.push_back(post.transform->LocalToWorld());
        item.lightmapScaleOffsets.push_back(post.lightmapScaleOffset);
        Light& lamp = MakeSun(Vector3::forward);
        lamp.type = LightType::Point;
        lamp.range = 1.5f;
        lamp.color = i % 2 ? Color::red : Color::blue;
        lamp.transform->SetPosition({x, 1, -0.5f});
    }
    Begin();
    asset->optimizeSetting->useForwardMidLod = true;
    // Gives the posts the mask and layer of the item before either picture, so both ways are
    // judged by the same rules. It reads item by reference, so the loop below has to set these
    // first.
    const auto look = [&](bool isBatch) {
        for (MeshRenderer* post : posts) {
            post->SetEnabled(!isBatch);
            post->renderingLayerMask = item.renderingLayerMask;
            post->sceneObject->layer = item.layer;
        }
        scene->SetInstances(isBatch ? std::vector{item} : std::vector<InstancingDrawItem>());
        return Look();
    };
    std::set<std::string> pictures;
    constexpr auto forGoodLevels = static_cast<uint32_t>(RenderingLayerMask::DefaultLimitInGQ);
    for (const auto& [level, mask, layer] : {std::tuple{SRPQualityLevel::Perfect, 1u, 0},
                                             {SRPQualityLevel::Good, forGoodLevels, 0},
                                             {SRPQualityLevel::Normal, forGoodLevels, 0},
                                             {SRPQualityLevel::Perfect, 1u, 5}}) {
        asset->quality.qualityLevel = level;
        item.renderingLayerMask = mask, item.layer = layer;
        const std::string plain = look(false);
        EXPECT_LT(CountDifferent(look(true), plain), 20) << mask << " " << layer;
        pictures.insert(plain);
    }
    // If the four settings gave one picture, none of them would have left the posts out and the
    // comparison would say little.
    EXPECT_EQ(pictures.size(), 2u) << "with the posts and without";
}

TEST_F(SRPSceneTest, BatchesAreDrawnByAllPassesThatTheCameraDraws) {
    // Draws one cube, by itself or as a batch of one, and clears both away again so that the next
    // call starts from the empty scene.
    const auto look = [this](const Ref<Material>& material, bool isBatch) {
        MeshRenderer& thing = Add(PrimitiveType::Cube, {0, 1, 0}, {2, 2, 2});
        thing.SetSharedMaterial(material.Get());
        if (isBatch) {
            thing.SetEnabled(false);
            scene->SetInstances({{thing.GetComponent<MeshFilter>()->GetSharedMesh(), material, false, {thing.transform->LocalToWorld()}}});
        }
        const std::string picture = Look();
        scene->SetInstances({});
        DestroyNow(thing.sceneObject);
        return picture;
    };
    Begin();
    const std::string empty = Look();
    for (const char* first : {"Forward", "SRPDefaultUnlit"}) {
        const Ref<Material> rimmed = MakeOwnMaterial({{first, Color::green}, {"Forward", Color::red}});
        // Two empty pictures would be equal as well, so the cube must first be seen.
        EXPECT_NE(look(rimmed, false), empty);
        EXPECT_EQ(look(rimmed, true), look(rimmed, false)) << first;
    }
    const Ref<Material> cheap = MakeOwnMaterial({{"Forward_Mid", Color::green}, {"Forward_Low", Color::red}});
    // The batch has no Forward pass to use. It must look like a single thing that has the same
    // colours in the same order, but in a Forward pass and one without a name.
    EXPECT_EQ(look(cheap, true), look(MakeOwnMaterial({{"Forward", Color::green}, {"", Color::red}}), false));
}

// Shadows of a wall with a hole, of posts and of a mesh of two parts.
struct ProxyTest : SRPSceneTest {
    std::vector<MeshRenderer*> things;
    // Refers into the setting that the ModuleTest constructor made, which has run by the time this
    // member is set.
    SceneSetting& setting = asset->modulesSetting->sceneSetting;

    ProxyTest() {
        UseScreen(128, 128);
        asset->shadow.isSupportShadow = true;
        for (Light* sun : FindObjectsOfType<Light>()) sun->shadows = LightShadows::Hard;
        setting.useRendererProxy = true;
        setting.shadowCasterShader = setting.reflectionShader = Shader::Find("VukStandard");
        // The tests go by place: 0 is the floor, 1 to 5 are the posts from x = -3 to x = 1, then
        // come the wall and, last, the mesh of two parts.
        things = {&Add(PrimitiveType::Plane, {}, {2, 1, 2})};
        for (int i = 0; i < 5; ++i) things.push_back(&Add(PrimitiveType::Cube, {static_cast<float>(i) - 3, 0.5f, 1}, {0.2f, 1, 0.2f}));

        // One half opaque and one clear: with the alpha test on, half of the wall lets light
        // through, which its shadow has to show.
        const Ref<Texture2D> holes = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
        holes->SetPixels(std::vector<Color>{Color::white, Color::clear});
        holes->filterMode = FilterMode::Point;
        holes->Apply();
        things.push_back(&Add(PrimitiveType::Plane, {0, 0.7f, 3}, {0.3f, 1, 0.15f}));
        things.back()->transform->SetEulerAngles({-90, 0, 0});
        Material& cut = *things.back()->GetSharedMaterial();
        cut.SetMainTexture(holes.Get());
        cut.EnableKeyword("ENABLE_ALPHA_TEST");

        things.push_back(&Add(PrimitiveType::Cube, {-2, 0, -1}, {1, 1, 1}));
        const Ref<Mesh> cube = things.back()->GetComponent<MeshFilter>()->GetSharedMesh(), two = New<Mesh>();
        const std::vector<Mesh::Part> parts = {{cube, 0, Matrix4x4::Scale({0.2f, 2, 0.2f})},
                                               {cube, 0, Matrix4x4::TRS({2, 0, 0}, {}, {0.2f, 2, 0.2f})}};
        // The parts are not merged, so the mesh needs two materials, and its shadow has to cover
        // both parts.
        two->CombineMeshes(parts, false);
        things.back()->GetComponent<MeshFilter>()->SetSharedMesh(two.Get());
        const Ref<Material> material = things.back()->GetSharedMaterial();
        things.back()->SetSharedMaterials({material, material});
        for (MeshRenderer* thing : things) thing->renderingLayerMask = 7 | 512;
    }
};

TEST_F(ProxyTest, ShadowsAreThoseOfTheThingsThemselves) {
    const std::string plain = Look();
    Begin();
    EXPECT_EQ(Look(), plain);
    for (const MeshRenderer* thing : things) {
        // The mask is 7 | 512 = 519. While SRPScene is on, bits 2 and 4 are not drawn, which
        // leaves 513; the mask itself stays, so others who read it notice nothing.
        EXPECT_EQ(thing->GetDrawnLayers(), 513u);
        EXPECT_EQ(thing->renderingLayerMask, 7u | 512);
    }
    const Transform* shadows = main->transform->Find("ShadowRenderers");
    ASSERT_TRUE(shadows && main->transform->Find("ReflectionRenderers"));
    EXPECT_EQ(shadows->GetChildCount(), static_cast<int>(things.size()));
    // Things with materials of their own can share one for their shadows.
    EXPECT_EQ(shadows->GetChild(1)->GetComponent<Renderer>()->GetSharedMaterial(),
              shadows->GetChild(2)->GetComponent<Renderer>()->GetSharedMaterial());

    // They follow what others do to the things.
    const auto change = [&](bool isBack) {
        things[1]->forceRenderingOff = !isBack;
        things[2]->SetEnabled(isBack);
        things[3]->sceneObject->SetActive(isBack);
        // Swaps a post's mesh for that of two parts, and later back for that of another post.
        const auto* other = (isBack ? things[5] : things.back())->GetComponent<MeshFilter>();
        things[4]->GetComponent<MeshFilter>()->SetSharedMesh(other->GetSharedMesh());
    };
    change(false);
    const std::string changed = Look();
    scene->SetEnabled(false);
    // With the component off the things cast their own shadows, so an equal picture proves that
    // the changes had reached its renderers.
    EXPECT_EQ(Look(), changed) << "all have their own shadows again";
    EXPECT_GT(CountDifferent(changed, plain), 50);
    for (const MeshRenderer* thing : things) EXPECT_EQ(thing->GetDrawnLayers(), 7u | 512);
    EXPECT_FALSE(main->transform->Find("ShadowRenderers"));
    change(true);
    // Switched on while its object is hidden, the component has to begin when the object is shown.
    main->SetActive(false);
    scene->SetEnabled(true);
    main->SetActive(true);
    EXPECT_EQ(Look(), plain) << "a scene that was hidden";
}

TEST_F(ProxyTest, AThingTakesItsShadowAlongAtOnce) {
    // One frame for each picture, as a second would hide a shadow that lags behind. The copy is
    // made from a thing whose shadow may be drawn by SRPScene, and must still cast one.
    const auto look = [&](float x) {
        main->transform->SetPosition({x, 0, 0});
        things[1]->transform->SetLocalPosition({x, 0.5f, 2});
        things[2]->transform->SetEulerAngles({0, 0, x * 40});
        std::string pictures = Look(1);
        const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(things[3]->sceneObject));
        copy->transform->SetPosition({1, 0.5f, -1});
        pictures += Look(1);
        DestroyNow(copy.Get());
        return pictures;
    };
    const std::string plain = look(0), moved = look(1);
    Begin();
    EXPECT_EQ(look(0), plain);
    EXPECT_EQ(look(1), moved);
    DestroyNow(things[1]->sceneObject);
    DestroyNow(things.back()->sceneObject);
    // The shadows of destroyed things must go in the same frame.
    const std::string without = Look(1);
    scene->SetEnabled(false);
    EXPECT_EQ(Look(1), without);
}

TEST_F(ProxyTest, NothingIsLeftOfThem) {
    const auto count = [] {
        // Objects that nothing holds any more would otherwise still be counted.
        Objects::Sweep();
        return Mesh::StaticType().objects.size() + Material::StaticType().objects.size() + SceneObject::StaticType().objects.size();
    };
    // What the first frames make for themselves has to be there before the count.
    After(2);
    const size_t before = count();
    Begin();
    EXPECT_GT(count(), before);
    DestroyNow(scene);
    After(1);
    EXPECT_EQ(count(), before);
    // Begins again on the same object, then loses a thing and at last the whole tree while
    // running.
    Begin();
    DestroyNow(things[1]->sceneObject);
    After(1);
    DestroyNow(main.Get()); // with all that stands in it
    After(1);
}

} // namespace SrpEngine::Modules
