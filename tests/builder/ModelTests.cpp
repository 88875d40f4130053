/*
 * Builds small glTF models and checks the objects, meshes, materials, bones and clips that come
 * out. ModelText gathers the JSON and the binary data, and ModelTest fills it with a little tree.
 * A test changes parts of that by their numbers, lets Finish turn it into the text of a file, and
 * then calls Build and loads the result from the bundle main. Much of what is expected follows
 * from the change of hand, in which x is negated.
 */
#include "builder/ProjectFolder.h"
#include "engine/animation/Rig.h"
#include "engine/data/Base64.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/scene/Instantiate.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using nlohmann::json;

namespace {

// Writes glTF files of which a test needs to know only what it is about.
class ModelText {
public:
    // Node 0 is the root of the scene, so nodes that a test adds are hung below it.
    json content = {{"asset", {{"version", "2.0"}}}, {"scenes", {{{"nodes", {0}}}}}};

    // An accessor of floats, or of indices.
    int Add(const char* type, size_t count, const std::vector<float>& numbers) {
        // In glTF 5126 means floats and 5123, below, unsigned shorts. The count is of elements:
        // three VEC3 take nine numbers.
        return Add(type, 5126, count, numbers.data(), 4 * numbers.size());
    }
    int Add(const std::vector<uint16_t>& indices) { return Add("SCALAR", 5123, indices.size(), indices.data(), 2 * indices.size()); }

    std::string Finish() {
        // Replaced on each call, so a test can change content and finish again.
        content["buffers"] = {{{"byteLength", bytes.size()}, {"uri", "data:application/octet-stream;base64," + Base64::Encode(bytes)}}};
        return content.dump();
    }

private:
    std::string bytes;

    int Add(const char* type, int kind, size_t count, const void* data, size_t size) {
        // Floats must start at multiples of 4. After 60 bytes of positions and uvs, the 6 of the
        // indices end at 66, and the next accessor starts at 68. The padding has to come before
        // the offset is noted, and the data after it.
        bytes.resize((bytes.size() + 3) / 4 * 4);
        // View and accessor are added together, so one number serves both. A list that does not
        // exist yet has size 0.
        const int number = static_cast<int>(content["accessors"].size());
        content["bufferViews"].push_back({{"buffer", 0}, {"byteOffset", bytes.size()}, {"byteLength", size}});
        content["accessors"].push_back({{"bufferView", number}, {"componentType", kind}, {"count", count}, {"type", type}});
        bytes.append(static_cast<const char*>(data), size);
        return number;
    }
};

struct ModelTest : ProjectFolder {
    ModelText model;

    ModelTest() {
        Write("assets/folder.import", R"({ "bundle": "main" })");
        Write("assets/shaders/scene/Standard.shader",
              "@shader VukStandard\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n");
        // One triangle, counterclockwise as seen from +z. Its accessors get the numbers 0, 1 and
        // 2, and DamagedModelsAreReported relies on these.
        const int positions = model.Add("VEC3", 3, {0, 0, 0, 1, 0, 0, 0, 1, 0}), uvs = model.Add("VEC2", 3, {0, 0, 1, 0, 0, 1});
        const int triangle = model.Add({0, 1, 2});
        const json surface = {{"attributes", {{"POSITION", positions}, {"TEXCOORD_0", uvs}}}, {"indices", triangle}, {"material", 0}};
        json other = surface;
        other["material"] = 1;
        model.content["meshes"] = {{{"name", "Tree"}, {"primitives", {surface, other}}},
                                   {{"name", "Tree_LOD1"}, {"primitives", {surface}}}};
        model.content["materials"] = {{{"name", "Bark"}},
                                      {{"name", "Leaf"},
                                       {"alphaMode", "MASK"},
                                       {"doubleSided", true},
                                       {"pbrMetallicRoughness", {{"baseColorFactor", {0, 0.214041, 1, 1}}, {"roughnessFactor", 0.25}}}}};
        // Tests change these nodes by their numbers, 0 to 2, so the order matters. The rotation is
        // a quarter turn about y.
        model.content["nodes"] = {
            {{"name", "Root"}, {"translation", {1, 2, 3}}, {"rotation", {0, 0.7071068, 0, 0.7071068}}, {"children", {1, 2}}},
            {{"name", "Trunk"}, {"mesh", 0}},
            {{"name", "Far"}, {"mesh", 1}}};
    }
};

TEST_F(ModelTest, ModelsTurnToOurHand) {
    Write("assets/tree.gltf", model.Finish());
    ASSERT_TRUE(Build()) << mistakes;
    const auto tree = Load<SceneObject>("main", "tree");
    ASSERT_TRUE(tree);
    const Transform* root = tree->transform->Find("Root");
    ASSERT_TRUE(root);
    EXPECT_EQ(root->GetLocalPosition(), Vector3(-1, 2, 3));
    EXPECT_EQ(root->GetForward(), Vector3::left) << "what turned right turns left";
    EXPECT_FALSE(root->Find("Far")) << "a reduced level";

    const Mesh* mesh = root->Find("Trunk")->GetComponent<MeshFilter>()->GetSharedMesh();
    EXPECT_EQ(mesh->name, "Tree");
    EXPECT_EQ(mesh->GetVertices(), (std::vector<Vector3>{{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}})) << "shared by both surfaces";
    // Mirroring alone would turn the triangles inside out, so 0 1 2 becomes 0 2 1, once for each
    // surface.
    EXPECT_EQ(mesh->GetTriangles(), (std::vector{0, 2, 1, 0, 2, 1}));
    // v counts from the other edge: the third vertex had (0, 1).
    EXPECT_EQ(mesh->Get<Vector2>(VertexInput::UV0)[2], Vector2::zero);
    // It was seen from +z, and still is; u runs along -x, v upwards in the picture.
    EXPECT_EQ(mesh->Get<Vector3>(VertexInput::Normal)[0], Vector3::forward);
    EXPECT_EQ(mesh->Get<Vector4>(VertexInput::Tangent)[0], Vector4(-1, 0, 0, 1));
    EXPECT_EQ(mesh->GetBounds(), Bounds::FromMinMax({-1, 0, 0}, {0, 1, 0}));
}

TEST_F(ModelTest, MaterialsBecomeOurs) {
    // glTF takes roughness from green and metal from blue, here 0 and 200.
    std::vector<Pixel> pixels = {{10, 0, 200, 255}};
    WritePicture("assets/very rough.png", 1, pixels);
    const std::string picture = Files::Read(folder / "assets/very rough.png");
    model.content["images"] = {{{"name", "Rough"}, {"uri", "data:image/png;base64," + Base64::Encode(picture)}},
                               {{"uri", "very%20rough.png"}}};
    model.content["textures"] = {{{"source", 0}}, {{"source", 1}}};
    // update adds to the factors from the fixture; an assignment would lose them.
    model.content["materials"][1]["pbrMetallicRoughness"].update(
        {{"baseColorTexture", {{"index", 1}}}, {"metallicRoughnessTexture", {{"index", 0}}}});
    Write("assets/tree.gltf", model.Finish());
    Write("assets/bark.material", R"({ "Material": { "shader": "shaders/scene/Standard.shader", "values": { "_Color": [1, 0.5, 0] } } })");
    // Bark comes from a file of its own, while Leaf has no entry and is made from the model.
    Write("assets/tree.gltf.import", R"({ "materials": { "Bark": "bark.material" }, "MeshRenderer": { "shadowCastingMode": "Off" } })");
    ASSERT_TRUE(Build()) << mistakes;
    const auto& renderer = *Load<SceneObject>("main", "tree")->GetComponentInChildren<MeshRenderer>(true);
    EXPECT_FALSE(renderer.CastsShadows());
    const auto& materials = renderer.GetSharedMaterials();
    ASSERT_EQ(materials.size(), 2u);
    EXPECT_EQ(materials[0], Load<Material>("main", "bark"));
    EXPECT_EQ(materials[0]->GetColor(), (Color{1, 0.5f, 0, 1}));
    const Material& leaf = *materials[1];
    EXPECT_EQ(leaf.GetShader()->name, "VukStandard");
    // The queue and the keyword come from the alphaMode MASK, the _CullMode of 0 from doubleSided.
    EXPECT_EQ(leaf.GetRenderQueue(), 2450);
    EXPECT_TRUE(leaf.IsKeywordEnabled("ENABLE_ALPHA_TEST"));
    // The factor 0.214041 is linear light, which is 0.5 in sRGB.
    EXPECT_NEAR(leaf.GetColor().g, 0.5f, 1e-3f) << "as a picture colour";
    EXPECT_EQ(leaf.GetFloat("_CullMode"), 0);
    EXPECT_EQ(leaf.GetMainTexture(), Load<Texture2D>("main", "very rough").Get()) << "a file beside it";
    auto& mask = static_cast<Texture2D&>(*leaf.GetTexture("_MaskMap"));
    const std::span<const std::byte> pixel = mask.GetRawTextureData();
    // Red takes the metal, 200, and alpha the smoothness: 1 - 0 * 0.25 is 1, stored as 255.
    EXPECT_EQ(static_cast<int>(pixel[0]) * 1000 + static_cast<int>(pixel[3]), 200 * 1000 + 255) << "metal, smooth";
}

TEST_F(ModelTest, FiguresKeepTheirBones) {
    // These are places in the joints of the skin, not nodes. The first vertex hangs on 0 and 1,
    // the second on 1, the third on 0.
    const int joints = model.Add("VEC4", 3, std::vector<float>{0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0});
    const int weights = model.Add("VEC4", 3, std::vector<float>{0.25f, 0.75f, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0});
    // Written column after column, so the shift is in the last four numbers: 5 along x for the
    // first joint, 6 along y for the second.
    const int poses = model.Add(
        "MAT4", 2, std::vector<float>{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 0, 0, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 6, 0, 1});
    model.content["meshes"][0]["primitives"][0]["attributes"].update({{"JOINTS_0", joints}, {"WEIGHTS_0", weights}});
    model.content["meshes"][0]["primitives"].erase(1);
    // Bone 0 is node 0 and bone 1 is node 2; the bones of the renderer keep this order.
    model.content["skins"] = {{{"joints", {0, 2}}, {"inverseBindMatrices", poses}}};
    model.content["nodes"][1]["skin"] = 0;
    model.content["nodes"][2] = {{"name", "Trunk"}}; // the same name as its sibling's
    model.content["nodes"].push_back({{"name", "Far"}, {"mesh", 1}, {"skin", 0}});
    model.content["nodes"][0]["children"].push_back(3);
    Write("assets/figure.gltf", model.Finish());
    Write("assets/guard.prefab", R"({ "prefab": "figure.gltf", "name": "Guard" })");
    ASSERT_TRUE(Build()) << mistakes;
    // The prefab made from the model must point to bones among its own transforms, not to those of
    // the figure.
    for (const char* name : {"figure", "guard"}) {
        const auto figure = Load<SceneObject>("main", name);
        const auto& renderer = *figure->GetComponentInChildren<SkinnedMeshRenderer>(true);
        ASSERT_EQ(renderer.bones.size(), 2u);
        EXPECT_EQ(renderer.bones[0], figure->transform->Find("Root"));
        // Two siblings called Trunk would share one path, so the second gets a number.
        EXPECT_EQ(renderer.bones[1], figure->transform->Find("Root/Trunk 1"));
        // The mesh reaches from x = -1 to 0, and the first bind pose, -5 once mirrored, moves that
        // to -6 and -5.
        EXPECT_EQ(renderer.localBounds, Bounds::FromMinMax({-6, 0, 0}, {-5, 1, 0})) << "seen from its first bone";
        const Mesh& mesh = *renderer.GetSharedMesh();
        EXPECT_EQ(mesh.bindposes[1].GetPosition(), Vector3(0, 6, 0));
        EXPECT_EQ(mesh.GetBoneWeights()[0].bones[0], 1) << "the larger weight first";
    }
    for (const Ref<Object>& mesh : AssetBundle::FindOpen("main")->LoadAssetWithSubAssets("figure", Mesh::StaticType()))
        EXPECT_EQ(static_cast<Mesh&>(*mesh).bindposes.size(), 2u) << mesh->name << " may take the place of the other one";
}

// Turns by a quarter, jumps in steps, swings along a cubic; one node only keeps its place.
TEST_F(ModelTest, AnimationsBecomeClips) {
    const float half = 0.70710678f;
    const int times = model.Add("SCALAR", 2, {0, 0.5f}), late = model.Add("SCALAR", 2, {0.25f, 0.5f});
    // A quarter turn about y, then none: (0, 0, 0, -1) is the same rotation as (0, 0, 0, 1).
    const int turns = model.Add("VEC4", 2, std::vector<float>{0, half, 0, half, 0, 0, 0, -1}); // the second one on the other side
    const int jumps = model.Add("VEC3", 2, {0, 0, 0, 3, 4, 5});
    // A cubic has three entries to a key: slope in, value, slope out. The scale is 1 at both keys
    // but leaves the first with a slope of 8 in x.
    const int swings = model.Add("VEC3", 6, {0, 0, 0, 1, 1, 1, 8, 0, 0, 0, 0, 0, 1, 1, 1, 0, 0, 0});
    const int still = model.Add("VEC3", 2, {0, 0, 0, 0, 0, 0});
    const auto channel = [](int sampler, int node, const char* path) {
        return json{{"sampler", sampler}, {"target", {{"node", node}, {"path", path}}}};
    };
    model.content["animations"] = {
        {{"name", "Run"},
         {"samplers",
          {{{"input", times}, {"output", turns}},
           {{"input", late}, {"output", jumps}, {"interpolation", "STEP"}},
           {{"input", times}, {"output", swings}, {"interpolation", "CUBICSPLINE"}},
           {{"input", times}, {"output", still}}}},
         {"channels", {channel(0, 0, "rotation"), channel(1, 1, "translation"), channel(2, 1, "scale"), channel(3, 2, "translation")}}}};
    // It stands at zero and its channel says zero, so the clip has no path for it.
    model.content["nodes"][2] = {{"name", "Still"}};
    Write("assets/tree.gltf", model.Finish());
    Write("assets/tree.gltf.import", R"({ "clips": { "Run": { "wrapMode": "Loop", "events": [
        { "time": 0.4, "functionName": "OnStep", "floatParameter": 2 }, { "time": 0.1, "functionName": "OnStart" }] } } })");
    ASSERT_TRUE(Build()) << mistakes;
    const auto clip = Load<AnimationClip>("main", "tree");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->name, "Run");
    EXPECT_EQ(clip->length, 0.5f);
    // Fifteen steps of 1/30 second, and one more row for the end.
    EXPECT_EQ(clip->rowCount, 16);
    EXPECT_EQ(clip->paths, (std::vector<std::string>{"Root", "Root/Trunk"}));
    EXPECT_TRUE(clip->IsLooping());
    ASSERT_EQ(clip->GetEvents().size(), 2u);
    EXPECT_EQ(clip->GetEvents()[0].functionName, "OnStart") << "by time";

    // A copy, because the rig writes into the transforms.
    const auto tree = Instantiate(Load<SceneObject>("main", "tree"));
    Transform &root = *tree->transform->Find("Root"), &trunk = *root.Find("Trunk");
    Rig rig;
    Rig::Pose pose;
    rig.Bind(*tree->transform, std::make_shared<RigColumns>(std::array{clip}));
    const auto show = [&](double time) {
        rig.Sample(*clip, time, pose);
        rig.Write(pose);
    };
    show(0.25);
    // Halfway from 90 degrees to none, with the sign turned by the change of hand.
    EXPECT_LT(Maths::Angle(root.GetLocalRotation(), Quaternion::Euler(0, -45, 0)), 0.05f);
    EXPECT_EQ(trunk.GetLocalPosition(), Vector3::zero) << "the first key holds until the next one";
    // Halfway between keys a cubic adds an eighth of the slope times the time between them: 1 +
    // 0.125 * 8 * 0.5 = 1.5.
    EXPECT_NEAR(trunk.GetLocalScale().x, 1.5f, 0.01f) << "the slope of 8 at the first key";
    show(0.5);
    // The clip loops, yet its very end shows the last key and not the first.
    EXPECT_EQ(trunk.GetLocalPosition(), Vector3(-3, 4, 5));
    show(29.0 / 60); // between the last two rows
    // Halfway between 6 degrees and 0, so about 3. Blending quaternions of opposite sign as they
    // are would go the long way round.
    EXPECT_LT(Maths::Angle(root.GetLocalRotation(), Quaternion::identity), 5) << "by the short way";
    show(0.5);
    EXPECT_EQ(root.GetLocalPosition(), Vector3(-1, 2, 3)) << "what the clip lacks stays";
}

TEST_F(ModelTest, LevelsOfDetailAreThoseOfTheModel) {
    Write("assets/tree.gltf", model.Finish());
    Write("assets/field.scene",
          R"({ "objects": [{ "name": "Main", "components": [{ "SRPSceneLOD": { "lodData": { "bake": "SceneLods" } } }],
        "children": [{ "name": "Models", "children": [{ "prefab": "tree.gltf" }] }] }] })");
    ASSERT_TRUE(Build()) << mistakes;
    // The level left out of the tree in ModelsTurnToOurHand comes out here, in a bundle beside
    // that of the scene.
    const Ref<Mesh> level = Load<Mesh>("main_lods", "field.lods");
    ASSERT_TRUE(level);
    EXPECT_EQ(level->name, "Tree_1");
    EXPECT_EQ(level->GetTriangles().size(), 3u);
}

TEST_F(ModelTest, DamagedModelsAreReported) {
    // Trunk now hangs below both Root and Far. Each damage is undone before the next, so that one
    // file has one thing wrong, and a single build must report all four.
    model.content["nodes"][2]["children"] = {1};
    Write("assets/a.gltf", model.Finish());
    model.content["nodes"][2].erase("children");
    // 4000 positions would take 48000 bytes, but the buffer has 66.
    model.content["accessors"][0]["count"] = 4000;
    Write("assets/b.gltf", model.Finish());
    Write("assets/c.glb", "glTF nothing of the kind");
    model.content["accessors"][0]["count"] = 3;
    model.content["accessors"][1]["count"] = 2;
    Write("assets/d.gltf", model.Finish());
    EXPECT_FALSE(Build());
    EXPECT_NE(mistakes.find("assets/a.gltf: the node Trunk has two parents"), std::string::npos) << mistakes;
    EXPECT_NE(mistakes.find("assets/b.gltf: the file ends too early"), std::string::npos) << mistakes;
    EXPECT_NE(mistakes.find("assets/c.glb: "), std::string::npos) << mistakes;
    EXPECT_NE(mistakes.find("assets/d.gltf: not every vertex has TEXCOORD_0"), std::string::npos) << mistakes;
}

} // namespace
