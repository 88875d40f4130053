#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/scene/Instantiate.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/instances/QxGInstancingPreProccess.h"
#include "render/modules/instances/SceneOpt.h"

namespace QxGame::Code {

struct SceneOptTest : SrpEngine::Modules::ModuleTest {
    const Ref<SceneObject> main = SceneObject::Make("Main"), models = SceneObject::Make("Models", main->transform);
    Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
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
        if (!mesh) mesh = filter.GetSharedMesh();
        filter.SetSharedMesh(mesh.Get());
        thing.GetComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
        return *thing.GetComponent<MeshRenderer>();
    }
    std::string Look(int frames) {
        After(frames);
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return {reinterpret_cast<const char*>(pixels.data()), pixels.size()};
    }
};

// 2,000 posts all around; those in front of a wall that turns with the camera, so to speak.
TEST_F(SceneOptTest, GroupsLookLikeTheThingsThatTheyDraw) {
    for (int i = 0; i < 2000; ++i) Add({static_cast<float>(i % 50) * 4 - 100, -1, static_cast<float>(i / 50) * 4 - 80}, {0.3f, 3, 0.3f});
    Add({0, 0, 5}, {-1, 1, 1}); // mirrored
    const auto turn = [&](int step) { camera.transform->SetEulerAngles({5, 40.0f * static_cast<float>(step), 0}); };
    std::vector<std::string> plain;
    for (int step = 0; step < 9; ++step) {
        turn(step);
        plain.push_back(Look(2));
    }
    EXPECT_NE(plain[0], plain[3]);
    main->AddComponent<SceneOpt>();
    After(2);
    complaints.clear(); // no lightmap
    ASSERT_EQ(main->transform->Find("GInstancing")->GetChildCount(), 1);
    for (int step = 0; step < 9; ++step) {
        turn(step);
        EXPECT_EQ(Look(1), plain[static_cast<size_t>(step)]) << step;
    }
    EXPECT_EQ(models->Children().size(), 2001u) << "nothing was moved";

    Camera& other = MakeCameraFor("", 0, {}, {0, 0, 1});
    other.clearFlags = CameraClearFlags::SolidColor;
    other.transform->SetEulerAngles({5, 120, 0});
    EXPECT_EQ(Look(1), plain[3]) << "another camera";
    camera.sceneObject->tag = "";
    other.sceneObject->tag = "MainCamera";
    EXPECT_EQ(Look(1), plain[3]) << "it is the main one now";

    // What scripts do to a thing.
    const Ref<SceneObject> post = models->transform->GetChild(20 * 50 + 30)->sceneObject;
    const auto change = [&] {
        other.transform->LookAt(post->transform->GetPosition());
        post->transform->SetPosition(other.transform->GetForward() * 5);
        const Ref<SceneObject> copy = Instantiate(post);
        copy->transform->SetPosition(other.transform->GetForward() * 4 + Vector3::up);
        std::string pictures = Look(1);
        DestroyNow(copy.Get());
        post->SetActive(false);
        pictures += Look(1);
        post->SetActive(true);
        return pictures;
    };
    const std::string grouped = change();
    main->transform->Find("GInstancing")->sceneObject->SetActive(false);
    EXPECT_EQ(change(), grouped);
}

TEST_F(SceneOptTest, GroupsAreMadeOfWhatIsThereOften) {
    for (int i = 0; i < 25; ++i) Add({}).lightmapIndex = i < 10 ? 0 : 1;
    material = New<Material>(*Shader::Find("VukStandard"));
    for (int i = 0; i < 19; ++i) Add({});
    material = New<Material>(*Shader::Find("effects/Effect"));
    for (int i = 0; i < 30; ++i) Add({});
    QxGInstancingPreProccess process(*models);
    process.Check(false);
    const Ref<SceneObject> parent = SceneObject::Make("Groups", main->transform);
    const auto groups = process.MoveTo(*parent);
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0].members.size(), 10u);
    EXPECT_EQ(groups[1].members.size(), 15u);
    EXPECT_TRUE(groups[0].object->name.ends_with("_0"));
    EXPECT_EQ(complaints.front(), "no lightMap");
    EXPECT_EQ(complaints.back(), "cubebigRefCount30 notGInstancing shader name iseffects/Effect");
    complaints.clear();
    process.MaxVertexCount = 400;
    process.MoveToNotBatch(*parent);
    EXPECT_EQ(parent->transform->GetChild(2)->GetChildCount(), 19);
    const Ref<SceneObject> empty = SceneObject::Make("Empty");
    models->name = "Other";
    main->AddComponent<SceneOpt>();
    After(1);
    EXPECT_FALSE(main->transform->Find("GInstancing"));
}

} // namespace QxGame::Code
