/*
 * Checks RenderContext::DrawRenderers: which things it draws, with which passes and materials, in
 * what order, in how many draws and with what data for each object. The fixture's shaders append a
 * digit to the number held in a pixel, so the middle of a small float target gives the whole order
 * as one number. Draw is the common path: it sets up camera and target, clears, culls, draws with
 * the fixture's tags and settings, and reads that number. Changes to these members last for later
 * calls within a test. Some tests use other shaders or whole frames and compare colours instead.
 */
#include "engine/graphics/Shader.h"
#include "support/pictures/PictureTest.h"

#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/RenderContext.h"
#include "engine/graphics/renderers/LineRenderer.h"
#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/graphics/scene/ViewChoices.h"
#include "engine/object/text/Format.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "support/AddedScene.h"

namespace Engine {

// Each thing writes a digit behind those that its pixel holds already, so that the picture tells the order.
struct DrawRenderersTest : PictureTest {
    const Ref<RenderTexture> target = New<RenderTexture>(
        RenderTextureDescriptor{.width = 8, .height = 8, .colorFormat = RenderTextureFormat::ARGBFloat, .depthBufferBits = 24});
    // Stands before settings, which takes its address; members are made in the order in which they
    // are declared.
    Camera& camera = MakeCamera({0, 0, -10}, {});
    std::vector<int> tags = {ShaderNames::Id("Forward")}, preferredTags;
    DrawingSettings settings{.camera = &camera};
    RenderContext context;

    DrawRenderersTest() { camera.SetTargetTexture(target.Get()); }

    // Makes one pass for each character, which is both its tag and the digit it writes while
    // _Digit is 0. Red becomes ten times what is there plus the digit, because the alpha of 10
    // scales the old value: 3 and then 4 give 34. This needs a float target, which does not clamp
    // at 1. Depth is not written, so nothing hides what comes later.
    static Ref<Shader> MakeShader(const std::string& passes, int queue = 3000) {
        std::string text = Format("@shader Test/Digits\n@property _Digit float 0\n@queue {0}\n", queue);
        for (const char pass : passes)
            text += Format(R"(@pass {0}
@state blend 1 5 zwrite 0 ztest 8
@vertex
void main() {{ gl_Position = ToClip(ToWorld(Position)); }}
@fragment
uniform float _Digit;
out vec4 color;
void main() {{ color = vec4(_Digit == 0.0 ? float({0}) : _Digit, 0.0, 0.0, 10.0); }}
)",
                           pass - '0');
        return New<Shader>(text);
    }
    static Renderer& Paint(Renderer& renderer, Shader& shader, int digit) {
        const Ref<Material> material = New<Material>(shader);
        material->SetFloat("_Digit", static_cast<float>(digit));
        renderer.SetSharedMaterial(material.Get());
        return renderer;
    }
    // Flat and large enough to cover the middle pixel. The camera stands at z -10, so a smaller z
    // is nearer.
    static Renderer& Make(Shader& shader, int digit, float z) {
        SceneObject& object = MakeThing(PrimitiveType::Cube, {0, 0, z});
        object.transform->SetLocalScale({20, 20, 0.01f});
        return Paint(*object.GetComponent<Renderer>(), shader, digit);
    }
    // A single one, as large.
    static Renderer& MakeParticle(Shader& shader, int digit, float z) {
        auto& system = *SceneObject::Make("Effect")->AddComponent<ParticleSystem>();
        system.transform->SetPosition({0, 0, z});
        // Without speed and radius the one particle stays at the object's centre. Simulate has to
        // run before the draw, since the particle comes into being with the burst at time 0.
        system.main.startSpeed = system.shape.radius = 0;
        system.main.startSize = 20;
        system.emission = {.rateOverTime = 0, .bursts = {{0, 1, 1}}};
        system.Simulate(0.1f);
        return Paint(*system.GetComponent<Renderer>(), shader, digit);
    }
    // What the picture's middle has gathered.
    int Draw(int criteria, const FilteringSettings& filtering = {}, const ViewChoices* choices = nullptr) {
        settings.criteria = criteria;
        settings.tags = {tags, preferredTags};
        context.SetupCameraProperties(camera);
        Device::SetTarget({target.Get(), target.Get()});
        Device::Clear(true, true);
        // The choices have to be in the parameters before culling; DrawRenderers gets them only
        // through the results.
        CullingParameters view = camera.GetCullingParameters();
        view.choices = choices;
        context.DrawRenderers(CullingResults::Cull(view), settings, filtering);
        return Maths::RoundToInt(target->OnCard().Read(0, {.x = 4, .y = 4})[0].r);
    }
};

TEST_F(DrawRenderersTest, ThingsAreDrawnInOrder) {
    tags = {ShaderNames::Id("1")};
    const Ref<Shader> shader = MakeShader("1"), early = MakeShader("1", 2900);
    Make(*shader, 1, 3);
    Make(*shader, 2, 5);
    Make(*shader, 3, 1).sortingOrder = -1;
    Make(*early, 4, 4);
    MakeParticle(*shader, 5, 2);
    // Joining may save draws but must not change the order, so both ways have to give the same
    // numbers.
    for (const bool joins : {false, true}) {
        settings.enableInstancing = joins;
        // Sorting order goes first and puts 3 in front, then the queue with 4, then distance with
        // 2, 1 and 5 at z 5, 3 and 2. The next line sorts by distance alone.
        EXPECT_EQ(Draw(SortingCriteria::Transparent), 34215);
        EXPECT_EQ(Draw(SortingCriteria::BackToFront), 24153);
        EXPECT_EQ(Draw(SortingCriteria::RenderQueue | SortingCriteria::FrontToBack), 43125) << "by where they end; the last is the largest";
        EXPECT_EQ(Draw(0), 12345) << "in their own order";
        EXPECT_EQ(Draw(0, {.queueMax = 2950}), 4);
    }
}

TEST_F(DrawRenderersTest, PassesFollowTheListOfTags) {
    const Ref<Shader> shells = MakeShader("12345");
    Make(*shells, 0, 1), Make(*shells, 0, 2);
    for (const char* tag : {"4", "2", "5"}) tags.push_back(ShaderNames::Id(tag));
    for (const bool joins : {false, true}) {
        settings.enableInstancing = joins;
        // Forward matches no pass here. The digits follow the list 4, 2, 5 and not the shader's 1
        // to 5, and the far thing's passes come before those of the near one.
        EXPECT_EQ(Draw(SortingCriteria::Transparent), 425425) << "the far one first, each from inside out";
    }
    const Ref<Material> other = New<Material>(*MakeShader("78"));
    settings.overrideMaterial = other.Get();
    // Pass 1, counted from 0, is the one that writes 8. It stands in for all passes of a thing
    // together, so the two things give two digits and not six. With no tags left nothing is drawn,
    // override or not.
    settings.overridePass = 1;
    EXPECT_EQ(Draw(SortingCriteria::Transparent), 88);
    tags.clear();
    EXPECT_EQ(Draw(SortingCriteria::Transparent), 0);
}

TEST_F(DrawRenderersTest, ShadersWithoutABetterPassAreDrawnByTheirOwn) {
    const auto ids = [](std::initializer_list<const char*> names) {
        std::vector<int> found;
        for (const char* name : names) found.push_back(ShaderNames::Id(name));
        return found;
    };
    // The tag 1 is listed twice but must be drawn once. "213" gives 32, as the preferred 3 takes
    // the place of 1 and 2 still follows; "1234" gives 42, as 4 stands before 3 in the preferred
    // list.
    tags = ids({"1", "2", "1"}), preferredTags = ids({"4", "3"});
    struct Case {
        const char* passes;
        int drawn, depthOfTransparent;
    };
    for (const Case& c : {Case{"12", 12, 0}, {"21", 12, 0}, {"2", 2, 0}, {"213", 32, 3}, {"1234", 42, 4}, {"5", 0, 0}}) {
        // Only the case with a 4 gets the lower queue. For depth it draws as usual, while those in
        // queue 3000 draw just a preferred pass, or nothing if they have none.
        const int queue = c.depthOfTransparent == 4 ? 2000 : 3000;
        SceneObject& thing = *Make(*MakeShader(c.passes, queue), 0, 1).sceneObject;
        settings.isForDepth = false;
        EXPECT_EQ(Draw(0), c.drawn) << c.passes;
        settings.isForDepth = true;
        EXPECT_EQ(Draw(0), queue == 3000 ? c.depthOfTransparent : c.drawn) << c.passes;
        DestroyNow(&thing);
    }
}

TEST_F(DrawRenderersTest, SlotsSubMeshesAndMasks) {
    tags = {ShaderNames::Id("1")};
    const Ref<Shader> shader = MakeShader("1");
    Renderer& thing = Make(*shader, 1, 1);
    Mesh& mesh = *thing.GetComponent<MeshFilter>()->GetMesh();
    mesh.SetSubMeshCount(2);
    mesh.SetTriangles(mesh.GetIndices(0), 1);
    const auto paint = [&](int digit) {
        const Ref<Material> material = New<Material>(*shader);
        material->SetFloat("_Digit", static_cast<float>(digit));
        return material;
    };
    thing.SetSharedMaterials({paint(1), paint(2), nullptr, paint(4)});
    // Slots 0 and 1 take their own sub-mesh, slot 2 has no material and is skipped, and slot 3
    // draws the last sub-mesh once more. With a single material the second sub-mesh is not drawn
    // at all.
    EXPECT_EQ(Draw(0), 124) << "the last sub-mesh serves further slots";
    thing.SetSharedMaterials({paint(1)});
    EXPECT_EQ(Draw(0), 1);
    // 6 holds the bits 2 and 4, so it misses a filter of 1 and meets one of 4. layerMask looks at
    // the object's layer instead, here 0, which a mask of 2 leaves out.
    thing.renderingLayerMask = 6;
    EXPECT_EQ(Draw(0, {.renderingLayerMask = 1}), 0);
    EXPECT_EQ(Draw(0, {.renderingLayerMask = 4}), 1);
    EXPECT_EQ(Draw(0, {.layerMask = 2}), 0);
}

TEST_F(DrawRenderersTest, WhatIsDecidedForAViewHoldsForItAlone) {
    tags = {ShaderNames::Id("1")};
    const Ref<Shader> shader = MakeShader("1");
    Renderer &plain = Make(*shader, 1, 3), &reduced = Make(*shader, 2, 2), &far = Make(*shader, 3, 1);
    const Ref<Mesh> empty = New<Mesh>();
    const Ref<Material> cheaper = New<Material>(*far.GetSharedMaterial());
    cheaper->SetFloat("_Digit", 9);
    ViewChoices choices;
    choices.For(reduced).mesh = empty;
    choices.For(far).material = cheaper;
    EXPECT_EQ(Draw(0, {}, &choices), 19);
    // Takes far off bit 1 and puts it on bit 4 for this view alone: filtering by 1 leaves just
    // plain, and by 4 just far.
    choices.For(far).withoutLayers = 1;
    choices.For(far).withLayers = 4;
    EXPECT_EQ(Draw(0, {.renderingLayerMask = 1}, &choices), 1);
    EXPECT_EQ(Draw(0, {.renderingLayerMask = 4}, &choices), 9);
    EXPECT_EQ(Draw(0), 123);

    plain.replacedLayers = 1;
    EXPECT_EQ(Draw(0), 23) << "in every view";
    Instantiate(plain.sceneObject); // a copy knows nothing of it

    far.SetEnabled(false); // another one takes its place
    Make(*shader, 5, 0);
    // Null gives the renderer its own mesh back, unlike an empty mesh, which draws nothing. 125 is
    // the copy of plain, then reduced, then the new thing, whose 5 shows that the choice made for
    // far has not passed to it.
    choices.For(reduced).mesh = nullptr;
    EXPECT_EQ(Draw(SortingCriteria::BackToFront, {}, &choices), 125);
}

TEST_F(DrawRenderersTest, OwnMaterialsAreCopies) {
    Renderer &first = Make(*MakeShader("1"), 1, 1), &second = Make(*MakeShader("1"), 2, 1);
    const Ref<Material> shared = first.GetSharedMaterial();
    second.SetSharedMaterial(shared.Get());
    Material* own = second.GetMaterial();
    EXPECT_EQ(own->name, shared->name + " (Instance)");
    EXPECT_EQ(second.GetMaterial(), own) << "copied once";
    EXPECT_EQ(second.GetSharedMaterial(), own);
    EXPECT_EQ(first.GetSharedMaterial(), shared.Get());
    second.SetMaterial(shared.Get());
    EXPECT_EQ(second.GetMaterial(), shared.Get()) << "what is assigned is its own";

    // Where one was may be another one later.
    second.SetMaterial(New<Material>(*shared).Get());
    second.SetSharedMaterial(nullptr);
    // The dropped material is destroyed here, which may free its address for next. Ownership must
    // not be judged by that address alone, or GetMaterial would give out the shared material
    // instead of a copy.
    Objects::Sweep();
    const Ref<Material> next = New<Material>(*shared);
    second.SetSharedMaterial(next.Get());
    EXPECT_FALSE(second.GetMaterial() == next.Get());
}

// Shows front faces green, back faces red.
TEST_F(DrawRenderersTest, ThingsWithEqualValuesOfTheirOwnAreOneDraw) {
    tags = {ShaderNames::Id("1")};
    settings.enableInstancing = true;
    const Ref<Shader> shader = MakeShader("1");
    std::array<Renderer*, 4> things;
    for (size_t i = 0; i < things.size(); ++i) {
        things[i] = &Make(*shader, 1, static_cast<float>(i));
        things[i]->SetSharedMaterial(things[0]->GetSharedMaterial());
    }
    // Each call sets a fresh block, so values from an earlier call are gone: the third picture is
    // 1111 again since _Digit then comes from the material.
    const auto give = [&](size_t thing, PropertyName name, std::initializer_list<float> numbers) {
        PropertyBlock block;
        block.SetFloatArray(name, std::vector(numbers));
        things[thing]->SetPropertyBlock(&block);
    };
    const auto countDraws = [&](int picture) {
        const auto before = Device::figures.draws;
        EXPECT_EQ(Draw(SortingCriteria::BackToFront), picture);
        return Device::figures.draws - before;
    };
    EXPECT_EQ(countDraws(1111), 1u);
    for (size_t i = 0; i < things.size(); ++i) give(i, "_Digit", {i < 2 ? 3.0f : 4.0f});
    // Drawn from z 3 down to 0, things 3 and 2 share the value 4, then 1 and 0 the value 3, which
    // makes two runs of equal values.
    EXPECT_EQ(countDraws(4433), 2u);
    for (size_t i = 0; i < things.size(); ++i) give(i, "LightmapST", {1, 1, 0, 0, 2, 2, 0, 0});
    // Though all four blocks are equal, an array of two vectors under this name keeps the things
    // apart.
    EXPECT_EQ(countDraws(1111), 4u) << "the first element is each thing's own";
}

TEST_F(DrawRenderersTest, NeighbouringParticleSystemsOfAMaterialAreOneDraw) {
    tags = {ShaderNames::Id("1")};
    settings.enableInstancing = true;
    const Ref<Shader> shader = MakeShader("1");
    Renderer& first = MakeParticle(*shader, 1, 3);
    for (const float z : {1.0f, 4.0f, 2.0f}) MakeParticle(*shader, 1, z).SetSharedMaterial(first.GetSharedMaterial());
    const auto countDraws = [&](int picture) {
        const auto before = Device::figures.draws;
        EXPECT_EQ(Draw(SortingCriteria::Transparent), picture);
        return Device::figures.draws - before;
    };
    EXPECT_EQ(countDraws(1111), 1u);
    // At 2.5 it comes between the particles at 3 and 2, which splits them into two runs with the
    // cube's own draw in the middle.
    Make(*shader, 2, 2.5f);
    EXPECT_EQ(countDraws(11211), 3u) << "what stands among them stays there";
}

TEST_F(DrawRenderersTest, MirroredThingsAndViewsKeepTheirFaces) {
    const Ref<Shader> faces = New<Shader>(R"(@shader Test/Faces
@pass Forward
@state cull 0
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
out vec4 color;
void main() { color = gl_FrontFacing ? vec4(0.0, 1.0, 0.0, 1.0) : vec4(1.0, 0.0, 0.0, 1.0); }
)");
    // A negative scale reverses the winding of the triangles. With cull 0 both sides are drawn, so
    // a wrong winding would show as red and not as a gap.
    Make(*faces, 0, 0).transform->SetLocalScale({-4, 4, 4});
    Draw(0);
    EXPECT_EQ(Pixel(*target, 4, 4), (Color32{0, 255, 0, 255}));
    // Draw would set the camera's own matrices again, so the mirrored view is drawn by hand. It
    // reverses the winding once more, for which SetInvertCulling has to make up; the tags are
    // those that Draw left in settings.
    Device::SetViewProjection(Matrix4x4::Scale({-1, 1, 1}) * camera.GetWorldToCameraMatrix(), camera.GetProjectionMatrix());
    Device::SetInvertCulling(true);
    Device::Clear(true, true);
    context.DrawRenderers(CullingResults::Cull(camera.GetCullingParameters()), settings, {});
    EXPECT_EQ(Pixel(*target, 4, 4), (Color32{0, 255, 0, 255}));
}

TEST_F(DrawRenderersTest, APassOfDepthChangesNothing) {
    const Ref<RenderTexture> picture = New<RenderTexture>(RenderTextureDescriptor{.width = 128, .height = 128, .depthBufferBits = 24});
    camera.SetTargetTexture(picture.Get());
    MakeSun({1, -1, 1});
    for (int i = 0; i < 6; ++i) {
        SceneObject& object =
            MakeThing(i % 2 ? PrimitiveType::Cube : PrimitiveType::Capsule, {0.4f * static_cast<float>(i) - 1, 0.1f, 0}, Color::white);
        object.transform->SetEulerAngles({static_cast<float>(17 * i), static_cast<float>(31 * i), 5});
        object.transform->SetLocalScale({3, 2.5f, 1.7f});
    }
    // Draws the forward passes alone or after a pass of depth. In the second way a fragment passes
    // only where its depth equals the stored one, so both passes have to compute positions exactly
    // alike or holes appear.
    const auto draw = [&](bool hasDepthPass) {
        settings.criteria = SortingCriteria::Opaque;
        const CullingResults results = CullingResults::Cull(camera.GetCullingParameters());
        const int depthOnly[] = {ShaderNames::Id("DepthOnly")}, forward[] = {ShaderNames::Id("Forward")};
        context.SetupCameraProperties(camera);
        Device::SetTarget({picture.Get(), picture.Get()});
        Device::Clear(true, true);
        settings.tags = depthOnly;
        if (hasDepthPass) context.DrawRenderers(results, settings, {});
        settings.tags = forward;
        const RenderStateBlock equal{.mask = RenderStateBlock::Depth, .depthWrite = false, .depthTest = 3};
        context.DrawRenderers(results, settings, {}, hasDepthPass ? equal : RenderStateBlock());
        return picture->OnCard().Read(0, {.width = 128, .height = 128});
    };
    const auto direct = draw(false), after = draw(true);
    EXPECT_TRUE(std::ranges::equal(direct, after, [](const Color& a, const Color& b) { return std::memcmp(&a, &b, sizeof(a)) == 0; }));
    // Two blank pictures would be equal as well, so over 1000 of the 16384 pixels have to be
    // covered.
    EXPECT_GT(std::ranges::count_if(direct, [](const Color& color) { return color.a > 0; }), 1000);
}

// Light, lightmap, lamps and mirrored surroundings reach each object as its own.
TEST_F(DrawRenderersTest, ObjectsKnowTheirSurroundings) {
    // Red is the light, green the lightmap's offset or -1 without a lightmap. Blue and alpha show
    // LightData: blue falls to 0 when the lamp moves out of reach, alpha when the sun excludes the
    // thing's layer.
    const Ref<Shader> shader = New<Shader>(R"(@shader Test/Surroundings
@pass Forward
@keywords LIGHTMAP_ON
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
uniform sampler2D Lightmap;
out vec4 color;
void main() {
#ifdef LIGHTMAP_ON
    color = vec4(texture(Lightmap, vec2(0.5)).r, LightmapST.z, LightData.yz);
#else
    color = vec4(AmbientLight(vec3(0.0, 1.0, 0.0)).r, -1.0, LightData.yz);
#endif
}
)");
    RenderSettings& scene = RenderSettings::Active();
    const Ref<Texture2D> lightmap = New<Texture2D>(1, 1);
    lightmap->SetPixels(std::vector{Color{0.6f, 0, 0, 1}});
    lightmap->Apply();
    scene.lightmaps = {{}, {lightmap}};
    scene.ambientMode = Rendering::AmbientMode::Flat;
    scene.ambientSkyColor = {0.25f, 0, 0, 1};
    Renderer& thing = Make(*shader, 0, 0);
    Light& lamp = MakeSun(Vector3::forward);
    lamp.type = LightType::Point;
    settings.perObjectData = PerObjectData::LightProbe | PerObjectData::Lightmaps | PerObjectData::LightData;
    const auto shown = [&] {
        Draw(0);
        return target->OnCard().Read(0, {.x = 4, .y = 4})[0];
    };
    EXPECT_EQ(shown(), Color(0.25f, -1, 1, 1));
    thing.lightmapIndex = 1;
    thing.lightmapScaleOffset = {1, 1, 0.5f, 0};
    lamp.transform->SetPosition({0, 0, 40});
    EXPECT_EQ(shown(), Color(0.6f, 0.5f, 0, 1));
    thing.lightmapIndex = 5;
    EXPECT_EQ(shown().g, -1) << "there is no such lightmap";
    MakeSun(Vector3::forward).cullingMask = 1 << 7;
    EXPECT_EQ(shown().a, 0) << "the sun is for others";

    const Ref<Texture2D> another = New<Texture2D>(1, 1);
    another->SetPixels(std::vector{Color{0.2f, 0, 0, 1}});
    another->Apply();
    const Ref<RenderSettings> beside = New<RenderSettings>();
    beside->lightmaps = {{}, {another}};
    thing.lightmapIndex = 1;
    // The copy takes over the disabled state and is enabled once it stands in the other scene, so
    // only one of the two fills the pixel at a time.
    thing.SetEnabled(false);
    const Ref<SceneObject> copy = static_cast<SceneObject*>(Instantiate(thing.sceneObject).Get()); // in the same place
    const Ref<SceneObject> root = New<SceneObject>("Root");
    const Scene other = AddScene("Beside", {root}, beside);
    copy->transform->SetParent(root->transform);
    copy->GetComponent<Renderer>()->SetEnabled(true);
    EXPECT_NEAR(shown().r, 0.2f, 0.01f) << "its own scene's";
    thing.SetEnabled(true), copy->SetActive(false);
    EXPECT_NEAR(shown().r, 0.6f, 0.01f);
    SceneManager::UnloadSceneAsync(other);
    SceneManager::UnloadWaiting();

    thing.lightmapIndex = -1;
    for (const float brightness : {1.0f, 2.0f}) {
        // Positions and probes go by the same index: brightness 1 stands at x -1 and brightness 2
        // at x 1, so the middle gets 1.5.
        scene.lightProbes.positions.push_back({2 * brightness - 3, 0, 0});
        scene.lightProbes.probes.push_back(LightProbe::TriLight({brightness, 0, 0, 1}, {brightness, 0, 0, 1}, {brightness, 0, 0, 1}));
    }
    EXPECT_NEAR(shown().r, 1.5f, 1e-3f) << "in the middle";
    thing.transform->SetPosition({1, 0, 0});
    EXPECT_NEAR(shown().r, 2, 1e-3f);
    thing.lightProbeUsage = Rendering::LightProbeUsage::Off;
    EXPECT_EQ(shown().r, 0.25f);
}

// A smooth metal shows the scene's reflection, near a probe's border some of both.
TEST_F(DrawRenderersTest, ReflectionsOfTheSceneAndOfProbes) {
    const auto surroundings = [](uint8_t red, uint8_t green) {
        const Ref<Cubemap> cube = New<Cubemap>();
        cube->width = cube->height = 1;
        const std::vector<Color32> faces(6, {red, green, 0, 255});
        cube->SetRawTextureData(std::as_bytes(std::span(faces)));
        return cube;
    };
    SceneObject& mirror = MakeThing(PrimitiveType::Cube, {});
    mirror.transform->SetLocalScale({9, 9, 1});
    for (const char* name : {"_Metallic", "_Smoothness"}) MaterialOf(mirror).SetFloat(name, 1);
    settings.perObjectData = PerObjectData::ReflectionProbes;
    RenderSettings& scene = RenderSettings::Active();
    scene.ambientMode = Rendering::AmbientMode::Flat;
    scene.ambientSkyColor = Color::black;
    const auto shown = [&] {
        Frame::Run();
        return Color32(target->OnCard().Read(0, {.x = 4, .y = 4})[0]);
    };
    EXPECT_EQ(shown(), (Color32{0, 0, 0, 255}));
    scene.customReflection = surroundings(255, 0);
    EXPECT_EQ(shown(), (Color32{0, 0, 0, 255})) << "the sky's counts";
    scene.defaultReflectionMode = Rendering::DefaultReflectionMode::Custom;
    EXPECT_EQ(shown(), (Color32{255, 0, 0, 255}));
    auto& probe = *SceneObject::Make("Probe")->AddComponent<ReflectionProbe>();
    probe.texture = surroundings(0, 255);
    EXPECT_EQ(shown(), (Color32{0, 255, 0, 255}));
    // The narrower box blends probe and scene by halves. Half of full light is 188 and not 128 in
    // sRGB, so the mixing has to be done in linear light.
    probe.size.x = 1;
    EXPECT_EQ(shown(), (Color32{188, 188, 0, 255})) << "half of the light of each";
}

TEST_F(DrawRenderersTest, LinesAndSpritesFaceTheirWay) {
    const Ref<Shader> shader = New<Shader>(R"(@shader Test/Painted
@queue 3000
@pass Forward
@state cull 0 blend 5 10
@vertex
out vec4 tint;
out vec2 uv;
void main() { tint = Color; uv = UV0.xy; gl_Position = ToClip(ToWorld(Position)); }
@fragment
in vec4 tint;
in vec2 uv;
uniform sampler2D _MainTex;
out vec4 color;
void main() { color = tint * texture(_MainTex, uv); }
)");
    const Ref<Material> material = New<Material>(*shader);
    auto& line = *SceneObject::Make("Line")->AddComponent<LineRenderer>();
    line.SetSharedMaterial(material.Get());
    line.SetPositionCount(2);
    line.SetPosition(0, {-5, -3, 0}), line.SetPosition(1, {5, -3, 0});
    line.startWidth = line.endWidth = 4;
    line.startColor = Color::red, line.endColor = Color::green;
    const Ref<Texture2D> texture = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    texture->SetPixels(std::vector{Color::blue, Color::white});
    texture->filterMode = FilterMode::Point;
    texture->Apply();
    auto& sprite = *SceneObject::Make("Sprite")->AddComponent<SpriteRenderer>();
    sprite.SetSharedMaterial(material.Get());
    // One texel at 0.25 texels to a unit makes a square of 4 units. Its pivot at the bottom middle
    // puts it above y 0, which is why row 5 is blue and row 3 is not.
    sprite.SetSprite(Sprite::Create(texture.Get(), {0, 0, 1, 1}, {0.5f, 0}, 0.25f).Get());
    Draw(SortingCriteria::Transparent);
    const auto pixel = [&](int x, int y) -> Color32 { return target->OnCard().Read(0, {.x = x, .y = y})[0]; };
    EXPECT_GT(pixel(1, 1).r, 180);
    EXPECT_GT(pixel(6, 1).g, 180);
    EXPECT_EQ(pixel(4, 5), (Color32{0, 0, 255, 255})) << "above its pivot";
    EXPECT_EQ(pixel(4, 3).b, 0);
    line.SetPosition(0, {-5, 0, 0}), line.SetPosition(1, {5, 0, 0});
    // The line now faces along its transform's forward axis. While that is z the full width shows;
    // turned upwards, the line lies flat and must not reach the pixel.
    line.alignment = LineAlignment::TransformZ;
    Draw(SortingCriteria::Transparent);
    EXPECT_GT(pixel(1, 4).r, 180);
    line.transform->SetForward(Vector3::up);
    Draw(SortingCriteria::Transparent);
    EXPECT_EQ(pixel(1, 4).r, 0) << "seen from its edge";
}

} // namespace Engine
