/*
 * Checks how MaterialMgr gives a renderer copies of its shared materials to change, and later puts
 * the shared ones back. Most tests dress the fixture's one renderer, ask for copies, change them
 * or what they were copied from, resume, and compare names, values or the number of living
 * materials. The manager is a single instance used by all the tests, so the fixture's destructor
 * stops it before it unloads the scenes. Copies given up by a resume end only with
 * DestroyRequested, which therefore stands before the checks that they are gone.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "render/looks/MaterialMgr.h"
#include "support/pictures/GraphicsTest.h"

using namespace Engine;
using Client::MaterialMgr;

namespace {

struct MaterialMgrTest : GraphicsTest {
    MaterialMgr& manager = MaterialMgr::Instance();
    const Ref<Material> wood = Make("Wood"), iron = Make("Iron"), paint = Make("Paint");
    const Ref<SceneObject> thing = SceneObject::Make("Thing");
    Renderer* const renderer = thing->AddComponent<MeshRenderer>();

    ~MaterialMgrTest() override {
        manager.OnGameStop();
        SceneManager::UnloadAll();
    }

    static Ref<Material> Make(const char* name) {
        const Ref<Material> material = New<Material>();
        material->name = name;
        // The starting value for all materials; any other _Size later on was written by a test or
        // carried over by the manager.
        material->SetFloat("_Size", 1);
        return material;
    }
    // What the renderer draws with.
    std::string Names() const {
        std::string names;
        // An empty slot is written as "-", so that the names keep their places and a lost slot
        // would show.
        for (const Ref<Material>& material : renderer->GetSharedMaterials()) names += (material ? material->name : "-") + ",";
        return names;
    }
    static size_t CountMaterials() {
        // Swept first, so that objects which have ended are not counted.
        Objects::Sweep();
        return Material::StaticType().AllObjects().size();
    }
};

TEST_F(MaterialMgrTest, AThingChangesItsLooksAndLooksAsBefore) {
    const size_t before = CountMaterials();
    renderer->SetSharedMaterials({wood, nullptr, iron});
    const auto copies = manager.GetClonedMaterials(renderer);
    EXPECT_EQ(Names(), "Wood (Instance),-,Iron (Instance),");
    // Compares addresses, not contents: the second call has to return the very same list.
    EXPECT_EQ(manager.GetClonedMaterials(renderer).data(), copies.data()) << "made once";
    EXPECT_EQ(renderer->GetMaterial(), manager.GetClonedMaterial(renderer)) << "nor does the renderer make others";
    EXPECT_EQ(manager.GetSharedMaterial(renderer), wood.Get());

    // A reference of its own, because it is asked later whether the copy still lives; it tests
    // false once the material is destroyed.
    const Ref<Material> copy = copies[2];
    copy->SetFloat("_Size", 5);
    copy->EnableKeyword("GLOWS");
    copy->SetRenderQueue(3000);
    EXPECT_EQ(iron->GetFloat("_Size"), 1);
    // Takes back keywords and queue only, so the value 5 survives this call.
    manager.ResumeMaterialsKeywordsAndRenderQueue(renderer);
    EXPECT_FALSE(copy->IsKeywordEnabled("GLOWS"));
    EXPECT_EQ(copy->GetRenderQueue(), iron->GetRenderQueue());
    EXPECT_EQ(copy->GetFloat("_Size"), 5);
    // With false the values go back as well, from 5 to 1, but the renderer keeps wearing the same
    // copies.
    manager.ResumeSharedMaterials(renderer, false);
    EXPECT_EQ(copy->GetFloat("_Size"), 1);
    EXPECT_EQ(manager.GetClonedMaterials(renderer)[2], copy);

    // Without the second argument the shared materials return to the renderer and the copies end.
    manager.ResumeSharedMaterials(renderer);
    EXPECT_EQ(Names(), "Wood,-,Iron,");
    DestroyRequested();
    EXPECT_FALSE(copy);
    EXPECT_EQ(CountMaterials(), before);
    // Nothing is left to resume for this renderer, and a repeated call must do no harm.
    manager.ResumeSharedMaterials(renderer);
    EXPECT_TRUE(manager.GetClonedMaterials(nullptr).empty());
}

TEST_F(MaterialMgrTest, SharedMaterialsAreReplacedWithTheirCopies) {
    manager.SetSharedMaterials(renderer, std::array{wood, iron});
    // An empty list leaves the renderer as it is rather than undressing it.
    manager.SetSharedMaterials(renderer, {});
    EXPECT_EQ(Names(), "Wood,Iron,") << "as they are, without copies";
    manager.GetClonedMaterials(renderer);
    // From the moment copies exist, a material given as shared is copied too. Only the first slot
    // changes; iron's copy stays in the second.
    manager.SetSharedMaterial(renderer, paint.Get());
    EXPECT_EQ(Names(), "Paint (Instance),Iron (Instance),");

    renderer->SetSharedMaterials({iron}); // by somebody else, who knows nothing of copies
    EXPECT_NE(manager.GetClonedMaterial(renderer), iron.Get()) << "a change would reach all others";
    renderer->SetSharedMaterials({iron});
    // The manager has kept two slots since the copies were made, whatever was put on the renderer
    // meanwhile, so the third of these materials is dropped.
    manager.SetSharedMaterials(renderer, std::array{wood, paint, iron});
    EXPECT_EQ(Names(), "Wood (Instance),Paint (Instance),") << "as many as there were";
    renderer->SetSharedMaterials({iron, iron, iron});
    EXPECT_EQ(manager.GetClonedMaterials(renderer).size(), 2u);
    renderer->SetSharedMaterials({iron, iron, iron});
    // What returns is what the manager was given last, wood and paint, not the irons that were set
    // past it.
    manager.ResumeSharedMaterials(renderer);
    EXPECT_EQ(Names(), "Wood,Paint,");
    DestroyRequested();
    for (const Ref<Material>& material : {wood, iron, paint}) EXPECT_TRUE(material) << "only copies end";
}

TEST_F(MaterialMgrTest, ACopiedThingKeepsItsLooks) {
    const size_t before = CountMaterials();
    const auto sizeOf = [](const Ref<SceneObject>& object) {
        const Material* material = object->GetComponent<Renderer>()->GetSharedMaterial();
        return material ? material->GetFloat("_Size") : 0;
    };
    renderer->SetSharedMaterials({wood, nullptr, iron});
    manager.GetClonedMaterial(renderer)->SetFloat("_Size", 2);
    // The third is copied from the second, before either was asked for copies. Each must get
    // materials of its own with the 2 of that moment, or the 3 and 4 written next would show on
    // the others.
    const Ref<SceneObject> second = Instantiate(thing), third = Instantiate(second);
    auto* copy = second->GetComponent<Renderer>();
    manager.GetClonedMaterial(renderer)->SetFloat("_Size", 3);
    manager.GetClonedMaterial(copy)->SetFloat("_Size", 4);
    EXPECT_EQ(sizeOf(thing), 3);
    EXPECT_EQ(sizeOf(second), 4);
    EXPECT_EQ(sizeOf(third), 2);

    // Ending the first thing's copies must leave those of the things made from it alone.
    manager.ResumeSharedMaterials(renderer);
    DestroyRequested();
    EXPECT_EQ(sizeOf(second), 4);
    DestroyNow(thing.Get());
    manager.ResumeSharedMaterials(copy);
    DestroyRequested();
    // The second finds its way back to the shared materials, empty slot included, although the
    // thing it was made from is destroyed.
    EXPECT_EQ(copy->GetSharedMaterials(), (std::vector<Ref<Material>>{wood, nullptr, iron}));
    EXPECT_EQ(sizeOf(third), 2);
    DestroyNow(third.Get());
    // The third was never resumed; Update notices that its renderer is gone and lets its copies
    // go.
    manager.Update();
    EXPECT_EQ(CountMaterials(), before);
}

TEST_F(MaterialMgrTest, ACopiedThingSharesWhatScriptsHavePutOnIt) {
    renderer->SetSharedMaterials({wood});
    manager.GetClonedMaterial(renderer);
    // Set past the manager, so the record of wood's copy is out of date. Instantiate has to go by
    // what the renderer wears now.
    renderer->SetSharedMaterial(iron.Get());
    EXPECT_EQ(Instantiate(thing)->GetComponent<Renderer>()->GetSharedMaterial(), iron.Get());
}

TEST_F(MaterialMgrTest, ACopyIsNotCopied) {
    renderer->SetSharedMaterials({wood});
    const Ref<Material> copy = manager.GetClonedMaterial(renderer);
    // The manager forgets its records while the renderer still wears the copy. The next request
    // therefore meets a material that is a copy already: it is used as it is, with a complaint,
    // and the resume does not destroy it.
    manager.OnGameStop();
    EXPECT_EQ(manager.GetClonedMaterial(renderer), copy);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"Tried to copy material Wood (Instance) more than once!"});
    manager.ResumeSharedMaterials(renderer);
    DestroyRequested();
    EXPECT_TRUE(copy);
}

TEST_F(MaterialMgrTest, AThingThatScriptsHaveTintedLooksAsBefore) {
    renderer->SetSharedMaterials({wood, iron});
    // Made by the engine renderer, not by the manager, so this is the look that a resume must
    // restore.
    const Ref<Material> own = renderer->GetMaterial();
    for (const float size : {2, 3})
        for (const bool ends : {false, true}) {
            // The manager works on this material itself, as the renderer wears it even after a
            // resume. In the first rounds 2 becomes 5 and must return to 2; the later ones with 3
            // show that the value is remembered anew each time.
            own->SetFloat("_Size", size); // scripts go on with it
            const Ref<SceneObject> second = Instantiate(thing);
            for (Renderer* one : {renderer, second->GetComponent<Renderer>()}) {
                manager.GetClonedMaterial(one)->SetFloat("_Size", 5);
                manager.GetClonedMaterial(one)->EnableKeyword("GLOWS");
                manager.ResumeSharedMaterials(one, ends);
                EXPECT_EQ(one->GetSharedMaterial()->GetFloat("_Size"), size);
                EXPECT_FALSE(one->GetSharedMaterial()->IsKeywordEnabled("GLOWS"));
                EXPECT_EQ(one->GetSharedMaterials()[1] == iron, ends) << "the other one is shared as before";
            }
            EXPECT_EQ(renderer->GetSharedMaterial(), own);
            // The second thing must not wear the first one's own material, or tinting one would
            // tint both.
            EXPECT_NE(second->GetComponent<Renderer>()->GetSharedMaterial(), own);
        }
    complaints.clear();
    manager.GetClonedMaterials(renderer);
    // Replaces the material after its values were remembered. The resume must not write these into
    // paint, which would lose its 7.
    renderer->SetMaterial(paint.Get());
    paint->SetFloat("_Size", 7);
    manager.ResumeSharedMaterials(renderer);
    EXPECT_EQ(paint->GetFloat("_Size"), 7) << "others may show it, too";
    complaints.clear();
}

TEST_F(MaterialMgrTest, WhatIsGoneIsForgotten) {
    const size_t before = CountMaterials();
    std::vector<Ref<SceneObject>> crowd;
    for (int i = 0; i < 300; ++i) {
        crowd.push_back(SceneObject::Make("One of many"));
        auto* one = crowd.back()->AddComponent<MeshRenderer>();
        // Each renderer has a material of its own and gets one copy of it, so 300 of them bring
        // 600 materials.
        one->SetSharedMaterial(Make("Own").Get());
        manager.GetClonedMaterials(one);
    }
    EXPECT_EQ(CountMaterials(), before + 600);
    // Every second one goes, 150 with two materials each, which leaves 300.
    for (size_t i = 0; i < crowd.size(); i += 2) DestroyNow(crowd[i].Get());
    const auto walk = [&] {
        // The manager gets ten updates to come round to all its records; this test does not ask
        // how far a single one gets.
        for (int frame = 0; frame < 10; ++frame) manager.Update();
    };
    walk();
    EXPECT_EQ(CountMaterials(), before + 300);
    for (const Ref<SceneObject>& one : crowd) DestroyNow(one.Get());
    walk();
    EXPECT_EQ(CountMaterials(), before);
}

TEST_F(MaterialMgrTest, CopiesFollowTheirOriginals) {
    renderer->SetSharedMaterials({wood});
    Material& copy = *manager.GetClonedMaterial(renderer);
    const std::vector<std::string> keywords = {"GLOWS"}, properties = {"_Age"};
    manager.RegisterSyncMaterials(renderer, keywords, properties);
    wood->SetFloat("_Size", 2);
    manager.UpdateSyncMaterials();
    EXPECT_EQ(copy.GetFloat("_Size"), 1) << "switched off";

    manager.isNeedSyncMaterial = true;
    // The two lists name what a copy keeps for itself: _Age stays 7 and GLOWS stays on, while
    // _Size follows wood to 2. The queue is kept as well.
    copy.SetFloat("_Age", 7);
    copy.EnableKeyword("GLOWS");
    copy.SetRenderQueue(3000);
    for (int round = 0; round < 2; ++round) manager.RegisterSyncMaterials(renderer, keywords, properties);
    manager.UpdateSyncMaterials();
    EXPECT_EQ(copy.GetFloat("_Size"), 2);
    EXPECT_EQ(copy.GetFloat("_Age"), 7);
    EXPECT_TRUE(copy.IsKeywordEnabled("GLOWS"));
    EXPECT_EQ(copy.GetRenderQueue(), 3000);
    // One call is enough to end the following, although the renderer was registered repeatedly.
    manager.UnRegisterSyncMaterials(renderer);
    wood->SetFloat("_Size", 3);
    manager.UpdateSyncMaterials();
    EXPECT_EQ(copy.GetFloat("_Size"), 2);
    manager.isNeedSyncMaterial = false;
    // One complaint for each registration: one while switched off and two in the loop.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 3u) << "each time that it is an old way";
}

TEST_F(MaterialMgrTest, ShadersTellWhoIsLitPhysically) {
    const Ref<Shader> shader = New<Shader>();
    const Ref<Material> actor = New<Material>(*shader);
    shader->name = "scene/Actor_Pbr";
    EXPECT_TRUE(MaterialMgr::IsPbrMaterial(actor.Get()));
    // The shader is renamed while in use, so the answer must follow its present name. The ending
    // "_Pbr" counts, a bare "pbr" does not.
    shader->name = "scene/pbr";
    EXPECT_FALSE(MaterialMgr::IsPbrMaterial(actor.Get()));
    EXPECT_FALSE(MaterialMgr::IsPbrMaterial(wood.Get()));
    EXPECT_FALSE(MaterialMgr::IsPbrMaterial(nullptr));
}

} // namespace
