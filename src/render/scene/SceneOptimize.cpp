/*
 * Applies a scene's render settings and sorts its things by size. OnStart registers with
 * SceneOptimizeMgr, which calls back at once with the main camera's state, then lights the
 * figures, joins the list of active scenes and sets up the follow camera. Enabling and disabling
 * later only change that list, whose last entry sets the global light sampling. Culling is
 * separate: GetAllObjects measures things, SetCullingDistances stores the table of distances, and
 * SetCullEnable brings back things from cullingList.
 */
#include "render/scene/SceneOptimize.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/renderers/LODGroup.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/scene/Light.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/features/mirrors/SRPScenePlanarReflections.h"

#include <ranges>

namespace Client {

using SrpEngine::CameraTagFlag, SrpEngine::Features, SrpEngine::SrpMatHeightFog, SrpEngine::Feature::SRPScenePlanarReflections;

ENGINE_DESCRIBE(SceneOptimize) {
    type.Field("volumeProfile", &SceneOptimize::volumeProfile)
        .Field("hightFogMaterial", &SceneOptimize::hightFogMaterial)
        .Field("sampleOne", &SceneOptimize::sampleOne)
        .Field("sampleSH", &SceneOptimize::sampleSH)
        .Field("cameraFarPlane", &SceneOptimize::cameraFarPlane)
        .Field("shadowLightRotation", &SceneOptimize::shadowLightRotation);
}

void SceneOptimize::Count(bool isOn) {
    // Erasing first keeps each scene in the list at most once and moves one that is enabled again
    // to the end, where it decides.
    std::erase(all, this);
    if (isOn) all.push_back(this);
    SampleLight();
}

// The last enabled scene decides.
void SceneOptimize::SampleLight() {
    const SceneOptimize* last = all.empty() ? nullptr : all.back();
    // sampleOne is stored inverted, so its default of 1 gives 0; with no scene left all four
    // numbers are 0.
    GlobalProperties::Get().SetVector("_SampleSH", last ? Vector4{last->sampleSH, 1 - last->sampleOne, 0, 0} : Vector4());
}

void SceneOptimize::OnStart() {
    listener = SceneOptimizeMgr::AddMainCameraListener([this](bool isEnable) { OnMainCameraEnable(isEnable); });
    LightHeroes();
    // OnEnable passes this flag on, so a scene enabled before its start isn't counted until the
    // next line does it.
    hasStarted = true;
    Count(true);
    TrySetVolumeProfile();
}

void SceneOptimize::OnDestroy() {
    // The listener holds a bare pointer to this object, so it must go before the object does.
    listener.Remove();
    if (hightFog) Features::Instance().RemoveFeature(*hightFog);
}

// Lights the figures in the world only, as those on screens have lights of their own.
void SceneOptimize::LightHeroes() {
    const SceneObject* object = sceneObject->GetScene().Find("Main/Hero light");
    Light* light = object ? object->GetComponent<Light>() : nullptr;
    if (!light) return Debug::LogError("[SceneOptimize] Failed to find Main/Hero light!");
    // All layers but these three are lit.
    light->cullingMask = ~(LayerMask::Bit(GameLayers::UICg) | LayerMask::Bit(GameLayers::UIScene) | LayerMask::Bit(31));
}

// The camera.

Camera* SceneOptimize::GetCameraFollow() {
    // The weak reference becomes null when the camera is destroyed, and the next call looks for a
    // new one.
    if (!cameraFollow && findFollowCamera) cameraFollow = findFollowCamera();
    return cameraFollow.Get();
}

void SceneOptimize::TrySetVolumeProfile() {
    Camera* camera = GetCameraFollow();
    // Not an error: the camera may come later, and SceneOptimizeMgr::TrySetVolumeProfile can call
    // this again.
    if (!camera) return;
    camera->sceneObject->GetOrAddComponent<Rendering::Volume>()->profile = volumeProfile;
    camera->farClipPlane = cameraFarPlane;
}

template <class T, class F> void SceneOptimize::EachOfScene(F call) const {
    for (T* one : FindObjectsOfType<T>(true))
        if (one->sceneObject->GetScene() == sceneObject->GetScene()) call(*one);
}

void SceneOptimize::OnMainCameraEnable(bool isEnable) {
    const auto apply = [&](Behaviour& fog) { fog.SetEnabled(isEnable); };
    // With a material, switching on adds the fog feature and leaves the SrpHightFog components as
    // they are. Switching off removes the feature and disables those components too. Without a
    // material the components simply follow the switch.
    if (hightFogMaterial && isEnable) {
        // Made at the first switching on and kept, so later switches reuse the same fog and its
        // material.
        if (!hightFog) hightFog = New<Old::SRP::HightFog>(hightFogMaterial);
        Features::Instance().RemoveFeature(*hightFog); // it may have been on
        Features::Instance().AddFeature(*hightFog, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing);
    } else {
        if (hightFog) Features::Instance().RemoveFeature(*hightFog);
        EachOfScene<SrpHightFog>(apply);
    }
    EachOfScene<SrpMatHeightFog>(apply);
    EachOfScene<SRPScenePlanarReflections>(
        [&](SRPScenePlanarReflections& ponds) { isEnable ? ponds.EnableRenderPass() : ponds.DisableRenderPass(); });
}

Material* SceneOptimize::GetHeightFogMaterial() { return hightFog ? hightFog->GetMaterial() : nullptr; }

// Things by size.

static int GetRenderVertexCount(const Renderer& renderer) {
    const auto* filter = renderer.GetComponent<MeshFilter>();
    // Children are searched only if the object has no MeshFilter of its own.
    const auto* skinned = filter ? nullptr : renderer.GetComponentInChildren<SkinnedMeshRenderer>();
    const Mesh* mesh = filter ? filter->GetSharedMesh() : skinned ? skinned->GetSharedMesh() : nullptr;
    return mesh ? mesh->GetVertexCount() : 0;
}

// How many times longer the longest side of a box is than the shortest; 0 for flat boxes.
static float GetElongation(const Vector3& size) {
    const auto [least, most] = std::minmax({size.x, size.y, size.z});
    return least > 0 ? most / least : 0;
}

// Empty if there is nothing to draw.
static std::optional<SceneOptimize::CullingItem> Measure(SceneObject& object) {
    const auto renderers = object.GetComponentsInChildren<Renderer>();
    if (renderers.empty()) return {};
    const Vector3 position = object.transform->GetPosition();
    // A single renderer gives its own bounds. With several, the box grows from an empty one at the
    // object's position, so it also takes in that point.
    Bounds box = renderers.size() == 1 ? renderers[0]->GetBounds() : Bounds::FromSize(position, Vector3::zero);
    int vertexCount = 0;
    bool isAlphaTest = false;
    for (const Renderer* renderer : renderers) {
        box.Encapsulate(renderer->GetBounds());
        vertexCount += GetRenderVertexCount(*renderer);
        isAlphaTest |= renderer->GetSharedMaterial() && renderer->GetSharedMaterial()->IsKeywordEnabled("ENABLE_ALPHA_TEST");
    }
    // Renderers without a mesh count 0 vertices, so a thing made only of such is left out of the
    // list.
    if (!vertexCount) return {};

    static constexpr float limits[] = {100, 625, 900, 1225, 1600, 2500, 3600, 10000, 40000, 90000}; // of the squared diagonal
    const Vector3 size = box.extents * 2;
    // Counts the limits that the squared diagonal reaches: a cube of side 10 has 300, which passes
    // only 100, so it starts at 1.
    int distance = static_cast<int>(std::ranges::upper_bound(limits, Maths::Dot(size, size)) - limits);
    // Long things of small volume show further than their size tells: 2 or 3 times as long as thin
    // adds 1, from 4 times on adds 2. A box of 20 by 4 by 4 has 432, so 1, and ends at 3.
    if (distance <= 3) distance += std::min(static_cast<int>(GetElongation(size)), 4) / 2;
    // Tests the class after the step for long things, so one already raised above 1 isn't raised
    // here again. A plain cube of side 10 with 500 vertices goes from 1 to 3.
    if (vertexCount <= 2999 && !isAlphaTest && distance <= 1) distance += 2;
    if (isAlphaTest && vertexCount > 4000 && distance > 5) --distance;
    if (object.layer == GameLayers::ImportantCulling2) distance += 2;
    // The largest class from the limits is 10 and the layer may add 2, so the result is held to
    // 10.
    return SceneOptimize::CullingItem{&object, box.center - position, std::clamp(distance, 0, 10)};
}

std::vector<SceneOptimize::CullingItem> SceneOptimize::GetAllObjects() {
    std::vector<CullingItem> items;
    // Each direct child of a root becomes one item, measured together with all below it.
    for (const char* path : {"Main/Models", "Main/Animation", "Main/Waters"})
        if (const SceneObject* root = SceneOptimizeMgr::FindInScene(path))
            for (const Ref<SceneObject>& child : root->Children())
                if (auto item = Measure(*child)) items.push_back(std::move(*item));
    Debug::Log(Format("total CullingObj {0}", items.size()));
    return items;
}

void SceneOptimize::SetCullEnable(bool enable, bool immediately) const {
    // Only switching off at once does anything here; the other combinations return without a
    // change.
    if (enable || !immediately) return;
    // Class 10 and classes beyond the table of distances are left as they are, so with an empty
    // table nothing is switched on.
    for (const CullingItem& item : cullingList)
        if (item.thing && item.cullingDisType != 10 && item.cullingDisType < std::ssize(cullingDistance)) item.thing->SetActive(true);
}

void SceneOptimize::SyncLODLightMap() {
    if (isSyncLightMap) return;
    const SceneObject* models = sceneObject->GetScene().Find("Main/Models");
    if (!models) return Debug::LogError("没有找到Main/Models标记，将影响LOD光照贴图");
    // Set only once the models are found, so a call that came too early can be repeated.
    isSyncLightMap = true;
    for (const LODGroup* group : models->GetComponentsInChildren<LODGroup>()) {
        const auto complain = [&] { Debug::LogError(Format("{0}结点上的LOD组件异常", group->GetName()), group); };
        // Only the first renderer of a level gives or takes light map values.
        const auto first = [&](const LODLevel& level) { return level.renderers.empty() ? nullptr : level.renderers[0].Get(); };
        // A group with a single level has nothing to pass on and is reported like one whose finest
        // level lacks a renderer.
        const Renderer* finest = group->levels.size() < 2 ? nullptr : first(group->levels[0]);
        if (!finest) {
            complain();
            continue;
        }
        for (const LODLevel& level : group->levels | std::views::drop(1)) {
            Renderer* renderer = first(level);
            if (!renderer) {
                complain();
                // One broken level doesn't keep the others of its group from getting their values.
                continue;
            }
            renderer->lightmapIndex = finest->lightmapIndex;
            renderer->lightmapScaleOffset = finest->lightmapScaleOffset;
        }
    }
}

} // namespace Client
