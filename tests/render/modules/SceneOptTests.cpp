/*
 * Checks how many like things are gathered into groups that are drawn with a material of the
 * group's own. SceneOpt does this by itself for what lies below Models, while the second test
 * takes the steps of QxGInstancingPreProccess one at a time. The test shader makes it visible: a
 * thing in a group shows its colour, any other is red.
 */
#include "engine/graphics/Shader.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/instances/QxGInstancingPreProccess.h"
#include "render/modules/instances/SceneOpt.h"

namespace QxGame::Code {

// Shows what is told that it has a place in the lightmap in its colour, all else in red.
constexpr char grass[] = R"(@shader Qx/QxStandardGrass
@pass Forward
@keywords _LightmapST_ON
@vertex
void main() { gl_Position = ToClip(ToWorld(Position)); }
@fragment
uniform vec4 _Color;
out vec4 color;
void main() {
#ifdef _LightmapST_ON
    color = _Color;
#else
    color = vec4(1.0, 0.0, 0.0, 1.0);
#endif
}
)";

struct SceneOptTest : SrpEngine::Modules::ModuleTest {
    const Ref<SceneObject> main = SceneObject::Make("Main"), models = SceneObject::Make("Models", main->transform);
    // Add() uses whatever is here at the time, so a test replaces it to start another kind of
    // thing.
    Ref<Material> material = New<Material>(*New<Shader>(grass));
    Ref<Mesh> mesh;

    SceneOptTest() {
        UseScreen(128, 128);
        MakeSun({1, -1, 1});
        camera.clearFlags = CameraClearFlags::SolidColor;
    }
    MeshRenderer& Add(const Vector3& position, const Vector3& scale = Vector3::one) {
        SceneObject& thing = MakeThing(PrimitiveType::Cube, position);
        thing.transform->SetParent(models->transform);
        thing.transform->SetLocalScale(scale);
        auto& filter = *thing.GetComponent<MeshFilter>();
        // The first cube's mesh is given to the later ones, so that they differ in material and
        // lightmap alone.
        if (!mesh) mesh = filter.GetSharedMesh();
        filter.SetSharedMesh(mesh.Get());
        thing.GetComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
        return *thing.GetComponent<MeshRenderer>();
    }
};

TEST_F(SceneOptTest, ShadersAreToldThatThingsHaveTheirOwnPlacesInTheLightmap) {
    material->SetColor(Color::green);
    // In a row away from the camera, so child 0 is the nearest and covers the middle of the
    // screen.
    for (int i = 0; i < 25; ++i) Add({0, 0, 5 + static_cast<float>(i)});
    main->AddComponent<SceneOpt>();
    After(2);
    complaints.clear(); // no lightmap
    EXPECT_EQ(ScreenPixel(64, 64), (Color32{0, 255, 0, 255}));
    material->SetColor(Color::blue);
    After(1);
    EXPECT_EQ(ScreenPixel(64, 64), (Color32{0, 0, 255, 255})) << "as scripts change it";
    const Ref<Material> own = New<Material>(*material);
    // Just the nearest thing changes, and it leaves its group: the keyword is off for it, so it
    // shows red and not blue.
    models->transform->GetChild(0)->sceneObject->GetComponent<Renderer>()->SetSharedMaterial(own.Get());
    After(1);
    EXPECT_EQ(ScreenPixel(64, 64), (Color32{255, 0, 0, 255})) << "this one is no longer like the others";
}

TEST_F(SceneOptTest, GroupsAreMadeOfWhatIsThereOften) {
    // Ten and fifteen things on two lightmaps. Their places below Models are 0 to 9 and 10 to 24,
    // the next kind begins at 25.
    for (int i = 0; i < 25; ++i) Add({}).lightmapIndex = i < 10 ? 0 : 1;
    material = New<Material>(*Shader::Find("VukStandard"));
    for (int i = 0; i < 19; ++i) Add({});
    material = New<Material>(*Shader::Find("effects/Effect"));
    for (int i = 0; i < 30; ++i) Add({});
    QxGInstancingPreProccess process(*models);
    process.Check(false);
    const Ref<SceneObject> parent = SceneObject::Make("Groups", main->transform);
    process.MoveTo(*parent);
    // The 19 and the 30 get no group: the 30 are often enough there, but the last complaint names
    // their shader.
    EXPECT_EQ(parent->transform->GetChildCount(), 2);
    EXPECT_TRUE(parent->transform->GetChild(0)->GetName().ends_with("_0"));
    EXPECT_EQ(complaints.front(), "no lightMap");
    EXPECT_EQ(complaints.back(), "cubebigRefCount30 notGInstancing shader name iseffects/Effect");
    complaints.clear();
    After(1);
    // The material chosen for a thing in the main camera's last picture; null if no choice was
    // made or it names none.
    const auto drawnWith = [&](int thing) {
        const ViewChoice* choice = decisions->choices.Find(*models->transform->GetChild(thing)->GetComponent<Renderer>());
        return choice ? choice->material.Get() : nullptr;
    };
    EXPECT_TRUE(drawnWith(0) && drawnWith(0) == drawnWith(9)) << "one group for each lightmap";
    EXPECT_TRUE(drawnWith(10) && drawnWith(10) == drawnWith(24) && drawnWith(10) != drawnWith(9));
    EXPECT_FALSE(drawnWith(25));
    process.MaxVertexCount = 400;
    process.MoveToNotBatch(*parent);
    // The 19 that got no group are gathered below a third child.
    EXPECT_EQ(parent->transform->GetChild(2)->GetChildCount(), 19);
    const Ref<SceneObject> empty = SceneObject::Make("Empty");
    // With no child called Models, SceneOpt must make no GInstancing object.
    models->name = "Other";
    main->AddComponent<SceneOpt>();
    After(1);
    EXPECT_FALSE(main->transform->Find("GInstancing"));
}

} // namespace QxGame::Code
