/*
 * Gives the ponds of a scene their reflections, a shared picture of the mirrored sky, and the
 * picture of the ground beneath them. Changes to the list of ponds only mark it dirty; Initialize
 * rebuilds the render items when a monitor's rendering begins. For each camera, its beginning sets
 * the materials and lets `cullings` choose ponds. The early event then draws sky and reflections,
 * the later one the refraction, and the camera's end takes the pictures back. Quality settings are
 * looked up anew each time, and without them nothing is drawn.
 */
#include "render/features/mirrors/SRPScenePlanarReflections.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/looks/MaterialMgr.h"
#include "render/modules/LayerBits.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"
#include "render/pipeline/targets/RenderTextures.h"

#include <algorithm>

namespace SrpEngine::Feature {

using Client::MaterialMgr;

ENGINE_DESCRIBE(SRPScenePlanarReflectionsSetting) {
    type.Field("useReflectionTex", &SRPScenePlanarReflectionsSetting::useReflectionTex)
        .Field("useRefractionTex", &SRPScenePlanarReflectionsSetting::useRefractionTex)
        .Field("useDepthTex", &SRPScenePlanarReflectionsSetting::useDepthTex)
        .Field("skyReflectionRtSize", &SRPScenePlanarReflectionsSetting::skyReflectionRtSize)
        .Field("reflectionRtSize", &SRPScenePlanarReflectionsSetting::reflectionRtSize)
        .Field("refractionRtSize", &SRPScenePlanarReflectionsSetting::refractionRtSize)
        .Field("minShowCullScreenSize", &SRPScenePlanarReflectionsSetting::minShowCullScreenSize)
        .Field("minUpdateSkyRTCullScreenSize", &SRPScenePlanarReflectionsSetting::minUpdateSkyRTCullScreenSize)
        .Field("maxReflectNum", &SRPScenePlanarReflectionsSetting::maxReflectNum)
        .Field("cullObjScale", &SRPScenePlanarReflectionsSetting::cullObjScale);
}

ENGINE_DESCRIBE(SRPScenePlanarReflections) {
    type.Field("planars", &SRPScenePlanarReflections::planars)
        .Field("planarKeys", &SRPScenePlanarReflections::planarKeys)
        .Field("sceneData", &SRPScenePlanarReflections::sceneData)
        .Field("dayNightOn", &SRPScenePlanarReflections::dayNightOn)
        .Field("cameraFlag", &SRPScenePlanarReflections::cameraFlag)
        .Field("maxReflectNum", &SRPScenePlanarReflections::maxReflectNum);
}

// Null if the quality level lets ponds mirror nothing.
static const SRPScenePlanarReflectionsSetting* FindSetting(const PipelineContext& pipelineContext) {
    const SrpFeaturesProfile& features = *pipelineContext.srpFeaturesSettings;
    if (!features.IsQualityEnable(SRPScenePlanarReflections::StaticType())) return nullptr;
    return features.GetCom<SRPScenePlanarReflectionsSetting>();
}

// Whether ponds show their ground. The baked data of some places forbid it, to save time.
static bool ShowsGround(const PipelineContext& pipelineContext) {
    return !pipelineContext.optimize->openScenePlanarOcclusionCulling || PVS::SRPSceneOcclusionCulling::IsPlanarHighQuality();
}

void SRPScenePlanarReflections::OnEnable() {
    Features& features = Features::Instance();
    // The same object is added for two events, and Execute tells them apart by its `passEvent`.
    features.AddFeature(*this, cameraFlag, PassEvent::BeforeEarlyDrawPass, {.ignoreQualityCheck = true}); // all ponds know the hour
    features.AddFeature(*this, cameraFlag, PassEvent::BeforeRenderingTransparents); // what lights the ground is drawn by then
    // Disabling has disposed of the render items, so they must be built again.
    isDirty = isRenderPass = true;
}

void SRPScenePlanarReflections::OnDisable() {
    Features::Instance().RemoveFeature(*this);
    Dispose();
}

// The list of ponds.

void SRPScenePlanarReflections::AddPlanar(SceneObject& planar, bool isCull) {
    planars.push_back(&planar);
    if (!isCull) notCullGo.push_back(&planar);
    // The render items stay as they are until the next Initialize, so a change does not disturb a
    // camera that is drawing.
    isDirty = true;
}

void SRPScenePlanarReflections::RemovePlanar(SceneObject& planar) {
    const auto found = std::ranges::find(planars, &planar);
    if (found == planars.end()) return;
    // The index has to be taken before the erasure, which makes the iterator invalid.
    const auto index = found - planars.begin();
    planars.erase(found);
    // Keys belong to ponds by position, so both lists must shrink at the same place. There may be
    // fewer keys, as AddPlanar adds none: with three ponds and two keys, removing the last pond
    // leaves the keys alone.
    if (index < std::ssize(planarKeys)) planarKeys.erase(planarKeys.begin() + index);
    std::erase(notCullGo, &planar);
    isDirty = true;
}

// Gives -1, meaning unknown to the baked visibility, if there is no scene data, no key for this
// pond or no parent to search below. The pond itself must exist, which Initialize checks first.
int SRPScenePlanarReflections::FindSceneIndex(size_t planar) const {
    Transform* parent = planars[planar]->transform->GetParent();
    Transform* found = nullptr;
    return sceneData && planar < planarKeys.size() && parent ? sceneData->GetTransform(planarKeys[planar], *parent, found) : -1;
}

void SRPScenePlanarReflections::Initialize() {
    // Clears the mark as it reads it, so the list is rebuilt once for any number of changes.
    if (!std::exchange(isDirty, false)) return;
    // Must come before the new items are made: it needs the old list to give the renderers their
    // shared materials back, and it would wipe the new planes too.
    Dispose();
    for (size_t i = 0; i < planars.size(); ++i) {
        auto* renderer = planars[i] ? planars[i]->GetComponent<MeshRenderer>() : nullptr;
        // Ponds that are gone, or have no mesh renderer or no material, get no item. They stay in
        // `planars`, so a later rebuild looks at them again.
        if (!renderer || !renderer->GetSharedMaterial()) continue;
        renderList.push_back({renderer});
        // Uses the position in `planars`, which the keys follow. The position in `renderList`
        // would be wrong as soon as one pond has been skipped.
        cullings.AddPlanar(*renderer->transform, !std::ranges::count(notCullGo, planars[i]), FindSceneIndex(i));
    }
}

// Undoes what Initialize and DrawSky made but keeps the list of ponds, from which Initialize can
// build everything again.
void SRPScenePlanarReflections::Dispose() {
    cullings.RemoveAllPlanars();
    // Must precede the clearing, since these items tell which renderers got cloned materials.
    for (const PlanarRenderItem& item : renderList) MaterialMgr::Instance().ResumeSharedMaterials(item.renderer.Get());
    renderList.clear();
    DestroyNow(skyboxTexture.Get());
    skyboxTexture = nullptr;
}

// Drawing a frame.

AttributeFlag SRPScenePlanarReflections::GetAttributeFlag(PipelineContext& pipelineContext) {
    using enum AttributeFlag;
    const auto* setting = FindSetting(pipelineContext);
    // Asks for this camera's own view, because `hasPlanarVisible` holds the last result of
    // OnCulling, which may be that of another camera.
    if (!setting || !isRenderPass || !ShowsGround(pipelineContext) || !cullings.IsAnyInView(*pipelineContext.camera)) return None;
    // Refraction needs the colours drawn so far and the depth, so it wins if both options are on.
    // The depth option alone asks only for the depth map.
    return setting->useRefractionTex ? Intermediate | DepthMap : setting->useDepthTex ? DepthMap : None;
}

void SRPScenePlanarReflections::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    static const PropertyName dayNight("DAYNIGHT_ON");
    // Comes before the cameras' steps, so that they all work with the finished list.
    if (step == ProcessStep::MonitorRenderBegin) Initialize();
    // Each picture fits one camera's view only, and the next camera has to draw its own.
    if (step == ProcessStep::CamerRenderEnd)
        for (const PlanarRenderItem& item : renderList) item.picture->End();
    if (step != ProcessStep::CameraRenderBegin) return;
    // Works on the renderer's clone, so the keyword does not get into the material that others
    // share. Asking each time also covers a clone that has been replaced.
    for (const PlanarRenderItem& item : renderList)
        if (Material* material = MaterialMgr::Instance().GetClonedMaterial(item.renderer.Get())) material->SetKeyword(dayNight, dayNightOn);
    // The component's own limit wins unless it is 0: with 2 here and 3 in the settings it is 2,
    // with 0 here it is 3. Without settings the old result remains, but Execute then returns
    // before using it.
    if (const auto* setting = FindSetting(pipelineContext))
        hasPlanarVisible = cullings.OnCulling(pipelineContext, setting->minShowCullScreenSize, setting->cullObjScale,
                                              maxReflectNum ? maxReflectNum : setting->maxReflectNum);
}

void SRPScenePlanarReflections::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    const auto* setting = FindSetting(pipelineContext);
    if (!isRenderPass || !setting || renderList.empty()) return;
    if (passEvent == PassEvent::BeforeEarlyDrawPass) {
        // Goes by what the camera really provides, not by what this feature asked for. The keyword
        // is set to on or off each time, so no earlier state lingers.
        const bool hasDepth = pipelineContext.curCameraAtrributeFlag & AttributeFlag::DepthMap && ShowsGround(pipelineContext);
        pipelineContext.cameraValues.SetKeyword("ENABLE_DEPTH", hasDepth && (setting->useDepthTex || setting->useRefractionTex));
        DrawSky(pipelineContext, *setting);
        // Must run before DrawMirrored, whose views point to these choices.
        ChooseMirrored();
        for (PlanarRenderItem& item : renderList)
            if (setting->useReflectionTex && item.renderer && cullings.IsEnableReflection(*item.renderer->transform))
                DrawMirrored(pipelineContext, *setting, item);
    } else if (hasPlanarVisible && setting->useRefractionTex && ShowsGround(pipelineContext)) {
        // Reached only if the last OnCulling left at least one pond active, as no other would show
        // the refraction.
        refraction->SetRtDimensionSize(setting->refractionRtSize);
        refraction->SetColorRtFormat(ColorRtForamt::RGB565);
        refraction->Execute(passEvent, pipelineContext);
    }
}

// Both kinds of picture use RGB565, which takes 16 bits a pixel and has no alpha. The sky asks for
// no depth bits, as nothing in it hides anything else, while mirrored things need them.
static RenderTextureDescriptor DescribePicture(const PipelineContext& pipelineContext, RtDimensionSize size, int depthBits) {
    RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, size, false);
    descriptor.colorFormat = RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false);
    descriptor.depthBufferBits = depthBits;
    return descriptor;
}

// The sky is far away, so one picture serves all ponds. While all of them look small, it is not drawn again.
void SRPScenePlanarReflections::DrawSky(PipelineContext& pipelineContext, const SRPScenePlanarReflectionsSetting& setting) {
    const RenderTextureDescriptor descriptor = DescribePicture(pipelineContext, setting.skyReflectionRtSize, 0);
    // The size changes with the camera's target or the quality setting. The format is not
    // compared, since DescribePicture fixes it.
    const bool fits = skyboxTexture && skyboxTexture->width == descriptor.width && skyboxTexture->height == descriptor.height;
    if (!fits) {
        DestroyNow(skyboxTexture.Get());
        skyboxTexture = New<RenderTexture>(descriptor);
        skyboxTexture->name = "_SkyReflectionTexture";
    }
    const RenderBufferAction background{RenderBufferType::Color, RenderBufferActionType::NoLoad_Store, ClearFlag::Color,
                                        pipelineContext.camera->backgroundColor};
    // A new texture has no content yet and must be drawn whatever the ponds' sizes. The mirror
    // plane passes through the origin and not through a pond, because the height of the plane
    // makes no visible difference to something infinitely far away.
    if (!fits || cullings.HasBigReflect(setting.minUpdateSkyRTCullScreenSize))
        SceneView::Mirrored(*pipelineContext.camera, Vector3::up, Vector3::zero).Look(pipelineContext, [&] {
            // Each push needs its pop, or the drawing that follows would go into the sky's
            // picture.
            RenderTarget::Instance().PushColorRt(pipelineContext, Target::Of(*skyboxTexture), background);
            RenderPipelineUtil::DrawSkybox(pipelineContext);
            RenderTarget::Instance().Pop(pipelineContext);
        });
    // Needed even if the picture was not redrawn, because the values belong to the camera and the
    // ponds then show the older picture.
    pipelineContext.cameraValues.SetTexture("_SkyReflectionTexture", skyboxTexture.Get());
}

// Ponds don't show in each other: one on the same level would flicker, and the pond itself is always on it.
void SRPScenePlanarReflections::ChooseMirrored() {
    // Starts afresh for each camera, so ponds removed or hidden since then leave no choice behind.
    mirroredChoices.Clear();
    for (const PlanarRenderItem& item : renderList)
        if (item.renderer && item.renderer->GetEnabled() && item.renderer->sceneObject->IsActiveInHierarchy())
            Modules::LayerBits::LeaveOut(mirroredChoices.For(*item.renderer), RenderingLayerMask::Reflection);
}

void SRPScenePlanarReflections::DrawMirrored(PipelineContext& pipelineContext, const SRPScenePlanarReflectionsSetting& setting,
                                             PlanarRenderItem& item) {
    // The caller has made sure that the renderer still exists. The plane goes through this point
    // and faces straight up, whatever the pond's rotation, so ponds are taken to be level.
    const Vector3 place = item.renderer->transform->GetPosition();
    Material* material = MaterialMgr::Instance().GetClonedMaterial(item.renderer.Get());
    if (!material) return; // somebody has destroyed it
    SceneView view = SceneView::Mirrored(*pipelineContext.camera, Vector3::up, place);
    // Only a pointer is handed over, so the choices must stay unchanged until the view has been
    // drawn.
    view.choices = &mirroredChoices;
    // Draws only what is in the Reflection layer, the one that ChooseMirrored takes from the
    // ponds, and by the simple BaseOnly pass where the cameras' own tags don't apply.
    const SceneDraw things{.tags = {PassTags::ofCameras, {&ShaderTagIds::BaseOnly, 1}},
                           .renderingLayerMask = RenderingLayerMask::Reflection,
                           .hasObjectData = false};
    // Begin first ends the pond's previous picture, then has the new one filled and only then
    // gives it to the material.
    item.picture->Begin(
        *material, "_WaterRefelctionTexture", DescribePicture(pipelineContext, setting.reflectionRtSize, 16), [&](const Target& target) {
            view.Show(pipelineContext, target, pipelineContext.camera->backgroundColor, [&] { things.Draw(pipelineContext); });
        });
}

} // namespace SrpEngine::Feature
