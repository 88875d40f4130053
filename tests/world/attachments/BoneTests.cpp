/*
 * Clothing and body parts are bound here to the skeleton of another object, and the tests look at
 * what moves, how far the bounds reach and what is undone afterwards. The fixture builds a body
 * and a hat as text bundles, loads them from a temporary folder and instantiates both. A test then
 * binds the hat through Bones or AttachSkin, moves the body, runs a frame and compares positions;
 * the last test needs only the body, which registers with an actor above it.
 */
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "support/TemporaryFolder.h"
#include "support/pictures/PictureTest.h"
#include "world/attachments/AttachSkin.h"
#include "world/attachments/Bones.h"

namespace Client {

// A body whose bones have numbers, and a hat that follows the second one.
struct BoneTest : PictureTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;
    Ref<SceneObject> body, hat;

    BoneTest() {
        Builder::TextBundles texts;
        texts.Add("figures", "body.prefab", R"({
            "components": [{ "Animator": {} }, { "BindBones": { "allBones": ["@body/Hip", "@body/Hip/Head"] } },
                           { "AttachSkin": { "isUpdateBounds": true } }],
            "children": [{ "name": "Hip", "children": [{ "name": "Head", "components": [{ "Transform": { "localPosition": [0, 2, 0] } }] }] }]
        })");
        // The hat lists Hip and Head as its bones 0 and 1, while m_Indexes sends bone 0 to number
        // 1 of the body and bone 1 to number 0, so a mix-up of the orders shows. Number 7 is
        // beyond the two bones of the body.
        texts.Add("figures", "hat.prefab", R"({
            "components": [{ "SkinnedMeshRenderer": { "bones": ["@hat/Hip", "@hat/Head"] } },
                           { "Bones": { "bonesIndex": { "BonesIndex": { "m_Indexes": [1, 0], "m_RootBone": 1 } },
                                        "sceneObjectAttachItems": [{ "attachObject": "@hat/Candle", "boneIndex": 1 },
                                                                   { "attachObject": "@hat/Hip", "boneIndex": 7 }] } }],
            "children": [{ "name": "Candle" }, { "name": "Hip" }, { "name": "Head" }] })");
        texts.Write("figures", folder / "figures");
        bundle = AssetBundle::LoadFromFile(folder / "figures");
        body = Instantiate(bundle->LoadAsset<SceneObject>("body.prefab"));
        hat = Instantiate(bundle->LoadAsset<SceneObject>("hat.prefab"));
    }
    ~BoneTest() override {
        // Instances and references are let go first, since Unload(true) takes the loaded assets
        // along.
        SceneManager::UnloadAll();
        body = hat = nullptr;
        bundle->Unload(true);
    }
    Transform* Find(const char* path) const { return body->transform->Find(path); }
};

TEST_F(BoneTest, PartsBorrowBonesByTheirNumbers) {
    auto& part = *hat->GetComponent<Bones>();
    auto& mesh = *hat->GetComponent<SkinnedMeshRenderer>();
    const auto own = mesh.bones;
    part.BindTo(*body->GetComponent<BindBones>());
    EXPECT_EQ(std::exchange(complaints, {}).size(), 2u) << "of bone 7";
    EXPECT_EQ(mesh.bones, (std::vector<Ref<Transform>>{Find("Hip/Head"), Find("Hip")}));
    EXPECT_EQ(mesh.rootBone, Find("Hip/Head"));
    // Head stands 2 above Hip, so with the body at x = 5 the candle on bone 1 must be at (5, 2,
    // 0).
    body->transform->SetPosition({5, 0, 0});
    Frame::Run();
    EXPECT_EQ(hat->transform->Find("Candle")->GetPosition(), (Vector3{5, 2, 0}));

    const Ref<SceneObject> copy = Instantiate(hat);
    body->transform->SetPosition({6, 0, 0});
    Frame::Run();
    EXPECT_EQ(copy->transform->Find("Candle")->GetPosition(), (Vector3{6, 2, 0})) << "on the same head";
    copy->GetComponent<Bones>()->UnBindBones();
    EXPECT_EQ(copy->GetComponent<SkinnedMeshRenderer>()->bones[0], copy->transform->Find("Hip"));

    part.UnBindBones();
    EXPECT_FALSE(mesh.GetEnabled());
    EXPECT_EQ(mesh.bones, own);
}

TEST_F(BoneTest, BoxesOfClothesFollowTheBones) {
    const auto& mesh = *hat->GetComponent<SkinnedMeshRenderer>();
    hat->AddComponent<Game::AttachSkinObject>();
    const auto own = mesh.bones;
    body->transform->SetPosition({5, 0, 0});
    body->transform->SetEulerAngles({0, 0, 90});
    auto& skeleton = *body->GetComponent<Game::AttachSkin>();
    skeleton.AttachMesh(hat.Get());
    // The turn by 90 degrees about z lays the local y axis along -x, so a head 4 up from the hip
    // lands at x = 5 - 4 = 1. The box then spans x from 1 to 5, which gives the centre 3 and the
    // extent 2.
    Find("Hip/Head")->SetLocalPosition({0, 4, 0});
    Frame::Run();
    EXPECT_LT(Maths::Distance(mesh.GetBounds().center, {3, 0, 0}), 1e-4f);
    EXPECT_NEAR(mesh.GetBounds().extents.x, 2, 1e-4f);
    skeleton.ClearMeshes(hat.Get());
    EXPECT_EQ(mesh.bones, own);
}

TEST_F(BoneTest, ABodyStandsStillWhileNobodySeesItsActor) {
    auto& actor = *SceneObject::Make("actor")->AddComponent<MoveableObject>();
    auto& skeleton = *body->GetComponent<BindBones>();
    // A reference, so that the later checks read the current mode.
    const auto& mode = body->GetComponent<Animator>()->cullingMode;
    body->transform->SetParent(actor.transform);
    EXPECT_EQ(skeleton.GetCullingRoot(), &actor);
    actor.Reset();
    EXPECT_TRUE(actor.HasCullingObj(skeleton));
    skeleton.OutVisible();
    EXPECT_EQ(mode, AnimatorCullingMode::CullCompletely);
    body->transform->SetParent(nullptr);
    EXPECT_FALSE(actor.HasCullingObj(skeleton));
    EXPECT_EQ(mode, AnimatorCullingMode::AlwaysAnimate);
}

} // namespace Client
