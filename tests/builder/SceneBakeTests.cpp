/*
 * Builds small scenes from text, loads what the builder wrote and compares the baked data in the
 * scene's components with what the layout should give. Most of the tests pass JSON to a helper
 * that writes the scene, builds it, loads its bundles and keeps the root objects, which the checks
 * then search. The others call the build directly, because they look at its warnings or expect it
 * to fail. The last test does not rely on a few known answers but casts rays through a whole town
 * to confirm what the bake calls hidden.
 */
#include "builder/ProjectFolder.h"
#include "builder/bakes/Obstacles.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/content/ContentScenes.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/text/Format.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/scene/Transform.h"
#include "render/modules/SRPScene.h"
#include "render/modules/props/DynLODAnimatorSRPScene.h"
#include "render/modules/props/DynLODEffectSRPScene.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

#include <random>

using namespace Engine;
using namespace SrpEngine::Modules;

namespace {

// Adds a stone material and a scene called "field" to the project. `roots` is filled by Open
// alone, so a test must call that before it uses Find or `roots[0]`.
struct SceneBakeTest : ProjectFolder {
    std::vector<Ref<SceneObject>> roots;

    SceneBakeTest() {
        Client::GameLayers::Name();
        Write("assets/stone.material", R"({ "Material": { "renderQueue": 2000 } })");
    }
    ~SceneBakeTest() override {
        // The objects are ended here, before the base destructor unloads the bundles that their
        // meshes, materials and baked data come from.
        for (const Ref<SceneObject>& root : roots) Objects::End(*root);
    }
    // `objects` is the rest of the JSON of the object "Main", after its name: it starts with a key
    // and has no comma before it. The closing braces are added here.
    void Open(const std::string& objects) {
        Write("assets/field.scene", R"({ "objects": [{ "name": "Main", )" + objects + "}] }");
        ASSERT_TRUE(Build()) << mistakes;
        // Both bundles are loaded before the scene is opened: the one with the shared assets
        // first, then the scene's own.
        for (const char* bundle : {"main", "scenes/map/field"}) AssetBundle::LoadFromFile(options.out / "server" / bundle);
        roots = ContentScenes().Open("field").make().roots;
    }
    // Gives the JSON of one object with a cube mesh. `more` lands inside the list of components
    // after the renderer, so it has to start with a comma. `material` is a path without its
    // ending. The text holds one line break, which counts in tests that check line numbers.
    static std::string Cube(const std::string& name, const Vector3& position, const Vector3& size, const std::string& more = "",
                            const std::string& material = "stone") {
        const auto list = [](const Vector3& v) { return Format("[{0}, {1}, {2}]", v.x, v.y, v.z); };
        return R"({ "name": ")" + name + R"(", "components": [{ "Transform": { "localPosition": )" + list(position) +
               R"(, "localScale": )" + list(size) + R"( } }, { "MeshFilter": { "sharedMesh": "builtin/Cube" } },
                { "MeshRenderer": { "sharedMaterials": [")" +
               material + R"(.material"] } })" + more + "] }";
    }
    // The path starts below "Main", so it is "Models/Posts/Post0" and not
    // "Main/Models/Posts/Post0".
    Transform* Find(const std::string& path) const { return roots[0]->transform->Find(path); }
};

// Ten things are drawn: six posts, Window, High, Off and House. Only the posts should end up in
// batches. Each of the others has one reason to stay out: a see-through queue, another layer mask,
// a body that moves, or a place outside the folder that is baked.
TEST_F(SceneBakeTest, EqualThingsBecomeBatches) {
    Write("assets/panes/Glass.shader",
          "@shader Test/Glass\n@queue 3000\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n");
    Write("assets/panes/glass.material", R"({ "Material": { "shader": "./Glass.shader" } })");
    std::string posts;
    // Posts 4 and 5 are mirrored along x, which turns their triangles inside out. They are
    // therefore expected in a batch of their own, so the sizes are 4 and 2. Post 0 alone has a
    // collider, to show what is left of an object once its renderer is baked.
    for (int i = 0; i < 6; ++i)
        posts += Cube("Post" + std::to_string(i), {static_cast<float>(i), 0, 0}, {i < 4 ? 1.0f : -1.0f, 1, 1},
                      i == 0 ? R"(, { "BoxCollider": {} })" : "") +
                 ",";
    std::string high = Cube("High", {}, Vector3::one);
    // The mask is slipped into the renderer's fields by searching the text. It changes this one
    // cube, since the other cubes are made by calls of their own.
    high.insert(high.find(R"("sharedMaterials")"), R"("renderingLayerMask": 5, )");
    Open(R"("components": [{ "SRPScene": { "instancingObjectsBake": "@Main/Models/Posts", "instances": { "bake": "Instances" },
                                           "sceneData": { "bake": "SceneData" } } }],
            "children": [{ "name": "Models", "children": [{ "name": "Posts", "children": [)" +
         posts + Cube("Window", {}, Vector3::one, "", "panes/glass") + ", " + high + ", " +
         Cube("Off", {}, Vector3::one, R"(, { "Rigidbody": {} })") + "] }, " + Cube("House", {0, 0, 9}, Vector3::one) + "] }]");
    const auto& scene = *roots[0]->GetComponent<SRPScene>();
    ASSERT_EQ(scene.instances.size(), 2u);
    EXPECT_EQ(scene.instances[0].matrices.size(), 4u);
    // Entry 2 belongs to Post2 at x = 2, so a batch keeps the order in which the objects are
    // written.
    EXPECT_EQ(scene.instances[0].matrices[2].GetPosition(), Vector3(2, 0, 0));
    EXPECT_EQ(scene.instances[0].lightmapScaleOffsets.size(), 4u);
    EXPECT_TRUE(scene.instances[0].mesh && scene.instances[0].material && !scene.instances[0].oddNegativeScaling);
    EXPECT_EQ(scene.instances[1].matrices.size(), 2u);
    EXPECT_TRUE(scene.instances[1].oddNegativeScaling);
    EXPECT_TRUE(Find("Models/Posts/Post0")->GetComponent<Collider>());
    // Post0 loses its renderer but stays for the sake of its collider. Post1 had nothing besides
    // what was baked, so the whole object is gone.
    EXPECT_FALSE(Find("Models/Posts/Post0")->GetComponent<Renderer>());
    EXPECT_FALSE(Find("Models/Posts/Post1")) << "it had nothing else";
    EXPECT_TRUE(Find("Models/Posts/Off")->GetComponent<Renderer>()) << "it moves";
    EXPECT_TRUE(Find("Models/Posts/Window")->GetComponent<Renderer>()) << "one looks through it";
    EXPECT_TRUE(Find("Models/Posts/High")->GetComponent<Renderer>()) << "it throws a shadow";
    // Ten things less six baked posts leaves four: Window, High, Off and House.
    EXPECT_EQ(scene.sceneData->transformGroups[0].transformPaths.size(), 4u);
    // The same scene file is written again without the field that says where to look. Build is
    // called directly, because Open would report the failed build as an error of the test.
    Write("assets/field.scene", R"({ "objects": [{ "components": [{ "SRPScene": { "instances": { "bake": "Instances" } } }] }] })");
    EXPECT_FALSE(Build());
    EXPECT_NE(mistakes.find("`instancingObjectsBake` names no object to look below"), std::string::npos) << mistakes;
}

// The warning should come only when baking would really help. Each call changes one thing against
// the first: the mask, the count or the material. An empty string means that the build had nothing
// to warn about.
TEST_F(SceneBakeTest, ThingsThatCouldJoinBatchesAreTold) {
    Write("assets/pane.shader", "@shader Test/Pane\n@queue 3000\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n");
    Write("assets/pane.material", R"({ "Material": { "shader": "pane.shader" } })");
    const auto warningsFor = [&](int count, const std::string& material, int layers) {
        std::string posts;
        for (int i = 0; i < count; ++i) posts += (i ? ", " : "") + Cube("Post", {static_cast<float>(i), 0, 0}, Vector3::one, "", material);
        Write("assets/field.scene",
              R"({ "objects": [
            { "name": "Posts", "children": [)" +
                  Replace(posts, R"("sharedMaterials")", Format(R"("renderingLayerMask": {0}, "sharedMaterials")", layers)) + R"(] },
            { "components": [{ "SRPScene": { "instancingObjectsBake": "@Posts", "instances": { "bake": "Instances" } } }] }] })");
        EXPECT_TRUE(Build()) << mistakes;
        return warnings;
    };
    // 5 is 4 + 1. The last case below uses 4 alone for things of which only the shadow is seen, so
    // 5 stands for a thing that is seen and throws a shadow too.
    const std::string told = warningsFor(3, "stone", 5);
    EXPECT_TRUE(told.starts_with("assets/field.scene:6: objects[1].components[0].SRPScene.instances: 3 equal things below \"Posts\" in the "
                                 "scene \"field\" are not baked"))
        << told;
    EXPECT_EQ(warningsFor(3, "stone", 33), "") << "they are baked";
    EXPECT_EQ(warningsFor(1, "stone", 5), "") << "alone it would gain nothing";
    EXPECT_EQ(warningsFor(3, "pane", 5), "") << "one looks through them";
    EXPECT_EQ(warningsFor(3, "stone", 4), "") << "one sees their shadows alone";
}

// Both bakes find their things by place: those below "Animation" and those below "Effects". Smoke
// and Sparks have no components at all and are listed all the same.
TEST_F(SceneBakeTest, PropsAndEffectsAreListed) {
    Open(R"("components": [{ "DynLODAnimatorSRPScene": { "sceneLODsData": { "bake": "PropLods" } } },
                           { "DynLODEffectSRPScene": { "sceneLODsData": { "bake": "EffectLods" } } }],
            "children": [{ "name": "Animation", "children": [
                             { "name": "Mill", "components": [{ "Animator": {} }], "children": [
                                 { "name": "Wings", "components": [{ "Animator": {} }], "children": [)" +
         Cube("Wing", {0, 5, 0}, {8, 1, 1}) + "] }] }, " + Cube("Flag", {30, 2, 0}, Vector3::one, R"(, { "Animator": {} })") + R"(] },
                         { "name": "Effects", "children": [{ "name": "Smoke" }, { "name": "Sparks" }] }])");
    const auto& props = *roots[0]->GetComponent<SrpEngine::DynLOD::DynLODAnimatorSRPScene>()->sceneLODsData;
    constexpr int group = 1 << SRPSceneData::groupBit;
    // A key holds the group from `groupBit` upwards and a number within the group below that.
    // Animated things are in group 1. Wings has an Animator of its own but lies below Mill, so it
    // gets no key, and the number between the two keys stays unused.
    EXPECT_EQ(props.keyList, (std::vector<int>{group, group + 2})) << "the wings go with the mill";
    // Mill has no mesh itself, so its bounds are those of the Wing below it: centre (0, 5, 0) and
    // half of the size (8, 1, 1).
    EXPECT_EQ(props.bounds[0], (Bounds{{0, 5, 0}, {4, 0.5f, 0.5f}}));
    EXPECT_EQ(props.GetAvatarSceneInfo(1).cullScreenSize, 0.02f);
    EXPECT_EQ(roots[0]->GetComponent<SrpEngine::DynLOD::DynLODEffectSRPScene>()->sceneLODsData->keyList,
              (std::vector<int>{2 * group, 2 * group + 1}));
}

// An area is written as lowest x, lowest z, highest x, highest z. Cells should exist on the ground
// inside one of the two areas and nowhere else.
TEST_F(SceneBakeTest, WallsCountInTheAreasThatAreNamed) {
    Open(R"("components": [{ "SRPSceneOcclusionCulling": { "data": { "bake": "Pvs", "areas": [[-40, -20, -10, 0], [20, 20, 30, 30]] } } }],
            "children": [{ "name": "Ground", "layer": "Walkable", "components": [{ "Transform": { "localScale": [10, 1, 10] } },
                                                                                 { "MeshCollider": { "sharedMesh": "builtin/Plane" } }] },
                         { "name": "Models", "children": [)" +
         Cube("House", {0, 2, 0}, {4, 4, 4}) + "] }]");
    SrpEngine::PVS::PVSData& data = *roots[0]->GetComponent<SrpEngine::PVS::SRPSceneOcclusionCulling>()->data;
    const auto has = [&](float x, float z) { return data.GetCellIndex({x, 1, z}) >= 0; };
    EXPECT_TRUE(has(-39, -19) && has(-11, -1) && has(25, 25));
    // The first four points each miss the areas on one side: x below -40, x above -10, z above 0,
    // z below 20. The last one lies between the areas, where the house stands.
    EXPECT_FALSE(has(-41, -15) || has(-5, -15) || has(-20, 5) || has(25, 15) || has(0, 0));
}

// The wall is 30 high with its middle at 15, so its lower edge is exactly at height 0. It reaches
// from -30 to 30 in x at z = 4, between the area where one may stand, which ends at z = 0, and the
// house behind, which begins at z = 10.5. No line from the area to the house passes beside it.
TEST_F(SceneBakeTest, AWallThatEndsAtTheGroundHidesWhatIsBehindIt) {
    Open(R"("components": [{ "SRPSceneOcclusionCulling": { "data": { "bake": "Pvs", "areas": [[-10, -20, 10, 0]] } } }],
            "children": [{ "name": "Ground", "layer": "Walkable", "components": [{ "Transform": { "localScale": [10, 1, 10] } },
                                                                                 { "MeshCollider": { "sharedMesh": "builtin/Plane" } }] },
                         { "name": "Models", "children": [)" +
         Cube("Wall", {0, 15, 4}, {60, 30, 0.5f}) + "," + Cube("House", {5, 1.5f, 12}, {3, 3, 3}) + "] }]");
    SrpEngine::PVS::PVSData& data = *roots[0]->GetComponent<SrpEngine::PVS::SRPSceneOcclusionCulling>()->data;
    const int cell = data.GetCellIndex({0, 1.5f, -8});
    ASSERT_GE(cell, 0);
    // One entry for each thing with a renderer, in the order written: the wall is seen, the house
    // is not. The ground has only a collider and so has no entry.
    EXPECT_EQ(data.GetPVSInfo(data.GetCell(cell).pvsInfoIndex)->visibleObjs, (std::vector<uint8_t>{1, 0}));
}

// Rows of houses along two streets, with gaps between them.
struct StreetTest : SceneBakeTest {
    // The fixed seed gives the same town and the same rays on each run, so a failure can be
    // repeated.
    std::mt19937 random{1};

    // Each call moves the shared generator on. A call added or taken away changes all the numbers
    // drawn after it, the houses as well as the eyes.
    float Any(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }
    void OpenTown() {
        std::string houses;
        for (int row = 0; row < 6; ++row)
            for (int i = 0; i < 12; ++i) {
                // The extra 8 after rows 1 and 3 opens the streets: the rows stand at z = 0, 10,
                // 28, 38, 56 and 66. Houses are at most 9.5 wide and stand 10 apart, so at least
                // 0.5 stays open between neighbours.
                const Vector3 place = {static_cast<float>(i) * 10 - 55, 3,
                                       static_cast<float>(row) * 10 + (row > 1 ? 8.0f : 0) + (row > 3 ? 8.0f : 0)};
                houses +=
                    Cube(Format("House{0}_{1}", row, i), place, {Any(7, 9.5f), Any(5, 8), Any(7, 9)}, R"(, { "BoxCollider": {} })") + ",";
                // Small things just behind each house, at its far side in z. They show whether the
                // bake also gets narrow views through the gaps right.
                houses += Cube(Format("Barrel{0}_{1}", row, i), place + Vector3{Any(-5, 5), -2.5f, 4.7f}, {0.6f, 1, 0.6f}) + ",";
            }
        Open(
            R"("components": [{ "SRPSceneOcclusionCulling": { "data": { "bake": "Pvs" } } }, { "SRPScene": { "sceneData": { "bake": "SceneData" } } }],
            "children": [{ "name": "Ground", "layer": "Walkable", "components": [{ "Transform": { "localPosition": [0, 0, 33], "localScale": [13, 1, 9] } },
                                                                  { "MeshCollider": { "sharedMesh": "builtin/Plane" } }] },
                         { "name": "Models", "children": [)" +
            houses.substr(0, houses.size() - 1) + "] }]");
    }
};

// Checks the baked lists against plain ray casts. For 100 random places in the streets, no point
// on a thing that the list leaves out may be reached in a straight line. The opposite case, a
// thing listed although nothing of it can be seen, is allowed, as it only costs drawing.
TEST_F(StreetTest, WhatWallsHideCannotBeSeen) {
    OpenTown();
    SrpEngine::PVS::PVSData& data = *roots[0]->GetComponent<SrpEngine::PVS::SRPSceneOcclusionCulling>()->data;
    std::vector<std::vector<Builder::Obstacles::Triangle>> things;
    std::vector<Builder::Obstacles::Triangle> all;
    // The order matters: `things[n]` is compared with entry n of the baked list, so the renderers
    // must come in the order in which the bake numbered them.
    for (const MeshRenderer* renderer : roots[0]->GetComponentsInChildren<MeshRenderer>(true)) {
        const Ref<Mesh> mesh = renderer->GetComponent<MeshFilter>()->GetSharedMesh();
        const std::vector<Vector3> vertices = mesh->GetVertices();
        const std::vector<int> corners = mesh->GetTriangles();
        things.emplace_back();
        for (size_t i = 0; i < corners.size(); i += 3) {
            const auto at = [&](size_t k) { return renderer->transform->TransformPoint(vertices[static_cast<size_t>(corners[i + k])]); };
            // A triangle is kept as one corner and its two edges from there, in world space. That
            // makes it easy to pick points on it further down.
            things.back().push_back({at(0), at(1) - at(0), at(2) - at(0)});
        }
        all.insert(all.end(), things.back().begin(), things.back().end());
    }
    const Builder::Obstacles walls(all);
    size_t hidden = 0, seen = 0, places = 0;
    while (places < 100) {
        // The eye is in one of the two streets, with equal chance: z from 15 to 22 lies between
        // the rows at 10 and 28, z from 43 to 50 between those at 38 and 56.
        const Vector3 eye = {Any(-60, 60), Any(1, 4), Any(0, 1) < 0.5f ? Any(15, 22) : Any(43, 50)};
        const int cell = data.GetCellIndex(eye);
        // A place without a cell has no list to check, so it is drawn again and does not count
        // towards the 100.
        if (cell < 0) continue;
        ++places;
        const std::vector<uint8_t>& visible = data.GetPVSInfo(data.GetCell(cell).pvsInfoIndex)->visibleObjs;
        ASSERT_EQ(visible.size(), things.size());
        for (size_t thing = 0; thing < things.size(); ++thing) {
            if (visible[thing]) continue;
            ++hidden;
            for (size_t i = 0; i < 600; ++i) {
                // Going round the triangles shares out the 600 points evenly: a thing with 12
                // triangles gets 50 on each.
                const auto& [corner, a, b] = things[thing][i % things[thing].size()];
                float along = Any(0, 1), across = Any(0, 1);
                // Two free numbers cover a parallelogram. The half outside the triangle is folded
                // back in: 0.8 and 0.7 become 0.2 and 0.3. The points stay evenly spread that way.
                if (along + across > 1) along = 1 - along, across = 1 - across;
                // The direction is the whole way to the point, not a unit vector, so 0.9999 ends
                // the ray just before it. Otherwise the surface that is aimed at would itself
                // count as an obstacle.
                seen += !walls.Stop({eye, corner + a * along + b * across - eye}, 0.9999f);
            }
        }
    }
    // Without this a bake that lists everything as visible would pass. With 72 houses and 72
    // barrels, more than 4800 of the 14400 pairs of place and thing must be hidden.
    EXPECT_GT(hidden, places * things.size() / 3);
    EXPECT_EQ(seen, 0u);
}

} // namespace
