#pragma once

#include "engine/graphics/scene/Frustum.h"
#include "render/modules/BoxCulling.h"
#include "render/modules/MainCameraModule.h"

namespace SrpEngine::Modules {

// Is notified when something comes into view and when it leaves it.
class ICulling {
public:
    virtual void InVisible() = 0;
    virtual void OutVisible() = 0;

protected:
    ~ICulling() = default;
};

// Notifies moving things when they come into view of some camera and leave it. They count as seen until the first test. See `SrpSceneObj`.
class SceneObjBoundsCullings final : public MainCameraModule<SceneObjBoundsCullings, ProcessStep::CamerRenderEnd> {
    ENGINE_TYPE(SceneObjBoundsCullings, Singleton<SceneObjBoundsCullings>)

public:
    int AddCullingBounds(const Vector3& center, const Vector3& extents, ICulling& observer) { // returns the box's index
        return boxes.Add({center, extents}, &observer, true, true);
    }
    void RemoveCullingBounds(int index) { boxes.Remove(index); }
    void UpdateCullingBounds(int index, const Vector3& center, const Vector3& extents) { boxes.Update(index, {center, extents}); }
    bool IsJobsCompleted() const { return boxes.IsJobsCompleted(); }

    void Dispose() override;

private:
    std::vector<FrustumPlanes> views; // of the cameras, while a job tests. Declared before `boxes`, whose destructor waits for the job
    BoxCulling<Bounds, ICulling*> boxes;

    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::Modules
