#pragma once

#include "render/modules/BoxCulling.h"
#include "render/modules/MainCameraModule.h"

namespace SrpEngine::Modules {

// Is notified when its box begins to matter and when it ceases to. `param` is the box's `observeParam`. Returns the cost of what it did.
class IBoundsCullingObserver {
public:
    virtual int OnCullingInvoke(bool active, int param) = 0;

protected:
    ~IBoundsCullingObserver() = default;
};

// Reports whether boxes are near or look large, wherever the camera turns. Effects and actors that do neither cost less.
class BoundsCullings final : public MainCameraModule<BoundsCullings, ProcessStep::CamerRenderEnd> {
    ENGINE_TYPE(BoundsCullings, Singleton<BoundsCullings>)

public:
    struct Box {
        Bounds bounds;
        float cullingNear; // nearer ones matter
        float sizeCulling; // as do larger ones, see `CPUCullingUtility::SizeTestInEvalute`
    };

    // Returns the box's index. `orignalAcitveState` is reported first.
    int AddCullingBounds(const Box& box, IBoundsCullingObserver& observer, int observeParam, bool orignalAcitveState) {
        return boxes.Add(box, {&observer, observeParam}, orignalAcitveState, false);
    }
    void RemoveCullingBounds(int index) { boxes.Remove(index); }
    void UpdateCullingBounds(int index, const Box& box) { boxes.Update(index, box); }
    bool IsJobsCompleted() const { return boxes.IsJobsCompleted(); }

    void Dispose() override;

private:
    struct Owner {
        IBoundsCullingObserver* observer = nullptr;
        int param = 0;
    };
    BoxCulling<Box, Owner> boxes;

    void Work(PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine::Modules
