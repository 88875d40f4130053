/*
 * Clothing made with skeletons of its own is put on a body of two bones, either piece by piece
 * through AttachSkin or merged into one mesh by SkinnedMeshBinder. MakePiece supplies the pieces,
 * with bones named like those of the body. Two tests dress and undress the body many times and
 * compare counts of live objects to find leaks. Others compare the merged picture with that of the
 * separate pieces, the places of textures on a shared sheet, and what a copied effect place keeps.
 */
#include "core/Scheduler.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Instantiate.h"
#include "render/looks/MaterialMgr.h"
#include "support/pictures/Figures.h"
#include "support/pictures/PipelineTest.h"
#include "world/attachments/AttachSkin.h"
#include "world/attachments/AttachTransform.h"
#include "world/attachments/SceneObjectAttach.h"
#include "world/attachments/SkinnedMeshBinder.h"
#include "world/attachments/TextureCombiner.h"

namespace SrpEngine {

using Client::MaterialMgr;

// A body of two bones, and pieces of clothing that were made apart.
struct ClothesTest : PipelineTest {
    const Ref<SceneObject> body = SceneObject::Make("body");
    Transform &lower = MakeBone("Lower", *body->transform, 0), &upper = MakeBone("Upper", lower, 1);

    ClothesTest() {
        UseScreen(160, 120);
        UseSky();
        MakeSun({1, -1, 1.5f});
        MakeCamera({0, 1.5f, -4}, {0, 1, 0}).sceneObject->tag = "MainCamera";
    }
    ~ClothesTest() override { MaterialMgr::Instance().OnGameStop(); }

    static Transform& MakeBone(const char* name, Transform& parent, float height) {
        Transform& bone = *SceneObject::Make(name, &parent)->transform;
        bone.SetLocalPosition({0, height, 0});
        return bone;
    }
    // With a skeleton of its own. Without a colour it has no texture.
    static SkinnedMeshRenderer& MakePiece(const std::string& name, float side, const std::optional<Color>& color) {
        const Ref<SceneObject> object = SceneObject::Make(name);
        auto* piece = object->AddComponent<SkinnedMeshRenderer>();
        const Ref<Mesh> mesh = Figures::MakeTube();
        std::vector<Vector3> vertices = mesh->GetVertices();
        for (Vector3& vertex : vertices) vertex = {vertex.x * 0.7f + side, vertex.y, vertex.z * 0.7f};
        mesh->SetVertices(vertices);
        piece->SetSharedMesh(mesh.Get());
        Transform& root = MakeBone("Lower", *object->transform, 0);
        piece->bones = {&root, &MakeBone("Upper", root, 1)};
        piece->localBounds = {{0, 1, 0}, {2, 2, 2}};
        const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
        if (color) {
            const Ref<Texture2D> cloth = New<Texture2D>(8, 8);
            cloth->SetPixels(std::vector<Color>(64, *color));
            cloth->Apply();
            material->SetMainTexture(cloth.Get());
        }
        piece->SetSharedMaterial(material.Get());
        return *piece;
    }
};

TEST_F(ClothesTest, ACopyAsksForItsOwnEffects) {
    auto& place = *body->AddComponent<Game::SceneObjectAttach>();
    const Ref<SceneObject> glow = SceneObject::Make("glow", body->transform);
    place.OnLoadComplete(glow.Get());
    const Ref<SceneObject> copy = Instantiate(body);
    // The glow that came along with the copy is only marked for destruction; this carries it out,
    // so that it is gone when it is looked for.
    DestroyRequested();
    EXPECT_FALSE(copy->transform->Find("glow"));
    EXPECT_FALSE(copy->GetComponent<Game::SceneObjectAttach>()->IsLoaded());
    EXPECT_TRUE(glow);
}

TEST_F(ClothesTest, ChangesLeaveNothingBehind) {
    auto& skeleton = *body->AddComponent<Game::AttachSkin>();
    const Ref<SceneObject> coat = MakePiece("coat", 0, Color{1, 0, 0, 1}).sceneObject;
    // This one sits on a bone and is made to follow the body's own Upper, whereas lost hangs
    // directly on the coat, finds no bone and costs one complaint in each of the 100 changes.
    const Ref<SceneObject> glow = SceneObject::Make("glow", coat->transform->Find("Lower/Upper"));
    const Ref<SceneObject> lost = SceneObject::Make("lost", coat->transform);
    lost->AddComponent<Game::SceneObjectAttach>();
    glow->AddComponent<Game::SceneObjectAttach>();
    coat->SetActive(false);

    Kestrom::Scheduler::CheckInstance();
    std::vector<size_t> counts;
    for (int change = 0; change < 100; ++change) {
        const Ref<SceneObject> worn = Instantiate(coat);
        worn->SetActive(true);
        auto* mesh = worn->GetComponent<SkinnedMeshRenderer>();
        skeleton.AttachMesh(worn.Get());
        EXPECT_EQ(mesh->bones[1], &upper);
        EXPECT_EQ(worn->transform->Find("Lower/Upper/glow")->GetComponent<Client::AttachTransform>()->target, &upper);
        // Asking for a clone adds one more object per change, which must also be gone once the
        // piece is destroyed and the manager has run its Update.
        MaterialMgr::Instance().GetClonedMaterial(mesh)->SetColor(Color::white);
        Frame::Run();
        Destroy(worn.Get());
        Frame::Run();
        MaterialMgr::Instance().Update();
        counts.push_back(Objects::Count());
    }
    // The second round is the measure, since the first may still create things that are made once
    // and kept.
    EXPECT_EQ(counts.back(), counts[1]);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 100u) << "of the glow that hangs on no bone";
}

TEST_F(ClothesTest, NorDoMergedOnes) {
    std::vector<size_t> counts;
    for (int change = 0; change < 20; ++change) {
        Kestrom::SkinnedMeshBinder binder;
        binder.AddRenderer(MakePiece("shirt", -0.4f, std::nullopt), nullptr);
        binder.AddRenderer(MakePiece("coat", 0.4f, Color{1, 0.5f, 0, 1}), nullptr);
        binder.Bind(lower);
        const Ref<SceneObject> whole = SceneObject::Make("whole", body->transform);
        binder.CombineSkinedMeshes(*whole);
        Frame::Run();
        // Only the merged object is destroyed here, not the two pieces, so the count stays level
        // only if merging disposes of them as well.
        Destroy(whole.Get());
        Frame::Run();
        counts.push_back(Objects::Count());
    }
    EXPECT_EQ(counts.back(), counts[1]);
}

TEST_F(ClothesTest, EachPartFindsItsOwnPictureOnASheet) {
    const auto textureOf = [](SkinnedMeshRenderer& piece) { return piece.GetSharedMaterial()->GetMainTexture(); };
    Texture *red = textureOf(MakePiece("a", 0, Color{1, 0, 0, 1})), *blue = textureOf(MakePiece("b", 0, Color{0, 0, 1, 1}));
    Texture* green = textureOf(MakePiece("c", 0, Color{0, 1, 0, 1})); // all have the same name
    auto& combiner = Kestrom::TextureCombiner::Instance();
    const auto sheet = combiner.Combine(std::vector<Texture*>{red, blue, nullptr}),
               turned = combiner.Combine(std::vector<Texture*>{blue, red, red, blue, nullptr});
    // The same textures in another order and with repeats give the same sheet, while the places
    // follow the list that was passed: red is entry 0 in the first and entry 2 in the second.
    EXPECT_EQ(sheet.atlas, turned.atlas);
    EXPECT_EQ(sheet.places[0], turned.places[2]);
    EXPECT_EQ(sheet.places[1], turned.places[0]);
    EXPECT_NE(combiner.Combine(std::vector<Texture*>{red, green, nullptr}).atlas, sheet.atlas);
}

TEST_F(ClothesTest, MergedTheyLookAsBeforeWhileTheFigureRuns) {
    for (const float side : {1.0f, -1.0f}) {
        // A scale of -1 mirrors the body, which also turns the winding of its triangles round, so
        // the second pass shows whether merging copes with that.
        body->transform->SetLocalScale({side, 1, 1});
        lower.SetLocalEulerAngles({0, 0, 20});
        upper.SetLocalEulerAngles({20, 0, 50}); // in the middle of a step
        Kestrom::SkinnedMeshBinder binder;
        const auto add = [&](SkinnedMeshRenderer& piece) { binder.AddRenderer(piece, nullptr); };
        add(MakePiece("shirt", -0.7f, std::nullopt));
        add(MakePiece("belt", 0, Color{0, 1, 0, 1}));
        add(MakePiece("coat", 0.7f, Color{1, 0.5f, 0, 1}));
        SkinnedMeshRenderer& hat = MakePiece("hat", 0, Color{0, 0, 1, 1});
        binder.AddRenderer(hat, SceneObject::Make("Horn")->transform);
        binder.Bind(lower);
        // The hat is left out of the merge, so it must be missing from the first picture too, or
        // the two would differ by it.
        hat.sceneObject->SetActive(false);
        const auto apart = Draw();
        const Ref<SceneObject> whole = SceneObject::Make("whole", body->transform);
        binder.CombineSkinedMeshes(*whole);
        EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "of the hat, which stays apart";
        EXPECT_LT(CountDifferences(Draw(), apart, 9), 60u);
        const auto before = Draw();
        // A mesh frozen in the pose it was merged in would pass the comparison above; bending a
        // bone afterwards shows that it is still skinned.
        upper.SetLocalEulerAngles({0, 0, -40});
        EXPECT_GT(CountDifferences(Draw(), before, 9), 1000u);
        // Gone at once, or it would still be seen in the pictures of the mirrored pass.
        DestroyNow(whole.Get());
    }
}

} // namespace SrpEngine
