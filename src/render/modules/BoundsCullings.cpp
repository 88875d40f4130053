/*
 * Steps the walk over the boxes with two functions: one passes a result to its observer, the other
 * makes the test for the next job. While the setting is off nothing is reported, and the last
 * reported states stand.
 */
#include "render/modules/BoundsCullings.h"

#include "render/modules/CPUCullingUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/ModulesSetting.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(BoundsCullings) {}

void BoundsCullings::Dispose() {
    MainCameraModule::Dispose();
    boxes.Stop();
}

void BoundsCullings::Work(PipelineContext& pipelineContext) {
    const BoundsCullingSetting& setting = pipelineContext.modulesSetting->boundsCPUCulling;
    if (!setting.useBoundsCpuCulling) return;
    const auto tell = [](const Owner& owner, bool isActive) { return owner.observer->OnCullingInvoke(isActive, owner.param); };
    boxes.Step(setting.budgetPerFrame, tell, [&] {
        // Made just when a job starts, so the job tests with its own copies of the camera's
        // position and field of view from that moment.
        return [eye = Cameras::GetCameraCullingPosition(), fov = pipelineContext.camera->fieldOfView](const Box& box) {
            return Maths::Distance(eye, box.bounds.center) <= box.cullingNear ||
                   Culling::CPUCullingUtility::SizeTestInEvalute(eye, fov, box.bounds, box.sizeCulling);
        };
    });
}

} // namespace SrpEngine::Modules
