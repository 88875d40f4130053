/*
 * Checks that flags with Animators and puffs of smoke are left out of the main camera's picture
 * when they are too small or behind walls, and that they come back as they were. The fixture
 * builds the objects and, beside them, the keys, paths and bounds that describe them; Begin()
 * hands these to the components that do the hiding. A test then moves the camera, runs frames and
 * reads from Unseen() what was not drawn. Begin() has to come first, as walls is null until then.
 */
#include "render/modules/ModuleTest.h"

#include "engine/scene/LoadedScene.h"
#include "render/modules/props/DynLODAnimatorSRPScene.h"
#include "render/modules/props/DynLODEffectSRPScene.h"
#include "render/modules/pvs/PVSRenderer.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

#include <numeric>
#include <set>

namespace SrpEngine::DynLOD {

using Modules::SRPSceneData;
using PVS::PVSData;
using PVS::SRPSceneOcclusionCulling;

// A loader that starts nothing: Load returns 0 without calling back, so the LOD code runs here and
// no asset ever arrives through it.
class NoLoader : public Modules::IAssetLoader {
    ENGINE_TYPE(NoLoader, Modules::IAssetLoader)

    int Load(const Wanted&, Complete) override { return 0; }
    void ReleaseObject(Engine::Object*) override {}
};
ENGINE_DESCRIBE(NoLoader) {}

// Flags and smoke on both sides of a wall that a camera may stand behind: from x = 0 on it sees those with even numbers alone.
struct PropTest : Modules::ModuleTest {
    const Ref<SceneObject> scene = SceneObject::Make("Main"), flags = SceneObject::Make("Animation", scene->transform),
                           smoke = SceneObject::Make("Effects", scene->transform);
    // Groups are matched by number: 1 holds the paths of the flags, 2 those of the smoke. A key
    // has the group's number from groupBit up and the place in the group below it.
    const Ref<SRPSceneData> sceneData = New<SRPSceneData>();
    const Ref<DynLODAnimatorSceneData> props = New<DynLODAnimatorSceneData>();
    const Ref<DynLODEffectSceneData> effects = New<DynLODEffectSceneData>();
    SRPSceneOcclusionCulling* walls = nullptr;

    PropTest() {
        const Ref<NoLoader> loader = New<NoLoader>();
        LOD::LODs::Instance().SetAssetLoader(loader.Get());
        asset->lodSetting = ScriptableObject::CreateInstance<LodSetting>();
        // The flags share this entry, as indexAvatarMap gets 0 for each. With 0.01 and the camera
        // at the origin, F1 at z = 110 is still drawn and F2 at z = 210 is not.
        props->avatarInfos = {{.cullScreenSize = 0.01f}};
        // Made before the flags, so it is child 0 and F0, F1 and F3 become children 1, 2 and 3. F2
        // goes below it and gets a path of two steps, {0, 0}.
        const Ref<SceneObject> group = SceneObject::Make("Group", flags->transform);
        group->transform->SetPosition({5, 0, 0});
        for (int i = 0; i < 4; ++i) {
            AddFlag({static_cast<float>(i), 0, 100 * static_cast<float>(i) + 10}, i == 2 ? *group : *flags);
            const Ref<SceneObject> puff = SceneObject::Make("S" + std::to_string(i), smoke->transform);
            puff->transform->SetPosition({static_cast<float>(i), 1, 10});
            puff->AddComponent<MeshRenderer>();
            sceneData->transformGroups[2].transformPaths.push_back({{i}});
            effects->keyList.push_back((2 << SRPSceneData::groupBit) + i);
        }
        // The smoke's numbers follow those of the four flags: S1 asks for 4 + 1 = 5, which is 0 in
        // the second info below, so it is hidden there.
        sceneData->transformGroups[2].offset = 4;
    }
    ~PropTest() override { LOD::LODs::Instance().SetAssetLoader(nullptr); }

    // Entry n of the path, key, avatar and bounds lists must speak of the same flag, so they grow
    // together here.
    void AddFlag(const Vector3& position, SceneObject& parent) const {
        const Ref<SceneObject> flag = SceneObject::Make("F" + std::to_string(props->keyList.size()), parent.transform);
        flag->AddComponent<Animator>()->cullingMode = AnimatorCullingMode::AlwaysAnimate;
        flag->AddComponent<MeshRenderer>();
        flag->transform->SetPosition(position);
        Modules::SrpTransformPath path{{flag->transform->GetSiblingIndex()}};
        // Paths start at the root of the flags, so the group's own index has to stand in front.
        if (&parent != flags) path.paths.insert(path.paths.begin(), parent.transform->GetSiblingIndex());
        sceneData->transformGroups[1].transformPaths.push_back(path);
        props->keyList.push_back((1 << SRPSceneData::groupBit) + static_cast<int>(props->keyList.size()));
        props->indexAvatarMap.push_back(0);
        props->bounds.push_back({position, Vector3::one});
    }
    void Begin() {
        auto& hidesFlags = *scene->AddComponent<DynLODAnimatorSRPScene>();
        hidesFlags.dynLodAniCullingRoot = flags;
        hidesFlags.sceneLODsData = props, hidesFlags.sceneData = sceneData;
        auto& hidesSmoke = *scene->AddComponent<DynLODEffectSRPScene>();
        hidesSmoke.dynLodEffectCullingRoot = smoke;
        hidesSmoke.sceneLODsData = effects, hidesSmoke.sceneData = sceneData;
        walls = scene->AddComponent<SRPSceneOcclusionCulling>();
        walls->data = New<PVSData>();
        walls->data->cellSize = {10, 5, 10};
        walls->data->originalPoint = {-10, 0, -100};
        // Two cells side by side, both with y from 0 to 5 and z from -100 to -90. At x = 1 the
        // camera is in the second, whose info 1 hides the odd numbers; at x = -1 it is in the
        // first, whose info 0 hides none.
        walls->data->cells = {{{-10, 0, -100}, {10, 5, 10}, 0, false}, {{0, 0, -100}, {10, 5, 10}, 1, true}};
        walls->data->infos = {{{1, 1, 1, 1, 1, 1, 1, 1}}, {{1, 0, 1, 0, 1, 0, 1, 0}}};
        After(1);
        scene->SetActive(false); // as the components had no data when they began
        scene->SetActive(true);
    }
    // That no camera has seen.
    std::string Unseen(int frames = 1) {
        After(frames);
        // Sorted, so that the expected text does not depend on the order of the children.
        std::set<std::string> names;
        for (const Renderer* renderer : scene->GetComponentsInChildren<Renderer>())
            if (!renderer->IsVisible()) names.insert(renderer->GetName() + " ");
        return std::accumulate(names.begin(), names.end(), std::string());
    }
    Transform* Find(const std::string& path) const { return scene->transform->Find(path); }
};

TEST_F(PropTest, AreLeftOutWhileTheMainCameraDoesNotMissThem) {
    Begin();
    EXPECT_EQ(Unseen(), "F2 F3 ") << "far and small";
    EXPECT_EQ(Find("Animation/F3")->GetComponent<Animator>()->cullingMode, AnimatorCullingMode::CullCompletely);
    camera.transform->SetPosition({0, 0, 285});
    // F3 at z = 310 is now 25 ahead and big enough again.
    EXPECT_EQ(Unseen(), "F0 F1 F2 S0 S1 S2 S3 ") << "behind the camera";

    camera.transform->SetPosition({1, 1, -95});
    // F0 is 105 away and big enough, F1 is 205 away and is not. S1 and S3 are missing because of
    // the walls alone, as the next check shows.
    EXPECT_EQ(Unseen(), "F1 F2 F3 S1 S3 ") << "behind walls";
    SRPSceneOcclusionCulling::SetEnable(false);
    EXPECT_EQ(Unseen(), "F1 F2 F3 ");
    SRPSceneOcclusionCulling::SetEnable(true);
    Camera& other = MakeCameraFor("", 0, {1, 1, -95}, {1, 1, 0});
    EXPECT_EQ(Unseen(), "") << "another camera sees what it sees";
    other.SetEnabled(false);
    EXPECT_EQ(Unseen(), "F1 F2 F3 S1 S3 ");
}

TEST_F(PropTest, AreAsBeforeWhenTheirSceneIsHiddenOrEnds) {
    Begin();
    camera.transform->SetPosition({1, 1, -95});
    // More than one round, as hiding the scene must give the old mode back each time and showing
    // it must cull anew.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Unseen(), "F1 F2 F3 S1 S3 ");
        scene->SetActive(false);
        EXPECT_EQ(Find("Animation/F3")->GetComponent<Animator>()->cullingMode, AnimatorCullingMode::AlwaysAnimate);
        scene->SetActive(true);
    }
    // Keys may outlive what they lead to, be it a whole thing or just its Animator. That must not
    // lead to complaints, even when the scene is shown again or ends.
    DestroyNow(Find("Effects/S1")->sceneObject);
    DestroyNow(Find("Animation/F0")->GetComponent<Animator>());
    EXPECT_EQ(Unseen(), "F1 F2 F3 S3 ");
    scene->SetActive(false);
    scene->SetActive(true);
    After(1);
    DestroyNow(scene.Get());
    After(2);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(PropTest, SteadyFramesAllocateNothing) {
    Begin();
    After(5);
    EXPECT_EQ(CountAllocationsOf(LOD::LODs::Instance(), ProcessStep::CameraRenderBegin), 0u);
}

TEST_F(PropTest, CellsTellWhatWallsHide) {
    PVSData data;
    data.cellSize = {10, 5, 10};
    data.cells = {{{20, 4, 10}, {10, 4, 10}, 0}, {{20, 0, 10}, {10, 4, 10}, 7}};
    // The answer is the place in the list, not the number that the cell holds. A lower border
    // belongs to its cell: y = 4 is in the first (4 to 8), y = 3 in the second (0 to 4), y = 9 in
    // neither.
    for (const auto& [place, cell] : std::initializer_list<std::pair<Vector3, int>>{
             {{25, 3, 14}, 1}, {{25, 4, 14}, 0}, {{25, 9, 14}, -1}, {{31, 3, 14}, -1}, {{-0.1f, 3, 14}, -1}})
        EXPECT_EQ(data.GetCellIndex(place), cell) << place.x << " " << place.y;
    EXPECT_FALSE(data.GetPVSInfo(7));

    Begin();
    const auto look = [&](const Vector3& from) {
        camera.transform->SetPosition(from);
        After(1);
        std::string seen;
        // Runs one step past both ends of the eight known numbers: -1 and 8 have no entry and
        // count as visible.
        for (int i = -1; i < 9; ++i) seen += SRPSceneOcclusionCulling::IsOcclusionVisible(*scene, i) ? '#' : '.';
        return seen + (SRPSceneOcclusionCulling::IsPlanarHighQuality() ? "!" : "");
    };
    EXPECT_EQ(look({1, 1, -95}), "##.#.#.#.#!");
    EXPECT_EQ(look({-1, 1, -95}), "##########");
    EXPECT_EQ(look({1, 9, -95}), "##########!") << "in no cell";
    look({1, 1, -95});
    const Ref<SceneObject> other = SceneObject::Make("Of another scene");
    LoadedScene::Kept().TakeOver(*other);
    // Number 1 is hidden from here, but the walls speak for their own scene alone.
    EXPECT_TRUE(SRPSceneOcclusionCulling::IsOcclusionVisible(*other, 1));
    const Ref<SceneObject> next = SceneObject::Make("Next scene");
    auto& newer = *next->AddComponent<SRPSceneOcclusionCulling>();
    EXPECT_EQ(complaints, std::vector<std::string>{"[SRPSceneOcclusionCulling]当前场景存在多个实例"});
    complaints.clear();
    newer.data = walls->data;
    walls->SetEnabled(false);
    EXPECT_EQ(look({1, 1, -95}), "##.#.#.#.#!") << "the older one does not take the newer along";
}

TEST_F(PropTest, HandlesLeaveThingsOut) {
    SceneObject& thing = MakeThing(PrimitiveType::Cube, {});
    auto& renderer = *thing.GetComponent<Renderer>();
    renderer.renderingLayerMask = 5;
    PVS::SRPMeshSceneObject mesh(thing);
    PVS::BaseSRPSceneObject whole(&thing);
    const auto layers = [&] {
        After(1);
        return LayersOf(renderer);
    };
    PVS::PVSRenderer{mesh}.SetActive(false);
    // The hidden thing loses bit 1 of its mask: 5 becomes 4. A thing that is too small loses the
    // whole mask, and the two reasons are kept apart, so taking one back does not lift the other.
    EXPECT_TRUE(layers() == 4 && !mesh.IsVisible() && whole.IsVisible());
    mesh.SetIsSizeCulled(true);
    EXPECT_EQ(layers(), 0u);
    PVS::PVSRenderer{mesh}.SetActive(true);
    EXPECT_EQ(layers(), 0u) << "still too small";
    mesh.SetIsSizeCulled(false);
    EXPECT_TRUE(layers() == 5 && mesh.IsVisible());
    // This handle switches the whole object off instead of changing its layers.
    whole.SetIsOcclusionCulled(true);
    EXPECT_FALSE(thing.IsActiveSelf());
}

} // namespace SrpEngine::DynLOD
