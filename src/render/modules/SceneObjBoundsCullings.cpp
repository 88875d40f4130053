/*
 * Tests the boxes of moving things against the frustums of the cameras and tells their observers
 * about the outcome. `Work` hands `BoxCulling` a budget, the notification and a maker of tests,
 * which first collects the planes of all cameras but those tagged as UI.
 */
#include "render/modules/SceneObjBoundsCullings.h"

#include "render/pipeline/cameras/CameraUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/ModulesSetting.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(SceneObjBoundsCullings) {}

void SceneObjBoundsCullings::Dispose() {
    MainCameraModule::Dispose();
    boxes.Stop();
}

void SceneObjBoundsCullings::Work(PipelineContext& pipelineContext) {
    const SceneObjBoundsCullingSetting& setting = pipelineContext.modulesSetting->sceneObjBoundsCullingSetting;
    const auto tell = [](ICulling* observer, bool isSeen) {
        isSeen ? observer->InVisible() : observer->OutVisible();
        return 0;
    };
    boxes.Step(setting.budgetPerFrame, tell, [&] {
        views.clear();
        for (const Camera* camera : Camera::AllCameras())
            if (const CameraTag tag = Cameras::GetCameraTag(camera); tag != CameraTag::UICamera && tag != CameraTag::UISceneCamera)
                views.push_back(CameraUtility::GetFrustumPlanes(*camera));
        // The test holds only a span, so `views` must stay untouched as long as it is in use. With
        // culling switched off every box passes.
        return [views = std::span<const FrustumPlanes>(views), seesAll = !setting.useBoundsCulling](const Bounds& box) {
            return seesAll ||
                   std::ranges::any_of(views, [&box](const auto& planes) { return GeometryUtility::TestPlanesAABB(planes, box); });
        };
    });
}

} // namespace SrpEngine::Modules
