#pragma once

#include "engine/graphics/scene/Frustum.h"
#include "render/modules/BoxCulling.h"
#include "render/modules/MainCameraModule.h"

namespace SrpEngine::Modules {

// Hears when something comes into view, and when it leaves it.
class ICulling {
public:
    virtual void InVisible() = 0;
    virtual void OutVisible() = 0;

protected:
    ~ICulling() = default;
};

// Tells those who move about whether some camera sees them. They count as seen until it is found out. See `SrpSceneObj`.
class SceneObjBoundsCullings final : public MainCameraModule<SceneObjBoundsCullings, ProcessStep::CamerRenderEnd> {
    ENGINE_TYPE(SceneObjBoundsCullings, Singleton<SceneObjBoundsCullings>)

public:
    int AddCullingBounds(const Vector3& center, const Vector3& extents, ICulling& observer) { // gives the box' index
        return boxes.Add({center, extents}, &observer, true, true);
    }
    void RemoveCullingBounds(int index) { boxes.Remove(index); }
    void UpdateCullingBounds(int index, const Vector3& center, const Vector3& extents) { boxes.Update(index, {center, extents}); }
    bool IsJobsCompleted() const { return boxes.IsJobsCompleted(); }

    void Dispose() override;

private:
    std::vector<FrustumPlanes> views; // of the cameras, while a job tests. It outlives the boxes, who wait for that
    BoxCulling<Bounds, ICulling*> boxes;

    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::Modules
