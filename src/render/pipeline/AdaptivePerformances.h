#pragma once

#include "core/SRPScheduler.h"
#include "render/pipeline/DynamicResoluction.h"

namespace SrpEngine {

// Adapts something to the frame rate.
class IAdaptivePerformance {
public:
    virtual void Update(float nowtTime, float deltaTime, int fps, float cpuFrameTime, float gpuFrameTime) = 0;

protected:
    ~IAdaptivePerformance() = default;
};

// Measures the frames while the engine runs.
class AdaptivePerformances : public Singleton<AdaptivePerformances>, public EngineModule, public IExecute {
    ENGINE_TYPE(AdaptivePerformances, Singleton<AdaptivePerformances>)

public:
    static inline int fps = 0;                              // of the last whole second
    static inline float cpuFrameTime = 0, gpuFrameTime = 0; // ms, of the latest frame

    std::vector<IAdaptivePerformance*> adaptiveList;
    DynamicResoluction dynamicResoluction;

    void Initialize() override;
    void Step() override;
    void Dispose() override;
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;

private:
    int frameCount = 0; // of the running second
    float secondPassed = 0, totalTimePassed = 0;
    bool isInitialized = false;
};

} // namespace SrpEngine
