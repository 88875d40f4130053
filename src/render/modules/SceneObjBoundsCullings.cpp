#include "render/modules/SceneObjBoundsCullings.h"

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
        return [planes = Cameras::GetFrustumPlanes(), seesAll = !setting.useBoundsCulling](const Bounds& box) {
            return seesAll || GeometryUtility::TestPlanesAABB(planes, box);
        };
    });
}

} // namespace SrpEngine::Modules
